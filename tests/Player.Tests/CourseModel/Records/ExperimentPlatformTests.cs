using Engine.Files;
using Engine.Hosting;
using Engine.Tests;
using LocalServer;
using Player.Core;
using Player.CourseModel.Records;

namespace Player.Tests.CourseModel.Records;

public sealed class ExperimentPlatformTests() : OutsideTest<ExperimentPlatform, IlabxAdapter>("ilabx", "国家虚拟仿真实验教学课程共享平台", new())
{
    private const string Known = "<srcInfoForExtDataServer id=\"ilabx\" appid=\"100400\" secret=\"kV3bq0mT8cYwZ1rLx7uDfN5hJ2gPs9aEoR6iWyCtXk4=\" />";

    private SrcOpData Run(int score = 80)
    {
        var record = Record(new SrcOpDataILabG1());
        record.score = score;
        return record;
    }

    private void Enter()
    {
        Choose();
        Open(Known);
        SignInOutside();
        Assert.True(Adapter.haveLogined);
    }

    [Fact]
    public void WhoComesWithATicketHandsInRecordAndReport()
    {
        SystemSetting.Args = "src=7&ticket=" + Platform.HandOver("student");
        Choose();
        Frames(3);
        Assert.Equal("", Paths); // nobody knows yet for which resource
        Open(Known);
        Until(() => Adapter.haveLogined);
        // The ticket is his alone: who signs in next in this program must not find it.
        Assert.Equal(("林知夏", "src=7"), (SystemSetting.userName, SystemSetting.Args));

        var record = Run();
        Assert.Equal("done", Submit(record));
        Assert.Equal("done", Upload([1, 2, 3]));
        var originId = $"100400_student_{DateTime.Now:yyMMdd}";
        Assert.Equal((originId, record.title), (record.originId, (string)Platform.Records[originId]["title"]!));
        Assert.Equal(("滴定 1_Report", "滴定 1_Report.pdf"), (Platform.Reports[originId].Title, Platform.Reports[originId].FileName));
        Manager.GetSrcResult();
        Until(() => Tip == "调用成功");
    }

    [Fact]
    public void ATicketIsAskedForAgainWhenItWasLostButNotWhenItWasRefused()
    {
        Manager.patience = 0.2f;
        SystemSetting.Args = "ticket=" + Platform.HandOver("student");
        Platform.On("/token").Times(1).After(new TaskCompletionSource().Task);
        Choose();
        Open(Known);
        Until(() => Adapter.loginExtServerFailed);
        Assert.Equal("没获取到ilabx授权信息。服务器没有响应", Tip);
        Manager.patience = 60;
        // Nor is it refused where the platform, or a gateway before it, has too much to do: a whole class comes at once, and hands in at once.
        foreach (var code in new[] { 503, 503, 500 })
        {
            Platform.On("/token").Times(1).Answer(200, $$"""{"code":{{code}},"msg":"系统繁忙"}""");
            Adapter.LoginExtDataServer();
            Until(() => Adapter.loginExtServerFailed || Form.isOpen);
            Assert.Equal((false, "未正确获得授权：系统繁忙"), (Form.isOpen, Tip));
        }
        Adapter.LoginExtDataServer();
        Until(() => Adapter.haveLogined || Form.isOpen);
        Assert.True(Adapter.haveLogined);

        SystemSetting.Args = "ticket=old";
        Choose();
        Adapter.ForgetAccess();
        Until(() => Adapter.loginExtServerFailed);
        Assert.Equal(("未正确获得授权：ticket无效或已使用", "/token /token /token /token /token /token"), (Adapter.LoginFailure, Paths));
        SignInOutside();
        Assert.True(Adapter.haveLogined);
    }

    [Fact]
    public void AnAccountIsTypedUntilItIsRightOrTheLearnerGivesUp()
    {
        Platform.People.Add(new() { Account = "a&b=c+1 号", Password = "&=+ 密", Name = "林" });
        Choose();
        Open(Known);
        SignInOutside("a&b=c+1 号", "wrong");
        Assert.Equal((true, "未正确获得授权：用户名或密码不正确"), (Adapter.loginExtServerFailed, Tip));

        Adapter.LoginExtDataServer();
        Form.cancelBtn!.Submit();
        MsgWinManager.Instance!.cancelBtn!.Submit();
        Assert.Equal((true, false), (Form.isOpen, Adapter.loginExtServerFailed));
        Form.cancelBtn.Submit();
        MsgWinManager.Instance.btn1.Submit();
        Assert.Equal((false, true), (Form.isOpen, Adapter.loginExtServerFailed));
        Frames(5);
        Assert.Equal("/user/validate", Paths);

        SignInOutside("a&b=c+1 号", "&=+ 密");
        Assert.True(Adapter.haveLogined);
        Assert.Equal("done", Submit(Run()));
        Assert.Equal("a&b=c+1 号", (string)Platform.Records.Values.Single()["username"]!);
    }

