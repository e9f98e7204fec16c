using System.Globalization;
using Engine.Base;
using Engine.Files;
using Engine.Scenes;

namespace Player.Core;

/// <summary>Asks the learner, one question after the other, what the resources of strangers may do, and keeps his answers.</summary>
[OneInProgram]
public sealed class Consent : Component
{
    private const string Yes = "yes", No = "no";

    /// <summary>A name that is longer could tell a story of its own in the question.</summary>
    private const int LongestName = 40;

    private static Consent? current;

    private readonly List<Question> questions = [];

    /// <param name="Key">What the answer is for.</param>
    /// <param name="Mark">The answer holds as long as this is the same.</param>
    public sealed record Question(string Key, string Mark, string Text, string Agree, string Refuse)
    {
        internal readonly List<Action<bool>> Waiting = [];
    }

    public static Consent Current
    {
        get
        {
            if (current != null) return current;
            var host = new SceneObject("Consent");
            host.KeepAcrossScenes();
            return current = host.Add<Consent>();
        }
    }

    /// <summary>A name out of a resource as a question may show it: one short line without quotation marks.</summary>
    public static string Plain(string name)
    {
        var line = OneLine(name).Replace("“", "").Replace("”", "").Replace("\"", "");
        return line.Length <= LongestName ? line : line[..(char.IsHighSurrogate(line[LongestName - 2]) ? LongestName - 2 : LongestName - 1)] + "…";
    }

    /// <summary>A path or address as a question may show it.</summary>
    public static string OneLine(string text) => string.Concat(text.Select(static sign => char.GetUnicodeCategory(sign) switch
    {
        UnicodeCategory.Control or UnicodeCategory.LineSeparator or UnicodeCategory.ParagraphSeparator => ' ',
        // They turn the direction of what follows, or hide it.
        UnicodeCategory.Format => '\uFFFD',
        _ => sign,
    })).Trim();

    /// <summary>What the learner has answered before; none if he was never asked.</summary>
    public static bool? Known(string key, string mark) => Preferences.GetText(key) is var known && known == Yes + mark ? true : known == No + mark ? false : null;

    /// <summary>Calls back at once where the answer is known, else when the learner has given it.</summary>
    public void Ask(Question question, Action<bool> answered)
    {
        if (Known(question.Key, question.Mark) is { } known) answered(known);
        else if (questions.Find(other => other.Key == question.Key && other.Mark == question.Mark) is { } same) same.Waiting.Add(answered);
        else
        {
            question.Waiting.Add(answered);
            questions.Add(question);
            if (questions.Count == 1) Show();
        }
    }

    // Another question may have taken the place of this one in the box.
    protected override void OnUpdate()
    {
        if (questions.Count > 0) Show();
    }

    private void Show()
    {
        if (MsgWinManager.Instance is var box && (box == null || box.isOpen)) return;
        var (_, _, text, agree, refuse) = questions[0];
        box.ShowMsg(text, agree, () => Answer(true), () => Answer(false), refuse);
    }

    private void Answer(bool may)
    {
        if (questions.Count == 0) return;
        var question = questions[0];
        questions.RemoveAt(0);
        Preferences.SetText(question.Key, (may ? Yes : No) + question.Mark);
        Log.Info($"The learner says {(may ? "yes" : "no")} to {question.Key}", this);
        foreach (var answered in question.Waiting) answered(may);
        if (questions.Count > 0) Show();
    }
}
