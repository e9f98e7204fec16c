using Engine.Content;
using Engine.Files;
using Engine.Hosting;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tests;
using LocalServer;
using Microsoft.AspNetCore.Http;
using Player.Core;
using Player.CourseModel.Records;
using Player.Shell;
using RARadiz;

namespace Player.Tests.Shell;

/// <summary>A learner before the start screen, with a static server and a platform that know him.</summary>
public sealed class SignInTests : PlayerTest
{
    private readonly List<string> codes = [];
    private readonly FileServer files = new(Path.Combine(AppContext.BaseDirectory, "server"));
    private readonly SamplePlatform platform;

    public SignInTests()
    {
        platform = new(0, Path.Combine(AppContext.BaseDirectory, "server"), text => codes.Add(text[^6..])) { Recording = true };
        Settings(files.Root, platform.Root);
        // As installed they name scenes that lie nowhere here.
        Disk.Write(Path.Combine(Folders.Resources, "SystemSetting/SystemSetting.cff"), "<Root />");
    }

    public override void Dispose()
    {
        base.Dispose();
        files.Dispose();
        platform.Dispose();
    }

    private static LoginManagerUI Window => LoginManagerUI.Instance!;

    private static string Tip => TipsWinManager.Instance!.tipsString;

    private void Settings(string source, string request) => Disk.Write(Path.Combine(Folders.Persistent, "SystemSetting/SystemSetting.cff"), $"""
        <Root>
          <ServerList>{files.Root}ServerList.lib</ServerList>
          <ServerStaticUrlRoot>{source}</ServerStaticUrlRoot>
          <ServerRequestUrlRoot>{request}</ServerRequestUrlRoot>
          <NetSystemSetting>SystemSetting/SystemSetting.cff</NetSystemSetting>
        </Root>
        """);

    private static void Start()
    {
        BuiltInScenes.Load(0);
        Until(() => SystemSetting.netSystemSettingLoaded && WebRequestUtility.hostUrl != "");
        Seconds(1);
    }

    private static void StartAgain()
    {
        var before = Window;
        BuiltInScenes.StartAgain();
        Until(() => before == null && SystemSetting.netSystemSettingLoaded && WebRequestUtility.hostUrl != "");
        Seconds(1);
    }

    private static int RunningRoutines() => (int)typeof(Routine).Assembly.GetType("Engine.Scenes.RoutineRunner")!.GetProperty("Count")!.GetValue(null)!;

    private static void SignIn(string account = "student", string password = "sample")
    {
        Installation.Current.Scenes.Clear();
        (Window.acountIF.Text, Window.passwordIF.Text) = (account, password);
        Window.enterBtn.Submit();
    }

    private static void Refused()
    {
        Until(() => Window.loginPanelCanvasGroup.Interactable);
        Frames();
    }

    private static void Enter()
    {
        // The installed settings name a scene that would have to come first.
        Installation.Current.Scenes.Clear();
        Until(() => SystemSetting.mainSceneLoaded);
        Seconds(1);
    }

    [Fact]
    public void TheSessionThatAnotherSignInEndsLeadsBackToAFreshStart()
    {
        var counts = new List<int>();
        for (var round = 0; round < 4; round++)
        {
            if (round == 0) Start();
            SignIn();
            Window.enterBtn.Submit();
            Enter();
            Assert.Equal((0f, false, "student"), (Window.loginCanvasGroup.Alpha, PlatformLoadingUI.Instance!.uiGObj.Active, SystemSetting.userAcount));
            // The name that he has at an outside platform is none that ours knows.
            SignedInUser.Current.Outside = new("elsewhere");
            Window.heartBeatIntervalTime = 1;
            Seconds(1.5);
            Until(() => platform.Calls.Count(call => call.Path == "/user/heartBeat") > 2 * round);
            Assert.NotEqual("", WebRequestUtility.token);

            platform.OpenSession("student");
            Until(() => WebRequestUtility.token == "");
            Assert.StartsWith("3秒后注销此次登录。周期验证失败。", Tip);
            var before = Window;
            Seconds(2.8);
            Assert.True(before != null);
            Until(() => before == null && SystemSetting.netSystemSettingLoaded && SystemSetting.helpPagesLoaded);
            Until(() => RunningRoutines() == 0);
            Frames(2);
            Assert.Equal((1f, true), (Window.loginCanvasGroup.Alpha, Window.enterBtn.IsInteractable));
            counts.Add(World.ObjectCount);
        }
        Assert.Equal(counts[1], counts[^1]);
        // The second click did nothing.
        Assert.Equal(4, platform.Calls.Count(call => call.Path == "/user/signIn"));
        Assert.Empty(Errors);
    }

