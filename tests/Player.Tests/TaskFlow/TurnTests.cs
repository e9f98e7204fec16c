using Engine.Base;
using Engine.Content;
using Player.Core;
using Player.TaskFlow;

namespace Player.Tests.TaskFlow;

/// <summary>How points are shared out, and how steps and tasks follow one another.</summary>
public sealed class TurnTests : TaskFlowTest
{
    [Theory]
    [InlineData("0: 0 | 0: 0 | 0: 0", "33.33333 33.33333 33.33333")]
    [InlineData("40: 0 | 0: 0 / 0: 0", "40 30 30")]
    [InlineData("60: 0 | 70: 0", "50 50")]
    [InlineData("30: 0 | 30: 0", "30 30")]
    [InlineData("25: 0 0 50 | 75: 0", "6.25 6.25 12.5 75")]
    [InlineData("20: 30 30 50 | 80: 0", "6.67 6.67 6.67 80")]
    [InlineData("10: 0 0 0 | 90: 0", "3.333 3.333 3.333 90")]
    public void PointsAreSharedOutBeforeAStepIsEntered(string layout, string points) =>
        Assert.Equal(points, string.Join(' ', Steps(Flow(layout)).Select(step => Culture.Text(step.fullScoreOfStep))));

    [Fact]
    public void TasksFollowOneAnotherAndTheirPointsAddUp()
    {
        var mission = Flow("0: 0 0 | 0: / 0: 0 | 0: 0");
        Assert.Equal("0-0 0-1 1-0 1-1", string.Join(' ', mission.taskList.Select(task => task.taskID)));
        Assert.Null(mission.CurStep());
        mission.InitializeFirstTask();
        var seen = new List<string>();
        while (mission.CurStep() is { } step)
        {
            seen.Add($"{step.MyTask()!.taskID}.{step.NumInTask} {mission.Score}");
            DoStep(mission);
        }
        // A task without steps brings nothing in and holds nobody up.
        Assert.Equal("0-0.0 0, 0-0.1 0, 1-0.0 25, 1-1.0 50", string.Join(", ", seen));
        Assert.Equal((true, 75f, 1f, 4), (mission.FinishedAll, mission.Score, mission.ProgressValue, mission.HaveFinishedStepsCount));
        Assert.Equal("1 2 3 4", string.Join(' ', Steps(mission).Select(each => each.srcOpStep.seq)));
        Assert.False(mission.FinishCurTask());
        Assert.Equal(75f, mission.Score);
    }

    /// <param name="done">The steps that the scene finishes by itself, before the learner does the rest.</param>
    [Theory]
    [InlineData(true, "1 1", "2")]
    [InlineData(true, "2", "1")]
    [InlineData(true, "2 1", "3")]
    [InlineData(false, "2", "1")]
    [InlineData(false, "1 2", "3")]
    public void NoStepIsSkippedOrComesTwice(bool inOrder, string done, string next)
    {
        var mission = Flow("0: 0 0 0 | 0: 0", task => task.stepsBySort = inOrder);
        mission.InitializeFirstTask();
        foreach (var number in done.Split(' ')) Steps(mission)[int.Parse(number) - 1].FinishSelf();
        Assert.Equal("Step" + next, mission.CurStep()!.stepName);
        while (mission.CurStep() is not null) DoStep(mission);
        Assert.Equal((100f, 4), (mission.Score, mission.HaveFinishedStepsCount));
    }

    [Fact]
    public void MistakesCostPointsDownToNothingAndAreRecorded()
    {
        Store.Create("SceneWindows");
        var mission = Flow("4: 0 | 0: 0 | 0: 0");
        mission.InitializeFirstTask();
        var step = mission.CurStep()!;
        step.ShowTips();
        Assert.Equal("操作错误扣分：从本步骤总分(4分)中扣除1分；\n看清楚。", TipsWinManager.Instance!.tipsString);
        DoStep(mission);
        Assert.Equal(("操作错误扣分：从本步骤总分(4分)中扣除1分；", "【3.0(良)】", 4, 3), (step.srcOpStep.scoringModel, step.srcOpStep.evaluation, step.srcOpStep.maxScore, step.srcOpStep.score));
        // What is done is done.
        step.MinusOperateScoreOfStepByRatio(1, "");
        Assert.Equal((3f, 1f), (step.ScoreOfStep, step.minusScoreOfStep));

        step = mission.CurStep()!;
        for (var i = 0; i < 5; i++) step.ShowTips();
        Assert.Equal(step.fullScoreOfStep, step.minusScoreOfStep);
        DoStep(mission);
        Assert.Equal(("【0.0(差)】", 3f), (step.srcOpStep.evaluation, mission.Score));

        step = mission.CurStep()!;
        step.AutoExecute();
        Assert.StartsWith("正在自动完成本步骤操作，自动完成步骤不得分。", TipsWinManager.Instance.tipsString);
        Seconds(0.6);
        Assert.Equal(("【0.0(差)】", "操作错误扣分，从本步骤总分(48分)中扣除48分；", true, 3f), (step.srcOpStep.evaluation, step.srcOpStep.scoringModel, mission.FinishedAll, mission.Score));
    }

    /// <summary>One trigger works for two steps; what it was operated for is finished, whatever the scene has finished meanwhile.</summary>
    [Fact]
    public void AnAnswerFinishesTheStepItWasGivenFor()
    {
        var mission = Flow("0: 0 0 0");
        var trigger = ((QVOperableTriggerStep)Steps(mission)[0]).myStepTrigger!;
        trigger.AddTargetStep(Steps(mission)[1]);
        mission.InitializeFirstTask();
        trigger.ExecuteTrigger(null);
        Steps(mission)[0].FinishSelf();
        Seconds(0.6);
        Assert.Equal((1, "Step2"), (mission.HaveFinishedStepsCount, mission.CurStep()!.stepName));
        trigger.ExecuteTrigger(null);
        // Hidden by its own answer, it finishes the step all the same.
        trigger.Owner.Active = false;
        Seconds(0.6);
        Assert.Equal("Step3", mission.CurStep()!.stepName);
    }

    [Fact]
    public void AStepWithoutATriggerHoldsNobodyUp()
    {
        var mission = Flow("0: 0 0");
        foreach (var step in Steps(mission)) ((QVOperableTriggerStep)step).myStepTrigger = null;
        mission.InitializeFirstTask();
        Assert.True(mission.CurStep()!.MaySubmit);
        mission.CurStep()!.SubmitStepManuall();
        mission.CurStep()!.AutoExecute();
        Assert.Equal((true, 50f), (mission.FinishedAll, mission.Score));
    }
}
