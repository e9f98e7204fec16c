using Engine.Audio;
using Engine.Base;
using Engine.Content;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Missions;

public enum MissionLanguage { Zh, En }

/// <summary>A window that follows the language of its mission.</summary>
public interface ILangView { void RefreshLanguage(); }

/// <summary>A text or clip that authors may translate.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class LocalizableAttribute : Attribute;

/// <summary>One translated text or clip of a component.</summary>
public sealed class LangEntry
{
    public Component? target;
    public string fieldPath = "";
    public string text = "";
    public AudioClip? audio;

    // As the author wrote it, kept when the mission sets its language up.
    [NotAuthored] public string originalText = "";
    [NotAuthored] public AudioClip? originalAudio;
    [NotAuthored] public bool originalCaptured;

    /// <summary>The school's side file says something else now than what was translated.</summary>
    [NotAuthored] public bool isOutOfDate;

    [NotAuthored] internal bool isRead;
}

/// <summary>A picture with English words in place of that of a material: what is printed on things.</summary>
public sealed class LangPicture
{
    public Material? original;
    public Texture? english;
}

/// <summary>The English of what is written on the components of its object.</summary>
public sealed class CommonLangPack : Component, IAuthorsCheck
{
    private const string Between = " = ";

    public List<LangEntry> entries = [];

    /// <summary>For the whole lesson, wherever a text stands: a line for each, such as "总开关 = main switch".</summary>
    public string words = "";

    /// <summary>For the whole lesson, too.</summary>
    public List<LangPicture> pictures = [];

    IEnumerable<AuthorsMistake> IAuthorsCheck.FindMistakes()
    {
        foreach (var entry in entries)
            if (entry.target != null && !CommonLangField.TryRead(entry.target, entry.fieldPath, out _, out _))
                yield return new(this, $"{entry.target.GetType().Name} has no text {entry.fieldPath} to translate{Instead(entry.target, entry.fieldPath)}", Value: entry.fieldPath);
        foreach (var line in words.Split('\n'))
            if (line.Trim().Length > 0 && line.IndexOf(Between, StringComparison.Ordinal) <= 0) yield return new(this, $"\"{line.Trim()}\" translates nothing: between the Chinese and the English stands = with a blank on each side");
    }

    /// <summary>A path means the first component of an object, and the text may stand in the next one.</summary>
    private static string Instead(Component target, string fieldPath)
    {
        foreach (var other in target.Owner.GetAll<Component>())
            if (CommonLangField.TryRead(other, fieldPath, out _, out _)) return $", but {other.GetType().Name} has; write id=\"it\" there and target=\"#it\" here";
        var texts = LocalizableFields.Of(target);
        if (target is Actor) texts.Add(nameof(Actor.actorName));
        return texts.Count > 0 ? $". There are: {string.Join(", ", texts)}" : "";
    }

    /// <summary>Side files change a lesson that has woken: what its author wrote is noted before, also where it is switched off.</summary>
    protected override void OnWake()
    {
        if (entries.TrueForAll(entry => entry.isRead)) return;
        foreach (var pack in Owner.Root.GetAllBelow<CommonLangPack>(inactiveToo: true)) pack.CaptureOriginals();
    }

    public void CaptureOriginals()
    {
        foreach (var entry in entries)
        {
            if (entry.isRead) continue;
            entry.isRead = true;
            // Told here too: a mission in Chinese never applies its packs, and its author would look for the English in vain.
            if (!CommonLangField.TryRead(entry.target, entry.fieldPath, out var value, out var error)) Log.Warn("语言包未生效：" + error, source: this);
            else (entry.originalText, entry.originalAudio, entry.originalCaptured) = (value as string ?? "", value as AudioClip, true);
        }
    }

    /// <summary>Finds the translations of what was changed since; they count no more.</summary>
    internal IEnumerable<LangEntry> OutOfDate()
    {
        foreach (var entry in entries)
        {
            entry.isOutOfDate = entry.originalCaptured && CommonLangField.TryRead(entry.target, entry.fieldPath, out var now, out _)
                && (entry.originalText.Length > 0 && !entry.originalText.Equals(now) || entry.originalAudio is not null && entry.originalAudio != now);
            if (entry.isOutOfDate) yield return entry;
        }
    }

    /// <summary>Writes the English into the fields. Chinese is what they hold anyway.</summary>
    public void Apply(MissionLanguage language)
    {
        if (language != MissionLanguage.En) return;
        foreach (var entry in entries)
            if (!entry.isOutOfDate && !CommonLangField.TryApply(entry.target, entry.fieldPath, entry.text, entry.audio, out var error)) Log.Warn("语言包未生效：" + error, source: this);
    }

    internal IEnumerable<(string Chinese, string English)> Words =>
        from line in words.Split('\n')
        where line.IndexOf(Between, StringComparison.Ordinal) > 0
        let parts = line.Split(Between)
        // A formula with the same sign stands in both languages.
        let sign = parts.Length % 2 == 0 ? parts.Length / 2 : 1
        select (string.Join(Between, parts[..sign]).Trim(), string.Join(Between, parts[sign..]).Trim());

    public LangEntry? FindEntry(Component target, string fieldPath) => entries.Find(entry => entry.target == target && entry.fieldPath == fieldPath);

    public string DisplayText(Component target, string fieldPath, string fallback, MissionLanguage language)
    {
        if (FindEntry(target, fieldPath) is not { isOutOfDate: false } entry) return fallback;
        if (language == MissionLanguage.En && entry.text.Length > 0) return entry.text;
        return entry.originalCaptured ? entry.originalText : fallback;
    }

    public AudioClip? DisplayClip(Component target, string fieldPath, AudioClip? fallback, MissionLanguage language)
    {
        if (FindEntry(target, fieldPath) is not { isOutOfDate: false } entry) return fallback;
        if (language == MissionLanguage.En && entry.audio is not null) return entry.audio;
        return entry.originalCaptured ? entry.originalAudio : fallback;
    }

    /// <summary>Lists everything on the object that can be translated; translations that are there stay.</summary>
    public void RebuildFromLocalizableFields()
    {
        var old = entries;
        entries = [];
        foreach (var component in Owner.GetAll<Component>())
        {
            if (component == this) continue;
            foreach (var path in LocalizableFields.Of(component))
            {
                var known = old.Find(entry => entry.target == component && entry.fieldPath == path);
                entries.Add(new() { target = component, fieldPath = path, text = known?.text ?? "", audio = known?.audio });
            }
        }
        // Authors may also translate what nothing marks as translatable.
        entries.AddRange(old.Where(entry => (entry.text.Length > 0 || entry.audio is not null) && entry.target != null && FindEntry(entry.target, entry.fieldPath) is null));
    }
}
