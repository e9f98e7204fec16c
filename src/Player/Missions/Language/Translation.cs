using System.Runtime.CompilerServices;
using Engine.Audio;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;

namespace Player.Missions;

/// <summary>What a lesson shows in which language. It is written in Chinese; packs below its root hold the English.</summary>
internal sealed class Translation(Component lesson)
{
    /// <summary>Of all lessons that are open; the one whose language was chosen last is at the end.</summary>
    private static readonly List<Translation> Open = [];

    private readonly Dictionary<string, string> words = [], chinese = [];

    /// <summary>What stood on each text before: two Chinese ones may be the same in English.</summary>
    private readonly ConditionalWeakTable<object, Exchanged> exchanged = [];

    /// <summary>Questions that the school has changed, and not in English: half of one would be judged by the other half.</summary>
    private readonly HashSet<Component> onlyChinese = [];
    private readonly Dictionary<SceneText, float> sizes = new(ReferenceEqualityComparer.Instance);
    private bool isReady;

    /// <summary>No text of the tables is longer, nor any reason of the program: who clicks about has hundreds of them in a row.</summary>
    private int longest = 200;

    public MissionLanguage Shown { get; private set; }

    private bool IsOpen => lesson != null;

    private bool IsSeen => lesson.Owner.ActiveInHierarchy;

    /// <summary>What tips, messages and judgements speak of. A lesson that waits behind another one is put aside.</summary>
    private static Translation? InFront => Open.FindLast(static one => one.IsOpen && one.IsSeen);

    /// <summary>In the language of the lesson that is shown: one of its own texts, or one of the program's.</summary>
    public static string Word(string chinese) => InFront is { Shown: MissionLanguage.En } now ? now.English(chinese) : chinese;

    private static string ByProgram(string chinese) => CommonUiLang.English(chinese, ByProgram);

    public static void Relabel(SceneObject window)
    {
        if (InFront is not { } now) return;
        foreach (var text in window.GetAllBelow<IText>(inactiveToo: true)) text.Text = now.Other(text, text.Text);
        foreach (var tip in window.GetAllBelow<Tooltip>(inactiveToo: true)) tip.Text = now.Other(tip, tip.Text);
    }

    /// <summary>What another language stands in, or a script has written, stays.</summary>
    /// <param name="on">What the text stands on.</param>
    private string Other(object on, string text)
    {
        if (Shown == MissionLanguage.Zh) return exchanged.TryGetValue(on, out var own) && own.English == text ? own.Chinese : chinese.TryGetValue(text, out var known) ? known : CommonUiLang.Chinese(text);
        var english = English(text);
        if (english != text) exchanged.AddOrUpdate(on, new(text, english));
        return english;
    }

    private string English(string chinese) => words.TryGetValue(chinese, out var own) ? own
        : CommonUiLang.English(chinese, English) is var whole && whole != chinese ? whole : BySentences(chinese);

    /// <summary>Reasons follow one another in one text, and one may have several sentences.</summary>
    private string BySentences(string chinese)
    {
        for (var end = LastEnd(chinese, Math.Min(chinese.Length, longest) + 1); end > 0; end = LastEnd(chinese, end))
        {
            var first = chinese[..end];
            if (Whole(first) is { } own) return $"{Ended(own)} {English(chinese[end..])}";
            // A reason may stand in the tables without the mark that joins it to the next.
            if (Whole(first[..^1]) is { } bare) return $"{(first[^1] == ';' ? bare + ";" : Ended(bare))} {English(chinese[end..])}".TrimEnd();
        }
        return chinese;

        string? Whole(string text) => words.TryGetValue(text, out var own) || (own = CommonUiLang.English(text, English)) != text ? own : null;
        static string Ended(string english) => english.TrimEnd() is var text && text.Length > 0 && char.IsLetterOrDigit(text[^1]) ? text + "." : text;
        static int LastEnd(string text, int before) => before < 2 ? 0 : text.LastIndexOfAny(['；', '。', ';'], before - 2) + 1;
    }

    /// <summary>Something below has English texts.</summary>
    public bool HasEnglish { get; private set; }

    public List<CommonLangPack> Packs => lesson.Owner.GetAllBelow<CommonLangPack>(inactiveToo: true);

