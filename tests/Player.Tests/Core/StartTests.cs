using System.Xml;
using Engine.Files;
using Engine.Hosting;
using Engine.Rendering;
using Engine.Scenes;
using Engine.Tests;
using LocalServer;
using Player.Core;
using Player.CourseModel.Records;

namespace Player.Tests.Core;

public class StartTests : PlayerTest
{
    private const string LocalFile = "SystemSetting/SystemSetting.cff";

    private readonly string folder = Directory.CreateTempSubdirectory().FullName;
    private readonly FileServer server;

    public StartTests()
    {
        Directory.CreateDirectory(Path.Combine(folder, "server"));
        server = new(Path.Combine(folder, "server")) { Recording = true };
    }

    protected override AppOptions Options => base.Options with { Resources = Path.Combine(folder, "resources") };

    public override void Dispose()
    {
        base.Dispose();
        server.Dispose();
        Directory.Delete(folder, true);
    }

    private string Persistent(string name) => Path.Combine(Folders.Persistent, name);

    private void Write(string name, string text)
    {
        var path = Path.Combine(folder, name);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllText(path, text);
    }

    private void Picture(string name, int width) => File.WriteAllBytes(Path.Combine(folder, "server", name), new Picture(width, 1).EncodePng());

    private string Local(string more = "") => $"""
        <?xml version="1.0" encoding="utf-8"?>
        <Root>
          <System>
            <Logo>[VLVR]local.png</Logo>
            <About><Name>Local name</Name><Version>1</Version></About>
            <Helps><Help id="a" name="A" url="{server.Root}help.png" /><Help id="b" name="no address" url="" /></Helps>
          </System>
          <ServerList>{server.Root}ServerList.lib</ServerList>
          <ServerStaticUrlRoot>{server.Root}</ServerStaticUrlRoot>
          <ServerRequestUrlRoot>http://127.0.0.1:1/</ServerRequestUrlRoot>
          <ExtServerRequestUrlRoot id="ilabx">http://old/</ExtServerRequestUrlRoot>
          <ExtServerRequestUrlRoot id="ilabx">http://ilabx/</ExtServerRequestUrlRoot>
          <NetSystemSetting>/net.cff</NetSystemSetting>
          <RecentSrcs><src id="kept" /></RecentSrcs>
          {more}
        </Root>
        """;

    private const string Net = """
        <Root>
          <System>
            <Logo>[VLVR]net.png</Logo>
            <About><Name>Network name</Name><Copyright>© 学校</Copyright></About>
            <Helps><Help id="c" name="C" url="[VLVR]help.png" /><Help id="d" name="D" url="[VLVR]missing.png" /></Helps>
          </System>
          <NetSystemSetting>net.cff</NetSystemSetting>
          <Scenes><src name="s" url="x/Museum[cuss]" /><src url="x/museum.cuss" /><src url="y" thumbnail="z.png" /></Scenes>
        </Root>
        """;

    private static SystemSetting Begin() => new SceneObject("Settings").Add<GeneralSrcOpDataManager>().Owner.Add<SystemSetting>();

    [Fact]
    public void TheNetworkCopyIsLaidOverTheLocalSettings()
    {
        Write("resources/" + LocalFile, Local());
        Write("server/net.cff", Net);
        Write("server/ServerList.lib", "<root><server name=\"N\" org=\"O\" sourceIP=\" 10.0.0. 1\" requestPort=\"9801\" /></root>");
        Picture("local.png", 5);
        Picture("net.png", 7);
        Picture("help.png", 2);
        // Frames pass while the servers of this machine start; no help page may be missed in them.
        Launch.Current.ProvideServers = (_, _) => Thread.Sleep(50);
        var settings = Begin();
        var seen = new List<(bool, bool, bool)>();
        Until(() =>
        {
            seen.Add((SystemSetting.copiedToPersistent, SystemSetting.systemSettingLoaded, SystemSetting.netSystemSettingLoaded));
            return SystemSetting.helpPagesLoaded && SystemSetting.remoteServers.Count > 0 && SystemSetting.systemLogo?.Texture.Width == 7;
        });
        Seconds(0.5);
        Assert.Equal([(false, false, false), (true, false, false), (true, true, false), (true, true, true)], seen.Distinct());
        Assert.Equal(("Network name", "1", "© 学校", 7), (SystemSetting.about_platformName, SystemSetting.about_version, SystemSetting.about_copyright, SystemSetting.systemLogo!.Texture.Width));
        Assert.Equal(["a", "c"], SystemSetting.helpPages.Select(page => page.id));
        Assert.Equal("10.0.0.1", SystemSetting.remoteServers.Single().sourceIP);
        Assert.Equal(["x/Museum[cuss]/Museum.png", "x/museum.png", "z.png"], settings.cussSceneUnits.Select(unit => unit.thumbnailUrl));
        Assert.Equal("http://ilabx/", settings.dicFromServerIdToDataServerRequestUrlRoot["ilabx"]);
        Assert.Equal("vlvr", settings.Owner.Get<GeneralSrcOpDataManager>()!.DataServerId);
        Assert.Single(server.Calls, call => call.Path == "/net.cff");
        Assert.True(Directory.Exists(Persistent("SrcCache")) && Directory.Exists(Persistent("Custom")) && File.Exists(Persistent(LocalFile)));
        Assert.Empty(Errors);
    }

