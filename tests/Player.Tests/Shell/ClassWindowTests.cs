/*
 * Drives the window of course classes through its rows and buttons, as a teacher or as a learner,
 * and checks tree, charts, tables and saved files. The constructor writes a small course and
 * serves it from a local file server; Enter signs in, loads the main scene, scripts the lists of
 * classes and members, and opens the window. A test then chooses a class with Item and works on
 * its tree with Row. Answers to statistics and reports are set up by the tests themselves, some
 * held back by a TaskCompletionSource to show that late data does not displace what was chosen
 * since.
 */
using Engine.Base;
using Engine.Files;
using Engine.Interface;
using Engine.Tests;
using LocalServer;
using Player.Core;
using Player.CourseModel;
using Player.CourseModel.Records;
using Player.Shell;
using Player.Tests.Accounts;

namespace Player.Tests.Shell;

/// <summary>The window of the classes, with a course that has chapters, a subject beside them, and resources with and without marks.</summary>
public sealed class ClassWindowTests : AccountTest
{
    /// <summary>
    /// The resources whose id ends in -score are the ones the tree shows; 指导书 has no such mark and
    /// gets no row. One subject has no resources, and one stands beside the chapter.
    /// </summary>
    private const string Course = """
        <course id="c" name="分析化学">
          <content>
            <chapter name="第一章"> <subject name="滴定"> <src id="a-score" name="滴定任务" url="[VLVR]/a[iani]" /> <src id="b" name="指导书" url="[VLVR]/b.txt" /> </subject> <subject name="读数" /> </chapter>
            <subject name="胃痛病人的问诊"> <src id="t-score" name="问诊" url="[VLVR]/t[iani]" /> </subject>
          </content>
        </course>
        """;

    private readonly string served;
    /// <summary>
    /// Serves the folder that holds the course. Enter makes its root the prefix for network
    /// resources, so the course path of a class is read from here.
    /// </summary>
    private readonly FileServer files;

    public ClassWindowTests()
    {
        served = Path.Combine(LearnerFolder, "served");
        // The path below the folder must match the one that Class gives by default.
        Disk.Write(Path.Combine(served, "courses/c.course"), Course);
        files = new(served);
    }

    /// <summary>
    /// The file server is stopped first, because its folder lies in the learner's folder, which the
    /// base class looks after.
    /// </summary>
    public override void Dispose()
    {
        files.Dispose();
        base.Dispose();
    }

    private static AccountManagerUI Page => AccountManagerUI.Instance!;
    private static CourseClassManagerUI Window => CourseClassManagerUI.Instance!;

    /// <summary>
    /// Puts ready-made class objects into the server's answer; without arguments the list is empty.
    /// The blank between the closing braces keeps them from being read as the end of an inserted
    /// value.
    /// </summary>
    private static string ListOf(params string[] classes) => $$"""{"code":1,"result":{"courseClasses":[{{string.Join(',', classes)}}]} }""";

    /// <summary>
    /// Enter signs in as T2011, so the default makes that user a teacher of the class. With teacher
    /// x the same user is a learner, which changes what the window offers and exports.
    /// </summary>
    private static string Class(string id, string path = "[VLVR]/courses/c.course", string teacher = "T2011", string end = "") =>
        $$"""{"id":"{{id}}","name":"{{id}} 班","startDate":"2026-09-01","endDate":"{{end}}","rightDesc":"12 人","courseID":"c","courseName":"分析化学","coursePath":"{{path}}","teachers":[{"account":"{{teacher}}","userName":"陈明远"},{"account":"x","userName":"周蕙"}]}""";

