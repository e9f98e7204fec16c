using System.Numerics;
using Engine.Content;
using Engine.Files;
using Engine.Input;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using LocalServer;
using Player.Controllers;
using Player.Core;
using Player.CourseModel;
using Player.Media;
using Player.Missions;
using Player.Panorama;
using Player.Shell;
using Player.Worlds;

namespace Player.Tests.Hub;

/// <summary>Whoever opens one thing out of another comes back to where he was.</summary>
public sealed class WaysBackTests : HubTest
{
    private static Vector3 Eye => CtrllerManager.TryGetHead(out var head) ? head.Carrier.Position : default;

    public WaysBackTests()
    {
        CussesManager.Instance!.mainSceneUnit = new() { name = "主", url = Scene("home", "Home", 2).Url };
        CussesManager.Instance.BackMainSceneUnit(true);
        Rest();
    }

    private static QVSrcCell Scene(string name, string root, float eye, string more = "") =>
        Authored(name + "[cuss]", $"""<Scene> <Object name="{root}"> <CustomSceneSrc /> {more} <Object name="Cam" tag="MainCamera" at="{eye} 1 0"> <Camera/> </Object> </Object> </Scene>""", scene: true);

    private static void Rest(bool comes = true)
    {
        Until(() => !comes || !ResManager.Instance.IsChangingScene);
        Seconds(3);
    }

    /// <summary>Its list opens while the view still comes to it. The way to the beginning led to where the scene had begun, metres off.</summary>
    [Fact]
    public void TheWayToTheFirstViewOfAModelLeadsToTheModel()
    {
        CtrllerManager.TryGetHead(out var head);
        head!.AlignHeadToView(new(8, 1.5f, -4), new(10, -20, 0), new(7, 1.2f, -1), 60, null);
        Seconds(1);
        Show(Authored("m[iani]", """<Object name="Model"> <InterAniSrcBody /> <MeshRenderer mesh="box 1" /> </Object>"""));
        Seconds(2);
        var place = Eye;
        head.AlignHeadToView(place + Vector3.One, new(0, 77, 0), place + 2 * Vector3.One, 60, null);
        Seconds(1);
        SysMenuManager.Instance!.SetViewListWinVisible(true);
        Seconds(0.5);
        SysMenuManager.Instance.sceneInitialViewBtn!.Submit();
        Seconds(2);
        Assert.True(Vector3.Distance(place, Eye) < 0.01f, $"{place} {Eye}");
    }

    /// <summary>The way back to the last view led to where the closed lesson had stood: behind a bench, or aslant in a tour. Views that the learner had kept there led into the void.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void WhereALessonHasLedIsNoWayBackOnceItIsClosed(bool scene)
    {
        const string eyes = """<Object name="Eye" at="3 1 0"> <Camera /> </Object> <Object name="Other" at="6 1 0"> <Camera /> </Object>""";
        Show(scene ? Scene("a", "A", 9, eyes) : Authored("m[cuso]", $"<Object name=\"Model\"> <CustomObjSrc /> <MeshRenderer mesh=\"box 1\" /> {eyes} </Object>"));
        Rest();
        CtrllerManager.TryGetHead(out var head);
        foreach (var eye in (string[])["Eye", "Other"])
        {
            head!.AlignHeadToPreCam(World.Find(eye)!.Get<Camera>()!, null, null, fade: false, lockHead: false);
            Seconds(1);
        }
        var views = ViewManager.Instance!;
        views.AddCustomPresetView();
        Frames(2);
        Assert.Equal((true, 1), (views.WaysBack > 0, views.customViewList.Count));
        GoBack();
        Rest();
        Assert.Equal((0, 0), (views.WaysBack, views.customViewList.Count));
    }

    /// <summary>It lay before the lesson's mission, and each way back only closed one of them.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void WhatWasReadInARoomDoesNotLieBeforeTheNextThing(bool scene)
    {
        Show(Scene("a", "A", 9));
        Rest();
        var windows = MultiMediaWindowController.instance!;
        QVWindow[] read = [windows.OpenTextWindow(new TextAsset("正文", "正文"u8.ToArray())), windows.OpenImageWindow(new Texture(1, 1))];
        Seconds(0.6);
        Assert.All(read, static window => Assert.True(window.isOpen));
        Show(scene ? Scene("b", "B", 5) : Authored("m[cuso]", "<Object name=\"Model\"> <CustomObjSrc /> <MeshRenderer mesh=\"box 1\" /> </Object>"));
        Assert.All(read, static window => Assert.False(window.isOpen));
        GoBack();
        Assert.Equal(["a[cuss]"], Open);
    }

