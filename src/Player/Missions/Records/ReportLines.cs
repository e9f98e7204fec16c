using System.Globalization;
using System.Text.RegularExpressions;
using Engine.Base;
using Player.Core;
using Player.CourseModel.Records;
using RARadiz;

namespace Player.Missions;

/// <summary>What the report of any run says before and behind its steps.</summary>
internal static partial class ReportLines
{
    /// <summary>What the report's page says of a value. The text that is sent says it in the words that servers know.</summary>
    /// <param name="right">Whether the learner may read what would have been right.</param>
    public static string Shown(Datum datum, bool right, Func<string, string> translate)
    {
        var reference = right && datum.HasRightValue ? $"{translate("（参考：")}{Readable(Single(datum.GetRightValueString()))}{translate("）；")}" : translate("；");
        return ($"{translate("【")}{Wording.Of(datum.showName)}{translate("】")}{Readable(AsSet(datum.GetValueString()))}{reference}"
            + string.Concat(datum.History.Select(set => $"{translate(set.ByLearner ? "操作为 " : "自动设为 ")}{Readable(set.Value)}{translate("；")}"))).TrimEnd(' ', ';');

        // An interval may have one value only.
        static string Single(string range) => range.Split(" - ") is [var low, var high] && low == high ? low : range;

        // Whoever was asked for two decimals has written 0.20, and not 0.2.
        string AsSet(string value) => datum.History is [.., (var last, true)] && NumberIn(last) is { } number && number == NumberIn(value) ? last : value;

        float? NumberIn(string value) => value.EndsWith(datum.unit, StringComparison.Ordinal) && float.TryParse(value.AsSpan(0, value.Length - datum.unit.Length), NumberStyles.Float, CultureInfo.InvariantCulture, out var number) ? number : null;

        string Readable(string value) => value switch
        {
            _ when value.StartsWith("true", StringComparison.OrdinalIgnoreCase) => translate("是") + value[4..],
            _ when value.StartsWith("false", StringComparison.OrdinalIgnoreCase) => translate("否") + value[5..],
            // Nobody reads the seventh decimal of a percentage.
            _ => Unit(LongNumber().Replace(Worded(value), number => float.Parse(number.Value, CultureInfo.InvariantCulture).ToString("G4", CultureInfo.InvariantCulture))),
        };

        // One of several right ones, too, may be a word.
        string Worded(string value) => string.Join($" {translate("或")} ", value.Split(" 或 ").Select(Wording.Of));

        string Unit(string value) => datum.unit.Trim() is { Length: > 0 } unit ? value.Replace(unit, Wording.Of(unit)) : value;
    }

    /// <summary>How a step went and why, as the page says it: the record holds it in Chinese.</summary>
    public static string Judgement(SrcOpStep step) =>
        (step.evaluation.Length > 0 ? Wording.Of(step.evaluation) : Wording.Of(RunContainer.Undone) + (step.scoringModel.Length > 0 ? Wording.Of("；") : "")) + Wording.Of(step.scoringModel);

    public static IEnumerable<string> Head(string mission, string about)
    {
        yield return Friendly(mission) + "·学习报告";
        yield return "账号：" + SystemSetting.userAcount;
        yield return "姓名：" + SystemSetting.userName;
        yield return "【【教学目标】】";
        yield return Friendly(about);
        yield return "【【操作步骤】】";
    }

    public static IEnumerable<string> End(IReadOnlyCollection<Datum> values, int done, int all, float score, bool right = true)
    {
        if (values.Count > 0) yield return "【【相关数据】】";
        foreach (var datum in values) yield return $"【{Friendly(datum.showName)}】{datum.GetValueString()}{(right && datum.HasRightValue ? $"（参考：{datum.GetRightValueString()}）" : "")}；{datum.OperationRecord}；";
        yield return "【【总结】】";
        yield return $"完成度：{(all == 0 ? 0 : done * 100 / all)}%";
        yield return "得分：" + Culture.Text(score);
        yield return "日期：" + Time.LocalNow.ToShortDateString();
        yield return "【本报告由Veltrano自动生成】";
    }

    [GeneratedRegex(@"\d+\.\d{5,}")]
    private static partial Regex LongNumber();

    /// <summary>Without what would break the JSON that the report travels in.</summary>
    public static string Friendly(string? text) => GeneralUtility.GetFriendlyJsonString(text) ?? "";
}
