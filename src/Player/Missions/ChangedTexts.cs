using Engine.Audio;

namespace Player.Missions;

/// <summary>What a side file has changed: the translations still say what stood there before, and count no more.</summary>
internal static class ChangedTexts
{
    /// <param name="packs">They have noted the texts before the change.</param>
    public static void ForgetOldEnglish(List<CommonLangPack> packs)
    {
        var words = packs.SelectMany(static pack => pack.Words).Select(static pair => pair.Chinese).ToHashSet();
        foreach (var pack in packs)
        {
            var changed = pack.entries.FindAll(IsChanged);
            // A question of which one part stays Chinese would be read in two languages.
            var whole = changed.FindAll(entry => entry.target is IQuestion && !words.Contains(Now(entry) as string ?? "")).ConvertAll(static entry => entry.target);
            foreach (var entry in pack.entries)
                if (changed.Contains(entry) || entry.target is IQuestion && whole.Contains(entry.target) && IsAsked(entry.fieldPath))
                    (entry.text, entry.audio, entry.originalText, entry.originalAudio) = ("", null, Now(entry) as string ?? "", Now(entry) as AudioClip);
        }
    }

    private static bool IsChanged(LangEntry entry) => entry.originalCaptured && (Now(entry) as string ?? "", Now(entry) as AudioClip) != (entry.originalText, entry.originalAudio);

    private static object? Now(LangEntry entry) => CommonLangField.TryRead(entry.target, entry.fieldPath, out var value, out _) ? value : null;

    /// <summary>Not the step's name and hint, which stand elsewhere.</summary>
    private static bool IsAsked(string fieldPath) => fieldPath is not (nameof(CommonStepBase.stepName) or nameof(CommonStepBase.tipsContent) or nameof(CommonStepBase.tipsAudioClip));
}
