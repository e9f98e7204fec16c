using Engine.Base;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.CourseModel.Records;
using Player.Hub;
using Player.Missions;

namespace Player.Tests.Missions;

/// <summary>Resources without steps, whose objects count how they are operated.</summary>
public sealed class SteplessTests : StationTest
{
    private GeneralSrcInfo info = null!;

    private GeneralSrcInfoViewer Window => info.mySrcInfoViewer!;

    private void Begin(Action<GeneralTrackedActor, int>? change = null, int objects = 3)
    {
        Engine.Content.Store.Create("SceneWindows");
        var root = new SceneObject("Resource") { Active = false };
        for (var i = 0; i < objects; i++)
        {
            var cube = Cube(parent: root);
            (cube.Name, var number) = ("Knob" + i, i);
            var actor = cube.Add<Actor>();
            cube.Add<GeneralTrackedActor>(made =>
            {
                (made.targetActor, made.trackedInfo) = (actor, "转动" + number);
                change?.Invoke(made, number);
            });
        }
        info = root.Add<GeneralSrcInfo>(made => made.nameOfSource = "显微镜");
        root.Active = true;
        Frames();
    }

    private void Operate(int place) => ((GeneralTrackedActor)info.coreTrackedObjects[place]).targetActor!.trackingAction!();

    [Theory]
    [InlineData("0 0 40", "30 30 40")]
    [InlineData("60 60 60", "33.333 33.333 33.333")]
    [InlineData("10 10 10", "10 10 10")]
    public void PointsAreSharedOut(string given, string shared)
    {
        var points = given.Split(' ');
        Begin((made, i) => made.fullScoreOfStep = float.Parse(points[i]));
        Assert.Equal(shared, string.Join(' ', info.coreTrackedObjects.Select(tracked => Culture.Text(tracked.fullScoreOfStep))));
    }

    /// <summary>A school gives one thing more points: the others share what is left.</summary>
    [Fact]
    public void PointsOfASideFileAreSharedOutToo()
    {
        Begin();
        info.OverrideSrcInfo(Engine.Files.Xml.Parse("""<generalSrcInfo> <trackedObjs> <trackedObj tranPath="Knob1" fullScoreOfStep="20" /> </trackedObjs> </generalSrcInfo>""").DocumentElement);
        Assert.Equal([40f, 20f, 40f], info.coreTrackedObjects.Select(tracked => tracked.fullScoreOfStep));
    }

    [Theory]
    [InlineData(8, 0, 100, "在要求时间内完成本步。")]
    [InlineData(15, 0, 75, "按偏离比例扣除部分分数。")]
    [InlineData(40, 0, 50, "按偏离比例扣除部分分数。")]
    [InlineData(8, 0.3f, 70, "【30分】；")]
    [InlineData(8, 1.5f, 0, "【100分】；")]
    [InlineData(8, -1, 100, "在要求时间内完成本步。")]
    public void LateAndWrongOperationsCostPoints(int seconds, float lost, float points, string note)
    {
        Begin((made, _) => made.expectTime = 10, objects: 1);
        Engine.Content.Store.Create("ResourceHost")!.GetBelow<ResourceHost>()!.SetUp(info.Owner, null);
        info.StartMission();
        Seconds(seconds);
        if (lost != 0) info.coreTrackedObjects[0].MinusOperateScoreOfStepByRatio(lost, "");
        Operate(0);
        Assert.Equal(points, info.Score, 0.5f);
        Assert.Contains(note, info.coreTrackedObjects[0].objOpStep.scoringModel);
        Assert.Equal(points < 100, Window.sheet.Lines.Exists(line => line.Text.Contains(note)));
        info.score = 12;
        Assert.Equal(12, info.Score);
    }

    [Fact]
    public void TheSchoolsPlatformGetsEveryObjectWithItsPlace()
    {
        Begin();
        info.AddSrcOpDataContainer();
        Frames();
        info.StartMission();
        foreach (var place in new[] { 2, 0, 0 }) Operate(place);
        var record = info.Owner.Get<SrcOpDataContainer>()!.GetSrcOpData()!;
        Assert.Equal("0 操作Knob0, 1 操作Knob1, 2 操作Knob2", string.Join(", ", record.steps.Select(step => $"{step.seq} {step.title}")));
    }

