using System.Xml;
using Engine.Files;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.CourseModel;
using Player.CourseModel.Records;
using Player.Missions;
using Player.TaskFlow;
using Player.Tests.Hub;

namespace Player.Tests.TaskFlow;

/// <summary>A task flow opened as a course opens it, with its list and its windows.</summary>
public sealed class ViewerTests : HubTest
{
    internal const string OneStep = """
        <Scene>
          <Object name="Flow">
            <TaskFlowSrc nameOfMission="上电" missionDescription="一步一步来。" />
            <Object name="Switch"> <ClickableTrigger /> </Object>
            <Object name="TaskGroupContent">
              <Object name="G"> <QVTaskGroup nameOfTaskGroup="准备" />
                <Object name="T"> <QVTask nameOfTask="检查" /> <Object name="S"> <QVOperableTriggerStep stepName="合闸" tipsContent="点击开关。" myStepTrigger="/Flow/Switch" /> </Object> </Object>
              </Object>
            </Object>
          </Object>
        </Scene>
        """;

    /// <summary>Makes the entry with a side file beside its scene.</summary>
    private static QVSrcCell WithSideFile(string content, string scene = OneStep)
    {
        var entry = Authored("power[gtf]", scene, scene: true);
        Disk.Write(Path.Combine(entry.Url, "power.xml"), content);
        return entry;
    }

    private static TaskStepViewer Viewer => World.First<TaskStepViewer>(inactiveToo: true)!;

    [Fact]
    public void AnEntryOpensItsSceneAndIsWorkedToTheEnd()
    {
        var entry = Authored("power[gtf]", OneStep, scene: true);
        Assert.IsType<QVGeneralTaskFlow>(entry);
        Show(entry);
        var mission = Viewer.MyTaskFlowSrc!;
        Assert.Equal((true, false, "开始任务"), (Viewer.myMissionStatusWin.isOpen, Viewer.panel.IsOpen, Viewer.myMissionStatusWin.startBtn.Label!.Text));

        // Reading about it starts nothing.
        Viewer.myMissionStatusWin.closeBtn!.Submit();
        Seconds(0.4);
        Assert.Equal((true, false, false), (Viewer.panel.IsOpen, mission.Started, Viewer.list.tipsBtn.Interactable));
        Viewer.list.OpenMission();
        Viewer.myMissionStatusWin.examToggle.IsOn = true;
        Viewer.myMissionStatusWin.startBtn.Submit();
        Seconds(0.4);
        Assert.Equal((true, true, false), (Viewer.list.tipsBtn.Interactable, Viewer.list.autoExecuteBtn.Interactable, Viewer.list.submitCurStepBtn.Interactable));

        var row = Viewer.Owner.GetBelow<StepRow>(inactiveToo: true)!;
        Assert.Equal((StepState.Current, "合闸"), (row.State, row.label!.Text));
        ((QVOperableTriggerStep)mission.CurStep()!).myStepTrigger!.ExecuteTrigger(null);
        Seconds(1);
        Assert.Equal((StepState.Finished, true, "100", "继续任务"), (row.State, Viewer.myMissionStatusWin.isOpen, Viewer.myMissionStatusWin.result.scoreText.Text, Viewer.myMissionStatusWin.startBtn.Label!.Text));
        Assert.Empty(Errors);

        // Nobody takes its points, and that is said before they are lost.
        GoBack();
        Seconds(0.6);
        Assert.False(mission == null);
        MsgWinManager.Instance!.btn1.Submit();
        Seconds(0.6);
        Assert.True(mission == null);
    }

    /// <summary>In an examination the words of a task are all that the learner reads.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void TheListFollowsTheCurrentTask(bool exam)
    {
        const int tasks = 30;
        var task = """<Object name="T"> <QVTask nameOfTask="检查" descriptOfTask="先看后做。" /> <Object name="S"> <QVOperableTriggerStep stepName="合闸" myStepTrigger="/Flow/Switch" /> </Object> </Object>""";
        Show(Authored("power[gtf]", OneStep.Replace("</Object> </Object>\n", "</Object> </Object>\n" + string.Concat(Enumerable.Repeat(task, tasks - 1))), scene: true));
        Viewer.myMissionStatusWin.examToggle.IsOn = exam;
        Viewer.myMissionStatusWin.startBtn.Submit();
        Seconds(0.4);
        for (var i = 1; i < tasks; i++)
        {
            Viewer.MyTaskFlowSrc!.CurStep()!.FinishSelf();
            Frames(3);
        }
        var (view, last) = (Viewer.list.list.viewport!, Viewer.Owner.GetAllBelow<TaskItem>()[tasks - 1].Owner.Get<Rect>()!);
        Assert.InRange(view.Owner.PointToLocal(last.WorldCorners.LowerLeft).Y, view.LocalMin.Y - 1, view.LocalMax.Y);
    }