    private void Enter(params string[] classes)
    {
        Screen.Resize(1920, 1080);
        Assert.Equal("done", SignIn("T2011"));
        BuiltInScenes.AddMain();
        Frames(3);
        WebRequestUtility.hostUrl = Server.Root;
        QVSrcCell.netUrlPrefix = files.Root;
        // These two answers stand for the whole test. One that is set up later with Times(1) goes
        // before them for a single request.
        Server.On("/user/getCourseClassesList").Answer(200, ListOf(classes));
        Server.On("/user/getCourseClassSimpleInfo").Answer(200, """{"code":1,"result":{"courseClassDetail":{"students":[{"account":"s1","username":"甲"}]}}}""");
        Page.courseClassSelectBtn.Submit();
        // Checked without a frame in between: the window is shown and marked as loading as soon as
        // the button is pressed.
        Assert.Equal((true, 1f), (Window.loadingCourseClassList, Window.Owner.Get<Group>()!.Alpha));
        Until(() => !Window.loadingCourseClassList);
    }

    /// <summary>
    /// The entry of a class, in the order in which the server listed them.
    /// </summary>
    private static Button Item(int index) => Window.courseClassItemParent.Owner.Children[index].Get<Button>()!;

    /// <summary>
    /// The texts of the rows from top to bottom. What lies in a closed chapter is not among them:
    /// this course gives three rows with its chapter closed and six with it open.
    /// </summary>
    private static string[] Tree => [.. Rows().Select(row => row.text.Text)];

    private static IEnumerable<ClassTreeRow> Rows() => Window.courseClassChapterItemParent.Owner.GetAllBelow<ClassTreeRow>();

    /// <summary>
    /// Throws when the row is missing, so the chapter has to be opened before one of its resources
    /// can be asked for.
    /// </summary>
    private static ClassTreeRow Row(string name) => Rows().First(row => row.text.Text == name);

    [Fact]
    public void AClassShowsWhatIsScoredAndARefreshKeepsWhatIsOpen()
    {
        // The first class ends today, reckoned from the clock so that the test holds on any day,
        // and already counts as finished. The second is still running, and the third has no course
        // path.
        Enter(Class("一", end: $"{Time.LocalNow.Date:yyyy-MM-dd}"), Class("二", end: "2999-01-01"), Class("三", path: "", end: "2999-01-01"));
        string Text(int item, string path) => Item(item).Owner.Find(path)!.Get<Label>()!.Text;
        Assert.Equal(("一 班", "【课程】分析化学", "【教师】陈明远、周蕙", "12 人"), (Text(0, "Name"), Text(0, "IntroPanel/Course"), Text(0, "IntroPanel/Teacher"), Text(0, "RightTextBG/RightText")));
        Assert.StartsWith("【结课】", Text(0, "IntroPanel/TermDate"));
        Assert.StartsWith("【进行】", Text(1, "IntroPanel/TermDate"));

        Item(1).Submit();
        Until(() => Tree.Length > 0);
        Assert.Equal(["第一章", "胃痛病人的问诊", "问诊"], Tree);
        // The first child of an entry is its mark; choosing the second class must light that one
        // alone.
        Assert.Equal([false, true, false], Enumerable.Range(0, 3).Select(i => Item(i).Owner.Children[0].Active));
        Row("第一章").Owner.Get<Button>()!.Submit();
        Assert.Equal(["第一章", "滴定", "滴定任务", "读数", "胃痛病人的问诊", "问诊"], Tree);
        // The note stands at 滴定, where 指导书 is left out, and not at 读数, which has no resources to
        // leave out.
        Assert.Equal(("（子目录仅显示计分资源，可点主题课程学习本节其它资源）", ""), (Row("滴定").note.Text, Row("读数").note.Text));
        Window.updateCourseClassInfoBtn.Submit();
        // The first request came from choosing the class, the second from the update. The half
        // second after it lets the tree be built anew; six rows then mean that the chapter has
        // stayed open.
        Until(() => Server.Calls.Count(call => call.Path == "/user/getCourseClassSimpleInfo") == 2);
        Seconds(0.5);
        Assert.Equal(6, Tree.Length);

        Item(2).Submit();
        // The tree of the class before is cleared at once, not when the fault of the new one is
        // reported.
        Assert.Empty(Tree);
        Until(() => Tip == "课程班的课程为空。");
        Window.CloseWindow();
        Assert.Equal((0f, 1f), (Window.Owner.Get<Group>()!.Alpha, Page.secondLevelWindowsTrans[0].Get<Group>()!.Alpha));
    }

