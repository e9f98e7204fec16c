using Engine.Interface;
using Engine.Scenes;

namespace Player.TaskFlow.Course;

/// <summary>Tools that are taken out of a panel and put back there. Each move is judged: it does the current step, or costs a third of it.</summary>
public sealed class QVTriggerLib : Component
{
    public TaskFlowSrc? myTaskFlowSrc { get; private set; }
    public InLibTrigger[] InLabTriggers { get; private set; } = [];

    protected override void OnWake()
    {
        myTaskFlowSrc = Owner.GetAbove<TaskFlowSrc>();
        InLabTriggers = [.. Owner.GetAllBelow<InLibTrigger>()];
    }

    /// <summary>The learner wants to take a tool out.</summary>
    public void JudgeStepAndShowTrigger(InLibTrigger tool, Toggle toggle) => Judge(tool, toggle, tool.ExecuteTriggerAfterEnteringScene);

    /// <summary>The learner wants to put a tool back.</summary>
    public void JudgeStepAndBackTrigger(InLibTrigger tool, Toggle toggle) => Judge(tool, toggle, tool.ExecuteTriggerAfterReturningLib);

    private void Judge(InLibTrigger tool, Toggle toggle, Action move)
    {
        // While the scene answers, nothing moves and nothing costs.
        var answers = myTaskFlowSrc != null && myTaskFlowSrc.CurStep() is { IsAnswering: true };
        if (!answers && tool.IsInTargetStep())
        {
            if (!tool.Owner.Active) tool.Owner.Active = true;
            move();
        }
        else if (!answers && myTaskFlowSrc != null && !tool.RefuseDone()) myTaskFlowSrc.Refuse();
        toggle.SetIsOnWithoutNotify(!tool.isInLib);
    }
}
