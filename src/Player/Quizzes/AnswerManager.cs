using Engine.Content;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Quizzes;

/// <summary>Shows the options of a page: texts to tick, pictures and models to pick, and things in the scene to step into.</summary>
public sealed class AnswerManager : Component
{
    private readonly List<TriggerEvent> bound = [];
    private readonly List<QuizOption> options = [];
    private ToggleGroup? exclusive;

    /// <summary>The page asks for a thing in the scene.</summary>
    public bool HasThings => bound.Count > 0;

    public bool Offers(TriggerEvent thing) => bound.Contains(thing);

    public void Clear()
    {
        // What is no option any more is not judged.
        foreach (var thing in bound)
            if (thing != null) (thing.TriggerName, thing.page) = ("", -1);
        bound.Clear();
        foreach (var option in options) option.Owner.Destroy();
        options.Clear();
        if (exclusive != null) exclusive.Destroy();
        exclusive = null;
    }

    public void Show(Quiz quiz, int page)
    {
        Clear();
        var quizzes = Owner.GetAbove<QuizManager>()!;
        // Pictures take their width from a row; below one another they would have none.
        Owner.Get<Stack>()!.Vertical = quiz.answer.TrueForAll(answer => quizzes.Sheet.OptionOf(answer).Kind is QuizMediumKind.Text or QuizMediumKind.SceneObject);
        for (var i = 0; i < quiz.answer.Count; i++)
        {
            var (answer, place) = (quiz.answer[i], i);
            if (answer.message.Length == 0) continue;
            var medium = quizzes.Sheet.OptionOf(answer);
            if (medium.Kind == QuizMediumKind.SceneObject)
            {
                Bind(medium.Path, answer.number, page);
                continue;
            }
            var isText = medium.Kind == QuizMediumKind.Text;
            // Options join any group above them, so where several can be ticked there must be none.
            if (exclusive == null && (quiz.IsSingle || !isText)) exclusive = Owner.Add<ToggleGroup>(group => group.MayAllBeOff = true);
            var option = Store.Create(isText ? "QuizTextOption" : "QuizPictureOption", Owner)!.Get<QuizOption>()!;
            option.Owner.Name = answer.number;
            options.Add(option);
            if (isText) option.ShowText(quiz, place, quizzes);
            else option.ShowMedium(quiz, answer, medium, quizzes);
        }
    }

    public void ShowPicked(Quiz quiz)
    {
        foreach (var option in options) option.ShowPicked(quiz);
    }

    /// <summary>Marks what would have been right.</summary>
    public void ShowCorrectAnswer(Quiz quiz)
    {
        foreach (var option in options) option.ShowCorrect(quiz.IsRight(option.Owner.Name));
        foreach (var thing in bound)
            if (thing != null && thing.TriggerName.Length > 0 && thing.TriggerName == quiz.correctAnswer) thing.ShowCorrectAnswer();
    }

    private void Bind(string name, string letter, int page)
    {
        if (World.Find(name) is not { ActiveInHierarchy: true } thing || thing.Get<TriggerEvent>() is not { } trigger) return;
        (trigger.TriggerName, trigger.page) = (letter, page);
        bound.Add(trigger);
    }
}
