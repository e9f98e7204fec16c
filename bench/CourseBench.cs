/*
 * Checks that the course list scales: opening a course of 5,000 resources against one of 500,
 * listing and updating 2,000 in the cache window, searching inside an open course, and searching
 * 20,000 known resources. All parts share one engine and the main scene, whose
 * ActiveSrcListManager opens and removes the courses, so their order matters: each leaves its
 * state to the next. Course writes the texts and Read parses them.
 */
using System.Diagnostics;
using System.Text;
using Engine.Content;
using Engine.Interface;
using Player.Core;
using Player.CourseModel;
using Player.Courses;
using Player.Hub;

namespace Bench;

internal static class CourseBench
{
    public static void Run()
    {
        Measure.InEngine(() =>
        {
            Engine.Base.Screen.Resize(1920, 1080);
            BuiltInScenes.AddMain();
            Measure.Frame();
            string small = Course(500), large = Course(5000);
            // One large course or ten small ones: either way 5,000 resources are kept alive in a
            // run, so that the collector has alike work on both sides. The result is for each
            // course, and ten times the resources should cost about ten times as much.
            Measure.Report("a course of 5,000 resources opened, times one of 500", Open(large, 1) / Open(small, 10), 12, "x");

            var screen = Store.Create("Element")!;
            screen.Add<Canvas>();
            var cache = Store.Create("CourseSrcCacheWin", screen)!.Get<CourseSrcCacheWin>()!;
            Search(Read(large));

            var course = Read(Course(2000));
            // The course is parsed before the clock starts, so only the window's work and its two
            // frames count.
            var begun = Stopwatch.GetTimestamp();
            cache.InitializeCourseCache(course);
            Measure.Frame();
            Measure.Frame();
            Measure.Report("the cache window lists 2,000 resources", Stopwatch.GetElapsedTime(begun).TotalMilliseconds, 1000, "ms");
            cache.curFocusSrcKey = course.CacheSrcDic.Keys.First();
            var part = 0f;
            Measure.Report("a report of progress in it, with its frame", Measure.Time(() =>
            {
                // Steps by a hundredth and wraps below 1, so that each report brings a new value.
                cache.UpdateProgress(part = (part + 0.01f) % 1);
                Measure.Frame();
            }, 200), 1, "ms");
            SearchEverything();
        });
    }

    /// <summary>Milliseconds for each of so many courses, from their texts to the frame that shows them. All are kept, or the collector would make light work of small ones.</summary>
    private static double Open(string text, int courses)
    {
        var (kept, runs) = (new QVCourse[courses], new List<double>());
        for (var run = 0; run < 40; run++)
        {
            // Adds up raw Stopwatch ticks of reading and the first frame alone; the 20 frames
            // after it and the removal are left out. GetElapsedTime(0, spent) turns the sum into
            // time.
            var spent = 0L;
            for (var i = 0; i < courses; i++)
            {
                var begun = Stopwatch.GetTimestamp();
                ActiveSrcListManager.Instance!.OpenSrcCell(kept[i] = Read(text));
                Measure.Frame();
                spent += Stopwatch.GetTimestamp() - begun;
                // What is put off until then is done in the frames that follow.
                for (var frame = 0; frame < 20; frame++) Measure.Frame();
                ActiveSrcListManager.Instance.ActionOfRemovingCurFocusSrcCell();
            }
            runs.Add(Stopwatch.GetElapsedTime(0, spent).TotalMilliseconds / courses);
        }
        runs.Sort();
        return runs[runs.Count / 2];
    }

    /// <summary>Letters that 2,000 names hold, few hold and none holds, and all gone again.</summary>
    private static void Search(QVCourse course)
    {
        ActiveSrcListManager.Instance!.OpenSrcCell(course);
        // Lets the work of opening settle, so that it is not taken for a slow search.
        for (var i = 0; i < 60; i++) Measure.Frame();
        var (cell, longest) = ((QVCourseUICell)course.MySrcUICell!, 0.0);
        foreach (var text in (string[])["z", "zg", "zgb", "", "zg", "zgbx", "", "z"])
        {
            cell.searchInputField.Text = text;
            // Watches 40 frames after each change, because the search need not answer in the first
            // one.
            for (var i = 0; i < 40; i++)
            {
                var begun = Stopwatch.GetTimestamp();
                Measure.Frame();
                longest = Math.Max(longest, Stopwatch.GetElapsedTime(begun).TotalMilliseconds);
            }
        }
        Measure.Report("the longest frame of a search that hits 2,000 resources", longest, 50, "ms");
    }

    private static void SearchEverything()
    {
        for (var i = 0; i < 20_000; i++) SrcIndex.Current.Add(new QVPicture($"[VLVR]/pictures/重点滴定曲线{i}.png"));
        var dictionary = Store.Create("Element")!.Add<SrcDictionary>();
        Measure.Report("20,000 known resources searched", Measure.Time(() =>
        {
            dictionary.ClearResultList();
            // The search is an iterator: nothing runs before MoveNext, which carries it to its
            // first yield. That stretch is what is timed, with the results of the run before
            // cleared.
            dictionary.SearcFromLibByText("dq", static _ => { }).MoveNext();
        }, 10), 50, "ms");
    }

    private static QVCourse Read(string text)
    {
        var course = new QVCourse("http://127.0.0.1/large.course");
        course.LoadCourseXML(text);
        return course;
    }

    /// <summary>A subject for every 16 or 17 resources, ten of them in a chapter.</summary>
    private static string Course(int resources)
    {
        var text = new StringBuilder("<course><content>");
        // Three subjects for every 50 resources: 500 give 30 subjects in 3 chapters, 5,000 give
        // 300 in 30.
        var subjects = resources * 3 / 50;
        for (int i = 0, subject = -1; i < resources; i++)
        {
            // Whole-number division spreads the subjects evenly. With 500 resources the second
            // begins at 17 (510 / 500 = 1), the third at 34 and the fourth at 50. The quotient
            // grows by at most one at a time, so one step of subject is enough.
            if (i * subjects / resources > subject)
            {
                if (subject >= 0) text.Append("</subject>");
                // The subject is closed above before its chapter is closed here. Subject 10 ends
                // the first chapter and opens the second; subject 0 has none to end.
                if (++subject % 10 == 0) text.Append(subject == 0 ? "" : "</chapter>").Append($"<chapter name=\"第 {subject / 10 + 1} 章\">");
                text.Append($"<subject name=\"主题 {subject + 1}\">");
            }
            // Two of every five names get the first wording, which makes 2,000 in the course of
            // 5,000 that is searched.
            text.Append($"<src id=\"{i}\" name=\"{(i % 5 < 2 ? "中国标准" : "重点滴定曲线")} {i}\" url=\"[VLVR]/pictures/{i}.png\"><intro>怎样读数</intro></src>");
        }
        return text.Append("</subject></chapter></content></course>").ToString();
    }
}