    /// <summary>He would work on for minutes in a test that he cannot finish.</summary>
    [Fact]
    public void WhoOpensHisLaptopSoonHearsWhetherHisSessionHolds()
    {
        Start();
        SignIn();
        Enter();
        App.Frame(60);
        Seconds(13);
        Assert.DoesNotContain(platform.Calls, call => call.Path == "/user/heartBeat");
        Seconds(3);
        Assert.InRange(Window.heartBeatTime, 0, 3);
        Until(() => platform.Calls.Any(call => call.Path == "/user/heartBeat"));
    }

    /// <summary>Somebody has signed in with his account at another machine.</summary>
    [Fact]
    public void WhoseResultIsRefusedHearsSoonWhetherHisSessionHolds()
    {
        Start();
        SignIn();
        Enter();
        platform.OpenSession("student");
        var refused = "";
        GeneralSrcOpDataManager.Instance!.SubmitSrcOpData(new() { title = "滴定" }, null, reason => refused = reason);
        Until(() => refused == "该账号已在别处登录");
        Assert.NotEqual("", WebRequestUtility.token);
        Seconds(16);
        Until(() => WebRequestUtility.token == "");
    }

    private sealed class Draft : Component, IUnsavedWork
    {
        public Action? Next;
        public bool IsUnsaved => true;
        public void LeaveThen(Action next) => Next = next;
    }

    [Fact]
    public void WhatIsNotSavedOutlivesTheSession()
    {
        Start();
        SignIn();
        Enter();
        var (before, drafts) = (Window, new[] { Window.Owner.Add<Draft>(), Window.Owner.Add<Draft>() });
        platform.OpenSession("student");
        Window.heartBeatIntervalTime = 1;
        foreach (var draft in drafts)
        {
            Until(() => draft.Next is not null);
            Seconds(4);
            Assert.True(before != null);
            draft.Next!();
        }
        Until(() => before == null);
    }

    [Fact]
    public void TheFourthMistakeBringsThePicture()
    {
        Start();
        for (var i = 1; i <= 4; i++)
        {
            Assert.False(Window.captchaGObj.Active);
            SignIn(password: "wrong");
            Refused();
            Assert.Equal(("账号或密码不正确", "student", ""), (Tip, Window.acountIF.Text, Window.passwordIF.Text));
        }
        Until(() => Window.captchaImg.Texture is not null);
        var first = Window.captchaImg.Texture;
        World.Find("CaptchaBtn")!.Get<Button>()!.Submit();
        Until(() => Window.captchaImg.Texture != first);
        // Who asks for another one before it is there gets that, and not the one that comes late.
        var (asked, free) = (0, new TaskCompletionSource());
        platform.Between = async (context, usual) =>
        {
            if (asked++ == 0) await free.Task;
            await usual(context);
        };
        first = Window.captchaImg.Texture;
        World.Find("CaptchaBtn")!.Get<Button>()!.Submit();
        Until(() => asked == 1);
        World.Find("CaptchaBtn")!.Get<Button>()!.Submit();
        Until(() => Window.captchaImg.Texture != first);
        var latest = Window.captchaImg.Texture;
        free.SetResult();
        for (var i = 0; i < 30; i++)
        {
            Frames();
            Thread.Sleep(5);
        }
        Assert.Same(latest, Window.captchaImg.Texture);
        Window.captchaIF.Text = platform.Accounts.PictureOf("student");
        SignIn();
        Enter();
        Assert.Empty(Errors);
    }

