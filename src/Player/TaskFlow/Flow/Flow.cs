using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;
using Player.Judging;

namespace Player.TaskFlow;

/// <summary>What the learner sees while he works. Only an examination hides steps and media.</summary>
public enum ModeOfMission { Practise, Teaching, Examine }

/// <summary>
/// What every kind of task flow has in common: groups of tasks, done one task after the other, whose steps share the 100
/// points. What a mistake costs, hints and records are up to the kind.
/// </summary>
public abstract class Flow : Component
{
    public string nameOfMission = "";
    public Texture? missionImage;
    public string missionDescription = "";
    /// <summary>The scene may change it at any time.</summary>
    [Authored]
    public ModeOfMission modeOfMission
    {
        get;
        set
        {
            field = value;
            if (Run is { HasBegun: true, IsOver: false }) NoteMode();
        }
    }

    private int place = -1;
    private bool wasPractice;

    internal Run Run { get; } = new();
    internal abstract IReadOnlyList<FlowGroup> Groups { get; }

    /// <summary>All tasks in the order in which they are done.</summary>
    internal abstract IReadOnlyList<FlowTask> Tasks { get; }

    public ModeOfMission CurModeOfMission => modeOfMission;

    /// <summary>Practice is not handed in. A run that was practice once, between its start and its end, stays it.</summary>
    internal bool IsPractice => Run.HasBegun ? wasPractice : modeOfMission != ModeOfMission.Examine;
    public int totalTaskCount => Tasks.Count;
    public int CurTaskNum => Math.Max(0, place);
    public int StepsCount { get; private set; }
    public int HaveFinishedStepsCount { get; internal set; }
    public float ProgressValue => Run.Progress;

    /// <summary>The points of the tasks done so far.</summary>
    public float Score => Run.Score;
    public bool FinishedAll => Run.IsOver;

    /// <summary>Seconds since the start; they go on after the end.</summary>
    public float PastTime => Run.Clock.Elapsed;

    /// <summary>What the run took.</summary>
    public float TotalUsedTime => Run.Clock.Total;

    /// <summary>The engine's time that `PastTime` counts from; 0 until the clock runs.</summary>
    public double StatTimeTemp => Run.BegunAt;

    /// <summary>The task being worked on; none before the start.</summary>
    internal FlowTask? CurrentTask() => place >= 0 && place < Tasks.Count ? Tasks[place] : null;

    /// <summary>What is to be done now; none before the start, between tasks and after the end.</summary>
    internal FlowStep? CurrentStep() => FinishedAll || CurrentTask() is not { } task ? null : task.CurrentStep();

    public void SetCurModeOfMission(ModeOfMission mode) => modeOfMission = mode;

    /// <summary>The learner begins: the clock runs, and the first task is entered. Once.</summary>
    public void InitializeFirstTask()
    {
        if (place >= 0 || Tasks.Count == 0) return;
        Run.Begin();
        NoteMode();
        Tasks[place = 0].Enter();
    }

    /// <summary>Ends the current task if its steps are done, and goes on to the next.</summary>
    /// <returns>Whether there was one.</returns>
    public bool FinishCurTask()
    {
        if (CurrentTask() is not { } task || FinishedAll)
        {
            Log.Info("当前步骤任务为空，无法进行相应的判断", this);
            return false;
        }
        if (!task.HaveMatchedNeedCondition)
        {
            Log.Info("当前步骤的必要条件还没有达到，仅仅控制目标操作步骤指向下一个步骤", this);
            return false;
        }
        Finish(task);
        Log.Info($"{task.nameOfTask}---》要计算当前任务分了：{Culture.Text(task.GetScore)}", this);
        Log.Info("QVMission的score：" + Culture.Text(Score), this);
        if (place >= Tasks.Count - 1)
        {
            FinishMission();
            Log.Info("当前已经是最后一步，没有下一步了", this);
            return false;
        }
        Tasks[++place].Enter();
        return true;
    }

    /// <summary>For scenes that go on by themselves.</summary>
    public bool GoToNextStep() => FinishCurTask();

    public void FinishMission()
    {
        Run.End();
        ShowFinished();
    }

    internal void Finish(FlowTask task)
    {
        ShowProgress();
        task.FinishOnlyByQVMission();
        Run.Add(task.GetScore);
    }

    private void NoteMode() => wasPractice |= modeOfMission != ModeOfMission.Examine;

    protected virtual void ShowProgress() => Run.Advance(HaveFinishedStepsCount, StepsCount);

    /// <summary>The mission is over: its window tells the result.</summary>
    protected abstract void ShowFinished();

    /// <summary>Gives the tasks of all groups their numbers. Objects that are switched off now take no part.</summary>
    protected void NumberTasks()
    {
        for (var i = 0; i < Groups.Count; i++)
            for (var j = 0; j < Groups[i].Tasks.Count; j++) Groups[i].Tasks[j].taskID = $"{i}-{j}";
        StepsCount = Tasks.Sum(task => task.StepsCount);
    }

    /// <summary>Tasks without points get what the others leave of the whole; too many points are made even. Then the steps get their share.</summary>
    protected void ShareOutPoints()
    {
        if (Tasks.Count == 0)
        {
            Log.Info("任务没有具体的子任务步骤", this);
            return;
        }
        StepPoints.ShareOut([.. Tasks.Select(task => task.Points)]);
        foreach (var task in Tasks) task.SetStepScore();
    }
}