    /// <summary>An exhibit may tell something when it is clicked, and open its model with that.</summary>
    [Fact]
    public void WhatAClickOpensTogetherWithAModelStaysBeforeIt()
    {
        Show(Scene("a", "A", 9));
        Rest();
        var told = MultiMediaWindowController.instance!.OpenTextWindow(new TextAsset("讲解", "讲解"u8.ToArray()));
        Hub.OpenSrcCell(Authored("m[cuso]", "<Object name=\"Model\"> <CustomObjSrc /> <MeshRenderer mesh=\"box 1\" /> </Object>"));
        Seconds(1);
        Assert.Equal((2, true), (Open.Count(), told.isOpen));
    }

    /// <summary>A preset camera may show nothing but some layers, before a colour of its own.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void WhatALessonsCameraLeavesOutIsSeenAgainWhenItIsClosed(bool scene)
    {
        const string eye = """<Object name="Eye"> <Camera mask="UI" background="1 0 0 1" /> </Object>""";
        CtrllerManager.TryGetHead(out var head);
        var camera = head!.myMainCam!;
        var before = (camera.Mask, camera.Background);
        Show(scene ? Scene("a", "A", 9, eye) : Authored("m[cuso]", $"<Object name=\"Model\"> <CustomObjSrc /> <MeshRenderer mesh=\"box 1\" /> {eye} </Object>"));
        Rest();
        head.AlignHeadToPreCam(World.Find("Eye")!.Get<Camera>()!, null, null, fade: false, lockHead: false);
        Seconds(1);
        Assert.NotEqual(before, (camera.Mask, camera.Background));
        GoBack();
        Rest();
        Assert.Equal(before, (camera.Mask, camera.Background));
    }

    /// <summary>It stood in the middle of the room when it was shown again.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void AModelWhosePartsAreAllHiddenGivesWayToWhatIsOpenedOverIt(bool scene)
    {
        var model = Authored("m[cuso]", "<Object name=\"Model\"> <CustomObjSrc /> <MeshRenderer mesh=\"box 1\" /> </Object>");
        Show(model);
        model.MyMainBody!.Active = false;
        Frames(2);
        Show(scene ? Scene("b", "B", 5) : Authored("n[cuso]", "<Object name=\"Next\"> <CustomObjSrc /> <MeshRenderer mesh=\"box 1\" /> </Object>"));
        Rest();
        Assert.Equal(scene ? 0 : 1, World.All<Surroundings>().Count);
        GoBack();
        Rest();
        model.MyMainBody!.Active = true;
        Frames(2);
        Assert.Equal((1, false), (World.All<Surroundings>().Count, World.Find("Home") is var away && away != null && away.ActiveInHierarchy));
        GoBack();
        Rest();
        Assert.Equal((0, true), (World.All<Surroundings>().Count, World.Find("Home")!.ActiveInHierarchy));
    }

    /// <summary>With a headset, nobody gets anywhere on ground that is switched off.</summary>
    [Fact]
    public void TheGroundCanBeWalkedOnAgainWhenAModelIsClosed()
    {
        var ground = World.Find("Home")!.Add<WalkArea>();
        Show(Authored("m[cuso]", "<Object name=\"Model\"> <CustomObjSrc /> <MeshRenderer mesh=\"box 1\" /> </Object>"));
        Assert.False(ground.Enabled);
        GoBack();
        Assert.True(ground.IsActiveAndEnabled);
    }

    /// <summary>As Page Down does it in a course line: the next thing opens before the scene behind has come back.</summary>
    [Fact]
    public void TheViewIsThatFromBeforeTheFirst()
    {
        var home = Eye;
        Show(Scene("a", "A", 9));
        Rest();
        Hub.ActionOfRemovingCurFocusSrcCell();
        Frames(2);
        Show(Authored("m[cuso]", "<Object name=\"Model\"> <CustomObjSrc /> <MeshRenderer mesh=\"box 1\" /> </Object>"));
        Rest();
        GoBack();
        Rest();
        Assert.Equal(0, Vector3.Distance(home, Eye), 0.02f);
    }

