using Player.Controllers;

namespace Player.TaskFlow;

/// <summary>The learner clicks the right object.</summary>
public sealed class ClickableTrigger : OperableTrigger
{
    /// <summary>Set to true by the click.</summary>
    public TaskDatum? triggerDatum;

    public override void DoWnFuncBtnUp(Hand hand)
    {
        base.DoWnFuncBtnUp(hand);
        if (hand.ReleasedOnPressed) ExecuteTrigger(hand);
    }

    protected override void OnExecuteTrigger()
    {
        if (triggerDatum == null) return;
        triggerDatum.SetValue("true");
        targetStep!.Judge(triggerDatum);
    }

    protected override void OnAutoExecute() => QVStep.PutRight(triggerDatum);
}
