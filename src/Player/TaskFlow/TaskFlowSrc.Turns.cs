using Engine.Base;
using Player.Judging;
using Player.Missions;

namespace Player.TaskFlow;

// The way through the tasks, and what it brings in.
public sealed partial class TaskFlowSrc
{
    private readonly RunClock clock = new();

    public List<QVTaskGroup> taskGroupList { get; private set; } = [];

    /// <summary>All tasks in the order in which they are done.</summary>
    public List<QVTask> taskList { get; } = [];
    public int totalTaskCount => taskList.Count;

    /// <summary>The task being worked on; none before the start.</summary>
    public QVTask? CurTask() => Started && curTaskNum < taskList.Count ? taskList[curTaskNum] : null;
    public int CurTaskNum => curTaskNum;

    /// <summary>What is to be done now; none before the start, between tasks and after the end.</summary>
    public QVStep? CurStep() => FinishedAll || CurTask() is not { } task ? null : task.CurStep();

    public int StepsCount { get; private set; }
    public int HaveFinishedStepsCount { get; internal set; }
    public float ProgressValue { get; private set; }

    /// <summary>The points of the tasks done so far.</summary>
    public float Score => Culture.Round(score, 1);
    public bool Started { get; private set; }
    public bool FinishedAll { get; private set; }

    /// <summary>Seconds since the start; they go on after the end.</summary>
    public float PastTime => clock.Elapsed;

    /// <summary>What the run took.</summary>
    public float TotalUsedTime => clock.Total;

    /// <summary>The engine's time that `PastTime` counts from; 0 until the learner starts.</summary>
    public float StatTimeTemp => clock.HasBegun ? Time.Now - PastTime : 0;

    private int curTaskNum;
    private float score;

    /// <summary>The learner begins: the clock runs, and the first task is entered. Once.</summary>
    public void InitializeFirstTask()
    {
        if (Started || taskList.Count == 0) return;
        Started = true;
        clock.Begin();
        taskList[0].Enter();
    }

    /// <summary>Ends the current task if its steps are done, and goes on to the next.</summary>
    /// <returns>Whether there was one.</returns>
    public bool FinishCurTask()
    {
        if (CurTask() is not { } task || FinishedAll)
        {
            Log.Info("当前步骤任务为空，无法进行相应的判断", this);
            return false;
        }
        if (!task.HaveMatchedNeedCondition)
        {
            Log.Info("当前步骤的必要条件还没有达到，仅仅控制目标操作步骤指向下一个步骤", this);
            return false;
        }
        FinishTask(task);
        Log.Info($"{task.nameOfTask}---》要计算当前任务分了：{Culture.Text(task.GetScore)}", this);
        Log.Info("QVMission的score：" + Culture.Text(Score), this);
        if (curTaskNum >= taskList.Count - 1)
        {
            FinishMission();
            Log.Info("当前已经是最后一步，没有下一步了", this);
            return false;
        }
        taskList[++curTaskNum].Enter();
        return true;
    }

    /// <summary>For scenes that go on by themselves.</summary>
    public bool GoToNextStep() => FinishCurTask();

    public void FinishTask(QVTask task)
    {
        ProgressValue = StepsCount == 0 ? 0 : (float)HaveFinishedStepsCount / StepsCount;
        task.FinishOnlyByQVMission();
        UpdateScore(task);
    }

    public void UpdateScore(QVTask task) => score = Math.Clamp(score + task.GetScore, 0, StepPoints.Whole);

    public void FinishMission()
    {
        (ProgressValue, FinishedAll) = (1, true);
        clock.End();
        if (myTaskStepViewer != null) myTaskStepViewer.FinishMission();
    }

    /// <summary>Objects that are switched off now take no part.</summary>
    private void CollectTasks()
    {
        if (Owner.Find("TaskGroupContent") is not { } content) return;
        taskGroupList = content.GetAllBelow<QVTaskGroup>();
        for (var i = 0; i < taskGroupList.Count; i++)
        {
            var group = taskGroupList[i];
            group.tasksList = group.Owner.GetAllBelow<QVTask>();
            for (var j = 0; j < group.tasksList.Count; j++) group.tasksList[j].taskID = $"{i}-{j}";
            taskList.AddRange(group.tasksList);
        }
        StepsCount = taskList.Sum(task => task.StepsCount);
    }

    /// <summary>Tasks without points get what the others leave of the whole; too many points are made even. Then the steps get their share.</summary>
    private void ShareOutPoints()
    {
        if (taskList.Count == 0)
        {
            Log.Info("任务没有具体的子任务步骤", this);
            return;
        }
        var scored = taskList.FindAll(task => task.fullScoreOfTask > 0);
        var sum = scored.Sum(task => task.fullScoreOfTask);
        foreach (var task in taskList)
        {
            if (sum > StepPoints.Whole) task.fullScoreOfTask = StepPoints.Whole / taskList.Count;
            else if (task.fullScoreOfTask == 0) task.fullScoreOfTask = (StepPoints.Whole - sum) / (taskList.Count - scored.Count);
            task.SetStepScore();
        }
    }
}
