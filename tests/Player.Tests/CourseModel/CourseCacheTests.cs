using Engine.Base;
using Engine.Files;
using LocalServer;
using Player.Core;
using Player.CourseModel;

namespace Player.Tests.CourseModel;

public sealed class CourseCacheTests : PlayerTest
{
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
