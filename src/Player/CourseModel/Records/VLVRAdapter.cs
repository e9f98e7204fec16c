using Player.Core;

namespace Player.CourseModel.Records;

/// <summary>The platform that the learner is signed in to; it needs no access of its own.</summary>
public sealed class VLVRAdapter : DataServerAdapterBase, IDataServerSubmitOpData, IDataServerUploadReport
{
    private static readonly Dictionary<int, string> RecordMessages = new()
    {
        [1] = "调用成功",
        [2] = "参数错误：access_token超时",
        [3] = "授权错误：APPID与access_token所含信息不一致",
        [4] = "授权错误：username与access_token授权不一致",
        [5] = "参数错误：非法access_token",
        [6] = "数据错误：未发现有效的JSON格式实验数据",
        [7] = "数据错误：非法实验状态",
        [8] = "数据错误：非法实验开始时间 / 超出实验时间 / 重复上传同一用户实验记录",
        [9] = "实验成绩错误：不符合[0, 100]范围",
        [10] = "实验数据错误：实验步骤数据超出[0, 200]范围",
        [11] = "实验步骤数据错误：步骤字段名称错误",
        [12] = "数据错误：无效appid",
        [13] = "数据错误：无效用户",
        [14] = "实验步骤数量不正确（不少于十步）",
        [15] = "非法请求：originId为[originId]的实验数据已存在",
        [16] = "数据错误：未发现有效的JSON格式实验数据",
        [17] = "接口关闭",
        [18] = "access_token使用超过10次",
    };

    private static readonly Dictionary<int, string> GeneralMessages = new()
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

    public string GetRequestUrl4SubmitOpData(string opDataString) => Installation.Current.RequestRoot + "user/submitSrcOpData";

    public string GetRequestResult4SubmitOpData(int codeNum) => RecordMessages.GetValueOrDefault(codeNum, "未知错误");

    public string GetRequestUrl4UploadReport(string srcID, string fileName, string title, string remarks) => Installation.Current.RequestRoot + "user/uploadReportText";

    public string GetRequestResult4UploadReport(int codeNum) => codeNum == 1 ? "报告上传成功" : GeneralRequestCodeParser(codeNum);

    private static string GeneralRequestCodeParser(int codeNum) => GeneralMessages.GetValueOrDefault(codeNum, "未知状态");
}
