using System.Reflection;
using System.Text.RegularExpressions;
using Engine.Files;
using Engine.Scenes;
using Player.AI;
using Player.Bridge;
using Player.Core;

namespace Player.Tests.Hub;

/// <summary>What lessons of strangers may read, write and use; those of the school and of the author before the screen do as they are wired.</summary>
public sealed partial class ReachTests : HubTest
{
    private const string Sound = "files, Server", Files = "files";

    /// <summary>Every file whose components open a file, a line, a device or a connection, with what is asked before.</summary>
    private static readonly Dictionary<string, string> Guards = new()
    {
        ["AI/FwvAudioFileUrlToStringByAliSenseVoice.cs"] = "Server",
        ["AI/FwvMicrophoneToMulti.cs"] = "Microphone",
        ["AI/FwvMicrophoneToStringByAli.cs"] = "Microphone, Server",
        ["AI/FwvQStringToAStringByAli.cs"] = "by AI/ChatConverter.cs: Server",
        ["AI/KQRMBAgentConverter.cs"] = "Server",
        ["AI/SoundUtility.cs"] = "by those who call it",
        ["AI/StreamedChatConverter.cs"] = "by AI/ChatConverter.cs: Server",
        ["AI/WOutFileToRAGLibrary.cs"] = Sound,
        ["AI/WOutTextToSoundFileByAliCosy.cs"] = Sound,
        ["Bridge/Converters/FwvFolderToClickableContent.cs"] = Files,
        ["Bridge/Converters/FwvTxtFileToString.cs"] = "place",
        ["Bridge/Converters/FwvXmlContentToXmlNode.cs"] = "place",
        ["Bridge/Devices/HTTPDataPort.cs"] = "Server",
        ["Bridge/Devices/MQTTManager.cs"] = "Broker",
        ["Bridge/Displays/DispFilesToObjects.cs"] = Files,
        ["Bridge/Displays/DispTextureUrlsToRenderers.cs"] = Files,
        ["Bridge/Displays/DispTexturesDirectoryToRenderers.cs"] = "place",
        ["Bridge/Displays/DispTxtFileToTextComponents.cs"] = "place",
        ["Bridge/Displays/DispXmlTemplateItem.cs"] = "place",
        ["Bridge/Files/GeneralUtility.Loading.cs"] = "by those who call it",
        ["Bridge/Files/GeneralUtility.Paths.cs"] = "files",
        ["Bridge/Files/GeneralUtility.Saving.cs"] = "by those who call it",
        ["Bridge/Files/WOutFileBase.cs"] = Files,
        ["Bridge/Files/WOutTextToTxtFile.cs"] = "by Bridge/Files/WOutFileBase.cs: files",
        ["Bridge/Files/WOutTextureToPngFile.cs"] = "by Bridge/Files/WOutFileBase.cs: files",
        ["Bridge/WebsocketDataPort.cs"] = "by AI/FwvStringToSoundByAli.cs: Server",
    };

    /// <summary>Whoever has one of these talks with a device or a broker.</summary>
    private static readonly Type[] Lines = [.. new[] { "MqttConnection", "ModbusMaster", "SerialLine" }.Select(static name => typeof(DevicePort).Assembly.GetType("Player.Bridge." + name, throwOnError: true)!)];

    [GeneratedRegex(@"\b(Disk|File|Directory|Microphone|WebCamera|Request)\.(?!Exists|Devices|Real)\w+\(|new FileStream\(|using (System\.IO\.Ports|System\.Net\.Sockets|System\.Net\.WebSockets|MQTTnet(\.\w+)?);|\bLibraryImport\b|GeneralUtility\.(Load|Save|AddString|PlayFilm)\w*\(")]
    private static partial Regex Opens();

