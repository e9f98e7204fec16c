namespace Player.TaskFlow.Course;

/// <summary>A step that is done by taking a tool out of the library, or by putting it back.</summary>
public sealed class QVTriggerLibStep : QVStep
{
    private const float FlashSeconds = 5;

    public InLibTrigger? targetInLibTrigger;

    /// <summary>Taking it out does the step; otherwise putting it back.</summary>
    public bool finishStepByFetchingFromLib = true;

    public QVTriggerLib? myTriggerLib { get; private set; }

    internal override bool IsOnScreen => true;

    protected override void InitializeStep()
    {
        var mission = MyTask()?.MyTaskFlowSrc();
        if (mission != null) myTriggerLib = mission.myToolLib;
        if (targetInLibTrigger != null) targetInLibTrigger.AddTargetStep(this);
    }

    protected override void OnEnter()
    {
        if (targetInLibTrigger != null) targetInLibTrigger.SetTriggerCam(TriggerCam, TriggerCamTarget);
    }

    public override void ShowHighLighter(float duration)
    {
        base.ShowHighLighter(0);
        FlashToolLibrary(FlashSeconds);
    }

    public override void HideHighLighter()
    {
        base.HideHighLighter();
        FlashToolLibrary(0);
    }
}
