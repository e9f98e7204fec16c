using Engine.Scenes;
using Player.Controllers;
using Player.Core;

namespace Player.Missions;

/// <summary>The learner clicks the right object.</summary>
public sealed class CommonClickableStepTrigger : CommonStepTrigger
{
    public CommonBoolDatum? triggerDatum;
    public SceneEvent startPressEvent = new();

    /// <summary>Pressing counts only when a click would.</summary>
    public bool pressEventsNeedCondition = true;

    public override void DoWnFuncBtnDn(Hand hand)
    {
        base.DoWnFuncBtnDn(hand);
        if (startPressEvent.IsSet && !IsAnswering && (!pressEventsNeedCondition || IsReady(hand))) startPressEvent.Invoke();
    }

    public override void DoWnFuncBtnUp(Hand hand)
    {
        base.DoWnFuncBtnUp(hand);
        if (hand.ReleasedOnPressed) ExecuteTrigger(hand);
    }

    protected override void OnExecuteTrigger()
    {
        if (triggerDatum != null) triggerDatum.BeRight();
    }

    protected override void OnAutoExecute()
    {
        ShowHighlight(3, 1);
        if (triggerDatum == null) return;
        triggerDatum.SetRightValue();
        TipsWinManager.Tell("该步骤的值已自动设置值", seconds: 3);
    }
}