    /// <summary>From a course, say, that lists both; or when he leaves and wants to hand in the test behind the model first.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void WhoOpensASceneAgainThatIsOpenStillComesHome(bool model)
    {
        var (home, scene) = (Eye, Scene("a", "A", 9));
        Show(scene);
        Rest();
        var (ground, stood) = (World.Find("A")!.Add<WalkArea>(), Eye);
        Show(model ? Authored("m[cuso]", "<Object name=\"Model\"> <CustomObjSrc /> <MeshRenderer mesh=\"box 1\" /> </Object>") : Text("说明"));
        Show(scene);
        Rest();
        Assert.True(ground.IsActiveAndEnabled);
        Assert.Equal(0, Vector3.Distance(stood, Eye), 0.02f);
        while (Open.Length > 0)
        {
            GoBack();
            Rest();
        }
        Assert.Equal(0, Vector3.Distance(home, Eye), 0.02f);
    }

    /// <summary>His room, or the scene before, is still on its way: where he stood until then is no place in it.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void WhoeverLeavesASceneSeesTheOneBeforeAsItsAuthorShowsIt(bool room)
    {
        var (home, first) = (Eye, Scene("first", "First", 5));
        if (room) CussesManager.Instance!.LoadSceneUnitToMain(new() { name = "新", url = first.Url }, true);
        else Hub.OpenSrcCell(first);
        Frames(2);
        Hub.OpenSrcCell(Scene("b", "Second", 9));
        Until(() => Hub.CurActiveSrcCell is { Loaded: true, Loading: false } && World.Find("Second") != null);
        Rest();
        GoBack();
        Rest();
        Assert.True(World.Find("First") != null);
        Assert.Equal(0, Vector3.Distance(home with { X = home.X + 3 }, Eye), 0.02f);
        if (room) return;
        GoBack();
        Rest();
        Assert.Equal(0, Vector3.Distance(home, Eye), 0.02f);
    }

    /// <summary>Its server was silent, and it was given up for the next one: nobody has stood in it yet.</summary>
    [Fact]
    public void ASceneThatComesOnlyOnTheWayBackIsSeenAsItsAuthorShowsIt()
    {
        var (home, silent, served) = (Eye, true, Path.Combine(Folders.Persistent, "served"));
        Packer.Pack(Scene("first", "First", 5).Url, served);
        using var server = new FileServer(served) { Between = (context, usual) => silent ? Task.Delay(-1, context.RequestAborted) : usual(context) };
        Hub.OpenSrcCell(Entry($"<src name=\"first\" url=\"{server.Root}first[cuss]\"/>"));
        Frames(2);
        Show(Scene("b", "Second", 9));
        Rest();
        silent = false;
        GoBack();
        Until(() => World.Find("First") != null);
        Rest();
        Assert.Equal(0, Vector3.Distance(home with { X = home.X + 3 }, Eye), 0.02f);
        GoBack();
        Rest();
        Assert.Equal(0, Vector3.Distance(home, Eye), 0.02f);
    }

    [Fact]
    public void ASceneThatWasOpenedByItsNameGoesToo()
    {
        Installation.Current.Scenes.Add(new() { name = "大厅", url = Scene("hall", "Hall", 7).Url });
        Hub.LoadSrcByUrlName("hall[cuss]", "", "", null, null);
        Until(() => Hub.CurActiveSrcCell!.Loaded);
        Rest();
        Assert.True(World.Find("Hall") != null);
        GoBack();
        Rest();
        Assert.True(World.Find("Hall") == null && World.Find("Home") != null);
    }

    /// <summary>The test goes on behind the tour: there is nothing to ask.</summary>
    [Fact]
    public void ATourOpensOutOfATestUnasked()
    {
        Show(Scene("a", "A", 5, """<CommonMissionSrc defaultIsPracticeMode="false" defaultIsLockView="false" /> <Object name="S"> <CommonActiveLogicStatusStep gameObjectsDrivingStep=".." /> </Object>"""));
        Rest();
        World.First<CommonMissionSrc>()!.StartMission();
        Tour();
        Show(Entry($"<src name=\"t\" url=\"{Folders.Persistent}/t.pano\"/>"));
        Assert.Equal(["a[cuss]", "t"], Open);
        GoBack();
        Assert.True(World.First<CommonMissionSrc>() is var mission && mission != null && mission.Started);
    }

