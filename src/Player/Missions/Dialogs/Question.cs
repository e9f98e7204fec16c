using Engine.Content;
using Engine.Scenes;
using Player.Judging;

namespace Player.Missions;

/// <summary>What all options of questions have, whatever they show.</summary>
public abstract class QuestionOption
{
    [Localizable] public string optionText = "";
    public bool isAnswer;

    /// <summary>Why it was wrong to choose it, or to pass it over.</summary>
    public string wrongMsg = "";
    public SceneEvent selectedEvent = new();
}

/// <summary>A step that asks something with options; side files may write it anew.</summary>
internal interface IQuestion
{
    string Title { get; set; }
    string Explanation { get; set; }
    IReadOnlyList<QuestionOption> Options { get; }
}

/// <summary>What a choice of options is worth, and why.</summary>
internal static class QuestionJudge
{
    /// <summary>Why there are no points where nothing was chosen or written: an exam may say that.</summary>
    public const string Empty = "未作答；";

    /// <summary>What keeps the question from being answered rightly.</summary>
    public static IEnumerable<AuthorsMistake> FindMistakes(Component step, string title, IReadOnlyList<QuestionOption> options)
    {
        if (options.Count == 0) yield return new(step, $"the question {title} has no options");
        else if (!options.Any(option => option.isAnswer)) yield return new(step, $"the question {title} has no right answer; write isAnswer=\"true\" at an option");
    }

    /// <param name="chosen">Whether the learner has chosen an option.</param>
    /// <param name="isAuto">Nothing was chosen, which costs everything.</param>
    public static void Judge(DialogStep step, IReadOnlyList<QuestionOption> options, Func<int, bool> chosen, bool isAuto, string autoNote, string missedNote)
    {
        var wrong = Enumerable.Range(0, options.Count).Where(i => chosen(i) != options[i].isAnswer).ToList();
        var reason = string.Concat(wrong.Select(i => options[i].wrongMsg));
        if (isAuto) step.Lose(Scoring.WrongValue, step.MyCommonMissionSrc() is { IsExamine: true } ? Empty : autoNote);
        else if (wrong.Exists(i => !options[i].isAnswer)) Lose(Scoring.WrongValue, reason.Length > 0 ? reason : "选错扣分；");
        else if (wrong.Count > 0) Lose(Scoring.WrongChoice, reason.Length > 0 ? reason : missedNote);

        // An exam names no reason, or it would tell the answer.
        void Lose(float share, string why) => step.Lose(share, step.MyCommonMissionSrc() is { IsExamine: true } ? "" : why);
    }
}
