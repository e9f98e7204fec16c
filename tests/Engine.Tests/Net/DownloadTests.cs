/*
 * Runs downloads and the file cache against a local server that serves the files of the test's own
 * folder. A test puts content there with Serve, sets faults with Server.On, starts a download and
 * lets Finished wait for its end; then it compares the outcome, the bytes on disk and the GET
 * requests the server has noted. Of several faults on one path the newest that fits holds until
 * its count is used up, so the order in which they are set matters. The limits in Transfer are
 * static: a test that changes one must put it back.
 */
using Engine.Files;
using Engine.Hosting;
using Engine.Net;
using Microsoft.AspNetCore.Http;

namespace Engine.Tests.Net;

public class DownloadTests : ServerTest
{
    /// <summary>
    /// Lies in a subfolder, so that a test can list what a download leaves behind without meeting
    /// the served files.
    /// </summary>
    private string Target => Path.Combine(Folder, "cache", "target");

    /// <summary>
    /// The Range header of each GET so far, in order, or "all" where there was none. It is
    /// evaluated anew at each use, so a wait on its count sees requests that come in meanwhile.
    /// </summary>
    private IEnumerable<string> Gets => Server.Calls.Where(call => call.Method == "GET").Select(call => call.Headers.GetValueOrDefault("Range", "all"));

    /// <summary>
    /// Field initialisers run before the constructor's body, so this still gets the value from
    /// before it is set to zero.
    /// </summary>
    private readonly TimeSpan usualAbsence = Transfer.Absence;

    /// <summary>
    /// With no time allowed for an absent network or server, a broken download fails at once and a
    /// test can look at what it left. Tests of the retrying put the usual value back first.
    /// </summary>
    public DownloadTests() => Transfer.Absence = TimeSpan.Zero;

    public override void Dispose()
    {
        base.Dispose();
        Transfer.Absence = usualAbsence;
    }

    /// <summary>
    /// Waits for the end and hands the download back for checking. It must not be done on arrival:
    /// starting only sets the work going, even where it is bound to fail or nothing needs fetching.
    /// </summary>
    private static Download Finished(Download download)
    {
        Assert.False(download.IsDone);
        Until(() => download.IsDone);
        return download;
    }

    /// <summary>
    /// The first GET breaks off and leaves its bytes beside the target, not under its name. The
    /// second start asks from exactly the count the first one reported, and in the end the target
    /// is alone in its folder.
    /// </summary>
    [Fact]
    public void A_file_appears_under_its_name_only_when_it_is_whole_and_goes_on_where_it_was_cut()
    {
        var content = Noise(300_000);
        var address = Serve("a", content);
        Server.On("/a").For("GET").CutAfter(200_000).Times(1);

        var cut = Finished(Download.Start(address, Target));
        Assert.Equal((Outcome.ConnectionError, true, false, 300_000), (cut.Outcome, cut.Found, File.Exists(Target), cut.Length));
        Assert.NotEmpty(cut.Error);
        // How much of the 200,000 bytes reaches the client before the connection breaks is not
        // fixed, so only the range is checked, and the next request is compared with the count
        // itself.
        Assert.InRange(cut.BytesLoaded, 1, 200_000);

        var whole = Finished(Download.Start(address, Target));
        Assert.Equal((Outcome.Success, "", 1f, 300_000), (whole.Outcome, whole.Error, whole.Progress, whole.BytesLoaded));
        Assert.Equal(content, File.ReadAllBytes(Target));
        Assert.Equal(["bytes=0-", $"bytes={cut.BytesLoaded}-"], Gets);
        Assert.All(Server.Calls, call => Assert.Equal(("identity", "max-age=0"), (call.Headers["Accept-Encoding"], call.Headers.GetValueOrDefault("Cache-Control"))));
        Assert.Single(Directory.GetFiles(Path.GetDirectoryName(Target)!));
    }

