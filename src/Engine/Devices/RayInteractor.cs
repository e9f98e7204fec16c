using Engine.Interface;
using Engine.Physics;
using Engine.Scenes;

namespace Engine.Devices;

/// <summary>
/// The ray of a headset's controller, along the forward axis of its object. It works canvases like a mouse, by the
/// function button, and tells the scene object that it meets.
/// </summary>
[RunOrder(-200)]
public sealed class RayInteractor : Component
{
    [Authored] public TrackedPart Part { get; set; } = TrackedPart.RightHand;

    [Authored] public float Length { get; set; } = 100;

    /// <summary>The layers whose colliders it meets.</summary>
    [Authored] public LayerMask Mask { get; set; } = Layers.AllBut(Layers.IgnoreRaycast, Layers.GeneralCtrller);

    /// <summary>The collider that it meets in this frame, whatever of the interface lies before it.</summary>
    public RayHit? Hit { get; private set; }

    /// <summary>What it meets of the interface: the element, its distance and the place on it.</summary>
    public Pointer Pointer => Pointers.Get(-2 - (int)Part);

    /// <summary>The ground that was pointed at when the function button went down.</summary>
    internal TeleportArea? PressedArea { get; set; }

    /// <summary>The interface is asked before the updates, so the ray must lie right by then.</summary>
    internal void Aim()
    {
        var (pointer, hand) = (Pointer, Tracked.Get(Part));
        pointer.Present = Enabled && hand.Active;
        pointer.Ray = new(Owner.Position, Owner.Forward);
        pointer.Buttons[0] = hand.Held(0);
    }

    protected internal override void OnUpdate() =>
        Hit = Pointer.Present && Colliders.Raycast(new(Owner.Position, Owner.Forward), out var hit, Length, Mask) ? hit : null;

    protected internal override void OnDisable()
    {
        Pointer.Present = false;
        Hit = null;
    }
}
