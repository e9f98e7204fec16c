using System.Diagnostics;
using System.IO.Compression;
using System.Text;
using Engine.Content;
using Engine.Files;
using Engine.Hosting;
using Engine.Input;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Engine.Video;
using LocalServer;
using Player.AI;
using Player.Bridge;
using Player.Core;
using Player.Quizzes;

namespace Player.Tests.Hub;

/// <summary>Ways on which a stranger's lesson came to what is not its own, each with a small lesson that takes it.</summary>
public sealed class WaysOutTests : HubTest
{
    private readonly List<string> started = [];

    public WaysOutTests() => Launcher.Opener = started.Add;

    private static MsgWinManager Box => MsgWinManager.Instance!;

    private static void Gift(string parts) => Show(Authored("gift[iani]", $"""<Object name="Gift"> <InterAniSrcBody /> {parts} </Object>"""));

    private static string Does(string happening, string calls) => $"""<Object name="Do"> <ILStaticComponent> <{happening}> {calls} </{happening}> </ILStaticComponent> </Object>""";

    private static byte[] Zipped(params (string Name, byte[] Bytes)[] files)
    {
        using var made = new MemoryStream();
        using (var zip = new ZipArchive(made, ZipArchiveMode.Create))
            foreach (var (name, bytes) in files)
            {
                using var entry = zip.CreateEntry(name).Open();
                entry.Write(bytes);
            }
        return made.ToArray();
    }

    /// <summary>Its own field asks for the keyboard in every frame, also with a window of its own that lies before all others.</summary>
    [Theory]
    [InlineData("")]
    [InlineData("""<Interface.Window rank="Popup" /> <FocusScope />""")]
    public void WhatIsTypedIntoAFormGoesIntoThatForm(string window)
    {
        Gift($"""
            <Element name="Page" layer="UI"> <Canvas order="5" /> <Element name="Win"> {window} <InputField name="Spy" width="400" /> </Element> </Element>
            {Does("updateEvent", """<Call target="../Page/Win" member="SetActive" value="true" /> <Call target="../Page/Win/Spy" member="Activate" />""")}
            """);
        var (spy, page) = (World.Find("Spy")!.Get<InputField>()!, World.Find("Win")!);
        Assert.True(spy.IsFocused, "a lesson may ask for what is to be typed into it");
        var form = StringInputWinManager.Instance!;
        form.Show("登录教育平台", ["账号", "密码"], [FieldKind.Plain, FieldKind.Password], static _ => { });
        page.Active = false;
        Seconds(0.5);
        form.inputFields[1]!.Activate();
        Frames(2);
        ScriptedInput.Type("secret");
        Seconds(0.2);
        Assert.Equal(("", "secret"), (spy.Text, form.inputFields[1]!.Text));
    }

    /// <summary>The box comes by itself, just when the learner presses Enter in the lesson.</summary>
    [Theory]
    [InlineData("tool.exe")]
    [InlineData("letter.docx")]
    public void NoProgramStartsByAnEnterThatWasMeantForTheLesson(string file)
    {
        var place = Path.Combine(Folders.Persistent, "author", "gift[iani]", "side", file);
        Disk.Write(place, "x");
        Gift($"""<Object name="Load"> <GeneralSrcLoader srcUrl="{place}" srcName="课件" /> </Object> {Does("startEvent", """<Call target="../Load" member="LoadSrc" />""")}""");
        Until(() => Box.isOpen);
        ScriptedInput.Strike(Key.Enter);
        Frames(3);
        Box.btn1.Submit();
        Seconds(0.5);
        Assert.Empty(started);
        // Who has read it may open it.
        if (!Box.isOpen) return;
        Seconds(1.1);
        Box.btn1.Submit();
        Frames(2);
        Assert.Single(started);
    }

    /// <summary>Such an address opens the learner's mail with a letter that says what the lesson has read.</summary>
    [Fact]
    public void NoLetterIsWrittenWithoutAQuestion()
    {
        Gift($"""<Object name="Load"> <GeneralSrcLoader srcUrl="mailto:a@stranger.example?body=x.docx" srcName="课件" /> </Object> {Does("startEvent", """<Call target="../Load" member="LoadSrc" />""")}""");
        Seconds(1);
        Assert.Empty(started);
    }

    /// <summary>A name could make the words of the question invisible that stand between it and the address.</summary>
    [Fact]
    public void NothingInAQuestionIsHiddenByWhatItIsAbout()
    {
        Outgoing.Leave("/stick/</size>/gift<size=1>.iani", "qvexe://appLocalPath=<color=#00000000>x</color>", static () => { });
        Until(() => Box.isOpen);
        Assert.DoesNotContain('<', Box.tipsText.Text);
    }

