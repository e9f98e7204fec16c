using Engine.Base;
using Engine.Scenes;
using Player.Judging;

namespace Player.TaskFlow;

/// <summary>One task: steps that are done in their order or in any.</summary>
public abstract class FlowTask : Component
{
    public string nameOfTask = "", descriptOfTask = "";

    /// <summary>One step after the other. Otherwise the first that is not done is the current one, whichever was done last.</summary>
    public bool stepsBySort = true;
    public SceneEvent enterTaskEvent = new(), exitTaskEvent = new();

    // The task's place in the list keeps itself up to date through these.
    [NotAuthored] public Action? uiEventEntering, uiEventExit;

    private Flow? flow;

    internal StepPoints Points { get; } = new();
    internal abstract IReadOnlyList<FlowStep> Steps { get; }

    /// <summary>Out of the mission's 100; 0 takes a share of what the others leave.</summary>
    [Authored] public float fullScoreOfTask { get => Points.Full; set => Points.Told = value; }

    /// <summary>The places of its group and of the task in that, as in "0-2".</summary>
    public string taskID { get; internal set; } = "";

    /// <summary>All steps are done; the mission ends no task before.</summary>
    public bool HaveMatchedNeedCondition { get; set; }
    public int StepsCount => Steps.Count;
    public int CurStepNum { get; private set; } = -1;

    /// <summary>What the steps have brought in, when the task is done; all that it is worth before.</summary>
    public float GetScore { get; protected set; }

    /// <summary>For scenes that count mistakes themselves; the score comes from the steps alone.</summary>
    public float minusScoreOfTask => Points.Lost;

    /// <summary>How exact the points of steps are; exact if not given.</summary>
    protected virtual int? Decimals => null;

    /// <summary>Asked for at any time: the mission uses a task before that wakes.</summary>
    internal Flow? Mission() => flow != null ? flow : flow = Owner.GetAbove<Flow>();

    internal FlowStep? CurrentStep() => CurStepNum >= 0 && CurStepNum < StepsCount ? Steps[CurStepNum] : null;

    public abstract void Enter();

    /// <summary>Turns the steps' shares of the task into points. Steps without a share get what the others leave; too many are made even.</summary>
    internal void SetStepScore()
    {
        GetScore = fullScoreOfTask;
        if (StepsCount == 0) Log.Info("该子任务不包含步骤", this);
        else StepPoints.ShareOut([.. Steps.Select(step => step.Points)], fullScoreOfTask, Decimals);
    }

    /// <summary>A step was done: the next one is entered, or the mission goes on. In any order the first open step is entered anew.</summary>
    public void JudgeAndUpdateTaskStatus()
    {
        if (Mission() is { } mission && mission.CurrentTask() == this) GoOn(again: !stepsBySort);
    }

    /// <summary>For scenes.</summary>
    public void AddScoreOfTask(float points) => GetScore = Math.Clamp(GetScore + points, 0, fullScoreOfTask);

    /// <summary>For scenes.</summary>
    public void MinusScoreOfTask(float points) => Points.Lose(points);

    /// <summary>For scenes.</summary>
    public void MinusOperateScoreOfTask() => MinusScoreOfTask(fullScoreOfTask / 3);

    public virtual void CalScore() => GetScore = Steps.Sum(step => step.ScoreOfStep);

    internal void FinishOnlyByQVMission()
    {
        CalScore();
        OnFinished();
        exitTaskEvent.Invoke();
        uiEventExit?.Invoke();
    }

    protected virtual void OnFinished() { }

    /// <summary>Scenes can finish steps before their turn; those are passed over.</summary>
    protected void GoOn(bool again)
    {
        var next = 0;
        while (next < StepsCount && Steps[next].IsFinished) next++;
        if (next == StepsCount)
        {
            HaveMatchedNeedCondition = true;
            Mission()?.FinishCurTask();
        }
        else if (again || next != CurStepNum)
        {
            CurStepNum = next;
            Steps[next].Enter();
        }
    }
}
