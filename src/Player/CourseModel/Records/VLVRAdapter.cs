using Player.Core;

namespace Player.CourseModel.Records;

/// <summary>The platform that the learner is signed in to; it needs no access of its own.</summary>
public sealed class VLVRAdapter : DataServerAdapterBase, IDataServerSubmitOpData, IDataServerUploadReport
{
    /// <summary>The smart-education platform uses those below 0 as well.</summary>
    internal static readonly Dictionary<int, string> GeneralMessages = new()
    {
        [1] = "请求成功",
        [-9004] = "服务不可用，过载保护，请求无法处理，请稍后重试",
        [-9003] = "服务下线，暂时不可用，请求无法处理，请稍后重试",
        [-9002] = "服务器已接受请求，但尚未处理，请使用原参数重复请求一遍",
        [-9001] = "系统错误，按具体接口的错误指引进行重试",
        [-3003] = "权限异常，请开通相关权限。请联系云平台申请",
        [-3002] = "训练不存在，请检查trainingId是否正确",
        [-3001] = "资源编码不存在，请检查resourceCode，是否正确或者请求的URL是否正确",
        [-2003] = "协议或者请求方法非法，请根据接口返回的详细信息检查您的程序",
        [-2002] = "签名验证失败，请检查签名参数和方法是否都符合签名算法要求",
        [-2001] = "参数无效，请检查参数是否符合接口要求",
        [-1002] = "用户名或密码不正确，请检查用户名和密码是否正确",
        [-1001] = "非法accessToken，请检查accessToken是否正确",
    };

    public override void InitializeDataServerInfo(Action? startAction) => haveLogined = true;

    public string GetRequestUrl4SubmitOpData(string opDataString) => WebRequestUtility.CombineHostUrlAndRelativeUrl(Installation.Current.RequestRoot, "user/submitSrcOpData");

    public string GetRequestResult4SubmitOpData(int codeNum) => codeNum switch
    {
        1 => "调用成功",
        // From here on the platform speaks like the national one.
        >= 2 and <= 18 => ExperimentAdapter.RecordMessages[codeNum],
        _ => "未知错误",
    };

    public string GetRequestUrl4UploadReport(string srcID, string fileName, string title, string remarks) => WebRequestUtility.CombineHostUrlAndRelativeUrl(Installation.Current.RequestRoot, "user/uploadReportText");

    public string GetRequestResult4UploadReport(int codeNum) => codeNum == 1 ? "报告上传成功" : GeneralRequestCodeParser(codeNum);

    private static string GeneralRequestCodeParser(int codeNum) => GeneralMessages.GetValueOrDefault(codeNum, "未知状态");
}