    [Fact]
    public void TheSideFileChangesTextsAndMedia()
    {
        const string media = """<Object name="Film"> <GeneralExtVideoActor actorName="片"> <extVideo mediaName="旧" absoluteUrl="old.mp4" /> </GeneralExtVideoActor> <GeneralExtAudioActor actorName="声"> <extAudio mediaName="旧" /> </GeneralExtAudioActor> </Object>""";
        Show(WithSideFile("""
            <taskflowSrc nameOfMission="送电">
              <taskGroup tranPath="TaskGroupContent/Other" nameOfTaskGroup="不对"> <task tranPath="T" nameOfTask="不对" /> </taskGroup>
              <taskGroup tranPath="TaskGroupContent/G" nameOfTaskGroup="开始">
                <task tranPath="T" descriptOfTask="先看后做。">
                  <steps> <step tranPath="S" stepName="合上总闸" tipsContent="红色的。" /> </steps>
                  <medias>
                    <extVideoActor tranPath="Film" actorName="短片" mediaName="合闸" />
                    <extAudioActor tranPath="Film" mediaName="" />
                    <extTextActor tranPath="Film" mediaName="没有" /> <extVideoActor tranPath="Nowhere" mediaName="没有" />
                  </medias>
                </task>
              </taskGroup>
            </taskflowSrc>
            """, OneStep.Replace("<Object name=\"Switch\">", media + "<Object name=\"Switch\">")));
        var (mission, step) = (Viewer.MyTaskFlowSrc!, Viewer.MyTaskFlowSrc!.taskList[0].steps[0]);
        // A name alone takes the old description away.
        Assert.Equal(("送电", "", "开始", "检查", "先看后做。"), (mission.nameOfMission, mission.missionDescription, mission.taskGroupList[0].nameOfTaskGroup, mission.taskList[0].nameOfTask, mission.taskList[0].descriptOfTask));
        Assert.Equal(("合上总闸", "红色的。"), (step.stepName, step.tipsContent));
        Assert.Equal("合上总闸", Viewer.Owner.GetBelow<StepRow>(inactiveToo: true)!.label!.Text);
        var (film, sound) = (mission.Owner.GetBelow<GeneralExtVideoActor>()!, mission.Owner.GetBelow<GeneralExtAudioActor>()!);
        Assert.Equal(("短片", "合闸", "", "声", "旧"), (film.actorName, film.extVideo!.mediaName, film.extVideo.absoluteUrl, sound.actorName, sound.extAudio!.mediaName));
        Assert.Empty(Errors);
    }

    /// <summary>Or the report would offer a platform that then refuses it.</summary>
    [Fact]
    public void OutsidePlatformsLearnOfTheResourceWithoutASideFile()
    {
        var adapter = new SceneObject("Settings").Add<SystemSetting>().Owner.Add<Adapter>();
        adapter.Owner.KeepAcrossScenes();
        var entry = Authored("power[gtf]", OneStep, scene: true);
        entry.SetExtDataServerInfo(new ILabxDataServerInfo { id = "ilabx", appid = "7" });
        Show(entry);
        Assert.Equal((true, "7"), (Viewer.HaveExtDataServerInfo("ilabx"), adapter.AppId));
    }

    private sealed class Adapter : DataServerAdapterBase
    {
        public string AppId = "";

        public override void InitializeDataServerInfo(Action? startAction) { }

        public override void GetSrcInfoForExtDataServer(SceneObject resource, IReadOnlyList<XmlElement> infos) => AppId = infos[0].GetAttribute("appid");
    }

    [Theory]
    [InlineData("")]
    [InlineData("<Object name=\"Second\"> <TaskFlowSrc /> </Object>")]
    public void ASceneWithoutExactlyOneMissionIsAFailedLoad(string more)
    {
        var entry = Authored("power[gtf]", more.Length == 0 ? "<Scene> <Object name=\"Empty\" /> </Scene>" : OneStep.Replace("</Scene>", more + "</Scene>"), scene: true);
        Show(entry);
        Assert.Equal((true, "加载失败。资源里没有可用的任务流程", false), (entry.LoadedFail, Tip, Viewer.panel.IsOpen));
        GoBack();
        Assert.Empty(Open);
    }

