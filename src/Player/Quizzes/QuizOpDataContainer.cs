using System.Globalization;
using Engine.Base;
using Player.Core;
using Player.CourseModel.Records;

namespace Player.Quizzes;

/// <summary>Makes the record and the report of the quiz that is open, with a step for each page.</summary>
public sealed class QuizOpDataContainer : SrcOpDataContainer
{
    public override SrcOpData? GetSrcOpData()
    {
        if (Owner.Get<QuizManager>() is { } quizManager) return opData = RecordOf(quizManager.Sheet);
        Log.Info("数据容器QuizOpDataContainer没有找到QuizManager", this);
        return opData = null;
    }

    public override string GetReportText() => Owner.Get<QuizManager>() is { } quizManager ? ReportOf(quizManager.Sheet) : "";

    /// <summary>Of any sheet, shown or not.</summary>
    /// <param name="goesOn">Nobody hands it in yet: the log need not hold all questions after every answer.</param>
    internal static SrcOpData? RecordOf(QuizSheet sheet, bool goesOn = false)
    {
        // A record without steps would take the place of an earlier score.
        if (sheet.List.Count == 0) return null;
        var now = sheet.Clock.Now;
        var seconds = FrozenRun.Seconds(sheet.Clock.Begun, now);
        return new()
        {
            username = SystemSetting.userAcount,
            title = sheet.Name,
            knownAs = sheet.Title,
            status = sheet.HandedIn ? 1 : 2,
            // A sheet that was answered and left counts by its answers.
            score = (int)sheet.Worth,
            startTime = sheet.Clock.Begun,
            endTime = now,
            timeUsed = seconds,
            steps = [.. sheet.List.Select((quiz, page) => StepOf(sheet, quiz, page, seconds))],
            stepsCount = sheet.List.Count,
            report = goesOn ? TextOf(sheet) : ReportOf(sheet),
        };
    }

    internal static string ReportOf(QuizSheet sheet)
    {
        var report = TextOf(sheet);
        Log.Info("reportStr:" + report);
        return report;
    }

    private static string TextOf(QuizSheet sheet) => string.Join('\n', Lines(sheet));

    private static SrcOpStep StepOf(QuizSheet sheet, Quiz quiz, int page, int seconds)
    {
        var (spent, points) = (seconds / sheet.List.Count, sheet.PointsOf(quiz));
        return new()
        {
            seq = page,
            title = $"第{page + 1}题",
            startTime = sheet.Clock.Begun,
            endTime = sheet.Clock.Now,
            timeUsed = spent,
            expectTime = spent,
            maxScore = (int)sheet.Share,
            score = (int)points,
            repeatCount = 1,
            OriScore = points,
            OriMaxScore = sheet.Share,
            evaluation = $"得分：{MathF.Round(points, 1).ToString("0.0", CultureInfo.InvariantCulture)}|参考答案：{quiz.correctAnswer}；所选答案：{quiz.Selection}",
        };
    }

    private static IEnumerable<string> Lines(QuizSheet sheet)
    {
        yield return sheet.Title + "_学习报告";
        yield return "账号：" + SystemSetting.userAcount;
        yield return "姓名：" + SystemSetting.userName;
        yield return "【记录】";
        for (var page = 0; page < sheet.List.Count; page++)
        {
            var quiz = sheet.List[page];
            yield return $"【{page + 1}】{Readable(sheet.QuestionOf(quiz))}";
            yield return $"【所选】{quiz.Selection}、{Options(sheet, quiz, quiz.Selection)}";
            yield return quiz.Selection == quiz.correctAnswer ? "【正确】" : $"【参考答案】【{quiz.correctAnswer}】{Options(sheet, quiz, quiz.correctAnswer)}";
            yield return "————————————";
        }
        yield return "【总结】";
        yield return $"得分：{(int)sheet.Worth}";
        yield return "报告导出日期：" + Time.LocalNow.ToString("d");
        yield return "【本报告由Veltrano自动生成】";
    }

    private static string Options(QuizSheet sheet, Quiz quiz, string letters) =>
        string.Join("；", quiz.answer.Where(option => option.number.Length > 0 && letters.Contains(option.number)).Select(option => Readable(sheet.OptionOf(option))));

    /// <summary>Whoever takes the report home reads no names of files.</summary>
    private static string Readable(QuizMedium medium) => medium.Words.Length > 0 ? medium.Words : medium.Kind switch
    {
        QuizMediumKind.Picture => "（图片）",
        QuizMediumKind.Sound => "（声音）",
        QuizMediumKind.Model or QuizMediumKind.SceneObject => "（模型）",
        _ => "",
    };
}
