using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tests;
using LocalServer;
using Player.Controllers;
using Player.Core;
using Player.CourseModel;
using Player.CourseModel.Records;
using Player.Hub;
using Player.Missions;
using Player.Quizzes;
using Player.Tests.Quizzes;

namespace Player.Tests.Hub;

/// <summary>A run that goes to a national platform, which wants its report too.</summary>
public sealed class OutsideReportTests : ReportTest
{
    [Fact]
    public void ANationalPlatformGetsRecordStepsAndReportAndOursCanStillBeChosen()
    {
        using var smart = new SmartEducationPlatform();
        using var experiments = new ExperimentPlatform();
        Installation.Current.OutsideRoots = new() { ["smartedu"] = smart.Root, ["ilabx"] = experiments.Root };
        foreach (var platform in new OutsidePlatform[] { smart, experiments }) platform.People.Add(new() { Account = "2024001", Password = "p", Name = "林同学" });
        var entry = Begin(moreSteps: 10);
        Do("Weight", "Pan");
        var form = StringInputWinManager.Instance!;

        // Whoever gives up finds the page as it was.
        Actions.submitToSmartBtn.Submit();
        Until(() => form.isOpen);
        form.cancelBtn!.Submit();
        MsgWinManager.Instance!.btn1.Submit();
        Until(() => Actions.submitToSmartBtn.IsInteractable);
        Assert.Equal(("vlvr", "vlvr"), Receivers);

        foreach (var button in new[] { Actions.submitToSmartBtn, Actions.submitToILabxBtn })
        {
            button.Submit();
            Until(() => form.isOpen);
            (form.inputFields[0]!.Text, form.inputFields[1]!.Text) = ("2024001", "p");
            form.enterBtn.Submit();
            Until(() => button.IsInteractable);
            Assert.Equal("数据和报告均已提交", Tip);
            // The report names whom that platform knows.
            Assert.Equal((SystemSetting.userAcount, SystemSetting.userName), (Window.sheet.accountText!.Text, Window.sheet.userNameText!.Text));
        }
        var (training, report) = (smart.Trainings.Values.Last(), experiments.Reports.Values.Single());
        Assert.Equal((12, "7_a_b_Report.pdf", "7_a_b_Report.pdf"), (training.Steps!.Count, training.Report!.Value.FileName, report.FileName));
        Assert.True(report.Content.AsSpan().StartsWith("%PDF"u8));
        Assert.Equal("smartedu ilabx", string.Join(' ', entry.haveSubmitOpDataToExtServerNames));
        Actions.submitToSmartBtn.Submit();
        Assert.StartsWith("本次实验数据已经提交到国家智慧教育公共服务平台", Tip);

        Actions.submitDataBtn.Submit();
        Until(() => Actions.submitDataBtn.IsInteractable);
        Assert.True(entry.haveSubmitOpDataToVLVRServer);
        var own = Taken.Single();
        Assert.Equal("student", (string)own["username"]!);
        Assert.Contains("账号：student", (string)own["report"]!);

        // What was chosen here holds for this lesson only.
        Installation.Current.Receiver.Choose(ExtServer.ilabx, "", entry.Visit);
        Assert.Equal(("ilabx", "ilabx"), Receivers);
        Hub.RemoveSrcCell(entry);
        Assert.Equal(("vlvr", "vlvr"), Receivers);
    }

    private static (string Server, string? Adapter) Receivers => (Installation.Current.Receiver.Id, GeneralSrcOpDataManager.Instance!.DataServerId);

    /// <summary>Hands a run with one step left in at the experiment platform, up to the answer to its record.</summary>
    private static void HandInOutside(ExperimentPlatform platform, int clockIsSet = 0, bool does = true, string account = "student", string password = "sample")
    {
        Installation.Current.OutsideRoots = new() { ["ilabx"] = platform.Root };
        Begin(moreSteps: 10);
        SetClock(hours: clockIsSet);
        if (does) Do("Pan");
        Window.OpenReportWindow();
        Seconds(0.5);
        Actions.submitToILabxBtn.Submit();
        if (does) MsgWinManager.Instance!.btn1.Submit();
        var form = StringInputWinManager.Instance!;
        Until(() => form.isOpen);
        (form.inputFields[0]!.Text, form.inputFields[1]!.Text) = (account, password);
        form.enterBtn.Submit();
    }