    /// <summary>
    /// One download gets through both faults by itself. The cut was set last and so strikes the
    /// first GET, the 502 strikes the second, and the third brings the rest: three in all.
    /// </summary>
    [Fact]
    public void Who_has_got_a_part_goes_on_when_the_network_and_the_server_are_back()
    {
        Transfer.Absence = usualAbsence;
        var content = Noise(300_000);
        var address = Serve("a", content);
        Server.On("/a").For("GET").Answer(502).Times(1);
        Server.On("/a").For("GET").CutAfter(200_000).Times(1);
        Assert.True(Finished(Download.Start(address, Target)).Succeeded);
        Assert.Equal(content, File.ReadAllBytes(Target));
        Assert.Equal(3, Gets.Count());
    }

    /// <summary>
    /// The file has 2500 bytes and a request brings at most 1000. From 0 that takes three requests;
    /// from 1700 the missing 800 fit into one; at 2500 nothing is asked for; 2501 bytes cannot be a
    /// beginning of the file, so it is fetched from 0 again.
    /// </summary>
    [Theory]
    [InlineData(0, "bytes=0-", "bytes=1000-", "bytes=2000-")]
    [InlineData(1700, "bytes=1700-")]
    [InlineData(2500)]
    [InlineData(2501, "bytes=0-", "bytes=1000-", "bytes=2000-")]
    public void A_file_is_resumed_in_place_by_requests_of_limited_length(int present, params string[] ranges)
    {
        var content = Noise(2500);
        var address = Serve("a", content);
        var path = Path.Combine(Folder, "own");
        // The added byte makes a file of 2501 possible, one longer than the server's.
        File.WriteAllBytes(path, content.Append((byte)1).Take(present).ToArray());
        Assert.True(Finished(Download.Resume(address, path, 1000)).Succeeded);
        Assert.Equal(content, File.ReadAllBytes(path));
        Assert.Equal(ranges, Gets);
    }

    /// <summary>
    /// Ages of 29 and 31 days lie on either side of the limit. Only halves and their version notes
    /// go: a whole file stays even after 400 days, and so does a .part whose name the cache did not
    /// make.
    /// </summary>
    [Fact]
    public void A_half_file_stays_in_the_cache_for_a_month()
    {
        string Made(string name, int days)
        {
            var path = Path.Combine(Folder, "cache", name);
            Directory.CreateDirectory(Path.GetDirectoryName(path)!);
            File.WriteAllText(path, "");
            // Writing the file sets its time to now, so the age must be given afterwards.
            File.SetLastWriteTimeUtc(path, DateTime.UtcNow.AddDays(-days));
            return path;
        }
        var (old, fresh) = (FileCache.NameOf("old"), FileCache.NameOf("fresh"));
        string[] gone = [Made(old + ".part", 31), Made(old + ".version", 31)];
        string[] left = [Made(fresh + ".part", 29), Made(fresh + ".version", 29), Made(FileCache.NameOf("whole"), 400), Made("own.part", 400)];
        FileCache.ClearForgotten(Path.Combine(Folder, "cache"));
        Assert.Equal((false, true), (gone.Any(File.Exists), left.All(File.Exists)));
    }

    /// <summary>The server's clock may be behind that of this machine.</summary>
    [Fact]
    public void A_whole_file_is_never_continued_with_another_version()
    {
        var path = Path.Combine(Folder, "own");
        Assert.True(Finished(Download.Resume(Serve("a", Noise(2500)), path)).Succeeded);
        var corrected = Noise(4000);
        var address = Serve("a", corrected);
        // The longer version is dated before the copy here was written, so its date does not show
        // that it is newer. Going on at byte 2500 would join two versions; the whole content has
        // to come from the second.
        File.SetLastWriteTimeUtc(Path.Combine(Folder, "a"), DateTime.UtcNow.AddMinutes(-5));
        Assert.True(Finished(Download.Resume(address, path)).Succeeded);
        Assert.Equal(corrected, File.ReadAllBytes(path));
    }

