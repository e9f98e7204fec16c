using Engine.Content;
using Engine.Hosting;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.Hub;
using Player.Media;
using Player.Missions;

namespace Player.Tests.Hub;

/// <summary>What the learner is asked before a resource closes, or the program.</summary>
public sealed class ClosingTests : HubTest
{
    private const string Overwrites = "若已有成绩这次提交会覆盖之前的成绩。", Lost = "退出后本次操作的数据也不会留存，确定离开吗？";

    public ClosingTests() => SystemSetting.userAcount = "anna";

    /// <summary>
    /// The run: "free" does not count, "new" has not been handed in, "platform" and "outside" say who has it, "unnamed" is one
    /// that nobody can take. With "+" something else is open too.
    /// </summary>
    [Theory]
    [InlineData("asked", "new", "确定退出程序 | 是 Quit")]
    [InlineData("asked", "new+", "【注意】退出仿真，是否提交资源操作数据，" + Overwrites + " | 去提交 Submit | 不提交 Close")]
    [InlineData("asked guest", "new+", "【注意】该资源实验数据不可提交，退出仿真，" + Lost + " | 确定 Close")]
    [InlineData("asked outside", "free", "是否退出程序 | 是 Quit")]
    [InlineData("asked outside", "new", "【注意】当前尚未提交资源操作数据，是否前去提交，" + Overwrites + " | 去提交 Submit | 不提交 Quit")]
    [InlineData("asked outside", "platform", "【注意】当前尚未提交资源操作数据，是否前去提交，" + Overwrites + " | 去提交 Submit | 不提交 Quit")]
    [InlineData("asked outside", "outside", "数据已经提交过职教平台，不重复提交，是否退出程序 | 是 Quit")]
    [InlineData("asked outside guest", "new+", "【注意】退出仿真，是否提交资源操作数据，" + Overwrites + " | 去提交 Submit | 不提交 Close")]
    [InlineData("asked outside", "outside+", "")]
    [InlineData("standalone", "free", "是否退出程序 | 是 Quit")]
    [InlineData("standalone", "free+", "")]
    [InlineData("standalone", "new", "【注意】该资源实验数据不可提交，退出仿真，" + Lost + " | 确定 Close")]
    [InlineData("standalone outside", "new", "退出程序，是否提交资源操作数据。 | 去提交 Submit | 不提交 Quit")]
    [InlineData("standalone", "new+", "【注意】该资源实验数据不可提交，退出仿真，" + Lost + " | 确定 Close")]
    [InlineData("standalone outside", "new+", "【注意】退出仿真，是否提交资源操作数据，" + Overwrites + " | 去提交 Submit | 不提交 Close")]
    [InlineData("standalone outside", "outside", "数据已经提交过职教平台，不重复提交，是否退出 | 是 Quit")]
    [InlineData("standalone outside", "outside+", "")]
    [InlineData("standalone", "unnamed+", "【注意】该资源实验数据不可提交，退出仿真，" + Lost + " | 确定 Close")]
    [InlineData("bound", "free", "是否退出程序 | 是 Quit")]
    [InlineData("bound", "free+", "")]
    [InlineData("bound", "unnamed+", "【注意】该资源实验数据不可提交，退出仿真，" + Lost + " | 确定 Close")]
    [InlineData("bound", "new", "退出程序，是否提交资源操作数据。 | 去提交 Submit | 不提交 Quit")]
    [InlineData("bound", "new+", "【注意】退出仿真，是否提交资源操作数据，" + Overwrites + " | 去提交 Submit | 不提交 Close")]
    [InlineData("bound", "platform", "数据已经提交过，不重复提交，是否退出 | 是 Quit")]
    [InlineData("local", "new", "是否确定退出 | 是 GoHome")]
    [InlineData("local", "new+", "【注意】退出仿真，是否提交资源操作数据，" + Overwrites + " | 去提交 Submit | 不提交 Close")]
    [InlineData("", "free", "")]
    [InlineData("", "new+", "【注意】退出仿真，是否提交资源操作数据，" + Overwrites + " | 去提交 Submit | 不提交 Close")]
    [InlineData("guest", "new", "【注意】该资源实验数据不可提交，退出仿真，" + Lost + " | 确定 Close")]
    [InlineData("", "platform", "")]
    [InlineData("", "outside", "【注意】退出仿真，是否提交资源操作数据，" + Overwrites + " | 去提交 Submit | 不提交 Close")]
    [InlineData("", "unnamed", "【注意】退出仿真，该资源未设置未“计分资源”，" + Lost + " | 确定 Close")]
    public void EveryWayToStartAndEveryRunHasItsQuestion(string start, string run, string question)
    {
        if (start.Contains("guest")) SystemSetting.userAcount = "";
        var launch = Launch.Current;
        (launch.AskedResource, launch.Standalone) = (start.Contains("asked") ? "7" : "", start.Contains("standalone"));
        (launch.IsBound, launch.IsBoundLocally) = (start == "bound", start == "local");
        if (start.Contains("outside")) (Installation.Current.Receiver.Server, Installation.Current.Receiver.Root, Installation.Current.Receiver.Name) = (ExtServer.smartedu, "http://a/", "职教平台");
        var (kind, entry) = (run.TrimEnd('+'), Entry($"""<src id="{(run.StartsWith("unnamed") ? "" : "7")}" name="a" url="a.txt"/>"""));
        (entry.IsScoreSource, entry.haveSubmitOpDataToVLVRServer) = (kind != "free", kind == "platform");
        if (kind == "outside") entry.haveSubmitOpDataToExtServerNames.Add("smartedu");
        Assert.Equal(question, Tell(ClosingQuestion.Of(entry, isOnly: kind == run)));
        // A scene that takes its place ends it as well.
        if (kind != run && kind != "unnamed") Assert.Equal(question, Tell(ClosingQuestion.OfRun(entry)));
        // Practice is never handed in.
        entry.IsPractice = true;
        Assert.DoesNotContain("提交", Tell(ClosingQuestion.Of(entry, isOnly: kind == run)));

        static string Tell(ClosingQuestion? asked) =>
            asked is null ? "" : $"{asked.Text} | {asked.Answer} {asked.Then}{(asked.Second == "" ? "" : $" | {asked.Second} {asked.Otherwise}")}";
    }

