using System.Globalization;
using Engine.Base;
using Player.Core;
using Player.CourseModel.Records;

namespace Player.Accounts;

// What teachers and learners take home: tables of a class, the own report.
public sealed partial class CourseClassManager
{
    private const string NothingToExport = "没有可以导出的数据。", NoReport = "该资源没有可以下载的报告。", FileEnd = "_实验报告";

    /// <summary>Saves how a class did at a resource as a table for spreadsheet programs, and as a workbook, in which accounts can be looked for.</summary>
    public void ExportCourseClassSrcInfoCsvForTeacher(CourseClass target, string srcPath, string srcName)
    {
        if (string.IsNullOrEmpty(srcPath) || !target.dicFromSrcPathToSrcStatisticsDatas.TryGetValue(srcPath, out var data)) TipsWinManager.Tell(NothingToExport);
        else SaveAtLocal(CsvOf(target, data, srcName), srcName, ".csv", WorkbookOf(target, data, srcName));
    }

    /// <summary>The same as a plain text.</summary>
    public void ExportCourseClassSrcInfoForTeacher(CourseClass target, string srcPath, string srcName)
    {
        if (!target.dicFromSrcPathToSrcStatisticsDatas.TryGetValue(srcPath, out var data)) TipsWinManager.Tell(NothingToExport);
        else SaveTxtAtLocal(string.Join('\n', Lines(target, data, srcName)), srcName);
    }

    /// <summary>Saves the learner's own report: the one just handed in, or the platform's.</summary>
    /// <param name="srcId">Of a resource that two courses have, each class takes its own report.</param>
    /// <param name="ended">Runs before the report is saved, or the reason told why it cannot be had.</param>
    public void ExportCourseClassSrcReportForStudent(CourseClass target, string srcPath, string srcName, string srcId = "", Action? ended = null)
    {
        var last = JustHandedIn(srcPath);
        if (GeneralSrcOpDataManager.LastHandedIn(srcPath) is { report.Length: > 0 } own && IsOf(own, srcId)) Save(own.report);
        else if (target.reports.TryGetValue(srcPath, out var known) && known.Text.Length > 0 && known.Known == last) Save(known.Text);
        else UserRequestManager.Instance.GetCourseClassSrcReport(target.id, srcPath, result =>
        {
            if (result.Has("report")) Save((target.reports[srcPath] = (result["report"].Text, last)).Text);
            else ended?.Invoke();
        }, reason =>
        {
            ended?.Invoke();
            TipsWinManager.Tell("获取报告出错。" + reason);
        }, ended);

        void Save(string report)
        {
            ended?.Invoke();
            var text = GeneralSrcOpDataManager.dicFromSrcPathToReport[srcPath] = GeneralSrcOpDataManager.NormalizeReportText(report);
            SaveTxtAtLocal(string.Join("\r\n", text.Split("\r\n").Select(RunContainer.ForPeople)), srcName);
        }
    }

    public static string FormatStepScore(float score) => score.ToString("0.0", CultureInfo.InvariantCulture);

    /// <summary>Empty for a step that the learner's version did not have.</summary>
    private static string StepScoreOf(SrcStatisticsData data, int student, int step) => data.Unasked.Contains((student, step)) ? "" : FormatStepScore(data.studentsStepsScores[student, step]);

    /// <summary>What a step is called, or its number, counted from 0.</summary>
    public static string StepColumnName(SrcStatisticsData data, int index) => SrcStatisticsData.Of(data.stepsNames, index) is { Length: > 0 } name ? name : $"第{index}步";

    public static void SaveTxtAtLocal(string content, string srcName) => SaveAtLocal(content, srcName, ".txt");

    public static void SaveCsvAtLocal(string content, string srcName) => SaveAtLocal(content, srcName, ".csv");

    /// <param name="workbook">Lies beside it under the same name.</param>
    private static void SaveAtLocal(string content, string srcName, string ending, byte[]? workbook = null)
    {
        if (content.Length == 0) TipsWinManager.Tell(NoReport);
        else ReportFile.AskForFolder(folder =>
        {
            var name = $"{folder}/{ReportFile.NameOf(srcName)}{FileEnd}";
            var file = name + ending;
            // The reports of a teacher's classes are called alike, and one must not take the place of the other.
            for (var number = 2; File.Exists(file) || workbook is not null && File.Exists(ReportFile.WorkbookOf(file)); number++) file = $"{name} ({number}){ending}";
            ReportFile.Save(content, file, workbook: workbook);
        });
    }

