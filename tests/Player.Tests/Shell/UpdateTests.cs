using System.IO.Compression;
using System.Security.Cryptography;
using System.Text;
using Engine.Base;
using Engine.Files;
using Engine.Hosting;
using Engine.Input;
using Engine.Net;
using Engine.Scenes;
using Engine.Tests;
using LocalServer;
using Player.Core;
using Player.Shell;

namespace Player.Tests.Shell;

public sealed class UpdateTests : PlayerTest
{
    private readonly string served, installed;
    private readonly FileServer server;
    private string opened = "";

    public UpdateTests()
    {
        Platform.IsWindows = true;
        served = Path.Combine(LearnerFolder, "served");
        installed = Path.Combine(LearnerFolder, "Courses 100%", "player");
        Disk.Write(Path.Combine(installed, "Player.exe"), "old");
        Directory.CreateDirectory(served);
        server = new FileServer(served);
        Launcher.Opener = path => opened = path;
    }

    public override void Dispose()
    {
        server.Dispose();
        base.Dispose();
    }

    private static UpdateManager Updates => UpdateManager.Instance!;

    private static VersionRow[] Offered => [.. Updates.versionItemsParent.Owner.GetAllBelow<VersionRow>()];

    private void Start(string versions)
    {
        Disk.Write(Path.Combine(served, "versions.xml"), versions);
        Disk.Write(Path.Combine(Folders.Persistent, "SystemSetting/SystemSetting.cff"),
            $"<Root><ServerStaticUrlRoot>{server.Root}</ServerStaticUrlRoot><ServerRequestUrlRoot>{server.Root}</ServerRequestUrlRoot><VersionConfig>versions.xml</VersionConfig></Root>");
        BuiltInScenes.Load(0);
        Until(() => Updates != null);
        Updates.curApplicationFolder = installed;
    }

    private static string Versions(params string[] ids)
    {
        var entries = ids.Select(id => $"""<Version type="Player" id="{id}" url="packages/{id}.zip">{id}</Version>""");
        return $"""<Root>{string.Concat(entries)}<Version type="Other" id="9.0.0" url="x.zip" /></Root>""";
    }

    private byte[] Pack(string id)
    {
        using var packed = new MemoryStream();
        using (var zip = new ZipArchive(packed, ZipArchiveMode.Create, leaveOpen: true))
        {
            zip.CreateEntry("Plugins/");
            using var file = zip.CreateEntry("Player.exe").Open();
            file.Write(new byte[100_000]);
        }
        Disk.Write(Path.Combine(served, $"packages/{id}.zip"), packed.ToArray());
        return packed.ToArray();
    }

    [Fact]
    public void ANewerVersionIsFetchedInTwoHalvesAndPutInThePlaceOfThisOne()
    {
        var package = Pack("3.1.0");
        var update = Path.Combine(Path.GetDirectoryName(installed)!, "Update");
        Disk.Write(Path.Combine(update, "3.1.0.zip"), package[..(package.Length / 2)]);
        Disk.Write(Path.Combine(update, "player", "left.txt"), "from an earlier attempt");
        Start(Versions("3.0.1", "three", "3.0.250709", "3.1.0"));
        Until(() => Offered is [{ downloadBtn.Owner.Active: true }]);
        Offered[0].Download();
        Until(() => Offered[0].installBtn.Owner.Active);
        Assert.Equal(package, File.ReadAllBytes(Path.Combine(update, "3.1.0.zip")));

        Offered[0].Install();
        Until(() => MsgWinManager.Instance!.isOpen);
        // Who is asked something else on the way, and stays, keeps his version.
        App.MayQuit = () => false;
        MsgWinManager.Instance!.btn1.Submit();
        Assert.Equal((false, ""), (App.QuitRequested, opened));
        App.MayQuit = null;
        Offered[0].Install();
        Until(() => MsgWinManager.Instance!.isOpen);
        MsgWinManager.Instance!.btn1.Submit();
        Assert.Equal((true, ""), (App.QuitRequested, opened));
        App.Stop();
        Assert.Equal(Path.Combine(update, "3.1.0.bat"), opened);
        Assert.False(File.Exists(Path.Combine(update, "3.1.0.zip")));
        Assert.Equal(["Plugins", "Player.exe"], Directory.GetFileSystemEntries(Path.Combine(update, "player")).Select(Path.GetFileName).OrderDescending());

        var (p, a) = (Path.Combine(update, "player").Replace("%", "%%"), installed.Replace("%", "%%"));
        Assert.Equal($"@echo off \r\n:again\r\ntimeout /t 3 \r\nxcopy /y /s /e /v \"{p}\\\" \"{a}\\\"\nif errorlevel 1 if exist \"{p}\" (echo Some files are still in use. Trying again... & goto again)\r\ntimeout /t 1\r\ndel /s /q \"{p}\"\nrd /s /q \"{p}\"\ntimeout /t 1\r\necho Starting Program...\r\n"
            + $"start \"\" \"{Path.Combine(a, "Player.exe")}\"\necho finish.\r\ndel %0\r\nexit", File.ReadAllText(opened));
        Assert.Empty(Errors);
    }

