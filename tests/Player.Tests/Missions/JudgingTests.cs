using System.Numerics;
using Engine.Base;
using Engine.Input;
using Engine.Physics;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Missions;

namespace Player.Tests.Missions;

/// <summary>What operations are worth, worked at the stations with the pointer. Changing any rule of judging must fail here.</summary>
public sealed class JudgingTests : StationTest
{
    /// <param name="done">What is clicked, one after the other; "put down" is the right button, Chinese answers the box.</param>
    /// <param name="steps">The points of each step; for one that is not done, what it has lost so far.</param>
    [Theory]
    [InlineData("ClickStation", "First Second", "50 50")]
    [InlineData("ClickStation", "Second First Second", "50 37.5")]
    [InlineData("ClickStation", "Second Second Second Second Second", "-0 -50")]
    [InlineData("SelectStation", "Right", "100 True")]
    [InlineData("SelectStation", "Steel Right", "50 True")]
    [InlineData("SelectStation", "Steel Red", "-100 False")]
    [InlineData("SettingStation", "High 确定", "100 2")]
    [InlineData("SettingStation", "High 取消", "-0 0")]
    [InlineData("SettingStation", "High 取消 Middle 确定", "100 1")]
    [InlineData("SwitchStation", "Switch", "-0")]
    [InlineData("SwitchStation", "Power Switch", "100")]
    [InlineData("ToolStation", "Nut", "-25")]
    [InlineData("ToolStation", "Wrench Nut", "100")]
    [InlineData("ToolStation", "Hammer Nut", "-25 Hammer")]
    [InlineData("ToolStation", "Wrench put-down Nut", "-25")]
    [InlineData("ToolStation", "Wrench Hammer", "-0 Wrench")]
    [InlineData("ToolStation", "Hammer Wrench", "-0 Hammer")]
    [InlineData("ActorStation", "First Second", "50 50")]
    [InlineData("ActorStation", "Second First Second", "50 37.5")]
    [InlineData("LogicStation", "Right", "33.3 -0 -0")]
    [InlineData("LogicStation", "Right Left", "33.3 33.3 -0")]
    [InlineData("LogicStation", "Red", "-0 -0 33.3")]
    [InlineData("WaitingStation", "Left Right", "33.3 -0 -8.3")]
    [InlineData("WaitingStation", "Middle Left Right", "33.3 33.3 33.3")]
    public void OperationsAreJudged(string station, string done, string steps)
    {
        var mission = Open("missions/" + station);
        foreach (var each in done.Split(' '))
        {
            if (each == "put-down") Press(1);
            else if (each[0] > 'z') Answer(each);
            else Click(each);
            Seconds(0.7);
        }
        var told = mission.stepsList.Select(step => step.IsFinished ? $"{step.GetScore}" : $"-{step.minusScoreOfStep}")
            .Concat(mission.commonDatumsList.Select(datum => datum.GetValueString()))
            .Concat(Station.GetAllBelow<CommonTool>().Where(tool => tool.curHand != null).Select(tool => tool.Owner.Name));
        Assert.Equal(steps, string.Join(' ', told));
    }

    /// <summary>Many learners double-click everything: that is one mistake.</summary>
    [Theory]
    [InlineData("ClickStation", "Second", 12.5f)]
    [InlineData("ActorStation", "Second", 12.5f)]
    [InlineData("SelectStation", "Steel", 50f)]
    [InlineData("ToolStation", "Nut", 25f)]
    [InlineData("ToolStation", "Nut", 25f, 0.4f)]
    public void AWrongThingThatIsDoubleClickedCostsOnce(string station, string wrong, float lost, float between = 0)
    {
        var mission = Open("missions/" + station);
        // Whoever listens to the press hears of no second mistake.
        foreach (var trigger in Station.GetAllBelow<CommonClickableStepTrigger>()) trigger.startPressEvent.Add(static () => { });
        Click(wrong);
        Seconds(between);
        Press();
        Assert.Equal(lost, mission.stepsList[^1].minusScoreOfStep);
    }

    /// <summary>Whoever looks round presses on whatever is there, also where the view is locked.</summary>
    [Theory]
    [InlineData("ClickStation", "Second", false)]
    [InlineData("ClickStation", "Second", true)]
    [InlineData("ActorStation", "Second", true)]
    [InlineData("SelectStation", "Steel", true)]
    [InlineData("ToolStation", "Nut", false)]
    public void WhoeverDragsOnAWrongThingLooksRound(string station, string wrong, bool locked)
    {
        var mission = Open("missions/" + station, made => made.defaultIsLockView = locked);
        var look = View.Owner.Forward;
        Slide(wrong, 60, () => Assert.Equal(locked, look == View.Owner.Forward));
        Assert.Equal(0, mission.stepsList[^1].minusScoreOfStep);
    }

