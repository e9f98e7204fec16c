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
    private bool languageReady;

    public MissionLanguage displayLanguage { get; private set; }

    /// <summary>Something below has English texts.</summary>
    public bool HasBilingual { get; private set; }
    public MissionLanguage EffectiveMissionLanguage => defaultIsLockingEnglish ? MissionLanguage.En : missionLanguage;

    /// <summary>Sets the language up, once.</summary>
    public void InitializeLanguage()
    {
        if (languageReady) return;
        var packs = Owner.GetAllBelow<CommonLangPack>(inactiveToo: true);
        HasBilingual = packs.Count > 0;
        foreach (var pack in packs) pack.CaptureOriginals();
        displayLanguage = EffectiveMissionLanguage;
        ApplyLanguagePacks();
        languageReady = true;
    }

    public void ApplyLanguagePacks()
    {
        foreach (var pack in Owner.GetAllBelow<CommonLangPack>(inactiveToo: true)) pack.Apply(EffectiveMissionLanguage);
    }

    public void SetDisplayLanguage(MissionLanguage language)
    {
        if (!HasBilingual || defaultIsLockingEnglish || language == displayLanguage) return;
        displayLanguage = language;
        RefreshLangViews();
    }

    public void RegisterLangView(ILangView view)
    {
        if (!langViews.Contains(view)) langViews.Add(view);
    }

    public void UnregisterLangView(ILangView view) => langViews.Remove(view);

    public void RefreshLangViews()
    {
        langViews.RemoveAll(view => !view.IsAlive());
        foreach (var view in langViews.ToArray()) view.RefreshLanguage();
    }

    public string DisplayText(Component component, string fieldPath, string fallback) =>
        languageReady && component.Owner.Get<CommonLangPack>() is { } pack ? pack.DisplayText(component, fieldPath, fallback, displayLanguage) : fallback;

    public AudioClip? DisplayClip(Component component, string fieldPath, AudioClip? fallback) =>
        languageReady && component.Owner.Get<CommonLangPack>() is { } pack ? pack.DisplayClip(component, fieldPath, fallback, displayLanguage) : fallback;
}