    [Fact]
    public void PathsThatTheInterpreterMayNotReadAreHandedOn()
    {
        Pack("3.1.0");
        Start(Versions("3.1.0"));
        Updates.curApplicationFolder = Directory.CreateDirectory(Path.Combine(LearnerFolder, "学校 100%", "播放器")).FullName;
        Until(() => Offered is [{ downloadBtn.Owner.Active: true }]);
        Offered[0].Download();
        Until(() => Offered[0].installBtn.Owner.Active);
        Offered[0].Install();
        Until(() => MsgWinManager.Instance!.isOpen);
        MsgWinManager.Instance!.btn1.Submit();
        var place = Updates.curApplicationFolder;
        App.Stop();
        var script = File.ReadAllText(opened);
        Assert.True(Ascii.IsValid(script));
        Assert.Equal([place, Path.Combine(place, "Player.exe")], new[] { "OldPlayer", "PlayerProgram" }.Select(Environment.GetEnvironmentVariable));
        Assert.Equal(["Player.exe"], Directory.GetFiles(Environment.GetEnvironmentVariable("NewPlayer")!).Select(Path.GetFileName));
    }

    /// <summary>The folder beside it may well be open to everybody.</summary>
    [Fact]
    public void WhereTheProgramsFolderCannotBeWrittenNothingIsInstalled()
    {
        Pack("3.1.0");
        Start(Versions("3.1.0"));
        Until(() => Offered is [{ downloadBtn.Owner.Active: true }]);
        Offered[0].Download();
        Until(() => Offered[0].installBtn.Owner.Active);
        Directory.Delete(installed, recursive: true);
        Offered[0].Install();
        Until(() => Errors.Any() || MsgWinManager.Instance!.isOpen);
        Assert.StartsWith("The package cannot be unpacked", Errors.Single());
        Assert.False(MsgWinManager.Instance!.isOpen);
    }

    /// <summary>It comes when he has begun, and his name and password would go nowhere.</summary>
    [Fact]
    public void WhoSignsInGoesOnTypingWhenAVersionIsOffered()
    {
        Start(Versions("3.1.0"));
        Until(() => Offered.Length > 0);
        Seconds(1);
        ScriptedInput.Type("2026");
        Frames();
        Assert.Equal("2026", World.Latest<LoginManagerUI>()!.acountIF.Text);
    }

    /// <summary>At every start each learner of a school would be offered what only its administrator can install.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void WhatCannotBeInstalledIsShownOnlyToWhoeverAsks(bool takesNewFiles)
    {
        // A file in the place of a folder refuses everybody, the administrator of this machine as well. So does a folder in the place of a file.
        if (takesNewFiles) Directory.CreateDirectory(Path.Combine(installed, "program/resources/scenes/Start.xml"));
        else File.WriteAllText(Path.Combine(Path.GetDirectoryName(installed)!, "Update"), "");
        Start(Versions("3.1.0"));
        Until(() => LogLines.Any(line => line.Text.Contains("3.1.0 is not offered")));
        Assert.Empty(Offered);
        Updates.CheckNewestVersion(false, () => { });
        Until(() => Offered.Length > 0);
        Assert.Equal((true, false, false), (Offered[0].noteText.Owner.Active, Offered[0].downloadBtn.Owner.Active, Offered[0].installBtn.Owner.Active));
    }

    /// <summary>Half of it would hold the last room of the disk, and no lesson could be opened.</summary>
    [Fact]
    public void OfAVersionThatFindsNoRoomNothingIsLeft()
    {
        if (!File.Exists("/dev/full")) Assert.Skip("This system has no device that is always full");
        Pack("3.1.0");
        var update = Directory.CreateDirectory(Path.Combine(Path.GetDirectoryName(installed)!, "Update")).FullName;
        File.CreateSymbolicLink(Path.Combine(update, "3.1.0.bat"), "/dev/full");
        Start(Versions("3.1.0"));
        Until(() => Offered is [{ downloadBtn.Owner.Active: true }]);
        Offered[0].Download();
        Until(() => Offered[0].installBtn.Owner.Active);
        Offered[0].Install();
        Until(() => Errors.Any());
        Assert.Equal((false, false, true), (Directory.Exists(Path.Combine(update, "player")), File.Exists(Path.Combine(update, "3.1.0.zip")), Offered[0].downloadBtn.Owner.Active));
    }

    [Fact]
    public void ABrokenPackageIsOfferedForDownloadAgain()
    {
        Disk.Write(Path.Combine(served, "packages/3.1.0.zip"), "no archive");
        Start(Versions("3.1.0"));
        Until(() => Offered is [{ downloadBtn.Owner.Active: true }]);
        Offered[0].Download();
        Until(() => Offered[0].installBtn.Owner.Active);
        Offered[0].Install();
        Until(() => Offered[0].downloadBtn.Owner.Active);
        Assert.False(File.Exists(Path.Combine(Path.GetDirectoryName(installed)!, "Update", "3.1.0.zip")));
    }