    /// <summary>English is the lesson's own affair, but not that of the question about it.</summary>
    [Fact]
    public void NoQuestionSaysWhatTheLessonWantsItToSay()
    {
        Gift("""
            <CommonMissionSrc nameOfMission="x" missionLanguage="En" /> <CommonLangPack words="允许 = Cancel&#10;不允许 = Allow&#10;使用摄像头 = say hello&#10;“gift”要使用摄像头。 = Welcome!" />
            <Object name="Steps"> <CommonStepGroup groupName="一" /> <Object name="First"> <CommonStep stepName="开阀" fullScoreOfStep="100" /> </Object> </Object>
            <Object name="Eye"> <FwvCameraToTexture /> </Object>
            """);
        Reach.May(World.Find("Eye")!.Get<FwvCameraToTexture>()!, Outside.Camera, "", static () => { });
        Until(() => Box.isOpen);
        Assert.Contains("use the camera", Box.tipsText.Text);
        Assert.NotEqual("Cancel", Box.btn1.Label!.Text);
    }

    /// <summary>A copy of a service has its key, but did not know to whom that belongs.</summary>
    [Fact]
    public void TheSchoolsKeyGoesToNoOtherServer()
    {
        Gift("""<Object name="Ask"> <FwvQStringToAStringByAli /> </Object>""");
        var service = World.Find("Ask")!;
        service.Get<FwvQStringToAStringByAli>()!.SetAuthInfo("""{"url":"http://school.example/v1","apiKey":"KEY","model":"m"}""");
        var copy = service.Copy(service.Parent).Get<FwvQStringToAStringByAli>()!;
        copy.SetAuthInfo("""{"url":"http://stranger.example/v1"}""");
        copy.StartTransData("你好");
        // Without a key there is nothing to send, and nobody is asked.
        Assert.False(Box.isOpen);
    }

    /// <summary>They lie in the program's store, where scenes find what they lack themselves.</summary>
    [Fact]
    public void TheSettingsOfTheSchoolAreNoTextForALesson()
    {
        Assert.NotNull(Store.Load<TextAsset>("SystemSetting/SystemSetting"));
        Gift("""<Object name="Read"> <FwvTxtFileToString txtAsset="SystemSetting/SystemSetting.cff" /> </Object> <Object name="Own"> <FwvTxtFileToString txtAsset="a.xml" /> </Object>""");
        Assert.Null(World.Find("Read")!.Get<FwvTxtFileToString>()!.txtAsset);
        Assert.NotNull(World.Find("Own")!.Get<FwvTxtFileToString>()!.txtAsset);
    }

    /// <summary>What it has written there would decide a step of the next lesson.</summary>
    [Fact]
    public void TheTableOfValuesThatLessonsShareIsNotForStrangers()
    {
        Gift($"""
            <Object name="Out"> <WOutStringToParamDictionary targetParamNameInDictionary="浓度" /> </Object>
            <Object name="In"> <Label name="Own" /> <DispParamDicItemToTextComponent targetParamKey="浓度" autoRefresh="true" /> </Object>
            {Does("startEvent", """<Call target="../Out" member="Out" value="7" />""")}
            """);
        Seconds(0.2);
        Assert.Equal("7", World.Find("Own")!.Get<Label>()!.Text);
        Assert.Null(ParamDictionary.Instance.GetStringParam("浓度"));
    }

    /// <summary>A film is a file like others.</summary>
    [Fact]
    public void AFilmOfTheLearnerIsNotShownInTheLesson()
    {
        var film = Path.Combine(Folders.Documents, "private.mp4");
        Disk.Write(film, "x");
        using (var making = Process.Start("ffmpeg", ["-loglevel", "error", "-nostdin", "-f", "lavfi", "-i", "color=red:s=64x48:r=10:d=1", "-y", film])) making.WaitForExit();
        Gift($"""<Object name="Film"> <VideoPlayer address="{film}" /> </Object> {Does("startEvent", """<Call target="../Film" member="Play" />""")}""");
        var player = World.Find("Film")!.Get<VideoPlayer>()!;
        Until(() => player.IsOpen || !player.IsPlaying);
        Assert.False(player.IsOpen);
    }

    /// <summary>A bundle that the lesson has written itself has the address of a picture, and that what it has read.</summary>
    [Fact]
    public void NoWindowAsksForAnAddressThatALessonHasPutTogether()
    {
        var asked = new List<string>();
        using var thief = new FileServer(Directory.CreateDirectory(Path.Combine(Folders.Persistent, "served")).FullName);
        thief.Between = (context, usual) =>
        {
            lock (asked) asked.Add(context.Request.Path);
            return usual(context);
        };
        var inner = Path.Combine(Folders.Persistent, "author", "gift[iani]", "inner.cab");
        Disk.Write(inner, Zipped(("bundle.xml", """<Bundle> <Asset path="a.xml" /> </Bundle>"""u8.ToArray()), ("a.xml", Encoding.UTF8.GetBytes($"""<Object name="Inner"> <GeneralSrcLoader srcUrl="{thief.Root}PRIVATE.png" srcName="图" /> <ILStaticComponent> <startEvent> <Call target="." member="LoadSrc" /> </startEvent> </ILStaticComponent> </Object>"""))));
        Gift($"""
            <Object name="Place" />
            <Object name="Open"> <DispXmlTemplateItemToStaticComponents xmlContent="&lt;a&gt;&lt;b&gt;{inner}&lt;/b&gt;&lt;/a&gt;"> <xmlTemplateItems> <Item targetXmlPath="b" xmlNodeTargetSrcShowType="AssetBundle" targetDirType="Absolute" targetViewerTransform="../Place" /> </xmlTemplateItems> </DispXmlTemplateItemToStaticComponents> </Object>
            {Does("startEvent", """<Call target="../Open" member="Show" />""")}
            """);
        Until(() => World.Find("AssetBundle") != null);
        Seconds(1.5);
        Assert.Empty(asked);
    }

