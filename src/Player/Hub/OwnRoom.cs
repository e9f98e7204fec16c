using Engine.Scenes;

namespace Player.Hub;

/// <summary>Stands on a resource that brings a room of its own: while it is shown, the scene that stands there gives way.</summary>
public sealed class OwnRoom : Component
{
    private readonly List<SceneObject> away = [];

    protected override void OnEnable()
    {
        foreach (var root in World.Roots.ToArray())
        {
            if (root.Survives || !root.Active || root == Owner.Root || root.Get<OwnRoom>() is not null) continue;
            root.Active = false;
            away.Add(root);
        }
    }

    protected override void OnDisable()
    {
        // Another scene may have come meanwhile, and what stood here is gone.
        foreach (var root in away)
            if (root != null) root.Active = true;
        away.Clear();
    }
}
