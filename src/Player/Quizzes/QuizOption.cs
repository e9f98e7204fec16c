using Engine.Interface;
using Engine.Scenes;

namespace Player.Quizzes;

/// <summary>An option on the paper, called by its letter: a text to tick, or a picture or model to pick.</summary>
public sealed class QuizOption : Component
{
    [Part] public Label letter = null!;
    [Part] public Label? text;
    [Part] public QuizPicture? picture;
    [Part] public SceneObject? right;

    private Toggle Box => Owner.Get<Toggle>()!;

    public void ShowText(Quiz quiz, int place, QuizManager quizzes)
    {
        (letter.Text, text!.Text) = (Owner.Name, quiz.answer[place].message);
        Box.SetIsOnWithoutNotify(quiz.curSelectAnswers[place]);
        Box.Interactable = !quizzes.HaveSubmitted;
        if (quizzes.HaveSubmitted) Box.Judged = quiz.IsRight(Owner.Name) ? Judgement.Right : Box.IsOn ? Judgement.Wrong : Judgement.None;
        Box.onValueChanged.Add(on => quizzes.ChooseAnswer(place, on));
    }

    public void ShowMedium(Quiz quiz, Answer answer, QuizMedium medium, QuizManager quizzes)
    {
        letter.Text = answer.number;
        picture!.Show(medium, quizzes.QuizLibName);
        var button = Owner.Get<Button>()!;
        button.onClick.Add(() => quizzes.Judge(answer.number));
        button.Interactable = !quizzes.HaveSubmitted;
        ShowPicked(quiz);
        ShowCorrect(quizzes.HaveSubmitted && quiz.IsRight(answer.number));
    }

    public void ShowPicked(Quiz quiz)
    {
        if (Owner.Get<Button>() is { } button) button.On = quiz.Picked.Length > 0 && quiz.Picked == Owner.Name;
    }

    public void ShowCorrect(bool isRight)
    {
        if (right != null) right.Active = isRight;
        else if (isRight) Box.Judged = Judgement.Right;
    }
}