    /// <summary>With a tool in his hand, or when he tries once more, he means to move the thing, and would see only his view turn. Where tool and thing are right he must not change either.</summary>
    [Theory]
    [InlineData("", "")]
    [InlineData("Again", "现在拖不动：没轮到它，或者要先拿对工具")]
    [InlineData("Needs one", "")]
    [InlineData("Needs one, Again", "现在拖不动：没轮到它，或者要先拿对工具")]
    [InlineData("Tool", "现在拖不动：没轮到它，或者要先拿对工具")]
    [InlineData("Tool Early", "")]
    [InlineData("Tool MuchTooEarly", "")]
    [InlineData("Tool RightOneBeside", "")]
    public void WhoeverDragsAPartInVainWithAToolIsTold(string how, string told)
    {
        var before = new SceneObject("Before").Add<CommonClickableStepTrigger>();
        before.responseBehaviourWhenTrigger = before.Owner.Add<CommonResponseBehaviour>();
        var mission = Open("missions/KnobStation", _ => Part<CommonStep>("Step").Owner.Copy(Station).Get<CommonStep>()!.stepTrigger = before);
        var step = (CommonStep)mission.stepsList[0];
        step.SetStepActive(false);
        if (how.Contains("MuchTooEarly")) before.ExecuteTrigger(null);
        if (how.Contains("Tool")) Rig.mainHand!.SetCurGrabActor(new SceneObject("Wrench").Add<CommonTool>());
        if (how.Contains("Beside"))
        {
            Assert.True(Reach(step.stepTrigger!));
            var aside = View.myMainCam!.ScreenToRay(Mouse.Position + new Vector2(10, 0));
            var bolt = new SceneObject("Bolt") { Position = aside.At(Hand.HitInfo.Distance - 0.05f) };
            bolt.Add<BoxCollider>(box => box.Size = new(0.01f));
            bolt.Add<CommonHoldableTriggerForAngle>();
            Frames(2);
        }
        if (how.Contains("Needs")) step.stepTrigger!.conditionTools = [new SceneObject("Wrench").Add<CommonTool>()];
        if (how.Contains("Again")) Slide(step.stepTrigger!.Owner.Name, 60);
        TipsWinManager.Instance!.tipsString = "";
        Slide(step.stepTrigger!.Owner.Name, 60, () => step.SetStepActive(how == "Tool Early"));
        Assert.Equal((told, 0f), (TipsWinManager.Instance.tipsString, step.minusScoreOfStep));
    }

    /// <summary>Tools are clicked, parts are dragged: who does not know that yet drags a tool to where it is needed, and would see only his view turn.</summary>
    [Theory]
    [InlineData("", true)]
    [InlineData("Hammer", false)]
    [InlineData("Hammer, put down", true)]
    [InlineData("Hammer, put down, Told", false)]
    public void WhoeverDragsAToolIsToldToClickIt(string before, bool told)
    {
        Open("missions/ToolStation");
        if (before.Contains("Hammer")) Click("Hammer");
        if (before.Contains("down")) Part<CommonTool>("Hammer").UngrabTool();
        if (before.Contains("Told")) Slide("Wrench", 60);
        TipsWinManager.Instance!.tipsString = "";
        var look = View.Owner.Forward;
        Slide("Wrench", 60, () => Assert.Equal(told, look == View.Owner.Forward));
        Assert.Equal((told ? "点击工具就能拿起，不用拖动" : "", before == "Hammer"), (TipsWinManager.Instance.tipsString, Rig.mainHand!.curGrabActor != null));
    }

    /// <summary>What costs nothing where it is wrong does nothing where it is right: with a held view everything could be tried out that way.</summary>
    [Theory]
    [InlineData(15, 12.5f, true)]
    [InlineData(60, 0f, false)]
    public void APressThatSlidesWhereTheViewIsHeldIsAClickOrNone(int way, float lost, bool done)
    {
        var mission = Open("missions/ClickStation", static made => made.defaultIsLockView = true);
        Slide("Second", way);
        Slide("First", way);
        Seconds(1);
        Assert.Equal((lost, done), (mission.stepsList[1].minusScoreOfStep, mission.stepsList[0].IsFinished));
    }

    /// <summary>Presses on a thing, moves so many pixels aside and back, and lets go.</summary>
    private void Slide(string thing, int way, Action? aside = null)
    {
        Assert.True(Reach(Part<Actor>(thing)));
        var at = Mouse.Position;
        ScriptedInput.Press();
        Frames(2);
        ScriptedInput.Move(at.X + way, at.Y);
        Frames(2);
        aside?.Invoke();
        ScriptedInput.Move(at.X, at.Y);
        Frames(2);
        ScriptedInput.Release();
        Frames(2);
    }

