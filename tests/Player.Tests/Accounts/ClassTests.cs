using System.Text.Json.Nodes;
using Engine.Files;
using Engine.Scenes;
using Player.Accounts;
using Player.Core;
using Player.CourseModel.Records;

namespace Player.Tests.Accounts;

public class ClassTests : AccountTest
{
    private const string Titration = "[VLVR]/titration[iani]", TitrationId = "ac-titration-mission-score";

    private readonly CourseClassManager classes = new SceneObject("classes").Add<CourseClassManager>();

    private CourseClass[] List()
    {
        classes.GetCourseClasssList(() => Note("done"), Note, () => Note("refused"));
        Assert.Equal("done", Answered());
        return classes.courseClasses;
    }

    private SrcStatisticsData Ask(CourseClass target, string id = TitrationId, string path = Titration, bool anew = false)
    {
        classes.GetCourseClassSrcInfo(target, path, () => Note("done"), id, anew, () => Note("refused"));
        Assert.Equal("done", Answered());
        return target.dicFromSrcPathToSrcStatisticsDatas[path];
    }

    /// <summary>As from another machine.</summary>
    private void HandIn(string account, string record)
    {
        var learner = Server.Accounts.Find(account)!;
        learner.Records = [.. learner.Records, JsonNode.Parse(record)!];
    }

    private void Report(string account, string report)
    {
        var learner = Server.Accounts.Find(account)!;
        learner.Reports = [.. learner.Reports, new JsonObject { ["srcPath"] = Titration, ["report"] = report }];
    }

    private SrcStatisticsData Parse(string details, CourseClass? target = null)
    {
        classes.ParseCourseClassSrcInfo(target ??= new(), "a", Json.Parse($$"""{"srcDetail":[{{details}}]}"""));
        return target.dicFromSrcPathToSrcStatisticsDatas["a"];
    }

    private static string Detail(string account, string name, float score, params float[] steps) =>
        $$"""{"userName":"{{name}}","processData":{"username":"{{account}}","score":{{score}},"steps":[{{string.Join(',', steps.Select((points, i) => $$"""{"title":"步{{i}}","score":{{points}},"maxScore":10}"""))}}]} }""";

    [Fact]
    public void ATeacherSeesTheLastAttemptOfEverybody()
    {
        SignIn("T2011");
        Assert.Equal([("chem-2601/analytical-chemistry", true), ("chem-2602/analytical-chemistry", true)], List().Select(one => (one.id, one.iAmTeacher)));
        var target = classes.courseClasses[1];
        classes.GetCourseClassInfo(target, null, () => Note("no course"));
        Answered();
        Assert.Equal((13, 13), (target.students.Length, target.studentsCount));

        var data = Ask(target);
        var place = Array.IndexOf(data.studentsAccounts, "2026030117");
        Assert.Equal((13, 17, 87f), (data.studentsScores.Length, data.stepsNames.Length, data.studentsScores[place]));
        for (var student = 0; student < 13; student++)
            Assert.Equal(data.studentsScores[student], Enumerable.Range(0, 17).Sum(step => data.studentsStepsScores[student, step]));
        // Nobody has handed in for this one yet.
        Assert.Equal(("", 0f), (data.studentsAccounts[^1], data.studentsScores[^1]));
        HandIn("student", $$"""{"username":"student","appid":"{{TitrationId}}","score":55,"steps":[]}""");
        Assert.Equal(0, Ask2(anew: false));
        Assert.Equal(55, Ask2(anew: true));

        float Ask2(bool anew)
        {
            classes.GetCourseClassSrcInfo(target, Titration, () => Note("done"), TitrationId, anew);
            Answered();
            return target.dicFromSrcPathToSrcStatisticsDatas[Titration].studentsScores[^1];
        }
    }

