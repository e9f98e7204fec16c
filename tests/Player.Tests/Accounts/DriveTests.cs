using System.Net;
using Engine.Base;
using Engine.Files;
using Engine.Tests;
using Player.Accounts;
using Player.Core;

namespace Player.Tests.Accounts;

public class DriveTests : AccountTest
{
    private static CloudManager Drive => CloudManager.Instance!;

    private MyCloudCategory First => Drive.myCloudCategories[0];

    private string Local(string path, int length = 3)
    {
        var file = Path.Combine(LearnerFolder, path);
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        using var stream = File.Create(file);
        stream.SetLength(length);
        return file;
    }

    private string Upload(string file, string name = "名", MyCloudCategory? category = null)
    {
        Begin(file, name, category);
        return Answered();
    }

    /// <summary>Until it is on its way, or somebody has to answer first.</summary>
    private void Begin(string file, string name = "名", MyCloudCategory? category = null)
    {
        var looked = false;
        Drive.UploadSourceToCloud(category ?? First, file, name, null, _ => Note("done"), reason => Note("failed " + reason), () => looked = true);
        Until(() => looked);
    }

    private static string Question => MsgWinManager.Instance! is { isOpen: true } box ? box.tipsText.Text : "";

    private static void Agree() => MsgWinManager.Instance!.btn1.onClick.Invoke();

    private string Delete(MyCloudSource source)
    {
        Drive.DeleteSrc(First, source, _ => Note("deleted"), Note);
        Assert.Equal("deleted", Answered());
        return Json.Parse(System.Text.Encoding.UTF8.GetString(Server.Calls[^1].Body))["sourceFolder"].Text;
    }

    /// <summary>As after the next sign-in, when only the names of the categories are known.</summary>
    private void Forget() => Drive.myCloudCategories[0] = new() { name = First.name };

    private string NextPage(MyCloudCategory category)
    {
        Drive.GetMyCloudSrc(category, _ => Note("done"), () => Note("ended"));
        return Answered();
    }

    [Fact]
    public void PagesFollowOneAnotherWhateverIsAddedAndDeletedMeanwhile()
    {
        SignIn();
        foreach (var i in Enumerable.Range(0, 30)) Assert.Equal("done", Upload(Local($"{i}.txt"), $"{i}"));
        Forget();
        NextPage(First);
        Assert.Equal(12, First.srcs.Count);
        Delete(First.srcs[0]);
        NextPage(First);
        Upload(Local("新.txt"), "新");
        while (!First.srcsLoaded) NextPage(First);
        Assert.Equal([.. Enumerable.Range(1, 29).Select(i => $"{i}"), "新"], First.srcs.Select(source => source.name).OrderBy(name => name == "新" ? 99 : int.Parse(name)));

        // A short last page is known to be the last.
        var asked = Server.Calls.Count;
        Assert.Equal("done", NextPage(First));
        Assert.Equal((asked, "已加载了所有文件。"), (Server.Calls.Count, Tip));
    }

    [Fact]
    public void WhatBelongsTogetherIsOneEntryAndGoesTogether()
    {
        SignIn();
        var bundle = Local("gear[struct]/Windows/gear.struct", 2 << 20);
        Local("gear[struct]/gear.png");
        Local("gear[struct]/WebGL/gear.struct");
        Assert.Equal("done", Upload(bundle, "减速器"));
        var sent = Server.Calls.Where(call => call.Path == "/user/uploadFile").Select(call => (WebUtility.UrlDecode(call.Headers["dir"]), WebUtility.UrlDecode(call.Headers["name"]), call.Headers["size"]));
        Assert.Equal([("gear[struct]", "", "0"), ("gear[struct]/Windows", "", "0"), ("gear[struct]/WebGL", "减速器", $"{(2 << 20) + 6}")], sent);
        var entry = Assert.Single(First.srcs);
        Assert.Equal(("减速器", "[VLVR]VLSpace/student/默认/gear[struct]/WebGL/gear.struct"), (entry.name, entry.totalPath));

        var page = Local("site/index.html");
        Local("site/img/a.png", 3 << 20);
        Begin(page, "网页");
        Assert.Equal("网页会带上它所在的整个文件夹：共 2 个文件，3 MB。", Question);
        Agree();
        Assert.Equal("done", Answered());
        Assert.Equal(["减速器", "网页"], First.srcs.Select(source => source.name));
        // Another page of that name is another page.
        Assert.Null(CloudManager.PathExistOnCloud(First, Path.Combine(LearnerFolder, "other/index.html")));

        var tour = Local("hall.pano");
        Local("hall_PanoSrc/1.jpg");
        Begin(tour);
        Assert.Equal("只上传“hall.pano”本身。它用到的“hall_PanoSrc”留在这台电脑上，在别处打开时会缺少。", Question);
        MsgWinManager.Instance!.cancelBtn!.onClick.Invoke();

        var used = Account.usedSpaceSize;
        Assert.Equal(("gear[struct]", true), (Path.GetFileName(Delete(entry)), Account.usedSpaceSize < used));
        Assert.Equal("网页", Assert.Single(First.srcs).name);
    }

