/*
 * Decides which language the mission shows and hands out its texts and clips. The translation
 * holds the packs and the language shown; this part adds the lock to English and the list of
 * views. A view registers itself, and a change of language then makes it read its texts again
 * through DisplayText and DisplayClip.
 */
using Engine.Audio;
using Engine.Scenes;

namespace Player.Missions;

// Missions are written in Chinese; packs below the mission hold the English.
public sealed partial class CommonMissionSrc
{
    /// <summary>The language that the mission begins with.</summary>
    public MissionLanguage missionLanguage;

    /// <summary>English always; the learner cannot switch.</summary>
    public bool defaultIsLockingEnglish;

    private readonly List<ILangView> langViews = [];
    private readonly Translation translation;

    public MissionLanguage displayLanguage => translation.Shown;

    /// <summary>Something below has English texts.</summary>
    public bool HasBilingual => translation.HasEnglish;
    public MissionLanguage EffectiveMissionLanguage => defaultIsLockingEnglish ? MissionLanguage.En : missionLanguage;

    /// <summary>Sets the language up, once.</summary>
    public void InitializeLanguage()
    {
        if (translation.SetUp(EffectiveMissionLanguage)) ApplyLanguagePacks();
    }

    public void ApplyLanguagePacks() => translation.Packs.ForEach(pack => pack.Apply(EffectiveMissionLanguage));

    public void SetDisplayLanguage(MissionLanguage language)
    {
        // Views are refreshed only when Show reports true; under the lock it is not even asked.
        if (!defaultIsLockingEnglish && translation.Show(language)) RefreshLangViews();
    }

    public void RegisterLangView(ILangView view)
    {
        if (!langViews.Contains(view)) langViews.Add(view);
    }

    public void UnregisterLangView(ILangView view) => langViews.Remove(view);

    public void RefreshLangViews()
    {
        langViews.RemoveAll(view => !view.IsAlive());
        // Goes through a copy, as a view may register or unregister while it refreshes, and
        // changing a list inside its own foreach throws.
        foreach (var view in langViews.ToArray()) view.RefreshLanguage();
    }

    public string DisplayText(Component component, string fieldPath, string fallback) => translation.Text(component, fieldPath, fallback);

    public AudioClip? DisplayClip(Component component, string fieldPath, AudioClip? fallback) => translation.Clip(component, fieldPath, fallback);
}
