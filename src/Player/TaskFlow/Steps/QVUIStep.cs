using Engine.Base;

namespace Player.TaskFlow;

/// <summary>A step that is done by a control on a canvas, which appears when it is the step's turn.</summary>
public sealed class QVUIStep : QVStep
{
    public UITrigger? myStepTrigger;

    internal override bool IsOnScreen => true;

    public override bool MaySubmit => base.MaySubmit || myStepTrigger == null || !myStepTrigger.CanBeConfirmed;

    protected override void InitializeStep()
    {
        if (myStepTrigger == null) return;
        myStepTrigger.targetStep = this;
        // It must have woken once, or its button would do nothing when it appears.
        myStepTrigger.Owner.Active = false;
    }

    protected override void OnEnter()
    {
        if (myStepTrigger != null) myStepTrigger.Owner.Active = true;
        else Log.Info("本操作步骤并没有指定操作触发器", this);
    }

    protected override void OnAutoExecute()
    {
        if (myStepTrigger != null) myStepTrigger.AutoExecuteTrigger();
        else FinishSelf();
    }

    protected override void OnSubmitStep()
    {
        if (myStepTrigger != null) myStepTrigger.Owner.Active = false;
    }
}
