using Engine.Hosting;
using Engine.Input;
using Engine.Scenes;
using Player.Controllers;
using Player.Hub;
using Player.Missions;

namespace Player.Tests.Missions;

public sealed class MissionTests : MissionTest
{
    [Fact]
    public void StepsOpenOneAfterTheOtherThroughAllGroups()
    {
        var mission = Mission(strict: true, ["a", "b"], ["c"]);
        Assert.Equal("a", Open(mission));

        Do(mission, "a");
        Assert.Equal(("b", 33.3f), (Open(mission), mission.Score));
        Do(mission, "b");
        Assert.Equal("c", Open(mission));
        Do(mission, "c");

        Assert.True(mission.FinishedAll);
        Assert.Equal(("", 1f, 100f), (Open(mission), mission.ProgressValue, mission.Score));
    }

    [Fact]
    public void DoingAStepAgainOpensNothing()
    {
        var mission = Mission(strict: true, ["a", "b", "c"], ["d"]);
        Do(mission, "a");
        Step(mission, "a").FinishSelf();
        Assert.Equal(("b", 2, 25f), (Open(mission), Step(mission, "a").repeatCount, mission.Score));

        // A later group that is finished early must not close the one that is being worked on.
        Step(mission, "d").FinishSelf();
        Assert.Equal("b", Open(mission));
        Do(mission, "b");
        Do(mission, "c");
        Assert.True(mission.FinishedAll);
    }

    [Fact]
    public void AStepThatIsDoneForTheLearnerGivesNoPointsAndLetsTheNextOpen()
    {
        var mission = Mission(strict: true, ["a"], ["b"]);
        Step(mission, "a").AutoExecuteStep();
        Seconds(0.6);
        Assert.Equal(("b", 0f), (Open(mission), mission.Score));
    }

    [Fact]
    public void AStepOutOfTurnCostsAQuarterAndASecondClickWhileTheSceneAnswersNothing()
    {
        var mission = Mission(strict: true, ["a", "b"]);
        Do(mission, "b");
        Assert.Equal(12.5f, Step(mission, "b").minusScoreOfStep);
        Assert.Contains("当前步骤不应该做此操作，扣除该步骤内12.5分，该步骤共50分", Step(mission, "b").srcOpStep.scoringModel);

        var trigger = Step(mission, "a").stepTrigger!;
        trigger.ExecuteTrigger(null);
        Frames(5);
        trigger.ExecuteTrigger(null);
        Seconds(0.6);
        Assert.Equal((1, 50f), (Step(mission, "a").repeatCount, mission.Score));

        // What is done keeps its points, and nothing else is said.
        trigger.ExecuteTrigger(null);
        Assert.Equal((0f, "本步操作合理。"), (Step(mission, "a").minusScoreOfStep, Step(mission, "a").srcOpStep.scoringModel));
    }

    [Fact]
    public void AnUndoneStepCanBeDoneAgainByHand()
    {
        var mission = Mission(strict: true, step => step.resetScoreAfterUndo = true, ["a"], ["b"]);
        Do(mission, "a");
        Step(mission, "a").Undo();
        Assert.Equal(("a", 0f, 0), (Open(mission), mission.Score, mission.HaveFinishedStepsCount));
        Do(mission, "a");
        Do(mission, "b");
        Assert.Equal((true, 100f), (mission.FinishedAll, mission.Score));
    }

    [Theory]
    [InlineData(true, "a", "a")]
    [InlineData(true, "a b", "b")]
    [InlineData(true, "a b c", "c")]
    [InlineData(true, "a b c d", "d")]
    [InlineData(false, "a b c", "a b c")]
    public void WithAnOrderOnlyWhatWasDoneLastCanBeUndone(bool strict, string done, string undoable)
    {
        var mission = Mission(strict, ["a", "b"], ["c", "d"]);
        foreach (var name in done.Split(' ')) Step(mission, name).FinishSelf();
        Assert.Equal(undoable, string.Join(' ', mission.stepsList.Where(step => step.IsFinished && mission.MayUndo(step)).Select(step => step.stepName)));
    }

    [Fact]
    public void AStepUndoneWhileTheSceneAnswersStaysOpen()
    {
        var mission = Mission(strict: true, step => step.resetScoreAfterUndo = true, ["a"], ["b"]);
        Step(mission, "a").AutoExecuteStep();
        Frames(5);
        Step(mission, "a").Undo();
        Seconds(0.6);
        Assert.Equal(("a", 0f), (Open(mission), mission.Score));
        Do(mission, "a");
        Assert.Equal(("b", 50f), (Open(mission), mission.Score));
    }

