using Engine.Base;
using Engine.Scenes;

namespace Player.TaskFlow.Course;

/// <summary>A step that is done by a control on a canvas.</summary>
[Namesake]
public sealed class QVUIStep : QVStep
{
    public UITrigger? myStepTrigger;

    internal override bool IsOnScreen => true;

    protected override void InitializeStep()
    {
        if (myStepTrigger != null) myStepTrigger.AddTargetStep(this);
    }

    public override void ShowHighLighter(float duration)
    {
        if (myStepTrigger != null) base.ShowHighLighter(0);
        else Log.Info("没指定myStepTrigger", this);
    }
}
