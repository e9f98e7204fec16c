using Engine.Base;
using Engine.Files;
using Engine.Hosting;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tests;
using LocalServer;
using Player.Accounts;
using Player.Core;
using Player.CourseModel;
using Player.CourseModel.Records;
using Player.Missions;
using Player.TaskFlow;
using RARadiz;

namespace Player.Tests.Hub;

/// <summary>A run that is finished, handed in at the sample platform and saved.</summary>
public sealed class ReportTests : HubTest
{
    private const string Lesson = """
        <Object name="Lesson"> <InterAniSrcBody />
          <CommonMissionSrc nameOfMission="称量: 1/2?" defaultIsPracticeMode="false" defaultIsLockView="false" />
          <Object name="Weight" active="false" />
          <Object name="Pan" active="false" />
          <Object name="Steps">
            <CommonStepGroup groupName="准备" />
            <Object name="A"> <CommonActiveLogicStatusStep stepName="取出砝码" gameObjectsDrivingStep="../../Weight" /> </Object>
            <Object name="B"> <CommonActiveLogicStatusStep stepName="放好托盘" gameObjectsDrivingStep="../../Pan" /> </Object>
          </Object>
        </Object>
        """;

    private readonly SamplePlatform server = new(0, Path.Combine(AppContext.BaseDirectory, "server"));

    public ReportTests()
    {
        var settings = new SceneObject("Settings");
        settings.KeepAcrossScenes();
        settings.Add<SystemSetting>();
        settings.Add<GeneralSrcOpDataManager>();
        settings.Add<AccountManager>();
        settings.Add<CloudManager>();
        var requests = settings.Add<UserRequestManager>();
        Until(() => Installation.Current.Start.LocalSettingsRead);
        Installation.Current.RequestRoot = WebRequestUtility.hostUrl = server.Root;
        Installation.Current.CourseRoot = Installation.Current.StaticRoot = Folders.Persistent;
        settings.Send("InitializeDataServerAdapter", "vlvr");
        var signedIn = false;
        requests.SignIn("student", new AESUtility(AESUtility.GenerateAESKey("student")).AESEncrypt("sample"), 0, "7", "", _ => signedIn = true, _ => { });
        Until(() => signedIn);
    }

    public override void Dispose()
    {
        base.Dispose();
        server.Dispose();
    }

    private static CommonStepsViewer Window => World.First<CommonStepsViewer>()!;
    private static ReportActions Actions => Window.actions;
    private IReadOnlyList<System.Text.Json.Nodes.JsonNode> Taken => server.Accounts.Find("student")!.Records;

    /// <summary>A resource of the platform that counts, shown from the beginning.</summary>
    private static QVSrcCell Begin(bool practice = false, int moreSteps = 0)
    {
        const string last = "<Object name=\"B\">";
        var more = Enumerable.Range(1, moreSteps).Select(number => $"""<Object name="C{number}"> <CommonActiveLogicStatusStep stepName="第 {number} 步" gameObjectsDrivingStep="../../Pan" /> </Object>""");
        Authored("a[iani]", Lesson.Replace(last, string.Concat(more) + last));
        var entry = Entry("""<src id="7-a b" name="称量" url="[VLVR]/author/a[iani]"/>""");
        entry.SetExtDataServerInfo(new SmartEduDataServerInfo { id = "smartedu", resourceCode = "XNFZ-0042", accessKey = "sample-key-42", partnerId = "sample" });
        entry.SetExtDataServerInfo(new ILabxDataServerInfo { id = "ilabx", appid = "100400", secret = "kV3bq0mT8cYwZ1rLx7uDfN5hJ2gPs9aEoR6iWyCtXk4=" });
        Show(entry);
        Until(() => World.First<CommonStepsViewer>() != null);
        Seconds(0.5);
        Window.isPracticeToggle.IsOn = practice;
        Window.missionStartBtn.Submit();
        Seconds(0.5);
        return entry;
    }