    [Fact]
    public void AFolderGoesWithTheLastOfItsPages()
    {
        SignIn();
        Assert.Equal("done", Upload(Local("site/a.html")));
        for (var i = 0; i < 11; i++) Upload(Local($"{i}.txt"));
        Begin(Local("site/b.html"));
        Agree();
        Answered();
        // The other page stands behind what is known.
        Forget();
        NextPage(First);
        Assert.Equal("", Delete(First.srcs[0]));
        // A server may write its paths the other way.
        First.srcs[^1].path = First.srcs[^1].path.Replace('/', '\\');
        Assert.Equal("site", Path.GetFileName(Delete(First.srcs[^1])));
    }

    /// <summary>Nearly everybody has a folder "web", and its pictures are called "1.png".</summary>
    [Fact]
    public void AnotherSiteInAFolderOfTheSameNameReplacesNothingUnasked()
    {
        SignIn();
        Assert.Equal("done", Upload(Local("site/a.html"), "甲"));
        Begin(Local("other/Site/b.html"));
        Assert.Equal("云盘里“甲”的文件夹也叫“Site”，其中同名的文件会被替换。", Question);
        Agree();
        Answered();
        // Where the server runs on Windows it is one folder.
        Assert.Equal("", Delete(First.srcs[0]));
        // The second one has a category of its own.
        var made = new MyCloudCategory { name = "site" };
        Drive.CreateCloudCategory("site", category => Note((made = category).name));
        Answered();
        Assert.Equal("done", Upload(Local("more/site/c.html"), category: made));
    }

    /// <summary>The same learner may be signed in at home, too.</summary>
    [Fact]
    public void WhatCameFromAnotherWindowIsNeitherReplacedNorDeletedUnasked()
    {
        SignIn();
        Assert.Equal("done", Upload(Local("site/a.html")));
        var here = First;
        Forget();
        foreach (var page in new[] { "b", "c" })
        {
            Begin(Local($"site/{page}.html", 3 << 20));
            Agree();
            Answered();
        }
        Upload(Local("1.txt"));
        Drive.myCloudCategories[0] = here;
        Assert.Equal("", Delete(here.srcs[0]));
        Begin(Local("neu/1.txt"));
        Assert.StartsWith("云端的该分类中存在同名文件", Question);

        // An older player may still name the folder.
        WebRequestUtility.Request(Drive, "/user/deleteCloudSrcFromCategory", WebRequestUtility.MethodType.Post, """{"categoryName":"默认","sourcePathPart":"默认/site/b.html","sourceFolder":"默认/site"}""", text => Note((string)text), HTTPUtility.HandleType.kHttpTEXT, Note);
        Assert.Equal(4, Json.Parse(Answered())["result"]["usedSpaceSize"].Int);
    }

    [Fact]
    public void AFileIsFoundUnderWhateverNameItHas()
    {
        SignIn();
        Upload(Local("a%20b.txt"));
        Assert.Equal("[VLVR]VLSpace/student/默认/a%2520b.txt", First.srcs[0].totalPath);
        // On a server with Windows they would be one file.
        Upload(Local("Pump.txt"), "泵");
        Begin(Local("pump.txt"), "新泵");
        Assert.EndsWith("云盘里的“泵”就没有了。", Question);
        Agree();
        Answered();
        Forget();
        NextPage(First);
        Assert.Equal(["名", "新泵"], First.srcs.Select(source => source.name));
        Drive.CreateCloudCategory("Lab", category => Note(category.name));
        Assert.Equal("Lab", Answered());
        Drive.CreateCloudCategory("lab", category => Note(category.name), () => Note("refused"));
        Assert.Equal("refused", Answered());
    }

