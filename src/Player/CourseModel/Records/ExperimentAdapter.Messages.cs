namespace Player.CourseModel.Records;

// What the codes of the platform mean.
public abstract partial class ExperimentAdapter
{
    /// <summary>The static teaching platform speaks of records and results with the same codes.</summary>
    internal static readonly Dictionary<int, string> RecordMessages = new()
    {
        [0] = "调用成功",
        [1] = "参数错误：access_token缺失",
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
        [14] = TooFewSteps,
        [15] = "非法请求：originId为[originId]的实验数据已存在",
        [16] = "数据错误：未发现有效的JSON格式实验数据",
        [17] = "接口关闭",
        [18] = "access_token使用超过10次",
        [19] = "数据错误：ai_data缺失或格式错误",
    };

    internal static readonly Dictionary<int, string> ResultMessages = new()
    {
        [0] = "调用成功",
        [1] = "参数错误：access_token缺失 / signature缺失 / appid缺失",
        [2] = "密钥错误：signature不匹配",
        [3] = "access_token超时",
        [4] = "授权错误：分配APPID不匹配",
        [5] = "非法操作：不正确的access_token",
    };

    private static readonly Dictionary<int, string> ReportMessages = new()
    {
        [0] = "调用成功",
        [1] = "参数错误：access_token缺失 / originId缺失 / appid缺失 / filename缺失 / filename未指定扩展名",
        [2] = "非法操作：密钥错误",
        [3] = "access_token超时",
        [4] = "授权错误：未知分配APPID / 分配APPID不匹配",
        [5] = "非法操作：不正确的access_token",
        [6] = "非法操作：重复上传实验报告",
        [7] = "非法操作：originId数据不存在",
        [8] = "数据错误：未传输数据 / 数据大于5Mb",
        [9] = "非法请求或系统错误",
        [10] = "文件上传失败，请重试",
    };
}