    [Fact]
    public void ALearnerSeesTheOwnRecordAndNobodyElses()
    {
        SignIn("2026030117");
        var target = List()[0];
        Assert.False(target.iAmTeacher);
        Assert.Equal(["2026030117"], Ask(target).studentsAccounts);

        // What was just handed in is there at once, until the platform is asked again.
        var own = new SrcOpData { username = "2026030117", score = 70, appid = TitrationId, report = "一\n二", steps = [new() { title = "步", OriScore = 4.5f }] };
        GeneralSrcOpDataManager.dicFromSrcPathToSrcOpData[Titration] = own;
        Assert.Equal([4.5f], Ask(target).stepsAvgScores);
        target.dicFromSrcPathToSrcStatisticsDatas.Clear();
        target.ignoreLocalOpData = true;
        Assert.Equal(17, Ask(target).stepsAvgScores.Length);

        // A later run counts there, too, once the platform has it.
        HandIn("2026030117", $$"""{"username":"2026030117","appid":"{{TitrationId}}","score":55,"steps":[]}""");
        Assert.Equal(17, Ask(target).stepsAvgScores.Length);
        GeneralSrcOpDataManager.dicFromSrcPathToSrcOpData[Titration] = own = new SrcOpData { username = "2026030117", score = 55, appid = TitrationId };
        Assert.Equal([55], Ask(target).studentsScores);

        // The same resource in another course is another run.
        (own.appid, own.score, target.ignoreLocalOpData) = ("other-course", 70, false);
        Assert.Equal([55], Ask(target).studentsScores);
        own.appid = TitrationId;

        // A course may examine a lesson a second time.
        HandIn("2026030117", """{"username":"2026030117","appid":"after-score","score":90,"steps":[]}""");
        Assert.Equal([90], Ask(target, "after-score").studentsScores);

        // Somebody else at the same computer has handed in nothing.
        SignIn("2026030118");
        Assert.Empty(GeneralSrcOpDataManager.dicFromSrcPathToSrcOpData);

        // The home screen, or another course, may give the resource another number: the platform knows what counts here by now.
        Ask(target = List()[0]);
        HandIn("2026030118", $$"""{"username":"2026030118","appid":"{{TitrationId}}","score":60,"steps":[]}""");
        GeneralSrcOpDataManager.dicFromSrcPathToSrcOpData[Titration] = new SrcOpData { username = "2026030118", score = 70, appid = "other-course" };
        Assert.Equal([60], Ask(target).studentsScores);
        SignIn("2026030117");
        Assert.Same(own, GeneralSrcOpDataManager.dicFromSrcPathToSrcOpData[Titration]);

        // He may have been at another machine since.
        HandIn("2026030117", $$"""{"username":"2026030117","appid":"{{TitrationId}}","score":95,"steps":[]}""");
        Assert.Equal([95], Ask(List()[0]).studentsScores);

        SignIn("2026030101");
        classes.GetCourseClassSrcInfo(target, "other", () => Note("done"), TitrationId, false, () => Note("refused"));
        Assert.Equal("refused", Answered());
        Assert.Equal("获取课程班课程资源信息出错。没有这个课程班", Tip);
    }

    [Fact]
    public void RecordsOfDifferentLengthsAndNoneMakeOneTable()
    {
        var data = Parse(string.Join(',', Detail("a", "甲", 8.5f, 3.5f, 5), """{"userName":"乙","processData":null}""", Detail("c", "丙", 9, 1, 2, 6), Detail("d", "丁", 3, 1, 1, 1), "{}"));
        Assert.Equal([8, 0, 9, 3, 0], data.studentsScores);
        Assert.Equal(["步0", "步1", "步2"], data.stepsNames);
        Assert.Equal([1.1f, 1.6f, 1.4f], data.stepsAvgScores);
        Assert.Equal((3.5f, 0f, 0f, 6f), (data.studentsStepsScores[0, 0], data.studentsStepsScores[0, 2], data.studentsStepsScores[1, 0], data.studentsStepsScores[2, 2]));

        // A quiz asks in any order, and a renamed question stands where it was.
        static string Asked(params string[] titles) => $$"""{"processData":{"steps":[{{string.Join(',', titles.Select((title, i) => $$"""{"title":"{{title}}","score":{{i + 1}}}"""))}}]} }""";
        var mixed = Parse($"{Asked("甲", "乙", "丙", "丙")},{Asked("丙", "甲", "丙")},{Asked("甲", "二")}");
        Assert.Equal([1, 2, 3, 4, 2, 0, 1, 3, 1, 2, 0, 0], mixed.studentsStepsScores.Cast<float>());

        var none = Parse("""{"userName":"乙"}""");
        Assert.Equal((1, 0, 0), (none.studentsScores.Length, none.stepsNames.Length, none.studentsStepsScores.Length));
        TipsWinManager.Instance!.tipsString = "";
        var target = new CourseClass();
        classes.ParseCourseClassSrcInfo(target, "a", Json.Parse("{}"));
        Assert.Equal(("没有查询到该资源的细节信息。", 0), (Tip, target.dicFromSrcPathToSrcStatisticsDatas.Count));
    }

    [Fact]
    public void MembersFindTheirScoresByAccountThenNameThenPlace()
    {
        ClassStudent[] members = [new() { account = "a", username = "王伟" }, new() { account = "b", username = "王伟" }, new() { account = "c", username = "李静" }, new() { account = "d", username = "赵敏" }, new() { account = "e", username = "钱多" }];
        var data = new SrcStatisticsData { studentsNames = ["李静", "王伟", "王伟", ""], studentsAccounts = ["", "", "a", ""], studentsScores = [1, 2, 3, 4] };
        Assert.Equal([("a", 2), ("b", 1), ("c", 0), ("d", 3)], data.Pair(members).Select(pair => (pair.Member.account, pair.Place)));
        Assert.Equal(["李静", "王伟（b）", "王伟（a）", ""], data.NamesApart(members));

        // One of two namesakes has handed in, and only the place tells which.
        data = new() { studentsNames = ["", "王伟"], studentsScores = [0, 90] };
        Assert.Equal([("a", 0), ("b", 1)], data.Pair(members[..2]).Select(pair => (pair.Member.account, pair.Place)));
    }

