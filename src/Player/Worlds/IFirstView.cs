using Engine.Rendering;
using Engine.Scenes;

namespace Player.Worlds;

/// <summary>Says where the learner looks from when a scene arrives. It holds over the scene's main camera.</summary>
public interface IFirstView
{
    /// <summary>None if the author has chosen no camera.</summary>
    Camera? FirstCamera { get; }

    SceneObject? FirstTarget { get; }
}
