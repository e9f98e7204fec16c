/*
 * Drives the account page of the home screen through its own fields and buttons and checks what it
 * shows, what it sends to the test server, and what it leaves in the keyring. Each test calls
 * Enter, which signs in, writes the list of recent resources, loads the main scene and points
 * requests at the server; Page and Drive are used after that. From there a test fills fields,
 * submits buttons and waits with Until for the outcome. Server.On scripts an answer where the
 * sample platform's own would not do, and a TaskCompletionSource holds an answer back so that the
 * order of events is fixed.
 */
using Engine.Base;
using Engine.Files;
using Engine.Interface;
using Engine.Tests;
using Player.Accounts;
using Player.Core;
using Player.CourseModel;
using Player.Hub;
using Player.Shell;
using Player.Tests.Accounts;
using RARadiz;

namespace Player.Tests.Shell;

/// <summary>The account's page of the home screen before the sample platform.</summary>
public sealed class AccountWindowTests : AccountTest
{
    /// <summary>
    /// Looked up at each use instead of being held, so a test works with the page of the scene that
    /// Enter has just loaded.
    /// </summary>
    private static AccountManagerUI Page => AccountManagerUI.Instance!;
    private static CloudManager Drive => CloudManager.Instance!;

    /// <param name="recent">Names and addresses of what was opened on this machine.</param>
    private void Enter(string account = "student", params (string Name, string Path, int Seconds)[] recent)
    {
        // An empty account skips the sign-in, which gives the guest's page. The sign-in comes
        // before the scene, so the page starts with the account already known.
        if (account.Length > 0) Assert.Equal("done", SignIn(account));
        // Names and paths go into the attributes unescaped, so a test must not pass a quote, an
        // ampersand or an angle bracket. Without entries the list is there but empty.
        Installation.Current.LocalSettings = Xml.Parse($"<Root><RecentSrcs>{string.Concat(recent.Select(one => $"""<src id="" name="{one.Name}" path="{one.Path}" loadTime="今天" duration="{one.Seconds}" />"""))}</RecentSrcs></Root>");
        BuiltInScenes.AddMain();
        Frames(3);
        // Whatever address was set before, requests that a test causes after this go to the test
        // server.
        WebRequestUtility.hostUrl = Server.Root;
    }

    /// <summary>
    /// Index of the first page whose alpha is exactly 1. A page that is still fading does not
    /// count, and -1 means that none is shown.
    /// </summary>
    private static int ShownPage => Array.FindIndex(Page.secondLevelWindowsTrans, page => page.Get<Group>()!.Alpha == 1);

    /// <summary>
    /// Clears the tip before the operation. Otherwise the wait would end at once on the text left
    /// from the step before, and a message that comes twice running, as with the two bad phone
    /// numbers, could not be told from an old one.
    /// </summary>
    private static string TipOf(Action operation)
    {
        TipsWinManager.Instance!.tipsString = "";
        operation();
        Until(() => Tip != "");
        return Tip;
    }

    /// <summary>
    /// The rows in the order of their list, as a snapshot: after the list has changed it must be
    /// asked for again. Each child has to carry a Button itself.
    /// </summary>
    private static Button[] Rows(Rows rows) => [.. rows.Owner.Children.ToArray().Select(row => row.Get<Button>()!)];

    /// <summary>
    /// Reads a label below the row by the name of its object; a name that is not there makes the
    /// test fail with an exception.
    /// </summary>
    private static string Text(Button row, string name) => row.Owner.Find(name)!.Get<Label>()!.Text;

    /// <summary>
    /// Fills in one thing at a time, so that the tips move on from the first missing item to the
    /// next. The order of the steps is therefore part of the test: a field filled earlier would
    /// hide the check before it.
    /// </summary>
    [Fact]
    public void EachChangeSaysWhatIsMissingBeforeItIsSent()
    {
        Enter();
        // Name, number and phone share one password field. It is checked first; once it is filled,
        // each of the three names its own missing value.
        Assert.Equal("修改用户信息需要提供账户密码", TipOf(Page.ModifyUserName));
        Page.conditionPasswordIF.Text = "sample";
        Assert.Equal("未填写新名字", TipOf(Page.ModifyUserName));
        Assert.Equal("未填写学号", TipOf(Page.ModifyNumber));
        Assert.Equal("未提供手机号", TipOf(Page.ModifyPhoneNum));
        // Ten digits fail, and so do eleven that begin with 2. A leading space is tolerated: that
        // number gets as far as the question for the code, just like the one without it.
        foreach (var (phone, tip) in new[] { ("1390000000", "手机号格式不正确，请确认"), ("23900000001", "手机号格式不正确，请确认"), (" 13900000001", "请填入手机收到的验证码"), ("13900000001", "请填入手机收到的验证码") })
        {
            Page.phoneNumIF.Text = phone;
            Assert.Equal(tip, TipOf(Page.ModifyPhoneNum));
        }
        // The password can be changed by the present password or by phone and code. With neither
        // filled in, the page asks for one of them; a phone number without its code is not enough
        // either.
        Assert.Equal("原密码和手机验证码至少需要一项才能设置密码。", TipOf(Page.ChangePassword));
        Page.phoneNumIF2.Text = "13900000001";
        Assert.Equal("请提供正确的手机号和验证码", TipOf(Page.ChangePassword));
        Page.captchaIF2.Text = "123456";
        // Phone and code are filled in now, so the check goes on to the new password, which is
        // still empty.
        Assert.Equal("新密码强度太低，请增加密码难度", TipOf(Page.ChangePassword));
        Page.oriPasswordIF2.Text = "sample";
        Page.newPasswordIF2.Text = "1234567";
        // This tip differs from the one before by its full stop, which shows that the way by the
        // present password is taken now. Seven characters are refused as too weak; eight get as
        // far as the comparison with the repeated password.
        Assert.Equal("新密码强度太低，请增加密码难度。", TipOf(Page.ChangePassword));
        Page.newPasswordIF2.Text = "12345678";
        Assert.Equal("新密码和重复密码输入不一致，请仔细校对。", TipOf(Page.ChangePassword));
        Assert.Equal("未输入原密码。", TipOf(Page.LogOffUser));
        // All refusals above were made on this side: no request that changes or deletes the
        // account has reached the server.
        Assert.DoesNotContain(Server.Calls, call => call.Path.StartsWith("/user/modify") || call.Path is "/user/changePwd" or "/user/setNewPasswordWithPhone" or "/user/logOff");

        Page.newUserNameIF.Text = "林夏";
        Assert.Equal("用户名修改成功。", TipOf(Page.ModifyUserName));
        Assert.Equal("林夏", Page.titleAccountNameText.Text);
        // Filled in again, because a form that has succeeded empties the shared password field.
        Page.conditionPasswordIF.Text = "sample";
        Page.newNumberIF.Text = "2026030199";
        Assert.Equal("学号修改成功。", TipOf(Page.ModifyNumber));
        // The forms' headings follow the changes without a reload. The phone number is shown with
        // its first three and last four digits: 13900000001 becomes 139****0001.
        Assert.Equal(["林夏", "2026030199", "139****0001"], Page.accountManagerToggles.Take(3).Select(form => form.Owner.Find("Value")!.Get<Label>()!.Text));
        Page.renewPasswordIF2.Text = "12345678";
        // With both, the present password counts. One that this machine remembers goes along.
        var account = SignedInUser.Current.Account.Account;
        // The remembered account is written in capitals on purpose: it must still be taken for the
        // signed-in one, or the stored password would stay the old one.
        Preferences.SetText("acountKey", account.ToUpperInvariant());
        Keyring.Set("passwordKey4", "old");
        Assert.Equal("密码修改成功。", TipOf(Page.ChangePassword));
        // The keyring holds the new password encrypted under a key made from the account as the
        // signed-in user carries it, not from the spelling in capitals.
        Assert.Equal("12345678", new AESUtility(AESUtility.GenerateAESKey(account)).AESDecrypt(Keyring.Get("passwordKey4")));
    }

    /// <summary>
    /// The forms share one password field, which moves into whichever of them is opened. A refused
    /// change leaves its form open with the button free again; a successful one closes the form and
    /// empties the fields.
    /// </summary>
    [Fact]
    public void OneFormIsOpenWithItsPasswordUntilItHasDoneItsWork()
    {
        Enter();
        // Goes forwards and then back, so a form must close whether the next one lies below or
        // above it.
        foreach (var number in new[] { 0, 2, 1 })
        {
            Page.accountManagerToggles[number].Submit();
            // The grandparent of the password field is the open form, which proves that the field
            // itself has moved there.
            Assert.Equal(Page.accountManageWinGOs[number], Page.conditionPasswordIF.Owner.Parent!.Parent);
            Assert.Equal([number], OpenForms);
        }
        (Page.conditionPasswordIF.Text, Page.newNumberIF.Text) = ("wrong", "1");
        Page.modifyNumberBtn.Submit();
        Assert.True(Page.modifyNumberBtn.Waiting);
        Until(() => !Page.modifyNumberBtn.Waiting);
        // The wrong password was refused, so the form is still open and can be sent again after a
        // correction.
        Assert.Equal([1], OpenForms);
        Page.conditionPasswordIF.Text = "sample";
        Page.modifyNumberBtn.Submit();
        Until(() => !Page.modifyNumberBtn.Waiting);
        Assert.Equal((0, "", ""), (OpenForms.Length, Page.conditionPasswordIF.Text, Page.newNumberIF.Text));

        Page.accountManagerToggles[0].Submit();
        Page.accountManagerToggles[3].Submit();
        Assert.Equal([3], OpenForms);
    }

    /// <summary>
    /// Indices of the open forms in ascending order, taken from the five forms 0 to 4; a sixth
    /// would need the range widened.
    /// </summary>
    private static int[] OpenForms => [.. Enumerable.Range(0, 5).Where(i => Page.accountManageWinGOs[i].Active)];

    /// <summary>
    /// The page is already showing its list when the visit is recorded. It must follow by itself:
    /// one entry from Enter and one just closed make two rows.
    /// </summary>
    [Fact]
    public void WhatWasJustClosedStandsInTheOpenList()
    {
        Enter("student", ("泵", "[VLVR]/pump.txt", 1));
        Page.UpdateSecondLevelWindows(3);
        var closed = new QVText("[VLVR]/b.txt");
        // The visit has to begin before its duration can be recorded; the list is written after
        // that, and with it the new row appears.
        closed.BeginVisit();
        ActiveSrcListManager.Instance!.RecordStudyDuration(closed);
        ActiveSrcListManager.Instance.RecordLocalRecentSourcesList();
        Assert.Equal(2, Page.recentItemsParent.Count);
    }

    /// <summary>
    /// Deleting takes the password, a code sent to the phone and a confirmation. The account must
    /// survive until the last of these.
    /// </summary>
    [Fact]
    public void ADeletedAccountLeadsToTheStart()
    {
        Enter();
        Page.UpdateSecondLevelWindows(0);
        Page.accountManagerToggles[4].Submit();
        Page.logoffPasswordIF.Text = "sample";
        Page.logoffPhoneNumIF.Text = "13900000001";
        Page.getCaptchaForLogoffingBtn.Submit();
        // The code is made by the server, so the test waits until one has been issued and then
        // takes the newest.
        Until(() => Codes.Count > 0);
        Page.logoffCaptchaIF.Text = Codes[^1];
        Page.logoffBtn.Submit();
        // The button has merely opened the question. The account goes when the first button of the
        // message is pressed, and the login screen follows.
        Assert.NotNull(Server.Accounts.Find("student"));
        MsgWinManager.Instance!.btn1.Submit();
        Until(() => LoginManagerUI.Instance != null);
        Assert.Null(Server.Accounts.Find("student"));
    }

    /// <summary>
    /// Without an account the page opens on its fourth tab, index 3, and the other three are
    /// locked.
    /// </summary>
    [Fact]
    public void AGuestSeesWhatThisMachineRemembers()
    {
        Enter("", ("泵", "[VLVR]/pump.txt", 125));
        Assert.Equal((3, true), (ShownPage, Page.signInBtn.Owner.Active));
        Assert.Equal([false, false, false, true], Page.firstLevelSelectCardsBtns.Select(tab => tab.Interactable));
        // The var pattern matches any value, so it just names the row within the expression and
        // the default is never used. 125 seconds are shown as 2 minutes and 5 seconds.
        Assert.Equal(("泵", "文本", "2 分 5 秒"), Rows(Page.recentItemsParent)[0] is var row ? (Text(row, "SrcName"), Text(row, "SrcTypeName"), Text(row, "DurationText")) : default);
        // ActiveInHierarchy also counts a hidden parent, so it does not matter at which level the
        // choice between machine and server is hidden.
        Assert.False(Page.localCloudRecentToggle.Owner.ActiveInHierarchy);
    }

    [Fact]
    public void TheListsOfMachineAndServerAreKeptApart()
    {
        var own = Path.Combine(LearnerFolder, "笔记.txt");
        Disk.Write(own, "a");
        // Four entries for four cases: a resource of the program, one without a path, one at a
        // path that cannot be opened here, and a file that exists.
        Enter("student", ("泵", "[VLVR]/pump.txt", 1), ("空", "", 1), ("外", "/storage/emulated/0/a.txt", 1), ("笔记", own, 1));
        Page.UpdateSecondLevelWindows(3);
        // Rows start out pressable and are greyed after the search. Row 1 is entry 2, since the
        // entry without a path gets no row. The frames that follow give a wrong greying of the
        // others time to show.
        Until(() => !Rows(Page.recentItemsParent)[1].Interactable);
        Frames(10);
        // Rows are named after the index of their entry, so the names run 0, 2, 3 with a gap where
        // entry 1 was dropped.
        Assert.Equal([("0", true), ("2", false), ("3", true)], Rows(Page.recentItemsParent).Select(row => (row.Owner.Name, row.Interactable)));
        Assert.True(Page.submitRecentSrcsListBtn!.Interactable);

        // This answer serves one request; the submission further down gets the platform's own. The
        // server's message is appended to the tip.
        Server.On("/user/submitRecentSourcesList").Times(1).Answer(200, """{"code":0,"errMsg":"满了"}""");
        Assert.Equal("提交最近学习路径数据出错。满了", TipOf(Page.submitRecentSrcsListBtn.Submit));
        Server.On("/user/getRecentSourcesList").Times(1).Answer(200, """{"code":0,"errMsg":"满了"}""");
        // The toggle is locked while the server's list is on its way. When the list is refused, it
        // falls back to the machine's list with its three rows.
        Page.localCloudRecentToggle.IsOn = true;
        Assert.False(Page.localCloudRecentToggle.Interactable);
        Until(() => Page.localCloudRecentToggle.Interactable);
        Assert.Equal((false, 3), (Page.localCloudRecentToggle.IsOn, Page.recentItemsParent.Count));

        // A successful submission switches to the server's list by itself. One row is shown there
        // against three on the machine, yet the two count as equal, so there is nothing left to
        // submit.
        Page.submitRecentSrcsListBtn.Submit();
        Until(() => Page.localCloudRecentToggle is { IsOn: true, Interactable: true });
        Assert.Equal((1, false), (Page.recentItemsParent.Count, Page.submitRecentSrcsListBtn.Interactable));
        Assert.False(ActiveSrcListManager.Instance!.localListNotEqualNetList);
    }

    /// <summary>The list is written while the home screen is away, and nothing can be looked for then.</summary>
    [Fact]
    public void AFileThatHasGoneMeanwhileCannotBePressed()
    {
        var own = Path.Combine(LearnerFolder, "笔记.txt");
        Disk.Write(own, "a");
        Enter("student", ("笔记", own, 1));
        Page.UpdateSecondLevelWindows(3);
        Frames(10);
        Assert.True(Rows(Page.recentItemsParent)[0].Interactable);
        // The order matters: the home screen is hidden first, then the file goes and the list is
        // written. The row can therefore turn grey only after the screen is back.
        Desktop.instance!.HideDesktop(immediately: true);
        File.Delete(own);
        Page.UpdateRecentSourcesListUI(showLocal: true);
        Desktop.instance.ShowDesktop();
        Until(() => !Rows(Page.recentItemsParent)[0].Interactable);
    }

    /// <summary>
    /// Follows the marked category through opening, switching, creating, deleting and a refused
    /// page. The default category comes first, so 乙 is row 1 and 丙 is row 2.
    /// </summary>
    [Fact]
    public void TheDriveShowsTheMarkedCategoryOnly()
    {
        Enter("2026030101");
        foreach (var name in new[] { "乙", "丙" })
        {
            Drive.CreateCloudCategory(name, _ => Note("made"));
            Answered();
        }
        // A result without any list of resources must count as an empty page and end the loading.
        Server.On("/user/getSrcsInCloudCategory").Times(1).Answer(200, """{"code":1,"result":{}}""");
        Page.UpdateSecondLevelWindows(2);
        Until(() => !Page.isLoadingMoreCloudSrc);
        Assert.StartsWith("这个分类里还没有资源", Page.noCloudSrc.Text);
        // The last value shows that the default category cannot be deleted.
        Assert.Equal(("无限期", "0M / 500M", false), (Page.cloudExpDateText.Text, Page.cloudVolumeText.Text, Page.deleteCurFolderBtn.Interactable));

        // A page that comes late belongs to the category that asked for it.
        var gate = new TaskCompletionSource();
        Server.On("/user/getSrcsInCloudCategory").Times(1).After(gate.Task).Answer(200, """{"code":1,"result":{"srcs":[{"name":"迟","path":"乙/a.txt","uploadTime":""}]}}""");
        Rows(Page.cloudfolderRTParent)[1].Submit();
        Assert.True(Page.isLoadingMoreCloudSrc && Page.deleteCurFolderBtn.Interactable);
        // The first request was the default category's. Switching on before the second has reached
        // the server could hand the held answer to the wrong category.
        Until(() => Server.Calls.Count(call => call.Path == "/user/getSrcsInCloudCategory") == 2);
        Rows(Page.cloudfolderRTParent)[2].Submit();
        Until(() => !Page.isLoadingMoreCloudSrc);
        gate.SetResult();
        // The late page is kept with 乙, where it belongs, while the view of 丙 stays empty. Going
        // back to 乙 then shows it at once, without loading.
        Until(() => Drive.myCloudCategories[1].srcs.Count == 1);
        Assert.Equal(0, Page.cloudSrcRTParent.Count);
        Rows(Page.cloudfolderRTParent)[1].Submit();
        Assert.Equal((1, false), (Page.cloudSrcRTParent.Count, Page.isLoadingMoreCloudSrc));

        // A new category is the marked one, and deleting hits it.
        Page.showCreateCategoryWinBtn.Submit();
        // With three categories there, the suggested name ends in 3.
        Assert.Equal("云盘分类3", Page.newCategoryInputField.Text);
        Page.createCategoryBtn.Submit();
        Until(() => Drive.myCloudCategories.Count == 4);
        Assert.Equal((0, "云盘分类3"), (Page.cloudSrcRTParent.Count, Drive.curFocusCategory!.name));
        Page.deleteCurFolderBtn.Submit();
        MsgWinManager.Instance!.btn1.Submit();
        Until(() => Drive.myCloudCategories.Count == 3);
        Assert.Equal(["默认", "乙", "丙"], Rows(Page.cloudfolderRTParent).Select(row => Text(row, "Text")));

        // A refusal ends the loading, too.
        Until(() => !Page.isLoadingMoreCloudSrc);
        // Set up once nothing is loading any more, so that the refusal meets the request caused by
        // scrolling and not an earlier one.
        Server.On("/user/getSrcsInCloudCategory").Times(1).Answer(200, """{"code":0}""");
        Page.cloudSrcsScrollRect.ScrollBy(0, 400);
        Assert.True(Page.isLoadingMoreCloudSrc);
        Until(() => !Page.isLoadingMoreCloudSrc);
    }

    [Fact]
    public void ALongListFillsItsViewByItself()
    {
        // How many rows fit depends on the size of the screen, so it is fixed before the scene is
        // loaded.
        Screen.Resize(1920, 1080);
        Enter("2026030101");
        // The blank between the last two braces is needed: in a string with two dollar signs, two
        // braces together would count as the end of an inserted value.
        static string PageOf(int count, int first = 0) => $$"""{"code":1,"result":{"srcs":[{{string.Join(',', Enumerable.Range(first, count).Select(i => $$"""{"name":"{{i}}","path":"默认/{{i}}.txt","uploadTime":""}"""))}}]} }""";
        // The answer set up last is used first: entries 0 to 11, then 12 to 23, and 24 to 35 for
        // any request after those.
        Server.On("/user/getSrcsInCloudCategory").Answer(200, PageOf(12, 24));
        Server.On("/user/getSrcsInCloudCategory").Times(1).Answer(200, PageOf(12, 12));
        Server.On("/user/getSrcsInCloudCategory").Times(1).Answer(200, PageOf(12));
        Page.UpdateSecondLevelWindows(2);
        Until(() => Page.cloudSrcRTParent.Count == 24);
        // What has no room in it is fetched when the learner asks for it.
        Seconds(1);
        // The server would still give twelve more, so a higher count here would mean that a page
        // was fetched without scrolling.
        Assert.Equal(24, Page.cloudSrcRTParent.Count);
    }

    /// <summary>
    /// The same path is uploaded twice under two names. The second time asks for confirmation and
    /// must replace the row, not add another.
    /// </summary>
    [Fact]
    public void AReplacedFileIsSeenAtOnce()
    {
        Enter("2026030101");
        Page.UpdateSecondLevelWindows(2);
        Until(() => !Page.isLoadingMoreCloudSrc);
        Page.showUploadSourceWinBtn.Submit();
        var file = Path.Combine(LearnerFolder, "a.txt");
        Disk.Write(file, "a");
        foreach (var name in new[] { "第一版", "第二版" })
        {
            // The dialog's answer has to be in place before the button for browsing is pressed.
            FileDialog.Driver = new ScriptedFileDialog(file);
            Page.browseBtn.Submit();
            Until(() => Page.uploadSrcBtn.Interactable);
            Assert.Equal("", Page.curSrcNameIF.Text);
            Page.curSrcNameIF.Text = name;
            Page.uploadSrcBtn.Submit();
            if (name == "第二版")
            {
                Until(() => MsgWinManager.Instance!.isOpen);
                MsgWinManager.Instance!.btn1.Submit();
            }
            // The name belongs to the condition because, in the second round, the count is already
            // 1 from the first.
            Until(() => Page.uploadSrcBtnImage.Value == 1 && Page.cloudSrcRTParent.Count == 1 && Text(Rows(Page.cloudSrcRTParent)[0], "Text") == name);
        }
        Rows(Page.cloudSrcRTParent)[0].Owner.Find("DeleteBtn")!.Get<Button>()!.Submit();
        MsgWinManager.Instance!.btn1.Submit();
        Until(() => Page.cloudSrcRTParent.Count == 0);
        Assert.Equal("0M / 500M", Page.cloudVolumeText.Text);
    }

    [Fact]
    public void AFileThatWasChosenWhileAnotherIsOnItsWayCanGoNext()
    {
        Enter("2026030101");
        Page.UpdateSecondLevelWindows(2);
        Until(() => !Page.isLoadingMoreCloudSrc);
        Page.showUploadSourceWinBtn.Submit();
        var arrival = new TaskCompletionSource();
        // Just the delay is scripted; the upload itself is answered by the sample platform.
        Server.On("/user/uploadFile").After(arrival.Task).Times(1);
        Choose("a.txt");
        Until(() => Page.uploadSrcBtn.Interactable);
        Page.uploadSrcBtn.Submit();
        Until(() => !Page.uploadSrcBtn.Interactable);
        Choose("b.txt");
        Until(() => Page.curPathText.Text.EndsWith("b.txt"));
        // The new choice is shown at once, but it cannot be sent until the first upload has
        // arrived.
        Assert.False(Page.uploadSrcBtn.Interactable);
        arrival.SetResult();
        Until(() => Page.cloudSrcRTParent.Count == 1);
        // The button is free and its bar is back at 0, not at the 1 of a finished upload, because
        // b.txt is still to be sent.
        Assert.Equal((true, 0), (Page.uploadSrcBtn.Interactable, Page.uploadSrcBtnImage.Value));

        // Writes a file whose content is its own name and has the next dialog return it, so two
        // calls give two different files.
        void Choose(string name)
        {
            var file = Path.Combine(LearnerFolder, name);
            Disk.Write(file, name);
            FileDialog.Driver = new ScriptedFileDialog(file);
            Page.browseBtn.Submit();
        }
    }
}