    /// <summary>He may try again on the next day, when a result of its own would be taken.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(24)]
    public void WhereOnlyTheReportWasLostThePageStaysAsThePlatformHasIt(int hoursLater)
    {
        using var platform = new ExperimentPlatform { Recording = true };
        platform.On("/attachment_upload").Times(1).Refuse();
        HandInOutside(platform);
        Until(() => Actions.submitToILabxBtn.IsInteractable);
        var (score, points) = (Window.sheet.scoreText!.Text, platform.Records.Values.Single()["score"]!.ToString());
        SetClock(hoursLater);
        Do("Weight");
        Window.UpdateReportUI();
        Assert.Equal((score, points), (Window.sheet.scoreText.Text, $"{World.First<SrcOpDataContainer>()!.GetSrcOpData()!.score}"));
        Actions.submitToILabxBtn.Submit();
        Until(() => Actions.submitToILabxBtn.IsInteractable);
        Assert.Equal(("数据和报告均已提交", 1, 1), (Tip, platform.Reports.Count, platform.Calls.Count(call => call.Path == "/data_upload")));
    }

    /// <summary>It refuses the same once more, for ever.</summary>
    [Fact]
    public void WhereOnlyTheAnswerToTheReportWasLostThePlatformHasAll()
    {
        using var platform = new ExperimentPlatform();
        platform.On("/attachment_upload").Answer(200, """{"code":6,"msg":""}""");
        HandInOutside(platform);
        Until(() => Actions.submitToILabxBtn.IsInteractable);
        Assert.Equal("数据和报告均已提交", Tip);
        Assert.True(ClosingQuestion.IsHandedIn(Hub.CurActiveSrcCell!));
    }

    /// <summary>As at a wall, at the station and with a headset.</summary>
    [Fact]
    public void WhereNoReportCanBeMadeTheResultIsHandedInAndNotAskedForAgain()
    {
        using var platform = new ExperimentPlatform();
        CtrllerManager.instance!.interactiveType = InteractiveType.PicoVR;
        HandInOutside(platform);
        Until(() => Actions.submitToILabxBtn.IsInteractable);
        Assert.Equal(("成绩已提交，没有 PDF 报告", 1), (Tip, platform.Records.Count));
        Actions.submitToILabxBtn.Submit();
        Assert.StartsWith("本次实验数据已经提交到", Tip);
    }

    /// <summary>The school has not got it yet: after a power cut it is still owed there.</summary>
    [Fact]
    public void ARunThatOnlyANationalPlatformHasOutlivesAPowerCut()
    {
        using var platform = new ExperimentPlatform();
        HandInOutside(platform);
        Hub.CurActiveSrcCell!.IsScoreSource = true;
        Until(() => Actions.submitToILabxBtn.IsInteractable);
        Assert.Single(platform.Reports);
        Until(() => Kept("Open").Any(static run => run["receiver"].Text == "vlvr"));
        Actions.submitDataBtn.Submit();
        Until(() => Taken.Count == 1 && !Kept("Open").Any());
    }

    /// <summary>No platform takes a run that ended before it began.</summary>
    [Theory]
    [InlineData(-1)]
    [InlineData(1)]
    public void ARunInWhichTheClockWasSetIsTaken(int hours)
    {
        using var platform = new ExperimentPlatform();
        HandInOutside(platform, clockIsSet: hours);
        Until(() => Actions.submitToILabxBtn.IsInteractable);
        Assert.Equal("数据和报告均已提交", Tip);
        Assert.InRange((int)platform.Records.Values.Single()["timeUsed"]!, 1, 60);
    }

