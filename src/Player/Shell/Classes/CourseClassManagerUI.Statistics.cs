using Engine.Interface;
using Engine.Scenes;
using Player.Accounts;
using Player.Core;
using Player.CourseModel;

namespace Player.Shell;

// How the class did at a resource, as charts and as texts.
public sealed partial class CourseClassManagerUI
{
    /// <summary>So many learners have room in the charts.</summary>
    private const int MostStudents = 50;

    [Part("Statistics")] public SceneObject statisticsScrollViewRT = null!;
    [Part("Statistics/TitlePanel/Text")] public Label statisticsTitle = null!;
    [Part("Statistics/TitlePanel/BackBtn")] public Button backBtn = null!;

    /// <summary>For teachers: the points of each learner, and in each step.</summary>
    [Part("Totals")] public SceneObject teacher_totalScoresOfStudentsRT = null!;
    [Part("Steps")] public SceneObject teacher_stepsScoresOfStudentsRT = null!;
    [Part("Averages")] public SceneObject teaStu_stepsAvgScoresRT = null!;
    [Part] public Table studentsTable = null!, stepsTable = null!;
    [Part] public Label noScores = null!;

    /// <summary>Whose statistics are shown, or on their way.</summary>
    internal QVSource? ShownSource { get; private set; }

    public void CloseCourseCatelogManageWindow()
    {
        ShownSource = null;
        statisticsScrollViewRT.Active = false;
        courseClassChapterItemParent.Refresh();
    }

    /// <summary>Shows the statistics of a resource that the class has.</summary>
    public void LoadCourseClassSrcStatisticsWindow(CourseClass target, string srcName, string srcPath)
    {
        statisticsScrollViewRT.Active = true;
        statisticsTitle.Text = srcName;
        statisticsScrollViewRT.GetBelow<ScrollView>()!.VerticalPosition = 1;
        var data = target.dicFromSrcPathToSrcStatisticsDatas.GetValueOrDefault(srcPath);
        var forTeacher = target.iAmTeacher && data is { studentsNames.Length: > 0 };
        teacher_totalScoresOfStudentsRT.Active = forTeacher;
        teacher_stepsScoresOfStudentsRT.Active = forTeacher && data!.stepsNames.Length > 0 && data.studentsStepsScores.Length > 0;
        teaStu_stepsAvgScoresRT.Active = data is { stepsNames.Length: > 0, stepsAvgScores.Length: > 0 } && (forTeacher || !target.iAmTeacher);
        (studentsTable.Owner.Active, stepsTable.Owner.Active) = (teacher_totalScoresOfStudentsRT.Active, teaStu_stepsAvgScoresRT.Active);
        noScores.Text = target.iAmTeacher ? "还没有人提交过这个资源的成绩" : "你还没有提交过这个资源的成绩";
        noScores.Owner.Active = !teacher_totalScoresOfStudentsRT.Active && !teaStu_stepsAvgScoresRT.Active;
        if (forTeacher && data!.studentsNames.Length > MostStudents) TipsWinManager.Tell("由于界面所限，图表仅展示前五十名学生的状态,完整详情可通过下载报告进行查看");
        if (forTeacher) LoadTotalScoresOfStudentsWindows(data!.studentsNames, data.studentsScores);
        if (teacher_stepsScoresOfStudentsRT.Active) LoadStepsScoresOfStudentsWindows(data!.studentsNames, data.stepsNames, data.studentsStepsScores);
        if (teaStu_stepsAvgScoresRT.Active) LoadstepsAvgScoresWindows(data!.stepsNames, data.stepsAvgScores);
    }

    public void LoadTotalScoresOfStudentsWindows(string[] names, float[] scores)
    {
        var chart = teacher_totalScoresOfStudentsRT.GetBelow<BarChart>(inactiveToo: true)!;
        (chart.Names, chart.Values) = (names, scores[..Math.Min(scores.Length, MostStudents)]);
        studentsTable.Clear();
        for (var i = 0; i < chart.Values.Length; i++) studentsTable.AddRow($"{i + 1}", names[i], $"{scores[i]}");
    }

    public void LoadStepsScoresOfStudentsWindows(string[] names, string[] steps, float[,] scores)
    {
        var chart = teacher_stepsScoresOfStudentsRT.GetBelow<HeatMap>(inactiveToo: true)!;
        var count = Math.Min(scores.GetLength(0), MostStudents);
        (chart.Names, chart.Rows) = (names, steps);
        chart.Values = [.. from step in Enumerable.Range(0, steps.Length) from student in Enumerable.Range(0, count) select scores[student, step]];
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
        ShownSource = source;
        courseClassChapterItemParent.Refresh();
        // A teacher sees what has been handed in by now.
        Classes.GetCourseClassSrcInfo(target, source.OriUrl!, () =>
        {
            if (this != null && target == curCourseClass && source == ShownSource) LoadCourseClassSrcStatisticsWindow(target, source.Name, source.OriUrl!);
        }, source.ID, forceRefresh: target.iAmTeacher, () =>
        {
            if (this != null && source == ShownSource) CloseCourseCatelogManageWindow();
        });
    }

    internal void Export(QVSource source)
    {
        if (curCourseClass is not { } target) return;
        if (!target.iAmTeacher) Classes.ExportCourseClassSrcReportForStudent(target, source.OriUrl!, source.Name);
        else Classes.GetCourseClassSrcInfo(target, source.OriUrl!, () => Classes.ExportCourseClassSrcInfoCsvForTeacher(target, source.OriUrl!, source.Name), source.ID, forceRefresh: false);
    }
}