    /// <summary>
    /// The 500 zero bytes stand for a beginning that must not be kept: were the answer appended to
    /// them, or the rest fetched from byte 500, the comparison with the content would fail.
    /// </summary>
    [Fact]
    public void A_server_that_ignores_ranges_or_has_a_newer_file_has_the_file_begin_anew()
    {
        var content = Noise(2500);
        var address = Serve("a", content);
        var path = Path.Combine(Folder, "own");
        File.WriteAllBytes(path, new byte[500]);
        Server.On("/a").IgnoreRange();
        Assert.True(Finished(Download.Resume(address, path, 1000)).Succeeded);
        Assert.Equal(content, File.ReadAllBytes(path));

        // Takes the fault away, so that in the second half ranges work and only the date, a day
        // older than the server's file, speaks against the bytes here.
        Server.Mend();
        File.WriteAllBytes(path, new byte[500]);
        File.SetLastWriteTimeUtc(path, DateTime.UtcNow.AddDays(-1));
        Assert.True(Finished(Download.Resume(address, path)).Succeeded);
        Assert.Equal(content, File.ReadAllBytes(path));
    }

    /// <summary>
    /// Gives the server another version at two moments: between two downloads, and within one,
    /// after the length was told but before the content is sent.
    /// </summary>
    [Fact]
    public void Halves_of_two_versions_are_never_joined()
    {
        var address = Serve("a", Noise(300_000));
        Server.On("/a").For("GET").CutAfter(200_000).Times(1);
        Finished(Download.Start(address, Target));

        // A version brought back is as long as the other, and its date lies before the download.
        var other = Noise(300_000).Reverse().ToArray();
        Serve("a", other);
        File.SetLastWriteTimeUtc(Path.Combine(Folder, "a"), new(2020, 1, 1));
        Assert.True(Finished(Download.Start(address, Target)).Succeeded);
        Assert.Equal(other, File.ReadAllBytes(Target));

        // Changed after its length was asked for.
        Server.On("/a").For("GET").CutAfter(200_000).Times(1);
        Finished(Download.Start(address, Target));
        // Holds the fourth GET at the server before the file is read. By then the length of
        // 300,000 has been told, so the file can be exchanged under a running download.
        var gate = new TaskCompletionSource();
        Server.On("/a").For("GET").After(gate.Task).Times(1);
        var late = Download.Start(address, Target);
        Until(() => Gets.Count() == 4);
        Serve("a", Noise(250_000));
        gate.SetResult();
        Until(() => late.IsDone);
        // The length reported is that of the version which arrived, not the 300,000 told before.
        Assert.Equal((true, 250_000), (late.Succeeded, late.Length));
        Assert.Equal(Noise(250_000), File.ReadAllBytes(Target));
        Assert.Single(Directory.GetFiles(Path.GetDirectoryName(Target)!));
    }

    /// <summary>
    /// Silence limits how long a connection may bring nothing. Passing it counts as a connection
    /// error with a TimeoutException as its cause, and a single request can set its own limit, here
    /// 0.2 seconds.
    /// </summary>
    [Fact]
    public void A_server_that_falls_silent_is_given_up_and_asked_anew_the_next_time()
    {
        var content = Noise(2500);
        var address = Serve("a", content);
        Server.On("/a").For("GET").Times(1).Answer(async context =>
        {
            (context.Response.StatusCode, context.Response.Headers.ContentRange) = (206, "bytes 0-2499/2500");
            await context.Response.Body.WriteAsync(content.AsMemory(0, 1000));
            // Sends nothing more but ends when the client hangs up, so the handler does not
            // outlive the request.
            await Task.Delay(-1, context.RequestAborted);
        });
        var usual = Transfer.Silence;
        Transfer.Silence = TimeSpan.FromSeconds(0.5);
        try
        {
            var silent = Finished(Download.Start(address, Target));
            Assert.Equal((Outcome.ConnectionError, typeof(TimeoutException)), (silent.Outcome, silent.Cause?.GetType()));
            Assert.IsType<TimeoutException>(Answered(Request.Get(Silent()).Silence(0.2)).Cause);
        }
        finally { Transfer.Silence = usual; }
        // The silent answer was set for one request only, so this GET reaches the real file.
        Assert.True(Finished(Download.Start(address, Target)).Succeeded);
        Assert.Equal(content, File.ReadAllBytes(Target));

        // Serves a second file whose answer waits for a task that nobody completes: not even
        // headers arrive.
        string Silent()
        {
            Server.On("/b").After(new TaskCompletionSource().Task);
            return Serve("b", content);
        }
    }

