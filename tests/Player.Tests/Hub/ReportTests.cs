using Engine.Files;
using Engine.Hosting;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tests;
using Player.Core;
using Player.CourseModel.Records;
using Player.Courses;
using Player.Missions;
using Player.Quizzes;
using Player.TaskFlow;
using Player.Tests.Quizzes;

namespace Player.Tests.Hub;

/// <summary>A run that is finished, handed in at the sample platform and saved.</summary>
public sealed class ReportTests : ReportTest
{
    [Fact]
    public void WhatWasDoneWhileNobodyTookTheReportStandsInItAfterwards()
    {
        Begin(moreSteps: 1);
        Window.OpenReportWindow();
        var gate = new TaskCompletionSource();
        Server.On("/user/submitSrcOpData").Times(1).After(gate.Task).Refuse();
        Actions.submitDataBtn.Submit();
        MsgWinManager.Instance!.btn1.Submit();
        string Report() => string.Join('\n', Window.sheet.Lines.Select(line => line.Text));
        var handedIn = Report();
        Do("Weight");
        Assert.Equal(handedIn, Report());
        gate.SetResult();
        Until(() => Actions.submitDataBtn.IsInteractable);
        Assert.NotEqual(handedIn, Report());
    }

    [Fact]
    public void AFinishedRunIsHandedInOnceAndTheNextOneAgain()
    {
        for (var run = 1; run <= 2; run++)
        {
            var entry = Begin();
            Do("Weight", "Pan");
            Assert.True(Window.isOpen && Actions.submitDataBtn.IsInteractable);
            Actions.submitDataBtn.Submit();
            Actions.submitDataBtn.Submit();
            Assert.False(Actions.submitDataBtn.IsInteractable);
            Until(() => Actions.submitDataBtn.IsInteractable);
            Assert.Equal(("已提交，服务器正在登记，请稍后在课程班查看", run, true), (Tip, Taken.Count, entry.haveSubmitOpDataToVLVRServer));
            Actions.submitDataBtn.Submit();
            Assert.Equal("本次实验数据已经提交到平台服务器，不必重复提交", Tip);
            GoBack();
            Seconds(0.5);
            Assert.Empty(Open);
        }
        var record = Taken[0];
        Assert.Equal(("student", "100", "7-a b", "[VLVR]/author/a[iani]", 2),
            ((string)record["username"]!, $"{record["score"]}", (string)record["appid"]!, (string)record["originId"]!, record["steps"]!.AsArray().Count));
    }

    /// <summary>Another platform, and his own report, would tell of another run than the server has.</summary>
    [Theory]
    [InlineData("wants to leave")]
    [InlineData("saves his report")]
    public void ARunThatIsOnItsWayStaysAsItWasHandedIn(string meanwhile)
    {
        var entry = Begin();
        Do("Weight");
        var gate = new TaskCompletionSource();
        Server.On("/user/submitSrcOpData").After(gate.Task);
        Hub.SubmitSrcOpData(null, null, null);
        FileDialog.Driver = new ScriptedFileDialog(Folders.Persistent);
        if (meanwhile == "saves his report") Hub.DownloadSrcReport(null, null, null);
        else
        {
            GoBack();
            MsgWinManager.Instance!.cancelBtn!.Submit();
        }
        Do("Pan");
        gate.SetResult();
        Until(() => entry.haveSubmitOpDataToVLVRServer);
        Assert.Equal(50, SrcOpDataContainer.Of(entry.Visit)!.GetSrcOpData()!.score);
    }

    /// <summary>A slow server may answer while he reads the question. He was told that nothing is handed in yet.</summary>
    [Fact]
    public void WhoWantsToHandInWhatHasArrivedMeanwhileIsThrough()
    {
        var entry = Begin();
        Do("Weight", "Pan");
        var gate = new TaskCompletionSource();
        Server.On("/user/submitSrcOpData").After(gate.Task);
        Actions.submitDataBtn.Submit();
        GoBack();
        gate.SetResult();
        Until(() => entry.haveSubmitOpDataToVLVRServer);
        MsgWinManager.Instance!.btn1.Submit();
        Seconds(0.6);
        Assert.Equal((0, 1), (Open.Length, Taken.Count));
    }

