/*
 * Starts the sample servers on this machine and checks, with real requests, what they answer, what
 * they keep and what they leave behind. Most tests of accounts and drives start a platform on a
 * path in the learner's folder, change something, dispose it and start another on the same path,
 * so that what carries over must have come from the disk. Answer sends a request, waits for its
 * end and gives back text to search in. A reply with "code":1 means here that the call was carried
 * out, one with "code":0 that it was refused.
 */
using System.Net;
using System.Net.Sockets;
using Engine.Files;
using Engine.Net;
using LocalServer;

namespace Player.Tests.LocalServer;

public class SampleServersTests : PlayerTest
{
    /// <summary>
    /// A failed request gives its error text and does not throw, so a test can look for the absence
    /// of a success code, or ask again in a loop until somebody answers.
    /// </summary>
    private static string Answer(Request request)
    {
        request.Send();
        Until(() => request.IsDone);
        return request.Succeeded ? request.Text : request.Error;
    }

    [Fact]
    public void TheyStandInWhereNobodyAnswers()
    {
        string free, other;
        // Both are open at the same moment, so their addresses differ. They are disposed at the
        // end of this statement, which leaves two addresses where nobody listens.
        using (FileServer a = new("."), b = new(".")) (free, other) = (a.Root, b.Root);
        using var servers = new SampleServers(Path.Combine(AppContext.BaseDirectory, "server"));
        // The list holds a repeated address, one of another machine, an empty one and a text that
        // is no address. Provide must get past them without throwing, and the first one must still
        // be served.
        foreach (var (use, root) in new[] { ("files", free), ("requests", other), ("files", free), ("requests", "http://192.0.2.1:9801/"), ("files", ""), ("requests", "no address") }) servers.Provide(use, root);
        Assert.Contains("<server", Answer(Request.Get(free + "ServerList.lib")));

        // A second player lives on when the first one closes.
        using var second = new SampleServers(Path.Combine(AppContext.BaseDirectory, "server"));
        second.Provide("files", free);
        second.Provide("requests", other);
        servers.Dispose();
        // The whole request is repeated, because there may be a moment after the first closes in
        // which nobody answers. Answer then returns the error text and the loop goes on.
        Until(() => Answer(Request.Get(free + "ServerList.lib")).Contains("<server"));
    }

    [Fact]
    public void WhoIsSignedInStaysSoAtTheServersThatTakeOver()
    {
        var accounts = Path.Combine(LearnerFolder, "Servers", "accounts.json");
        string token;
        // The first platform is gone before the next one starts, so the next can know this token
        // only by what was written beside the accounts.
        using (var first = new SamplePlatform(accounts: accounts)) token = first.OpenSession("student");
        using var next = new SamplePlatform(accounts: accounts);
        string Ask(string shown) => Answer(Request.Get(next.Root + "user/getRecentSourcesList").Header("Authorization", shown));
        Assert.Contains("\"code\":1", Ask(token));
        // ChangeExtension makes accounts.sessions.json out of accounts.json, in the same folder.
        var kept = Disk.ReadText(Path.ChangeExtension(accounts, ".sessions.json"))!;
        Assert.Contains("student", kept);
        // What stands there lets nobody in.
        Assert.Contains("\"code\":0", Ask(kept.Split('"')[1]));
    }