    /// <summary>
    /// Each write to /dev/full fails as on a full disk. Through the link the download meets this at
    /// its own path, and afterwards the link is gone too: only the served file is left in the
    /// folder.
    /// </summary>
    [Fact]
    public void A_full_disk_gets_its_room_back()
    {
        if (!File.Exists("/dev/full")) Assert.Skip("This system has no device that is always full");
        var address = Serve("a", Noise(2500));
        var path = Path.Combine(Folder, "own");
        File.CreateSymbolicLink(path, "/dev/full");
        var download = Finished(Download.Resume(address, path));
        Assert.True(Disk.IsFull(download.Cause), download.Error);
        Assert.Equal(["a"], Directory.GetFiles(Folder).Select(Path.GetFileName));
    }

    /// <summary>
    /// Two ways to run out of room. A told length of 2^55 bytes is refused before any GET; a body
    /// without a length can only be stopped on the way, once it exceeds MostUntold.
    /// </summary>
    [Fact]
    public void A_file_for_which_there_is_no_room_or_that_never_ends_leaves_the_disk_as_it_was()
    {
        var address = Serve("a", Noise(2500));
        Server.On("/a").For("HEAD").Length(1L << 55);
        Server.On("/a").For("GET").Answer(async context =>
        {
            // Each piece has 65,536 bytes, so the limit of 1,000,000 is passed with the sixteenth.
            // The loop ends only when the client hangs up.
            for (var piece = new byte[1 << 16]; ;) await context.Response.Body.WriteAsync(piece, context.RequestAborted);
        });
        var usual = Transfer.MostUntold;
        Transfer.MostUntold = 1_000_000;
        try
        {
            Fails();
            Assert.Empty(Gets);
            // Set later, this takes the place of the huge length for HEAD; the endless GET set
            // above stays.
            Server.On("/a").For("HEAD").Length(null);
            Fails();
            Assert.Single(Gets);
        }
        finally { Transfer.MostUntold = usual; }

        // Beyond the outcome it checks that the folder is empty: no half may stay and take up
        // room.
        void Fails()
        {
            var download = Finished(Download.Start(address, Target));
            Assert.True(Disk.IsFull(download.Cause), download.Error);
            Assert.Empty(Directory.GetFiles(Path.GetDirectoryName(Target)!));
        }
    }

    /// <summary>
    /// Open and Renew differ here. Open falls back on the copy and succeeds without an error, while
    /// Renew, which is asked for a fresh file, reports the full disk.
    /// </summary>
    [Fact]
    public void On_a_full_disk_the_copy_that_is_there_opens_though_the_server_has_a_newer_one()
    {
        var cache = new FileCache(Path.Combine(Folder, "cache"));
        var address = Serve("a", Noise(2500));
        var path = Finished(cache.Open(address)).Path;
        Server.On("/a").For("HEAD").Length(1L << 55);
        var download = Finished(cache.Open(address));
        Assert.True(download.Succeeded, download.Error);
        Assert.Equal((path, 2500), (download.Path, new FileInfo(path).Length));
        Assert.True(Disk.IsFull(Finished(cache.Renew(address)).Cause));
        Assert.DoesNotContain(Directory.GetFiles(Path.GetDirectoryName(path)!), file => file.Contains("part", StringComparison.Ordinal));
    }