    /// <summary>He wanted to go on when he was asked.</summary>
    [Fact]
    public void WhoHandsInTheQuizOfACourseLineOnHisWayIsAtTheNextResource()
    {
        QuizListTests.Write(Path.Combine(Folders.Persistent, "author/a.qzlib"), ("a.qzx", "<Quiz> <Page correctAnswer='A'> <question>一</question> <select>对</select> <select>错</select> </Page> </Quiz>"));
        Disk.Write(Path.Combine(Folders.Persistent, "author/b.txt"), "正文");
        Disk.Write(Path.Combine(Folders.Persistent, "author/line.courseline"), "<courseLine name='课'><src id='8-score' name='a' url='[VLVR]/author/a.qzlib'/><src name='b' url='[VLVR]/author/b.txt'/></courseLine>");
        Show(Entry("<courseLine name='课' url='[VLVR]/author/line.courseline'/>"));
        var quiz = BeginQuiz();
        quiz.answerManager.Owner.Child(1).Get<Toggle>()!.Submit();
        quiz.submitBtn.Submit();
        Frames(2);
        Assert.StartsWith("退出时选", quiz.wayText.Text);
        var gate = new TaskCompletionSource();
        Server.On("/user/submitSrcOpData").After(gate.Task);
        ScriptedInput.Strike(Key.PageDown);
        Frames(2);
        MsgWinManager.Instance!.btn1.Submit();
        Assert.Equal("正在提交，请稍候", Tip);
        Frames(2);
        Assert.Equal("正在提交，请稍候", quiz.wayText.Text);
        gate.SetResult();
        // The platform has it before he hears that it does.
        Until(() => CourseLineSrcManager.instance!.CurSrcNum != 0);
        Seconds(1);
        Assert.Equal((1, 1), (Taken.Count, CourseLineSrcManager.instance!.CurSrcNum));
    }

    [Fact]
    public void ARefusedRunCanBeHandedInAgainAndLeavingLeadsThere()
    {
        var entry = Begin();
        Do("Weight");
        GoBack();
        MsgWinManager.Instance!.btn1.Submit();
        Seconds(0.5);
        Assert.True(Window.isOpen && Window.mainViewsTran[2].Active);
        // The report may have been open already: then nothing else tells that it still has to be handed in.
        Assert.Contains("提交报告", Tip);
        Server.On("/user/submitSrcOpData").Times(1).Answer(200, """{"code":17}""");
        Actions.submitDataBtn.Submit();
        // Half of it is still to be done.
        Assert.Matches("^还没有全部完成。.*覆盖之前的成绩", MsgWinManager.Instance.Owner.GetBelow<Label>()!.Text);
        MsgWinManager.Instance.btn1.Submit();
        Until(() => Actions.submitDataBtn.IsInteractable);
        Assert.Equal(("数据提交失败。接口关闭。" + GeneralSrcOpDataManager.KeptHere, false), (Tip, entry.haveSubmitOpDataToVLVRServer));
        // He is to sign in again, and must not fear that the result is lost on the way there.
        GoBack();
        Assert.EndsWith(GeneralSrcOpDataManager.AskedAgain, MsgWinManager.Instance.tipsText.Text);
        MsgWinManager.Instance.cancelBtn!.Submit();
        // What is done after the refusal counts too: whoever signs in again for it must not find half of it.
        Do("Pan");
        GoBack();
        Assert.EndsWith(GeneralSrcOpDataManager.AskedAgain, MsgWinManager.Instance.tipsText.Text);
        Assert.Contains("\"score\":100", Disk.ReadText(Directory.GetFiles(Path.Combine(Folders.Persistent, "Unsent"), "*.json").Single()).Replace(" ", ""));
        MsgWinManager.Instance.cancelBtn!.Submit();
        Actions.submitDataBtn.Submit();
        Until(() => Actions.submitDataBtn.IsInteractable);
        Assert.True(entry.haveSubmitOpDataToVLVRServer);
        Assert.Equal("100", $"{Taken.Single()["score"]}");
        Assert.Contains("完成度：100%", (string)Taken.Single()["report"]!);
    }

