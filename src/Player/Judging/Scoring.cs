using System.Globalization;
using System.Text.RegularExpressions;
using Engine.Base;

namespace Player.Judging;

/// <summary>
/// What it costs a learner to get something wrong, as a share of what the step is worth. Whatever names a price is made
/// from these, so a price is changed in its line and nowhere else.
/// </summary>
public static partial class Scoring
{
    public const float OutOfTurn = 0.25f, WithoutTool = 0.25f, WrongChoice = 0.5f, Hint = 0.25f, DoneForLearner = 1;
    public const float WrongValue = 1, OffPath = 0.25f, OffEnd = 0.5f, WrongPlace = 0.5f;

    /// <summary>A wrong operation or tool in an older task flow; its hints are free.</summary>
    public const float OlderMistake = 1f / 3;

    /// <summary>Lost at twice the expected time and later; less in between.</summary>
    public const float Late = 0.5f;

    public static string HintNote => $"显示提示扣{Share(Hint)}的分数；";
    public static string HintMark => $"【显示提示,扣{Share(Hint)}的分数】";
    public static string HintTip => $"提示，扣本步 {Share(Hint)} 的分数";
    public static string HintTipEn => $"Hint: {Share(Hint)} of the score";
    public static string HintQuestion => $"提示将会扣除本步骤{Share(Hint)}的分数，确定提示吗？";
    public static string HintQuestionEn => $"A hint deducts {Share(Hint)} of this step's score. Continue?";
    public static string DoneNote => $"正在自动完成本步骤操作，自动完成步骤{(DoneForLearner < 1 ? $"扣{Share(DoneForLearner)}的分数" : "不得分")}。";
    public static string DoneTip => "自动完成，" + (DoneForLearner < 1 ? $"扣 {Share(DoneForLearner)} 分" : "不得分");
    public static string DoneTipEn => "Auto-complete: " + (DoneForLearner < 1 ? $"{Share(DoneForLearner)} of the score" : "no score");
    public static string WrongChoiceNote => $"此处操作错误。扣掉{Words(WrongChoice)}的步骤分。";
    public static string WrongChoiceNoteEn => $"That was wrong: it costs {WordsEn(WrongChoice)} of the step's points.";
    public static string MissedNote => $"漏选扣{Words(WrongChoice)}分；";
    public static string MissedNoteEn => $"A right option was missed: that costs {WordsEn(WrongChoice)} of the points. ";
    public static string WrongPlaceNote => $"此处操作错误。扣掉{Words(WrongPlace)}的步骤分。";
    public static string WrongPlaceNoteEn => $"That was wrong: it costs {WordsEn(WrongPlace)} of the step's points.";
    public static string OffPathNote => $"超出要求的路径范围，扣除本步骤{Words(OffPath)}的分数";
    public static string OffPathNoteEn => $"Too far from the path: that costs {WordsEn(OffPath)} of the step's points.";
    public static string OffEndNote => $"该位置不是该物体的目标终点位置，扣除本步骤{Words(OffEnd)}分数。";
    public static string OffEndNoteEn => $"That is not where it belongs: it costs {WordsEn(OffEnd)} of the step's points.";

    /// <summary>A price in points, as the learner reads it.</summary>
    /// <param name="full">What the step is worth.</param>
    public static string Price(float full, float share) =>
        $"扣除该步骤内{(full * share).ToString("F1", CultureInfo.InvariantCulture)}分，该步骤共{Culture.Text(Culture.Round(full, 1))}分";

    /// <summary>What was wrong, of a step that loses nothing any more.</summary>
    public static string WithoutPrice(string reason) => Priced().Replace(reason, "") is { Length: > 0 } left ? left : "操作错误";

    [GeneratedRegex("【显示提示,[^】]*】|，?(操作错误扣分|自动完成步骤不得分|扣[除掉]|扣分(?=[(。；]|$)|扣(一半|四分之一|[0-9/]+)的?分)[^。；]*[。；]?")]
    private static partial Regex Priced();

    private static string Words(float share) => share switch { 0.5f => "一半", 0.25f => "四分之一", _ => Share(share) };

    private static string WordsEn(float share) => share switch { 0.5f => "half", 0.25f => "a quarter", _ => Share(share) };

    /// <summary>A share as a fraction: 1/4.</summary>
    private static string Share(float share)
    {
        var parts = 1;
        while (parts < 100 && MathF.Abs(share * parts - MathF.Round(share * parts)) > 1e-3f) parts++;
        return $"{MathF.Round(share * parts)}/{parts}";
    }
}
