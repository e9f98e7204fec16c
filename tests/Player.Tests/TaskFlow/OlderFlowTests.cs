using Engine.Base;
using Engine.Content;
using Engine.Input;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.TaskFlow.Course;

namespace Player.Tests.TaskFlow;

/// <summary>Task flows of an earlier time: their points, their turns, and what operations cost.</summary>
public sealed class OlderFlowTests : StationTest
{
    private static TaskFlowSrc mission = null!;

    /// <param name="layout">Tasks parted by "|": their points, with "q" if they ask, and the shares of their steps, as in "40: 0 0 50 | 0: 0".</param>
    private static void Begin(string layout)
    {
        Store.Create("SceneWindows");
        var root = new SceneObject("Flow") { Active = false };
        // Groups need no component of their own.
        var group = new SceneObject("Group", new SceneObject("TaskGroupContent", root));
        foreach (var text in layout.Split('|'))
        {
            var (points, steps) = (text.Split(':')[0], text.Split(':')[1].Split(' ', StringSplitOptions.RemoveEmptyEntries));
            var task = new SceneObject("Task", group);
            for (var i = 0; i < steps.Length; i++)
            {
                var trigger = Cube(parent: root).Add<ClickTrigger>();
                new SceneObject($"Step{i + 1}", task).Add<QVOpTriggerStep>(made => (made.fullScoreOfStep, made.tipsContent, made.myStepTrigger) = (float.Parse(steps[i]), "看清楚。", trigger));
            }
            if (points.Contains('q')) task.Add<QVQuizTask>(made => made.fullScoreOfTask = float.Parse(points.Replace("q", "")));
            else task.Add<QVTask>(made => made.fullScoreOfTask = float.Parse(points));
        }
        mission = root.Add<TaskFlowSrc>();
        root.Active = true;
        Frames();
    }

    private static OpTrigger Trigger(QVStep step) => ((QVOpTriggerStep)step).myStepTrigger!;

    private static string Now => mission.CurStep() is { } step ? $"{mission.CurTaskNum}.{step.NumInTask + 1}" : "";

    private static void DoStep()
    {
        Trigger(mission.CurStep()!).ExecuteTrigger();
        Seconds(0.1);
    }

    [Theory]
    [InlineData("0: 0 | 30: 0 | 0: 0", "35 30 35")]
    [InlineData("60: 0 | 50: 0 | 0: 0", "33.3333 33.3333 33.3333")]
    [InlineData("30: 50 0 0 | 70: 0", "15 7.5 7.5 70")]
    [InlineData("30: 80 40 | 70: 0", "15 15 70")]
    [InlineData("20: 0 0 0 | 80: 0", "6.6667 6.6667 6.6667 80")]
    public void PointsAreSharedOutUnrounded(string layout, string points)
    {
        Begin(layout);
        Assert.Equal(points, string.Join(' ', from task in mission.taskList from step in task.steps select Culture.Text(MathF.Round(step.fullScoreOfStep, 4))));
    }

    /// <summary>Progress lags one task behind, as it always did.</summary>
    [Fact]
    public void TasksFollowOneAnother()
    {
        Begin("0: 0 0 | 0: 0 | 0: 0");
        Assert.Equal("", Now);
        mission.InitializeFirstTask();
        var seen = new List<string>();
        while (Now.Length > 0)
        {
            seen.Add($"{Now} {Culture.Text(MathF.Round(mission.ProgressValue, 2))} {mission.Score}");
            DoStep();
        }
        Assert.Equal("0.1 0 0, 0.2 0 0, 1.1 0 33.3, 2.1 0.33 66.7", string.Join(", ", seen));
        Assert.Equal((true, 1f, 100f), (mission.FinishedAll, mission.ProgressValue, mission.Score));
    }

    [Fact]
    public void AWrongOperationCostsAThirdAndAHintNothing()
    {
        Begin("10: 0 0 | 90: 0");
        mission.taskList[0].steps[0].fullScoreOfStep = 10;
        mission.InitializeFirstTask();
        var step = mission.CurStep()!;
        step.ShowTips();
        Assert.Equal(0, step.minusScoreOfStep);
        var wrong = Trigger(mission.taskList[1].steps[0]);
        wrong.ExecuteTrigger();
        Assert.Equal((3.3333f, "当前步骤不应该做此操作，扣除该步骤内3.3分，该步骤共10分"), (MathF.Round(step.minusScoreOfStep, 4), TipsWinManager.Instance!.tipsString));
        for (var i = 0; i < 3; i++) wrong.ExecuteTrigger();
        Assert.Equal(10, step.minusScoreOfStep);
        // Whoever makes sure of what he has just done pays nothing of the next one.
        DoStep();
        Seconds(1);
        Trigger(step).ExecuteTrigger();
        Assert.Equal(("0.2", 0f), (Now, mission.CurStep()!.minusScoreOfStep));
    }

