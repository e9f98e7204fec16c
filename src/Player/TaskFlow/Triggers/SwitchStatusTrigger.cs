using Engine.Base;
using Player.Controllers;

namespace Player.TaskFlow;

/// <summary>A click moves something with several states to a certain one, if it is in the state that the author names.</summary>
public sealed class SwitchStatusTrigger : OperableTrigger
{
    public GeneralStatusSwitcher? statusSwitcher;

    /// <summary>-1 stands for something that has not come into any state yet.</summary>
    public int conditionStatusNumCanOperate = -1;
    public int curTargetStatusNum;

    /// <summary>Set to true by the click.</summary>
    public TaskDatum? triggerDatum;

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
        if (triggerDatum == null) return;
        triggerDatum.SetValue("true");
        targetStep!.Judge(triggerDatum);
    }

    protected override void OnAutoExecute()
    {
        if (statusSwitcher != null) statusSwitcher.SwitchStatus(curTargetStatusNum);
        QVStep.PutRight(triggerDatum);
    }
}