    /// <summary>It comes anew in the place of the one with the test.</summary>
    [Fact]
    public void WhoOpensAnEarlierSceneAgainIsAskedAboutTheTestInTheLast()
    {
        var first = Scene("a", "A", 9);
        Show(first);
        Rest();
        Show(Scene("b", "B", 5, """<CommonMissionSrc defaultIsPracticeMode="false" defaultIsLockView="false" /> <Object name="S"> <CommonActiveLogicStatusStep gameObjectsDrivingStep=".." /> </Object>"""));
        Rest();
        World.First<CommonMissionSrc>()!.StartMission();
        Hub.OpenSrcCell(first);
        Assert.Equal((true, "b[cuss]"), (MsgWinManager.Instance!.isOpen, Hub.CurActiveSrcCell!.Name));
    }

    /// <summary>It comes anew, and the window of the mission that went with it stood behind the next one's.</summary>
    [Fact]
    public void ASceneThatComesBackHasOneMission()
    {
        Show(Scene("a", "A", 9, """<CommonMissionSrc defaultIsLockView="false" /> <Object name="S"> <CommonActiveLogicStatusStep gameObjectsDrivingStep=".." /> </Object>"""));
        Rest();
        Show(Scene("b", "B", 5));
        Rest();
        GoBack();
        Until(() => World.All<CommonStepsViewer>().Exists(static window => window.MyCommonMissionSrc != null));
        Assert.Equal((1, 1), (World.All<CommonStepsViewer>(inactiveToo: true).Count, World.All<CommonMissionBtn>(inactiveToo: true).Count));
    }

    [Fact]
    public void ASceneWithoutStepsThatComesBackHasOneWindow()
    {
        Show(Scene("a", "A", 9, "<GeneralSrcInfo />"));
        Rest();
        Show(Scene("b", "B", 5));
        Rest();
        GoBack();
        Until(() => World.First<GeneralSrcInfo>() is var info && info != null && info.mySrcInfoViewer != null);
        Assert.Equal((1, 1), (World.All<GeneralSrcInfoViewer>(inactiveToo: true).Count, World.All<Button>(inactiveToo: true).Count(static button => button.Owner.Path.Contains("GeneralSrcInfoBtn"))));
    }

    /// <summary>The other one comes first, and would end what has been begun in it.</summary>
    [Fact]
    public void WhoReturnsToASceneThatIsAboutToGoHasItWhenTheOtherHasCome()
    {
        var first = Scene("a", "First", 9);
        Show(first);
        Rest();
        Hub.OpenSrcCell(Scene("b", "Second", 5));
        Frames(2);
        Hub.OpenSrcCell(first);
        Assert.False(first.Loaded);
        Until(() => first.Loaded);
        Rest();
        Assert.Equal((true, false, true, ""), (World.Find("First") != null, World.Find("Second") != null, Hub.backBtn.Interactable, first.Visit.Failure));
    }

    [Fact]
    public void ASceneThatIsClosedBeforeItsTurnLeavesNothing()
    {
        var home = Eye;
        Show(Scene("a", "A", 9));
        Rest();
        Hub.ActionOfRemovingCurFocusSrcCell();
        Frames(2);
        Hub.OpenSrcCell(Scene("b", "Second", 5));
        Frames(2);
        Hub.ActionOfRemovingCurFocusSrcCell();
        Rest();
        Assert.Equal(("", true, true, 0), (Tip, World.Find("Home") != null, World.Find("Second") == null, ViewManager.Instance!.sourseEndViewList.Count));
        Assert.Equal(0, Vector3.Distance(home, Eye), 0.02f);
    }

    /// <summary>Returned to, it comes anew, and opens the same again. One in which nothing can be done would do so, too.</summary>
    [Theory]
    [InlineData(true, "b[cuss]")]
    [InlineData(false, "b[cuss]")]
    [InlineData(false, "silent[cuss]")]
    [InlineData(false, "m[iani]")]
    [InlineData(false, "说明")]
    public void ASceneThatOpensSomethingAtItsStartCanBeLeft(bool whole, string opened)
    {
        using var server = new FileServer(Folders.Persistent) { Between = static (context, _) => Task.Delay(-1, context.RequestAborted) };
        var address = opened switch
        {
            "b[cuss]" => Scene("b", "B", 5).Url,
            "m[iani]" => Authored("m[iani]", "<Object name=\"Model\"> <InterAniSrcBody /> <MeshRenderer mesh=\"box 1\" /> </Object>").Url,
            "说明" => Text("说明").Url,
            _ => server.Root + opened,
        };
        var (home, hall) = (Eye, Hall(address, whole));
        // The second time it is opened in the same way.
        for (var i = 0; i < 2; i++)
        {
            Hub.OpenSrcCell(hall);
            Until(() => Open is [_, "它"] && Hub.backBtn.Interactable);
            Rest(opened != "silent[cuss]");
            for (var press = 0; press < 2; press++)
            {
                GoBack();
                Until(() => Open.Length == 0 || Hub.backBtn.Interactable);
            }
            Rest();
            Assert.Equal(([], true), (Open, World.Find("Home") != null));
            Assert.Equal(0, Vector3.Distance(home, Eye), 0.02f);
        }
    }