    /// <summary>Servers that pack what they send do not, and some answer as if every file were empty. What was cut off is no package yet.</summary>
    [Theory]
    [InlineData(null)]
    [InlineData(0)]
    public void APackageIsFetchedAlsoWhereTheServerDoesNotTellItsLength(int? told)
    {
        Pack("3.1.0");
        server.On("/packages/3.1.0.zip").For("HEAD").Length(told);
        var usual = server.Between;
        server.On("/packages/3.1.0.zip").For("GET").CutAfter(50);
        using (var begun = Download.Resume($"{server.Root}packages/3.1.0.zip", Path.Combine(Path.GetDirectoryName(installed)!, "Update", "3.1.0.zip"))) Until(() => begun.BytesLoaded > 0);
        server.Between = usual;
        Start(Versions("3.1.0"));
        Until(() => Offered is [var row] && (row.downloadBtn.Owner.Active || row.installBtn.Owner.Active));
        Assert.True(Offered[0].downloadBtn.Owner.Active);
        Offered[0].Download();
        Until(() => Offered[0].installBtn.Owner.Active);
    }

    /// <summary>With a key only what was signed with it is installed, for the version that it was signed for.</summary>
    [Theory]
    [InlineData("3.1.0", true, true)]
    [InlineData("3.2.0", true, false)]
    [InlineData("3.1.0", false, false)]
    [InlineData(null, true, false)]
    public void OnlyWhatWasSignedIsInstalled(string? signedFor, bool byTheSchool, bool installs)
    {
        using ECDsa school = ECDsa.Create(ECCurve.NamedCurves.nistP256), stranger = ECDsa.Create(ECCurve.NamedCurves.nistP256);
        var place = Path.Combine(Folders.Resources, UpdateKey.Setting);
        File.WriteAllText(place, school.ExportSubjectPublicKeyInfoPem());
        try
        {
            var package = Pack("3.1.0");
            var signature = signedFor is null ? "" : UpdateKey.Sign((byTheSchool ? school : stranger).ExportPkcs8PrivateKeyPem(), "Player", signedFor, new MemoryStream(package));
            // It may lie there already.
            var update = Path.Combine(Path.GetDirectoryName(installed)!, "Update");
            Disk.Write(Path.Combine(update, "3.1.0.zip"), package);
            Start(Versions("3.1.0").Replace("id=\"3.1.0\"", $"id=\"3.1.0\" signature=\"{signature}\""));
            Until(() => Offered is [var row] && (row.installBtn.Owner.Active || row.noteText.Owner.Active));
            Assert.Equal(signedFor is null, Offered[0].noteText.Owner.Active);
            Offered[0].Install();
            Until(() => installs ? MsgWinManager.Instance!.isOpen : !File.Exists(Path.Combine(update, "3.1.0.zip")));
            Assert.Equal(installs, Directory.Exists(Path.Combine(update, "player")));
        }
        finally { File.Delete(place); }
    }

    [Theory]
    [InlineData("http://school.example/a.zip", false)]
    [InlineData("https://school.example/a.zip", true)]
    [InlineData("http://127.0.0.1:9800/a.zip", true)]
    [InlineData("D:/Versions/a.zip", true)]
    public void WithoutAKeyTheWayVouches(string address, bool isSafe) =>
        Assert.Equal(isSafe, UpdateKey.Complaint(address, "") is null);

    [Fact]
    public void AnEntryWithoutAPackageIsLeftOut()
    {
        Start("""<Root><Version type="Player" id="3.1.0" /><Version type="Player" id="3.2.0" url="packages/" /><Version type="Player" id="3.3.0" url="packages/3.3.0.zip" /></Root>""");
        Until(() => Offered.Length > 0);
        Assert.Equal(["3.3.0"], Offered.Select(row => row.idText.Text));
    }

    [Fact]
    public void AnIgnoredVersionTakesOlderOnesAlongAndComesBackWhenAskedFor()
    {
        Start(Versions("3.2.0", "3.1.0"));
        Until(() => Offered.Length == 2);
        Updates.IgnoreCurVersion();
        Assert.Equal((false, false, true, true), (Updates.IsNewVersion("3.1.0", true), Updates.IsNewVersion("3.2.0", true), Updates.IsNewVersion("3.10.0", true), Updates.IsNewVersion("3.1.0", false)));
        Assert.Equal("3.2.0", Preferences.GetText("IgnoreVersionID"));
    }

    [Theory]
    [InlineData("<Root><Version")]
    [InlineData("<Root />")]
    public void AListWithoutNewsEndsTheCheck(string list)
    {
        Start(list);
        var done = false;
        Until(() => Installation.Current.StaticRoot != "" && SystemSetting.Instance.remoteNewestVersionUrlPara != "");
        Updates.CheckNewestVersion(false, () => done = true);
        Until(() => done);
        Assert.Empty(Offered);
    }
}