    [Theory]
    [InlineData("pwdErrorCnt=3|m", "m", false)]
    [InlineData("pwdErrorCnt=x|m", "m", false)]
    [InlineData("pwdErrorCnt=1|", "登录失败，请检查用户名、密码、验证码,注意大小写。", false)]
    [InlineData("pwdErrorCnt=9", "pwdErrorCnt=9", false)]
    [InlineData("验证码错误", "验证码错误", true)]
    public void OnlySomeRefusalsAskForThePicture(string failure, string tip, bool asked)
    {
        Start();
        platform.On("/user/signIn").Answer(200, $$"""{"errMsg":"{{failure}}"}""");
        SignIn();
        Refused();
        Assert.Equal((tip, asked), (Tip, Window.captchaGObj.Active));
    }

    [Fact]
    public void ARememberedPasswordSignsInUntilItIsTouched()
    {
        Start();
        Window.remeberPasswordToggle.IsOn = true;
        SignIn("Student ");
        Enter();
        Assert.DoesNotContain("sample", Disk.ReadText(PreferencesFile()));

        StartAgain();
        Assert.Equal("Student", Window.acountIF.Text);
        Window.passwordIF.Text += "x";
        Assert.Equal(("", "系统记住的密码被修改，请重新输入完整输入密码"), (Window.passwordIF.Text, Tip));
        Window.passwordIF.Text = "sam";
        Assert.Equal("sam", Window.passwordIF.Text);
        Window.acountIF.Text = "s";
        Assert.Equal("", Window.passwordIF.Text);

        StartAgain();
        platform.Accounts.Find("student")!.Password = "other";
        Window.enterBtn.Submit();
        Refused();
        Window.passwordIF.Text = "other";
        Assert.Equal("other", Window.passwordIF.Text);
        Window.enterBtn.Submit();
        Enter();
        StartAgain();
        Window.enterBtn.Submit();
        Enter();
    }

    [Theory]
    [InlineData("another account")]
    [InlineData("no tick")]
    [InlineData("reset")]
    public void APasswordIsKeptOnlyForWhoeverAskedForIt(string end)
    {
        Start();
        Window.remeberPasswordToggle.IsOn = true;
        SignIn();
        Enter();
        StartAgain();
        Assert.NotEqual("", Window.passwordIF.Text);
        if (end == "another account") Window.acountIF.Text = "teacher";
        else if (end == "no tick") Window.remeberPasswordToggle.Submit();
        else
        {
            Store.Create("SettingWin", Window.Owner)!.Get<SettingWin>()!.Reset();
            Assert.NotEqual("", Preferences.GetText("passwordKey4"));
            MsgWinManager.Instance!.btn1.Submit();
        }
        Assert.Equal((0, ""), (Preferences.GetInt("remeber"), Preferences.GetText("passwordKey4")));
        if (end != "another account") return;

        // The next one has the tick, and all it stands for, only when he sets it himself.
        Assert.False(Window.remeberPasswordToggle.IsOn);
        SignIn("teacher");
        Enter();
        Assert.Equal("", Preferences.GetText("passwordKey4"));
        StartAgain();
        Assert.Equal(("", ""), (Window.acountIF.Text, Window.passwordIF.Text));
    }

    /// <summary>He has given up, and another one sits down before his tick.</summary>
    [Fact]
    public void TheTickOfWhoeverWasRefusedIsHisAlone()
    {
        Start();
        Window.remeberPasswordToggle.IsOn = true;
        SignIn(password: "wrong");
        Refused();
        SignIn("teacher");
        Enter();
        Assert.Equal("", Preferences.GetText("passwordKey4"));
    }

