using System.Numerics;
using Engine.Devices;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>A tracked wand before screens that show depth. Its ray begins straight above or below the view, as high as it is held.</summary>
public sealed class SpaceTrackHand : SpaceHand
{
    /// <summary>What the tracking system moves: the wand, and the glasses of the viewer.</summary>
    public SceneObject? refTran, refHeadTran;

    public override void Initialize(Ctrller rig)
    {
        base.Initialize(rig);
        // Whoever plays the wand with the mouse points at what he sees under it.
        if (Tracked.Get(TrackedPart.Wand).Driver is SimulatedDevice { ByHand: true } played && rig.head != null)
            (played.Space, played.Look) = (rig.head.Carrier, MouseRay);
    }

    protected override GeneralInput MakeInput() => new SpaceTrackInput();

    public override bool IsPresent => Tracked.Get(TrackedPart.Wand).Active;

    protected override Vector3 Aim => Ahead(TrackedPart.Wand);

    protected internal override void LayRay()
    {
        if (MyCtrller == null || MyCtrller.head == null || myRayRootTran == null || refTran == null || refHeadTran == null) return;
        var view = MyCtrller.head.Carrier;
        if (Tracked.Get(TrackedPart.Wand).Driver is SimulatedDevice { Look: not null } played)
        {
            // Its place is seen from the eyes.
            myRayRootTran.SetPose(view.PointToWorld(played.Position), view.Rotation * played.Rotation);
            return;
        }
        myRayRootTran.Position = view.PointToWorld(new(0, refTran.Position.Y - refHeadTran.Position.Y, 0));
        myRayRootTran.Euler = refTran.Euler + (view.Parent is var around && around != null ? around.Euler : default);
    }
}

/// <summary>Marks a screen of such a room; nothing acts on it.</summary>
public sealed class SpaceScreen : Component;
