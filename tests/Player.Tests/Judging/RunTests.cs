using Engine.Hosting;
using Player.Judging;

namespace Player.Tests.Judging;

/// <summary>What every exercise judges alike, without a scene.</summary>
public sealed class RunTests : PlayerTest
{
    [Theory]
    [InlineData(false, false, 40)]
    [InlineData(false, true, 30)]
    [InlineData(true, false, 30)]
    public void AStepDoneTwiceCountsOnce(bool eachTime, bool undone, float points)
    {
        var (run, step) = (new Run(), new RunStep());
        step.Points.Full = 40;
        run.Begin();
        run.Finish(step, eachTime: eachTime);
        run.End();
        if (undone) run.Undo(step, judgeAnew: true);
        Assert.Equal((!undone, !undone, undone ? 0 : 40f), (run.IsOver, step.IsFinished, run.Score));
        step.Points.Lose(10);
        run.Finish(step, eachTime: eachTime);
        Assert.Equal(points, run.Score);
    }

    /// <summary>What was undone keeps its points, unless it is judged anew.</summary>
    [Fact]
    public void AnUndoneStepBringsInNothingMore()
    {
        var (run, step) = (new Run(), new RunStep());
        step.Points.Full = 40;
        run.Finish(step);
        run.Undo(step, judgeAnew: false);
        run.Finish(step);
        Assert.Equal((40f, true), (run.Score, step.IsFinished));
    }

    [Fact]
    public void ARunBeginsOnceAndItsClockStopsAtTheEnd()
    {
        var run = new Run();
        Assert.Equal((false, 0f), (run.HasBegun, run.BegunAt));
        Assert.True(run.Begin());
        for (var i = 0; i < 20; i++) App.Frame(0.1);
        Assert.False(run.Begin());
        run.Advance(1, 4);
        Assert.Equal((0.25f, 2f), (run.Progress, MathF.Round(run.Clock.Elapsed, 1)));
        run.End();
        for (var i = 0; i < 20; i++) App.Frame(0.1);
        Assert.Equal((1f, 2f), (run.Progress, MathF.Round(run.Clock.Total, 1)));
    }
}
