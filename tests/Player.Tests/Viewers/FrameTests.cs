/*
 * Loads bundles from a test server through a viewer and checks what surrounds the model: failure
 * and retry, hiding and leaving, the side file, missions, and data for outside services. Serve
 * puts up a bundle with an optional side file and returns its entry, Open loads the entry, and the
 * tests then read the entry, Model, Tip and World. Some tests call LoadSrc themselves to act while
 * a load is still under way. Settings held in statics, such as the program version and the address
 * prefix, must be set before the entry is opened.
 */
using System.Xml;
using Engine.Scenes;
using Engine.Tests;
using Player.Bridge;
using Player.Core;
using Player.CourseModel;
using Player.CourseModel.Records;
using Player.Missions;
using Player.Viewers;
using RARadiz;

namespace Player.Tests.Viewers;

/// <summary>What all viewers of bundles do: load, fail, apply the side file, set the mission up.</summary>
public sealed class FrameTests : ViewerTest
{
    /// <summary>
    /// A small model that loads: the StructSrcBody on the root is what the viewer looks for, and a
    /// bundle without it fails.
    /// </summary>
    private const string Plain = """<Object name="Pump"> <StructSrcBody /> <Object name="Cover"> <PartBody /> </Object> </Object>""";

    /// <summary>
    /// A folder for one system, such as Android or Windows, is left out, so
    /// Pump[struct]/Android/Pump.struct leads to Pump[struct]/Pump.xml. An address ending in the
    /// bracketed folder gets the file inside it, a bundle lying elsewhere gets it alongside, and
    /// backslashes turn into slashes.
    /// </summary>
    [Theory]
    [InlineData("http://x.struct.edu/a.struct/Pump[struct]", "http://x.struct.edu/a.struct/Pump[struct]/Pump.xml")]
    [InlineData("http://x.struct.edu/Pump[struct]/Android/Pump.struct", "http://x.struct.edu/Pump[struct]/Pump.xml")]
    [InlineData("C:/models/Pump.struct", "C:/models/Pump.xml")]
    [InlineData("C:\\models\\Pump[struct]\\Windows\\Pump.struct", "C:/models/Pump[struct]/Pump.xml")]
    [InlineData("http://x/Titration[iani]/Windows/Titration.iani", "http://x/Titration[iani]/Titration.xml")]
    public void TheSideFileLiesWhereAllSystemsShareIt(string bundle, string sideFile) => Assert.Equal(sideFile, SideFilePlace.Of(bundle));

    [Fact]
    public void AFailedLoadLetsTheLearnerGoAndIsTriedAgain()
    {
        // The object loads but has no StructSrcBody. The failure must also remove it from the
        // world, not just report it.
        var entry = Serve("Pump", "<Object name=\"Pump\" />");
        Open(entry);
        Assert.True(entry is { LoadedFail: true, Loading: false } && entry.MyMainBody == null);
        Assert.Equal("加载失败。资源里没有结构模型", Tip);
        Assert.Null(World.Find("Pump"));

        // The same name now serves a usable bundle. The old entry is opened again on purpose, to
        // show that its earlier failure is cleared.
        Serve("Pump", Plain);
        Open(entry);
        Assert.False(entry.LoadedFail);
        Assert.Equal("Pump", entry.MyMainBody!.Name);

        var gone = new QVStruct(Server.Root + "Gone[struct]");
        Open(gone);
        Assert.StartsWith("加载失败。", Tip);
        Assert.True(gone.LoadedFail);
        Assert.Null(World.Find("Pump")); // what was shown before made room
    }

    [Fact]
    public void ADownloadThatBreaksOffIsTakenUpAgain()
    {
        var entry = Serve("Pump", Plain);
        // Only the GET of the bundle is cut short, and the entry must still end up loaded.
        Server.On("/Pump[struct]/Windows/Pump.struct").For("GET").CutAfter(100);
        Open(entry);
        Assert.False(entry.LoadedFail);
        Assert.Equal("Pump", entry.MyMainBody!.Name);
    }