    /// <summary>National platforms never take one with too few steps.</summary>
    [Fact]
    public void WhoIsRefusedAndHasTheRestDoneForHimIsNotOfferedHalfOfIt()
    {
        Begin();
        Do("Weight");
        Window.OpenWindow(2);
        Server.On("/user/submitSrcOpData").Times(1).Answer(200, """{"code":17}""");
        Actions.submitDataBtn.Submit();
        MsgWinManager.Instance!.btn1.Submit();
        Until(() => Actions.submitDataBtn.IsInteractable);
        World.First<CommonMissionSrc>()!.stepsList[^1].AutoExecuteStep();
        Seconds(3);
        GoBack();
        Assert.EndsWith(GeneralSrcOpDataManager.AskedAgain, MsgWinManager.Instance.tipsText.Text);
        Assert.Contains("完成度：100%", Kept());
        // Nor when he takes that step back, and leaves.
        MsgWinManager.Instance.cancelBtn!.Submit();
        World.First<CommonMissionSrc>()!.Owner.Find("Pan")!.Active = false;
        World.First<CommonMissionSrc>()!.stepsList[^1].Undo();
        Seconds(1);
        Assert.False(World.First<CommonMissionSrc>()!.FinishedAll);
        GoBack();
        Assert.Contains("完成度：100%", Kept());
        // Nor when he hands that in, and is refused once more.
        MsgWinManager.Instance.cancelBtn!.Submit();
        Server.On("/user/submitSrcOpData").Times(1).Answer(200, """{"code":17}""");
        Actions.submitDataBtn.Submit();
        MsgWinManager.Instance.btn1.Submit();
        Until(() => Actions.submitDataBtn.IsInteractable);
        Assert.Contains("完成度：100%", Kept());
        Hub.LeaveEndedSession(static () => { });
        Assert.Contains("完成度：100%", Kept());

        static string Kept() => Disk.ReadText(Directory.GetFiles(Path.Combine(Folders.Persistent, "Unsent"), "*.json").Single());
    }

    /// <summary>A scene may go over to practice in the middle.</summary>
    [Fact]
    public void WhatIsPractisedAfterARefusalDoesNotComeIntoTheTest()
    {
        Authored("power[gtf]", TaskFlow.ViewerTests.OneStep, scene: true);
        Show(Entry("""<src id="9" name="上电" url="[VLVR]/author/power[gtf]"/>"""));
        var viewer = World.First<TaskStepViewer>()!;
        viewer.myMissionStatusWin.examToggle.IsOn = true;
        viewer.myMissionStatusWin.StartOrContinue();
        Frames(2);
        viewer.OpenReport();
        Server.On("/user/submitSrcOpData").Times(1).Answer(200, """{"code":17}""");
        viewer.myReportWin.actions.submitDataBtn.Submit();
        MsgWinManager.Instance!.btn1.Submit();
        Until(() => viewer.myReportWin.actions.submitDataBtn.IsInteractable);
        viewer.MyTaskFlowSrc!.SetCurModeOfMission(ModeOfMission.Practise);
        viewer.MyTaskFlowSrc.CurStep()!.FinishSelf();
        Frames(2);
        Hub.LeaveEndedSession(static () => { });
        Assert.Contains("\"score\":0,", Disk.ReadText(Directory.GetFiles(Path.Combine(Folders.Persistent, "Unsent"), "*.json").Single()).Replace(" ", ""));
    }

