using Engine.Scenes;

namespace Engine.Audio;

/// <summary>
/// Marks the camera whose ears are the learner's. Sounds are equally loud wherever it stands, and are heard without one.
/// </summary>
public sealed class AudioListener : Component;
