using System.Numerics;
using Engine.Scenes;

namespace Engine.Devices;

/// <summary>Ground that a learner with a headset gets to by clicking it with a controller's ray.</summary>
public sealed class TeleportArea : Component
{
    [Authored] public InteractionManager? Manager { get; set; }
    [Authored] public TeleportProvider? Provider { get; set; }

    /// <summary>Only rays that share a layer with it can choose it.</summary>
    [Authored] public LayerMask InteractionLayers { get; set; } = Layers.All;
}

/// <summary>Moves the play space of a headset.</summary>
public sealed class TeleportProvider : Component
{
    /// <summary>What is moved; without one, the object of this component.</summary>
    [Authored] public SceneObject? PlaySpace { get; set; }

    /// <summary>The headset within it, which ends up above the place.</summary>
    [Authored] public SceneObject? Head { get; set; }

    /// <summary>Told before it moves somebody.</summary>
    public Action? Leaving { get; set; }

    public void MoveTo(Vector3 ground)
    {
        Leaving?.Invoke();
        var space = PlaySpace != null ? PlaySpace : Owner;
        var feet = Head != null ? Head.Position with { Y = space.Position.Y } : space.Position;
        space.Position += ground - feet;
    }
}

/// <summary>Notices which ground the rays click.</summary>
[RunOrder(-190)]
public sealed class InteractionManager : Component
{
    private readonly List<RayInteractor> rays = [];

    protected internal override void OnUpdate()
    {
        World.Collect(rays);
        foreach (var ray in rays)
        {
            var hand = Tracked.Get(ray.Part);
            if (hand.Pressed(0)) ray.PressedArea = AreaOf(ray);
            if (!hand.Released(0)) continue;
            if (ray.PressedArea != null && ray.PressedArea == AreaOf(ray) && ray.PressedArea.Provider != null)
                ray.PressedArea.Provider.MoveTo(ray.Hit!.Value.Point);
            ray.PressedArea = null;
        }
    }

    private TeleportArea? AreaOf(RayInteractor ray)
    {
        // A window counts before the ground also where the ground is nearer.
        if (ray.Hit is not { } hit || ray.Pointer.IsOverInterface) return null;
        var area = hit.Object.GetAbove<TeleportArea>();
        return area != null && area.IsActiveAndEnabled && area.Manager == this && (area.InteractionLayers & ray.Mask) != 0 ? area : null;
    }
}
