using Engine.Audio;
using Engine.Scenes;

namespace Player.Missions;

/// <summary>An author's text or clip in the language that its mission shows.</summary>
public static class CommonLang
{
    public static string Text(Component? component, string fieldPath, string fallback) =>
        component != null && component.Owner.GetAbove<IBilingual>() is { } mission ? mission.DisplayText(component, fieldPath, fallback) : fallback;

    public static AudioClip? Clip(Component? component, string fieldPath, AudioClip? fallback) =>
        component != null && component.Owner.GetAbove<IBilingual>() is { } mission ? mission.DisplayClip(component, fieldPath, fallback) : fallback;
}