    /// <summary>Where a platform has sent him, the school's button is locked.</summary>
    [Theory]
    [InlineData("7", ExtServer.smartedu, "SmartBtn")]
    [InlineData("7", ExtServer.ilabx, "ILabxBtn")]
    [InlineData("7", ExtServer.ilabxtest, "ILabxBtn")]
    [InlineData("7", ExtServer.none, "SubmitBtn")]
    [InlineData("", ExtServer.smartedu, "SubmitBtn")]
    public void WhoeverWantsToHandInIsToldTheButtonThatDoesIt(string asked, ExtServer server, string button)
    {
        (Launch.Current.AskedResource, Installation.Current.Receiver.Server) = (asked, server);
        Assert.Contains(ClosingQuestion.ButtonToSubmit, Store.Create("ReportActions")!.Find(button)!.GetAllBelow<Label>().Select(label => label.Text));
    }

    /// <summary>Many lessons are known to both platforms, and their buttons stand side by side.</summary>
    [Fact]
    public void WhoHandsInAtTheOtherPlatformFirstIsStillAskedAboutTheOneThatHasSentHim()
    {
        var receiver = Installation.Current.Receiver;
        (Launch.Current.AskedResource, receiver.Server, receiver.Root, receiver.Name) = ("7", ExtServer.ilabx, "http://a/", "本科平台");
        var entry = Entry("""<src id="7-score" name="a" url="a.txt"/>""");
        receiver.Choose(ExtServer.smartedu, "职教平台", entry.Visit);
        entry.haveSubmitOpDataToExtServerNames.Add("smartedu");
        Assert.Equal((Leaving.Submit, "国家平台（本科）"), (ClosingQuestion.Of(entry, isOnly: true)!.Then, ClosingQuestion.ButtonToSubmit));
        entry.haveSubmitOpDataToExtServerNames.Add("ilabx");
        Assert.StartsWith("数据已经提交过本科平台", ClosingQuestion.Of(entry, isOnly: true)!.Text);
    }