    /// <summary>
    /// Whatever goes wrong with a request, the waiting must end and the user be told why. A class
    /// that was refused can be chosen again.
    /// </summary>
    [Fact]
    public void ARefusedOrLostListEndsTheWaiting()
    {
        Enter(Class("一"));
        // Meant for one request, so the second press on the same class gets the normal answer.
        Server.On("/user/getCourseClassSimpleInfo").Times(1).Answer(200, """{"code":0,"errMsg":"忙"}""");
        Item(0).Submit();
        Until(() => !Window.courseClassFunctionPanel.Active);
        Assert.Equal("获取课程班“一”信息出错。忙", Tip);
        Item(0).Submit();
        Until(() => Tree.Length > 0);
        // Two kinds of failure: an answer that refuses, and a connection that breaks. The empty
        // text selects the second.
        foreach (var (answer, tip) in new[] { ("""{"code":0,"errMsg":"忙"}""", "获取课程班列表出错。忙"), ("", "没有发现课程班！网络连接中断") })
        {
            var fault = Server.On("/user/getCourseClassesList").Times(1);
            if (answer.Length > 0) fault.Answer(200, answer);
            else fault.Refuse();
            // The window is closed and opened again because opening it is what asks for the list.
            Window.CloseWindow();
            Page.courseClassSelectBtn.Submit();
            Assert.StartsWith("请稍候，课程班列表加载中……", Tip);
            Until(() => !Window.loadingCourseClassList);
            Assert.StartsWith(tip, Tip);
            // The running dots belong to the message about loading and must not go on behind the
            // message about the failure.
            Assert.False(TipsWinManager.Instance!.dyEllipsis);
        }
    }

    /// <summary>
    /// The list is held back and then lost. Leaving the page takes the waiting message away, and
    /// the failure that comes afterwards must end the loading without a word.
    /// </summary>
    [Fact]
    public void WhoHasLeftThePageIsToldNothingOfItsList()
    {
        Enter(Class("一"));
        var gate = new TaskCompletionSource();
        Server.On("/user/getCourseClassesList").Times(1).After(gate.Task).Refuse();
        // No class is chosen: the list itself is fetched anew.
        Window.updateCourseClassInfoBtn.Submit();
        Assert.True(TipsWinManager.Instance!.dyEllipsis);
        Page.UpdateSecondLevelWindows(0);
        // Two frames let the page withdraw its message while the request is still held.
        Frames(2);
        Assert.Equal((false, ""), (TipsWinManager.Instance.dyEllipsis, Tip));
        gate.SetResult();
        Until(() => !Window.loadingCourseClassList);
        Assert.Equal("", Tip);
    }

