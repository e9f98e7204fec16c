using Engine.Base;
using Player.Controllers;
using Player.Core;

namespace Player.Missions;

/// <summary>A click moves something with several states on to the next, if it is in the state before.</summary>
public sealed class CommonSwitchStatusStepTrigger : CommonStepTrigger
{
    public GeneralStatusSwitcher? statusSwitcher;
    public int conditionStatusNumCanOperate = -1, curTargetStatusNum;
    public CommonBoolDatum? triggerDatum;

    public void SetConditionStatusNumCanOperate(int num) => conditionStatusNumCanOperate = num;

    public void SetCurTargetStatusNum(int num) => curTargetStatusNum = num;

    public override void DoWnFuncBtnUp(Hand hand)
    {
        base.DoWnFuncBtnUp(hand);
        if (!hand.ReleasedOnPressed) return;
        if (statusSwitcher == null) Log.Error("没有指定StatusSwitcher", source: this);
        else if (statusSwitcher.curStatusNum == conditionStatusNumCanOperate) ExecuteTrigger(hand);
    }

    protected override void OnExecuteTrigger()
    {
        statusSwitcher!.SwitchStatus(curTargetStatusNum);
        if (triggerDatum != null && !triggered) triggerDatum.BeRight();
    }

    protected override void OnAutoExecute()
    {
        if (statusSwitcher != null) statusSwitcher.SwitchStatus(curTargetStatusNum);
        if (triggerDatum == null || triggered) return;
        triggerDatum.SetRightValue();
        TipsWinManager.Tell("该步骤的值已自动设置为" + triggerDatum.GetValueString(), seconds: 3);
    }
}