    /// <summary>He had handed it in before, and then changed his mind.</summary>
    [Theory]
    [InlineData("refused again")]
    [InlineData("session over")]
    public void OfARefusedQuizThoseAnswersCountWithWhichItWasFinished(string end)
    {
        Disk.Write(Path.Combine(Folders.Persistent, "一.qzx"), "<Quiz> <Page correctAnswer='A'> <question>问</question> <select>对</select> <select>错</select> </Page> </Quiz>");
        Show(Entry("<src id='1-score' name='一' url='[VLVR]/一.qzx'/>"));
        var quiz = BeginQuiz();
        Assert.Equal((100, 2), KeptAfter(option: 0));
        Assert.Equal((0, 1), KeptAfter(option: 1, quiz.submitBtn.Submit));

        (int Score, int Status) KeptAfter(int option, Action? finish = null)
        {
            quiz.answerManager.Owner.Child(option).Get<Toggle>()!.Submit();
            finish?.Invoke();
            if (finish is not null && end == "session over") Hub.LeaveEndedSession(static () => { });
            else
            {
                Server.On("/user/submitSrcOpData").Times(1).Answer(200, """{"code":17}""");
                Hub.SubmitSrcOpData(null, null, null);
                Until(() => !GeneralSrcOpDataManager.Instance!.IsSubmittingSrcOpData);
            }
            var record = Json.Parse(Disk.ReadText(Directory.GetFiles(Path.Combine(Folders.Persistent, "Unsent"), "*.json").Single()))["record"];
            return (record["score"].Int, record["status"].Int);
        }
    }

    /// <summary>Waits for the quiz that was opened, and takes it as an examination.</summary>
    private static QuizManager BeginQuiz()
    {
        Until(() => QuizManager.Instance is var opened && opened != null && opened.Sheet.IsRead);
        var quiz = QuizManager.Instance!;
        quiz.examinationBtn.Submit();
        Frames(2);
        return quiz;
    }

    /// <summary>They were not in it, and the page told him that he has handed in.</summary>
    [Fact]
    public void NothingIsAnsweredWhileAQuizIsOnItsWay()
    {
        Disk.Write(Path.Combine(Folders.Persistent, "一.qzx"), "<Quiz> <Page correctAnswer='A'> <question>问</question> <select>对</select> <select>错</select> </Page> </Quiz>");
        Show(Entry("<src id='1-score' name='一' url='[VLVR]/一.qzx'/>"));
        var quiz = BeginQuiz();
        foreach (var refused in new[] { true, false })
        {
            var gate = new TaskCompletionSource();
            var answer = Server.On("/user/submitSrcOpData").Times(1).After(gate.Task);
            if (refused) answer.Refuse();
            Hub.SubmitSrcOpData(null, null, null);
            Pick(0);
            quiz.submitBtn.Submit();
            Assert.Equal(("正在提交，请稍候", refused ? "" : "A", false), (Tip, quiz.QuizList[0].Selection, quiz.HaveSubmitted));
            gate.SetResult();
            Until(() => !GeneralSrcOpDataManager.Instance!.IsSubmittingSrcOpData);
            // What a server has does not change any more either.
            Pick(refused ? 0 : 1);
            Assert.Equal("A", quiz.QuizList[0].Selection);
        }

        void Pick(int option) => quiz.answerManager.Owner.Child(option).Get<Toggle>()!.Submit();
    }

    /// <summary>He closed the program, since he had read that his result is kept, and it was gone.</summary>
    [Fact]
    public void OnAFullDiskNobodyIsToldThatHisResultIsKept()
    {
        Begin();
        Do("Weight", "Pan");
        var folder = Path.Combine(Folders.Persistent, "Unsent");
        if (Directory.Exists(folder)) Directory.Delete(folder, recursive: true);
        // A file in the folder's place stands for a full disk.
        Disk.Write(folder, "");
        Server.On("/user/submitSrcOpData").Times(1).Answer(200, """{"code":17}""");
        Actions.submitDataBtn.Submit();
        Until(() => Actions.submitDataBtn.IsInteractable);
        Assert.EndsWith(GeneralSrcOpDataManager.NotKept, Tip);
        GoBack();
        Assert.DoesNotContain(GeneralSrcOpDataManager.AskedAgain, MsgWinManager.Instance!.tipsText.Text);
        MsgWinManager.Instance.cancelBtn!.Submit();
        // He has made room.
        File.Delete(folder);
        GoBack();
        Assert.EndsWith(GeneralSrcOpDataManager.AskedAgain, MsgWinManager.Instance.tipsText.Text);
    }

