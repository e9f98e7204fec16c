using System.Security.Cryptography;
using Engine.Tests;
using LocalServer;
using Player.Core;
using Player.CourseModel.Records;

namespace Player.Tests.CourseModel.Records;

public sealed class SmartEducationTests() : OutsideTest<SmartEducationPlatform, SmartEduAdapter>("smartedu", "国家智慧教育公共服务平台", new())
{
    private const string Known = "<srcInfoForExtDataServer id=\"smartedu\" resourceCode=\"XNFZ-0042\" accessKey=\"sample-key-42\" partnerId=\"P&amp;=1\" rsaKey=\"KEY\" />";

    private SmartEducationPlatform.Training Training => Platform.Trainings.Values.Last();

    private void Enter()
    {
        Choose();
        Open(Known.Replace("KEY", ""));
        SignInOutside();
        Assert.True(Adapter.haveLogined);
    }

    [Fact]
    public void RunStepsAndReportReachTheTraining()
    {
        Enter();
        var record = Record();
        Assert.Equal(("done", "done"), (Submit(record), Upload([1, 2, 3])));
        var (id, training) = Assert.Single(Platform.Trainings);
        Assert.Equal((id.ToString(), record.title, 12, "滴定 1_Report.pdf"), (record.originId, training.Result!["description"], training.Steps!.Count, training.Report!.Value.FileName));
    }

    /// <summary>With the access the training has ended, and the next one has no result yet.</summary>
    [Fact]
    public void WhoSignsInAgainForALostReportHandsInBoth()
    {
        Enter();
        Submit(Record());
        Platform.On("/reports").Times(1).Answer(200, """{"respCode":-3002}""");
        Upload([1]);
        SignInOutside();
        Assert.Equal(("done", "done"), (Submit(Record()), Upload([1])));
        Assert.Equal((2, false, false), (Platform.Trainings.Count, Training.Result is null, Training.Report is null));
    }

    [Fact]
    public void ARunOfAnotherResourceDoesNotCountForTheTraining()
    {
        Choose();
        var resource = Open(Known);
        SignInOutside();
        resource.Destroy();
        Assert.Equal("所选平台暂时不能接收数据。", Submit(Record()));
        Assert.Null(Training.Result);
    }