    [Fact]
    public void WhereTheSchoolHasNoPlatformItsHelpComesAllTheSame()
    {
        Write("resources/" + LocalFile, Local("<Standalone>true</Standalone>").Replace("<ServerRequestUrlRoot>http://127.0.0.1:1/</ServerRequestUrlRoot>", ""));
        Write("server/net.cff", Net);
        Picture("help.png", 2);
        var gate = new TaskCompletionSource();
        server.On("/net.cff").After(gate.Task);
        Begin();
        Until(() => SystemSetting.systemSettingLoaded);
        Seconds(0.5);
        gate.SetResult();
        Until(() => SystemSetting.netSystemSettingLoaded && SystemSetting.helpPagesLoaded);
        Assert.Equal(["a", "c"], SystemSetting.helpPages.Select(page => page.id));
    }

    [Theory]
    [InlineData("?ext=ilabx&src=123", OSNum.Windows, "ilabx", ExtServer.ilabx, "123", "http://ilabx/")]
    [InlineData("src=123", OSNum.Windows, "vlvr", ExtServer.none, "123", "")]
    [InlineData("hello", OSNum.Windows, "vlvr", ExtServer.none, "", "")]
    [InlineData("ext=other", OSNum.Windows, "vlvr", ExtServer.none, "", "")]
    [InlineData("ticket=a=b", OSNum.WebGL, "ilabx", ExtServer.ilabx, "", "http://ilabx/")]
    [InlineData("accessId=1&token=2", OSNum.Windows, "smartedu", ExtServer.smartedu, "", "")]
    [InlineData("ext=smartedu&ticket=1&ext=vlvr", OSNum.Windows, "vlvr", ExtServer.vlvr, "", "http://ilabx/")]
    [InlineData("ext=ilabx&src=123", OSNum.Android, "vlvr", ExtServer.none, "", "")]
    public void LaunchArgumentsChooseTheDataServer(string arguments, OSNum system, string id, ExtServer chosen, string resource, string root)
    {
        (SystemSetting.Args, SystemSetting.curOSNum) = (arguments, system);
        Write("resources/" + LocalFile, Local()); // the network copy is missing
        var settings = Begin();
        Until(() => SystemSetting.netSystemSettingLoaded);
        Assert.Equal((id, chosen, resource, resource != "", root),
            (settings.Owner.Get<GeneralSrcOpDataManager>()!.DataServerId ?? "", settings.extServer, SystemSetting.openSrcID, SystemSetting.isOpenSrc, settings.extServerRequestUrlRoot));
    }

    [Theory]
    [InlineData("")]
    [InlineData("<Root><System>")]
    [InlineData("not XML")]
    [InlineData("<Other />")]
    [InlineData("<!DOCTYPE Root [<!ENTITY a 'b'>]><Root>&a;</Root>")]
    [InlineData(null)]
    public void DamagedSettingsLeaveTheDefaults(string? text)
    {
        if (text is not null) Write("resources/" + LocalFile, text);
        var settings = Begin();
        Until(() => SystemSetting.systemSettingLoaded);
        Assert.Equal(("", 0), (settings.serverStaticUrlRoot, SystemSetting.helpPages.Count));
        if (text is not null) Assert.Single(Errors);
    }