    [Fact]
    public void TheAnswerIsMeantForTheOneThatWasAskedAbout()
    {
        var (run, text) = (Run("滴定"), Text("说明"));
        Show(run);
        run.IsScoreSource = true;
        GoBack();
        // Something else opens while the box is there.
        Show(text);
        Answer("不提交");
        Seconds(0.6);
        Assert.Equal(["说明"], Open);
        Assert.True(run.Visit.IsOver && !text.Visit.IsOver);
    }

    /// <summary>The same question came twice: who thought that his answer had not been taken gave up the other test, too.</summary>
    [Fact]
    public void WhoLeavesTwoTestsIsToldWhichOneIsBehind()
    {
        foreach (var run in new[] { Run("全景"), Run("滴定") })
        {
            Show(run);
            run.IsScoreSource = true;
        }
        var hasLeft = false;
        Hub.AskAndLeave(() => hasLeft = true);
        Assert.StartsWith("【注意】", MsgWinManager.Instance!.tipsText.Text);
        Answer("不提交");
        Assert.StartsWith("“全景”：【注意】", MsgWinManager.Instance.tipsText.Text);
        Answer("不提交");
        Assert.True(hasLeft);
    }

    [Fact]
    public void AnAnswerHasNothingToSayAboutALaterOpening()
    {
        var run = Run("滴定");
        Show(run);
        run.IsScoreSource = true;
        GoBack();
        // It closes by another way, and is opened once more, while the box still stands there.
        Hub.ActionOfRemovingCurFocusSrcCell();
        Seconds(0.6);
        Show(run);
        Answer("不提交");
        Seconds(0.6);
        Assert.Equal(["滴定"], Open);
    }

    [Fact]
    public void WhatHasArrivedWhileHeIsAskedDoesNotEndTheProgramUnasked()
    {
        var run = Run("滴定");
        Show(run);
        (run.IsScoreSource, Launch.Current.IsBound) = (true, true);
        GoBack();
        run.haveSubmitOpDataToVLVRServer = true;
        Answer("去提交");
        Seconds(0.6);
        Assert.Equal(("数据已经提交过，不重复提交，是否退出", false), (MsgWinManager.Instance!.tipsText.Text, App.QuitRequested));
        Answer("是");
        Assert.True(App.QuitRequested);
    }

    /// <summary>He closes the window while a slow server takes his test, which closes by itself then.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    [InlineData(true, true)]
    public void WhoClosesTheProgramLeavesItWhenHisTestHasArrivedMeanwhile(bool hasArrived, bool isNational = false)
    {
        var run = Run("滴定");
        Show(run);
        run.IsScoreSource = true;
        App.AskToQuit();
        Seconds(0.6);
        if (isNational) run.haveSubmitOpDataToExtServerNames.Add("ilabx");
        else run.haveSubmitOpDataToVLVRServer = hasArrived;
        Hub.ActionOfRemovingCurFocusSrcCell();
        Seconds(0.6);
        Answer("去提交");
        Assert.Equal(hasArrived, App.QuitRequested);
    }

    [Fact]
    public void ClosingTheProgramAsksAboutEveryRunThatWouldBeLost()
    {
        var runs = new[] { Run("一"), Text("说明"), Run("二") };
        foreach (var entry in runs)
        {
            Show(entry);
            entry.IsScoreSource = entry.ID.Length > 0;
        }
        App.AskToQuit();
        Seconds(0.6);
        Answer("取消");
        Assert.Equal((false, 3), (App.QuitRequested, Open.Length));
        App.AskToQuit();
        Seconds(0.6);
        Answer("不提交");
        Seconds(0.6);
        Assert.False(App.QuitRequested);
        Answer("不提交");
        Assert.True(App.QuitRequested);
    }