    [Theory]
    [InlineData(101, null, "实验成绩错误：不符合[0, 100]范围")]
    [InlineData(80, """{"code":"17"}""", "接口关闭")]
    [InlineData(80, """{"code":77,"msg":"维护中"}""", "维护中")]
    [InlineData(80, "<html>busy</html>", "服务器的答复无法识别")]
    public void ARefusedRecordIsCalledRefused(int score, string? reply, string reason)
    {
        Enter();
        if (reply is not null) Platform.On("/data_upload").Answer(200, reply);
        Assert.Equal((reason, $"数据提交失败。{reason}。{GeneralSrcOpDataManager.KeptForPlatform}", false), (Submit(Run(score)), Tip, Manager.LastSubmitAccepted));
        Platform.Mend();
        Assert.Equal("done", Submit(Run()));
    }

    /// <summary>It would be refused each time: its learner has to go on, and is not asked about it at every sign-in.</summary>
    [Fact]
    public void ARecordWithTooFewStepsDoesNotWaitForAnotherSignIn()
    {
        Enter();
        Platform.On("/data_upload").Answer(200, """{"code":14}""");
        Submit(Run());
        Assert.Equal("数据提交失败。实验步骤数量不正确（不少于十步）", Tip);
        Assert.Empty(Directory.GetFiles(Path.Combine(Folders.Persistent, "Unsent"), "*.json"));
    }

    [Fact]
    public void WhenOnlyTheReportWasLostOnlyTheReportIsSentAgain()
    {
        Enter();
        var record = Run();
        Assert.Equal("done", Submit(record));
        Platform.On("/attachment_upload").Times(1).Refuse();
        Assert.Equal("网络连接失败，请检查网络，或联系管理员。", Upload([1]));
        Assert.Equal(("done", "done"), (Submit(record), Upload([1])));
        Assert.Equal("非法操作：重复上传实验报告", Upload([1]));
        Assert.Single(Platform.Records);
    }

    [Fact]
    public void WhoSignsInToHandInABetterRunIsNotAskedAboutTheLostOne()
    {
        Installation.Current.Start.MainSceneLoaded = true;
        Enter();
        Platform.On("/data_upload").Times(1).Refuse();
        Submit(Run(40));
        Adapter.ForgetAccess();
        SignInOutside();
        Seconds(1.1);
        // What goes in today is the only run of today.
        Assert.EndsWith("今天不能再提交。", MsgWinManager.Instance!.tipsText.Text);
        MsgWinManager.Instance.Cancel();
        Adapter.ForgetAccess();
        SignInOutside();
        var better = Run(95);
        better.startTime++;
        better.endTime++;
        Assert.Equal("done", Submit(better));
        Seconds(0.5);
        Assert.Equal((false, "95"), (MsgWinManager.Instance.isOpen, $"{Platform.Records.Values.Single()["score"]}"));
    }

    [Fact]
    public void ASecondRunOfADayIsOfferedFromTheNextDayOn()
    {
        Installation.Current.Start.MainSceneLoaded = true;
        Enter();
        Assert.Equal("done", Submit(Run(60)));
        var better = Run(95);
        better.startTime++;
        better.endTime++;
        Assert.StartsWith("该平台每天只接收一次成绩", Submit(better));
        SignInAgain();
        Assert.Equal((false, false), (MsgWinManager.Instance!.isOpen, Manager.KeepsSomeForLearner));
        App.Frame(24 * 3600);
        SignInAgain();
        Assert.True(Manager.KeepsSomeForLearner);
        MsgWinManager.Instance.btn1.Submit();
        Until(() => Platform.Records.Count == 2);
        Assert.Equal("95", $"{Platform.Records[$"100400_student_{Engine.Base.Time.LocalNow:yyMMdd}"]["score"]}");

        void SignInAgain()
        {
            Adapter.ForgetAccess();
            SignInOutside();
            Seconds(1.1);
        }
    }