    /// <summary>It may open the other one only the first time, such as a foyer.</summary>
    [Fact]
    public void WhoeverReturnsToASceneThatLedOnAtItsStartHasIt()
    {
        Hub.OpenSrcCell(Hall(Scene("b", "B", 5).Url, whole: true));
        Until(() => Open is [_, "它"] && Hub.backBtn.Interactable);
        Rest();
        Scene("hall", "Hall", 7);
        GoBack();
        Until(() => Hub.backBtn.Interactable);
        Assert.Equal((1, true), (Open.Length, World.Find("Hall") != null));
    }

    private static QVSrcCell Hall(string opens, bool whole) => Authored("hall[cuss]", $"""
        <Scene> <Object name="Hall"> {(whole ? "<CustomSceneSrc />" : "")} <GeneralSrcLoader srcUrl="{opens}" srcName="它" />
          <ILStaticComponent> <startEvent> <Call target="." member="LoadSrc" /> </startEvent> </ILStaticComponent> <Object name="Cam" tag="MainCamera" at="7 1 0"> <Camera/> </Object>
        </Object> </Scene>
        """, scene: true);

    /// <summary>The view glides to a thing before that opens something.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void WhoeverLeavesOnTheWayToAThingDoesNotGetWhatItOpens(bool scene)
    {
        var text = Text("说明");
        var link = $"""<Object name="Link"> <GeneralSourceActor srcUrl="{text.Url}" srcName="说明" /> <Object name="Cam" at="3 1 3"> <Camera/> </Object> </Object>""";
        Show(scene ? Scene("a", "A", 9, link) : Authored("m[cuso]", $"""<Object name="Model"> <CustomObjSrc /> <MeshRenderer mesh="box 1" /> {link} </Object>"""));
        Rest();
        World.Find("Link")!.Get<GeneralSourceActor>()!.ExecuteClickEvent();
        Frames(5);
        Assert.Single(Open);
        Hub.backBtn.Submit();
        Rest();
        Assert.Empty(Open);
    }

    /// <summary>The way back from a scene takes a while, and the tour waits for its end.</summary>
    [Fact]
    public void ATourThatIsCoveredBeforeItBeginsDoesNotTakeTheView()
    {
        Tour();
        Show(Scene("a", "A", 9));
        Rest();
        Hub.ActionOfRemovingCurFocusSrcCell();
        Hub.OpenSrcCell(Entry($"<src name=\"t\" url=\"{Folders.Persistent}/t.pano\"/>"));
        Until(() => PanoSourcePlayer.Instance!.curPanoNode is { imagePanoNodeTexture2D: not null });
        Assert.True(ResManager.Instance.IsChangingScene);
        Hub.OpenSrcCell(Text("说明"));
        Rest();
        Assert.False(PanoSourcePlayer.Instance!.panoScreen.Active);
        GoBack();
        Seconds(1);
        Assert.True(PanoSourcePlayer.Instance.panoScreen.Active);
    }

    private static void Tour()
    {
        Disk.Write(Path.Combine(Folders.Persistent, "t.pano"), """{ "name": "t", "panoGroups": [ { "panoNodes": [ { "id": "a", "name": "a", "url": "a.png" } ] } ] }""");
        Disk.Write(Path.Combine(Folders.Persistent, "t_PanoSrc", "a.png"), new Picture(64, 32, [.. Enumerable.Repeat((byte)40, 64 * 32 * 4)]).EncodePng());
    }

    [Fact]
    public void ADoubleClickOnTheWayBackClosesOne()
    {
        Show(Text("一"));
        Show(Text("二"));
        var (low, _, high, _) = Hub.backBtn.Owner.Get<Rect>()!.WorldCorners;
        ScriptedInput.Move((low.X + high.X) / 2, (low.Y + high.Y) / 2);
        Frames(2);
        for (var i = 0; i < 2; i++)
        {
            ScriptedInput.Press();
            Frames(2);
            ScriptedInput.Release();
            Frames(8);
        }
        Seconds(1);
        Assert.Equal(["一"], Open);
    }
}