    /// <summary>
    /// The charts are cut to fifty learners, the saved table is not. Besides, an answer for a
    /// resource that is no longer chosen is kept but not drawn.
    /// </summary>
    [Fact]
    public void FiftyOfFiftyOneLearnersAreDrawnAndOnlyForTheChosenResource()
    {
        Enter(Class("一"));
        Item(0).Submit();
        Until(() => Tree.Length > 0);
        Row("第一章").Owner.Get<Button>()!.Submit();
        // Learner i has i points in all, 1.5 in the first step and i % 4 in the second. The last
        // one, 50, therefore has 2.0 there, which the saved table must contain.
        var scores = string.Join(',', Enumerable.Range(0, 51).Select(i => $$"""{"userName":"学生{{i}}","processData":{"username":"s{{i}}","score":{{i}},"steps":[{"title":"一","score":1.5},{"title":"二","score":{{i % 4}} }]} }"""));
        var gate = new TaskCompletionSource();
        Server.On("/user/getCourseClassSrcInfo").Answer(200, $$"""{"code":1,"result":{"srcDetail":[{{scores}}]} }""");
        // Goes before the standing answer for one request: 问诊 gets an empty list, and gets it
        // late.
        Server.On("/user/getCourseClassSrcInfo").Times(1).After(gate.Task).Answer(200, """{"code":1,"result":{"srcDetail":[]}}""");
        Row("问诊").statisticsButton.Submit();
        // The held answer must be taken by 问诊 before the next resource is asked for; otherwise
        // 滴定任务 could be given it.
        Until(() => Server.Calls.Any(call => call.Path == "/user/getCourseClassSrcInfo"));
        Row("滴定任务").statisticsButton.Submit();
        Until(() => Window.statisticsScrollViewRT.Active);
        Assert.Equal("由于界面所限，图表仅展示前五十名学生的状态,完整详情可通过下载报告进行查看", TipsWinManager.Instance!.tipsString);
        // Fifty learners give 50 bars, 50 times 2 steps give 100 fields, and the averages have one
        // bar per step.
        Assert.Equal((50, 100, 2), (Window.teacher_totalScoresOfStudentsRT.GetBelow<BarChart>()!.Values.Length, Window.teacher_stepsScoresOfStudentsRT.GetBelow<HeatMap>()!.Values.Length, Window.teaStu_stepsAvgScoresRT.GetBelow<BarChart>()!.Values.Length));
        gate.SetResult();
        // Both answers are stored by resource path now, yet the title stays with the one chosen
        // last.
        Until(() => Window.curCourseClass!.dicFromSrcPathToSrcStatisticsDatas.Count == 2);
        Assert.Equal("滴定任务", Window.statisticsTitle.Text);

        FileDialog.Driver = new ScriptedFileDialog(LearnerFolder);
        Row("滴定任务").exportSrcButton.Submit();
        Until(() => File.Exists(Path.Combine(LearnerFolder, "滴定任务_实验报告.csv")));
        // Learner 50 is the fifty-first, the one that the charts leave out.
        Assert.Contains("学生50,1.5,2.0", File.ReadAllText(Path.Combine(LearnerFolder, "滴定任务_实验报告.csv")));
        Window.backBtn.Submit();
        Assert.False(Window.statisticsScrollViewRT.Active);
    }

    /// <summary>
    /// Figures on the screen must go as soon as others are asked for, even when the resource is the
    /// same.
    /// </summary>
    [Fact]
    public void TheFiguresBeforeAreNotTakenForThoseThatAreOnTheirWay()
    {
        Enter(Class("一"));
        Item(0).Submit();
        Until(() => Tree.Length > 0);
        Row("第一章").Owner.Get<Button>()!.Submit();
        Server.On("/user/getCourseClassSrcInfo").Answer(200, """{"code":1,"result":{"srcDetail":[]}}""");
        Row("问诊").statisticsButton.Submit();
        Until(() => Window.statisticsScrollViewRT.Active);
        // Another resource, and then the same one again, of which somebody may have handed something in meanwhile.
        for (var time = 0; time < 2; time++)
        {
            // A new gate for each round. The first round changes from 问诊 to 滴定任务; the second asks
            // for 滴定任务 again, whose figures are already there.
            var gate = new TaskCompletionSource();
            Server.On("/user/getCourseClassSrcInfo").Times(1).After(gate.Task).Answer(200, """{"code":1,"result":{"srcDetail":[]}}""");
            Row("滴定任务").statisticsButton.Submit();
            Seconds(1);
            // A second has passed with the answer still held, so old charts would be seen here if
            // they had been left standing.
            Assert.False(Window.statisticsScrollViewRT.Active);
            gate.SetResult();
            Until(() => Window.statisticsScrollViewRT.Active);
            Assert.Equal("滴定任务", Window.statisticsTitle.Text);
        }
    }

