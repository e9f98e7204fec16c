using System.Numerics;
using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Hub;
using Player.Missions;

namespace Player.Tests.Missions;

/// <summary>The window that says how a step is done.</summary>
public sealed class HintTests : MissionTest
{
    private static CommonStepHint? Shown => World.First<CommonStepHint>();

    private static CommonMissionSrc Begin(Action<CommonStep>? change = null)
    {
        Screen.Resize(1600, 900);
        var mission = Mission(strict: true, step =>
        {
            step.tipsContent = "点击方块。";
            change?.Invoke(step);
        }, ["a", "b"]);
        ResourceHost.Show(mission.Owner);
        Frames(2);
        mission.myCommonStepViewer!.StartOrContinueMission();
        return mission;
    }

    [Fact]
    public void APaidHintStaysUntilItsStepIsDone()
    {
        var mission = Begin();
        Step(mission, "a").ShowStepTips();
        Assert.Equal(12.5f, Step(mission, "a").minusScoreOfStep);
        Seconds(40);
        Assert.Equal("点击方块。", Shown!.hintText.Text);
        Do(mission, "a");
        Seconds(1);
        Assert.True(Shown == null);
    }

    /// <summary>A mistake that costs as much as a hint brings one, but not in an exam.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void WhoForgotTheToolReadsWhatToDo(bool exam)
    {
        var mission = Begin();
        mission.SetIsExamine(exam);
        var trigger = Step(mission, "a").stepTrigger!;
        trigger.conditionTools = [Cube(parent: mission.Owner).Add<CommonTool>(tool => tool.actorName = "扳手")];
        trigger.ExecuteTrigger(Hand);
        Frames(2);
        Assert.Equal((12.5f, exam), (Step(mission, "a").minusScoreOfStep, Shown == null));
    }

    /// <summary>Wherever the thing lies, it can be clicked while the hint is read.</summary>
    [Theory]
    [InlineData(800, 120)]
    [InlineData(560, 90)]
    [InlineData(1060, 170)]
    public void AHintLeavesFreeWhatHasToBeClicked(float x, float y)
    {
        var mission = Begin();
        var (step, at) = (Step(mission, "a"), View.myMainCam!.ScreenToWorld(new(x, y, 2)));
        (step.stepTrigger!.Owner.Position, step.stepTrigger.Owner.LocalScale) = (at, new(0.1f));
        step.ShowHint();
        Seconds(2);
        Press(step.stepTrigger!);
        Seconds(1);
        Assert.True(step.IsFinished);
    }

    [Fact]
    public void SoDoesOneWhoseStepEndsByTheEventOfAClick()
    {
        var mission = Begin();
        var ending = Cube(parent: mission.Owner);
        (ending.Position, ending.LocalScale) = (View.myMainCam!.ScreenToWorld(new(800, 120, 2)), new(0.1f));
        var step = new SceneObject("c", Step(mission, "a").Owner.Parent).Add<CommonFarweaveStep>(made => made.tipsContent = "看完再确定。");
        var clicked = false;
        var confirm = ending.Add<GeneralEventActor>(made => made.clickEvent.Wire(new(step, nameof(step.DriveFinishStep))));
        confirm.clickEvent.Add(() => clicked = true);
        step.ShowHint();
        Seconds(2);
        Press(confirm);
        Assert.True(clicked);
    }

    [Fact]
    public void SoDoesOneThatHangsInTheWorld()
    {
        var eye = View.myMainCam!.Owner;
        var thing = Cube();
        (thing.Position, thing.LocalScale) = (eye.PointToWorld(new(0.1f, -0.5f, 3)), new(0.3f));
        var actor = thing.Add<Actor>();
        var canvas = new SceneObject("Canvas") { Position = eye.PointToWorld(new(0, 0, 1)), Rotation = eye.Rotation, LocalScale = new(0.001f) };
        canvas.Add<Rect>(rect => rect.SizeDelta = new(1600, 900));
        canvas.Add<Canvas>(made => made.InWorld = true);
        var inner = new SceneObject("Inner", canvas);
        inner.Add<Rect>(rect => rect.Dock = "fill");
        inner.Add<Canvas>();
        var window = new SceneObject("Hint", inner).Add<Rect>(rect => (rect.SizeDelta, rect.Offset) = (new(700, 160), new(0, -180)));
        Assert.True(Hides());
        window.Owner.Add<StandsBeside>(beside => beside.speaksOf = () => [actor]);
        Seconds(2);
        Assert.False(Hides());

        bool Hides()
        {
            var (from, to) = (canvas.PointToLocal(eye.Position), canvas.PointToLocal(thing.Position));
            var through = from + (to - from) * (from.Z / (from.Z - to.Z));
            var (low, _, high, _) = window.WorldCorners;
            var inside = Vector3.Clamp(through, canvas.PointToLocal(low), canvas.PointToLocal(high));
            return MathF.Abs(inside.X - through.X) < 1 && MathF.Abs(inside.Y - through.Y) < 1;
        }
    }
}