    /// <summary>A second click while the scene answers neither skips a step nor costs anything, and what was operated is finished.</summary>
    [Fact]
    public void WhileTheSceneAnswersNothingElseCounts()
    {
        Begin("0: 0 0 0");
        var trigger = Trigger(mission.taskList[0].steps[0]);
        trigger.behaviourTime = 1;
        trigger.AddTargetStep(mission.taskList[0].steps[1]);
        mission.InitializeFirstTask();
        trigger.ExecuteTrigger();
        Seconds(0.5);
        trigger.ExecuteTrigger();
        Trigger(mission.taskList[0].steps[2]).ExecuteTrigger();
        mission.taskList[0].steps[0].FinishSelf();
        Seconds(1.2);
        Assert.Equal(("0.2", 0f), (Now, mission.CurStep()!.minusScoreOfStep));
        mission.taskList[0].steps[0].FinishSelf();
        Assert.Equal("0.2", Now);
    }

    /// <summary>Whoever drags on a wrong thing looks round, and a hand that another program takes away has decided nothing.</summary>
    [Theory]
    [InlineData("", 33.3333f)]
    [InlineData("on", 0)]
    [InlineData("away", 0)]
    public void AWrongThingIsJudgedWhenItIsLetGoInItsPlace(string goes, float lost)
    {
        Begin("0: 0");
        var wrong = Cube(parent: mission.Owner).Add<DragTrigger>();
        mission.taskList[0].steps[0].Owner.Root.Find("Cube")!.Position = new(9, 0, 0);
        mission.InitializeFirstTask();
        Frames(2);
        Assert.True(Reach(wrong));
        ScriptedInput.Press();
        Frames(2);
        if (goes == "on") ScriptedInput.Move(Mouse.Position.X + 60, Mouse.Position.Y);
        if (goes == "away") ScriptedInput.LoseFocus();
        Frames(2);
        ScriptedInput.Release();
        Frames(2);
        Assert.Equal(lost, mission.CurStep()!.minusScoreOfStep, 1e-3f);
    }

    [Fact]
    public void ATaskWithoutStepsWaitsForItsAuthor()
    {
        Begin("0: | 0: 0");
        mission.InitializeFirstTask();
        Seconds(1);
        Assert.Equal(0, mission.CurTaskNum);
        mission.GoToNextStep();
        Assert.Equal("1.1", Now);
    }

    /// <param name="after">The mission's points when the quiz was left, and where it stands.</param>
    [Theory]
    [InlineData("q24: | 76: 0", 75, "18 1.1")]
    [InlineData("q24: | 76: 0", 100, "24 1.1")]
    [InlineData("q30: | 70: 0", 0, "0 1.1")]
    [InlineData("q30: 0 | 70: 0", 50, "0 0.1")]
    public void AQuizBringsInItsShareOfTheTask(string layout, float score, string after)
    {
        Begin(layout);
        Action<float>? scored = null;
        GeneralSourceViewAPI.Instance.openQuizAction = (_, _, told, _) => scored = told;
        mission.InitializeFirstTask();
        scored!(score);
        if (layout.Contains(": |")) Assert.Equal("基础知识点得分为：\n" + after.Split(' ')[0], TipsWinManager.Instance!.tipsString);
        Assert.Equal(after, $"{mission.Score} {Now}");
        // Left a second time it counts no more.
        scored(10);
        Assert.Equal(after, $"{mission.Score} {Now}");
    }