    /// <summary>Where one just misses the right thing, the wrong one beside that costs nothing. A finger hides what it points at, and may miss by more.</summary>
    [Theory]
    [InlineData(true, 12, 0)]
    [InlineData(true, 28, 12.5f)]
    [InlineData(false, 5, 0)]
    [InlineData(false, 12, 12.5f)]
    public void OneMayMissByALittle(bool byFinger, int pixels, float lost)
    {
        var mission = Open("missions/ClickStation");
        var (first, second) = (Part<Actor>("First"), Part<Actor>("Second"));
        second.Owner.Position = first.Owner.Position + new Vector3(0.14f, 0, 0);
        Frames(2);
        Assert.True(Reach(first));
        var at = Mouse.Position;
        while (IsAimedAt(first))
        {
            ScriptedInput.Move(++at.X, at.Y);
            Frames();
        }
        at.X += pixels;
        ScriptedInput.Move(at.X, at.Y);
        Frames(2);
        Assert.True(IsAimedAt(second));
        if (byFinger)
            foreach (var phase in (TouchPhase[])[TouchPhase.Began, TouchPhase.Ended])
            {
                ScriptedInput.Touch(phase, 1, at);
                Frames(2);
            }
        else Press();
        Assert.Equal(lost, mission.stepsList[1].minusScoreOfStep);
    }

    /// <summary>The first half of a double click may move the view, or what stood there.</summary>
    [Fact]
    public void WhatComesUnderTheSecondHalfOfADoubleClickCostsNothing()
    {
        var mission = Open("missions/ActorStation");
        var (first, second) = (Part<StepActor>("First"), Part<Actor>("Second"));
        first.clickEvent.Add(() => (first.Owner.Position, second.Owner.Position) = (second.Owner.Position, first.Owner.Position));
        mission.stepsList[1].preCommonSteps = [new SceneObject("Never", mission.Owner).Add<CommonActorStep>(step => step.gameObjectDrivingStep = mission.Owner)];
        Click("First");
        Press();
        Assert.Equal((true, 0f), (mission.stepsList[0].IsFinished, mission.stepsList[1].minusScoreOfStep));
        Seconds(0.5);
        Press();
        Assert.NotEqual(0, mission.stepsList[1].minusScoreOfStep);
    }

    [Fact]
    public void AWrongChoiceAfterTheRightOneCostsNothing()
    {
        var mission = Open("missions/SelectStation");
        Part<CommonSelectableStepTrigger>("Right").interferenceOptionsOnlyExistInThisStep = false;
        Click("Right");
        Click("Steel");
        Seconds(1);
        Assert.Equal(100, mission.Score);
    }

    /// <summary>Others click on and on, until the scene has answered and it is their turn again.</summary>
    [Fact]
    public void WhoIsFasterThanTheSceneGetsThrough()
    {
        var mission = Open("missions/ClickStation");
        Click("First");
        Reach(Part<Actor>("Second"));
        for (var i = 0; i < 10; i++)
        {
            Press();
            Seconds(0.1);
        }
        Seconds(1);
        Assert.Equal((true, 100f), (mission.FinishedAll, mission.Score));
    }

    [Theory]
    [InlineData(false, "操作错误扣分：从本步骤总分（50分）中扣除25.0分；")]
    [InlineData(true, "操作错误扣分")]
    public void AnExamDoesNotSayWhatAMistakeCosts(bool exam, string told)
    {
        var mission = Open("missions/ClickStation", made => made.defaultIsPracticeMode = !exam);
        mission.stepsList[0].MinusOperateScoreOfStepByRatio(0.5f, "");
        Assert.Equal(told, TipsWinManager.Instance!.tipsString);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void TheOtherOptionsGoWithTheRightChoice(bool onlyInThisStep)
    {
        Open("missions/SelectStation");
        Part<CommonSelectableStepTrigger>("Right").interferenceOptionsOnlyExistInThisStep = onlyInThisStep;
        Click("Right");
        Assert.All(Station.GetAllBelow<CommonSelectableStepTriggerWrongOption>(inactiveToo: true), option => Assert.Equal(!onlyInThisStep, option.Owner.Active));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void AStepIsDoneEvenIfTheSceneDestroysWhatWasOperated(bool shared)
    {
        var mission = Open("missions/ClickStation");
        var trigger = Part<CommonClickableStepTrigger>("First");
        if (shared) trigger.responseBehaviourWhenTrigger = trigger.Owner.Add<CommonShareResponseBehaviour>();
        Press(trigger);
        trigger.Owner.Destroy();
        Seconds(1);
        Assert.Equal((true, 50f), (mission.stepsList[0].IsFinished, mission.Score));
    }

    [Fact]
    public void AStepWhoseTriggerHasNoResponseSaysSoOnce()
    {
        var mission = Open("missions/ClickStation", made => made.Owner.GetAllBelow<CommonClickableStepTrigger>(inactiveToo: true)[0].responseBehaviourWhenTrigger = null);
        Click("First");
        Click("First");
        Seconds(1);
        Assert.False(mission.stepsList[0].IsFinished);
        Assert.Single(LogLines, line => line.Level == LogLevel.Warning && line.Text.Contains("responseBehaviourWhenTrigger"));
    }
}