    [Fact]
    public void WhatPeopleChangedIsThereAtTheNextStart()
    {
        var accounts = Path.Combine(LearnerFolder, "Servers", "accounts.json");
        const string record = """{"username":"student","score":90,"appid":"a","steps":[]}""";
        using (var first = new SamplePlatform(accounts: accounts))
        {
            // A new session is opened for each call without a password, so the change of password
            // in the first call does not disturb the two after it.
            string Ask(string address, string body) => Answer(Request.Post(first.Root + address, body).Header("Content-Type", "application/json").Header("Authorization", first.OpenSession("student")));
            Assert.Contains("\"code\":1", Ask("user/changePwd", """{"oriPassword":"sample","newPassword":"other"}"""));
            Assert.Contains("\"code\":1", Ask("user/submitSrcOpData", record));
            Assert.Contains("\"code\":1", Ask("user/uploadReportText", """{"srcPath":"a","report":"b"}"""));
            // Removed directly from the accounts, not by a request. The next start must not bring
            // the sample's teacher back.
            first.Accounts.Remove(first.Accounts.Find("teacher")!);
        }
        using var next = new SamplePlatform(accounts: accounts);
        var student = next.Accounts.Find("student")!;
        // New records and reports come last, so index ^1 finds those handed in above, behind
        // whatever the sample brought.
        Assert.Equal((true, false, 90, "b"), (student.Has("other"), student.Has("sample"), (int)student.Records[^1]["score"]!, (string)student.Reports[^1]["report"]!));
        Assert.Null(next.Accounts.Find("teacher"));
        // What the sample brings is there once.
        using var fresh = new SamplePlatform();
        // Nobody touched this account. If a start added the sample's records to those already
        // saved, the second platform would count more than a fresh one.
        Assert.Equal(fresh.Accounts.Find("2026030117")!.Records.Count, next.Accounts.Find("2026030117")!.Records.Count);
        // The new password must not stand in the file as plain text.
        Assert.DoesNotContain("other", Disk.ReadText(accounts));
        if (!OperatingSystem.IsWindows()) Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, File.GetUnixFileMode(accounts));
    }

    /// <summary>The player deletes its own copy when it hears that a run has arrived.</summary>
    [Fact]
    public void ARunThatCannotBeWrittenIsNotTaken()
    {
        var accounts = Path.Combine(LearnerFolder, "Servers", "accounts.json");
        using var server = new SamplePlatform(accounts: accounts);
        string HandIn() => Answer(Request.Post(server.Root + "user/submitSrcOpData", """{"username":"student","score":90,"appid":"a","steps":[]}""").Header("Content-Type", "application/json").Header("Authorization", server.OpenSession("student")));
        // A folder stands for a full disk: nothing can be written there.
        Directory.CreateDirectory(accounts + ".new");
        var before = server.Accounts.Find("student")!.Records.Count;
        Assert.DoesNotContain("\"code\":1", HandIn());
        // The run must be gone from memory too. The player keeps its copy after a refusal and can
        // hand it in again, and then it would count twice.
        Assert.Equal(before, server.Accounts.Find("student")!.Records.Count);
        // Writing goes by way of accounts.json.new, so once the folder of that name is gone the
        // same running server takes the run, without a new start.
        Directory.Delete(accounts + ".new");
        Assert.Contains("\"code\":1", HandIn());
    }

    /// <summary>They took it in the course on safety; a class that learns chemistry has it in that course, too.</summary>
    [Fact]
    public void AQuizOfTwoCoursesHasItsScoresInBoth()
    {
        // Two courses name the same quiz address under different ids, ac-safety-quiz-score and
        // ls-safety-quiz-score. The request below asks for the first.
        foreach (var course in (string[])["ac", "ls"]) Disk.Write(Path.Combine(LearnerFolder, "served", "courses", course + ".course"), $"""<course><src id="{course}-safety-quiz-score" url="quiz" /></course>""");
        using var platform = new SamplePlatform(0, Path.Combine(LearnerFolder, "served"));
        var scores = Answer(Request.Post(platform.Root + "user/getCourseClassSrcInfo", """{"courseClassID":"chem-2601/analytical-chemistry","srcPath":"quiz","appid":"ac-safety-quiz-score"}""")
            .Header("Content-Type", "application/json").Header("Authorization", platform.OpenSession("teacher")));
        Assert.Equal(12, Json.Parse(scores)["result"]["srcDetail"].Items.Count(learner => learner["processData"]["score"].Number > 0));
    }

    [Fact]
    public void TheCloudDriveIsThereAtTheNextStartAndADamagedListIsPutAside()
    {
        var accounts = Path.Combine(LearnerFolder, "Servers", "accounts.json");
        var space = Path.Combine(LearnerFolder, "Servers", "Drives");
        // Each call starts a platform and disposes it, so two calls in a row are a restart with
        // the same files.
        string MakeCategory()
        {
            using var platform = new SamplePlatform(accounts: accounts, space: space);
            return Answer(Request.Post(platform.Root + "user/createCloudCategory", """{"categoryName":"实验"}""").Header("Content-Type", "application/json").Header("Authorization", platform.OpenSession("student")));
        }
        Assert.Contains("\"code\":1", MakeCategory());
        // The refusal, "a category of this name exists already", proves that the new platform has
        // read the category of the one before.
        Assert.Contains("同名分类已存在", MakeCategory());
        Assert.Equal(["默认", "课堂资料", "实验"], new SampleDrive(space, new(".")).Categories("student").Select(name => (string)name!));
        Disk.Write(Path.Combine(space, "drives.json"), "[");
        // The name is free again because the unreadable list was set aside and a new one begun.
        // Its old content must be found under the added ending .damaged.
        Assert.Contains("\"code\":1", MakeCategory());
        Assert.Equal("[", Disk.ReadText(Path.Combine(space, "drives.json.damaged")));
        // A gap in either list keeps nobody out.
        Disk.Write(accounts, "[null]");
        // Gaps stand in place of a category, an entry and a whole drive. The category must still
        // be found: had the list been put aside as damaged, the name would be free and the call
        // would succeed.
        Disk.Write(Path.Combine(space, "drives.json"), """{"student":[null,{"Name":"实验","Entries":[null]}],"teacher":null}""");
        Assert.Contains("同名分类已存在", MakeCategory());
    }

    [Fact]
    public void APortOfAnotherProgramIsToldAndTheOthersServe()
    {
        // Port 0 lets the system choose a free port. The listener keeps it taken for the whole
        // test.
        using var other = new TcpListener(IPAddress.Loopback, 0);
        other.Start();
        string free;
        using (var server = new FileServer(".")) free = server.Root;
        var told = new List<string>();
        using var servers = new SampleServers(Path.Combine(AppContext.BaseDirectory, "server"), told.Add);
        var port = ((IPEndPoint)other.LocalEndpoint).Port;
        servers.Provide("files", $"http://127.0.0.1:{port}/");
        servers.Provide("files", free);
        // Single also demands that the taken port is reported once and the free one not at all.
        Assert.Contains(port.ToString(), told.Single());
        Assert.Contains("<server", Answer(Request.Get(free + "ServerList.lib")));
    }

    [Fact]
    public void WhatAKilledPlayerLeftGoesAtTheNextStart()
    {
        using var living = new PassingFolder();
        var killed = living.Path + "2";
        Disk.Write(Path.Combine(killed, "VLSpace", "a.txt"), "left");
        // The folder gets a file of the same name as the one in the living folder, but it is
        // closed at once, so no open handle is left on it.
        File.Create(Path.Combine(killed, Path.GetFileName(Directory.GetFiles(living.Path).Single()))).Dispose();
        using var next = new PassingFolder();
        Assert.Equal((false, true), (Directory.Exists(killed), Directory.Exists(living.Path)));
    }
}