    /// <summary>
    /// A learner without a run is a gap and not a zero, in the figures, charts and tables alike.
    /// </summary>
    [Fact]
    public void WhoHasNotHandedInHasNotFailed()
    {
        Enter(Class("一"));
        Assert.True(Window.noChosenClass.Active);
        Item(0).Submit();
        Until(() => Tree.Length > 0);
        Assert.False(Window.noChosenClass.Active);
        // Two learners without any data of a run: the list is not empty, but there is nothing to
        // draw, so a note takes the place of the figures.
        Server.On("/user/getCourseClassSrcInfo").Answer(200, """{"code":1,"result":{"srcDetail":[{"userName":"甲"},{"userName":"乙"}]}}""");
        Row("问诊").statisticsButton.Submit();
        Until(() => Window.statisticsScrollViewRT.Active);
        Assert.Equal((true, "还没有人提交过这个资源的成绩", false), (Window.noScores.Owner.Active, Window.noScores.Text, Window.figures.Active));

        // The table asks again: it bears the time at which it is made.
        Server.On("/user/getCourseClassSrcInfo").Answer(200, """
            {"code":1,"result":{"srcDetail":[{"userName":"甲"},{"userName":"乙","processData":{"username":"b","score":90,"steps":[{"title":"一","score":4.5,"maxScore":5},{"title":"后加的","score":5,"maxScore":5}]}},
             {"userName":"丙","processData":{"username":"c","status":1,"score":59,"steps":[{"title":"一","score":3,"maxScore":5}]}}]}}
            """);
        FileDialog.Driver = new ScriptedFileDialog(LearnerFolder);
        // Who presses again while the platform thinks gets it once.
        for (var press = 0; press < 2; press++) Row("问诊").exportSrcButton.Submit();
        Until(() => File.Exists(Path.Combine(LearnerFolder, "问诊_实验报告.csv")));
        // The missing step leaves an empty field after the last comma, not a 0.
        Assert.Contains("\r\n丙,3.0,\r\n", File.ReadAllText(Path.Combine(LearnerFolder, "问诊_实验报告.csv")));

        Row("问诊").statisticsButton.Submit();
        Until(() => Window.figures.Active);
        // The average counts those who handed in: (90 + 59) / 2 = 74.5. With 甲 as a zero it would
        // be about 49.7. The last figure says that two of three have handed in.
        Assert.Equal(["74.5", "90", "1 人", "2 / 3"], Window.figures.Children.ToArray().Select(one => one.Find("Value")!.Get<Label>()!.Text));
        // NaN stands for no value, so 甲 keeps a place on the axis without a bar. Assert.Equal
        // takes one NaN as equal to another.
        Assert.Equal([float.NaN, 90, 59], Window.teacher_totalScoresOfStudentsRT.GetBelow<BarChart>()!.Values);
        // Nor has he who was never asked for a step.
        Assert.Equal([float.NaN, 4.5f, 3, float.NaN, 5, float.NaN], Window.teacher_stepsScoresOfStudentsRT.GetBelow<HeatMap>()!.Values);
        Assert.Equal(["未提交", "90", "59"], Cells(Window.studentsTable));
        // Both presses on the export button have led to one file.
        Assert.Single(Directory.GetFiles(LearnerFolder, "问诊*.csv"));
        Assert.Equal(["2.5 / 5", "2.5 / 5"], Cells(Window.stepsTable));

        // The list comes anew, and the class stays open with its scores.
        Page.courseClassSelectBtn.Submit();
        Until(() => !Window.loadingCourseClassList);
        // The entries are looked up again, since the list was fetched anew; the mark must be on
        // the same class as before.
        Assert.Equal((true, true, true), (Window.curCourseClass is not null, Window.statisticsScrollViewRT.Active, Item(0).Owner.Children[0].Active));

        // The last cell of each row, from top to bottom.
        static string[] Cells(Table table) => [.. table.Owner.GetAllBelow<TableRow>().Select(row => row.cells[^1])];
    }

