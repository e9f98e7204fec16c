using Engine.Files;
using Engine.Scenes;
using LocalServer;
using Player.Core;
using Player.CourseModel;

namespace Player.Tests.CourseModel;

public sealed class CourseCacheTests : PlayerTest
{
    /// <summary>What a school has changed in a lesson holds away from its network, too.</summary>
    [Fact]
    public void TheSideFileIsKeptWithItsLessonAndGoesWithIt()
    {
        var folder = Path.Combine(Folders.Persistent, "server");
        foreach (var file in (string[])[$"a[struct]/{SystemSetting.curOSNum}/a.struct", "a[struct]/a.xml", $"b[struct]/{SystemSetting.curOSNum}/b.struct"]) Disk.Write(Path.Combine(folder, file), "x");
        using var server = new FileServer(folder);
        var course = new QVCourse(server.Root + "a.course");
        course.LoadCourseXML($"""<course><content><subject><src name="a" url="{server.Root}a[struct]"/><src name="b" url="{server.Root}b[struct]"/></subject></content></course>""");
        var cache = new CourseCache(course);
        Run(cache.Remove(own: true, static _ => { }, static () => { })); // Nothing was ever kept.
        Run(cache.Fetch(own: true, static _ => { }, static _ => { }));
        Assert.Equal(["", ""], cache.Entries.Select(entry => entry.Problem));
        // Of the second lesson is kept that it has none.
        Assert.Equal(4, Directory.GetFiles(SystemSetting.cacheDir).Length);
        Assert.Equal("x", File.ReadAllText(SideFilePlace.Kept(SideFilePlace.Of(server.Root + "a[struct]"))!));
        Run(cache.Remove(own: true, static _ => { }, static () => { }));
        Assert.Empty(Directory.GetFiles(SystemSetting.cacheDir));

        void Run(IEnumerator<IWait?> steps)
        {
            var routine = ResManager.Instance.StartRoutine(steps);
            Until(() => routine.IsDone);
            Assert.Empty(Errors);
        }
    }

    [Fact]
    public void AKeptFileIsFetchedAnewOnlyWhenItHasChangedAtTheServer()
    {
        var folder = Path.Combine(Folders.Persistent, "server");
        Disk.Write(Path.Combine(folder, "a.struct"), "old");
        using var server = new FileServer(folder) { Recording = true };
        var kept = Path.Combine(Folders.Persistent, "kept");
        foreach (var (content, fetched) in new[] { ("old", true), ("old", false), ("newer", true), ("newer", false) })
        {
            Disk.Write(Path.Combine(folder, "a.struct"), content);
            var (before, done) = (server.Calls.Count, false);
            ResManager.Instance.StartRoutine(CourseCache.Fetch(server.Root + "a.struct", kept, "", () => done = true, null, null));
            Until(() => done);
            Assert.Equal((content, fetched), (File.ReadAllText(kept), server.Calls.Skip(before).Any(call => call.Method == "GET")));
        }
    }
}