    [Fact]
    public void EveryOperationIsCountedAndTheLastNewOneOpensTheReport()
    {
        Begin();
        Engine.Content.Store.Create("ResourceHost")!.GetBelow<ResourceHost>()!.SetUp(info.Owner, null);
        Seconds(0.5);
        Assert.False(Window.titleToggles[1].IsInteractable);
        Press(Window.startBtn);
        Seconds(1);
        foreach (var place in new[] { 0, 0, 2 }) Operate(place);
        Assert.Equal((2, 2, "已操作已操作"), (info.HaveFinishedStepsCount, info.coreTrackedObjects[0].objOpStep.repeatCount, info.coreTrackedObjects[0].objOpStep.evaluation));
        Window.OpenWindow(2);
        // Reading is no operation.
        Window.OpenWindow(1);
        Assert.Equal((2, 3), (info.coreTrackedObjects[0].objOpStep.repeatCount, info.srcSimpleOpSteps.Count));
        Window.CloseWindow(true);
        Frames();

        var container = info.Owner.Get<GeneralSrcOpDataContainer>()!;
        Assert.Contains("完成度： 66%", Window.sheet.summaryInfo!.GetBelow<Label>(inactiveToo: true)!.Text);
        Operate(1);
        Seconds(0.5);
        Assert.True(Window.isOpen && Window.mainViewsTran[2].Active && info.FinishedAll);
        Assert.Equal(4, Window.sheet.Lines.Count);
        Assert.EndsWith("】【操作Knob1】转动1", Window.sheet.Lines[3].Text);
        Operate(1);
        Assert.Equal(4, info.srcSimpleOpSteps.Count);
        Assert.Contains(@"\n【2.2】操作Knob1——已操作已操作本步操作合理。\n【3.3】", container.GetReportText());
    }

    [Fact]
    public void AClickInTheSceneIsAnOperation()
    {
        Open("missions/FreeStation");
        var info = Station.Get<GeneralSrcInfo>()!;
        Assert.False(info.Started);
        Click("First");
        Assert.True(info.Started);
        Assert.Equal([true, false], info.coreTrackedObjects.Select(tracked => tracked.IsFinished));
    }

    [Theory]
    [InlineData(ExtServer.none, "操作Knob0 【该步骤未执行】, 操作Knob1 已操作, 操作Knob2 已操作")]
    [InlineData(ExtServer.smartedu, "操作Knob2 已操作, 操作Knob1 已操作")]
    [InlineData(ExtServer.ilabx, "操作Knob1 已操作, 操作Knob2 已操作")]
    public void EveryServerGetsWhatWasOperated(ExtServer server, string steps)
    {
        Begin();
        info.AddSrcOpDataContainer();
        foreach (var place in new[] { 2, 1 })
        {
            Seconds(1.5);
            Operate(place);
        }
        Installation.Current.Receiver.Server = server;
        var record = info.Owner.Get<GeneralSrcOpDataContainer>()!.GetSrcOpData()!;
        Assert.Equal(steps, string.Join(", ", record.steps.Select(step => $"{step.title} {step.evaluation}")));
        Assert.Equal(("显微镜", 2, 3, 67), (record.title, record.status, record.stepsCount, record.score));
    }

    [Fact]
    public void TheSideFileHoldsOverTheScene()
    {
        Begin((made, i) => (made.expectTime, made.tipsContent) = (5, "a"));
        info.targetInfos = [new() { text = "旧" }];
        info.OverrideSrcInfo(Xml.Parse("""
            <generalSrcInfo nameOfSource="新"> <targetInfos> <targetInfo text="看" /> <targetInfo text="多余" /> </targetInfos>
              <trackedObjs> <trackedObj tranPath="Knob1" stepName="调焦" expectTime="x" fullScoreOfStep="7.5" /> <trackedObj tranPath="nowhere" /> <trackedObj /> </trackedObjs>
            </generalSrcInfo>
            """).DocumentElement);
        var tracked = info.coreTrackedObjects[1];
        Assert.Equal(("新", "看", 1, "调焦", 0, 7.5f, "a"), (info.nameOfSource, info.targetInfos[0].text, info.targetInfos.Length, tracked.stepName, tracked.expectTime, tracked.fullScoreOfStep, tracked.tipsContent));
    }

    [Fact]
    public void AResourceThatTracksNothingEndsWhenItsConditionsHold()
    {
        var lamp = new SceneObject("Lamp") { Active = false };
        Begin(objects: 0);
        info.endSignConditionOfSource = [new() { targetGObjs = [lamp], activeStatusForGettingCondition = true }];
        info.StartMission();
        Frames(3);
        Assert.False(info.FinishedAll);
        lamp.Active = true;
        Frames(3);
        Assert.True(info.FinishedAll);
    }
}
