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
        Drive.UploadSourceToCloud(category ?? First, file, name, null, _ => Note("done"), reason => Note("failed " + reason));
        return Answered();
    }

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
        // As after the next sign-in, when only the names of the categories are known.
        Drive.myCloudCategories[0] = new() { name = First.name };
        NextPage(First);
        Assert.Equal(12, First.srcs.Count);
        Upload(Local("新.txt"), "新");
        Drive.DeleteSrc(First, First.srcs[0], _ => Note("deleted"), Note);
        Assert.Equal("deleted", Answered());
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
        Local("site/img/a.png");
        Assert.Equal("done", Upload(page, "网页"));
        Assert.Equal(["减速器", "网页"], First.srcs.Select(source => source.name));
        // Another page of that name is another page.
        Assert.Null(CloudManager.PathExistOnCloud(First, Path.Combine(LearnerFolder, "other/index.html")));

        var used = Account.usedSpaceSize;
        Drive.DeleteSrc(First, entry, _ => Note("deleted"), Note);
        Answered();
        Assert.Equal(("gear[struct]", true), (Path.GetFileName(Json.Parse(System.Text.Encoding.UTF8.GetString(Server.Calls[^1].Body))["sourceFolder"].Text), Account.usedSpaceSize < used));
        Assert.Equal("网页", Assert.Single(First.srcs).name);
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
            Drive.UploadSourceToCloud(First, file, "", null, _ => Note("done"), Note);
            return Tip;
        }

        var small = Local("a.txt");
        Assert.Equal("这台电脑上没有该文件，不能上传资源", Refused(small + "x"));
        Assert.Equal("没有找到该资源任何平台的文件，不能上传资源", Refused(Local("gear[struct]/Other/gear.struct")));
        Assert.Equal("服务器仅允许单个文件150M以内单个文件上传。不能上传资源", Refused(Local("large.bin", 151 << 20)));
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
    public void AFileOfTheSameWholeNameIsReplacedWhereItStands()
    {
        SignIn();
        Upload(Local("11.png"), "十一");
        Upload(Local("1.png"), "一");
        Assert.Equal(2, First.srcs.Count);
        Drive.UploadSourceToCloud(First, Local("neu/1.png", 9), "新的一", null, _ => Note("done"), Note);
        Frames(10);
        Assert.Empty(Outcome);
        MsgWinManager.Instance!.btn1.onClick.Invoke();
        Assert.Equal("done", Answered());
        Assert.Equal(["十一", "新的一"], First.srcs.Select(source => source.name));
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
        Drive.DeleteCloudCategory("报告", () => Note("deleted"));
        Assert.Equal("deleted", Answered());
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