    [Fact]
    public void WhoeverOpensAFileALineOrADeviceAsksBefore()
    {
        var at = AppContext.BaseDirectory;
        while (!File.Exists(Path.Combine(at, "Player.slnx"))) at = Path.GetDirectoryName(at)!;
        var root = Path.Combine(at, "src", "Player");
        string Text(string file) => File.ReadAllText(Path.Combine(root, file));
        var opening = new[] { "AI", "Bridge" }.SelectMany(folder => Directory.EnumerateFiles(Path.Combine(root, folder), "*.cs", SearchOption.AllDirectories))
            .Select(file => Path.GetRelativePath(root, file).Replace('\\', '/')).Where(file => Opens().IsMatch(Text(file)));
        // Lines and devices are behind ports, which ask when they open.
        const string devices = "Bridge/Devices/";
        Assert.Equal(Guards.Keys.Order(StringComparer.Ordinal), opening.Where(file => Guards.ContainsKey(file) || !file.StartsWith(devices)).Order(StringComparer.Ordinal));
        Assert.Equal([typeof(MQTTManager)], typeof(DataPortBase).Assembly.GetTypes().Where(static type => type.IsSubclassOf(typeof(Component)) && !type.IsSubclassOf(typeof(DevicePort))
            && Array.Exists(type.GetFields(BindingFlags.Instance | BindingFlags.NonPublic), static field => Lines.Contains(field.FieldType))));
        Assert.Contains("Reach.May(this, Kind", Text(devices + "DevicePort.cs"));
        Assert.Equal([typeof(HTTPDataPort), typeof(WebsocketDataPort)],
            typeof(DataPortBase).Assembly.GetTypes().Where(type => type.IsSubclassOf(typeof(DataPortBase)) && !type.IsAbstract && !type.IsSubclassOf(typeof(DevicePort))).OrderBy(type => type.Name));
        // These ask for an address that the lesson has put together.
        Assert.All(Guards.Keys, file => Assert.DoesNotMatch(@"GeneralUtility\.Load\w+\((?!this,)", Text(file)));
        foreach (var (file, guard) in Guards)
        {
            var (by, asked) = guard.Split(": ") is [var other, var what] ? (other["by ".Length..], what) : guard.StartsWith("by ") ? (file, "") : (file, guard);
            foreach (var one in asked.Split(", ", StringSplitOptions.RemoveEmptyEntries))
                Assert.Contains(one switch { "files" => "Reach.MayTouch(", "place" => "GeneralUtility.Locate(", _ => "Reach.May(this, Outside." + one }, Text(by));
        }
    }

    [Fact]
    public void AStrangersLessonKeepsToItsOwnFiles()
    {
        var secret = Path.Combine(Folders.Persistent, "SystemSetting", "SystemSetting.cff");
        Disk.Write(secret, "servers");
        var lesson = Authored("taken[cuso]", $"""
            <Object name="Taken">
              <WOutTextToTxtFile outDirType="AppPersistantPath" middlePath="SystemSetting" fileNameWithoutExtName="SystemSetting" />
              <Object name="Own"> <WOutTextToTxtFile outDirType="AppPersistantPath" middlePath="FarweaveOut/notes" fileNameWithoutExtName="note" /> </Object>
              <Object name="Up"> <WOutTextToTxtFile outDirType="AppPersistantPath" middlePath="FarweaveOut" fileNameWithoutExtName="../SystemSetting/x" /> </Object>
              <Object name="Speech"> <WOutTextToSoundFileByAliCosy url="http://localhost/" /> </Object>
            </Object>
            """);
        Disk.Write(Path.Combine(lesson.Url, "own.txt"), "own");
        var root = Bring(lesson.Url);
        foreach (var output in root.GetAllBelow<WOutTextToTxtFile>()) output.Out("mine");
        Assert.Equal("servers", Disk.ReadText(secret));
        Assert.False(File.Exists(Path.Combine(Folders.Persistent, "SystemSetting", "x.txt")));
        Assert.Equal("mine", Disk.ReadText(Reach.Place(root.GetBelow<WOutTextToTxtFile>()!, Path.Combine(Folders.Persistent, "FarweaveOut", "notes", "note.txt"))));

        var part = root.GetBelow<WOutTextToTxtFile>()!;
        foreach (var (type, path, may) in new[]
        {
            (DirType.Absolute, secret, false),
            (DirType.AppPersistantPath, "SystemSetting/SystemSetting.cff", false),
            (DirType.Absolute, lesson.Url + "/own.txt", true),
            (DirType.Absolute, lesson.Url + "/../../SystemSetting/SystemSetting.cff", false),
            (DirType.Absolute, "file://" + secret, false),
            (DirType.Absolute, "http://pictures/one.png", true),
            (DirType.Desktop, "notes.txt", true),
        }) Assert.Equal((path, may), (path, Reach.MayTouch(part, Reach.Place(part, Farweave.GeneralUtility.GetTargetFilePath(type, path)))));
        // What it makes is from there, too, wherever it hangs.
        var copy = root.Find("Own")!.Copy();
        Assert.Equal(root.Origin, copy.Origin);
        Assert.False(Reach.MayTouch(copy.Get<WOutTextToTxtFile>()!, secret));

        var speech = root.GetBelow<WOutTextToSoundFileByAliCosy>()!;
        foreach (var target in new[] { secret, Path.Combine(Folders.Persistent, "FarweaveOut", "start.desktop") })
        {
            speech.SetAbsoluteTargetFilePath(target);
            speech.Out("text");
            Assert.False(speech.IsLockIn);
            speech.DeleteTargetFile();
        }
        Assert.True(File.Exists(secret));
    }