    [Fact]
    public void CoveredWhileItArrivesItWaitsBehind()
    {
        var entry = WithSideFile("<taskflowSrc />");
        Hub.OpenSrcCell(entry);
        Until(() => Viewer != null && Viewer.MyTaskFlowSrc != null);
        Assert.True(entry.Loading);
        Show(Text("说明"));
        Until(() => entry.Loaded);
        Seconds(0.6);
        Assert.True(Viewer.MyTaskFlowSrc!.Owner.Aside);
        GoBack();
        Assert.False(Viewer.MyTaskFlowSrc.Owner.Aside);
        Viewer.myMissionStatusWin.startBtn.Submit();
        Assert.True(Viewer.MyTaskFlowSrc.Started);
    }

    [Fact]
    public void ItComesAnewWhenAnotherSceneHadTakenItsPlace()
    {
        var entry = Authored("power[gtf]", OneStep, scene: true);
        Show(entry);
        var first = Viewer.MyTaskFlowSrc!;
        Show(Authored("room[cuss]", "<Scene> <Object name=\"Room\" /> </Scene>", scene: true));
        Assert.True(first == null);
        GoBack();
        Until(() => entry.Loaded && Viewer.MyTaskFlowSrc != null);
        Seconds(0.5);
        Assert.Equal((true, 1), (Viewer.myMissionStatusWin.isOpen, Viewer.Owner.GetAllBelow<StepRow>(inactiveToo: true).Count));
        Assert.Empty(Errors);
    }

    [Fact]
    public void ItComesAnewWhateverLayBetween()
    {
        Show(Authored("power[gtf]", OneStep, scene: true));
        Show(Text("说明"));
        Show(Authored("room[cuss]", "<Scene> <Object name=\"Room\" /> </Scene>", scene: true));
        GoBack();
        Seconds(0.5);
        GoBack();
        Until(() => Viewer.MyTaskFlowSrc != null);
        Seconds(0.5);
        Assert.True(Viewer.myMissionStatusWin.isOpen);
        Assert.Empty(Errors);
    }

    /// <summary>Whoever clicks once more before he sees that his step is done has not given up the next one.</summary>
    [Fact]
    public void AClickMeansTheStepThatWasThere()
    {
        const string step = """<Object name="S"> <QVOperableTriggerStep stepName="合闸" tipsContent="点击开关。" myStepTrigger="/Flow/Switch" /> </Object>""";
        Show(Authored("power[gtf]", OneStep.Replace(step, step + step.Replace("\"S\"", "\"Again\"")), scene: true));
        Viewer.myMissionStatusWin.StartOrContinue();
        Seconds(1.2);
        Click(Viewer.list.autoExecuteBtn);
        Seconds(0.7);
        Assert.Equal(1, Viewer.MyTaskFlowSrc!.HaveFinishedStepsCount);
        Click(Viewer.list.autoExecuteBtn);
        Seconds(1);
        Assert.Equal(1, Viewer.MyTaskFlowSrc.HaveFinishedStepsCount);
        Click(Viewer.list.autoExecuteBtn);
        Seconds(1);
        Assert.Equal(2, Viewer.MyTaskFlowSrc.HaveFinishedStepsCount);

        static void Click(Component element)
        {
            var (lower, _, upper, _) = element.Owner.Get<Rect>()!.WorldCorners;
            ScriptedInput.Move((lower.X + upper.X) / 2, (lower.Y + upper.Y) / 2);
            Frames(2);
            ScriptedInput.Press();
            Frames(2);
            ScriptedInput.Release();
            Frames(2);
        }
    }

    /// <summary>A hint that was paid for stays until its step is done.</summary>
    [Fact]
    public void AHintStaysAsLongAsItsStep()
    {
        Show(Authored("power[gtf]", OneStep, scene: true));
        Viewer.myMissionStatusWin.StartOrContinue();
        Viewer.MyTaskFlowSrc!.CurStep()!.ShowTips();
        Seconds(12);
        var hint = World.First<CommonStepHint>()!;
        // Nor is it paid for again while it stands there.
        Viewer.MyTaskFlowSrc.CurStep()!.ShowTips();
        Assert.Equal(25, Viewer.MyTaskFlowSrc.CurStep()!.minusScoreOfStep);
        Assert.Equal("点击开关。", hint.hintText.Text);
        // It stands beside what has to be clicked.
        Assert.Equal([((QVOperableTriggerStep)Viewer.MyTaskFlowSrc.CurStep()!).myStepTrigger], hint.Owner.Get<StandsBeside>()!.speaksOf!());
        ((QVOperableTriggerStep)Viewer.MyTaskFlowSrc.CurStep()!).myStepTrigger!.ExecuteTrigger(null);
        Seconds(1.2);
        Assert.Null(World.First<CommonStepHint>());
    }

