using Engine.Audio;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;

namespace Player.Missions;

/// <summary>A lesson that can be shown in Chinese and in English.</summary>
public interface IBilingual : ITranslator
{
    MissionLanguage displayLanguage { get; }
    AudioClip? DisplayClip(Component component, string fieldPath, AudioClip? fallback);
}

/// <summary>
/// Lets the learner read a lesson in English that is no mission of steps: a task flow, a process, an animation. It stands on the
/// outermost object as soon as there is English below.
/// </summary>
public sealed class LessonLanguage : Component, IBilingual
{
    private readonly Translation translation;

    public LessonLanguage() => translation = new(this);

    public MissionLanguage displayLanguage => translation.Shown;

    /// <summary>Shows or hides the switch of a lesson, and lets it choose.</summary>
    /// <param name="refresh">Writes all texts anew.</param>
    public static void Offer(SceneObject lesson, SceneObject place, Action refresh)
    {
        place.Active = false;
        if (lesson.GetBelow<IBilingual>(inactiveToo: true) is CommonMissionSrc || lesson.GetBelow<CommonLangPack>(inactiveToo: true) == null) return;
        var language = lesson.GetOrAdd<LessonLanguage>();
        language.SetDisplayLanguage(MissionLanguage.Zh);
        place.Active = true;
        var toggle = place.GetBelow<Toggle>(inactiveToo: true)!;
        toggle.SetIsOnWithoutNotify(language.displayLanguage == MissionLanguage.En);
        toggle.onValueChanged.ClearAdded();
        toggle.onValueChanged.Add(english =>
        {
            if (language != null && language.SetDisplayLanguage(english ? MissionLanguage.En : MissionLanguage.Zh)) refresh();
        });
    }

    /// <summary>Exchanges all texts of a window.</summary>
    public static void Relabel(SceneObject window) => Translation.Relabel(window);

    /// <returns>Whether it was another one.</returns>
    public bool SetDisplayLanguage(MissionLanguage language)
    {
        translation.SetUp(MissionLanguage.Zh);
        return translation.Show(language);
    }

    public string DisplayText(Component component, string fieldPath, string fallback) => translation.Text(component, fieldPath, fallback);

    public AudioClip? DisplayClip(Component component, string fieldPath, AudioClip? fallback) => translation.Clip(component, fieldPath, fallback);
}

/// <summary>What a lesson shows in which language. It is written in Chinese; packs below its root hold the English.</summary>
internal sealed class Translation(Component lesson)
{
    /// <summary>What tips and messages speak of: the lesson whose language was chosen last.</summary>
    private static Translation? latest;

    private readonly Dictionary<string, string> words = [], chinese = [];
    private readonly Dictionary<SceneText, float> sizes = new(ReferenceEqualityComparer.Instance);
    private bool isReady;

    public MissionLanguage Shown { get; private set; }

    private bool IsEnglish => Shown == MissionLanguage.En && lesson != null && lesson.Owner.ActiveInHierarchy;

    /// <summary>In the language of the lesson that is shown: one of its own texts, or one of the program's.</summary>
    public static string Word(string chinese) => latest is { IsEnglish: true } now ? now.English(chinese) : chinese;

    public static void Relabel(SceneObject window)
    {
        if (latest is not { } now) return;
        foreach (var text in window.GetAllBelow<IText>(inactiveToo: true)) text.Text = now.Other(text.Text);
        foreach (var tip in window.GetAllBelow<Tooltip>(inactiveToo: true)) tip.Text = now.Other(tip.Text);
    }

    /// <summary>What another language stands in, or a script has written, stays.</summary>
    private string Other(string text) => Shown == MissionLanguage.En ? English(text) : chinese.TryGetValue(text, out var own) ? own : CommonUiLang.Chinese(text);

    private string English(string chinese) => words.TryGetValue(chinese, out var own) ? own
        : CommonUiLang.English(chinese, English) is var whole && whole != chinese ? whole : BySentences(chinese);

    /// <summary>Reasons follow one another in one text, and one may have several sentences.</summary>
    private string BySentences(string chinese)
    {
        for (var end = LastEnd(chinese, chinese.Length); end > 0; end = LastEnd(chinese, end))
        {
            var first = chinese[..end];
            if (Whole(first) is { } own) return $"{Ended(own)} {English(chinese[end..])}";
            // A reason may stand in the tables without the mark that joins it to the next.
            if (Whole(first[..^1]) is { } bare) return $"{(first[^1] == ';' ? bare + ";" : Ended(bare))} {English(chinese[end..])}";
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
        (latest, Wording.Of) = (this, Word);
        (isReady, Shown) = (true, first);
        if (first == MissionLanguage.En) Label();
        return true;

        void Learn(string original, string english)
        {
            if (words.TryAdd(original, english)) chinese.TryAdd(english, original);
        }
    }

    /// <summary>Windows ask for their texts; what is written on things is exchanged here.</summary>
    /// <returns>Whether it was another language.</returns>
    public bool Show(MissionLanguage language)
    {
        if (!HasEnglish || language == Shown) return false;
        (latest, Shown) = (this, language);
        Label();
        return true;
    }

    /// <summary>Things of the scene.</summary>
    private void Label()
    {
        foreach (var text in lesson.Owner.GetAllBelow<IText>(inactiveToo: true))
            if (text is SceneText written) Write(written, Other(written.Text));
            else text.Text = Other(text.Text);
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

    public string Text(Component component, string fieldPath, string fallback)
    {
        if (!isReady) return fallback;
        var text = component.Owner.Get<CommonLangPack>() is { } pack ? pack.DisplayText(component, fieldPath, fallback, Shown) : fallback;
        return Shown == MissionLanguage.En && text == fallback ? words.GetValueOrDefault(text, text) : text;
    }

    public AudioClip? Clip(Component component, string fieldPath, AudioClip? fallback) =>
        isReady && component.Owner.Get<CommonLangPack>() is { } pack ? pack.DisplayClip(component, fieldPath, fallback, Shown) : fallback;
}
