using System.Diagnostics;
using System.Text;
using Engine.Content;
using Engine.Interface;
using Player.CourseModel;
using Player.Courses;

namespace Bench;

internal static class CourseBench
{
    public static void Run()
    {
        Measure.InEngine(() =>
        {
            Engine.Base.Screen.Resize(1920, 1080);
            string small = Course(500), large = Course(5000);
            // Ten small ones are kept, or the collector would make light work of them.
            var kept = new QVCourse[10];
            var ten = Measure.Time(() => { for (var i = 0; i < kept.Length; i++) kept[i] = Read(small); }, 10);
            Measure.Report("a course of 5,000 resources read, times one of 500", Measure.Time(() => kept[0] = Read(large), 10) / ten * kept.Length, 12, "x");

            var screen = Store.Create("Element")!;
            screen.Add<Canvas>();
            var window = Store.Create("CourseListWin", screen)!.Get<CourseListWin>()!;
            var cache = Store.Create("CourseSrcCacheWin", screen)!.Get<CourseSrcCacheWin>()!;
            Measure.Frame();
            window.Open(Read(large));
            Measure.Frame();
            var typed = 0;
            // Letters that most names hold, few hold and none holds, and all gone again.
            Measure.Report("a search keystroke in 5,000 resources, with its frame", Measure.Time(() =>
            {
                window.search!.Text = new[] { "z", "zg", "zgb", "zgbx", "" }[typed++ % 5];
                Measure.Frame();
            }, 50), 16.6, "ms");

            var course = Read(Course(2000));
            var begun = Stopwatch.GetTimestamp();
            cache.InitializeCourseCache(course);
            Measure.Frame();
            Measure.Frame();
            Measure.Report("the cache window lists 2,000 resources", Stopwatch.GetElapsedTime(begun).TotalMilliseconds, 1000, "ms");
            cache.curFocusSrcKey = course.CacheSrcDic.Keys.First();
            var part = 0f;
            Measure.Report("a report of progress in it, with its frame", Measure.Time(() =>
            {
                cache.UpdateProgress(part = (part + 0.01f) % 1);
                Measure.Frame();
            }, 200), 1, "ms");
            SearchEverything();
        });
    }

    private static void SearchEverything()
    {
        for (var i = 0; i < 20_000; i++) SrcIndex.Current.Add(new QVPicture($"[VLVR]/pictures/重点滴定曲线{i}.png"));
        var dictionary = Store.Create("Element")!.Add<SrcDictionary>();
        Measure.Report("20,000 known resources searched", Measure.Time(() =>
        {
            dictionary.ClearResultList();
            dictionary.SearcFromLibByText("dq", static _ => { }).MoveNext();
        }, 10), 50, "ms");
    }

    private static QVCourse Read(string text)
    {
        var course = new QVCourse("http://127.0.0.1/large.course");
        course.LoadCourseXML(text);
        return course;
    }

    private static string Course(int resources)
    {
        var text = new StringBuilder("<course><content>");
        for (var i = 0; i < resources; i++)
        {
            if (i % 100 == 0) text.Append(i == 0 ? "" : "</subject></chapter>").Append($"<chapter name=\"第 {i / 100 + 1} 章\"><subject name=\"主题\">");
            text.Append($"<src id=\"{i}\" name=\"{(i % 50 == 0 ? "中国标准" : "重点滴定曲线")} {i}\" url=\"[VLVR]/pictures/{i}.png\"><intro>怎样读数</intro></src>");
        }
        return text.Append("</subject></chapter></content></course>").ToString();
    }
}