    /// <summary>Where the program is there for one resource, it asks even if the run counts for nobody; practice loses nothing.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void ClosingTheProgramAsksAboutARunThatDoesNotCount(bool practice)
    {
        Launch.Current.Standalone = true;
        var entry = Authored("试做[iani]", """<Object name="Lesson"> <InterAniSrcBody /> <CommonMissionSrc defaultIsLockView="false" /> <Object name="A"> <CommonActiveLogicStatusStep gameObjectsDrivingStep=".." /> </Object> </Object>""");
        Show(entry);
        (entry.IsScoreSource, entry.IsPractice) = (false, practice);
        App.AskToQuit();
        Seconds(0.6);
        Assert.Equal(practice, App.QuitRequested);
        if (!practice) Answer("是");
        Assert.True(App.QuitRequested);
    }

    /// <summary>A school without a platform has several courses on its home screen, too. A link leads to one resource alone.</summary>
    [Theory]
    [InlineData("")]
    [InlineData("7")]
    public void WhereNoPlatformIsTheLearnerCanGoBackToTheHomeScreen(string asked)
    {
        (Launch.Current.Standalone, Launch.Current.AskedResource) = (true, asked);
        Show(Text("说明"));
        GoBack();
        var labels = MsgWinManager.Instance!.Owner.GetAllBelow<Label>().ConvertAll(static label => label.Text);
        Assert.Equal(asked.Length == 0, labels.Contains("回到桌面"));
        if (asked.Length > 0) return;
        Answer("回到桌面");
        Seconds(0.6);
        Assert.Equal((false, 0), (App.QuitRequested, Open.Length));
    }

    /// <summary>An empty record would take the place of an earlier score.</summary>
    [Fact]
    public void LeavingWhatWasNeverBegunAsksNothing()
    {
        var entry = Authored("试做[iani]", """<Object name="Lesson"> <InterAniSrcBody /> <CommonMissionSrc defaultIsPracticeMode="false" defaultIsLockView="false" /> <Object name="A"> <CommonActiveLogicStatusStep gameObjectsDrivingStep=".." /> </Object> </Object>""");
        Show(entry);
        entry.IsScoreSource = true;
        Assert.Null(ClosingQuestion.Of(entry, isOnly: true));
        World.First<CommonMissionSrc>()!.StartMission();
        Assert.NotNull(ClosingQuestion.Of(entry, isOnly: true));
    }

    /// <summary>Whoever tries one thing again has a better score already, and what has no steps goes in without a look at its report.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void EnterHandsInOnlyAWholeRunOfWhatHasNoSteps(int operated)
    {
        const string thing = """<Object name="A"> <GeneralEventActor /> <GeneralTrackedActor targetActor="." stepName="a" /> </Object>""";
        var authored = Authored("显微镜[cuso]", $"""<Object name="Microscope"> <CustomObjSrc /> <GeneralSrcInfo nameOfSource="显微镜" /> {thing} {thing} </Object>""");
        var entry = Entry($"""<src id="7" name="显微镜" url="{authored.Url}"/>""");
        Show(entry);
        entry.IsScoreSource = true;
        foreach (var tracked in World.First<GeneralSrcInfo>()!.coreTrackedObjects.Take(operated)) ((GeneralTrackedActor)tracked).targetActor!.trackingAction!();
        GoBack();
        Assert.True(MsgWinManager.Instance!.isOpen);
        ScriptedInput.Strike(Key.Enter);
        Frames(2);
        Assert.Equal(operated == 1, MsgWinManager.Instance.isOpen);
    }

    private const string Steps = """<CommonMissionSrc defaultIsPracticeMode="false" defaultIsLockView="false" /> <Object name="A"> <CommonActiveLogicStatusStep gameObjectsDrivingStep=".." /> </Object>""";

