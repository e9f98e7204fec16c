using System.Numerics;
using Engine.Devices;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>The stylus of a stereo station.</summary>
public sealed class VoxelHand : SpaceHand
{
    public override void Initialize(Ctrller rig)
    {
        base.Initialize(rig);
        // The station draws a stylus of its own, which gives way to the laser.
        if (World.Find("VoxelStation/Stylus") is not { } stylus) return;
        if (stylus.Get<LineRenderer>() is { } line) line.Enabled = false;
        if (stylus.ChildCount > 0) stylus.Child(0).Active = false;
    }

    protected override GeneralInput MakeInput() => new VoxelInput();

    public override bool IsPresent => Tracked.Get(TrackedPart.Stylus).Active;

    protected override Vector3 DragPoint => Owner.LocalPosition;
    protected override float DragTolerance => 0.02f;
    protected override Vector3 Aim => Ahead(TrackedPart.Stylus);
}
