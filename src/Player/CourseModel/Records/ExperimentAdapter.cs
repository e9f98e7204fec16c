using System.Globalization;
using System.Security.Cryptography;
using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Scenes;
using Player.Core;
using RARadiz;

namespace Player.CourseModel.Records;

/// <summary>
/// The national platform for virtual experiments. It sends learners here with a ticket, or they type their account. It takes
/// the record as JSON and the report as its attachment: both carry the same "originId".
/// </summary>
public abstract partial class ExperimentAdapter : OutsideAdapter, IDataServerSubmitOpData, IDataServerUploadReport, IDataServerGetSrcResult
{
    private const string GGetExtAccessToken = "token", PLogin = "user/validate", PSubmitSrcOpData = "data_upload", PUploadAttachment = "attachment_upload", GGetResult = "data_get";

    /// <summary>Why a run is not taken that could be tomorrow.</summary>
    internal const string HasOneToday = "该平台每天只接收一次成绩，今天已有一次，明天起可以提交";

    /// <summary>Why a run is never taken.</summary>
    internal const string TooFewSteps = "实验步骤数量不正确（不少于十步）";

    /// <summary>The reply to a request for access.</summary>
    public sealed class ILabxAccessInfo
    {
        public string access_token = "";

        /// <summary>The learner's account there, and his name.</summary>
        public string un = "", dis = "";
    }

    /// <summary>The keys of the resource that is open.</summary>
    public SrcCompForIlabxAdapter? srcCompForIlibx;

    public ILabxAccessInfo? accessInfo;

    private string extTicketTag = "";
    private bool isShownAgain;

    protected override string Id => "ilabx";
    protected override string AccountOf => "ilab-x";
    protected override string ShortName => Site.Length > 0 ? Site : Installation.Current.Receiver.Name;
    protected override string GivingUp => "取消后将不会再呈现该窗口，确定不再输入吗？";
    public override bool KnowsResource => srcCompForIlibx != null && srcCompForIlibx.appid.Length > 0 && srcCompForIlibx.secret.Length > 0;
    public override string ResourceKey => KnowsResource ? AppId : "";
    protected override bool WasSentHere => extTicketTag.Length > 0;

    private string AppId => srcCompForIlibx!.appid;
    private string Token => Uri.EscapeDataString(accessInfo!.access_token);

    public override void InitializeDataServerInfo(Action? startAction) => extTicketTag = TakeArgument("ticket") ?? extTicketTag;

    protected override string Conceal(string password) => GeneralUtility.ComputeSHA256ToUpper(password);

    protected override bool TakeKeys(SceneObject resource, XmlElement info)
    {
        var old = srcCompForIlibx != null ? (srcCompForIlibx.appid, srcCompForIlibx.secret) : default;
        srcCompForIlibx = resource.GetOrAdd<SrcCompForIlabxAdapter>();
        srcCompForIlibx.appid = Attribute(info, "appid", srcCompForIlibx.appid);
        srcCompForIlibx.secret = Attribute(info, "secret", srcCompForIlibx.secret);
        return old != (srcCompForIlibx.appid, srcCompForIlibx.secret);
    }

    public override (string AppId, string OriginId) Identify(SrcOpData record, string id, string oriUrl) =>
        KnowsResource ? (AppId, TodayOf(AppId, record)) : (id, oriUrl);

    /// <summary>A second "originId" of the same day is refused, however good the run.</summary>
    public override string? Hindrance(int code) => code == 15 ? HasOneToday : null;

    public override bool HasReport(int code) => code == 6;

    public override string OriginNow(SrcOpData record) => TodayOf(record.appid, record);

    private static string TodayOf(string appId, SrcOpData record) => $"{appId}_{record.username}_{Time.LocalNow.ToString("yyMMdd", CultureInfo.InvariantCulture)}";

    public override string WarningBefore => "该平台每天只接收一次成绩，提交后今天不能再提交。";

    // Access.

    /// <summary>The ticket goes out as it came, since it may be signed there; its digest is made of what it says.</summary>
    public string GetRequestUrl4AccessInfo()
    {
        var secret = srcCompForIlibx!.secret;
        if (extTicketTag.Length > 0) return $"{Root}{GGetExtAccessToken}?ticket={extTicketTag}&appid={AppId}&signature={Sign(Uri.UnescapeDataString(extTicketTag), AppId, secret)}";
        var (nonce, cnonce) = (GetRandomStr(16), GetRandomStr(16));
        return $"{Root}{PLogin}?username={Uri.EscapeDataString(userName)}&password={GeneralUtility.ComputeSHA256ToUpper(nonce + userPw + cnonce)}"
            + $"&nonce={nonce}&cnonce={cnonce}&appid={AppId}&signature={Sign(nonce, cnonce, AppId, secret)}";
    }

