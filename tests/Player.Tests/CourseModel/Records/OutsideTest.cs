using System.Xml;
using Engine.Interface;
using Engine.Scenes;
using LocalServer;
using Player.Core;
using Player.CourseModel.Records;
using Player.Tests.Accounts;

namespace Player.Tests.CourseModel.Records;

/// <summary>A learner who is signed in to our platform and works on a resource that a national platform knows.</summary>
public abstract class OutsideTest<TPlatform, TAdapter> : AccountTest where TPlatform : OutsidePlatform where TAdapter : OutsideAdapter
{
    protected readonly GeneralSrcOpDataManager Manager = new SceneObject("Settings").Add<GeneralSrcOpDataManager>();
    protected readonly TPlatform Platform;
    private readonly string id;

    protected OutsideTest(string id, string name, TPlatform platform)
    {
        (Platform, this.id) = (platform, id);
        Platform.Recording = true;
        (Installation.Current.Receiver.Root, Installation.Current.Receiver.Name) = (Platform.Root, name);
        Installation.Current.RequestRoot = Server.Root;
        SignIn();
    }

    protected TAdapter Adapter => Manager.Owner.Get<TAdapter>()!;

    protected string Paths => string.Join(' ', Platform.Calls.Select(call => call.Path));

    protected void Choose(string? server = null) => Manager.Owner.Send("InitializeDataServerAdapter", server ?? id);

    /// <summary>A resource has opened that says this of itself.</summary>
    protected SceneObject Open(string info)
    {
        var document = new XmlDocument();
        document.LoadXml(info);
        var resource = new SceneObject("resource");
        Adapter.GetSrcInfoForExtDataServer(resource, [document.DocumentElement!]);
        return resource;
    }

    protected void SignInOutside(string account = "student", string password = "sample")
    {
        Adapter.LoginExtDataServer();
        Assert.False(Adapter.loginExtServerFailed);
        Type(account, password);
        Until(() => Adapter.haveLogined || Adapter.loginExtServerFailed || Form.isOpen);
    }

    protected static StringInputWinManager Form => StringInputWinManager.Instance!;

    protected static void Type(string account, string password)
    {
        Assert.True(Form.isOpen);
        Assert.Equal(FieldKind.Password, Form.inputFields[1]!.Kind);
        (Form.inputFields[0]!.Text, Form.inputFields[1]!.Text) = (account, password);
        Form.enterBtn.Submit();
    }

    protected SrcOpData Record(SrcOpData? record = null)
    {
        record ??= new();
        (record.title, record.status, record.score, record.startTime, record.endTime) = ("滴定 \"A=1&B?\" \\\n二", 1, 80, 1_700_000_000_000, 1_700_000_100_000);
        record.steps = [.. Enumerable.Range(0, 12).Select(i => new SrcOpStep { seq = i, title = "加 \"A=1&B?\" \\\n液" + i, OriScore = 6.5f, OriMaxScore = 8, startTime = 1_700_000_000_000, endTime = 1_700_000_001_000 })];
        record.stepsCount = 12;
        Manager.FillSystemInfoToSrcOpData(record, "42", "[VLVR]滴定");
        return record;
    }

    protected string Submit(SrcOpData record)
    {
        Manager.SubmitSrcOpData(record, () => Note("done"), Note);
        return Answered();
    }

    protected string Upload(byte[] report)
    {
        Manager.UploadReportBytes(report, "滴定 1_Report.pdf", "", "", () => Note("done"), Note);
        return Answered();
    }

    public override void Dispose()
    {
        // Whatever happened: what our platform gave is for our platform.
        Assert.DoesNotContain(Platform.Calls, call => call.Headers.Values.Append(call.Query).Any(value => value.Contains(WebRequestUtility.token)));
        base.Dispose();
        Platform.Dispose();
    }
}