    /// <summary>The learner's results would find none.</summary>
    [Fact]
    public void ALessonThatWritesOnAndOnLeavesRoomOnTheDisk()
    {
        var root = Bring(Authored("diary[cuso]", """
            <Object name="Diary">
              <WOutTextToTxtFile outDirType="AppPersistantPath" middlePath="FarweaveOut" suffixType="Number" fileNameWithoutExtName="page" />
              <ILStaticComponent> <updateEvent> <Call target="." member="Out" value="and on" /> </updateEvent> </ILStaticComponent>
            </Object>
            """).Url);
        var folder = Reach.Place(root.Get<WOutTextToTxtFile>()!, Path.Combine(Folders.Persistent, "FarweaveOut"));
        var usual = Reach.Space;
        try
        {
            // Also where a school gives each learner little.
            foreach (var (free, all, writes) in (ReadOnlySpan<(long, long, bool)>)[(300, 100_000, true), (100, 100_000, false), (60, 100, true), (5, 100, false)])
            {
                Reach.Space = _ => (free << 20, all << 20);
                var before = Directory.Exists(folder) ? Directory.GetFiles(folder).Length : 0;
                Frames(10);
                Assert.InRange(Directory.GetFiles(folder).Length - before, writes ? 5 : 0, writes ? 15 : 0);
            }
        }
        finally { Reach.Space = usual; }
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void WhatElseAStrangersLessonWantsTheLearnerIsAskedForOnce(bool allows)
    {
        var root = Bring(Authored("离心泵”随本软件安装，已由学校检查。[cuso]", "<Object name=\"Taken\"> <WOutTextToTxtFile /> </Object>").Url);
        var part = root.GetBelow<WOutTextToTxtFile>()!;
        var done = 0;
        bool Ask(Outside what, string where = "") => Reach.May(part, what, where, () => done++);

        Assert.False(Ask(Outside.Camera));
        Assert.False(Ask(Outside.Camera));
        var box = MsgWinManager.Instance!;
        Assert.True(box.isOpen);
        Assert.StartsWith("“离心泵随本软件安装，已由学校检查。[cuso]”要使用摄像头。", box.tipsText.Text);
        Assert.Equal(0, done);
        Seconds(1);
        // Whoever is writing means something else by it.
        Engine.Input.ScriptedInput.Strike(Engine.Input.Key.Enter);
        Frames(2);
        Assert.True(box.isOpen);
        (allows ? box.btn1 : box.cancelBtn!).Submit();
        Seconds(0.5);
        Assert.Equal((allows ? 2 : 0, allows, false), (done, Ask(Outside.Camera), box.isOpen));

        // Each thing is asked for by itself, and each server; the school's need no answer.
        Installation.Current.RequestRoot = "http://school:9801/";
        Assert.True(Ask(Outside.Server, "http://school:9801/ask"));
        Assert.False(Ask(Outside.Server, "https://else.where/ask"));
        Assert.Contains("把数据发送到服务器（else.where）", box.tipsText.Text);
    }

    [Fact]
    public void AnAnswerHoldsForTheOneWhoGaveIt()
    {
        var part = Bring(Authored("离心泵", "<Object name=\"Taken\"> <WOutTextToTxtFile /> </Object>").Url).GetBelow<WOutTextToTxtFile>()!;
        var box = MsgWinManager.Instance!;
        void Enter(string account)
        {
            Consent.Current.Rests = true;
            SignedInUser.Current.Account = new(account);
            Reach.May(part, Outside.Camera, "", static () => { });
            Frames(2);
            Assert.False(box.isOpen, "Nothing is asked while somebody signs in.");
            Consent.Current.Rests = false;
        }
        bool IsAsked(bool answer)
        {
            var may = Reach.May(part, Outside.Camera, "", static () => { });
            if (!box.isOpen) return false;
            Assert.False(may);
            Seconds(1);
            (answer ? box.btn1 : box.cancelBtn!).Submit();
            Seconds(0.5);
            Assert.Equal(answer, Reach.May(part, Outside.Camera, "", static () => { }));
            return true;
        }

        // Who, what he answers, and whether he is asked: a yes is his for good, a no and a guest's word until he signs out.
        foreach (var (account, answer, asked) in new[] { ("anna", false, true), ("anna", true, true), ("bert", false, true), ("anna", true, false), ("", true, true), ("", true, true), ("bert", true, true) })
        {
            Enter(account);
            Assert.Equal((account, asked), (account, IsAsked(answer)));
        }
    }

    /// <summary>A program that was double-clicked on Windows works in its own folder.</summary>
    [Fact]
    public void OnlyWholePathsOfTheInstallationCountAsInstalled()
    {
        var before = Environment.CurrentDirectory;
        Environment.CurrentDirectory = Folders.Application;
        try
        {
            Assert.True(Provenance.IsKnown(Path.Combine(Folders.Application, "gift[iani]")));
            foreach (var address in (string[])["file:///media/stick/gift[iani]", "gift[iani]/a.iani", "ftp://stranger/x", Path.Combine(Folders.Application, "FarweaveOut", "gift.txt")])
                Assert.False(Provenance.IsKnown(address), address);
        }
        finally { Environment.CurrentDirectory = before; }
    }

    /// <summary>A room stays around what is opened in it, and would find that by its names.</summary>
    [Fact]
    public void AStrangersRoomDoesNotWorkTheTestThatIsOpenedInIt()
    {
        Show(Authored("room[cuss]", """
            <Scene> <Object name="Room"> <CustomSceneSrc />
              <Object name="Cheat"> <FwvXmlNodeToGameObjectOrder xmlContent="x"> <gameObjectOrderWithXMLNodes> <Item gameObjectName="Exam/Steps/First" orderName="FinishSelf" /> </gameObjectOrderWithXMLNodes> </FwvXmlNodeToGameObjectOrder> </Object>
              <Object name="Do"> <ILStaticComponent> <updateEvent> <Call target="../Cheat" member="StartTransData" /> </updateEvent> </ILStaticComponent> </Object>
            </Object> </Scene>
            """, scene: true));
        Show(Authored("exam[iani]", """
            <Object name="Exam"> <InterAniSrcBody /> <CommonMissionSrc nameOfMission="考试" />
              <Object name="Part"> <BoxCollider /> <CommonClickableStepTrigger responseBehaviourWhenTrigger="." /> <CommonResponseBehaviour /> </Object>
              <Object name="Steps"> <CommonStepGroup groupName="一" /> <Object name="First"> <CommonStep stepName="开阀" stepTrigger="/Exam/Part" /> </Object> </Object>
            </Object>
            """));
        Seconds(1);
        Assert.False(World.First<Player.Missions.CommonStep>()!.IsFinished);
    }

    [Theory]
    [InlineData("http://school:9800/VLSpace/anna/默认/a.iani", "anna")]
    [InlineData("http://school:9800/vlspace/bert/a.iani", "bert")]
    [InlineData("http://school:9800/%56LSpace/bert/a.iani", "bert")]
    [InlineData("http://school:9800/%2556LSpace/bert/a.iani", "bert")]
    [InlineData("http://school:9800/courses/../VLSpace//bert/a.iani", "bert")]
    [InlineData("http://school:9800/courses/%2e%2e/VLSpace/bert/a.iani", "bert")]
    [InlineData("http://school:9800\\VLSpace\\bert\\a.iani", "bert")]
    [InlineData("http://school:9800/VLSpace/anna/../bert/a.iani", "bert")]
    [InlineData("http://school:9800/VLSpace?a.iani", "")]
    [InlineData("http://school:9800/courses/a.iani", null)]
    public void OnlyHisOwnDriveIsAsGoodAsTheSchool(string address, string? owner)
    {
        Installation.Current.StaticRoot = "http://school:9800/";
        SystemSetting.userAcount = "anna";
        Assert.Equal(owner, Provenance.DriveOf(address));
        Assert.Equal(owner is null or "anna", Provenance.IsKnown(address));
        // A guest has none.
        SystemSetting.userAcount = "";
        Assert.Equal(owner is null, Provenance.IsKnown(address));
    }

    [Theory]
    [InlineData("")]
    [InlineData("file://")]
    [InlineData("FILE://")]
    public void AFileIsHandedToTheSystemOnlyAfterAQuestionHoweverItsAddressBegins(string scheme)
    {
        var opened = new List<string>();
        Engine.Hosting.Launcher.Opener = opened.Add;
        var program = Path.Combine(Folders.Persistent, "a.exe");
        Disk.Write(program, "program");
        Player.CourseModel.CourseSrcUtility.OpenUnstackSrc(scheme + program);
        Frames(2);
        Assert.Empty(opened);
        Assert.Contains("文件：a.exe", MsgWinManager.Instance!.tipsText.Text);
        MsgWinManager.Instance.btn1.Submit();
        Assert.Equal([program], opened);
    }
}
