using System.Globalization;
using Engine.Base;
using Engine.Files;
using Engine.Scenes;

namespace Player.Core;

/// <summary>
/// Asks the learner, one question after the other, what the resources of strangers may do. What he allows is kept with his account;
/// a no, and whatever a guest says, holds until he signs out.
/// </summary>
[OneInProgram]
public sealed class Consent : Component
{
    /// <summary>A name that is longer could tell a story of its own in the question.</summary>
    private const int LongestName = 40;

    /// <summary>So often he says no to one resource; then he is asked nothing more for it. It can want something of a new server in each frame.</summary>
    private const int MostRefusals = 3;

    private static Consent? current;

    private readonly List<Question> questions = [];
    private readonly Dictionary<string, bool> answers = [];
    private readonly Dictionary<string, int> refusals = [];
    private bool rests;

    /// <param name="From">The resource that wants it.</param>
    /// <param name="Key">What the answer is for.</param>
    /// <param name="Mark">The answer holds as long as this is the same.</param>
    public sealed record Question(string From, string Key, string Mark, string Text, string Agree, string Refuse)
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
        // It would begin a tag, which can make all that follows too small to be seen.
        _ => sign == '<' ? '‹' : sign,
    })).Trim();

    /// <summary>While somebody signs in nothing is asked: what was still open, and every no, went with the one before.</summary>
    public bool Rests
    {
        get => rests;
        set
        {
            rests = value;
            questions.Clear();
            answers.Clear();
            refusals.Clear();
        }
    }

    private static string Account => SignedInUser.Current.Account.Account;

    /// <summary>What the learner has answered before; none if he was never asked.</summary>
    public bool? Known(string key, string mark) =>
        answers.TryGetValue(KeptAt(key) + mark, out var answer) ? answer : Account.Length > 0 && Preferences.GetText(KeptAt(key)) == Kept(mark) ? true : null;

    /// <summary>The same for a question, to which so many others may be the answer.</summary>
    public bool? Known(Question question) => Known(question.Key, question.Mark) ?? (refusals.GetValueOrDefault(AskerOf(question)) >= MostRefusals ? false : null);

    /// <summary>Another lesson may lie at the same place later.</summary>
    private static string AskerOf(Question question) => question.From + ForeignSums.Current.Of(question.From);

    private static string KeptAt(string key) => $"{key}|{Account}";

    private static string Kept(string mark) => "yes" + mark;

    /// <summary>Calls back at once where the answer is known, else when the learner has given it.</summary>
    public void Ask(Question question, Action<bool> answered)
    {
        if (rests) return;
        if (Known(question) is { } known) answered(known);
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
        var (_, _, _, text, agree, refuse) = questions[0];
        box.AskAbout(text, agree, () => Answer(true), () => Answer(false), refuse);
    }

    private void Answer(bool may)
    {
        if (questions.Count == 0) return;
        var question = questions[0];
        questions.RemoveAt(0);
        answers[KeptAt(question.Key) + question.Mark] = may;
        if (may && Account.Length > 0) Preferences.SetText(KeptAt(question.Key), Kept(question.Mark));
        Log.Info($"The learner says {(may ? "yes" : "no")} to {question.Key}", this);
        foreach (var answered in question.Waiting) answered(may);
        var asker = AskerOf(question);
        if (!may && (refusals[asker] = refusals.GetValueOrDefault(asker) + 1) >= MostRefusals)
        {
            var rest = questions.FindAll(other => AskerOf(other) == asker);
            questions.RemoveAll(rest.Contains);
            foreach (var answered in rest.SelectMany(static other => other.Waiting)) answered(false);
        }
        if (questions.Count > 0) Show();
    }
}