    [Fact]
    public void AnOpenQuestionFollowsTheLanguageAndKeepsItsMarks()
    {
        const string question = """<QV2DChoosingStep stepName="选" titleStr="哪一个？"> <choosable2DTriggerOptionInfos> <Option optionText="左" isAnswer="true" /> <Option optionText="右" /> </choosable2DTriggerOptionInfos> </QV2DChoosingStep>""";
        const string english = "<CommonLangPack> <words>\n哪一个？ = Which one?\n左 = Left\n右 = Right\n</words> </CommonLangPack>";
        Show(Authored("power[gtf]", OneStep.Replace("<QVOperableTriggerStep stepName=\"合闸\" tipsContent=\"点击开关。\" myStepTrigger=\"/Flow/Switch\" />", question).Replace("<Object name=\"Switch\">", english + " <Object name=\"Switch\">"), scene: true));
        Viewer.myMissionStatusWin.StartOrContinue();
        Seconds(0.5);
        var window = World.First<Choosable2DTrigger>()!;
        window.Owner.GetAllBelow<Toggle>()[1].IsOn = true;
        string Shown() => $"{window.titleText.Text} {string.Join(' ', window.Owner.GetAllBelow<Toggle>().Select(toggle => toggle.Owner.GetBelow<Label>()!.Text + (toggle.IsOn ? "+" : "")))} {window.confirmBtn.Label!.Text}";
        foreach (var (on, shown) in new[] { (true, "Which one? Left Right+ OK"), (false, "哪一个？ 左 右+ 确定") })
        {
            Viewer.myMissionStatusWin.language.GetBelow<Toggle>(inactiveToo: true)!.IsOn = on;
            Assert.Equal(shown, Shown());
        }
    }

    /// <summary>Who cannot hand a test in learns that before it, and who practises need not know.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void ATestThatNobodyTakesSaysSoWhenItBegins(bool exam)
    {
        Show(Authored("power[gtf]", OneStep, scene: true));
        if (exam) Viewer.myMissionStatusWin.examToggle.IsOn = true;
        var before = Tip;
        Viewer.myMissionStatusWin.StartOrContinue();
        Assert.Equal(exam ? Viewer.myReportWin.actions.submitDataBtn.Owner.Get<Tooltip>()!.Text : before, Tip);
    }

    /// <summary>Who is examined sees neither steps nor media, folded or not, and no right values before the end.</summary>
    [Fact]
    public void AnExaminationHidesStepsAndRightValues()
    {
        Show(Authored("power[gtf]", OneStep.Replace("<ClickableTrigger />", "<TaskBoolDatum showName=\"合上\" /> <ClickableTrigger triggerDatum=\".\" />"), scene: true));
        var task = Viewer.Owner.GetBelow<TaskItem>(inactiveToo: true)!;
        Viewer.myMissionStatusWin.StartOrContinue();
        Seconds(0.4);
        Assert.True(task.stepList.Owner.ActiveInHierarchy);
        // The scene may change the mode, and the list follows.
        Viewer.MyTaskFlowSrc!.SetCurModeOfMission(ModeOfMission.Examine);
        Frames(2);
        Assert.Equal((ModeOfMission.Examine, false), (Viewer.MyTaskFlowSrc.modeOfMission, task.stepList.Owner.ActiveInHierarchy));
        task.heading.IsOpen = false;
        task.heading.IsOpen = true;
        Assert.False(task.stepList.Owner.ActiveInHierarchy);
        Viewer.OpenReport();
        Assert.Contains("【合上】否；", Report);
        ((QVOperableTriggerStep)Viewer.MyTaskFlowSrc.CurStep()!).myStepTrigger!.ExecuteTrigger(null);
        Seconds(1);
        Viewer.OpenReport();
        Assert.Contains("【合上】是（参考：是）；操作为 是；", Report);
        Assert.Equal(["【子任务1】检查", "【1.1】合闸——【100.0(优)】本步操作合理。"], Report[..2]);
        Viewer.MyTaskFlowSrc.SetCurModeOfMission(ModeOfMission.Practise);
        Viewer.myReportWin.CloseWindow(true);
        Seconds(0.5);
        Assert.True(task.stepList.Owner.Active);
    }