    [Fact]
    public void PracticeIsNeitherHandedInNorSavedAndClosesWithoutAQuestion()
    {
        var entry = Begin(practice: true);
        Do("Weight", "Pan");
        Actions.submitDataBtn.Submit();
        Assert.Equal("当前为练习模式，没有数据可供提交。", Tip);
        Actions.downloadReportBtn.Submit();
        Assert.Equal("当前为练习模式，没有报告可供下载。", Tip);
        GoBack();
        Assert.True(entry.Visit.IsOver);
        Assert.Empty(Taken);
    }

    [Fact]
    public void TheWholeReportIsSavedAndNoRowIsCut()
    {
        var opened = new List<string>();
        Launcher.Opener = opened.Add;
        FileDialog.Driver = new ScriptedFileDialog(null, Folders.Persistent);
        Begin(moreSteps: 60);
        Window.OpenWindow(2);
        Frames(2);
        // Thinking better of it leaves the page as it was.
        Actions.downloadReportBtn.Submit();
        Frames(2);
        Assert.True(Actions.downloadReportBtn.IsInteractable);
        Actions.downloadReportBtn.Submit();
        Until(() => Actions.downloadReportBtn.IsInteractable);
        var file = Assert.Single(Directory.GetFiles(Folders.Persistent, "称量_实验报告_*.pdf"));
        Assert.Equal([file], opened);
        // What is done after saving still counts.
        Do("Weight");
        Assert.Equal(2, World.First<SrcOpDataContainer>()!.GetSrcOpData()!.score);

        using var report = GeneralCapturer.CaptureContent(Window.scrollRect)!;
        var pages = PDFUtility.PageEnds((int)report.Drawing.Size.X, (int)report.Drawing.Size.Y, report.RowEnds.Select(end => (int)end));
        Assert.Equal(pages.Count, PdfSharp.Pdf.IO.PdfReader.Open(file, PdfSharp.Pdf.IO.PdfDocumentOpenMode.Import).PageCount);
        var rows = Window.sheet.Lines.Select(line => line.Owner.Parent!.Get<Rect>()!).ToList();
        var top = Window.scrollRect.content!.WorldCorners.UpperLeft.Y;
        // A heading goes with what follows it.
        var heading = Window.sheet.reportContentTran!.Children.ToArray().Single(line => line.Name == "StepsLabel").Get<Rect>()!;
        Assert.DoesNotContain(report.RowEnds, end => Math.Abs(end - (top - heading.WorldCorners.LowerLeft.Y)) < 1);
        foreach (var end in pages.SkipLast(1))
            Assert.DoesNotContain(rows, row => top - row.WorldCorners.UpperLeft.Y < end - 1 && top - row.WorldCorners.LowerLeft.Y > end + 1);
    }

    [Fact]
    public void AnImportedLessonsReportIsSavedAndTheGreyButtonSaysWhyNobodyTakesIt()
    {
        Authored("a[iani]", Lesson);
        Show(Entry($"""<src id="7-a" name="称量" url="{Folders.Persistent}/author/a[iani]"/>"""));
        Until(() => World.First<CommonStepsViewer>() != null);
        Assert.Equal((true, false, "不是平台课程中的计分资源，不能提交"),
            (Actions.downloadReportBtn.Interactable, Actions.submitDataBtn.Interactable, Actions.submitDataBtn.Owner.Get<Tooltip>()!.Text));
    }

    /// <summary>The teacher has sent a link, and the national platforms know the lesson, too: at the end of the hour it is too late to sign in.</summary>
    [Theory]
    [InlineData(ExtServer.none, true)]
    [InlineData(ExtServer.ilabx, false)]
    public void AGuestReadsBeforeHisTestThatHisSchoolDoesNotTakeIt(ExtServer receiver, bool isTold)
    {
        (SignedInUser.Current.Account, Installation.Current.Receiver.Server) = (new(), receiver);
        Installation.Current.OutsideRoots = new() { ["ilabx"] = "http://national/" };
        Begin();
        Assert.Equal((true, isTold), (Actions.submitToILabxBtn.Owner.Active, Tip == "登录后可以提交"));
    }