    /// <summary>At the school's sign-in nobody asks for a national platform: he can only be asked while he still has access there.</summary>
    [Fact]
    public void WhatANationalPlatformHasNotTakenIsAskedAboutWhenTheLessonIsClosed()
    {
        Installation.Current.Start.MainSceneLoaded = true;
        using var platform = new ExperimentPlatform();
        platform.On("/data_upload").Times(1).Refuse();
        // What has led him to the lesson stays open: the course with its map and its line, and a room.
        var course = new QVCourse("a.course");
        course.LoadCourseXML("<course name='课'> <content> <subject name='节' /> </content> </course>");
        Show(course);
        Show(new QVKnowledgeMap("a[kmap]"));
        Show(new QVCourseLine("a.courseline"));
        Show(Authored("room[cuss]", "<Scene> <Object name=\"Room\"> <CustomSceneSrc /> </Object> </Scene>", scene: true));
        Until(() => Hub.CurActiveSrcCell!.Loaded);
        HandInOutside(platform);
        Until(() => Actions.submitToILabxBtn.IsInteractable);
        Seconds(0.5);
        Assert.False(MsgWinManager.Instance!.isOpen);
        Assert.Empty(platform.Records);
        Hub.ActionOfRemovingCurFocusSrcCell();
        var box = MsgWinManager.Instance!;
        Until(() => box.isOpen && box.btn1.Interactable);
        Assert.Contains("现在提交到国家虚拟仿真实验教学课程共享平台吗", box.tipsText.Text);
        box.btn1.Submit();
        Until(() => platform.Records.Count == 1 && !Kept("").Any());
    }

    /// <summary>He has read that it is kept, and is asked about it at his next sign-in there.</summary>
    [Theory]
    [InlineData(15, "leaves")] // he has handed one in today, and need not be asked again before tomorrow
    [InlineData(17, "leaves")]
    [InlineData(17, "hands in at the school")]
    [InlineData(17, "is refused at the school, and leaves")]
    [InlineData(17, "has signed in elsewhere")]
    [InlineData(17, "leaves, and the school does not know him")]
    [InlineData(18, "leaves")] // his access has run out
    public void WhatIsDoneAfterANationalPlatformHasRefusedIsKeptForItToo(int code, string then)
    {
        using var platform = new ExperimentPlatform();
        platform.People.Add(new() { Account = "2024001", Password = "p", Name = "林同学" });
        platform.On("/data_upload").Answer(200, $"{{\"code\":{code}}}");
        if (then.EndsWith("does not know him", StringComparison.Ordinal)) SignedInUser.Current.SignOut();
        HandInOutside(platform, account: "2024001", password: "p");
        Hub.CurActiveSrcCell!.IsScoreSource = true;
        Until(() => Actions.submitToILabxBtn.IsInteractable);
        if (then.StartsWith("is refused", StringComparison.Ordinal))
        {
            Server.On("/user/submitSrcOpData").Refuse();
            Actions.submitDataBtn.Submit();
            MsgWinManager.Instance!.btn1.Submit();
            Until(() => Actions.submitDataBtn.IsInteractable);
        }
        Do("Weight");
        // Meanwhile it is copied for the school.
        Seconds(6);
        if (then == "hands in at the school")
        {
            Actions.submitDataBtn.Submit();
            Until(() => Hub.CurActiveSrcCell.haveSubmitOpDataToVLVRServer);
        }
        else if (then == "has signed in elsewhere") Hub.LeaveEndedSession(static () => { });
        else Hub.GoBack();
        var kept = Kept("").Single(static run => run["receiver"].Text == "ilabx");
        Assert.Equal((100, 12, code == 15), (kept["record"]["score"].Int, kept["record"]["steps"].Items.Count(), kept["refused"].Text.Length > 0));
        Assert.Contains("账号：2024001", kept["record"]["report"].Text);
    }

    /// <summary>The platform for experiments takes one run a day: whoever comes on the next day for the second one has done nothing yet.</summary>
    [Fact]
    public void WhoSignsInAtANationalPlatformBeforeHeBeginsIsAskedAboutWhatItHasNotTaken()
    {
        Installation.Current.Start.MainSceneLoaded = true;
        using var platform = new ExperimentPlatform { Recording = true };
        platform.On("/data_upload").Times(1).Refuse();
        HandInOutside(platform);
        Until(() => Actions.submitToILabxBtn.IsInteractable);
        Assert.EndsWith(GeneralSrcOpDataManager.KeptForPlatform, Tip);
        Hub.ActionOfRemovingCurFocusSrcCell();
        var box = MsgWinManager.Instance!;
        Until(() => box.isOpen && box.cancelBtn!.Interactable);
        box.cancelBtn!.Submit();
        Until(() => !box.isOpen);

        // Somebody else at this computer is not told that he has earlier results.
        platform.People.Add(new() { Account = "2024001", Password = "p", Name = "林同学" });
        HandInOutside(platform, does: false, account: "2024001", password: "p");
        Until(() => Actions.submitToILabxBtn.IsInteractable);
        Assert.StartsWith("已登录。还没有可以提交的操作", Tip);
        Hub.ActionOfRemovingCurFocusSrcCell();
        Seconds(0.5);
        Assert.False(box.isOpen);

        HandInOutside(platform, does: false);
        Until(() => Actions.submitToILabxBtn.IsInteractable);
        Assert.StartsWith("已登录。以前没有交成的成绩", Tip);
        Assert.Single(platform.Calls, static call => call.Path == "/data_upload");
        Hub.ActionOfRemovingCurFocusSrcCell();
        Until(() => box.isOpen && box.btn1.Interactable);
        box.btn1.Submit();
        Until(() => platform.Records.Count == 1 && !Kept("").Any());
    }

