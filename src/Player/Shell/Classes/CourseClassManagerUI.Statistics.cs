using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Accounts;
using Player.Core;
using Player.CourseModel;
using Player.CourseModel.Records;

namespace Player.Shell;

// How the class did at a resource, as charts and as texts.
public sealed partial class CourseClassManagerUI
{
    /// <summary>So many learners have room in the charts.</summary>
    private const int MostStudents = 50;
    private const float Pass = 60;
    private const string NotHandedIn = "未提交";

    /// <summary>Seconds that the old figures stay while new ones are on their way. Longer, they would be taken for the new ones.</summary>
    private const double Patience = 0.3;

    [Part("Statistics")] public SceneObject statisticsScrollViewRT = null!;
    [Part("Statistics/TitlePanel/Text")] public Label statisticsTitle = null!;
    [Part("Statistics/TitlePanel/BackBtn")] public Button backBtn = null!;

    /// <summary>For teachers: the points of each learner, and in each step.</summary>
    [Part("Figures")] public SceneObject figures = null!;
    [Part("Totals")] public SceneObject teacher_totalScoresOfStudentsRT = null!;
    [Part("Steps")] public SceneObject teacher_stepsScoresOfStudentsRT = null!;
    [Part("Averages")] public SceneObject teaStu_stepsAvgScoresRT = null!;
    [Part] public Table studentsTable = null!, stepsTable = null!;
    [Part] public Label noScores = null!;

    /// <summary>Whose statistics are shown, or on their way.</summary>
    internal QVSource? ShownSource { get; private set; }

    private readonly HashSet<QVSource> exporting = [];

    /// <summary>When they were asked for, if they are on their way.</summary>
    private double? asked;

    /// <summary>What the learner had handed in there when they were asked for.</summary>
    private SrcOpData? counted;

    public void CloseCourseCatelogManageWindow()
    {
        (ShownSource, asked) = (null, null);
        statisticsScrollViewRT.Active = false;
        courseClassChapterItemParent.Refresh();
    }

    /// <summary>Shows the statistics of a resource that the class has.</summary>
    public void LoadCourseClassSrcStatisticsWindow(CourseClass target, string srcName, string srcPath)
    {
        statisticsScrollViewRT.Active = true;
        statisticsTitle.Text = srcName;
        statisticsScrollViewRT.GetBelow<ScrollView>()!.VerticalPosition = 1;
        Draw(target, srcPath);
        if (figures.Active && target.dicFromSrcPathToSrcStatisticsDatas[srcPath].studentsNames.Length > MostStudents) TipsWinManager.Tell("由于界面所限，图表仅展示前五十名学生的状态,完整详情可通过下载报告进行查看");
    }

    private void Draw(CourseClass target, string srcPath)
    {
        var data = target.dicFromSrcPathToSrcStatisticsDatas.GetValueOrDefault(srcPath);
        var forTeacher = target.iAmTeacher && data is not null && data.haveRecords.Contains(true);
        figures.Active = teacher_totalScoresOfStudentsRT.Active = forTeacher;
        teacher_stepsScoresOfStudentsRT.Active = forTeacher && data!.stepsNames.Length > 0 && data.studentsStepsScores.Length > 0;
        teaStu_stepsAvgScoresRT.Active = data is { stepsNames.Length: > 0, stepsAvgScores.Length: > 0 } && (forTeacher || !target.iAmTeacher);
        (studentsTable.Owner.Active, stepsTable.Owner.Active) = (teacher_totalScoresOfStudentsRT.Active, teaStu_stepsAvgScoresRT.Active);
        noScores.Text = target.iAmTeacher ? "还没有人提交过这个资源的成绩" : "你还没有提交过这个资源的成绩";
        noScores.Owner.Active = !teacher_totalScoresOfStudentsRT.Active && !teaStu_stepsAvgScoresRT.Active;
        if (data is null) return;
        var names = data.NamesApart(target.students);
        if (forTeacher)
        {
            ShowFigures(data);
            // Who has not come yet has not failed.
            LoadTotalScoresOfStudentsWindows(names, [.. data.studentsScores.Select((score, student) => data.haveRecords[student] ? score : float.NaN)]);
        }
        if (teacher_stepsScoresOfStudentsRT.Active)
        {
            var scores = (float[,])data.studentsStepsScores.Clone();
            for (var student = 0; student < scores.GetLength(0); student++)
                for (var step = 0; step < scores.GetLength(1); step++)
                    if (!data.haveRecords[student] || data.Unasked.Contains((student, step))) scores[student, step] = float.NaN;
            LoadStepsScoresOfStudentsWindows(names, data.stepsNames, scores);
            teacher_stepsScoresOfStudentsRT.GetBelow<HeatMap>()!.Most = data.stepsFullScores;
        }
        if (!teaStu_stepsAvgScoresRT.Active) return;
        // A learner finds only what he has handed in himself.
        var isOwn = !forTeacher && data.haveRecords is [true];
        teaStu_stepsAvgScoresRT.GetBelow<Label>()!.Text = isOwn ? $"我的得分：{data.studentsScores[0]:0.#}" : forTeacher && data.haveRecords.Contains(false) ? "步骤均分（未提交的按 0 分计）" : "步骤均分";
        ShowAverages(data);
        stepsTable.Owner.Children[0].GetAllBelow<Label>()[^1].Text = isOwn ? "得分" : "均分";
    }

