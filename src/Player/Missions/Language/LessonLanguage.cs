using Engine.Audio;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;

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