    public static string GetRandomStr(int length) => RandomNumberGenerator.GetString("0123456789ABCDEF", length);

    public override IEnumerator<IWait?> AskForAccess(Exchange exchange) =>
        HTTPUtility.RequestPostWithoutData(GetRequestUrl4AccessInfo(), exchange.Take, HTTPUtility.HandleType.kHttpTEXT, "", exchange.Fail);

    public override void ParseAccessInfo(Exchange exchange)
    {
        accessInfo = exchange.Reply.To<ILabxAccessInfo>();
        if (accessInfo is { access_token.Length: > 0, un.Length: > 0 })
        {
            Grant(new(accessInfo.un, accessInfo.dis, "iLab用户"));
            return;
        }
        accessInfo = null;
        // A ticket that was refused once is refused for ever; next time the account is asked for. Where a gateway says that the platform
        // has too much to do, that has not seen it, however often; any other error of a server may mean the ticket, which is shown once more.
        if (exchange.Code is not (429 or 502 or 503 or 504))
        {
            isShownAgain = !isShownAgain && exchange.Code >= 500;
            if (!isShownAgain) extTicketTag = "";
        }
        Fail("未正确获得授权" + (exchange.Message.Length > 0 ? "：" + exchange.Message : ""));
    }

    public override bool EndsAccess(int code) => code is 2 or 3 or 5 or 18;

    // Records and reports.

    public string GetRequestUrl4SubmitOpData(string opDataString) => $"{Root}{PSubmitSrcOpData}?access_token={Token}";

    public string GetRequestResult4SubmitOpData(int codeNum) => RecordMessages.GetValueOrDefault(codeNum, "未知错误");

    public override IEnumerator<IWait?> SendRecord(SrcOpData record, Exchange exchange) =>
        HTTPUtility.RequestPost(GetRequestUrl4SubmitOpData(""), Json.Write(record), exchange.Take, HTTPUtility.HandleType.kHttpTEXT, "", exchange.Fail);

    /// <param name="srcID">The "originId" of the record that the report belongs to.</param>
    /// <param name="title">Told by the file's name.</param>
    public string GetRequestUrl4UploadReport(string srcID, string fileName, string title, string remarks) =>
        $"{Root}{PUploadAttachment}?access_token={Token}&appid={AppId}&originId={Uri.EscapeDataString(srcID)}&filename={Uri.EscapeDataString(fileName)}"
        // Twice: the platform reads the title once more than the rest.
        + $"&title={Uri.EscapeDataString(Uri.EscapeDataString(Path.GetFileNameWithoutExtension(fileName)))}{(remarks.Length > 0 ? "&remarks=" + Uri.EscapeDataString(remarks) : "")}";

    public string GetRequestResult4UploadReport(int codeNum) => ReportMessages.GetValueOrDefault(codeNum, "非法请求或系统错误");

    public override Func<byte[], IEnumerator<IWait?>> SendReport(string originId, string fileName, Exchange exchange)
    {
        var address = GetRequestUrl4UploadReport(originId, fileName, "", "");
        return content => HTTPUtility.UploadBytesByUrlForm(address, content, fileName, exchange.Report, reply => exchange.Take(reply), exchange.Fail);
    }

    public override IEnumerator<IWait?> SendReportFile(string originId, string path, Exchange exchange) =>
        HTTPUtility.UploadFileByUrlForm(GetRequestUrl4UploadReport(originId, Path.GetFileName(path), "", ""), path, exchange.Report, reply => exchange.Take(reply), exchange.Fail);

    public string GetRequestUrl4GetSrcResult() =>
        $"{Root}{GGetResult}?access_token={Token}&appid={AppId}&signature={Sign(accessInfo!.access_token, AppId, srcCompForIlibx!.secret)}";

    public string GetRequestResult4GetSrcResult(int codeNum) => ResultMessages.GetValueOrDefault(codeNum, "非法请求或系统错误");

    private static string Sign(params string[] parts) => GeneralUtility.ComputeMd5ToUpper(string.Concat(parts));
}

/// <summary>The platform itself.</summary>
public sealed class IlabxAdapter : ExperimentAdapter
{
    public override string NoAccess => "没获取到ilabx授权信息。";

    /// <summary>The platform has let the learner in.</summary>
    public bool AccessStarted => accessInfo is not null;
}

/// <summary>The platform's twin for trying things out.</summary>
public sealed class IlabxtestAdapter : ExperimentAdapter
{
    public override string ServerId => "ilabxtest";
    public override string NoAccess => "没获取到ilabXTest授权信息。";
}