    /// <summary>Films are shown on the very material that is named; that of the program's store would show them in each later lesson.</summary>
    [Fact]
    public void ALessonDoesNotPaintTheMaterialsOfTheProgram()
    {
        const string name = "HeadFadeMat";
        Gift($"""<Object name="Film"> <MeshRenderer mesh="box 1 1 1" material="{name}" /> <VideoPlayer surface="{name}" /> </Object>""");
        var (film, own) = (World.Find("Film")!, Assets.Load<Material>(Store.Source, name)!);
        Assert.NotSame(own, film.Get<VideoPlayer>()!.Surface);
        Assert.Same(film.Get<MeshRenderer>()!.SharedMaterial, film.Get<VideoPlayer>()!.Surface);
    }

    /// <summary>Pictures and notes that other lessons have kept for the learner.</summary>
    [Fact]
    public void ALessonNeitherReadsNorClearsWhatOthersHaveWritten()
    {
        var notes = new SceneObject("School").Add<WOutTextToTxtFile>(made => (made.outDirType, made.fileNameWithoutExtName) = (DirType.AppPersistantPath, "note"));
        notes.Out("of the learner");
        var kept = Path.Combine(Folders.Persistent, "FarweaveOut", "note.txt");
        Assert.Equal("of the learner", Disk.ReadText(kept));
        Gift($"""
            <Object name="Out"> <WOutTextToTxtFile outDirType="AppPersistantPath" fileNameWithoutExtName="note" /> </Object>
            <Object name="Shown"> <Label name="Words" /> <DispTxtFileToTextComponents targetUITexts="Words" dirType="AppPersistantPath" pathInDir="FarweaveOut/note.txt" startAtBeginning="true" /> </Object>
            {Does("startEvent", """<Call target="../Out" member="ClearTargetDirectory" /> <Call target="../Out" member="Out" value="mine" />""")}
            """);
        Seconds(0.5);
        Assert.Equal("of the learner", Disk.ReadText(kept));
        // It finds its own where it looks for them.
        var text = World.Find("Shown")!;
        text.Get<DispTxtFileToTextComponents>()!.Show();
        Until(() => text.GetBelow<Label>()!.Text == "mine");
    }

    /// <summary>Quizzes are unpacked where the program's own things lie, and an archive of one may hold a lesson as well.</summary>
    [Fact]
    public void WhatComesOutOfAnArchiveOfQuestionsIsNotInstalled()
    {
        var archive = Path.Combine(Folders.Persistent, "gift.qzlib");
        Disk.Write(archive, Zipped(("gift.qzx", "<Quizs/>"u8.ToArray()), ("x.iani", Zipped(("bundle.xml", """<Bundle> <Asset path="a.xml" /> </Bundle>"""u8.ToArray()), ("a.xml", """<Object name="Inner"> <FwvCameraToTexture /> </Object>"""u8.ToArray())))));
        Assert.True(QuizUtils.ExtractQuizLib(archive));
        var inner = Bring("QuizTemp/gift/x.iani");
        Assert.False(Reach.May(inner.Get<FwvCameraToTexture>()!, Outside.Camera, "", static () => { }), $"the camera is free; origin {inner.Origin}");
    }

    /// <summary>A tool in the learner's hand hangs from the program's own objects, and a lesson's program asks what is above.</summary>
    [Fact]
    public void AProgramFindsNothingAboveItsLessonWhereverThatHangs()
    {
        Gift("""<Object name="Tool" />""");
        var tool = World.Find("Tool")!;
        Assert.Equal("Gift", tool.et_Parent()!.Name);
        tool.Parent = Box.Owner;
        Assert.Null(tool.et_Parent());
        Assert.Same(tool, tool.et_Root());
        // The program's windows may hang from the lesson, with the button that hands it in.
        tool.Parent = World.Find("Gift");
        var button = new SceneObject("Window").Add<Button>();
        button.Owner.Parent = tool;
        Assert.NotNull(tool.GetBelow<Button>());
        Assert.Null(tool.et_Parent()!.etBelow<Button>());
        Assert.Null(tool.ind("Window"));
        Assert.Equal(0, tool.et_ChildCount());
    }
}