    /// <summary>
    /// Each case sets one fault and expects the kind of failure: HttpError for a status that does
    /// not bring the file, even 203, DataError for content that does not fit what was told,
    /// ConnectionError for hanging up.
    /// </summary>
    [Fact]
    public void Wrong_answers_are_failures_and_never_become_the_file()
    {
        var address = Serve("a", Noise(2500));
        void Fails(Outcome outcome, string? error = null)
        {
            var download = Finished(Download.Start(address, Target));
            Assert.Equal(outcome, download.Outcome);
            if (error is null) Assert.NotEmpty(download.Error);
            else Assert.Equal(error, download.Error);
            Assert.False(File.Exists(Target));
            // Without this the fault of one case would still hold in the next.
            Server.Mend();
        }

        Server.On("/a").Answer(404, "<html>");
        Fails(Outcome.HttpError, "HTTP/1.1 404 Not Found");
        Server.On("/a").For("GET").Answer(503, "<html>");
        Fails(Outcome.HttpError, "HTTP/1.1 503 Service Unavailable");
        Server.On("/a").For("GET").Answer(203, "a proxy's page");
        Fails(Outcome.HttpError);
        // This 206 has no Content-Range, so nothing says where its bytes belong.
        Server.On("/a").For("GET").Answer(206, "a piece from anywhere");
        Fails(Outcome.DataError);
        Server.On("/a").For("GET").Refuse();
        Fails(Outcome.ConnectionError);
        // HEAD tells 100 bytes fewer, and below 100 more, than the 2500 that GET brings; both are
        // refused.
        Server.On("/a").For("HEAD").Length(2400);
        Fails(Outcome.DataError);
        Server.On("/a").For("HEAD").Length(2600);
        Fails(Outcome.DataError);
    }

    /// <summary>
    /// Length stays -1 when the server tells none, for HEAD as for GET, and the end of the body
    /// counts as the end of the file.
    /// </summary>
    [Fact]
    public void Without_a_length_the_file_is_taken_as_it_comes()
    {
        var content = Noise(2500);
        var address = Serve("a", content);
        Server.On("/a").Length(null);
        var download = Finished(Download.Start(address, Target));
        Assert.Equal((Outcome.Success, -1), (download.Outcome, download.Length));
        Assert.Equal(content, File.ReadAllBytes(Target));
    }

    /// <summary>
    /// While the gate holds the GET, three callers join one download. Disposing one silences its
    /// callback only; the others are answered in the order they came, from a single request.
    /// </summary>
    [Fact]
    public void Callers_of_one_path_share_one_download_which_lives_as_long_as_one_of_them()
    {
        var content = Noise(2500);
        var address = Serve("a", content);
        var gate = new TaskCompletionSource();
        Server.On("/a").For("GET").After(gate.Task).Times(1);
        var answers = new List<string>();
        var first = Download.Start(address, Target, _ => answers.Add("first"));
        var second = Download.Start(address, Target, _ => answers.Add("second"));
        var third = Download.Start(address, Target, _ => answers.Add("third"));
        Until(() => Gets.Any());
        first.Dispose();
        gate.SetResult();
        Until(() => second.IsDone && third.IsDone);
        Assert.Equal(["second", "third"], answers);
        Assert.Single(Gets);

        // This GET is never answered. Had the download lived on without its only caller, the next
        // one for the same path would join it and wait in vain; instead it starts its own, and
        // "left" is never added.
        Server.On("/a").For("GET").After(new TaskCompletionSource().Task).Times(1);
        var left = Download.Start(address, Target, _ => answers.Add("left"));
        Until(() => Gets.Count() == 2);
        left.Dispose();
        Assert.True(Finished(Download.Start(address, Target)).Succeeded);
        Assert.Equal(2, answers.Count);
    }

    /// <summary>
    /// The folder is deleted while the GET is held, before any content has come, so the download
    /// must make it again to store the file.
    /// </summary>
    [Fact]
    public void A_folder_emptied_meanwhile_does_not_harm()
    {
        var content = Noise(2500);
        var address = Serve("a", content);
        var gate = new TaskCompletionSource();
        Server.On("/a").For("GET").After(gate.Task).Times(1);
        var download = Download.Start(address, Target);
        Until(() => Gets.Any());
        Directory.Delete(Path.GetDirectoryName(Target)!, true);
        gate.SetResult();
        Assert.True(Finished(download).Succeeded);
        Assert.Equal(content, File.ReadAllBytes(Target));
    }