    [Fact]
    public void AFileIsNotReplacedUnaskedHoweverLongTheListIs()
    {
        SignIn();
        for (var i = 0; i < 13; i++) Upload(Local($"{i}.txt"), $"{i}");
        Forget();
        NextPage(First);
        Begin(Local("12.txt", 5));
        Assert.Equal("云端的该分类中存在同名文件，替换还是取消", Question);
        Agree();
        Assert.Equal("done", Answered());
        Assert.Equal(13, First.srcs.Count);
        Assert.Equal("名", First.srcs[12].name);
    }

    [Fact]
    public void WhatBrokeOffIsPutInOrderByTheNextUpload()
    {
        SignIn();
        var page = Local("site/index.html");
        Local("site/a.bin", 40 << 20);
        Local("site/b.bin", 40 << 20);
        Account.spaceSize = 100;
        // The rule that was made last is asked first.
        Server.On("/user/uploadFile").Times(1).Refuse();
        Server.On("/user/uploadFile").Times(1).Answer(200, """{"code":1,"result":{"usedSpaceSize":100}}""");
        Begin(page);
        Agree();
        Until(() => Drive.IsUnsaved);
        Assert.EndsWith("。已经传上去的部分还占着云盘空间，把同一个资源再上传一次就能补全。", Answered());
        Assert.Equal((100, false, false), (Account.usedSpaceSize, Account.spaceSizeValid, Drive.IsUnsaved));

        // The room that it takes is its own.
        Begin(page);
        Agree();
        Assert.Equal("done", Answered());
        Assert.Single(First.srcs);
        Account.UpdateSizeAndExpDate("", 100);
        Begin(page);
        Assert.Equal("云盘空间不足，不能上传资源", Tip);
    }

    [Fact]
    public void WhoLeavesDuringAnUploadIsAskedFirst()
    {
        SignIn();
        var gate = new TaskCompletionSource();
        Server.On("/user/uploadFile").Times(1).After(gate.Task).Refuse();
        Drive.LeaveThen(() => Note("left"));
        Assert.Equal("left", Answered());
        Begin(Local("a.txt"));
        Until(() => Drive.IsUnsaved);
        Drive.LeaveThen(() => Note("left"));
        Assert.Equal(("还在上传文件，离开会中断。", 0), (Question, Outcome.Count));
        Agree();
        Assert.Equal("left", Answered());
        gate.SetResult();
        Answered();
        Until(() => !Drive.IsUnsaved);
    }

    [Theory]
    [InlineData(200, """{"code":0,"errMsg":"满了"}""", "failed 满了")]
    [InlineData(500, "", "failed 网络连接失败，请检查网络，或联系管理员。")]
    public void APartThatDoesNotArriveEndsTheUpload(int status, string answer, string expected)
    {
        SignIn();
        var bundle = Local("gear[struct]/Windows/gear.struct");
        Local("gear[struct]/gear.png");
        Server.On("/user/uploadFile").Times(1).Answer(status, answer);
        Assert.Equal(expected, Upload(bundle));
        Frames(30);
        Assert.Empty(Outcome);
        Assert.Single(Server.Calls, call => call.Path == "/user/uploadFile");
        Assert.Empty(First.srcs);
    }

    [Fact]
    public void AnUploadIsRefusedBeforeItStarts()
    {
        SignIn();
        string Refused(string file)
        {
            TipsWinManager.Instance!.tipsString = "";
            Begin(file);
            return Tip;
        }

        var small = Local("a.txt");
        Assert.Equal("这台电脑上没有该文件，不能上传资源", Refused(small + "x"));
        Assert.Equal("没有找到该资源任何平台的文件，不能上传资源", Refused(Local("gear[struct]/Other/gear.struct")));
        Assert.Equal("服务器仅允许单个文件150M以内单个文件上传。不能上传资源", Refused(Local("large.bin", 151 << 20)));
        var page = Local("site/index.html");
        using (File.Open(Local("site/成绩.xlsx"), FileMode.Open, FileAccess.ReadWrite, FileShare.None))
            Assert.Equal("“成绩.xlsx”无法读取，可能正被其他程序使用，不能上传资源", Refused(page));
        // 150.9 megabytes are 150 whole ones.
        Assert.True(CloudManager.FileSizeValid(Local("large.bin", (151 << 20) - 100), out _));
        Account.usedSpaceSize = Account.spaceSize - 149;
        Assert.Equal("您的云平台可用空间不足。不能上传资源", Refused(Path.Combine(LearnerFolder, "large.bin")));
        Account.spaceSizeValid = false;
        Assert.Equal("云盘空间不足，不能上传资源", Refused(small));
        Account.spaceExpDateValid = false;
        Assert.Equal("云盘已过期，不能上传资源", Refused(small));
        Account.spaceAllocated = false;
        Assert.Equal("云盘未授权，不能上传资源", Refused(small));
        Assert.DoesNotContain(Server.Calls, call => call.Path == "/user/uploadFile");
    }