    /// <summary>A tool moves only when the current step asks for that, and its button tells where it is.</summary>
    [Fact]
    public void ToolsComeAndGoWithTheirSteps()
    {
        var root = new SceneObject("Flow") { Active = false };
        var library = new SceneObject("Tools", root).Add<QVTriggerLib>();
        InLibTrigger Tool(string name) => Cube(parent: library.Owner).Add<InLibTrigger>(made => (made.triggerName, made.behaviourTimeOfEnteringScene) = (name, 1));
        var (wrench, hammer) = (Tool("扳手"), Tool("锤子"));
        var task = new SceneObject("Task", new SceneObject("Group", new SceneObject("TaskGroupContent", root)));
        foreach (var (tool, fetching) in new[] { (wrench, true), (hammer, true), (wrench, false) }) new SceneObject("Step", task).Add<QVTriggerLibStep>(made => (made.targetInLibTrigger, made.finishStepByFetchingFromLib) = (tool, fetching));
        task.Add<QVTask>();
        mission = root.Add<TaskFlowSrc>();
        root.Active = true;
        Frames();
        mission.InitializeFirstTask();
        var toggle = new SceneObject("Toggle").Add<Toggle>();
        bool Shown(InLibTrigger tool) => tool.Owner.GetBelow<Engine.Physics.Collider>()!.Enabled;

        library.JudgeStepAndShowTrigger(hammer, toggle);
        Assert.Equal((false, false, 11.11f), (Shown(hammer), toggle.IsOn, MathF.Round(mission.CurStep()!.minusScoreOfStep, 2)));
        // Where it lies in the scene already, putting it back is not fetching it.
        wrench.ShowBody();
        library.JudgeStepAndBackTrigger(wrench, toggle);
        Assert.Equal((true, 22.22f), (Shown(wrench), MathF.Round(mission.CurStep()!.minusScoreOfStep, 2)));
        wrench.HideBody();
        library.JudgeStepAndShowTrigger(wrench, toggle);
        Assert.Equal((true, true, "0.1"), (Shown(wrench), toggle.IsOn, Now));
        // While the scene answers it springs back, free of charge.
        library.JudgeStepAndBackTrigger(wrench, toggle);
        Assert.True(toggle.IsOn && Shown(wrench));
        Seconds(1.2);
        // Nor does it cost anything to click it once more before anything else is done.
        library.JudgeStepAndBackTrigger(wrench, toggle);
        Assert.Equal((true, "0.2", 0f), (Shown(wrench), Now, mission.CurStep()!.minusScoreOfStep));
        library.JudgeStepAndShowTrigger(hammer, toggle);
        Seconds(1.2);
        library.JudgeStepAndBackTrigger(wrench, toggle);
        Seconds(0.2);
        Assert.Equal((false, false, true), (Shown(wrench), toggle.IsOn, mission.FinishedAll));
    }

    [Fact]
    public void ResponsesLastAsLongAsWhatTheyPlay()
    {
        var at = new SceneObject("Thing");
        var slow = at.Add<Engine.Animation.Tweens.TweenPlayer>(made => (made.delay, made.duration) = (1, 2));
        var quick = at.Add<Engine.Animation.Tweens.TweenPlayer>(made => made.duration = 0.2f);
        Assert.Equal(3, at.Add<TriggerResponseByTweenAnimation>(made => made.behaviourOTweenUnits = [new() { targetTweener = quick }, new() { targetTweener = slow }]).behaviourTime);
        Assert.Equal(1, at.Add<TriggerResponseByTweenAnimation>(made => made.behaviourOTweenUnits = [new() { targetTweener = quick }]).behaviourTime);
        var clip = new Engine.Animation.AnimationClip { Name = "Turn", Tracks = [new() { Member = "at", Keys = "0: 0 0 0; 2.5: 1 0 0" }] };
        var player = at.Add<Engine.Animation.ClipPlayer>(made => made.clip = clip);
        foreach (var name in new[] { "", "Turn" }) Assert.Equal(2.5f, at.Add<TriggerResponseByAnimation>(made => made.animationUnits = [new() { animation = player, clipName = name }]).behaviourTime);
        var timeline = at.Add<Engine.Animation.TimelinePlayer>(made => made.entries = [new() { Start = 3.5f, Clip = clip }]);
        Assert.Equal(6, at.Add<TriggerResponseByTimeLine>(made => made.timelineUnits = [new() { playableDirector = timeline, startTime = 2, stopTime = 2 }]).behaviourTime);
        Assert.Equal(4, at.Add<TriggerResponseByTimeLine>(made => made.timelineUnits = [new() { playableDirector = timeline, startTime = 1, stopTime = 5 }]).behaviourTime);
        Assert.Equal(5, at.Add<TriggerResponseByParticle>(made => made.particles = [at.Add<ParticleSystem>()]).behaviourTime);
    }

    /// <summary>Both kinds of task flows have classes of the same names; scenes mean the general one by the bare name.</summary>
    [Fact]
    public void TheBareNameMeansTheGeneralTaskFlow()
    {
        foreach (var name in new[] { "TaskFlowSrc", "QVTaskGroup", "QVTask", "QVUIStep", "TaskStepViewer", "MissionStatusWin", "SimpleInfoViewer" })
        {
            Assert.Equal(["Player.TaskFlow." + name], ComponentTypes.Named(name).Select(type => type.FullName));
            Assert.Equal("Player.TaskFlow.Course." + name, ComponentTypes.Find("Course." + name)!.FullName);
        }
    }
}
