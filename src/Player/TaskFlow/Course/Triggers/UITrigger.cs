using Engine.Base;
using Engine.Interface;
using Engine.Scenes;

namespace Player.TaskFlow.Course;

/// <summary>A control on a canvas that does a step at once, without waiting for what the scene answers. Out of turn it costs nothing.</summary>
public abstract class UITrigger : Component
{
    public string triggerName = "";
    public TriggerResponseBehaviour[] responseBehaviours = [];

    private readonly List<QVStep> targetSteps = [];

    public TaskFlowSrc? myTaskFlowSrc { get; private set; }
    public IReadOnlyList<QVStep> TargetSteps => targetSteps;

    protected override void OnWake() => myTaskFlowSrc = Owner.GetAbove<TaskFlowSrc>();

    public void AddTargetStep(QVStep step)
    {
        if (!targetSteps.Contains(step)) targetSteps.Add(step);
    }

    public bool IsInTargetStep() => myTaskFlowSrc != null && myTaskFlowSrc.CurStep() is { } step && targetSteps.Contains(step);

    public virtual void DoWnTrigger()
    {
        Responses.Play(responseBehaviours);
        DriveStep();
    }

    public void DriveStep()
    {
        if (IsInTargetStep()) myTaskFlowSrc!.CurStep()!.FinishSelf();
        else Log.Info("这个环节不应该做此操作！通知步骤管理员进行当前步骤的扣分", this);
    }

    public void Operate() => DriveStep();
}

/// <summary>The learner presses a button.</summary>
public sealed class ButtonTrigger : UITrigger
{
    /// <summary>The one on its own object if not set.</summary>
    public Button? myTriggerBtn;

    protected override void OnStart()
    {
        if (myTriggerBtn == null) myTriggerBtn = Owner.Get<Button>();
        if (myTriggerBtn != null) myTriggerBtn.onClick.Add(DoWnTrigger);
    }
}