    /// <summary>He may have tried a national platform first: what ends unasked is owed to the school, in the school's own form.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void TheSchoolIsOwedARunThatANationalPlatformWasAskedToTake(bool accepts)
    {
        using var platform = new ExperimentPlatform();
        if (!accepts) platform.On("/data_upload").Refuse();
        HandInOutside(platform);
        Hub.CurActiveSrcCell!.IsScoreSource = true;
        Until(() => Actions.submitToILabxBtn.IsInteractable);
        Do("Weight");
        var score = accepts ? 92 : 100;
        Until(() => IsOwed("Open"));
        Hub.LeaveEndedSession(() => { });
        Assert.True(IsOwed(""));

        bool IsOwed(string folder) => Kept(folder).Any(run => run["receiver"].Text == "vlvr" && run["record"] is var record
            && record["score"].Int == score && record["steps"].Items.Count() == 12 && record["report"].Text.Contains("账号：student", StringComparison.Ordinal));
    }

    /// <summary>The runs that lie on the disk for a server; those that are not over yet are in "Open".</summary>
    private static IEnumerable<Json> Kept(string folder)
    {
        var place = Path.Combine(Folders.Persistent, "Unsent", folder);
        if (!Directory.Exists(place)) return [];
        var files = Directory.GetFiles(place, "*.json", folder.Length > 0 ? SearchOption.AllDirectories : SearchOption.TopDirectoryOnly);
        return files.Where(static file => !Path.GetFileName(file).StartsWith('.')).Select(static file => Json.Parse(Disk.ReadText(file)));
    }

    /// <summary>That a national platform has it does not answer the question about the school.</summary>
    [Fact]
    public void WhoWantsToHandInBeforeHeLeavesStaysUntilTheSchoolHasIt()
    {
        using var platform = new ExperimentPlatform();
        HandInOutside(platform);
        Hub.CurActiveSrcCell!.IsScoreSource = true;
        Until(() => Actions.submitToILabxBtn.IsInteractable);
        Assert.Single(platform.Reports);
        var hasLeft = false;
        Hub.AskAndLeave(() => hasLeft = true);
        MsgWinManager.Instance!.btn1.Submit();
        Seconds(1);
        Assert.False(hasLeft);
        Actions.submitDataBtn.Submit();
        Until(() => hasLeft);
        Assert.Single(Taken);
    }

    [Fact]
    public void WhoLeavesWhileHisRecordIsOnItsWayStillHasHisReportHandedIn()
    {
        using var platform = new ExperimentPlatform();
        var gate = new TaskCompletionSource();
        platform.On("/data_upload").Times(1).After(gate.Task);
        HandInOutside(platform);
        Until(() => GeneralSrcOpDataManager.Instance!.IsSubmittingSrcOpData);
        GoBack();
        MsgWinManager.Instance!.btn2.Submit();
        Seconds(0.6);
        Assert.Equal(("vlvr", "vlvr"), Receivers);
        gate.SetResult();
        Until(() => platform.Reports.Count == 1);
    }

    /// <summary>Its report could not be pictured any more, so nobody has the run: it goes on, and the school gets all of it.</summary>
    [Fact]
    public void WhoTurnsThePageWhileHeSignsInOutsideLosesNothingOfWhatHeDoesThen()
    {
        using var platform = new ExperimentPlatform();
        var gate = new TaskCompletionSource();
        platform.On("/user/validate").After(gate.Task);
        HandInOutside(platform);
        Window.ShowViewer(1);
        gate.SetResult();
        Until(() => Tip == "请打开学习报告再试");
        Do("Weight");
        Window.OpenReportWindow();
        Actions.submitDataBtn.Submit();
        Until(() => Taken.Count == 1);
        Assert.Equal((1, 100), ((int)Taken.Single()["status"]!, (int)Taken.Single()["score"]!));
    }