    /// <summary>
    /// Counts everything allocated in the process, freed or not, so a buffer for the whole file
    /// would show even if it were collected soon. 300 MiB must pass with less than 64 MiB
    /// allocated.
    /// </summary>
    [Fact]
    public void A_large_file_does_not_pass_through_memory_whole()
    {
        const long size = 300 << 20;
        var address = Serve("large", []);
        // Setting the length makes a file of this size without building its content in memory.
        using (var file = File.OpenWrite(Path.Combine(Folder, "large"))) file.SetLength(size);
        var before = GC.GetTotalAllocatedBytes();
        Assert.True(Finished(Download.Start(address, Target)).Succeeded);
        Assert.Equal(size, new FileInfo(Target).Length);
        Assert.True(GC.GetTotalAllocatedBytes() - before < 64 << 20);
    }

    /// <summary>
    /// Follows one cache through a chain of states in which each step builds on the copy the last
    /// one left. A request count of 2 means a HEAD and a GET, 1 means the server was asked and the
    /// copy kept.
    /// </summary>
    [Fact]
    public void The_cache_asks_for_the_length_and_fetches_only_what_has_changed()
    {
        var cache = new FileCache(Path.Combine(Folder, "cache"), Path.Combine(Folder, "shipped"));
        var address = Serve("a", Noise(2500));
        // Opens the address and returns which file was given and its size, after checking how many
        // requests of any method it took.
        string Opened(int requests)
        {
            var before = Server.Calls.Count;
            var download = Finished(cache.Open(address));
            Assert.True(download.Succeeded);
            Assert.Equal(requests, Server.Calls.Count - before);
            return $"{Path.GetRelativePath(Folder, download.Path)}: {download.BytesLoaded}";
        }

        var name = FileCache.NameOf(address);
        Assert.Matches("^[0-9a-f]{32}$", name);
        Assert.Equal($"cache/{name}: 2500", Opened(requests: 2));
        Assert.Equal($"cache/{name}: 2500", Opened(requests: 1));
        Serve("a", Noise(2400));
        // With no length told, the cache does not fetch the 2400 bytes but keeps its copy of 2500.
        Server.On("/a").Length(null);
        Assert.Equal($"cache/{name}: 2500", Opened(requests: 1));
        Server.Mend();
        Assert.Equal($"cache/{name}: 2400", Opened(requests: 2));

        // An empty file does not replace one with content, though a second request is spent on
        // making sure.
        Serve("a", []);
        Assert.Equal($"cache/{name}: 2400", Opened(requests: 2));
        Serve("a", Noise(2300));
        Server.On("/a").Refuse();
        Assert.Equal($"cache/{name}: 2400", Opened(requests: 1));
        // Without a copy the same refusal, harmless a moment ago, becomes a failure.
        File.Delete(Path.Combine(Folder, "cache", name));
        Assert.Equal(Outcome.ConnectionError, Finished(cache.Open(address)).Outcome);
        // A shipped file lies under the same name in the second folder. It opens without any
        // request, so the server, still refusing, does not matter.
        Serve("shipped/" + name, [1, 2, 3]);
        Assert.Equal($"shipped/{name}: 3", Opened(requests: 0));
    }

    /// <summary>The network breaks while a corrected lesson comes: its learner works with the earlier one, as he does without a network.</summary>
    [Fact]
    public void Where_a_newer_file_does_not_arrive_the_one_that_is_here_opens()
    {
        var cache = new FileCache(Path.Combine(Folder, "cache"));
        var address = Serve("a", Noise(2500));
        Finished(cache.Open(address));
        Serve("a", Noise(300_000));
        Server.On("/a").For("GET").Answer(500).Times(1);
        Assert.Equal(2500, Finished(cache.Open(address)).BytesLoaded);
        // The first round of the loop meets the cut and opens the old 2500 bytes without an error;
        // the second finds the fault used up and gets all 300,000.
        Server.On("/a").For("GET").CutAfter(200_000).Times(1);
        foreach (var length in new[] { 2500, 300_000 })
        {
            var download = Finished(cache.Open(address));
            Assert.Equal(("", length), (download.Error, new FileInfo(download.Path).Length));
        }
    }