    [Fact]
    public void DamagedSettingsOfALearnerAreTakenAnewFromTheInstalledOnes()
    {
        Write("resources/" + LocalFile, Local());
        Disk.Write(Persistent(LocalFile), Local()[..300]);
        var settings = Begin();
        // The new copy is written beside the start.
        Until(() => SystemSetting.systemSettingLoaded && File.Exists(Persistent(LocalFile)));
        Assert.Equal((server.Root, Xml.Parse(Local()).InnerText), (settings.serverStaticUrlRoot, Xml.Load(Persistent(LocalFile)).InnerText));
        Assert.Equal(Local()[..300], File.ReadAllText(Persistent("SystemSetting/SystemSetting.damaged.cff")));
        Assert.Empty(Errors);
    }

    /// <summary>Values stay the learner's, and what he took off his desktop stays away.</summary>
    [Fact]
    public void WhatAnUpdateAddsToTheSettingsReachesALearnerWhoHasHisOwn()
    {
        Disk.Write(Persistent(LocalFile), Local("<Scenes><src name=\"Mine\" url=\"a[cuss]\" /></Scenes><Desktop><src url=\"a.txt\" /></Desktop>"));
        Write("resources/" + LocalFile, """
            <Root>
              <System><About><Name>Newer name</Name><Website>http://new/</Website></About></System>
              <Scenes><src name="Hall" url="a[cuss]" /><src name="Robots" url="b[cuss]" /></Scenes>
              <ExtServerRequestUrlRoot id="ilabx">http://newer/</ExtServerRequestUrlRoot>
              <ExtServerRequestUrlRoot id="smartedu">http://smart/</ExtServerRequestUrlRoot>
              <ModelServices root="http://models/" />
              <Desktop><src url="removed.txt" /></Desktop>
            </Root>
            """);
        var settings = Begin();
        Until(() => SystemSetting.systemSettingLoaded);
        Assert.Equal(("Local name", "http://new/", "http://models/"), (SystemSetting.about_platformName, SystemSetting.about_websiteUrl, Installation.Current.ModelRoot));
        Assert.Equal("Mine Robots", string.Join(' ', settings.cussSceneUnits.Select(scene => scene.name)));
        Assert.Equal("ilabx=http://ilabx/ smartedu=http://smart/", string.Join(' ', settings.dicFromServerIdToDataServerRequestUrlRoot.Select(pair => $"{pair.Key}={pair.Value}")));
        Assert.Single(SystemSetting.localSystemSettingXmlDoc!.All("Root/Desktop/src"));
    }

    /// <summary>Another player of this learner writes the same file.</summary>
    [Fact]
    public void OnlyWhatThisPlayerHasChangedIsPutIntoTheSettings()
    {
        Write("resources/" + LocalFile, Local());
        string Own(string shortcuts, string recent, string more = "") =>
            $"<Root><ServerStaticUrlRoot>{server.Root}</ServerStaticUrlRoot><ServerRequestUrlRoot>http://a:1/</ServerRequestUrlRoot><Desktop>{Rows(shortcuts)}</Desktop><RecentSrcs>{Rows(recent)}</RecentSrcs>{more}</Root>";
        static string Rows(string names) => string.Concat(names.Select(name => $"<src url=\"{name}\" />"));
        Disk.Write(Persistent(LocalFile), Own("abc", "xyz"));
        var settings = Begin();
        Until(() => SystemSetting.systemSettingLoaded);

        Disk.Write(Persistent(LocalFile), Own("acd", "wxy", "<Other />"));
        var mine = SystemSetting.localSystemSettingXmlDoc!["Root"]!;
        var row = mine.All("Desktop/src").First();
        mine["Desktop"]!.AppendChild(row.Clone())!.Attributes!["url"]!.Value = "e";
        mine["Desktop"]!.RemoveChild(row);
        mine["RecentSrcs"]!.PrependChild(row.Clone())!.Attributes!["url"]!.Value = "v";
        settings.ChangeServerIP("127.0.0.1", "b", "1", "2");
        Disk.Write(Persistent(LocalFile), File.ReadAllText(Persistent(LocalFile)).Replace("http://b:2/", "http://c:3/"));
        Assert.Null(SystemSetting.SaveCffFile());
        // A busy machine writes it only later.
        Until(() => SettingsFile.Writing.IsCompleted);

        var kept = Xml.Load(Persistent(LocalFile));
        string Urls(string list) => string.Concat(kept.All($"Root/{list}/src").Select(one => one.GetAttribute("url")));
        Assert.Equal(("ced", "vwxy", "http://c:3/"), (Urls("Desktop"), Urls("RecentSrcs"), kept.First("Root/ServerRequestUrlRoot")!.InnerText));
        Assert.NotNull(kept.First("Root/Other"));
    }