    /// <summary>He has opened something else by then, which nobody wanted to hand in.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void OnlyTheRunWhoseReportWasHandedInGoesOutAfterALongSignIn(bool lesson)
    {
        using var platform = new ExperimentPlatform();
        var gate = new TaskCompletionSource();
        platform.On("/user/validate").After(gate.Task);
        HandInOutside(platform);
        var button = Actions.submitToILabxBtn;
        if (lesson)
        {
            Authored("b[iani]", Lesson);
            Show(Entry("<src id='8' name='乙' url='[VLVR]/author/b[iani]'/>"));
            Hub.CurActiveSrcCell!.MyMainBody!.GetBelow<CommonMissionSrc>()!.StartMission();
        }
        else Show(Text("说明"));
        gate.SetResult();
        Until(() => button.IsInteractable || Tip == "登录未完成");
        Seconds(1);
        Assert.Equal(("登录未完成", 0, 0), (Tip, platform.Records.Count, Taken.Count));
    }

    /// <summary>His ticket lets him in once, and he may never have had a password there.</summary>
    [Fact]
    public void WhatATourOrARoomShowsBesideTheTestTakesNoAccessAway()
    {
        using var platform = new ExperimentPlatform();
        platform.Resources["100401"] = "other";
        Installation.Current.OutsideRoots = new() { ["ilabx"] = platform.Root };
        SystemSetting.Args = "ext=ilabx&ticket=" + platform.HandOver("student");
        SystemSetting.Instance.ParseDataServerInfo();
        Begin(moreSteps: 10);
        Until(() => GeneralSrcOpDataManager.Instance!.dataServerAdapter!.haveLogined);
        Do("Weight", "Pan");
        Authored("b[iani]", Lesson);
        var shown = Entry("<src name='乙' url='[VLVR]/author/b[iani]'/>");
        shown.SetExtDataServerInfo(new ILabxDataServerInfo { id = "ilabx", appid = "100401", secret = "other" });
        Show(shown);
        Until(() => shown.Loaded);
        Seconds(0.5);
        Hub.ActionOfRemovingCurFocusSrcCell();
        Seconds(0.5);
        Window.OpenReportWindow();
        Seconds(0.5);
        Actions.submitToILabxBtn.Submit();
        Until(() => platform.Reports.Count == 1 || StringInputWinManager.Instance!.isOpen);
        Assert.Equal((1, false), (platform.Reports.Count, StringInputWinManager.Instance!.isOpen));
    }

    /// <summary>The platform was slow at the start: he signs in later, and a power cut must not leave his run without its lesson's key.</summary>
    [Fact]
    public void NorDoesItTakeTheLessonsPlaceWhereHeHasNoAccessYet()
    {
        using var platform = new ExperimentPlatform();
        Installation.Current.OutsideRoots = new() { ["ilabx"] = platform.Root };
        SystemSetting.Args = "src=7&ext=ilabx";
        SystemSetting.Instance.ParseDataServerInfo();
        Begin(moreSteps: 10);
        Authored("b[iani]", Lesson);
        var shown = Entry("<src name='乙' url='[VLVR]/author/b[iani]'/>");
        shown.SetExtDataServerInfo(new ILabxDataServerInfo { id = "ilabx", appid = "100401", secret = "other" });
        Show(shown);
        Until(() => shown.Loaded);
        Assert.Equal("100400", ((OutsideAdapter)GeneralSrcOpDataManager.Instance!.dataServerAdapter!).ResourceKey);
        Hub.ActionOfRemovingCurFocusSrcCell();
        Seconds(0.5);
        Assert.Equal("100400", ((OutsideAdapter)GeneralSrcOpDataManager.Instance.dataServerAdapter).ResourceKey);
    }