    /// <summary>A teacher opens the charts when a test begins, and saves the table when it ends.</summary>
    [Fact]
    public void OpenChartsSayWhatTheSavedTableSays()
    {
        Enter(Class("一"));
        Item(0).Submit();
        Until(() => Tree.Length > 0);
        // Sets the answer that stands from now on; each number serves as name, account and score
        // of one learner. Calling it again replaces what later requests get.
        void HandIn(params int[] scores) => Server.On("/user/getCourseClassSrcInfo").Answer(200, $$"""{"code":1,"result":{"srcDetail":[{{string.Join(',', scores.Select(score => $$"""{"userName":"{{score}}","processData":{"username":"s{{score}}","score":{{score}},"steps":[]} }"""))}}]} }""");
        HandIn(50);
        Row("问诊").statisticsButton.Submit();
        Until(() => Window.figures.Active);
        // The charts are open with one learner when the second hands in. Nothing but the export
        // asks the server again.
        HandIn(50, 70);
        FileDialog.Driver = new ScriptedFileDialog(LearnerFolder);
        Row("问诊").exportSrcButton.Submit();
        Until(() => File.Exists(Path.Combine(LearnerFolder, "问诊_实验报告.csv")));
        // The charts have taken over the data fetched for the table, so the screen and the file
        // agree.
        Assert.Equal([50, 70], Window.teacher_totalScoresOfStudentsRT.GetBelow<BarChart>()!.Values);
    }

    /// <summary>The platform takes its time to register a run: the first one asked for may be the report before.</summary>
    [Fact]
    public void AnUpdateBringsTheOwnReportAnew()
    {
        // Teacher x makes the signed-in user a learner, for whom the export saves the own report
        // as text instead of a table of the class.
        Enter(Class("一", teacher: "x"));
        Item(0).Submit();
        Until(() => Tree.Length > 0);
        // The second file gets a number because the first still lies in the folder, so both
        // contents can be checked.
        foreach (var (report, file) in new[] { ("旧", "问诊_实验报告.txt"), ("新", "问诊_实验报告 (2).txt") })
        {
            Server.On("/user/getCourseClassSrcReport").Answer(200, $$"""{"code":1,"result":{"report":"{{report}}"} }""");
            FileDialog.Driver = new ScriptedFileDialog(LearnerFolder);
            Row("问诊").exportSrcButton.Submit();
            Until(() => File.Exists(Path.Combine(LearnerFolder, file)));
            Assert.Equal(report, File.ReadAllText(Path.Combine(LearnerFolder, file)));
            // After the update the next export must ask the server again and not reuse the report
            // it has fetched before.
            Window.updateCourseClassInfoBtn.Submit();
            Seconds(0.5);
        }
    }

    /// <summary>
    /// A learner sees the own scores here, and the open charts must follow a new result without a
    /// press or a new request.
    /// </summary>
    [Fact]
    public void OpenStatisticsCountWhatIsHandedIn()
    {
        Enter(Class("一", teacher: "x"));
        Server.On("/user/getCourseClassSrcInfo").Answer(200, """{"code":1,"result":{"srcDetail":[]}}""");
        Item(0).Submit();
        Until(() => Tree.Length > 0);
        Row("问诊").statisticsButton.Submit();
        Until(() => Window.statisticsScrollViewRT.Active);
        foreach (var points in new[] { 1.5f, 2 })
        {
            // The entry is stored under the resource's path as the course gives it. The total is
            // cut to a whole number, so 1.5 points count as 1, while the step keeps 1.5.
            GeneralSrcOpDataManager.dicFromSrcPathToSrcOpData["[VLVR]/t[iani]"] = new() { appid = "t-score", score = (int)points, steps = [new() { title = "一", OriScore = points }] };
            Frames(2);
            // The chart shows the points of the step, the label below checks the total: 1.5 beside
            // 1 in the first round, 2 beside 2 in the second.
            Assert.Equal([points], Window.teaStu_stepsAvgScoresRT.GetBelow<BarChart>()!.Values);
            Assert.Equal(($"我的得分：{(int)points}", "得分"), (Window.teaStu_stepsAvgScoresRT.GetBelow<Label>()!.Text, Window.stepsTable.Owner.Children[0].GetAllBelow<Label>()[^1].Text));
        }
        // How everybody did is for teachers.
        Assert.All([Window.figures, Window.teacher_totalScoresOfStudentsRT, Window.teacher_stepsScoresOfStudentsRT, Window.studentsTable.Owner], part => Assert.False(part.Active, part.Name));
    }
}
