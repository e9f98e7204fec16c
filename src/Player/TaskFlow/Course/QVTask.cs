using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;

namespace Player.TaskFlow.Course;

/// <summary>The address of something to read up on.</summary>
public sealed record KnowledgePoint(string mediaUrl);

/// <summary>One task of an older task flow. One without steps waits until its author moves on.</summary>
[Namesake]
public class QVTask : FlowTask
{
    /// <summary>From the side file.</summary>
    [NotAuthored] public KnowledgePoint[] knowledgePointsInThisTask = [];

    /// <summary>Shown only while the task is the current one.</summary>
    public List<Widget> uisThatInteractableJustInCurTask = [];

    private QVStep[]? found;

    public QVStep[] steps => found ??= [.. Owner.GetAllBelow<QVStep>()];
    internal override IReadOnlyList<FlowStep> Steps => steps;

    public TaskFlowSrc? MyTaskFlowSrc() => Mission() as TaskFlowSrc;

    public QVTaskGroup? MyGroup() => Owner.GetAbove<QVTaskGroup>();

    public QVStep? CurStep() => CurrentStep() as QVStep;

    public override void Enter()
    {
        HaveMatchedNeedCondition = StepsCount == 0;
        if (StepsCount > 0) GoOn(again: true);
        enterTaskEvent.Invoke();
        uiEventEntering?.Invoke();
        ShowControls(true);
    }

    /// <summary>For scenes that judge something themselves.</summary>
    public void UpdateTaskStatus(float points)
    {
        AddScoreOfTask(points);
        JudgeAndUpdateTaskStatus();
    }

    public void AddUIsThatInteractableJustInCurTask(Widget control)
    {
        if (!uisThatInteractableJustInCurTask.Contains(control)) uisThatInteractableJustInCurTask.Add(control);
    }

    public void RemoveUIsThatInteractableJustInCurTask(Widget control) => uisThatInteractableJustInCurTask.Remove(control);

    protected override void OnFinished() => ShowControls(false);

    private void ShowControls(bool shown)
    {
        foreach (var control in uisThatInteractableJustInCurTask)
            if (control != null) control.Owner.Active = shown;
    }
}

/// <summary>A task that asks: its quiz opens when its turn comes, and what was answered right brings its share of the task's points.</summary>
public sealed class QVQuizTask : QVTask
{
    public string quizExcelUrl = "";

    private bool answered;

    public override void Enter()
    {
        base.Enter();
        OpenQuiz();
    }

    /// <summary>For who left the quiz for something else, as long as it counts.</summary>
    internal void OpenAgain()
    {
        if (!answered && MyTaskFlowSrc() is { } mission && mission.CurTask() == this) OpenQuiz();
    }

    private void OpenQuiz() => GeneralSourceViewAPI.Instance.OpenQuiz(quizExcelUrl, "name:" + Wording.Of(nameOfTask), OnScoreReturn, null);

    /// <summary>The learner has left the quiz.</summary>
    /// <param name="score">Out of 100.</param>
    public void OnScoreReturn(float score)
    {
        if (this == null || answered || MyTaskFlowSrc() is not { } mission || mission.CurTask() != this) return;
        answered = true;
        GetScore = 0;
        AddScoreOfTask(fullScoreOfTask * score / 100);
        TipsWinManager.Tell("基础知识点得分为：\n" + Culture.Text(Culture.Round(GetScore, 1)));
        // Its steps are done by hand.
        if (StepsCount == 0) JudgeAndUpdateTaskStatus();
    }

    /// <summary>Without steps the quiz is all there is.</summary>
    public override void CalScore()
    {
        if (StepsCount > 0) base.CalScore();
        else if (!answered) GetScore = 0;
    }
}