    /// <summary>All of them count only who has handed in.</summary>
    private void ShowFigures(SrcStatisticsData data)
    {
        var scores = data.studentsScores.Where((_, student) => data.haveRecords[student]).ToList();
        var failed = scores.Count(static score => score < Pass);
        Write("Average", $"{scores.Average():0.#}");
        Write("Best", $"{scores.Max():0.#}");
        Write("Failed", $"{failed} 人").Color = Theme.ColorOf(failed > 0 ? "err" : "text1");
        Write("HandedIn", $"{data.haveRecords.Count(has => has)} / {data.haveRecords.Length}");

        Label Write(string name, string text)
        {
            var label = figures.Find(name + "/Value")!.Get<Label>()!;
            label.Text = text;
            return label;
        }
    }

    public void LoadTotalScoresOfStudentsWindows(string[] names, float[] scores)
    {
        var chart = teacher_totalScoresOfStudentsRT.GetBelow<BarChart>(inactiveToo: true)!;
        (chart.Names, chart.Values) = (names, scores[..Math.Min(scores.Length, MostStudents)]);
        studentsTable.Clear();
        for (var i = 0; i < chart.Values.Length; i++) studentsTable.AddRow($"{i + 1}", names[i], float.IsNaN(scores[i]) ? NotHandedIn : $"{scores[i]}");
    }

    public void LoadStepsScoresOfStudentsWindows(string[] names, string[] steps, float[,] scores)
    {
        var chart = teacher_stepsScoresOfStudentsRT.GetBelow<HeatMap>(inactiveToo: true)!;
        var count = Math.Min(scores.GetLength(0), MostStudents);
        (chart.Names, chart.Rows) = (names, steps);
        chart.Values = [.. from step in Enumerable.Range(0, steps.Length) from student in Enumerable.Range(0, count) select scores[student, step]];
    }

    private void ShowAverages(SrcStatisticsData data)
    {
        LoadstepsAvgScoresWindows(data.stepsNames, data.stepsAvgScores);
        var rows = stepsTable.Owner.Children.ToArray().Select(row => row.Get<TableRow>()).OfType<TableRow>().ToArray();
        for (var step = 0; step < rows.Length && step < data.stepsFullScores.Length; step++)
        {
            if (data.stepsFullScores[step] <= 0) continue;
            rows[step].cells[^1] += $" / {data.stepsFullScores[step]:0.#}";
            rows[step].Show();
        }
    }

    public void LoadstepsAvgScoresWindows(string[] steps, float[] averages)
    {
        var chart = teaStu_stepsAvgScoresRT.GetBelow<BarChart>(inactiveToo: true)!;
        (chart.Names, chart.Values) = (steps, averages);
        stepsTable.Clear();
        for (var i = 0; i < averages.Length; i++) stepsTable.AddRow($"{i + 1}", i < steps.Length ? steps[i] : "", CourseClassManager.FormatStepScore(averages[i]));
    }

    internal void ShowStatistics(QVSource source)
    {
        if (curCourseClass is not { } target) return;
        (ShownSource, asked, counted) = (source, Time.Now, CourseClassManager.JustHandedIn(source.OriUrl!));
        courseClassChapterItemParent.Refresh();
        // A teacher sees what has been handed in by now.
        Classes.GetCourseClassSrcInfo(target, source.OriUrl!, () =>
        {
            if (this == null || target != curCourseClass || source != ShownSource) return;
            asked = null;
            LoadCourseClassSrcStatisticsWindow(target, source.Name, source.OriUrl!);
        }, source.ID, forceRefresh: target.iAmTeacher, () =>
        {
            if (this != null && source == ShownSource) CloseCourseCatelogManageWindow();
        });
    }

    private void HideOldFigures()
    {
        if (asked < Time.Now - Patience) statisticsScrollViewRT.Active = false;
    }

    /// <summary>Who hands something in while the statistics of it are open finds it there.</summary>
    private void CountWhatWasHandedIn()
    {
        if (ShownSource is not { } shown || curCourseClass is not { iAmTeacher: false }) return;
        if (CourseClassManager.JustHandedIn(shown.OriUrl!) is { } last && last != counted) ShowStatistics(shown);
    }

    /// <summary>Whether what the class did there is being asked for, to be saved.</summary>
    internal bool IsExporting(QVSource source) => exporting.Contains(source);

    internal void Export(QVSource source)
    {
        if (curCourseClass is not { } target || !exporting.Add(source)) return;
        courseClassChapterItemParent.Refresh();
        if (!target.iAmTeacher) Classes.ExportCourseClassSrcReportForStudent(target, source.OriUrl!, source.Name, source.ID, End);
        // The table bears the time at which it is made: what stands in it is asked for then, and the charts beside it say the same.
        else Classes.GetCourseClassSrcInfo(target, source.OriUrl!, () =>
        {
            End();
            if (this != null && asked is null && target == curCourseClass && source == ShownSource) Draw(target, source.OriUrl!);
            Classes.ExportCourseClassSrcInfoCsvForTeacher(target, source.OriUrl!, source.Name);
        }, source.ID, forceRefresh: true, End);

        void End()
        {
            exporting.Remove(source);
            if (this != null) courseClassChapterItemParent.Refresh();
        }
    }
}