    /// <summary>In a course that was handed on nobody takes the points; a test must not end without a word all the same.</summary>
    [Theory]
    [InlineData(false, false, Lost)]
    [InlineData(true, false, "")]
    [InlineData(true, true, "练习还没有结束，离开后要重新开始，确定离开吗？")]
    [InlineData(true, true, "练习已经完成，离开后这次的结果不再保留，确定离开吗？", true)]
    public void ATestThatNobodyTakesAsksAndPracticeOnlyOnAPageKey(bool practice, bool pageKey, string question, bool isOver = false)
    {
        var entry = Authored("试做[iani]", $"""<Object name="Lesson"> <InterAniSrcBody /> {Steps.Replace("\"..\"", "\"../Still\"")} <Object name="Still" active="false" /> </Object>""");
        Show(entry);
        World.First<CommonMissionSrc>()!.StartMission();
        entry.IsPractice = practice;
        if (isOver) World.First<CommonActiveLogicStatusStep>()!.DriveStep();
        Assert.Equal(isOver, World.First<CommonMissionSrc>()!.FinishedAll);
        if (pageKey) Hub.LeaveByPageKey();
        else Hub.RemoveCurFocusSrcCell();
        Seconds(0.6);
        Assert.Equal(question.Length > 0, Open.Length == 1 && MsgWinManager.Instance!.isOpen);
        if (question.Length == 0) return;
        Assert.EndsWith(question, MsgWinManager.Instance!.tipsText.Text);
        Answer("确定");
        Seconds(0.6);
        Assert.Empty(Open);
    }

    /// <summary>Some lessons keep no run, so nothing would be asked.</summary>
    [Fact]
    public void TheWayBackClosesFirstWhatTheLessonShowsInAWindow()
    {
        Show(Authored("试做[iani]", "<Object name=\"Lesson\"> <InterAniSrcBody /> </Object>"));
        var windows = MultiMediaWindowController.instance!;
        QVWindow[] shown = [windows.OpenTextWindow("a.txt"), windows.OpenAudioWindow("a.mp3")];
        for (var left = shown.Length; left >= 0; left--)
        {
            Assert.Equal((left, 1), (shown.Count(window => window.isOpen), Open.Length));
            Hub.backBtn.Submit();
            Seconds(0.8);
        }
        Assert.Empty(Open);
    }

    [Fact]
    public void AnotherSceneComesOnlyWhenTheLearnerHasGivenUpTheRunOfTheFirst()
    {
        var first = Authored("甲[cuss]", $"""<Scene> <Object name="CussRoot"> <CustomSceneSrc /> {Steps} </Object> </Scene>""", scene: true);
        var second = Authored("乙[cuss]", "<Scene> <Object name=\"CussRoot2\"> <CustomSceneSrc /> </Object> </Scene>", scene: true);
        Show(first);
        World.First<CommonMissionSrc>()!.StartMission();
        Hub.OpenSrcCell(second);
        Seconds(1);
        Assert.Equal(["甲[cuss]"], Open);
        MsgWinManager.Instance!.cancelBtn!.Submit();
        Seconds(0.6);
        Assert.True(World.First<CommonMissionSrc>() != null);
        Hub.OpenSrcCell(second);
        Answer("确定");
        Until(() => second.Loaded);
        Assert.Equal(["甲[cuss]", "乙[cuss]"], Open);
        Assert.False(second.LoadedFail);
    }

    /// <summary>Another scene has taken its place meanwhile.</summary>
    [Fact]
    public void ATestThatComesAnewIsNotTheOneThatWasHandedIn()
    {
        var first = Authored("甲[cuss]", $"""<Scene> <Object name="CussRoot"> <CustomSceneSrc /> {Steps} </Object> </Scene>""", scene: true);
        Show(first);
        first.haveSubmitOpDataToVLVRServer = true;
        first.haveSubmitOpDataToExtServerNames.Add("ilabx");
        Show(Authored("乙[cuss]", "<Scene> <Object name=\"CussRoot2\"> <CustomSceneSrc /> </Object> </Scene>", scene: true));
        GoBack();
        Until(() => World.First<CommonMissionSrc>() != null && first is { Loading: false });
        Seconds(0.6);
        World.First<CommonMissionSrc>()!.StartMission();
        Assert.Empty(first.haveSubmitOpDataToExtServerNames);
        GoBack();
        Assert.True(MsgWinManager.Instance!.isOpen);
    }

    private static QVSrcCell Run(string name) => Entry($"""<src id="{name}" name="{name}" url="{Text(name).Url}"/>""");

    private static void Answer(string label) => MsgWinManager.Instance!.Owner.GetAllBelow<Button>().Find(button => button.Label != null && button.Label.Text == label)!.Submit();
}
