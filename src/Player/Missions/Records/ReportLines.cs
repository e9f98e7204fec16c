using Engine.Base;
using Player.Core;
using RARadiz;

namespace Player.Missions;

/// <summary>What the report of any run says before and behind its steps.</summary>
internal static class ReportLines
{
    public static IEnumerable<string> Head(string mission, string about)
    {
        yield return Friendly(mission) + "·学习报告";
        yield return "账号：" + SystemSetting.userAcount;
        yield return "姓名：" + SystemSetting.userName;
        yield return "【【教学目标】】";
        yield return Friendly(about);
        yield return "【【操作步骤】】";
    }

    public static IEnumerable<string> End(IReadOnlyCollection<Datum> values, int done, int all, float score)
    {
        if (values.Count > 0) yield return "【【相关数据】】";
        foreach (var datum in values) yield return $"【{Friendly(datum.showName)}】{datum.GetValueString()}（参考：{datum.GetRightValueString()}）；{datum.OperationRecord}；";
        yield return "【【总结】】";
        yield return $"完成度：{(all == 0 ? 0 : done * 100 / all)}%";
        yield return "得分：" + Culture.Text(score);
        yield return "日期：" + Time.LocalNow.ToShortDateString();
        yield return "【本报告由Veltrano自动生成】";
    }

    /// <summary>Without what would break the JSON that the report travels in.</summary>
    public static string Friendly(string? text) => GeneralUtility.GetFriendlyJsonString(text) ?? "";
}