    /// <summary>Nobody has said that it is wrong, and he may not know it by heart. What was typed is gone: another one may sit there next.</summary>
    [Theory]
    [InlineData(true, 502, "")]
    [InlineData(false, 502, "")]
    [InlineData(true, 200, """{"code":503,"msg":"服务未找到"}""")]
    [InlineData(true, 200, "")]
    public void ARememberedPasswordThatNobodyHasJudgedStays(bool remembered, int status, string answer)
    {
        Start();
        if (remembered)
        {
            Window.remeberPasswordToggle.IsOn = true;
            SignIn();
            Enter();
            StartAgain();
        }
        platform.Between = (context, _) =>
        {
            context.Response.StatusCode = status;
            return context.Response.WriteAsync(answer);
        };
        if (remembered) Window.enterBtn.Submit();
        else SignIn();
        Refused();
        Assert.Equal(remembered, Window.passwordIF.Text != "");
        if (!remembered) return;
        platform.Between = null;
        Window.enterBtn.Submit();
        Enter();
    }

    /// <summary>The network wants a sign-in of its own, which he has done before he signs in here; or it has only just come; or the server has.</summary>
    /// <param name="answer">What comes in the server's place; nothing if it is silent.</param>
    /// <param name="platform">Whether the school has one; else nobody has an account.</param>
    [Theory]
    [InlineData("text/html", "<!DOCTYPE html><html><form>WLAN</form></html>")]
    [InlineData("text/html", "<!DOCTYPE html><html><form>WLAN</form></html>", false)]
    [InlineData("application/json", """{"code":503,"msg":"服务未找到"}""")]
    [InlineData("", "")]
    public void WhoeverSignsInHasWhatTheSchoolsSettingsNameThoughTheyCouldNotBeReadAtTheStart(string type, string answer, bool platform = true)
    {
        var (silent, end) = (answer.Length == 0, new TaskCompletionSource());
        files.Between = async (context, usual) =>
        {
            if (silent)
            {
                await end.Task;
                await usual(context);
                return;
            }
            context.Response.ContentType = type;
            await context.Response.WriteAsync(answer);
        };
        if (silent)
        {
            BuiltInScenes.Load(0);
            Until(() => SystemSetting.netSystemSettingUrl != "" && WebRequestUtility.hostUrl != "");
            Seconds(16);
        }
        else Start();
        Assert.Null(SystemSetting.netSystemSettingXDoc);
        files.Between = null;
        if (!platform) (SystemSetting.standalone, Installation.Current.RequestRoot, Installation.Current.RequestHost) = (true, "", "");
        if (platform) SignIn();
        else SignIn("", "");
        Enter();
        Until(() => Player.Shell.Desktop.instance!.pageContentList.Exists(page => page.appCellListInPage.Exists(cell => cell.name == "酸碱中和滴定")));
        end.SetResult();
        Seconds(1);
        Until(() => SystemSetting.helpPagesLoaded);
        Assert.Equal(3, SystemSetting.helpPages.Count(page => page.pageSprite is not null));
    }

    /// <summary>His whole class has started the program at once, and he is at the home screen before the server has brought what belongs there.</summary>
    [Theory, InlineData(false), InlineData(true)]
    public void TheSchoolsShortcutsComeWhenABusyServerBringsThem(bool refuses)
    {
        var end = new TaskCompletionSource();
        files.Between = async (context, usual) =>
        {
            if (!context.Request.Path.StartsWithSegments("/SystemSetting")) await usual(context);
            // A gateway answers while the server behind it starts anew.
            else if (refuses && !end.Task.IsCompleted) context.Response.StatusCode = 502;
            else
            {
                await end.Task;
                await usual(context);
            }
        };
        BuiltInScenes.Load(0);
        Until(() => SystemSetting.netSystemSettingUrl != "" && WebRequestUtility.hostUrl != "");
        Seconds(16);
        SignIn();
        Enter();
        Seconds(5);
        Assert.Empty(Shortcuts());
        end.SetResult();
        Until(() => Shortcuts().Contains("酸碱中和滴定"));
        Seconds(1);
        Assert.Equal(Shortcuts().Distinct(), Shortcuts());

        static IEnumerable<string> Shortcuts() => Player.Shell.Desktop.instance!.pageContentList.SelectMany(page => page.appCellListInPage).Select(cell => cell.name);
    }