    /// <summary>Before the start he looks round, also by pressing on what will be dragged: only a click is answered.</summary>
    [Fact]
    public void WhoeverTurnsTheViewBeforeTheStartIsLeftAlone()
    {
        Show(Authored("power[gtf]", OneStep.Replace("ClickableTrigger", "DraggableTriggerForAngle"), scene: true));
        Viewer.myMissionStatusWin.closeBtn!.Submit();
        Seconds(0.4);
        var (knob, hand) = (World.First<DraggableTriggerForAngle>()!, CtrllerManager.instance!.myCtrller!.mainHand!);
        knob.DoWnFuncBtnDn(hand);
        Assert.False(Viewer.myMissionStatusWin.isOpen);
        knob.ExecuteTrigger(hand);
        Assert.Equal((true, "请先点“开始任务”"), (Viewer.myMissionStatusWin.isOpen, Tip));
    }

    /// <summary>Whoever has only put the window away wants to work: whatever he clicks says how to begin.</summary>
    [Theory]
    [InlineData("<ClickableTrigger />")]
    [InlineData("<GrabbableTrigger />")]
    [InlineData("<SelectableTriggerInterferenceOption /> <Object name=\"Right\"> <SelectableTrigger interferenceOptions=\"..\" /> </Object>")]
    public void AClickBeforeTheStartSaysHowToBegin(string thing)
    {
        Show(Authored("power[gtf]", OneStep.Replace("<ClickableTrigger />", "<BoxCollider />" + thing), scene: true));
        Viewer.myMissionStatusWin.closeBtn!.Submit();
        Seconds(0.5);
        var (view, actor) = (CtrllerManager.instance!.myCtrller!.head!.myMainCam!, World.Find("Flow")!.Find("Switch")!);
        actor.Position = view.Owner.PointToWorld(new(0, 0, 2));
        var at = view.WorldToScreen(actor.Position);
        ScriptedInput.Move(at.X, at.Y);
        Frames(2);
        ScriptedInput.Press();
        Frames(2);
        ScriptedInput.Release();
        Frames(2);
        Assert.Equal((true, "请先点“开始任务”"), (Viewer.myMissionStatusWin.isOpen, Tip));
    }

    /// <summary>A look at the other mode costs nobody his test: from the start on only the scene can change it.</summary>
    /// <param name="modes">Practice or exam before, during and after the run; capitals are the scene's.</param>
    [Theory]
    [InlineData("p  ", true)]
    [InlineData("ep ", false)]
    [InlineData("pe ", true)]
    [InlineData("eP ", true)]
    [InlineData("pE ", true)]
    [InlineData("e P", false)]
    public void TheModeAtTheStartCounts(string modes, bool practice)
    {
        var entry = Authored("power[gtf]", OneStep, scene: true);
        Show(entry);
        Choose(0);
        Viewer.myMissionStatusWin.StartOrContinue();
        Choose(1);
        ((QVOperableTriggerStep)Viewer.MyTaskFlowSrc!.CurStep()!).myStepTrigger!.ExecuteTrigger(null);
        Seconds(1);
        Choose(2);
        var shown = Viewer.myMissionStatusWin.mode.Owner.GetBelow<Label>(inactiveToo: true)!.Text;
        Assert.Equal((true, practice, practice ? "练习模式" : "测试模式"), (Viewer.MyTaskFlowSrc.FinishedAll, entry.IsPractice, shown));

        void Choose(int at)
        {
            if (modes[at] is 'P' or 'E') Viewer.MyTaskFlowSrc!.SetCurModeOfMission(modes[at] == 'P' ? ModeOfMission.Practise : ModeOfMission.Examine);
            else if (modes[at] != ' ')
            {
                Viewer.OpenMission();
                Seconds(0.5);
                (modes[at] == 'p' ? Viewer.myMissionStatusWin.practiceToggle : Viewer.myMissionStatusWin.examToggle).Submit();
            }
            Frames(2);
        }
    }

    private static string[] Report => [.. Viewer.myReportWin.sheet.Lines.Select(line => line.Text)];
}