    [Fact]
    public void DoingAStepForTheLearnerFinishesNoOtherOfTheSameTrigger()
    {
        var mission = Mission(strict: false, ["a", "b"]);
        var (a, b) = (Step(mission, "a"), Step(mission, "b"));
        b.stepTrigger = a.stepTrigger;
        a.stepTrigger!.SetTargetStep(b.Owner);
        b.AutoExecuteStep();
        Seconds(0.6);
        Assert.Equal((false, true, 0f), (a.IsFinished, b.IsFinished, mission.Score));
        Do(mission, "a");
        Assert.True(mission.FinishedAll);
    }

    [Fact]
    public void AStepDoneForTheLearnerWhileTheSceneAnswersGivesAwayNoOther()
    {
        var mission = Mission(strict: true, ["a", "b"]);
        var (a, b) = (Step(mission, "a"), Step(mission, "b"));
        b.stepTrigger = a.stepTrigger;
        a.stepTrigger!.SetTargetStep(b.Owner);
        a.stepTrigger.ExecuteTrigger(null);
        Frames(5);
        a.AutoExecuteStep();
        Seconds(1.2);
        // What the scene answers was the learner's own work.
        Assert.Equal((true, false, 50f), (a.IsFinished, b.IsFinished, mission.Score));
    }

    [Fact]
    public void AGroupWithoutStepsHoldsNobodyUp()
    {
        var mission = Mission(strict: true, [], ["a"], [], ["b"]);
        Assert.Equal("a", Open(mission));
        Do(mission, "a");
        Assert.Equal("b", Open(mission));
        Do(mission, "b");
        Assert.True(mission.FinishedAll);
    }

    [Theory]
    [InlineData(false, true)]
    [InlineData(true, false)]
    public void HintsOpenByThemselvesOnlyInPractice(bool exam, bool shown)
    {
        var mission = Mission(strict: true, step => (step.autoShowTips, step.tipsContent) = (true, "看活塞"), ["a"]);
        ResourceHost.Show(mission.Owner);
        Seconds(1);
        // Chosen when the first step already waits for the start.
        mission.SetIsExamine(exam);
        mission.StartMission();
        Seconds(1);
        Assert.Equal(shown, mission.trigger2DViewer!.Owner.GetBelow<CommonStepHint>() is not null);
        Do(mission, "a");
        Seconds(0.5);
        Assert.Null(mission.trigger2DViewer.Owner.GetBelow<CommonStepHint>());
    }

    [Fact]
    public void AResponseThatHidesItsOwnObjectStillFinishesTheStep()
    {
        var mission = Mission(strict: true, ["a"]);
        var cube = Step(mission, "a").stepTrigger!;
        cube.responseBehaviourWhenTrigger!.willHideTransforms = [cube.Owner];
        Do(mission, "a");
        Assert.True(mission.FinishedAll);
    }

    [Theory]
    [InlineData(new float[] { 30, 30, 0, 0 }, new float[] { 30, 30, 20, 20 })]
    [InlineData(new float[] { 50, 50, 50 }, new[] { 33.333f, 33.333f, 33.333f })]
    [InlineData(new float[] { 10, 20 }, new float[] { 10, 20 })]
    public void PointsAreSharedOut(float[] authored, float[] shared)
    {
        var next = 0;
        var mission = Mission(strict: true, step => step.fullScoreOfStep = authored[next++], [[.. authored.Select((_, i) => $"{i}")]]);
        Assert.Equal(shared, mission.stepsList.Select(step => step.fullScoreOfStep));
    }

    [Theory]
    [InlineData(9.9, 10, "【10.0(优)】", "本步操作合理。在要求时间内完成本步。")]
    [InlineData(15, 7.5, "【7.5(良)】", "本步操作合理。本步操作时间未在期望时段内，按偏离比例扣除部分分数。")]
    [InlineData(25, 5, "【5.0(差)】", "本步操作合理。本步操作时间未在期望时段内，按偏离比例扣除部分分数。")]
    public void TakingLongCostsUpToHalf(double seconds, float points, string grade, string notes)
    {
        var mission = Mission(strict: true, step => (step.fullScoreOfStep, step.expectTime) = (10, 10), ["a"]);
        mission.StartMission();
        for (var left = seconds; left > 0; left -= 0.1) App.Frame(0.1);
        var step = Step(mission, "a");
        step.FinishSelf();
        Assert.Equal((points, grade, notes), (step.scoreOfStep, step.srcOpStep.evaluation, step.srcOpStep.scoringModel));
    }

