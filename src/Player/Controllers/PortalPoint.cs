using Engine.Base;

namespace Player.Controllers;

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
