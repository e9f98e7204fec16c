using System.Numerics;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.CourseModel;
using Player.TaskFlow.Course;
using Player.Tests.Hub;

namespace Player.Tests.TaskFlow;

/// <summary>An older task flow opened as a course opens it.</summary>
public sealed class OlderViewerTests : HubTest
{
    private const string OneStep = """
        <Object name="Flow">
          <Course.TaskFlowSrc nameOfMission="检查" missionDescription="一步一步来。" />
          <Object name="Valve"> <ClickTrigger /> </Object>
          <Object name="TaskGroupContent">
            <Object name="G"> <Object name="T"> <Course.QVTask nameOfTask="看" /> <Object name="S"> <QVOpTriggerStep stepName="看阀" tipsContent="在左边。" myStepTrigger="/Flow/Valve" /> <Object name="View" at="5 2 0" active="false"> <Camera /> </Object> </Object> </Object> </Object>
          </Object>
        </Object>
        """;

    private static TaskStepViewer Viewer => World.First<TaskStepViewer>(inactiveToo: true)!;

    /// <param name="para">The parameters behind the address.</param>
    private static QVSrcCell Older(string para = "", string sideFile = "")
    {
        var folder = Authored("valve[qvw]", OneStep).Url;
        if (sideFile.Length > 0) Disk.Write(Path.Combine(folder, "valve.qvwxml"), sideFile);
        return Entry($"""<src id="7" name="valve" url="{folder}" para="{para}"/>""");
    }

    [Fact]
    public void AMissionBeginsByItselfAndLeavesNothingBehind()
    {
        Assert.True(CtrllerManager.TryGetHead(out var head));
        var (stood, room) = (head.Owner.Position, new SceneObject("Room"));
        var entry = Older();
        Show(entry);
        var mission = Viewer.MyTaskFlowSrc!;
        Assert.Equal((true, false, "看阀"), (Viewer.panel.IsOpen, Viewer.myMissionStatusWin.isOpen, mission.CurStep()!.stepName));
        Seconds(1);
        Assert.True(Vector3.Distance(stood, head.Owner.Position) > 1 && !room.ActiveInHierarchy);
        // It has no record that an id could hand in, and no tools.
        Assert.Equal((false, false), (entry.IsScoreSource, Viewer.triggerLibBtn.Owner.Active));

        // Something else in front, and back again: it is where it was.
        Show(Text("说明"));
        Assert.False(mission.Owner.ActiveInHierarchy);
        GoBack();
        Assert.True(mission.Owner.ActiveInHierarchy && Viewer.panel.IsOpen);
        Trigger(mission).ExecuteTrigger();
        Seconds(1);
        Assert.Equal(("100", true), (Viewer.myMissionStatusWin.score.Text, Viewer.myMissionStatusWin.isOpen));
        GoBack();
        Seconds(1);
        Assert.True(mission == null && room.ActiveInHierarchy);
        Assert.True(Vector3.Distance(stood, head.Owner.Position) < 0.01f);
        // A second time it begins anew.
        Show(entry);
        Assert.Equal(0, Viewer.MyTaskFlowSrc!.Score);
        Assert.Empty(Errors);
    }

    [Theory]
    [InlineData("scale:2|view", 2)]
    [InlineData("scale:abc", 1)]
    [InlineData("scale:view", 1)]
    [InlineData("scale:2:view", 1)]
    [InlineData("colour:red|scale:3", 3)]
    public void ParametersAreObeyed(string para, float scale)
    {
        Assert.True(CtrllerManager.TryGetHead(out var head));
        // The first step takes the learner elsewhere.
        var ahead = head.Owner.PointToWorld(new(0, -0.3f, 1));
        Show(Older(para));
        var root = Viewer.MyTaskFlowSrc!.Owner;
        Assert.Equal(new Vector3(scale), root.LocalScale);
        Assert.Equal(para.EndsWith("|view"), Vector3.Distance(root.Position, ahead) < 0.05f);
    }

    /// <param name="para">Names another side file in place of the usual one.</param>
    [Theory]
    [InlineData("", "阀门检查 图片 文本")]
    [InlineData("override:[VLVR]/other.qvwxml", "另一次检查")]
    [InlineData("override:[VLVR]/broken.qvwxml", "检查")]
    [InlineData("override:[VLVR]/missing.qvwxml", "检查")]
    public void TheSideFileChangesTextsAndBringsKnowledge(string para, string shown)
    {
        Player.Core.Installation.Current.StaticRoot = Engine.Files.Folders.Persistent;
        Disk.Write(Path.Combine(Folders.Persistent, "other.qvwxml"), "<taskflowSrc nameOfMission=\"另一次检查\" />");
        Disk.Write(Path.Combine(Folders.Persistent, "broken.qvwxml"), "<taskflowSrc nameOfMission=");
        Show(Older(para, """
            <taskflowSrc nameOfMission="阀门检查" sceneURL="a">
              <taskGroup tranPath="TaskGroupContent/G"> <task tranPath="T"> <medias> <media>[VLVR]/a.png</media> <media>b.JPG</media> <media>d.txt</media> <media>e.txt</media> </medias> </task> </taskGroup>
            </taskflowSrc>
            """));
        var buttons = Viewer.Owner.GetBelow<Player.TaskFlow.TaskItem>(inactiveToo: true)!.mediaBtns.Owner.GetAllBelow<Button>(inactiveToo: true);
        Assert.Equal(shown, string.Join(' ', buttons.Select(button => button.Label!.Text).Prepend(Viewer.list.missionText.Text)));
        // It begins once, whatever was loaded.
        Assert.Single(Viewer.Owner.GetAllBelow<StepRow>(inactiveToo: true));
    }

    /// <summary>Both kinds have classes of the same names; neither may take the other's mission.</summary>
    [Fact]
    public void BothKindsOfTaskFlowsOpenOneAfterTheOther()
    {
        Show(Older());
        Show(Authored("power[gtf]", ViewerTests.OneStep, scene: true));
        Assert.Equal("上电", World.First<Player.TaskFlow.TaskStepViewer>(inactiveToo: true)!.MyTaskFlowSrc!.nameOfMission);
        GoBack();
        Until(() => Viewer.MyTaskFlowSrc != null);
        Seconds(0.6);
        Assert.Equal("检查", Viewer.MyTaskFlowSrc!.nameOfMission);
        Assert.Empty(Errors);
    }

    [Fact]
    public void AnExaminationHidesStepsWithTheirHintsAtOnce()
    {
        Show(Older());
        var (mission, task) = (Viewer.MyTaskFlowSrc!, Viewer.Owner.GetBelow<Player.TaskFlow.TaskItem>(inactiveToo: true)!);
        bool Shown() => task.stepList.Owner.GetBelow<StepRow>(inactiveToo: true)!.Owner.Find("TipsBtn")!.ActiveInHierarchy;
        Assert.True(Shown());
        mission.SetCurModeOfMission(Player.TaskFlow.ModeOfMission.Examine);
        Frames(2);
        Assert.False(Shown());
        mission.SetCurModeOfMission(Player.TaskFlow.ModeOfMission.Teaching);
        Frames(2);
        Assert.True(Shown());
    }

    private static OpTrigger Trigger(TaskFlowSrc mission) => mission.Owner.GetBelow<OpTrigger>()!;
}