    /// <summary>Whoever is quick does the next thing while the scene still answers the last one.</summary>
    [Fact]
    public void TheNextThingDoneTooEarlyCostsNothing()
    {
        var mission = Mission(strict: true, ["a", "b"]);
        var (first, second) = (Step(mission, "a"), Step(mission, "b"));
        first.stepTrigger!.ExecuteTrigger(null);
        second.stepTrigger!.ExecuteTrigger(null);
        Assert.Equal((0, false), (second.minusScoreOfStep, second.IsFinished));
        Seconds(0.6);
        Do(mission, "b");
        Assert.Equal(100, mission.Score);

        // Out of turn it costs what it did.
        mission = Mission(strict: true, ["a", "b"]);
        Step(mission, "b").stepTrigger!.ExecuteTrigger(null);
        Assert.Equal(12.5f, Step(mission, "b").minusScoreOfStep);
    }

    /// <summary>When a step ends, its tool goes back and the view may go on. Whoever is just clicking has not seen it.</summary>
    /// <param name="viewMoves">The view brings a thing under his pointer; otherwise he still has the tool when he aims.</param>
    [Theory]
    [InlineData(false, 0.1, false)]
    [InlineData(false, 0.5, true)]
    [InlineData(true, 0.1, false)]
    [InlineData(true, 1, true)]
    public void NobodyPaysForWhatHeCannotHaveSeenYet(bool viewMoves, double seconds, bool costs)
    {
        var mission = Mission(strict: true, ["a", "b", "c"]);
        var steps = mission.stepsList.ConvertAll(static step => (CommonStep)step);
        for (var i = 0; i < 3; i++) steps[i].stepTrigger!.Owner.Position = new(i - 1, 0, 0);
        if (viewMoves) View.AlignHeadToTarget(new(0.1f, 0, 0), new(2), null);
        else
        {
            var wrench = Cube(y: 0.7f).Add<CommonTool>();
            steps[0].stepTrigger!.conditionTools = steps[1].stepTrigger!.conditionTools = [wrench];
            Frames(2);
            Press(wrench);
            Press(steps[0].stepTrigger!);
            while (!steps[0].IsFinished) Frames();
            Assert.Null(wrench.curHand);
        }
        Seconds(seconds);
        Press(steps[viewMoves ? 2 : 1].stepTrigger!);
        Assert.Equal(costs, steps[viewMoves ? 2 : 1].minusScoreOfStep > 0);
        Assert.Empty(Errors);
    }

    /// <summary>Whoever knows what comes next reaches for it while the scene still answers: what he has used goes back by itself.</summary>
    [Theory]
    [InlineData(CommonToolStatus.OriPose, true)]
    [InlineData(CommonToolStatus.Destroy, true)]
    [InlineData(CommonToolStatus.InHand, false)]
    public void TheNextToolCanBeTakenAsSoonAsTheLastOneWasUsed(CommonToolStatus after, bool taken)
    {
        var mission = Mission(strict: true, ["a", "b"]);
        var steps = mission.stepsList.ConvertAll(static step => (CommonStep)step);
        var tools = new CommonTool[2];
        for (var i = 0; i < 2; i++)
        {
            steps[i].stepTrigger!.Owner.Position = new(i * 2 - 1, 0, 0);
            tools[i] = Cube(y: 0.9f - i * 1.8f).Add<CommonTool>(tool => (tool.isExclusive, tool.statusAfterUsing) = (true, after));
            steps[i].stepTrigger!.conditionTools = [tools[i]];
        }
        Frames(2);
        Press(tools[0]);
        Press(steps[0].stepTrigger!);
        Press(tools[1]);
        Assert.False(steps[0].IsFinished);
        Seconds(1);
        Assert.Equal((true, taken ? tools[1] : tools[0], after == CommonToolStatus.Destroy), (steps[0].IsFinished, Hand.curGrabActor, tools[0] == null));
        Press(steps[1].stepTrigger!);
        Seconds(1);
        Assert.Equal(taken, steps[1].IsFinished && steps[1].minusScoreOfStep == 0);
    }