    [Fact]
    public void OneLoadAtATimeAndWhatIsShownComesBackAsItIs()
    {
        var entry = Serve("Pump", Plain);
        entry.BeginVisit();
        // Three requests without a wait between them must give one model, which Assert.Single
        // checks below.
        for (var i = 0; i < 3; i++) Viewer.LoadSrc(entry);
        Until(() => entry.Loaded);
        var shown = Assert.Single(World.All<StructSrcBody>());
        Viewer.HideSrc();
        Seconds(0.5);
        Assert.False(Viewer.partsWin.Owner.Active || shown.Owner.ActiveInHierarchy);
        // Hiding only deactivates the window and the model, so this call has to bring the same
        // instance back and not load a second one.
        Viewer.LoadSrc(entry);
        Assert.True(Viewer.partsWin.Owner.Active && shown.Owner.ActiveInHierarchy);
        Assert.Same(shown, Assert.Single(World.All<StructSrcBody>()));
        // Opened again while it closes, it stays.
        Viewer.CloseWindow();
        Seconds(0.1);
        Viewer.OpenWindow();
        // Waits long enough for the interrupted closing to have taken effect if it had gone on.
        Seconds(0.5);
        Assert.True(Viewer.partsWin.Owner.Active);
    }

    [Fact]
    public void WhoeverLeavesDuringTheLoadLeavesNothingBehind()
    {
        var entry = Serve("Pump", Plain);
        // Each round leaves a little later, from before the first frame up to eleven frames in.
        // The sleep adds real time for the download, and the wait after DestroySrc gives a late
        // result the chance to show up.
        for (var frames = 0; frames < 12; frames++)
        {
            var visit = entry.BeginVisit();
            Viewer.LoadSrc(entry);
            Frames(frames);
            Thread.Sleep(frames);
            visit.Close();
            Viewer.DestroySrc();
            Seconds(0.3);
            Assert.Null(World.Find("Pump"));
        }
        Assert.Empty(Errors);
    }

    /// <summary>
    /// Parts are compared as numbers: 3.0.9 is older than 3.0.10, though as text it would sort
    /// after it. A version that lacks a part or has a letter in it also brings the warning. The
    /// side file is applied in all cases.
    /// </summary>
    [Theory]
    [InlineData("3.0.9", false)]
    [InlineData("3.0.10", false)]
    [InlineData("3.1.0", true)]
    [InlineData("3.0", true)]
    [InlineData("3.0.a", true)]
    public void AResourceOfANewerEditorOpensWithAWarning(string version, bool warns)
    {
        (SystemSetting.versionL1, SystemSetting.versionL2, SystemSetting.versionL3) = (3, 0, 10);
        Open(Serve("Pump", Plain, $"<structSrc editorVersion=\"{version}\"> <part name=\"水泵\" /> </structSrc>"));
        Assert.Equal(warns, Tip.StartsWith($"本资源用较高版本编辑器（{version}）制作"));
        Assert.Equal("水泵", Model.RootPart.actorName);
    }

    /// <summary>
    /// The first text is broken XML, the second is well formed but has another root element.
    /// Neither may fail the load or rename the root part.
    /// </summary>
    [Theory]
    [InlineData("<structSrc> <part name=\"水泵\">")]
    [InlineData("<otherSrc> <part name=\"水泵\" /> </otherSrc>")]
    public void ASideFileThatSaysNothingUsableChangesNothing(string text)
    {
        var entry = Serve("Pump", Plain, text);
        Open(entry);
        Assert.False(entry.LoadedFail);
        Assert.Equal("Root Part", Model.RootPart.actorName);
    }

    /// <summary>
    /// Stands in for an outside platform and records the XML it is handed.
    /// </summary>
    private sealed class Adapter : DataServerAdapterBase
    {
        public readonly List<string> Got = [];

        public override void InitializeDataServerInfo(Action? startAction) { }

        public override void GetSrcInfoForExtDataServer(SceneObject resource, IReadOnlyList<XmlElement> infos) => Got.AddRange(infos.Select(info => info.OuterXml));
    }

    [Fact]
    public void OutsidePlatformsKnowAResourceByItsEntryOrElseByItsSideFile()
    {
        var adapter = SystemSetting.Instance.Owner.Add<Adapter>();
        var entry = Serve("Pump", Plain, "<structSrc> <srcInfoForExtDataServer id=\"smartedu\" type=\"2\" /> </structSrc>");
        Open(entry);
        Assert.Equal([true, false, false], new[] { "smartedu", "ilabx", "" }.Select(Viewer.HaveExtDataServerInfo));
        Assert.Equal(["<srcInfoForExtDataServer id=\"smartedu\" type=\"2\" />"], adapter.Got);

        // Once the entry has information of its own, the side file's no longer counts, so
        // "smartedu" is not found any more. Information with an empty id is still handed on as a
        // bare element, but asking for "" stays false.
        entry.SetExtDataServerInfo(new ILabxDataServerInfo { id = "ilabx", appid = "7" });
        entry.SetExtDataServerInfo(new() { id = "" });
        adapter.Got.Clear();
        Viewer.GetSrcInfoForExtDataServerFromConfigXML();
        Assert.Equal([false, true, false], new[] { "smartedu", "ilabx", "" }.Select(Viewer.HaveExtDataServerInfo));
        Assert.Equal(["<srcInfoForExtDataServer id=\"ilabx\" appid=\"7\" />", "<srcInfoForExtDataServer />"], adapter.Got);
    }