    /// <summary>The second attempt was cut short and went better so far; the platform takes none with so few steps.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void ARunThatIsNeverTakenTakesNoPlaceOfAnother(bool sendsIt)
    {
        Installation.Current.Start.MainSceneLoaded = true;
        Enter();
        Platform.On("/data_upload").Times(1).Refuse();
        Submit(Run(55));
        var cutShort = Run(60);
        (cutShort.status, cutShort.startTime, cutShort.steps) = (2, cutShort.startTime + 1, cutShort.steps[..7]);
        Assert.True(Manager.KeepForLater(cutShort, "42", "[VLVR]滴定"));
        Adapter.ForgetAccess();
        SignInOutside();
        foreach (var (score, answer) in new[] { (60, sendsIt ? MsgWinManager.Instance!.btn1 : MsgWinManager.Instance!.btn2), (55, MsgWinManager.Instance.btn1) })
        {
            Until(() => MsgWinManager.Instance.isOpen && MsgWinManager.Instance.tipsText.Text.Contains($"（{score} 分"));
            Seconds(1.1);
            answer.Submit();
        }
        Until(() => Platform.Records.Count == 1);
        Assert.Equal("55", $"{Platform.Records.Values.Single()["score"]}");
    }

    /// <summary>Whom the platform does not know, or who has handed in there, owes his run to the school, which has its own names for him and the resource.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void ARunThatIsKeptForTheSchoolIsFoundThere(bool isHandedIn)
    {
        Choose();
        Open(Known);
        if (isHandedIn)
        {
            Platform.People.Add(new() { Account = "2024001", Password = "p", Name = "林同学" });
            SignInOutside("2024001", "p");
            Assert.Equal("done", Submit(Run()));
        }
        var run = Run();
        run.report = $@"滴定\n账号：{SystemSetting.userAcount}\n姓名：{SystemSetting.userName}\n";
        Assert.True(Manager.KeepForLater(run, "42", "[VLVR]滴定"));
        Installation.Current.Start.MainSceneLoaded = true;
        Choose("VLVR");
        WebRequestUtility.token = "";
        Frames(2);
        SignIn();
        Until(() => MsgWinManager.Instance!.isOpen);
        Seconds(1.1);
        MsgWinManager.Instance!.btn1.Submit();
        Until(() => Server.Accounts.Find("student")!.Records.Count > 0);
        var taken = Server.Accounts.Find("student")!.Records[0];
        Assert.Equal(("42", "[VLVR]滴定"), ((string?)taken["appid"], (string?)taken["originId"]));
        Assert.Contains("账号：student", (string?)taken["report"]);
    }

    [Fact]
    public void AnAccessHoldsForOneResourceAndNotForEver()
    {
        Enter();
        Platform.EndAccesses();
        Assert.Equal("参数错误：非法access_token", Submit(Run()));
        Assert.Equal("所选平台暂时不能接收数据。", Submit(Run()));
        SignInOutside();
        Assert.Equal("done", Submit(Run()));

        Open(Known);
        Assert.True(Adapter.haveLogined);
        Open(Known.Replace("100400", "100401"));
        Assert.False(Adapter.haveLogined);
    }

    [Fact]
    public void EachServerKnowsTheLearnerByItsOwnAccount()
    {
        Platform.People.Add(new() { Account = "2024001", Password = "p", Name = "林同学" });
        Choose();
        Open(Known);
        SignInOutside("2024001", "p");
        Assert.Equal(("2024001", "student"), (SystemSetting.userAcount, SignedInUser.Current.Account.Account));
        Assert.Equal("done", Submit(Run()));
        Choose("vlvr");
        Assert.Equal("student", SystemSetting.userAcount);
        Assert.Equal("done", Submit(Record()));
        Choose();
        Assert.Equal(("林同学", true), (SystemSetting.userName, Adapter.haveLogined));
    }

    [Fact]
    public void AReportCanBeAFileOfTheLearner()
    {
        Enter();
        Assert.Equal("done", Submit(Run()));
        var file = Path.Combine(LearnerFolder, "我的 报告&1.pdf");
        Engine.Files.Disk.Write(file, [7, 8]);
        Engine.Files.FileDialog.Driver = new Engine.Files.ScriptedFileDialog(null, file);
        Manager.UploadReportFile();
        Manager.UploadReportFile();
        Until(() => Platform.Reports.Count > 0);
        Assert.Equal(("我的 报告&1", 2), (Platform.Reports.Values.Single().Title, Platform.Reports.Values.Single().Content.Length));
    }

    [Fact]
    public void AResourceThatThePlatformDoesNotKnowEndsTheSignIn()
    {
        Choose();
        Open("<srcInfoForExtDataServer id=\"ilabxtest\" appid=\"1\" secret=\"2\" />");
        Adapter.LoginExtDataServer();
        Assert.Equal((true, false), (Adapter.loginExtServerFailed, Form.isOpen));
    }
}