    /// <summary>
    /// Both versions have 2500 bytes, so the length never gives the change away. The cache keeps a
    /// note beside its copy, named .origin, and the test also takes that away.
    /// </summary>
    [Fact]
    public void A_corrected_file_replaces_one_that_is_as_long()
    {
        var cache = new FileCache(Path.Combine(Folder, "cache"));
        var (old, corrected) = (Noise(2500), Noise(2500).Reverse().ToArray());
        var address = Serve("a", old);
        byte[] Opened() => File.ReadAllBytes(Finished(cache.Open(address)).Path);
        // The date is set after serving, because writing the file would set it to now.
        void Correct(byte[] content, DateTime changed)
        {
            Serve("a", content);
            File.SetLastWriteTimeUtc(Path.Combine(Folder, "a"), changed);
        }
        Assert.Equal(old, Opened());

        // One brought back from a backup is older than the copy here.
        Correct(corrected, new(2020, 1, 1));
        Assert.Equal(corrected, Opened());
        // Opened a second time, the corrected file must not be fetched again although its date
        // still lies before the copy's: two GETs in all, one for each version.
        Assert.Equal(corrected, Opened());
        Assert.Equal(2, Gets.Count());

        // Earlier versions of the program kept no note.
        File.Delete(cache.Open(address).Path + ".origin");
        Assert.Equal(corrected, Opened());
        // With the note gone, a server date an hour ahead marks the file as newer than the copy
        // here.
        Correct(old, DateTime.UtcNow.AddHours(1));
        File.Delete(cache.Open(address).Path + ".origin");
        Assert.Equal(old, Opened());

        // Some servers tell of a file only to those who fetch it.
        Correct(corrected, new(2021, 1, 1));
        // HEAD is refused, yet the change must be noticed, so the cache has to learn of it from a
        // GET.
        Server.On("/a").For("HEAD").Answer(403);
        Assert.Equal(corrected, Opened());
    }

    /// <summary>Answers to HEAD that a program makes itself often say so of every file: no lesson would open.</summary>
    [Fact]
    public void A_server_that_calls_every_file_empty_is_asked_for_its_first_byte()
    {
        var cache = new FileCache(Path.Combine(Folder, "cache"));
        var (full, empty) = (Serve("a", Noise(2500)), Serve("b", []));
        // Only HEAD lies about this file. A length of zero is therefore not believed alone, while
        // the second file, which really is empty, still opens with 0 bytes.
        Server.On("/a").For("HEAD").Length(0);
        Assert.Equal(Noise(2500), File.ReadAllBytes(Finished(cache.Open(full)).Path));
        Assert.Equal(0, new FileInfo(Finished(cache.Open(empty)).Path).Length);
    }

    /// <summary>
    /// The type alone does not decide: XML labelled as HTML is taken, and JSON is told apart by its
    /// content. A body that is refused leaves the cached 2500 bytes in place.
    /// </summary>
    [Theory]
    [InlineData("text/html", "<html>", false)]
    [InlineData("text/html; charset=utf-8", "\r\n<script>top.self.location.href='http://10.0.0.1/'</script>", false)]
    [InlineData("text/html", "<?xml version=\"1.0\"?><course />", true)]
    [InlineData("application/xml", "<course />", true)]
    [InlineData("application/json", """{"code":503,"msg":"Service Unavailable"}""", false)]
    [InlineData("application/json", """{"code":"A1","name":"Tour"}""", true)]
    public void What_answers_in_a_servers_place_never_becomes_the_file(string type, string body, bool isFile)
    {
        var cache = new FileCache(Path.Combine(Folder, "cache"));
        var address = Serve("a.course", Noise(2500));
        Assert.True(Finished(cache.Open(address)).Succeeded);
        Server.On("/a.course").Answer(context =>
        {
            context.Response.ContentType = type;
            // The bodies are plain ASCII, so characters and bytes are equally many.
            context.Response.ContentLength = body.Length;
            return context.Request.Method == "HEAD" ? Task.CompletedTask : context.Response.WriteAsync(body);
        });
        Assert.Equal(isFile ? body.Length : 2500, new FileInfo(Finished(cache.Open(address)).Path).Length);

        // The check belongs to requests marked with AsFile; a plain request accepts the same
        // answer.
        Assert.Equal((isFile, true), (Answered(Request.Get(address).AsFile()).Succeeded, Answered(Request.Get(address)).Succeeded));
        var path = Path.Combine(Folder, "own");
        File.WriteAllBytes(path, new byte[10]);
        // A file resumed in place is guarded too: a foreign page leaves its 10 bytes and is named
        // as the cause.
        var resumed = Finished(Download.Resume(address, path));
        Assert.Equal((isFile, isFile ? body.Length : 10, !isFile), (resumed.Succeeded, new FileInfo(path).Length, resumed.Cause is ForeignPageException));
    }