    [Fact]
    public void AnAccountIsAskedForUntilItIsRight()
    {
        Platform.People.Add(new() { Account = "a&b=c", Password = "&=+ 密", Name = "林" });
        Choose();
        Open(Known);
        SignInOutside("a&b=c", "wrong");
        Assert.Equal((true, false, "登录失败，请重新输入。用户名或密码不正确，请检查用户名和密码是否正确"), (Form.isOpen, Adapter.loginExtServerFailed, Tip));
        Platform.On("/start").Times(1).Answer(200, "busy");
        Type("a&b=c", "&=+ 密");
        Until(() => Adapter.loginExtServerFailed);
        Assert.StartsWith("没获取到SmartEdu授权信息。", Tip);
        SignInOutside("a&b=c", "&=+ 密");
        Assert.True(Adapter.haveLogined);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void WhoWasSentHereNeedsNoPassword(bool known)
    {
        using var key = RSA.Create();
        key.ImportFromPem(OpensslSamples.PublicKey);
        // The platform that has enciphered the sign may still refuse it.
        using var other = new SmartEducationPlatform();
        SystemSetting.Args = "ext=smartedu&nickName=x&sign=" + (known ? Platform : other).HandOver("student", key);
        Choose();
        Open(Known.Replace("KEY", OpensslSamples.PrivateKey));
        Until(() => Adapter.haveLogined || Form.isOpen);
        Assert.Equal((known, known ? "/start" : "/start /start"), (Adapter.haveLogined, Paths));
        if (!known) SignInOutside();
        Assert.Equal("done", Submit(Record()));
    }

    /// <summary>A whole class comes at once. He is let in when he hands in, and may never have had a password there.</summary>
    [Theory]
    [InlineData("""{"respCode":"-9004"}""", "服务不可用，过载保护，请求无法处理，请稍后重试")]
    [InlineData("""{"code":503,"msg":"系统繁忙"}""", "系统繁忙")]
    public void WhoWasSentHereNeedsNoPasswordWhereThePlatformHasTooMuchToDo(string reply, string reason)
    {
        using var key = RSA.Create();
        key.ImportFromPem(OpensslSamples.PublicKey);
        SystemSetting.Args = "ext=smartedu&sign=" + Platform.HandOver("student", key);
        Platform.On("/start").Times(2).Answer(200, reply);
        Choose();
        Open(Known.Replace("KEY", OpensslSamples.PrivateKey));
        Until(() => Adapter.loginExtServerFailed || Form.isOpen);
        Assert.Equal("没获取到SmartEdu授权信息。" + reason, Tip);
        Adapter.LoginExtDataServer();
        Until(() => Adapter.haveLogined || Form.isOpen);
        Assert.Equal("done", Submit(Record()));
    }

    [Theory]
    [InlineData("/result", "提交过于频繁")]
    [InlineData("/process", "提交过于频繁")]
    [InlineData("/result", null)]
    [InlineData("/process", null)]
    public void TheStepsAreSentInAnyCaseAndWhatIsRefusedIsCalledRefused(string path, string? message)
    {
        Enter();
        if (message is null) Platform.On(path).Times(1).Refuse();
        else Platform.On(path).Times(1).Answer(200, $$"""{"respCode":"9","respMsg":"{{message}}"}""");
        var reason = Submit(Record());
        Assert.Equal((message ?? reason, $"数据提交失败。{reason}。{GeneralSrcOpDataManager.KeptForPlatform}", false), (reason, Tip, Manager.LastSubmitAccepted));
        Assert.EndsWith("/result /process", Paths);
        Assert.Equal((path == "/result", path == "/process"), (Training.Result is null, Training.Steps is null));
        Assert.Equal("done", Submit(Record()));
    }

    [Fact]
    public void ARunThatComesLateGoesIntoThePresentTrainingAndEndsNoAccess()
    {
        Installation.Current.Start.MainSceneLoaded = true;
        Enter();
        Platform.On("/result").Times(1).Refuse();
        Submit(Record());
        foreach (var refused in new[] { true, false })
        {
            Adapter.ForgetAccess();
            if (refused) Platform.On("/result").Times(1).Answer(200, """{"respCode":-3002}""");
            SignInOutside();
            Until(() => MsgWinManager.Instance!.isOpen);
            Seconds(1);
            MsgWinManager.Instance!.btn1.Submit();
            Until(() => Tip.StartsWith("上次未交成的“滴定"));
            Assert.Equal((true, refused), (Adapter.haveLogined, Training.Result is null));
        }
        Assert.Equal((12, "0.08", "1"), (Training.Steps!.Count, $"{Training.Steps[0]!["percentage"]}", $"{Training.Steps[11]!["isEnd"]}"));
    }

    /// <summary>The power fails in a second attempt, when the first one has not arrived: both would go into one training, which keeps the last.</summary>
    [Fact]
    public void OfSeveralRunsThatComeLateTheBestCounts()
    {
        Installation.Current.Start.MainSceneLoaded = true;
        Enter();
        Platform.On("/result").Times(1).Refuse();
        Submit(Record());
        var cutShort = Record();
        (cutShort.score, cutShort.status) = (8, 2);
        (cutShort.startTime, cutShort.endTime) = (cutShort.endTime, cutShort.endTime + 1000);
        Assert.True(Manager.KeepForLater(cutShort, "42", "[VLVR]滴定"));
        Adapter.ForgetAccess();
        SignInOutside();
        Until(() => MsgWinManager.Instance!.isOpen);
        Assert.DoesNotContain("（8 分", MsgWinManager.Instance!.tipsText.Text);
        Seconds(1);
        MsgWinManager.Instance.btn1.Submit();
        Until(() => Tip.StartsWith("上次未交成的“滴定"));
        Seconds(1);
        Assert.Equal(("80", false), (Training.Result!["score"], MsgWinManager.Instance.isOpen));
        Assert.Empty(Engine.Files.Disk.Names(Path.Combine(Engine.Files.Folders.Persistent, "Unsent")));
    }

    [Fact]
    public void AServerThatFallsSilentHoldsNobodyUp()
    {
        Enter();
        Manager.patience = 0.2f;
        Platform.On("/result").Times(1).After(new TaskCompletionSource().Task);
        Manager.SubmitSrcOpData(Record(), () => Note("first"), Note);
        Manager.SubmitSrcOpData(Record(), () => Note("second"), _ => Note("second"));
        Assert.Equal("服务器没有响应", Answered());
        Manager.patience = 60;
        Assert.Equal("done", Submit(Record()));
    }

    [Theory]
    [InlineData("""{"respCode":-2001}""", "参数无效，请检查参数是否符合接口要求")]
    [InlineData("""{"code":"7"}""", "非法请求或系统错误")]
    [InlineData("""{"respCode":0,"code":-9001}""", "系统错误，按具体接口的错误指引进行重试")]
    public void AReportIsRefusedWithEitherCode(string reply, string reason)
    {
        Enter();
        Platform.On("/reports").Answer(200, reply);
        Assert.Equal((reason, "实验报告附件提交失败。" + reason), (Upload([1]), Tip));
    }
}