    /// <summary>Nobody has an account there, and whoever read that he can hand in once he has signed in left his test for that.</summary>
    [Fact]
    public void WhereTheSchoolHasNoPlatformTheGreyButtonSendsNobodyToTheSignIn()
    {
        (Launch.Current.Standalone, SignedInUser.Current.Account) = (true, new());
        Begin();
        Assert.Equal("没有连接平台服务器，不能提交", Actions.submitDataBtn.Owner.Get<Tooltip>()!.Text);
    }

    [Fact]
    public void WhereNoPictureCanBeMadeTheReportIsATextThatPeopleCanRead()
    {
        FileDialog.Driver = new ScriptedFileDialog(Folders.Persistent);
        Begin();
        Do("Weight");
        var ended = "";
        Hub.DownloadSrcReport(null, () => ended = "done", reason => ended = reason);
        Frames(2);
        Assert.Equal("done", ended);
        var file = Assert.Single(Directory.GetFiles(Folders.Persistent, "称量_ 1_2__实验报告_*.txt"));
        var lines = File.ReadAllLines(file);
        Assert.Equal(("称量: 1/2?·学习报告", "完成度：50%"), (lines[0], lines[^4]));
        Assert.Contains("【1.2】放好托盘——未完成", lines);
        // Who is being examined reads the right values at the end; the server always does.
        Assert.DoesNotContain(lines, line => line.Contains("参考"));
        Do("Pan");
        Actions.submitDataBtn.Submit();
        Until(() => Taken.Count > 0);
        Assert.Equal("100", $"{Taken[0]["score"]}");
        Assert.Contains("参考：25", (string)Taken[0]["report"]!);
    }

    [Theory]
    [InlineData(1000, 3000, "", "1500 3000")]
    [InlineData(1000, 3001, "", "1500 3000 3001")]
    [InlineData(333, 600, "", "500 600")]
    [InlineData(1000, 800, "300 780", "800")]
    [InlineData(1000, 3100, "2900 200 1400 1600", "1400 2900")]
    [InlineData(1000, 4000, "100 3900", "100 1600 3100 4000")]
    public void PagesEndBetweenRowsWhereverOneFits(int width, int height, string rows, string pages) =>
        Assert.Equal(pages, string.Join(' ', PDFUtility.PageEnds(width, height, rows.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(int.Parse))));

    [Fact]
    public void LeavingATaskFlowLeadsToItsReportWhereTheQuestionSaysWhatDoesNotCountYet()
    {
        const string step = "<Object name=\"S\">";
        Authored("power[gtf]", TaskFlow.ViewerTests.OneStep.Replace(step, "<Object name=\"First\"> <QVOperableTriggerStep stepName=\"验电\" /> </Object> " + step), scene: true);
        var entry = Entry("""<src id="9" name="上电" url="[VLVR]/author/power[gtf]"/>""");
        Show(entry);
        var viewer = World.First<TaskStepViewer>()!;
        viewer.myMissionStatusWin.examToggle.IsOn = true;
        viewer.myMissionStatusWin.StartOrContinue();
        Frames(2);
        viewer.MyTaskFlowSrc!.CurStep()!.ShowTips();
        viewer.MyTaskFlowSrc.CurStep()!.FinishSelf();
        viewer.OpenReport();
        viewer.myReportWin.actions.submitDataBtn.Submit();
        Assert.EndsWith("当前子任务完成后才计分。", MsgWinManager.Instance!.tipsText.Text);
        MsgWinManager.Instance.Cancel();
        viewer.MyTaskFlowSrc.CurStep()!.FinishSelf();
        GoBack();
        MsgWinManager.Instance.btn1.Submit();
        Seconds(0.5);
        Assert.True(viewer.myReportWin.isOpen);
        viewer.myReportWin.actions.submitDataBtn.Submit();
        Until(() => entry.haveSubmitOpDataToVLVRServer);
        Assert.Equal(("88", 2, "9"), ($"{Taken[0]["score"]}", Taken[0]["steps"]!.AsArray().Count, (string)Taken[0]["appid"]!));
        GoBack();
        Assert.Empty(Open);
    }
}