    /// <summary>What he has chosen for the lesson holds for nothing else: the platform would take the quiz for its result.</summary>
    [Fact]
    public void AQuizGoesToTheSchoolThoughItsLessonWentToANationalPlatform()
    {
        Installation.Current.Receiver.Choose(ExtServer.smartedu, "", Begin().Visit);
        Disk.Write(Path.Combine(Folders.Persistent, "课后.qzx"), "<Quiz> <Page correctAnswer='A'> <question>一</question> <select>对</select> <select>错</select> </Page> </Quiz>");
        Show(Entry("<src id='8-score' name='课后' url='[VLVR]/课后.qzx'/>"));
        var quiz = QuizManager.Instance!;
        Until(() => quiz.Sheet.IsRead);
        quiz.examinationBtn.Submit();
        Frames(2);
        quiz.answerManager.Owner.Child(0).Get<Toggle>()!.Submit();
        GoBack();
        MsgWinManager.Instance!.btn1.Submit();
        Until(() => Taken.Count > 0);
        Assert.Equal("课后", (string)Taken.Single()["title"]!);
    }

    /// <summary>The platform knows the lesson alone, and would take the quiz for its result.</summary>
    [Fact]
    public void AQuizWithinTheLessonDoesNotTakeThePlaceOfItsResult()
    {
        using var platform = new SmartEducationPlatform();
        platform.People.Add(new() { Account = "2024001", Password = "p", Name = "林同学" });
        Installation.Current.OutsideRoots = new() { ["smartedu"] = platform.Root };
        SystemSetting.Args = "src=7&ext=smartedu";
        SystemSetting.Instance.ParseDataServerInfo();
        Begin();
        GeneralSrcOpDataManager.SignInToDataServer();
        var form = StringInputWinManager.Instance!;
        Until(() => form.isOpen);
        (form.inputFields[0]!.Text, form.inputFields[1]!.Text) = ("2024001", "p");
        form.enterBtn.Submit();
        Until(() => GeneralSrcOpDataManager.HasAccess);
        QuizListTests.Write(Path.Combine(Folders.Persistent, "author/课后.qzlib"), ("课后.qzx", "<Quiz> <Page correctAnswer='A'> <question>一</question> <select>对</select> <select>错</select> </Page> </Quiz>"));
        Show(Entry("<src id='8-score' name='课后' url='[VLVR]/author/课后.qzlib'/>"));
        var quiz = QuizManager.Instance!;
        Until(() => quiz.Sheet.IsRead);
        quiz.examinationBtn.Submit();
        Frames(2);
        quiz.answerManager.Owner.Child(1).Get<Toggle>()!.Submit();
        quiz.submitBtn.Submit();
        Frames(2);
        GoBack();
        Assert.Contains("不可提交", MsgWinManager.Instance!.tipsText.Text);
        MsgWinManager.Instance.btn1.Submit();
        Seconds(2);
        Assert.Equal(("称量", null), (string.Join(',', Open), platform.Trainings.Values.Single().Result));

        // Nor is there a button for it in the report of another lesson.
        Authored("b[iani]", Lesson.Replace("称量", "乙"));
        var other = Entry("<src id='9' name='乙' url='[VLVR]/author/b[iani]'/>");
        Show(other);
        Until(() => other.Loaded);
        Seconds(0.5);
        var window = other.MySrcUICell!.Owner.GetBelow<CommonStepsViewer>(inactiveToo: true)!;
        window.missionStartBtn.Submit();
        Seconds(0.5);
        other.MyMainBody!.Find("Weight")!.Active = true;
        Seconds(1);
        Assert.False(window.actions.submitToSmartBtn.Owner.Active);
        Assert.True(ClosingQuestion.Of(other, isOnly: true) is { Then: Leaving.Quit } alone && alone.Text.Contains("不可提交"));
        GoBack();
        Assert.Contains("不可提交", MsgWinManager.Instance.tipsText.Text);
        MsgWinManager.Instance.btn1.Submit();
        Seconds(1);
        GoBack();
        Assert.Contains("是否前去提交", MsgWinManager.Instance.tipsText.Text);
    }