    private static string PreferencesFile()
    {
        Preferences.Save();
        var file = Path.Combine(Folders.Persistent, "preferences.json");
        if (!OperatingSystem.IsWindows()) Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, File.GetUnixFileMode(file));
        return file;
    }

    [Theory]
    [InlineData("sample", "", "sample")]
    [InlineData("sample", "newer", "newer")]
    [InlineData("", "", "")]
    [InlineData("not enciphered", "", "")]
    public void APasswordOfAnEarlierVersionIsTakenOverOnce(string old, string kept, string expected)
    {
        const string key = "mq7w3tzbhd_0prglcuv9sxojam2ye5nw";
        var now = new AESUtility(AESUtility.GenerateAESKey("student"));
        Preferences.SetInt("remeber", 1);
        Preferences.SetText("acountKey", "Student");
        Preferences.SetText("passwordKey", old.Contains(' ') || old == "" ? old : new AESUtility(key).AESEncrypt(old));
        Preferences.SetText("passwordKey3", kept == "" ? "" : now.AESEncrypt(kept));
        Start();
        Assert.Equal((expected == "" ? "" : now.AESEncrypt(expected), 0), (Window.passwordIF.Text, Preferences.GetInt("firstUseV3", 1)));
        Assert.Equal(("", ""), (Preferences.GetText("passwordKey"), Preferences.GetText("passwordKey3")));
        Assert.True(Window.enterBtn.IsInteractable);
        Assert.Empty(Errors);
    }

    [Fact]
    public void ATelephoneSignsUpAndIn()
    {
        Start();
        Window.ShowSignUpWindow();
        Seconds(0.4);
        var form = SignUpManagerUI.Instance!;
        // Names that were copied from a list have a blank behind them.
        (form.acountIF.Text, form.userNameIF.Text, form.orgDescIF.Text, form.phoneNumIF.Text) = ("liming ", "李明", SampleAccounts.School, "13911112222");
        (form.passwordIF.Text, form.passwordAgainIF.Text) = ("Abcd1234", "Abcd1235");
        form.getCaptchaBtn.Submit();
        Until(() => codes.Count == 1 && !form.getCaptchaBtn.Interactable);
        form.captchaIF.Text = codes[0];
        form.SignUpUser();
        Assert.Equal("两次输入的密码不一样，请核对后再提交", Tip);
        form.passwordAgainIF.Text = "Abcd1234";
        for (var i = 0; i < 3; i++) form.regBtn.Submit();
        Until(() => Tip == "注册成功，你可以登录平台进行使用了");
        form.regBtn.Submit();
        Seconds(0.3);
        Assert.Equal((1, false), (platform.Calls.Count(call => call.Path == "/user/signUp"), form.regBtn.Waiting));
        form.passwordIF.Revealed = true;
        form.CloseWindow(false);
        Seconds(0.4);
        Assert.All(form.Owner.GetAllBelow<InputField>(), field => Assert.Equal(("", false), (field.Text, field.Revealed)));
        Assert.Equal("liming", platform.Accounts.Find("liming")!.Number);

        Window.passwordIF.Text = "Abcd1234";
        Window.ShowSettingPasswordWindow();
        var reset = SettingNewPasswordUI.Instance!;
        (reset.acountIF.Text, reset.phoneNumIF.Text, reset.passwordIF.Text, reset.passwordAgainIF.Text) = ("liming ", "13911112222", "Efgh5678", "Efgh5678");
        reset.getCaptchaBtn.Submit();
        Until(() => codes.Count == 2);
        reset.captchaIF.Text = codes[1];
        for (var i = 0; i < 3; i++) reset.setPasswordBtn.Submit();
        Until(() => Tip == "设置新密码成功");
        Assert.Equal((1, false), (platform.Calls.Count(call => call.Path == "/user/setNewPasswordWithPhone"), reset.setPasswordBtn.Waiting));
        Assert.Equal("Efgh5678", platform.Accounts.Find("liming")!.Password);
        // The old one, which he may see as dots only, would be refused.
        Assert.Equal("", Window.passwordIF.Text);

        World.Find("Tabs/Phone")!.Get<Toggle>()!.IsOn = true;
        Frames();
        var enter = World.Find("PhoneLoginBtn")!.Get<Button>()!;
        enter.Submit();
        Assert.Equal("请输入手机号，点击获取验证码后，输入短信收到的验证码。", Tip);
        Window.phoneNumIF.Text = "13911112222";
        Window.getPhoneCodeBtn.Submit();
        Until(() => codes.Count == 3);
        Window.phoneCodeIF.Text = codes[2];
        enter.Submit();
        Enter();
        Assert.Equal("李明", SystemSetting.userName);
        Assert.Empty(Errors);
    }

    [Fact]
    public void AnOpenResourceNeedsNoAccount()
    {
        platform.On("/user/getOpenSrcByID").Answer(200, """{"code":1,"result":{"name":"离心泵","path":"[VLVR]/pump[struct]","visitorCount":7,"extDataServerInfos":{"a":1}}}""");
        SystemSetting.Args = "?ext=vlvr&src=42";
        BuiltInScenes.Load(0);
        Until(() => SystemSetting.isOpenSrc);
        Frames(2);
        Assert.Equal(("请稍等，外链资源正在打开……", false), (Window.enterBtn.Label!.Text, Window.enterBtn.Interactable));
        Enter();
        Assert.Equal(("42", "离心泵", "[VLVR]/pump[struct]", ""), (SystemSetting.openSrcID, SystemSetting.openSrcName, SystemSetting.openSrcPath, WebRequestUtility.token));
        Assert.Equal("""{"a":1}""", SystemSetting.dicFromSrcIDToExtDataServerInfosList["42"]);
        Assert.Single(platform.Calls, call => call.Path == "/user/getOpenSrcByID");
    }

    /// <summary>He has signed in, or is a guest, before the school's settings came.</summary>
    [Theory]
    [InlineData("student", "sample", true)]
    [InlineData("student", "sample", false)]
    [InlineData("", "", true)]
    [InlineData("", "", false)]
    public void WhoeverIsFasterThanTheSettingsStillFindsWhatHisLinkNames(string account, string password, bool isThere)
    {
        var answer = new TaskCompletionSource();
        files.On("/SystemSetting/SystemSetting.cff").After(answer.Task);
        if (isThere) platform.On("/user/getOpenSrcByID").Answer(200, """{"code":1,"result":{"name":"离心泵","path":"[VLVR]/pump[struct]"}}""");
        SystemSetting.Args = "?ext=vlvr&src=42";
        BuiltInScenes.Load(0);
        Until(() => SystemSetting.systemSettingLoaded && WebRequestUtility.hostUrl != "");
        Until(() => !PlatformLoadingUI.Instance!.HidesSignIn);
        SignIn(account, password);
        Enter();
        // Without the resource he has his home screen, with all that else belongs to it.
        Assert.Equal(isThere ? (true, "42", "[VLVR]/pump[struct]") : (false, "", ""), (SystemSetting.isOpenSrc, SystemSetting.srcIDbyExtRequest, SystemSetting.openSrcPath));
        answer.SetResult();
        Until(() => SystemSetting.netSystemSettingLoaded);
        Frames(3);
        Assert.Equal(("登录", false, isThere), (Window.enterBtn.Label!.Text, PlatformLoadingUI.Instance!.uiGObj.Active, SystemSetting.isOpenSrc));
        Assert.Single(platform.Calls, call => call.Path == "/user/getOpenSrcByID");
    }

    [Fact]
    public void ALinkToWhatIsNotOpenLeavesTheWayIn()
    {
        SystemSetting.Args = "?ext=smartedu&src=42";
        BuiltInScenes.Load(0);
        Until(() => SystemSetting.isOpenSrc);
        Assert.Equal("smartedu", GeneralSrcOpDataManager.Instance!.DataServerId);
        Until(() => Tip.StartsWith("进入失败"));
        Assert.Equal(("登录", true), (Window.enterBtn.Label!.Text, Window.enterBtn.Interactable));
        Until(() => !PlatformLoadingUI.Instance!.HidesSignIn);
        Window.enterBtn.Submit();
        Enter();
        Assert.Equal((false, "", "vlvr"), (SystemSetting.isOpenSrc, SystemSetting.srcIDbyExtRequest, GeneralSrcOpDataManager.Instance.DataServerId));
    }

    [Fact]
    public void WithoutServersTheLearnerChoosesSomeFirst()
    {
        Settings("", "");
        BuiltInScenes.Load(0);
        Until(() => IndexManagerUI.Instance != null && IndexManagerUI.Instance.remoteServerUILoaded);
        Seconds(0.4);
        var settings = IndexManagerUI.Instance!;
        Assert.Equal(("第一次使用需要先配置服务器地址", false), (Tip, PlatformLoadingUI.Instance!.uiGObj.Active));
        Assert.Equal(["江城职业技术学院--样例课程", "江城职业技术学院--备用服务器"], settings.remoteServerBtnsParent.Owner.GetAllBelow<Label>().Select(label => label.Text));
        settings.CloseWindow();
        Seconds(0.5);
        Assert.True(settings.Owner.Active);

        settings.SetTypedServer();
        Assert.Equal(("资源IP地址不合法", false, true), (Tip, MsgWinManager.Instance!.isOpen, PlatformLoadingUI.Instance.isEffect));
        settings.remoteServerBtnsParent.Owner.GetAllBelow<Button>()[1].Submit();
        Assert.Equal(("服务器IP已设置，需要重启软件？", true, "9810"), (MsgWinManager.Instance.tipsText!.Text, MsgWinManager.Instance.isOpen, settings.curServerSourcePortText.Text));
        Assert.Contains("http://127.0.0.1:9811/", Disk.ReadText(Path.Combine(Folders.Persistent, "SystemSetting/SystemSetting.cff")));
    }

    [Theory]
    [InlineData("10.1.1.5", "9800", "http://10.1.1.5:9800/")]
    [InlineData(" 10。1。1。5：9800 ", "", "http://10.1.1.5:9800/")]
    [InlineData("http://lab.school.cn:9800/", "", "http://lab.school.cn:9800/")]
    [InlineData("http://lab.school.cn/", "", "http://lab.school.cn:80/")]
    [InlineData("https://lab.school.cn/physics/", "", "https://lab.school.cn:443/physics/")]
    [InlineData("http://lab.school.cn", "９８００", "http://lab.school.cn:9800/")]
    [InlineData("::1", "9800", "http://[::1]:9800/")]
    [InlineData("[::1]:80", "", "http://[::1]:80/")]
    [InlineData("10.1.1.5", "", null)]
    [InlineData("", "9800", null)]
    public void AServerIsTakenAsPeopleTypeIt(string host, string port, string? expected)
    {
        Start();
        var (settings, before) = (IndexManagerUI.Instance!, SystemSetting.Instance.serverStaticUrlRoot);
        settings.OpenWindow(0);
        (settings.serverSourceIPIF.Text, settings.serverSourcePortIF.Text, settings.serverRequestIPIF.Text, settings.serverRequestPortIF.Text) = (host, port, host, port);
        settings.SetTypedServer();
        Assert.Equal((expected ?? before, expected is not null), (SystemSetting.Instance.serverStaticUrlRoot, MsgWinManager.Instance!.isOpen));
    }

    [Fact]
    public void TheDownloadPageIsAWebPageOrNothing()
    {
        Start();
        var opened = new List<string>();
        Engine.Hosting.Launcher.Opener = opened.Add;
        foreach (var address in new[] { "", "file:///etc/passwd", Folders.Persistent, "mailto:a@b", "https://example.org/download" })
        {
            SystemSetting.Instance.downloadPageUrl = address;
            IndexManagerUI.Instance!.OpenDownloadPage();
        }
        Assert.Equal(["https://example.org/download"], opened);
    }

    [Theory]
    [InlineData("2.9", "3.0.5", "Server:2.9  Client:v3.0.5", false)]
    [InlineData("v2", "v3.1", "Server:v2  Client:v3.1", false)]
    [InlineData("V3.2", "3.0.5", "Server:V3.2  Client:v3.0.5", true)]
    [InlineData("", "3.0.5", "Client:3.0.5", true)]
    public void AnOlderServerIsRefused(string server, string client, string shown, bool accepted)
    {
        Start();
        (SystemSetting.about_version, SystemSetting.Instance.curVersionID) = (server, client);
        Frames();
        Assert.Equal(shown, Window.versionText.Text);
        SignIn();
        Assert.Equal(accepted, Tip != "当前您正在使用Veltrano3.0客户端登录Veltrano2.x的服务器，高版本客户端不支持低版本服务器");
        Assert.Equal(accepted, !Window.loginPanelCanvasGroup.Interactable);
    }

    [Theory]
    [InlineData("", "sample", "登录名不能为空", false)]
    [InlineData("", "", "", true)]
    public void WithoutAnAccountOnlyGuestsEnter(string account, string password, string tip, bool enters)
    {
        Start();
        SignIn(account, password);
        Assert.Equal((tip, true), (Tip, Window.loginPanelCanvasGroup.Interactable));
        Assert.Equal(enters, PlatformLoadingUI.Instance!.waitingScene1Loaded);
        Assert.DoesNotContain(platform.Calls, call => call.Path == "/user/signIn");
    }

    /// <summary>Whoever meets two fields writes his name into them, and was told that no server can be reached.</summary>
    [Fact]
    public void WhereTheSchoolHasNoPlatformTheLearnerReadsThatHeNeedsNoAccount()
    {
        Start();
        (SystemSetting.standalone, Installation.Current.RequestRoot) = (true, "");
        SignIn("张三");
        Assert.Matches("不需要账号.*留空", Tip);
        Assert.Equal(("", "", true), (Window.acountIF.Text, Window.passwordIF.Text, Window.loginPanelCanvasGroup.Interactable));
        Window.enterBtn.Submit();
        Assert.True(PlatformLoadingUI.Instance!.waitingScene1Loaded);
    }

    /// <summary>He filled in a form of eight fields, waited for a code, and read that no server can be reached.</summary>
    [Fact]
    public void WhereTheSchoolHasNoPlatformNobodyLooksForAnAccount()
    {
        Start();
        (SystemSetting.standalone, Installation.Current.RequestRoot) = (true, "");
        foreach (var look in (Action[])[Window.ShowSignUpWindow, Window.ShowSettingPasswordWindow, Window.GetCaptcha, Window.LoginByPhoneCaptcha])
        {
            TipsWinManager.Tell("");
            Window.loginTypeToggles[1]!.IsOn = true;
            look();
            Assert.Matches("不需要账号.*留空", Tip);
            Assert.True(Window.loginTypeWinGOs[0]!.Active);
        }
        Assert.False(SignUpManagerUI.Instance!.isOpen || SettingNewPasswordUI.Instance!.isOpen);
    }

    /// <summary>He has agreed to signing out by Enter, and pressed it once more.</summary>
    [Fact]
    public void NobodyBecomesAGuestByAPageThatHeHasNotSeen()
    {
        var settings = new TaskCompletionSource();
        files.Between = async (context, answer) =>
        {
            await settings.Task;
            await answer(context);
        };
        BuiltInScenes.Load(0);
        Until(() => SystemSetting.systemSettingLoaded);
        Seconds(1);
        SignIn("", "");
        Seconds(1);
        Assert.False(PlatformLoadingUI.Instance!.waitingScene1Loaded);
        settings.SetResult();
        Until(() => PlatformLoadingUI.Instance.canvasGroup.Alpha < 1);
        SignIn("", "");
        Assert.False(PlatformLoadingUI.Instance.waitingScene1Loaded);
        Seconds(1);
        SignIn("", "");
        Assert.True(PlatformLoadingUI.Instance.waitingScene1Loaded);
    }

    [Fact]
    public void AnIdleWindowCostsNothing()
    {
        Start();
        // What is made meanwhile for the scene after this one is there by then.
        var next = Window.StartRoutine(Store.Prepare(BuiltInScenes.PathOf(1)));
        Until(() => SystemSetting.helpPagesLoaded && next.IsDone);
        Seconds(10);
        var before = GC.GetAllocatedBytesForCurrentThread();
        Frames(10_000);
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 10_000);
    }
}
