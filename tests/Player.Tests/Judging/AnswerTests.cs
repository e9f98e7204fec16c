using Engine.Scenes;
using Player.Controllers;
using Player.Judging;
using Player.Tests.Controllers;

namespace Player.Tests.Judging;

/// <summary>How a trigger answers, without a mission around it.</summary>
public sealed class AnswerTests : DesktopTest
{
    private sealed class Step : Component, IOperatedStep
    {
        public float Lost;
        public int Finished;
        public bool IsFinished => Finished > 0;
        public bool IsLatest => IsFinished;

        public void MinusOperateScoreOfStepByRatio(float ratio, string reason) => Lost += ratio;
        public void FinishSelf() => Finished++;
    }

    private readonly Actor trigger = Cube().Add<Actor>();
    private readonly Step first = new SceneObject("First").Add<Step>(), second = new SceneObject("Second").Add<Step>();

    [Fact]
    public void TheStepThatWasOperatedIsFinishedWhicheverIsOpenByThen()
    {
        var answer = new Answer<Step>(trigger);
        answer.Serve(first);
        Assert.False(answer.AimAt(second));
        answer.Serve(second);
        Assert.True(answer.AimAt(first));
        var fired = new List<bool>();
        answer.Run(done => ResponseHost.Wait(trigger, 0, () => { }, done), () => fired.Add(answer.HasFired), again: false);
        Assert.Equal((true, 0), (answer.IsRunning, first.Finished));
        answer.AimAt(second);
        Frames(2);
        Assert.Equal((false, 1, 0, true), (answer.IsRunning, first.Finished, second.Finished, answer.HasFired));
        Assert.Equal([false], fired);
    }

    [Fact]
    public void AnAnswerIsCalledOffForItsOwnStepAloneAndFinishesItEvenWhenItsTriggerIsGone()
    {
        var answer = new Answer<Step>(trigger);
        answer.Serve(first);
        answer.AimAt(first);
        Action? end = null;
        answer.Run(done => end = done, () => { }, again: false);
        Assert.False(answer.CallOff(second));
        Assert.True(answer.CallOff(first));
        Assert.False(answer.IsRunning || answer.CallOff(first));
        Assert.Equal(0, first.Finished);
        answer.Run(done => end = done, () => { }, again: false);
        trigger.Destroy();
        end!();
        Assert.Equal(1, first.Finished);
    }
}
