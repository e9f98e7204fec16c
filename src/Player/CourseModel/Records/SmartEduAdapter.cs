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
/// The national smart-education platform. It sends learners here with an enciphered sign, or they type their account. Each
/// start of a resource is a training there, to which the run, its steps and its report belong. All goes as fields of forms.
/// </summary>
public sealed partial class SmartEduAdapter : OutsideAdapter, IDataServerSubmitOpData, IDataServerUploadReport, IDataServerGetSrcResult
{
    private const string GGetExtAccessToken = "start", PSubmitOpStep = "process", PSubmitSrcOpData = "result", PUploadAttachment = "reports";

    /// <summary>The reply to a start.</summary>
    public sealed class SmartEduAccessData
    {
        public string accessToken = "", userId = "", name = "";
        public long trainingId;
    }

    /// <summary>The keys of the resource that is open.</summary>
    public SrcCompForSmartEduAdapter? srcCompForSmartEdu;

    public SmartEduAccessData? accessInfo;

    private long timeStamp;

    /// <summary>What the platform said of a learner whom it sent here: enciphered, and as the resource's key opens it.</summary>
    private string signFromUrl = "", nickName = "", tokenFromSign = "";

    private int refusals;

    protected override string Id => "smartedu";
    protected override string AccountOf => "SmartEdu";
    protected override string GivingUp => "确定不再输入吗？";
    public override string NoAccess => "没获取到SmartEdu授权信息。";
    public override bool KnowsResource => srcCompForSmartEdu != null && srcCompForSmartEdu.accessKey.Length > 0;
    public override string ResourceKey => srcCompForSmartEdu != null ? srcCompForSmartEdu.resourceCode : "";
    protected override bool WasSentHere => nickName.Length > 0 && tokenFromSign.Length > 0;

    public override void InitializeDataServerInfo(Action? startAction) =>
        signFromUrl = TakeArgument("sign") is { } sign ? Uri.UnescapeDataString(sign) : signFromUrl;

    protected override string Conceal(string password) => GeneralUtility.ComputeMd5ToUpper(password);

    protected override bool TakeKeys(SceneObject resource, XmlElement info)
    {
        var old = srcCompForSmartEdu != null ? (srcCompForSmartEdu.resourceCode, srcCompForSmartEdu.accessKey, srcCompForSmartEdu.partnerId) : default;
        var keys = srcCompForSmartEdu = resource.GetOrAdd<SrcCompForSmartEduAdapter>();
        keys.resourceCode = Attribute(info, "resourceCode", keys.resourceCode);
        keys.accessKey = Attribute(info, "accessKey", keys.accessKey);
        keys.partnerId = Attribute(info, "partnerId", keys.partnerId);
        keys.rsaKey = Attribute(info, "rsaKey", keys.rsaKey);
        keys.type = int.TryParse(info.GetAttribute("type"), out var type) ? type : 2;
        if (signFromUrl.Length > 0 && keys.rsaKey.Length > 0) OpenSign(keys.rsaKey);
        return old != (keys.resourceCode, keys.accessKey, keys.partnerId);
    }

    private void OpenSign(string key)
    {
        try
        {
            var person = Json.Parse(RSAFromPkcs8.Decrypt(signFromUrl, key, "UTF-8"));
            (nickName, tokenFromSign, signFromUrl) = (person["userName"].Text, person["token"].Text, "");
        }
        catch (Exception e) when (e is CryptographicException or FormatException or ArgumentException or System.Text.Json.JsonException)
        {
            // The learner can still type an account.
            Log.Error("What the platform said of the learner cannot be opened", e, this);
        }
    }

    public override (string AppId, string OriginId) Identify(SrcOpData record, string id, string oriUrl) =>
        (id, accessInfo is { } access ? Text(access.trainingId) : oriUrl);

    // Access.

    public override IEnumerator<IWait?> AskForAccess(Exchange exchange)
    {
        timeStamp = GeneralUtility.GetLongTimeStamp();
        var keys = srcCompForSmartEdu!;
        // The platform signs them in the order of their names.
        List<(string Name, string Value)> fields =
        [
            ("company", "Tolvaro"),
            ("equipment", "Veltrano"),
            ("nonce", GeneralUtility.GenerateRandomString(16, false)),
            ("partnerId", keys.partnerId),
            ("resourceCode", keys.resourceCode),
            ("source", "1"),
            ("timeStamp", Text(timeStamp)),
            ("type", Text(keys.type)),
        ];
        if (userPw.Length > 0) fields.AddRange([("userName", userName), ("userPw", userPw)]);
        else fields.Add(("userName", nickName));
        fields.Add(("sign", ParseSignature(string.Join('&', fields.Select(field => $"{field.Name}={field.Value}")), keys.accessKey)));
        return Post(Root + GGetExtAccessToken, "", exchange, fields);
    }

    public static string ParseSignature(string text, string accessKey) => Digest.HmacSha256(accessKey, $"{text}&accessKey={accessKey}").ToUpperInvariant();

    public override void ParseAccessInfo(Exchange exchange)
    {
        accessInfo = exchange.Code == 0 && exchange.Reply.Has("respCode") ? exchange.Reply["data"].To<SmartEduAccessData>() : null;
        if (accessInfo is { accessToken.Length: > 0 } access)
        {
            refusals = 0;
            Grant(new(access.userId, access.name, "SmartEdu用户"));
            return;
        }
        accessInfo = null;
        TipsWinManager.Tell(exchange.Reply.Has("respCode") && exchange.Code != 0 ? "登录失败，请重新输入。" + exchange.Refusal(GeneralRequestCodeParser)
            : Installation.Current.Receiver.Name + "的账户登录出错，请重新登录", TipsKind.Error);
        // Who was sent here has typed nothing wrong: it is tried once more, then he is asked.
        if (WasSentHere && ++refusals < 2) (requesting, requested) = (false, false);
        // Nor has anybody refused him where the platform has too much to do, as when a whole class comes: he may have no password there.
        else if (WasSentHere && (exchange.Code < -9000 || !exchange.Reply.Has("respCode")))
        {
            refusals = 0;
            Fail(NoAccess + exchange.Refusal(GeneralRequestCodeParser));
        }
        else
        {
            (nickName, tokenFromSign) = ("", "");
            AskForAccount();
        }
    }

    public override bool EndsAccess(int code) => code is -1001 or -3002;

    private IEnumerator<IWait?> Post(string address, string token, Exchange exchange, IEnumerable<(string Name, string Value)> fields) =>
        HTTPUtility.RequestPostWithFormData(address, "", exchange.Take, HTTPUtility.HandleType.kHttpTEXT, token, exchange.Fail, [.. fields]);

    private static string Text(long number) => number.ToString(CultureInfo.InvariantCulture);
}
