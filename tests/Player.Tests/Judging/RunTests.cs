using Engine.Hosting;
using Player.Judging;

namespace Player.Tests.Judging;

/// <summary>What every exercise judges alike, without a scene.</summary>
public sealed class RunTests : PlayerTest
{
    [Theory]
    [InlineData(false, false, true, 40)]
    [InlineData(false, true, true, 30)]
    [InlineData(true, false, false, 30)]
    // After the end nothing changes.
    [InlineData(true, false, true, 40)]
    public void AStepDoneTwiceCountsOnce(bool eachTime, bool undone, bool over, float points)
    {
        var (run, step) = (new Run(), new RunStep());
        step.Points.Told = 40;
        run.Begin();
        run.Finish(step, eachTime: eachTime);
        if (over) run.End();
        if (undone) run.Undo(step, judgeAnew: true);
        Assert.Equal((over && !undone, !undone, undone ? 0 : 40f), (run.IsOver, step.IsFinished, run.Score));
        step.Points.Lose(10);
        run.Finish(step, eachTime: eachTime);
        Assert.Equal(points, run.Score);
    }

    /// <summary>Whoever comes back to a thing, or takes a step back when he has read his report, has not been slow with it.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void TimeSpentElsewhereCostsNothing(bool undone)
    {
        var (run, step) = (new Run(), new RunStep());
        step.Points.Told = 40;
        run.Begin();
        run.Finish(step, expectSeconds: 10, eachTime: !undone);
        run.Write(step, 3, "检漏", "", eachTime: !undone);
        Assert.Equal(40, run.Score);
        for (var i = 0; i < 30; i++) App.Frame(1);
        if (undone)
        {
            run.Undo(step, judgeAnew: true);
            Assert.Equal((-1, 0, "", 0L), (step.Record.seq, step.Record.score, step.Record.scoringModel, step.Record.startTime));
        }
        run.Finish(step, expectSeconds: 10, eachTime: !undone);
        Assert.Equal(40, run.Score);
    }

    /// <summary>Somebody closes his laptop in the midst of a step, and goes on an hour later.</summary>
    [Theory]
    [InlineData(5, 40)]
    [InlineData(15, 30)]
    public void WhileTheMachineSleepsNobodyIsSlow(int worked, float points)
    {
        var (run, step) = (new Run(), new RunStep());
        step.Points.Told = 40;
        run.Begin();
        App.Frame(3600);
        for (var i = 0; i < worked; i++) App.Frame(1);
        run.Finish(step, expectSeconds: 10);
        Assert.Equal((points, worked), (run.Score, MathF.Round(run.Clock.Elapsed)));
    }

    [Theory]
    [InlineData(8)]
    [InlineData(-8)]
    public void WhereTheClockIsSetNobodyHasWorkedLonger(int hours)
    {
        var (run, steps) = (new Run(), new[] { new RunStep(), new RunStep() });
        run.Begin();
        foreach (var step in steps)
        {
            Seconds(5);
            SetClock(hours);
            Seconds(5);
            run.Finish(step);
            run.Write(step, 0, "检漏", "");
            run.Clock.BeginStep();
        }
        Assert.Equal([10, 10], steps.Select(step => step.Record.timeUsed));
        Assert.Equal(steps[0].Record.endTime, steps[1].Record.startTime);
    }

    [Fact]
    public void PointsAreSharedOutFromWhatWasWritten()
    {
        StepPoints[] parts = [.. Enumerable.Range(0, 7).Select(_ => new StepPoints())];
        StepPoints.ShareOut(parts, decimals: 3);
        Assert.Equal(14.286f, parts[0].Full, 4);
        parts[0].Told = 40;
        StepPoints.ShareOut(parts, decimals: 3);
        Assert.Equal([40f, 10f, 10f], parts[..3].Select(part => MathF.Round(part.Full, 3)));
    }

    [Theory]
    [InlineData("当前步骤不应该做此操作，扣除该步骤内2.5分，该步骤共10分", "当前步骤不应该做此操作")]
    [InlineData("此处操作错误。扣掉一半的步骤分。", "此处操作错误。")]
    [InlineData("操作错误扣分：从本步骤总分（10分）中扣除2.5分；", "操作错误")]
    [InlineData("对话过程存在回答错误扣分(2.0；", "对话过程存在回答错误")]
    [InlineData("点击电话。【显示提示,扣1/4的分数】", "点击电话。")]
    [InlineData("安全扣分为两种；", "安全扣分为两种；")]
    [InlineData("正确取值应该为： 3，已自动更正", "正确取值应该为： 3，已自动更正")]
    public void WhatCostsNothingNamesNoPrice(string reason, string told) => Assert.Equal(told, Scoring.WithoutPrice(reason));

    /// <summary>What was undone keeps its points, unless it is judged anew.</summary>
    [Fact]
    public void AnUndoneStepBringsInNothingMore()
    {
        var (run, step) = (new Run(), new RunStep());
        step.Points.Told = 40;
        run.Finish(step);
        run.Undo(step, judgeAnew: false);
        run.Finish(step);
        Assert.Equal((40f, true), (run.Score, step.IsFinished));
    }

    [Fact]
    public void ARunBeginsOnceAndItsClockRestsAfterTheEnd()
    {
        var (run, step) = (new Run(), new RunStep());
        Assert.Equal((false, 0f), (run.HasBegun, run.BegunAt));
        Assert.True(run.Begin());
        for (var i = 0; i < 20; i++) App.Frame(0.1);
        Assert.False(run.Begin());
        run.Advance(1, 4);
        Assert.Equal((0.25f, 2f), (run.Progress, MathF.Round(run.Clock.Elapsed, 1)));
        run.End();
        for (var i = 0; i < 20; i++) App.Frame(0.1);
        Assert.Equal((1f, 2f, 2f), (run.Progress, MathF.Round(run.Clock.Total, 1), MathF.Round(run.Clock.Elapsed, 1)));
        run.Undo(step, judgeAnew: false);
        for (var i = 0; i < 20; i++) App.Frame(0.1);
        Assert.Equal(4, run.Clock.Elapsed, 0.1);
    }
}
