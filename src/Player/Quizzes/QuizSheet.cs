using Engine.Files;
using Engine.Scenes;
using Player.CourseModel;

namespace Player.Quizzes;

public enum Mode { PracticeMode, ExaminationMode }

/// <summary>One opening of a quiz, from the first page to the marks. It outlives another one that is opened on top of it.</summary>
public sealed class QuizSheet
{
    public List<Quiz> List { get; set; } = [];

    /// <summary>The questions have come, or never will.</summary>
    public bool IsRead { get; set; }

    /// <summary>Why there are no questions, in the learner's words.</summary>
    public string Trouble { get; set; } = "";

    /// <summary>The score from which on it is passed.</summary>
    public float PassMark { get; set; } = QuizUtils.UsualPassMark;

    /// <summary>By page; one without an entry is not judged yet.</summary>
    public Dictionary<int, float> PageScore { get; } = [];

    public string Address { get; init; } = "";

    /// <summary>The library on this machine; empty until it is there, and for a bare list.</summary>
    public string Archive { get; set; } = "";

    public string Name { get; init; } = "";
    public string Title { get; init; } = "";
    public SteadyClock Clock { get; } = new();
    public Mode Mode { get; set; }

    /// <summary>The learner has chosen how to take it.</summary>
    public bool HasBegun { get; set; }
    public bool HandedIn { get; set; }
    public int Page { get; set; }
    public Action<float>? Scored { get; set; }
    public Action? Left { get; set; }

    /// <summary>Told how the learner takes it.</summary>
    public Action<Mode>? Chosen { get; set; }

    /// <summary>Whether anybody would take the result.</summary>
    public Func<bool>? CanBeSent { get; set; }

    /// <summary>Why nothing more that is answered would count; empty as long as it does.</summary>
    public Func<string>? Lock { get; set; }

    /// <summary>Why an examination could not be handed in; empty if it can.</summary>
    public Func<string>? Hindrance { get; set; }

    /// <summary>What a page brings by what was answered on it.</summary>
    public float PointsOf(Quiz quiz) => quiz.Judge() * Share;

    public QuizMedium QuestionOf(Quiz quiz) => IfThere(QuizMedium.OfQuestion(quiz.question), quiz.question);

    public QuizMedium OptionOf(Answer answer) => IfThere(QuizMedium.OfOption(answer.message), answer.message);

    /// <summary>A text can speak of a file or of a model without meaning one; then it is read as it stands.</summary>
    private QuizMedium IfThere(QuizMedium medium, string text)
    {
        var isThere = medium.Kind switch
        {
            QuizMediumKind.Text => true,
            QuizMediumKind.SceneObject => text.StartsWith("model:", StringComparison.OrdinalIgnoreCase) || World.Find(medium.Path) != null,
            _ => Disk.Exists(medium.PlaceIn(Name)),
        };
        return isThere ? medium : new(QuizMediumKind.Text, "", medium.Words.Length > 0 ? medium.Words : text);
    }

    /// <summary>What a page is worth of 100.</summary>
    public float Share => List.Count == 0 ? 0 : 100f / List.Count;

    public int Unanswered => List.Count(quiz => quiz.Selection.Length == 0);

    /// <summary>What the learner sees.</summary>
    public float Score => Math.Clamp(MathF.Round(PageScore.Values.Sum()), 0, 100);

    /// <summary>What the answers bring, handed in or not.</summary>
    public float Worth => Math.Clamp(MathF.Round(List.Sum(PointsOf)), 0, 100);
}
