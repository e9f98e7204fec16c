using Engine.Base;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;

namespace Player.TaskFlow;

/// <summary>One task of a task flow: steps that are done in their order or in any, with media to read up on.</summary>
public class QVTask : Component
{
    public string nameOfTask = "", descriptOfTask = "";

    /// <summary>Out of the mission's 100; 0 takes a share of what the others leave.</summary>
    public float fullScoreOfTask;
    public ExtAudio[] extAudios = [];
    public ExtVideo[] extVideos = [];
    public ExtText[] extTexts = [];
    public ExtPicture[] extPictures = [];

    /// <summary>One step after the other. Otherwise the first that is not done is the current one, whichever was done last.</summary>
    public bool stepsBySort = true;
    public SceneEvent enterTaskEvent = new(), exitTaskEvent = new();

    // The task's place in the list keeps itself up to date through these.
    [NotAuthored] public Action? uiEventEntering, uiEventExit;

    private TaskFlowSrc? mission;
    private QVTaskGroup? group;
    private QVStep[]? found;

    /// <summary>The places of its group and of the task in that, as in "0-2".</summary>
    public string taskID { get; internal set; } = "";

    /// <summary>Asked for at any time: the mission uses a task before that wakes.</summary>
    public TaskFlowSrc? MyTaskFlowSrc() => mission != null ? mission : mission = Owner.GetAbove<TaskFlowSrc>();

    public QVTaskGroup? MyGroup() => group != null ? group : group = Owner.GetAbove<QVTaskGroup>();

    /// <summary>All steps are done; the mission ends no task before.</summary>
    public bool HaveMatchedNeedCondition { get; set; }

    public QVStep[] steps => found ??= [.. Owner.GetAllBelow<QVStep>()];
    public int StepsCount => steps.Length;
    public int CurStepNum { get; private set; } = -1;
    public QVStep? CurStep() => CurStepNum >= 0 && CurStepNum < StepsCount ? steps[CurStepNum] : null;

    /// <summary>What the steps have brought in, when the task is done; all that it is worth before.</summary>
    public float GetScore { get; private set; }

    /// <summary>For scenes that count mistakes themselves; the score comes from the steps alone.</summary>
    public float minusScoreOfTask { get; private set; }

    /// <summary>All media that the task offers, in the order of their buttons.</summary>
    public IEnumerable<ExtMedia> Media => [.. extTexts, .. extPictures, .. extAudios, .. extVideos];

    /// <summary>Turns the steps' shares of the task into points. Steps without a share get what the others leave; too many are made even.</summary>
    internal void SetStepScore()
    {
        GetScore = fullScoreOfTask;
        if (StepsCount == 0)
        {
            Log.Info("该子任务不包含步骤", this);
            return;
        }
        var shared = steps.Where(step => step.fullScoreOfStep > 0).ToList();
        var sum = shared.Sum(step => step.fullScoreOfStep);
        var rest = Culture.Round((100 - sum) / (StepsCount - shared.Count) * 100) / 100;
        foreach (var step in steps)
            step.fullScoreOfStep = sum > 100
                ? Culture.Round(fullScoreOfTask / StepsCount * 100) / 100
                : fullScoreOfTask * (step.fullScoreOfStep == 0 ? rest : step.fullScoreOfStep) / 100;
    }

    public virtual void Enter()
    {
        enterTaskEvent.Invoke();
        uiEventEntering?.Invoke();
        if (StepsCount == 0) TipsWinManager.Tell("该子任务未定义任何操作步骤");
        GoOn(again: true);
    }

    /// <summary>A step was done: the next one is entered, or the mission goes on. In any order the first open step is entered anew.</summary>
    internal void JudgeAndUpdateTaskStatus()
    {
        if (MyTaskFlowSrc() is { } flow && flow.CurTask() == this) GoOn(again: !stepsBySort);
    }

    /// <summary>For scenes.</summary>
    public void AddScoreOfTask(float points) => GetScore = Math.Clamp(GetScore + points, 0, fullScoreOfTask);

    /// <summary>For scenes.</summary>
    public void MinusScoreOfTask(float points) => minusScoreOfTask = Math.Clamp(minusScoreOfTask + points, 0, fullScoreOfTask);

    /// <summary>For scenes.</summary>
    public void MinusOperateScoreOfTask() => MinusScoreOfTask(fullScoreOfTask / 3);

    public void CalScore() => GetScore = steps.Sum(step => step.ScoreOfStep);

    internal void FinishOnlyByQVMission()
    {
        CalScore();
        exitTaskEvent.Invoke();
        uiEventExit?.Invoke();
    }

    /// <summary>Scenes can finish steps before their turn; those are passed over.</summary>
    private void GoOn(bool again)
    {
        var next = Array.FindIndex(steps, step => !step.IsFinished);
        if (next < 0)
        {
            HaveMatchedNeedCondition = true;
            MyTaskFlowSrc()?.FinishCurTask();
        }
        else if (again || next != CurStepNum)
        {
            CurStepNum = next;
            steps[next].Enter();
        }
    }
}