    [Fact]
    public void WhatIsNewStaysInFrontAlsoOnTheFirstDay()
    {
        Write("resources/" + LocalFile, Local());
        Begin();
        Until(() => SystemSetting.systemSettingLoaded);
        var recent = SystemSetting.localSystemSettingXmlDoc!.First("Root/RecentSrcs")!;
        recent.PrependChild(recent.FirstChild!.Clone())!.Attributes!["id"]!.Value = "new";
        Assert.Null(SystemSetting.SaveCffFile());
        // A busy machine writes it only later.
        Until(() => SettingsFile.Writing.IsCompleted);
        Assert.Equal(["new", "kept"], Xml.Load(Persistent(LocalFile)).All("Root/RecentSrcs/src").Select(row => row.GetAttribute("id")));
    }

    [Fact]
    public void SettingsThatAnotherProgramHoldsThroughoutTheStartAreNeitherReplacedNorWritten()
    {
        Write("resources/" + LocalFile, Local());
        const string own = "<Root><ServerStaticUrlRoot>http://own:1/</ServerStaticUrlRoot></Root>";
        Disk.Write(Persistent(LocalFile), own);
        using (new FileStream(Persistent(LocalFile), FileMode.Open, FileAccess.ReadWrite, FileShare.None))
        {
            var settings = Begin();
            Until(() => SystemSetting.systemSettingLoaded);
            Assert.Equal(server.Root, settings.serverStaticUrlRoot);
        }
        Assert.NotNull(SystemSetting.SaveCffFile());
        Assert.Equal(own, File.ReadAllText(Persistent(LocalFile)));
    }

    [Fact]
    public void TheStartDoesNotWaitForTheFirstCopyOfTheSettings()
    {
        Write("resources/" + LocalFile, Local());
        Disk.Write(Persistent(LocalFile + ".lock"), "");
        SystemSetting settings;
        using (new FileStream(Persistent(LocalFile + ".lock"), FileMode.Open, FileAccess.ReadWrite, FileShare.None))
        {
            settings = Begin();
            Until(() => SystemSetting.systemSettingLoaded);
            Assert.False(File.Exists(Persistent(LocalFile)));
        }
        settings.ChangeServerIP("a", "b", "1", "2");
        Until(() => SettingsFile.Writing.IsCompleted);
        var kept = Xml.Load(Persistent(LocalFile));
        Assert.Equal(("http://a:1/", null), (kept.First("Root/ServerStaticUrlRoot")!.InnerText, kept.First("Root/Desktop")));
    }

    /// <summary>Machines are cloned from the one on which the administrator tried the program.</summary>
    [Theory]
    [InlineData("http://127.0.0.1:9800/", "http://localhost:9801/", "http://school:9800/", "http://school:9800/ http://school:9801/ http://new/ http://models/ school:1883")]
    [InlineData("http://127.0.0.1:9800/", "http://old:9801/", "http://school:9800/", "http://127.0.0.1:9800/ http://old:9801/ http://ilabx/ http://127.0.0.1:9802/ 127.0.0.1:1883")]
    [InlineData("http://127.0.0.1:9800/", "http://127.0.0.1:9801/", "http://127.0.0.1:9800/", "http://127.0.0.1:9800/ http://127.0.0.1:9801/ http://ilabx/ http://127.0.0.1:9802/ 127.0.0.1:1883")]
    public void TheServersOfThisMachineGiveWayToThoseOfTheSchool(string files, string requests, string installed, string expected)
    {
        static XmlDocument Of(string files, string requests, string outside, string models, string broker) => Xml.Parse(
            $"<Root><ServerStaticUrlRoot>{files}</ServerStaticUrlRoot><ServerRequestUrlRoot>{requests}</ServerRequestUrlRoot><ExtServerRequestUrlRoot id=\"ilabx\">{outside}</ExtServerRequestUrlRoot><ModelServices root=\"{models}\" /><Broker address=\"{broker}\" /></Root>");
        var settings = SettingsFile.Complete(Of(files, requests, "http://ilabx/", "http://127.0.0.1:9802/", "127.0.0.1:1883"),
            Of(installed, installed.Replace("9800", "9801"), "http://new/", "http://models/", "school:1883"))["Root"]!;
        Assert.Equal(expected, string.Join(' ', settings["ServerStaticUrlRoot"]!.InnerText, settings["ServerRequestUrlRoot"]!.InnerText,
            settings.All("ExtServerRequestUrlRoot").Single().InnerText, settings["ModelServices"]!.GetAttribute("root"), settings["Broker"]!.GetAttribute("address")));
    }