    /// <summary>Its report has the buttons of the national platforms: nobody may hear that the run cannot be handed in.</summary>
    [Fact]
    public void WhereTheSchoolHasNoPlatformANationalOneStillTakesTheRun()
    {
        var entry = Begin();
        Do("Weight");
        (Launch.Current.Standalone, Installation.Current.Receiver.Root) = (true, "");
        Installation.Current.OutsideRoots = [];
        // The lesson knows a platform that this school does not use: nobody would take his password.
        Window.UpdateReportUI();
        Assert.Equal((Leaving.Close, false), (ClosingQuestion.Of(entry, isOnly: true)!.Then, Actions.submitToSmartBtn.Owner.Active));
        Installation.Current.OutsideRoots = new() { ["smartedu"] = "http://smart/" };
        Window.UpdateReportUI();
        Assert.True(Actions.submitToSmartBtn.Owner.Active);
        // Nor does the address of the one to which he hands in lead to another.
        Installation.Current.Receiver.Choose(ExtServer.smartedu, "国家平台", this);
        Assert.Equal((true, false), (Installation.Current.Receiver.Reaches(ExtServer.smartedu), Installation.Current.Receiver.Reaches(ExtServer.ilabx)));
        Installation.Current.Receiver.EndChoice(this);
        Assert.Equal((Leaving.Submit, "国家平台"), (ClosingQuestion.Of(entry, isOnly: true)!.Then, ClosingQuestion.ButtonToSubmit));
        // Who hands in there is not offered the other one, which would ask him for a password and send that to the first.
        Installation.Current.Receiver.Choose(ExtServer.smartedu, "", entry.Visit);
        Window.UpdateReportUI();
        Assert.Equal((true, false), (Actions.submitToSmartBtn.Owner.Active, Actions.submitToILabxBtn.Owner.Active));
        // Its twin has the same button.
        Installation.Current.OutsideRoots["ilabxtest"] = "http://twin/";
        Installation.Current.Receiver.Choose(ExtServer.ilabxtest, "", entry.Visit);
        Window.UpdateReportUI();
        Assert.True(Actions.submitToILabxBtn.Owner.Active);
        Installation.Current.Receiver.EndChoice(entry.Visit);
        // Nor is the other one there for whom the school's has taken it, or where only the name of one is left in the settings.
        Installation.Current.OutsideRoots["ilabx"] = "";
        foreach (var _ in (int[])[1, 2])
        {
            Window.UpdateReportUI();
            Assert.False(Actions.submitToILabxBtn.Owner.Active);
            Installation.Current.OutsideRoots.Remove("ilabx");
            Installation.Current.Receiver.Choose(ExtServer.smartedu, "", entry.Visit);
        }
        Installation.Current.Receiver.EndChoice(entry.Visit);
        entry.ExtDataServerInfosList!.Clear();
        Assert.Equal(Leaving.Close, ClosingQuestion.Of(entry, isOnly: true)!.Then);
        // Nor for whom the other one has sent.
        Installation.Current.OutsideRoots = [];
        (Installation.Current.Receiver.Server, Installation.Current.Receiver.Root) = (ExtServer.ilabxtest, "http://test/");
        Assert.Equal((true, false), (Installation.Current.Receiver.Reaches(ExtServer.ilabx), Installation.Current.Receiver.Reaches(ExtServer.smartedu)));
        // Nor for whom the school's static platform has sent, which would get the password.
        Installation.Current.OutsideRoots = new() { ["qvstatic"] = "http://static/" };
        (Installation.Current.Receiver.Server, Installation.Current.Receiver.Root) = (ExtServer.qvstatic, "http://static/");
        Assert.False(Installation.Current.Receiver.Reaches(ExtServer.smartedu));
    }

    [Fact]
    public void ThePageIsFreeAgainWhenNobodyAsksForAnAccountAnyMore()
    {
        Begin();
        Do("Weight", "Pan");
        Actions.submitToSmartBtn.Submit();
        Until(() => StringInputWinManager.Instance!.isOpen);
        // Another question takes the place of the one whether to give up.
        StringInputWinManager.Instance!.cancelBtn!.Submit();
        MsgWinManager.Instance!.ShowMsg("离开吗？", "是", () => { });
        MsgWinManager.Instance.Cancel();
        Until(() => Actions.submitToSmartBtn.IsInteractable);
    }

    [Fact]
    public void APlatformThatBecomesKnownLaterIsOfferedWithTheReport()
    {
        var entry = Begin();
        var known = entry.ExtDataServerInfosList!.ToArray();
        entry.ExtDataServerInfosList.Clear();
        Window.UpdateReportUI();
        Assert.False(Actions.submitToSmartBtn.Owner.Active);
        entry.ExtDataServerInfosList.AddRange(known);
        Window.OpenReportWindow();
        Assert.True(Actions.submitToSmartBtn.Owner.Active);
    }
}