    /// <summary>
    /// Scoring needs an id, at least one step, and either an address that starts with [VLVR] or
    /// standalone mode. The last two cases differ only in standalone.
    /// </summary>
    [Theory]
    [InlineData("[VLVR]/Pump[struct]", "7", true, false, true)]
    [InlineData("[VLVR]/Pump[struct]", "", true, false, false)]
    [InlineData("[VLVR]/Pump[struct]", "7", false, false, false)]
    [InlineData("", "7", true, false, false)]
    [InlineData("", "7", true, true, true)]
    public void OnlyAPlatformResourceWithAnIdAndStepsIsScored(string url, string id, bool steps, bool standalone, bool scored)
    {
        var address = Serve("Pump", $"""
            <Object name="Pump"> <StructSrcBody /> <CommonMissionSrc nameOfMission="任务" />
              {(steps ? "<Object name=\"Step\"> <CommonActiveLogicStatusStep stepName=\"一步\" /> </Object>" : "")}
            </Object>
            """, "<structSrc> <commonMissionSrc nameOfMission=\"考核\" /> </structSrc>").Url;
        SystemSetting.standalone = standalone;
        // Lets an address that starts with [VLVR] lead to the test server.
        QVSrcCell.netUrlPrefix = Server.Root;
        var element = new XmlDocument().CreateElement("src");
        element.SetAttribute("id", id);
        element.SetAttribute("url", url.Length > 0 ? url : address);
        var entry = new QVStruct(element);
        Open(entry);
        Assert.Equal(scored, entry.IsScoreSource);
        var window = World.First<CommonStepsViewer>()!;
        // The side file's name wins over 任务 from the bundle.
        Assert.Equal("考核", window.MissionName());
        window.SetPracticeModeUI(true);
        Assert.True(entry.IsPractice);
        Viewer.DestroySrc();
        Frames();
        Assert.Null(World.First<CommonStepsViewer>());
    }

    /// <summary>
    /// Reports its class name as its type unless overridden. Both services below are of the LLM
    /// kind, so only the type name tells them apart.
    /// </summary>
    private abstract class Service : FarWeaveBase, ISetAIAuth
    {
        public string Access = "";

        public void SetAuthInfo(string configJson) => Access = configJson;
        public AIFunctionType GetAIFunctionType() => AIFunctionType.LLM;
        public virtual string GetAIFarweaveType() => GetType().Name;
    }

    private sealed class Chat : Service
    {
        public override string GetAIFarweaveType() => "FwvQStringToAStringStreamByAli";
    }

    private sealed class SomeOtherService : Service;

    [Fact]
    public void TheEntrysAccessReachesTheServicesOfTheRightKindUnharmed()
    {
        // Strangers bring only what the program has for authors.
        Installation.Current.StaticRoot = Server.Root;
        var entry = Serve("Pump", """<Object name="Pump"> <StructSrcBody /> <FarweaveSrc /> <Chat /> <SomeOtherService /> </Object>""");
        // The key is made from the entry's ID, so the entry must exist before its values can be
        // encrypted. The model name is passed as plain text.
        var cipher = new AESUtility(AESUtility.GenerateAESKey(entry.ID));
        entry.SetAIAgentInfo(cipher.AESEncrypt("http://agent"), cipher.AESEncrypt("a\"b\\"), "qwen-plus");
        Open(entry);
        // The quote and the backslash in a"b\ must come out escaped, or the JSON would break. The
        // service with the other type name gets nothing.
        Assert.Equal("""{"url":"http://agent","apiKey":"a\"b\\","model":"qwen-plus"}""", Model.Owner.Get<Chat>()!.Access);
        Assert.Equal("", Model.Owner.Get<SomeOtherService>()!.Access);
    }
}
