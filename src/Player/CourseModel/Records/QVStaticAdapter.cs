using Engine.Files;
using Player.Core;
using RARadiz;

namespace Player.CourseModel.Records;

/// <summary>
/// The static teaching platform. It knows its requests and replies, but nobody gets access to it yet, so nothing can be
/// handed in there.
/// </summary>
public sealed class QVStaticAdapter : DataServerAdapterBase, IDataServerSubmitOpData, IDataServerGetSrcResult
{
    private const string GGetExtAccessToken = "token", PSubmitSrcOpData = "data_upload", GGetResult = "data_get";

    public string extTicketTag = "", extSIGNATURE = "";
    public ExperimentAdapter.ILabxAccessInfo? accessInfo;

    private static string Root => Installation.Current.Receiver.Root;
    private static string extAppID => Installation.Current.StaticPlatform.AppId;
    private static string extSECRET => Installation.Current.StaticPlatform.Secret;

    public override void InitializeDataServerInfo(Action? startAction)
    {
        extTicketTag = OutsideAdapter.TakeArgument("ticket") ?? extTicketTag;
        extSIGNATURE = GeneralUtility.ComputeMd5ToUpper(Uri.UnescapeDataString(extTicketTag) + extAppID + extSECRET);
    }

    public string GetRequestUrl4AccessInfo() => $"{Root}{GGetExtAccessToken}?ticket={extTicketTag}&appid={extAppID}&signature={extSIGNATURE}";

    public void ParseAccessInfo(object reply) => accessInfo = Json.Read<ExperimentAdapter.ILabxAccessInfo>((string)reply);

    public string GetRequestUrl4SubmitOpData(string opDataString) => $"{Root}{PSubmitSrcOpData}?access_token={Uri.EscapeDataString(accessInfo!.access_token)}";

    public string GetRequestResult4SubmitOpData(int codeNum) => codeNum == 19 ? "未知错误" : ExperimentAdapter.RecordMessages.GetValueOrDefault(codeNum, "未知错误");

    public string GetRequestUrl4GetSrcResult() =>
        $"{Root}{GGetResult}?access_token={Uri.EscapeDataString(accessInfo!.access_token)}&appid={extAppID}&signature={GeneralUtility.ComputeMd5ToUpper(accessInfo.access_token + extAppID + extSECRET)}";

    public string GetRequestResult4GetSrcResult(int codeNum) => ExperimentAdapter.ResultMessages.GetValueOrDefault(codeNum, "非法请求或系统错误");
}
