/*
 * Checks that taking a course in repeatedly neither changes the teacher's files nor loses what the
 * copy already had. Write lays out a course whose entries lead to files in several folders,
 * Trouble is let loose between the takings, and Things reads back what the copy offers. In the end
 * the copy that went through it all has to equal one made afresh from the same disk.
 */
using Engine.Content;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;

namespace Player.Tests.Clumsy;

/// <summary>A teacher takes his course in again and again, whatever befalls its files meanwhile.</summary>
public sealed class CopiesTests : PlayerTest
{
    private readonly CourseSrcUtility utility;
    /// <summary>
    /// Success and failure both land here, so that Take can wait for either. It is emptied after
    /// each taking, or the next wait would end at once.
    /// </summary>
    private readonly List<string> answers = [];

    public CopiesTests()
    {
        var screen = Store.Create("Element")!;
        screen.Add<Canvas>();
        foreach (var name in (string[])["TipsWin", "MsgWin"]) Store.Create(name, screen);
        utility = new SceneObject("Courses").Add<CourseSrcUtility>();
        Frames(2);
    }

    public static IEnumerable<TheoryDataRow<int>> Orders => Games.Rows(20);

    [Theory, MemberData(nameof(Orders))]
    public void ACopyKeepsWhatItHasAndInTheEndIsAsNew(int order)
    {
        var (trouble, course) = (new Trouble(order, LearnerFolder, "site/files|_PanoSrc/|]/"), Path.Combine(LearnerFolder, "disk/my/own.course"));
        trouble.Tell(() =>
        {
            Write();
            Take();
            // Next(4, 12) gives 4 to 11 rounds, and about one in three takes the course in.
            for (var n = trouble.Random.Next(4, 12); n > 0; n--)
                if (trouble.Random.Next(3) == 0) Take();
                else trouble.Go("disk", mayHold: false);
            trouble.End();
            Take();
            // Things has to be read before the folder goes, since the next taking builds the copy
            // anew, and that one is the measure for the old.
            var (there, copy) = (Things(), Path.Combine(Folders.Persistent, "Custom/own"));
            Directory.Delete(copy, recursive: true);
            Take();
            Assert.Equal(Things(), there);
        });

        void Take()
        {
            if (!File.Exists(course)) return;
            trouble.Story.Add("he takes it in");
            var (own, before) = (Files(), Things());
            utility.CopySrcToPersitentPath(course, answers.Add, () => answers.Add("failed"));
            if (MsgWinManager.Instance!.isOpen) MsgWinManager.Instance.btn1!.onClick.Invoke();
            Until(() => answers.Count > 0);
            answers.Clear();
            Assert.Equal(own, Files());
            // Only the names are compared: a text may change with its source, but what once opened
            // from the copy may not vanish, even if its source is gone.
            Assert.Empty(before.Keys.Except(Things().Keys).Select(static thing => $"the copy had {thing}"));
            Assert.Empty(Directory.GetFileSystemEntries(Path.Combine(Folders.Persistent, "CustomArriving")));
        }

        Dictionary<string, string> Files() => Directory.GetFiles(Path.Combine(LearnerFolder, "disk"), "*", SearchOption.AllDirectories).ToDictionary(static file => file, File.ReadAllText);
    }

    /// <summary>All that opens from the copy, by the names that the course gives it.</summary>
    private static Dictionary<string, string> Things()
    {
        var things = new Dictionary<string, string>();
        if (Path.Combine(Folders.Persistent, "Custom/own/own.course") is var course && File.Exists(course)) Take(course);
        return things;

        void Take(string list)
        {
            foreach (var entry in Xml.Load(list).All("//subject | //src | //courseLine"))
            {
                var (url, name) = (entry.GetAttribute("url"), entry.GetAttribute("name"));
                // An address that does not lead into the Custom folder is no part of the copy, so
                // it does not count as something the copy has.
                if (url.Length == 0 || !url.Contains("/Custom/")) continue;
                // Lists are followed to their entries and not counted themselves. An empty one is
                // passed over, as it holds no XML to load.
                if (url.EndsWith(".subject") || url.EndsWith(".courseline"))
                {
                    if (File.Exists(url) && new FileInfo(url).Length > 0) Take(url);
                }
                else if (Directory.Exists(url))
                    foreach (var file in Directory.GetFiles(url, "*", SearchOption.AllDirectories)) Add($"{name}: {Path.GetRelativePath(url, file)}", file);
                else
                {
                    Add(name, url);
                    if (url.EndsWith(".pano")) Add(name + ": 1.jpg", url.Replace(".pano", "_PanoSrc/1.jpg"));
                    if (url.EndsWith(".html")) Add(name + ": x.png", Path.Combine(Path.GetDirectoryName(url)!, "files/x.png"));
                }
            }
        }

        void Add(string name, string file)
        {
            // Missing and empty files count as absent, so a file that was emptied in the copy is
            // noticed as lost.
            if (File.Exists(file) && File.ReadAllText(file) is { Length: > 0 } text) things[name] = text;
        }
    }

    private void Write()
    {
        var disk = Path.Combine(LearnerFolder, "disk");
        // Both a.txt and q.qzlib lie in two folders each, so a copy that went by file name alone
        // would mix up entry 1 with 2 and 11 with 12. Entries 9 and 10 are reached only through
        // the nested lists.
        foreach (var (path, text) in (ReadOnlySpan<(string, string)>)[
            ("my/own.course", $"""
                <course name="版1"><content><subject name="版1">
                  <src name="1" url="{disk}/my/a.txt"/><src name="2" url="{disk}/far/a.txt"/><src name="3" url="{disk}/far/b.txt"/><src name="4" url="{disk}/far/Lab[iani]"/>
                  <src name="5" url="{disk}/my/hall.pano"/><src name="6" url="{disk}/far/tour.pano"/><src name="7" url="{disk}/my/page.html"/><src name="8" url="{disk}/site/index.html"/>
                  <src name="11" url="{disk}/far/q.qzlib"/><src name="12" url="{disk}/more/q.qzlib"/>
                </subject><subject name="own" url="{disk}/far/own.subject"/></content><courseLines><courseLine name="line" url="{disk}/my/long.courseline"/></courseLines></course>
                """),
            ("my/a.txt", "版1 1"), ("far/a.txt", "版1 2"), ("far/b.txt", "版1 3"), ("far/Lab[iani]/Linux/Lab.iani", "版1 4"), ("far/Lab[iani]/film.mp4", "版1"),
            ("my/hall.pano", "{ \"版1\": 1 }"), ("my/hall_PanoSrc/1.jpg", "版1 5"), ("far/tour.pano", "{ \"版1\": 2 }"), ("far/tour_PanoSrc/1.jpg", "版1 6"),
            ("my/page.html", "<img src='files/x.png'> 版1"), ("my/files/x.png", "版1 7"), ("site/index.html", "<img src='files/x.png'> 版1"), ("site/files/x.png", "版1 8"),
            ("far/own.subject", $"""<subject name="版1"><src name="9" url="{disk}/far/c.txt"/></subject>"""), ("far/c.txt", "版1 9"),
            ("my/long.courseline", $"""<courseLine name="版1"><courseNode><src name="10" url="{disk}/far/d.txt"/></courseNode></courseLine>"""), ("far/d.txt", "版1 10"), ("far/q.qzlib", "版1 11"), ("more/q.qzlib", "版1 12")])
            Disk.Write(Path.Combine(disk, path), text);
    }
}
