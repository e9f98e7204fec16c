using Engine.Scenes;

namespace Engine.Audio;

/// <summary>
/// Marks the camera whose ears are the learner's. Sounds are equally loud wherever it stands, and are heard without one.
/// </summary>
public sealed class AudioListener : Component
{
    /// <summary>How loud everything is, 0 to 1, but for the sources that ignore it.</summary>
    public static float Volume { get; set => field = float.IsFinite(value) ? Math.Clamp(value, 0, 1) : field; } = 1;
}
