/*
 * Times two things that grow with a class: turning the scores of 500 learners into statistics and
 * a table, and listing a course of 1,000 scored resources in the class window. Both inputs are
 * made up as text by Scores and Course and go through the ordinary parsers. The list is judged by
 * its time and also by how many row objects were made for it.
 */
using System.Diagnostics;
using System.Text;
using Engine.Content;
using Engine.Files;
using Engine.Interface;
using Player.Accounts;
using Player.CourseModel;
using Player.Shell;

namespace Bench;

/// <summary>A large class: its scores as statistics and as a table, and a course with much that is scored.</summary>
internal static class ClassBench
{
    private const int Students = 500, Steps = 40, Resources = 1000;

    public static void Run() => Measure.InEngine(() =>
    {
        var text = Scores();
        // The accounts s0 to s499 are the same as the usernames that Scores writes, so each result
        // has its learner.
        var target = new CourseClass { name = "班", students = [.. Enumerable.Range(0, Students).Select(i => new ClassStudent { account = $"s{i}", username = $"学生{i}" })] };
        var classes = Store.Create("Element")!.Add<CourseClassManager>();
        Measure.Report($"statistics and table of {Students} learners with {Steps} steps", Measure.Time(() =>
        {
            // The statistics are kept by source path; clearing them makes the parse below start
            // from nothing for "a".
            target.dicFromSrcPathToSrcStatisticsDatas.Clear();
            classes.ParseCourseClassSrcInfo(target, "a", Json.Parse(text));
            CourseClassManager.CsvOf(target, target.dicFromSrcPathToSrcStatisticsDatas["a"], "滴定");
        }, 1), 1000, "ms");

        Engine.Base.Screen.Resize(1920, 1080);
        var screen = Store.Create("Element")!;
        screen.Add<Canvas>();
        var window = Store.Create("CourseClassManagerUI", screen)!.Get<CourseClassManagerUI>()!;
        window.Owner.Get<Rect>()!.Dock = "fill";
        Measure.Frame();
        var course = new QVCourse("http://127.0.0.1/large.course");
        course.LoadCourseXML(Course());
        window.InitializeCourseClassWindows(new() { course = course, loaded = true });
        // Starts after the course is parsed and the window set up, so that only unfolding, listing
        // and the two frames count.
        var begun = Stopwatch.GetTimestamp();
        foreach (var chapter in course.SubjectsList.OfType<QVChapter>()) chapter.IsFolding = false;
        window.LoadCourseCatelogManageWindow(course, isUpdate: true);
        // The panel is laid out in the first frame that shows it, and filled in the next.
        Measure.Frame();
        Measure.Frame();
        Measure.Report($"a class's course with {Resources} scored resources listed", Stopwatch.GetElapsedTime(begun).TotalMilliseconds, 500, "ms");
        Measure.Report("rows that were made for it", window.Owner.GetAllBelow<ClassTreeRow>(inactiveToo: true).Count(), 40, "");
    });

    private static string Scores()
    {
        var steps = string.Join(',', Enumerable.Range(0, Steps).Select(i => $$"""{"seq":{{i}},"title":"步骤 {{i}}","score":1.5,"maxScore":2.5}"""));
        // The space between the last two braces is needed: with two dollar signs, a pair of
        // closing braces would be read as the end of an interpolation. The text holds 500 × 40 =
        // 20,000 steps.
        return $$"""{"srcDetail":[{{string.Join(',', Enumerable.Range(0, Students).Select(i => $$"""{"userName":"学生{{i}}","processData":{"username":"s{{i}}","score":60,"steps":[{{steps}}]} }"""))}}]}""";
    }

    private static string Course()
    {
        var text = new StringBuilder("<course><content>");
        for (var i = 0; i < Resources; i++)
        {
            // A new chapter with one subject begins at every 50th resource, which gives 20 of
            // each. At 0 there is nothing to close yet; at 50 the first pair is closed and chapter
            // 2 opened.
            if (i % 50 == 0) text.Append(i == 0 ? "" : "</subject></chapter>").Append($"<chapter name=\"第 {i / 50 + 1} 章\"><subject name=\"主题 {i / 50 + 1}\">");
            text.Append($"<src id=\"{i}-score\" name=\"任务 {i}\" url=\"[VLVR]/{i}[iani]\" />");
        }
        return text.Append("</subject></chapter></content></course>").ToString();
    }
}