    [Fact]
    public void AFolderThatCannotBeReadStaysBehind()
    {
        Assert.SkipWhen(OperatingSystem.IsWindows() || Environment.IsPrivilegedProcess, "No folder keeps this account out");
        SignIn();
        var page = Local("site/index.html");
        var closed = Path.GetDirectoryName(Local("site/私人/a.txt"))!;
        Allow(UnixFileMode.None);
        Begin(page);
        Assert.Equal("其中的文件夹“私人”无法读取，不会上传。", Question);
        Agree();
        var answer = Answered();
        Allow(UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute);
        Assert.Equal("done", answer);
        Assert.Single(Server.Calls, call => call.Path == "/user/uploadFile");

        void Allow(UnixFileMode mode)
        {
            if (!OperatingSystem.IsWindows()) File.SetUnixFileMode(closed, mode);
        }
    }

    [Fact]
    public void AFileOfTheSameWholeNameIsReplacedWhereItStands()
    {
        SignIn();
        Upload(Local("11.png"), "十一");
        Upload(Local("1.png"), "一");
        Assert.Equal(2, First.srcs.Count);
        Begin(Local("neu/1.png", 9), "新的一");
        Frames(10);
        Assert.Empty(Outcome);
        Agree();
        Assert.Equal("done", Answered());
        Assert.Equal(["十一", "新的一"], First.srcs.Select(source => source.name));

        // The older task flow is one file.
        Assert.Equal("done", Upload(Local("valve.qvw")));

        // What nothing here opens is told before it takes room.
        Begin(Local("报告.pdf"));
        Assert.Equal("播放器打不开“报告.pdf”，它只能存放在云盘里。", Question);
    }

    [Fact]
    public void CategoriesAreMadeAndDeletedAndAnUploadKeepsToItsOwn()
    {
        SignIn();
        Drive.CreateCloudCategory("报告", category => Note(category.name));
        Assert.Equal("报告", Answered());
        Drive.CreateCloudCategory("报告", category => Note(category.name));
        Assert.Equal(("同名分类已存在", 0), (Tip, Outcome.Count));
        var made = Drive.myCloudCategories[^1];
        Drive.curFocusCategory = First;
        Upload(Local("a.txt"), "甲", made);
        Assert.Equal((0, 1), (First.srcs.Count, made.srcs.Count));
        Upload(Local("b.txt", 2 << 20), "乙", made);
        Assert.Equal(3, Account.usedSpaceSize);
        Drive.DeleteCloudCategory("报告", () => Note("deleted"));
        Assert.Equal(("deleted", 0), (Answered(), Account.usedSpaceSize));
        Assert.Equal("ended", NextPage(new() { name = "报告" }));
    }

    [Fact]
    public void NobodyReachesPastTheOwnFolder()
    {
        SignIn();
        void Send(string folder) => Drive.StartRoutine(HTTPUtility.UploadFile(Server.Root + "user/uploadFile", Local("a.txt"), "默认", "甲", folder + "a.txt", 3, null, reply => Note(reply["errMsg"].Text), Note));

        Send("../../teacher/");
        Assert.Equal("文件名不正确", Answered());
        Requests.Logout();
        Send("");
        Assert.Equal("请先登录", Answered());
    }

    [Fact]
    public void AShortReplyEndsNobodysSpace()
    {
        SignIn();
        Account.spaceDayCount = 30;
        Account.UpdateSizeAndExpDate($"{Time.LocalNow.AddDays(3):yyyy-MM-dd}", 7);
        CloudManager.UpdateSizeAndExpDate(Json.Parse("""{"usedSpaceSize":null}"""));
        Assert.Equal((true, 7), (Account.spaceExpDateValid, Account.usedSpaceSize));
    }
}
