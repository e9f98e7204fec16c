using Engine.Interface;
using Engine.Scenes;

namespace Player.Quizzes;

/// <summary>An option on the paper, called by its letter: a text to tick, or a picture or model to pick.</summary>
public sealed class QuizOption : Component
{
    [Part] public Label letter = null!;
    [Part] public Label? text;
    [Part] public QuizPicture? picture;

    private Toggle Box => Owner.Get<Toggle>()!;

    public void ShowText(Quiz quiz, int place, QuizManager quizzes)
    {
        (letter.Text, text!.Text) = (Owner.Name, quiz.answer[place].message);
        Box.SetIsOnWithoutNotify(quiz.curSelectAnswers[place]);
        Box.onValueChanged.Add(on =>
        {
            if (quizzes.IsUnread || quizzes.IsLocked()) Box.SetIsOnWithoutNotify(quiz.curSelectAnswers[place]);
            else quizzes.ChooseAnswer(place, on);
        });
        ShowJudged(quiz, quizzes);
    }

    public void ShowMedium(Quiz quiz, Answer answer, QuizMedium medium, QuizManager quizzes)
    {
        letter.Text = answer.number;
        picture!.Show(medium, quizzes);
        ShowPicked(quiz);
        // The group switches the one picked before off, which is no pick; pressed again itself, it is one.
        Box.onValueChanged.Add(on =>
        {
            if (on || Owner.GetAbove<ToggleGroup>()!.Current == null) quizzes.Judge(answer.number);
        });
        ShowJudged(quiz, quizzes);
    }

    /// <summary>Only the first pick counts, so it stays marked whatever is picked later, unless a text was ticked in its place.</summary>
    public void ShowPicked(Quiz quiz)
    {
        if (picture != null) Box.SetIsOnWithoutNotify(quiz.Selection.Length > 0 && quiz.Selection == Owner.Name);
    }

    public void ShowCorrect(bool isRight)
    {
        if (isRight) Box.Judged = Judgement.Right;
    }

    private void ShowJudged(Quiz quiz, QuizManager quizzes)
    {
        Box.Interactable = !quizzes.HaveSubmitted;
        if (quizzes.HaveSubmitted) Box.Judged = quiz.IsRight(Owner.Name) ? Judgement.Right : Box.IsOn ? Judgement.Wrong : Judgement.None;
    }
}
