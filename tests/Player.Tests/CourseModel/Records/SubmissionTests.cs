using Engine.Scenes;
using Engine.Tests;
using LocalServer;
using Player.Core;
using Player.CourseModel.Records;
using Player.Tests.Accounts;

namespace Player.Tests.CourseModel.Records;

public class SubmissionTests : AccountTest
{
    private readonly GeneralSrcOpDataManager manager = new SceneObject("Settings").Add<GeneralSrcOpDataManager>();

    public SubmissionTests()
    {
        Installation.Current.RequestRoot = Server.Root;
        Choose("VLVR");
        SignIn();
    }

    private void Choose(string id) => manager.Owner.Send("InitializeDataServerAdapter", id);

    private SrcOpData Record(string user = "student", int score = 80)
    {
        var record = new SrcOpData { title = "滴定 \"A=1&B?\" \\\n二", score = score, report = @"一\n二" };
        manager.FillSystemInfoToSrcOpData(record, "42", @"[VLVR]化学\滴定");
        if (user != "student") record.username = user;
        return record;
    }

    private string Submit(SrcOpData record)
    {
        manager.SubmitSrcOpData(record, () => Note("done"), Note);
        return Answered();
    }

    [Fact]
    public void AnAcceptedRecordStandsAtThePlatformAndIsRemembered()
    {
        // Settings may name the server without its last "/".
        Installation.Current.RequestRoot = Server.Root.TrimEnd('/');
        var record = Record();
        Assert.Equal(("done", true, false), (Submit(record), manager.LastSubmitAccepted, manager.IsSubmittingSrcOpData));
        var taken = Assert.Single(Server.Accounts.Find("student")!.Records);
        Assert.Equal((record.title, "42", @"[VLVR]化学\滴定", "一\r\n二", "小组"),
            ((string)taken["title"]!, (string)taken["appid"]!, (string)taken["originId"]!, (string)taken["report"]!, (string)taken["group_name"]!));
        Assert.Same(record, GeneralSrcOpDataManager.dicFromSrcPathToSrcOpData["[VLVR]化学/滴定"]);
        Assert.Equal("一\r\n二", GeneralSrcOpDataManager.dicFromSrcPathToReport[@"[VLVR]化学\滴定"]);
    }

    [Theory]
    [InlineData("teacher", 80, null, "授权错误：username与access_token授权不一致")]
    [InlineData("student", 101, null, "实验成绩错误：不符合[0, 100]范围")]
    [InlineData("student", 80, """{"code":17}""", "接口关闭")]
    [InlineData("student", 80, """{"code":0,"errMsg":"停用"}""", "停用")]
    [InlineData("student", 80, "<html>busy</html>", "未知错误")]
    public void ARefusedRecordIsCalledRefused(string user, int score, string? reply, string reason)
    {
        Assert.Equal("done", Submit(Record()));
        if (reply is not null) Server.On("/user/submitSrcOpData").Answer(200, reply);
        var record = Record(user, score);
        Assert.Equal((reason, $"数据提交失败。{reason}。{GeneralSrcOpDataManager.KeptHere}", false), (Submit(record), Tip, manager.LastSubmitAccepted));
        Assert.NotSame(record, GeneralSrcOpDataManager.dicFromSrcPathToSrcOpData[record.originId]);
        Server.Mend();
        Assert.Equal("done", Submit(Record()));
    }

    [Fact]
    public void OneRecordIsOnItsWayAtATimeAndALostOneCanBeSentAgain()
    {
        var gate = new TaskCompletionSource();
        Server.On("/user/submitSrcOpData").After(gate.Task).Refuse();
        manager.SubmitSrcOpData(Record(), () => Note("first done"), _ => Note("first lost"));
        manager.SubmitSrcOpData(Record(), () => Note("second done"), _ => Note("second lost"));
        Frames(5);
        Assert.Equal((0, true), (Outcome.Count, manager.IsSubmittingSrcOpData));
        gate.SetResult();
        Assert.Equal("first lost", Answered());
        Frames(5);
        Assert.Equal((0, false), (Outcome.Count, manager.IsSubmittingSrcOpData));
        Server.Mend();
        Assert.Equal("done", Submit(Record()));
        Assert.Single(Server.Accounts.Find("student")!.Records);
    }

    [Theory]
    [InlineData("qvstatic")]
    [InlineData("SmartEdu")]
    [InlineData("ilabx")]
    public void WithoutAnAdapterNothingIsSentAndTheLearnerHearsOfIt(string id)
    {
        using var outside = new PlatformServer { Recording = true };
        Installation.Current.Receiver.Root = outside.Root;
        var calls = Server.Calls.Count;
        Choose(id);
        const string reason = "所选平台暂时不能接收数据。";
        Assert.Equal((reason, "数据提交失败。" + reason), (Submit(Record()), Tip));
        manager.UploadReportJson("报告", "滴定", () => Note("done"), Note);
        Assert.Equal((reason, "实验报告附件提交失败。" + reason), (Answered(), Tip));
        Frames(5);
        Assert.Equal((calls, 0), (Server.Calls.Count, outside.Calls.Count));
        Choose("vlvr");
        Assert.Equal("done", Submit(Record()));
    }

    [Theory]
    [InlineData("一\n二", "done", "报告上传成功")]
    [InlineData("", "参数无效，请检查参数是否符合接口要求", "实验报告附件提交失败。参数无效，请检查参数是否符合接口要求")]
    public void AReportIsAcceptedOrCalledRefused(string report, string outcome, string tip)
    {
        manager.UploadReportJson(report, "滴定", () => Note("done"), Note);
        Assert.Equal((outcome, tip), (Answered(), Tip));
        Assert.Equal(outcome == "done" ? [report] : [], Server.Accounts.Find("student")!.Reports.Select(taken => (string)taken["report"]!));
    }

    [Fact]
    public void WhoIsNotSignedInHandsNothingIn()
    {
        WebRequestUtility.token = "";
        Assert.Equal("请先登录", Submit(Record()));
    }
}
