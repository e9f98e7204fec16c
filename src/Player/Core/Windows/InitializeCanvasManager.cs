using Engine.Scenes;

namespace Player.Core;

/// <summary>Hides objects that have to be active while the scene gets ready, and no longer.</summary>
public sealed class InitializeCanvasManager : Component
{
    public SceneObject?[] objects = [];

    protected override void OnStart()
    {
        foreach (var target in objects)
            if (target != null) target.Active = false;
    }
}
