using Engine.Devices;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>A tracked wand before screens that show depth. Its ray begins straight above or below the view, as high as it is held.</summary>
public sealed class SpaceTrackHand : SpaceHand
{
    /// <summary>What the tracking system moves: the wand, and the glasses of the viewer.</summary>
    public SceneObject? refTran, refHeadTran;

    protected override GeneralInput MakeInput() => new SpaceTrackInput();

    public override bool IsPresent => Tracked.Get(TrackedPart.Wand).Active;

    protected internal override void LayRay()
    {
        if (MyCtrller == null || MyCtrller.head == null || myRayRootTran == null || refTran == null || refHeadTran == null) return;
        var view = MyCtrller.head.Carrier;
        var turn = view.Parent != null ? view.Parent.Euler : default;
        myRayRootTran.Position = view.PointToWorld(new(0, refTran.Position.Y - refHeadTran.Position.Y, 0));
        myRayRootTran.Euler = refTran.Euler + turn;
    }
}

/// <summary>Marks a screen of such a room; nothing acts on it.</summary>
public sealed class SpaceScreen : Component;
