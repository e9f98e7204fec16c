using Engine.Base;
using Engine.Devices;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Ground that the learner can be brought to. It has no name tag and no outline, or the whole floor would shine.</summary>
public sealed class WalkArea : Actor
{
    protected override void OnStart()
    {
        base.OnStart();
        Owner.Add<TeleportArea>(area =>
        {
            area.Manager = World.First<InteractionManager>();
            area.Provider = World.First<TeleportProvider>();
            area.InteractionLayers = Layers.AllBut(Layers.Default);
        });
    }

    public override void DoWnHandEnter(Hand hand) { }

    public override void DoWnHandExit(Hand hand) { }
}

/// <summary>A mark that brings the learner to its place at a double click.</summary>
public sealed class PortalPoint : Actor
{
    public override void DoWnHandEnter(Hand hand) { }

    public override void DoWnHandExit(Hand hand) { }

    public override void DoWnFuncBtnDoubleClick(Hand hand)
    {
        base.DoWnFuncBtnDoubleClick(hand);
        Log.Info("双击直接传送到该位置", this);
        if (CtrllerManager.TryGetRig(out var rig)) rig.TransportToPortalPoint(hand);
    }
}
