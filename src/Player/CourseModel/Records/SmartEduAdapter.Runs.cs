using Engine.Scenes;
using Player.Core;

namespace Player.CourseModel.Records;

// What is handed in of a training: the run, its steps, its report.
public sealed partial class SmartEduAdapter
{
    private SrcOpDataTransferForSmartEdu Converter => Owner.GetOrAdd<SrcOpDataTransferForSmartEdu>();

    public string GetRequestUrl4SubmitOpData(string opDataString) => Root + PSubmitSrcOpData;

    public string GetRequestUrl4SubmitOpStep(string opStepJson) => Root + PSubmitOpStep;

    public string GetRequestUrl4UploadReport(string srcID, string fileName, string title, string remarks) => Root + PUploadAttachment;

    /// <summary>There is no such address; what is told instead.</summary>
    public string GetRequestUrl4GetSrcResult() => "SmartEdu未提供获取数据的服务";

    public string GetRequestResult4SubmitOpData(int codeNum) => codeNum == 0 ? "数据上传成功" : GeneralRequestCodeParser(codeNum);

    public string GetRequestResult4SubmitOpStep(int codeNum) => GetRequestResult4SubmitOpData(codeNum);

    public string GetRequestResult4UploadReport(int codeNum) => codeNum == 0 ? "报告上传成功" : GeneralRequestCodeParser(codeNum);

    public string GetRequestResult4GetSrcResult(int codeNum) => GeneralRequestCodeParser(codeNum);

    public static string GeneralRequestCodeParser(int codeNum) =>
        codeNum == 0 ? "请求成功" : codeNum < 0 ? VLVRAdapter.GeneralMessages.GetValueOrDefault(codeNum, Unknown) : Unknown;

    /// <summary>The training in which it was handed in has ended.</summary>
    public override string OriginNow(SrcOpData record) => Text(accessInfo!.trainingId);

    public override IEnumerator<IWait?> SendRecord(SrcOpData record, Exchange exchange) => Post(GetRequestUrl4SubmitOpData(""), tokenFromSign, exchange,
        [("resourceCode", srcCompForSmartEdu!.resourceCode), ("accessToken", accessInfo!.accessToken), .. Converter.TransformDataToHTTPPostPara(record, 0)]);

    public IEnumerator<IWait?> SendSteps(SrcOpData record, Exchange exchange) => Post(GetRequestUrl4SubmitOpStep(""), tokenFromSign, exchange,
    [
        ("resourceCode", srcCompForSmartEdu!.resourceCode), ("trainingId", Text(accessInfo!.trainingId)), ("timeStamp", Text(timeStamp)), ("accessToken", accessInfo.accessToken),
        .. Converter.TransformDataToHTTPPostPara(record, 1),
    ]);

    public override Func<byte[], IEnumerator<IWait?>> SendReport(string originId, string fileName, Exchange exchange)
    {
        var (address, fields) = (ReportAddress, ReportFields);
        return content => HTTPUtility.UploadBytesByFormData(address, content, fileName, true, exchange.Report, reply => exchange.Take(reply), exchange.Fail, fields);
    }

    public override IEnumerator<IWait?> SendReportFile(string originId, string path, Exchange exchange) =>
        HTTPUtility.UploadFileByFormData(ReportAddress, path, true, exchange.Report, reply => exchange.Take(reply), exchange.Fail, ReportFields);

    private string ReportAddress => GetRequestUrl4UploadReport("", "", "", "") + "?";

    private (string Name, string Value)[] ReportFields => [("accessToken", accessInfo!.accessToken), ("trainingId", Text(accessInfo.trainingId))];

    private const string Unknown = "非法请求或系统错误";
}