    private static void Do(params string[] things)
    {
        foreach (var thing in things)
        {
            World.First<CommonMissionSrc>()!.Owner.Find(thing)!.Active = true;
            Seconds(1);
        }
    }

    [Fact]
    public void WhatWasDoneWhileNobodyTookTheReportStandsInItAfterwards()
    {
        Begin(moreSteps: 1);
        Window.OpenReportWindow();
        var gate = new TaskCompletionSource();
        server.On("/user/submitSrcOpData").Times(1).After(gate.Task).Refuse();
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

    [Fact]
    public void ARefusedRunCanBeHandedInAgainAndLeavingLeadsThere()
    {
        var entry = Begin();
        Do("Weight");
        GoBack();
        MsgWinManager.Instance!.btn1.Submit();
        Seconds(0.5);
        Assert.True(Window.isOpen && Window.mainViewsTran[2].Active);
        server.On("/user/submitSrcOpData").Times(1).Answer(200, """{"code":17}""");
        Actions.submitDataBtn.Submit();
        // Half of it is still to be done.
        Assert.StartsWith("还没有全部完成。", MsgWinManager.Instance.Owner.GetBelow<Label>()!.Text);
        MsgWinManager.Instance.btn1.Submit();
        Until(() => Actions.submitDataBtn.IsInteractable);
        Assert.Equal(("数据提交失败。接口关闭", false), (Tip, entry.haveSubmitOpDataToVLVRServer));
        // What is done after the refusal counts too.
        Do("Pan");
        Actions.submitDataBtn.Submit();
        Until(() => Actions.submitDataBtn.IsInteractable);
        Assert.True(entry.haveSubmitOpDataToVLVRServer);
        Assert.Equal("100", $"{Taken.Single()["score"]}");
        Assert.Contains("完成度：100%", (string)Taken.Single()["report"]!);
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
    public void ANationalPlatformGetsRecordStepsAndReportAndOursCanStillBeChosen()
    {
        using var smart = new SmartEducationPlatform();
        using var experiments = new ExperimentPlatform();
        Installation.Current.OutsideRoots = new() { ["smartedu"] = smart.Root, ["ilabx"] = experiments.Root };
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
            (form.inputFields[0]!.Text, form.inputFields[1]!.Text) = ("student", "sample");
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
        Assert.Equal("student", (string)Taken.Single()["username"]!);

        // What was chosen here holds for this lesson only.
        Installation.Current.Receiver.Choose(ExtServer.ilabx, "", entry.Visit);
        Assert.Equal(("ilabx", "ilabx"), Receivers);
        Hub.RemoveSrcCell(entry);
        Assert.Equal(("vlvr", "vlvr"), Receivers);
    }

    private static (string Server, string? Adapter) Receivers => (Installation.Current.Receiver.Id, GeneralSrcOpDataManager.Instance!.DataServerId);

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
    public void LeavingATaskFlowLeadsToItsReportToo()
    {
        Authored("power[gtf]", TaskFlow.ViewerTests.OneStep, scene: true);
        var entry = Entry("""<src id="9" name="上电" url="[VLVR]/author/power[gtf]"/>""");
        Show(entry);
        var viewer = World.First<TaskStepViewer>()!;
        viewer.myMissionStatusWin.StartOrContinue();
        viewer.MyTaskFlowSrc!.CurStep()!.ShowTips();
        viewer.MyTaskFlowSrc.CurStep()!.FinishSelf();
        GoBack();
        MsgWinManager.Instance!.btn1.Submit();
        Seconds(0.5);
        Assert.True(viewer.myReportWin.isOpen);
        viewer.myReportWin.actions.submitDataBtn.Submit();
        Until(() => entry.haveSubmitOpDataToVLVRServer);
        Assert.Equal(("75", 1, "9"), ($"{Taken[0]["score"]}", Taken[0]["steps"]!.AsArray().Count, (string)Taken[0]["appid"]!));
        GoBack();
        Assert.Empty(Open);
    }
}