    /// <summary>The school's server moves, and the program is handed out again.</summary>
    [Theory]
    [InlineData("http://old/", "http://new/")]
    [InlineData("http://mine/", "http://mine/")]
    public void WhoeverNeverChoseAServerGoesWithTheSchool(string chosen, string expected)
    {
        static XmlDocument Of(string address, string more = "") => Xml.Parse(
            $"<Root><ServerStaticUrlRoot>{address}</ServerStaticUrlRoot><ServerRequestUrlRoot>{address}</ServerRequestUrlRoot><ExtServerRequestUrlRoot id=\"ilabx\">{address}</ExtServerRequestUrlRoot><ModelServices root=\"{address}\"><Access name=\"A\">{address}</Access>{more}</ModelServices><Broker address=\"{address}\" /><NetSystemSetting>{address}</NetSystemSetting><VersionConfig>{address}</VersionConfig></Root>");
        var own = SettingsFile.Complete(Of(chosen), Of("http://old/"));
        var moved = SettingsFile.Complete(Xml.Parse(Xml.ToText(own)), Of("http://new/", "<Access name=\"B\">b</Access>"))["Root"]!;
        Assert.Equal(Enumerable.Repeat(expected, 7), [moved["ServerRequestUrlRoot"]!.InnerText, moved["NetSystemSetting"]!.InnerText, moved["VersionConfig"]!.InnerText, moved["ExtServerRequestUrlRoot"]!.InnerText, moved["ModelServices"]!.GetAttribute("root"), moved["ModelServices"]!["Access"]!.InnerText, moved["Broker"]!.GetAttribute("address")]);
        Assert.Equal(2, moved.All("ModelServices/Access").Count());
    }

    /// <summary>The second one is that of a trial.</summary>
    [Theory]
    [InlineData("http://school/", "http://platform/")]
    [InlineData("http://127.0.0.1:9800/", "http://127.0.0.1:9801/")]
    public void ASchoolMayGiveUpItsPlatformServerAndGetOne(string files, string requests)
    {
        static XmlDocument Of(string files, string more) => Xml.Parse($"<Root><ServerStaticUrlRoot>{files}</ServerStaticUrlRoot>{more}</Root>");
        var before = Of(files, $"<ServerRequestUrlRoot>{requests}</ServerRequestUrlRoot><ExtServerRequestUrlRoot id=\"ilabx\">http://ilabx/</ExtServerRequestUrlRoot>");
        var alone = SettingsFile.Complete(SettingsFile.Complete(before, (XmlDocument)before.Clone()), Of("http://school/", "<Standalone>true</Standalone>"));
        Assert.Equal(("http://school/", null, null, "true"), (alone["Root"]!["ServerStaticUrlRoot"]!.InnerText, alone["Root"]!["ServerRequestUrlRoot"], alone["Root"]!["ExtServerRequestUrlRoot"], alone["Root"]!["Standalone"]!.InnerText));

        var settings = SettingsFile.Complete(alone, Of("http://school/", "<ServerRequestUrlRoot>http://new/</ServerRequestUrlRoot>"))["Root"]!;
        Assert.Equal(("http://new/", null), (settings["ServerRequestUrlRoot"]!.InnerText, settings["Standalone"]));
    }