    /// <summary>Where a scene ends its answer itself, or a thing serves no step, what was used stays, and a step may need both tools.</summary>
    [Fact]
    public void AToolThatDoesNotGoBackByItselfStaysWhenAnotherOneIsTaken()
    {
        var mission = Mission(strict: true, ["a"]);
        var step = (CommonStep)mission.stepsList[0];
        var free = Cube(x: 1).Add<CommonClickableStepTrigger>();
        var tools = new[] { Cube(x: -1, y: 0.9f).Add<CommonTool>(), Cube(x: -1, y: -0.9f).Add<CommonTool>() };
        (free.conditionTools, step.stepTrigger!.conditionTools) = ([tools[0]], tools);
        Frames(2);
        foreach (var thing in (Actor[])[tools[0], free, tools[1], step.stepTrigger]) Press(thing);
        Seconds(1);
        Assert.Equal((true, 0f), (step.IsFinished, step.minusScoreOfStep));
    }

    /// <summary>Otherwise he could try everything for nothing: each time he would first go back to a view, or put a tool back.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void WhatTheLearnerDidHimselfExcusesNoMistake(bool movesView)
    {
        var mission = Mission(strict: true, ["a", "b"]);
        var wrong = Step(mission, "b");
        for (var i = 0; i < 2; i++) Step(mission, i == 0 ? "a" : "b").stepTrigger!.Owner.Position = new(i - 0.5f, 0, 0);
        var wrench = Cube(y: 0.7f).Add<CommonTool>();
        var views = ViewManager.Instance != null ? ViewManager.Instance : new SceneObject("Views").Add<ViewManager>();
        Frames(2);
        views.AddSceneInitialView();
        Press(wrench);
        Seconds(1);
        if (movesView) views.GoToTheSceneInitialView();
        else
        {
            ScriptedInput.Press(1);
            Frames();
            ScriptedInput.Release(1);
            Frames();
            Assert.Null(wrench.curHand);
        }
        Press(wrong.stepTrigger!);
        Assert.True(wrong.minusScoreOfStep > 0);
    }

    /// <summary>Whoever clicks once more what he has just done makes sure, or clicks on as long as the scene answers. The thing already waits for a later step, and that pays only when he has done something else.</summary>
    [Theory]
    [InlineData(0.1, false)]
    [InlineData(5, false)]
    [InlineData(1, true)]
    public void TheLastOfManyClicksCostsNothing(double seconds, bool hasGoneOn)
    {
        CommonStepTrigger? first = null;
        var mission = Mission(strict: true, step =>
        {
            if (step.stepName == "a") first = step.stepTrigger;
            else if (step.stepName == "d") step.stepTrigger = first;
        }, ["a", "b", "c", "d"]);
        Press(first!);
        while (!Step(mission, "a").IsFinished) Frames();
        if (hasGoneOn) Do(mission, "b");
        Seconds(seconds);
        Press(first!);
        Assert.Equal(hasGoneOn, Step(mission, "d").minusScoreOfStep > 0);
    }

    /// <summary>The next step wants the same thing and its tool again.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void WhoeverMakesSureWithAnEmptyHandPaysForNoTool(bool takesWrongTool)
    {
        var tools = new List<CommonTool>();
        CommonStepTrigger? thing = null;
        var mission = Mission(strict: true, step =>
        {
            tools.Add(Cube(tools.Count - 0.9f, 0.7f, parent: step.stepTrigger!.Owner.Parent).Add<CommonTool>());
            if (thing == null) thing = step.stepTrigger;
            else step.stepTrigger.Owner.Active = false;
            (step.stepTrigger, thing.conditionTools) = (thing, [tools[0]]);
        }, ["a", "b"]);
        Press(tools[0]);
        Press(thing!);
        while (!Step(mission, "a").IsFinished) Frames();
        Seconds(2);
        if (takesWrongTool) Press(tools[1]);
        Seconds(1);
        Press(thing!);
        Assert.Equal(takesWrongTool, Step(mission, "b").minusScoreOfStep > 0);
    }

    [Fact]
    public void TwoThingsWithOneAnswerAreBothOperated()
    {
        var mission = Mission(strict: false, ["a", "b"]);
        var (first, second) = (Step(mission, "a").stepTrigger!, Step(mission, "b").stepTrigger!);
        second.responseBehaviourWhenTrigger = first.responseBehaviourWhenTrigger;
        first.ExecuteTrigger(null);
        Seconds(0.2);
        second.ExecuteTrigger(null);
        Seconds(1);
        Assert.Equal((true, true), (Step(mission, "a").IsFinished, Step(mission, "b").IsFinished));
    }
}