    [Theory]
    [InlineData("0012", true)]
    [InlineData("202603011745", true)]
    [InlineData("20260301174", false)]
    [InlineData("12E5", true)]
    [InlineData("3-1", true)]
    [InlineData("2026/9/1", true)]
    [InlineData("3月1日", true)]
    [InlineData("MAR1", true)]
    [InlineData("maria1", false)]
    [InlineData("机械 3-1 班", false)]
    [InlineData("0", false)]
    [InlineData("王伟", false)]
    public void WhatASpreadsheetWouldChangeEndsWithATab(string text, bool isKept) => Assert.Equal(isKept ? text + "\t" : text, SpreadsheetText.Keep(text));

    [Fact]
    public void ATableForSpreadsheetsKeepsNamesAndNumbersApart()
    {
        SignIn("T2011");
        var target = new CourseClass { name = "化工, \"2602\" 班", courseName = "分析\n化学", students = [new() { account = "a", username = "甲" }, new() { account = "202603011745", username = "乙" }] };
        Parse(Detail("202603011745", "乙", 7, 7.25f), target);
        FileDialog.Driver = new ScriptedFileDialog(LearnerFolder);
        classes.ExportCourseClassSrcInfoCsvForTeacher(target, "a", "酸/碱:滴定");
        var file = Path.Combine(LearnerFolder, "酸_碱_滴定_实验报告.csv");
        Until(() => File.Exists(file));
        var bytes = File.ReadAllBytes(file);
        Assert.Equal([0xEF, 0xBB, 0xBF, (byte)'"'], bytes[..4]);
        var text = System.Text.Encoding.UTF8.GetString(bytes);
        Assert.StartsWith("\uFEFF\"化工, \"\"2602\"\" 班-分析\n化学-酸/碱:滴定-教学统计报告\"\r\n\r\n得分概览\r\n账号,姓名,得分\r\n202603011745\t,乙,7\r\n\r\n得分分布\r\n姓名,步0\r\n乙,7.3\r\n\r\n步骤均分\r\n步骤,步0\r\n均分,7.3\r\n\r\n课程班名称,", text);
        // The workbook has the same without the marks that keep a spreadsheet program from changing accounts.
        Assert.Contains(">202603011745<", System.Text.Encoding.UTF8.GetString(File.ReadAllBytes(Path.ChangeExtension(file, ".xlsx"))));
        // That of another class lies beside it.
        target.name = "化工 2601 班";
        FileDialog.Driver = new ScriptedFileDialog(LearnerFolder);
        classes.ExportCourseClassSrcInfoCsvForTeacher(target, "a", "酸/碱:滴定");
        Until(() => File.Exists(Path.Combine(LearnerFolder, "酸_碱_滴定_实验报告 (2).csv")));
        Assert.Equal(bytes, File.ReadAllBytes(file));
        classes.ExportCourseClassSrcInfoCsvForTeacher(target, "b", "");
        Assert.Equal("没有可以导出的数据。", Tip);
    }

    [Fact]
    public void ALearnerTakesTheReportHome()
    {
        SignIn("2026030117");
        var target = List()[0];
        var file = Path.Combine(LearnerFolder, "滴定_实验报告.txt");
        foreach (var report in new[] { "平台\n的报告", "刚交的\n报告" })
        {
            if (report[0] == '平') Report("2026030117", report);
            else GeneralSrcOpDataManager.dicFromSrcPathToSrcOpData[Titration] = new() { report = report };
            if (File.Exists(file)) File.Delete(file);
            FileDialog.Driver = new ScriptedFileDialog(LearnerFolder);
            classes.ExportCourseClassSrcReportForStudent(target, Titration, "滴定");
            Until(() => File.Exists(file));
            Assert.Equal(report.Replace("\n", "\r\n"), File.ReadAllText(file));
        }

        // The same resource in another course is another run.
        File.Delete(file);
        Report("2026030117", "平台后来的报告\n【1.1】装液————\n————————————");
        GeneralSrcOpDataManager.dicFromSrcPathToSrcOpData[Titration].appid = TitrationId;
        FileDialog.Driver = new ScriptedFileDialog(LearnerFolder);
        classes.ExportCourseClassSrcReportForStudent(target, Titration, "滴定", "other-course");
        Until(() => File.Exists(file));
        // What was not done is named as in the report that is saved in the lesson.
        Assert.Equal("平台后来的报告\r\n【1.1】装液——未完成\r\n————————————", File.ReadAllText(file));
    }
}