    [Fact]
    public void ShortcutsThatTheSchoolAddsComeAndThoseThatTheLearnerRemovedStayAway()
    {
        static XmlDocument Of(string names) => Xml.Parse($"<Root><Desktop>{string.Concat(names.Select(name => $"<src url=\"{name}\" />"))}</Desktop></Root>");
        var own = Xml.Parse(Xml.ToText(SettingsFile.Complete(Of("ab"), Of("ab"))));
        own.First("Root/Desktop")!.RemoveChild(own.First("Root/Desktop/src")!);
        // The second one is another copy of the program, as of an author, that knows none.
        foreach (var installed in (string[])["abc", "", "abcd"]) own = SettingsFile.Complete(own, Of(installed));
        Assert.Equal("bcd", string.Concat(own.All("Root/Desktop/src").Select(shortcut => shortcut.GetAttribute("url"))));
    }

    /// <summary>The learner has one of that name himself.</summary>
    [Fact]
    public void AShortcutWhoseCourseTheSchoolHasMovedLeadsToItsNewPlace()
    {
        static XmlDocument Of(string address, string more = "") => Xml.Parse($"<Root><Desktop>{more}<src name=\"a\" url=\"{address}\" /><src name=\"b\" url=\"b\" /></Desktop></Root>");
        var own = SettingsFile.Complete(Of("old", "<src name=\"a\" url=\"mine\" />"), Of("old"));
        // An update may be taken back.
        foreach (var now in (string[])["new", "old", "new"])
        {
            own = SettingsFile.Complete(Xml.Parse(Xml.ToText(own)), Of(now));
            Assert.Equal($"mine {now} b", string.Join(' ', own.All("Root/Desktop/src").Select(static shortcut => shortcut.GetAttribute("url"))));
        }
    }

    /// <summary>A course that is gone would stand there for ever. One of the installed copies is that of an author, who has none.</summary>
    [Fact]
    public void ShortcutsThatOnlyTheSchoolCanRemoveGoWithItAndComeBack()
    {
        static XmlDocument Of(string names) => Xml.Parse($"<Root><Desktop>{string.Concat(names.Select(name => $"<src url=\"{char.ToLowerInvariant(name)}\" name=\"{name}\" isSys=\"True\" />"))}</Desktop></Root>");
        var (own, seen) = (Of("ab"), "");
        foreach (var installed in (string[])["ab", "bc", "bC", "", "bc"])
            seen += string.Concat((own = SettingsFile.Complete(Xml.Parse(Xml.ToText(own)), Of(installed))).All("Root/Desktop/src").Select(shortcut => shortcut.GetAttribute("name"))) + " ";
        Assert.Equal("ab bc bC  bc ", seen);
        // Earlier versions have noted nothing, and the first update may bring a new course.
        Assert.Equal("bc", string.Concat(SettingsFile.Complete(Of("ab"), Of("bc")).All("Root/Desktop/src").Select(shortcut => shortcut.GetAttribute("url"))));
        // Whose folder is away can be removed, and comes back with it. One that the school has fixed since is fixed for everybody.
        var earlier = Of("ab");
        earlier.First("Root/Desktop/src")!.SetAttribute("isSys", "False");
        own = SettingsFile.Complete((XmlDocument)earlier.Clone(), earlier);
        own.First("Root/Desktop")!.RemoveChild(own.First("Root/Desktop/src[2]")!);
        Assert.Equal("True True", string.Join(' ', SettingsFile.Complete(own, Of("ab")).All("Root/Desktop/src").Select(shortcut => shortcut.GetAttribute("isSys"))));
    }

    /// <summary>Many settings name none at first: the network copy does.</summary>
    [Fact]
    public void TheFirstShortcutsOfTheSchoolComeToTheLearnersOwnWhichStayWhenTheyGo()
    {
        static string Of(string names) => $"<Root><Desktop>{string.Concat(names.Select(name => $"<src url=\"{name}\" />"))}</Desktop></Root>";
        Write("resources/" + LocalFile, "<Root />");
        Begin();
        Until(() => SystemSetting.systemSettingLoaded);
        SystemSetting.localSystemSettingXmlDoc!["Root"]!.InnerXml += Xml.Parse(Of("a"))["Root"]!.InnerXml;
        SystemSetting.SaveCffFile();
        Until(() => SettingsFile.Writing.IsCompleted);
        var own = Xml.Load(Persistent(LocalFile));
        var seen = "";
        foreach (var installed in (string[])["<Root />", Of("b"), "<Root />", Of(""), "<Root />"])
            seen += string.Concat((own = SettingsFile.Complete(own, Xml.Parse(installed))).All("Root/Desktop/src").Select(shortcut => shortcut.GetAttribute("url"))) + " ";
        Assert.Equal("a ab ab ab ab ", seen);
    }

    /// <summary>Whoever reaches no server opens nothing, and nothing of his is written.</summary>
    [Fact]
    public void AWrongAddressThatTheSchoolCorrectsIsCorrectedForWhomItHasKeptOut()
    {
        Write("resources/" + LocalFile, Local().Replace(server.Root, "http://wrong.invalid/"));
        Begin();
        Until(() => SystemSetting.systemSettingLoaded && SettingsFile.Writing.IsCompleted && File.Exists(Persistent(LocalFile)));
        var next = SettingsFile.Complete(Xml.Load(Persistent(LocalFile)), Xml.Parse(Local()));
        Assert.Equal(server.Root, next["Root"]!["ServerStaticUrlRoot"]!.InnerText);
    }

    [Fact]
    public void WithoutAPlaceToKeepThemTheInstalledSettingsAreRead()
    {
        Write("resources/" + LocalFile, Local());
        Disk.Write(Persistent("SystemSetting"), "a file where the folder should be");
        var settings = Begin();
        Until(() => SystemSetting.systemSettingLoaded);
        Assert.Equal(server.Root, settings.serverStaticUrlRoot);
    }

    [Fact]
    public void WhereNothingCanBeKeptLessonsStillOpen()
    {
        Write("resources/" + LocalFile, Local());
        Write("server/lesson", "a lesson");
        Disk.Write(Folders.Persistent, "a file where the learner's folder should be");
        Begin();
        Until(() => SystemSetting.systemSettingLoaded);
        using var lesson = new Engine.Net.FileCache(SystemSetting.cacheDir).Open(server.Root + "lesson");
        Until(() => lesson.IsDone);
        Assert.Equal("a lesson", File.ReadAllText(lesson.Path));
        Assert.Equal("这台电脑上不能保存文件", SystemSetting.SaveCffFile());
        Assert.Empty(Errors);
    }

    [Fact]
    public void SettingsThatArriveAfterTheSignInMoveNobodyElsewhere()
    {
        Write("resources/" + LocalFile, Local("<Standalone>true</Standalone>"));
        Write("server/net.cff", "<Root><System><About><Name>School</Name></About></System><ServerRequestUrlRoot>http://other:1/</ServerRequestUrlRoot></Root>");
        var gate = new TaskCompletionSource();
        server.On("/net.cff").After(gate.Task);
        (SystemSetting.Args, SystemSetting.curOSNum) = ("ext=ilabx&src=123", OSNum.Windows);
        var settings = Begin();
        Until(() => SystemSetting.systemSettingLoaded);
        Assert.Equal(("", true), (SystemSetting.openSrcID, SystemSetting.standalone));

        WebRequestUtility.token = "signed in";
        Assert.Equal(("123", "ilabx"), (SystemSetting.openSrcID, settings.Owner.Get<GeneralSrcOpDataManager>()!.DataServerId));
        Launch.Current.ToOpen = new();
        gate.SetResult();
        Until(() => SystemSetting.netSystemSettingLoaded);
        Frames(2);
        Assert.Equal(("School", "http://127.0.0.1:1/", ""), (SystemSetting.about_platformName, settings.serverRequestUrlRoot, SystemSetting.openSrcID));
    }

    [Theory]
    [InlineData("not XML")]
    [InlineData("<Root><NetSystemSetting>second.cff</NetSystemSetting></Root>")]
    public void AStrangeNetworkCopyEndsTheStartToo(string copy)
    {
        Write("resources/" + LocalFile, Local());
        Write("server/net.cff", copy);
        Write("server/second.cff", "<Root><NetSystemSetting>net.cff</NetSystemSetting></Root>");
        var settings = Begin();
        Until(() => SystemSetting.netSystemSettingLoaded && settings.Owner.Get<GeneralSrcOpDataManager>()!.DataServerId == "vlvr");
        Seconds(0.5);
        Assert.Equal("Local name", SystemSetting.about_platformName);
        Assert.True(server.Calls.Count(call => call.Path.EndsWith(".cff")) <= 2);
    }

    [Fact]
    public void AnotherServerIsInForceAtTheNextStart()
    {
        Write("resources/" + LocalFile, Local());
        var settings = Begin();
        Until(() => SystemSetting.systemSettingLoaded);
        var problems = new List<string>();
        settings.ChangeServerIP(" ", "b", "1", "2", problems.Add);
        settings.ChangeServerIP("a", "b", "1", " ", problems.Add);
        Assert.Equal(["资源IP地址不合法", "资源端口号不合法"], problems);
        Assert.Equal(server.Root, settings.serverStaticUrlRoot);

        settings.ChangeServerIP("127.0.0. 1", "localhost", "1", "2", problems.Add);
        settings.Owner.Destroy();
        settings = Begin();
        Assert.False(SystemSetting.systemSettingLoaded);
        Until(() => SystemSetting.systemSettingLoaded);
        Assert.Equal(("http://127.0.0.1:1/", "http://localhost:2/", "localhost", "2"),
            (settings.serverStaticUrlRoot, settings.serverRequestUrlRoot, settings.serverRequestIP, SystemSetting.serverRequestPort));
        Assert.StartsWith("<?xml", File.ReadAllText(Persistent(LocalFile)));
        Assert.NotEqual(0xEF, File.ReadAllBytes(Persistent(LocalFile))[0]);
        Assert.Equal("kept", SystemSetting.localSystemSettingXmlDoc!.First("Root/RecentSrcs/src")!.GetAttribute("id"));

        problems.Clear();
        File.Delete(Persistent(LocalFile));
        settings.ChangeServerIP("a", "b", "1", "2", problems.Add);
        Assert.Equal(["服务器设置没能保存：找不到设置文件"], problems);
    }

    [Fact]
    public void CachesAreEmptiedFileByFile()
    {
        Write("resources/" + LocalFile, "<Root />");
        Begin();
        Until(() => SystemSetting.systemSettingLoaded);
        const string address = "http://s/a.struct";
        foreach (var name in new[] { Engine.Net.FileCache.NameOf(address), "other", "folder/kept" }) Disk.Write(Persistent("SrcCache/" + name), name);
        SystemSetting.ClearCache(address);
        Assert.Equal(["other"], Directory.GetFiles(Persistent("SrcCache")).Select(Path.GetFileName));
        SystemSetting.ResetCache();
        Assert.Equal((0, true, false), (Directory.GetFiles(Persistent("SrcCache")).Length, File.Exists(Persistent("SrcCache/folder/kept")), File.Exists(Persistent(LocalFile))));
        SystemSetting.SaveCffFile();
        Assert.False(File.Exists(Persistent(LocalFile)));
    }

    [Theory]
    [InlineData("http://a.b:80/c?d", "http://a.b/", "http://a.b:9801/")]
    [InlineData("https://a.b:9800/c", "https://a.b:9800/", "https://a.b:9801/")]
    [InlineData("a.b/c", "", "")]
    [InlineData("/c", "", "")]
    public void TheServerOfAnAddress(string address, string root, string requests) =>
        Assert.Equal((root, requests), (SystemSetting.FormatUrl(address), SystemSetting.FormatUrl9801(address)));

    [Theory]
    [InlineData("10.1.1.5", "9800", "http://10.1.1.5:9800/")]
    [InlineData("http://10.1.1.5:9900/", "9800", "http://10.1.1.5:9900/")]
    [InlineData("10。1。1。5：9900", "", "http://10.1.1.5:9900/")]
    [InlineData("[::1]", "9800", "http://[::1]:9800/")]
    [InlineData("fe80::1", "9800", "http://[fe80::1]:9800/")]
    [InlineData("https://school.cn", "", "https://school.cn:443/")]
    [InlineData("school.cn/physics/", "9800", "http://school.cn:9800/physics/")]
    [InlineData("lab", "443", "https://lab:443/")]
    [InlineData("lab", "9800/physics", "http://lab:9800/physics/")]
    [InlineData("lab", "", null)]
    [InlineData("http://", "9800", null)]
    [InlineData("lab", "port", null)]
    public void AServerIsTakenAsPeopleTypeIt(string host, string port, string? root)
    {
        var typed = ServerName.Typed(host, port, "https://lab/");
        Assert.Equal(root, typed is { Port: not "" } ? typed.Value.Root : null);
        if (root is not null) Assert.Equal((typed!.Value.Host, typed.Value.Port), ServerName.Of(root));
    }

    [Theory]
    [InlineData("http://10.0.0.1:9800/", "10.0.0.1", "9800", "")]
    [InlineData("http://school.example.cn:9800", "school.example.cn", "9800", "school")]
    [InlineData("https://school.example.cn/", "school.example.cn", "443", "school")]
    [InlineData("http://lab\\", "lab", "80", "")]
    [InlineData("http://[::1]:9800/", "[::1]", "9800", "")]
    [InlineData("http://lab:9800/school/", "lab", "9800/school", "")]
    public void TheStaticServersNameChoosesTheBranding(string root, string host, string port, string domain)
    {
        var settings = Begin();
        settings.ParseSystemSetting(Xml.Parse($"<Root><System><About><Name>Local</Name></About></System><ServerStaticUrlRoot>{root}</ServerStaticUrlRoot></Root>"));
        Assert.Equal((host, port, domain, "Local"), (settings.serverSourceIP, SystemSetting.serverSourcePort, settings.secondDomainName, SystemSetting.about_platformName));
        settings.ParseSystemSetting(Xml.Parse("<Root><System><Index><Version id=\"school\" name=\"Branch\" /></Index><About><Name>Main</Name></About></System></Root>"));
        Assert.Equal(domain == "" ? "Main" : "Branch", SystemSetting.about_platformName);
    }
}