    private static string CourseNameOf(CourseClass target) => target.courseName.Length > 0 ? target.courseName : target.course?.Name ?? "";

    private static string Reporter => $"{SystemSetting.userName}（{SystemSetting.userAcount}）";

    public static string CsvOf(CourseClass target, SrcStatisticsData data, string srcName) => ReportTableFile.ToCsv(TablesOf(target, data, srcName, SpreadsheetText.Keep));

    /// <summary>The same tables below each other on one sheet. Its cells are texts, so that nothing has to be kept from becoming a number.</summary>
    private static byte[] WorkbookOf(CourseClass target, SrcStatisticsData data, string srcName) =>
        ReportTableFile.ToXlsx([srcName], [[.. TablesOf(target, data, srcName, static text => text).Where(static table => table.Count > 0).SelectMany(static table => (string?[]?[])[.. table, null])]]);

    /// <param name="keep">Keeps a spreadsheet program from reading a text as a number or a date.</param>
    private static List<string?[]>[] TablesOf(CourseClass target, SrcStatisticsData data, string srcName, Func<string, string> keep)
    {
        var (students, steps) = (data.studentsStepsScores.GetLength(0), data.studentsStepsScores.GetLength(1));
        var most = Math.Max(data.stepsNames.Length, data.stepsAvgScores.Length);
        var (names, titles) = (data.NamesApart(target.students), Enumerable.Range(0, most).Select(step => keep(StepColumnName(data, step))));
        List<string?[]> overview = [["得分概览"], ["账号", "姓名", "得分"], .. data.Pair(target.students).Select(pair => (string?[])[keep(pair.Member.account), keep(pair.Member.username), $"{data.studentsScores[pair.Place]}"])];
        List<string?[]> scores = students == 0 || steps == 0 ? [] :
        [
            ["得分分布"],
            ["姓名", .. titles.Take(steps)],
            .. Enumerable.Range(0, students).Select(student => (string?[])[keep(SrcStatisticsData.Of(names, student)), .. Enumerable.Range(0, steps).Select(step => StepScoreOf(data, student, step))]),
        ];
        List<string?[]> averages = most == 0 ? [] : [["步骤均分"], ["步骤", .. titles]];
        if (data.stepsAvgScores.Length > 0) averages.Add(["均分", .. Enumerable.Range(0, most).Select(step => step < data.stepsAvgScores.Length ? FormatStepScore(data.stepsAvgScores[step]) : "")]);
        return
        [
            [[$"{target.name}-{CourseNameOf(target)}-{srcName}-教学统计报告"]],
            overview,
            scores,
            averages,
            [
                ["课程班名称", keep(target.name)], ["课程名称", keep(CourseNameOf(target))], ["资源名称", keep(srcName)], ["报告人", Reporter],
                ["时间", Time.LocalNow.ToString("G", CultureInfo.CurrentCulture)], ["说明", "本报告由Veltrano根据既有数据自动生成"],
            ],
        ];
    }

    private static IEnumerable<string> Lines(CourseClass target, SrcStatisticsData data, string srcName)
    {
        const string rule = "——————";
        var (students, steps) = (data.studentsStepsScores.GetLength(0), data.studentsStepsScores.GetLength(1));
        string[] numbers = [.. data.stepsNames.Select((_, step) => $"【第{step}步】")];
        yield return srcName + "·学习报告";
        yield return rule;
        yield return "【资源均分】";
        if (target.students.Length > 0)
        {
            yield return "账号\t姓名\t得分：";
            foreach (var (member, place) in data.Pair(target.students)) yield return $"{member.account}\t{member.username}\t{data.studentsScores[place]}";
        }
        if (students > 0 && steps > 0)
        {
            yield return rule;
            yield return "【步骤得分】";
            yield return string.Join('\t', ["——", .. numbers]);
            for (var student = 0; student < students; student++)
                yield return string.Join('\t', [SrcStatisticsData.Of(data.studentsNames, student), .. Enumerable.Range(0, steps).Select(step => StepScoreOf(data, student, step))]);
        }
        if (numbers.Length > 0)
        {
            yield return rule;
            yield return "【步骤均分】";
            yield return string.Join('\t', ["步骤", .. numbers]);
        }
        if (data.stepsAvgScores.Length > 0) yield return string.Join('\t', ["均分", .. data.stepsAvgScores.Select(FormatStepScore)]);
        yield return rule;
        yield return "报告人：" + Reporter;
        yield return $"【本报告由Veltrano与{Time.LocalNow.ToString("t", CultureInfo.CurrentCulture)}根据既有数据自动生成】";
    }
}
