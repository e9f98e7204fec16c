using Engine.Base;
using Player.Controllers;

namespace Player.TaskFlow.Course;

/// <summary>A step that is done by operating something in the scene.</summary>
public sealed class QVOpTriggerStep : QVStep
{
    public OpTrigger? myStepTrigger;

    internal override IEnumerable<Actor?> ToClick => myStepTrigger != null ? myStepTrigger.ToClick : [];

    protected override void InitializeStep()
    {
        if (myStepTrigger != null) myStepTrigger.AddTargetStep(this);
    }

    protected override void OnEnter()
    {
        if (myStepTrigger != null) myStepTrigger.SetTriggerCam(TriggerCam, TriggerCamTarget);
    }

    public override void ShowHighLighter(float duration)
    {
        if (myStepTrigger == null) Log.Info("没指定myStepTrigger", this);
        base.ShowHighLighter(0);
    }

    public override void HideHighLighter()
    {
        base.HideHighLighter();
        if (myStepTrigger != null && myStepTrigger.InLib && !myStepTrigger.Visible) FlashToolLibrary(0);
    }
}