    /// <summary>Once.</summary>
    /// <returns>Whether this was the first time.</returns>
    public bool SetUp(MissionLanguage first)
    {
        if (isReady) return false;
        var packs = Packs;
        HasEnglish = packs.Count > 0;
        foreach (var pack in packs)
        {
            pack.CaptureOriginals();
            foreach (var entry in pack.entries)
                if (entry is { originalText.Length: > 0, text.Length: > 0 }) Learn(entry.originalText, entry.text);
            foreach (var (original, english) in pack.Words) Learn(original, english);
        }
        // What is read aloud is the old hint, in either language.
        foreach (var entry in packs.SelectMany(pack => pack.OutOfDate()))
            if (entry is { target: CommonStepBase step, fieldPath: nameof(CommonStepBase.tipsContent) }) step.tipsAudioClip = null;
        foreach (var entry in packs.SelectMany(pack => pack.OutOfDate()))
            if (entry.target != null && IsAsked(entry.target, entry.fieldPath)
                && CommonLangField.TryRead(entry.target, entry.fieldPath, out var now, out _) && now is string { Length: > 0 } text && !words.ContainsKey(text)) onlyChinese.Add(entry.target);
        (Wording.Of, Wording.OfProgram) = (Word, static chinese => InFront is { Shown: MissionLanguage.En } ? ByProgram(chinese) : chinese);
        (isReady, Shown) = (true, first);
        ComeToFront();
        if (first == MissionLanguage.En) Label();
        return true;

        void Learn(string original, string english)
        {
            if (words.TryAdd(original, english)) chinese.TryAdd(english, original);
            longest = Math.Max(longest, original.Length + 1);
        }
    }

    /// <summary>Windows ask for their texts; what is written on things is exchanged here.</summary>
    /// <returns>Whether it was another language.</returns>
    public bool Show(MissionLanguage language)
    {
        if (!HasEnglish || language == Shown) return false;
        Shown = language;
        ComeToFront();
        Label();
        return true;
    }

    private void ComeToFront()
    {
        Open.RemoveAll(one => one == this || !one.IsOpen);
        Open.Add(this);
    }

    /// <summary>Things of the scene.</summary>
    private void Label()
    {
        foreach (var text in lesson.Owner.GetAllBelow<IText>(inactiveToo: true))
            if (text is SceneText written) Write(written, Other(written, written.Text));
            else text.Text = Other(text, text.Text);
        var pictures = new Dictionary<Texture, Texture>();
        foreach (var pair in Packs.SelectMany(pack => pack.pictures))
            if (pair is { original.MainTexture: { } printed, english: { } own }) pictures.TryAdd(Shown == MissionLanguage.En ? printed : own, Shown == MissionLanguage.En ? own : printed);
        if (pictures.Count == 0) return;
        foreach (var renderer in lesson.Owner.GetAllBelow<Renderer>(inactiveToo: true))
            for (var i = 0; i < renderer.MaterialCount; i++)
                if (renderer.GetSharedMaterial(i).MainTexture is { } shown && pictures.TryGetValue(shown, out var picture))
                {
                    var material = renderer.GetMaterial(i);
                    material.MainTexture = picture;
                    // A screen shines with it.
                    if (material.GetTexture("_EmissionMap") is not null) material.SetTexture("_EmissionMap", picture);
                }
    }

    /// <summary>A plate has room for the Chinese words: longer ones are written smaller there.</summary>
    private void Write(SceneText on, string text)
    {
        if (text == on.Text) return;
        var room = on.Bounds.Size.Length() * 1.1f;
        on.Text = text;
        if (sizes.Remove(on, out var full)) on.LetterSize = full;
        else if (on.Width == 0 && room > 0 && on.Bounds.Size.Length() is var needed && needed > room)
        {
            sizes[on] = on.LetterSize;
            on.LetterSize *= room / needed;
        }
    }

    /// <summary>Whether a text is part of a question, and no name or hint of its step.</summary>
    private static bool IsAsked(Component component, string fieldPath) => component is IQuestion && fieldPath is not (nameof(CommonStepBase.stepName) or nameof(CommonStepBase.tipsContent));

    public string Text(Component component, string fieldPath, string fallback)
    {
        if (!isReady || onlyChinese.Contains(component) && IsAsked(component, fieldPath)) return fallback;
        var text = component.Owner.Get<CommonLangPack>() is { } pack ? pack.DisplayText(component, fieldPath, fallback, Shown) : fallback;
        return Shown == MissionLanguage.En && text == fallback ? words.GetValueOrDefault(text, text) : text;
    }

    public AudioClip? Clip(Component component, string fieldPath, AudioClip? fallback) =>
        isReady && component.Owner.Get<CommonLangPack>() is { } pack ? pack.DisplayClip(component, fieldPath, fallback, Shown) : fallback;
}

/// <summary>A text that was shown in English, and what it had been.</summary>
internal sealed record Exchanged(string Chinese, string English);
