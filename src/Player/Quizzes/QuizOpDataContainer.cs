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
        var quizManager = Owner.Get<QuizManager>();
        if (quizManager == null)
        {
            Log.Info("数据容器QuizOpDataContainer没有找到QuizManager", this);
            return opData = null;
        }
        // A record without steps would take the place of an earlier score.
        if (quizManager.QuizList.Count == 0) return opData = null;
        var (sheet, now) = (quizManager.Sheet, Time.UtcMilliseconds);
        var seconds = (int)Math.Max(0, (now - sheet.Began) / 1000);
        return opData = new()
        {
            username = SystemSetting.userAcount,
            title = sheet.Name,
            status = sheet.HandedIn ? 1 : 2,
            score = (int)sheet.Score,
            startTime = sheet.Began,
            endTime = now,
            timeUsed = seconds,
            steps = [.. sheet.List.Select((quiz, page) => StepOf(sheet, quiz, page, seconds))],
            stepsCount = sheet.List.Count,
            report = GetReportText(),
        };
    }

    public override string GetReportText()
    {
        if (Owner.Get<QuizManager>() is not { } quizManager) return "";
        var report = string.Join('\n', Lines(quizManager.Sheet));
        Log.Info("reportStr:" + report, this);
        return report;
    }

    private static SrcOpStep StepOf(QuizSheet sheet, Quiz quiz, int page, int seconds)
    {
        var spent = seconds / sheet.List.Count;
        return new()
        {
            seq = page,
            title = $"第{page + 1}题",
            startTime = sheet.Began,
            endTime = Time.UtcMilliseconds,
            timeUsed = spent,
            expectTime = spent,
            maxScore = (int)sheet.Share,
            score = (int)quiz.Score,
            repeatCount = 1,
            OriScore = quiz.Score,
            OriMaxScore = sheet.Share,
            evaluation = $"得分：{MathF.Round(quiz.Score, 1).ToString("0.0", CultureInfo.InvariantCulture)}|参考答案：{quiz.correctAnswer}；所选答案：{quiz.Selection}",
        };
    }

    private static IEnumerable<string> Lines(QuizSheet sheet)
    {
        yield return sheet.Name + "_学习报告";
        yield return "账号：" + SystemSetting.userAcount;
        yield return "姓名：" + SystemSetting.userName;
        yield return "【记录】";
        for (var page = 0; page < sheet.List.Count; page++)
        {
            var quiz = sheet.List[page];
            yield return $"【{page}】{quiz.question}";
            yield return $"【所选】{quiz.Selection}、{quiz.GetAnswersContent(quiz.Selection)}";
            yield return quiz.Selection == quiz.correctAnswer ? "【正确】" : $"【参考答案】【{quiz.correctAnswer}】{quiz.GetAnswersContent(quiz.correctAnswer)}";
            yield return "————————————";
        }
        yield return "【总结】";
        yield return $"得分：{(int)sheet.Score}";
        yield return "报告导出日期：" + Time.LocalNow.ToString("d");
        yield return "【本报告由Veltrano自动生成】";
    }
}