    /// <summary>
    /// The damage keeps length and server version as they were, so a comparison would find nothing;
    /// Renew fetches all the same. If the server cannot be reached, the damaged copy stays and the
    /// call still succeeds.
    /// </summary>
    [Fact]
    public void A_damaged_file_is_fetched_again_and_stays_where_no_server_answers()
    {
        var cache = new FileCache(Path.Combine(Folder, "cache"));
        var address = Serve("a", Noise(2500));
        var file = Finished(cache.Open(address)).Path;
        File.WriteAllBytes(file, new byte[2500]);
        Server.On("/a").Refuse();
        Assert.True(Finished(cache.Renew(address)).Succeeded);
        Assert.Equal(new byte[2500], File.ReadAllBytes(file));
        Server.Mend();
        Assert.True(Finished(cache.Renew(address)).Succeeded);
        Assert.Equal(Noise(2500), File.ReadAllBytes(file));
    }

    [Fact]
    public void What_another_player_fetches_already_is_waited_for()
    {
        var cache = new FileCache(Path.Combine(Folder, "cache"));
        var address = Serve("a", Noise(2500));
        var file = Path.Combine(Folder, "cache", FileCache.NameOf(address));
        Download download;
        // Holding the place of the .part file plays the other player. Meanwhile the download only
        // watches, and takes its progress from the size of that file.
        using (HeldPlace.Take(file + ".part"))
        {
            File.WriteAllBytes(file + ".part", new byte[1000]);
            download = cache.Open(address);
            Until(() => download.BytesLoaded == 1000);
            File.WriteAllBytes(file + ".part", Noise(2500));
            // The file gets its final name before the place is released. In the other order the
            // waiting download could take over and send a GET of its own.
            File.Move(file + ".part", file);
        }
        Until(() => download.IsDone);
        Assert.Equal((true, 0), (download.Succeeded, Gets.Count()));
    }

    /// <summary>
    /// Patience limits the wait for an answer when a copy is here. At zero the copy opens although
    /// the server holds each request for ever.
    /// </summary>
    [Fact]
    public void A_network_that_never_answers_does_not_hold_up_what_is_here()
    {
        var cache = new FileCache(Path.Combine(Folder, "cache"));
        var address = Serve("a", Noise(2500));
        Assert.True(Finished(cache.Open(address)).Succeeded);
        Server.On("/a").After(new TaskCompletionSource().Task);
        var usual = Transfer.Patience;
        Transfer.Patience = TimeSpan.Zero;
        try { Assert.True(Finished(cache.Open(address)).Succeeded); }
        finally { Transfer.Patience = usual; }
    }

    /// <summary>
    /// The answer stops after 1000 bytes, so the download is surely under way when the engine
    /// stops. Its callback must not run any more.
    /// </summary>
    [Fact]
    public void Stopping_the_engine_ends_downloads_and_closes_their_files()
    {
        var address = Serve("a", Noise(300_000));
        Server.On("/a").For("GET").Answer(async context =>
        {
            context.Response.StatusCode = 206;
            context.Response.Headers.ContentRange = "bytes 0-299999/300000";
            await context.Response.Body.WriteAsync(new byte[1000]);
            await Task.Delay(-1, context.RequestAborted);
        });
        var download = Download.Start(address, Target, _ => Assert.Fail("The engine has stopped"));
        Until(() => download.BytesLoaded > 0);
        App.Stop();
        // Opening with FileShare.None fails while the download still holds the file. There is no
        // wait in between, so it must be closed when Stop returns.
        using (File.Open(Target + ".part", FileMode.Open, FileAccess.ReadWrite, FileShare.None)) { }
        Assert.True(download.IsDone);
    }
}
