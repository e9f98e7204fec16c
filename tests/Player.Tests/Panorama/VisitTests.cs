/*
 * Drives whole visits through the running player: a tour is written to disk and opened, then
 * something is opened over it, its view is changed or it is left, and the test checks what the
 * learner sees and where he stands. Loading takes many frames, so the tests wait for a condition,
 * often let a further second or so pass, and only then compare positions. Most end by checking
 * that no error was reported. Several tests take the place to return to before the step that
 * disturbs it, and that order must be kept.
 */
using System.Numerics;
using Engine.Files;
using Engine.Input;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.CourseModel;
using Player.Missions;
using Player.Panorama;
using Player.Shell;

namespace Player.Tests.Panorama;

/// <summary>What opens from a tour, over it and in its place; and the exercise in it.</summary>
public sealed class VisitTests : TourTest
{
    /// <summary>
    /// Both extra texts are pasted in raw: the one for the tour must end with a comma and the one
    /// for node a must begin with one. Node b has no name or marks, and serves as the second place
    /// to go to.
    /// </summary>
    private static string One(string name, string more = "", string node = "") =>
        $$"""{ 'name': '{{name}}', {{more}} 'panoGroups': [ { 'panoNodes': [ { 'id': 'a', 'name': '{{name}}', 'url': 'a.png' {{node}} }, { 'id': 'b', 'url': 'b.png' } ] } ] }""";

    /// <summary>
    /// Hidden marks count too, so a number means the same mark whether or not the tour is in front.
    /// Numbers start at 0.
    /// </summary>
    private static PanoMark Mark(int number) => ExtActorsManager.Instance!.prefabsParent.GetAllBelow<PanoMark>(inactiveToo: true)[number];

    /// <summary>The same as a click, wherever the mark is.</summary>
    private static void Press(int number) => typeof(PanoMark).GetMethod("Click", System.Reflection.BindingFlags.Instance | System.Reflection.BindingFlags.NonPublic)!.Invoke(Mark(number), null);

    [Fact]
    public void ATourWaitsBehindWhatIsOpenedOverIt()
    {
        var picture = Path.Combine(Place, "sign.png");
        Disk.Write(picture, new Picture(4, 4).EncodePng());
        // The mark's event carries the picture's path, and what it opens takes the actor's name,
        // which is how it is recognised in the list of open entries.
        var tour = Tour("a", One("a", node: $", 'extActors': [ {{ 'actorName': '指示牌', 'targetEvents': [ {{ 'eventType': 1, 'eventPara': '{picture}' }} ] }} ]"), "a.png", "b.png");
        Enter(tour);
        // The guide is opened by hand so that the check below can show it closes when something
        // else comes to the front.
        Player.mapGuideViewer!.OpenWindow();
        Press(0);
        Until(() => Open.Length == 2);
        Assert.Equal("指示牌", Open[1]);
        Seconds(0.5);
        Assert.False(Head.LockTranslating || Mark(0).Owner.ActiveInHierarchy || Player.mapGuideViewer.IsOpen);
        GoBack();
        Assert.True(Head.LockTranslating && Mark(0).Owner.ActiveInHierarchy && IsSeen);
        Assert.Empty(Errors);
    }

    /// <summary>It showed the same side of whatever he was looking at.</summary>
    [Fact]
    public void AKeptViewLeadsBackToItsPicture()
    {
        Enter(Tour("a", One("a"), "a.png", "b.png"));
        var (views, first) = (ViewManager.Instance!, Player.curPanoNode!);
        // The view is moved before it is kept, so that the look compared at the end is one chosen
        // here and not merely the one a picture opens with.
        Head.AlignHeadToView(Head.Carrier.Position, new(0, 70, 0), Player.panoScreen.Position, 50, null);
        Seconds(1);
        var look = Head.Carrier.Forward;
        views.AddCustomPresetView();
        Frames(2);
        // Node b is shown in between, so going to the kept view has to change the picture back as
        // well as the direction.
        Player.InitializePanoNode(Player.curPanoSrc!.panoGroups[0].panoNodes[1]);
        Until(() => IsSeen && Player.curPanoNode != first);
        views.GotoView(Assert.Single(views.customViewList));
        Until(() => IsSeen && Player.curPanoNode == first);
        Seconds(1);
        Assert.True(Vector3.Distance(look, Head.Carrier.Forward) < 0.01f, $"{look} {Head.Carrier.Forward}");
        Assert.Empty(Errors);
    }

    /// <summary>In a tour the view is locked, and he could not step out again.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void WhoeverHasSteppedIntoWhatATourLedToIsBackInItsMiddle(bool scene)
    {
        // The map is in the world before the tour opens, so the map button is checked as disabled
        // although there is a map.
        _ = new SceneObject("[Map]");
        Enter(Tour("a", One("a"), "a.png", "b.png"));
        var (eye, menu) = (Head.myMainCam!.Owner, SysMenuManager.Instance!);
        var (place, look) = (eye.Position, eye.Forward);
        Show(scene ? Authored("b[cuss]", "<Scene> <Object name=\"Room\"> <CustomSceneSrc /> </Object> </Scene>", scene: true) : Text("b"));
        // Its map and his legs belong to the room behind the tour, which he does not see.
        Assert.Equal((false, scene), (menu.mapBtn.Interactable, menu.switchPersonTypeBtn.Interactable));
        // Called directly because the button cannot be used over a text. This way he steps into
        // the room in both cases.
        CtrllerManager.instance!.Switch1stOr3rdPerson();
        Seconds(0.5);
        Assert.True(CtrllerManager.instance.myCtrller!.IsFirstPerson && menu.switchPersonTypeBtn.Interactable);
        GoBack();
        Until(() => Head.LockTranslating && IsSeen);
        Seconds(1);
        // Going back must also undo the first-person mode, or the eye would not be in the middle
        // of the picture again.
        Assert.False(CtrllerManager.instance.myCtrller.IsFirstPerson);
        Assert.True(Vector3.Distance(place, eye.Position) < 0.01f && Vector3.Distance(look, eye.Forward) < 0.01f, $"{place} {eye.Position}, {look} {eye.Forward}");
        Assert.Empty(Errors);
    }

    /// <summary>A camera, a mission or a scene that leads the view along holds it where they are.</summary>
    [Theory]
    [InlineData("a[iani]", """<Object name="A"> <InterAniSrcBody initialCam="Eye" /> <MeshRenderer mesh="box 1" /> <Object name="Eye" at="0 0 -4"> <Camera enabled="false" /> <CameraLocker /> </Object> </Object>""")]
    [InlineData("a[cuss]", """<Scene> <Object name="A"> <CustomSceneSrc /> <CommonMissionSrc /> <Object name="S"> <CommonActiveLogicStatusStep gameObjectsDrivingStep=".." /> </Object> </Object> </Scene>""")]
    [InlineData("a[cuss]", """<Scene> <Object name="A"> <CustomSceneSrc initialCam="Eye" lockInitialCam="true" initialCamAlignAlways="true" /> <Object name="Eye" at="3 1 0"> <Camera enabled="false" /> </Object> </Object> </Scene>""")]
    public void WhoeverOpensATourWhereHisViewIsHeldCanLookRoundInIt(string folder, string content)
    {
        // The folder's ending decides the kind: a name with "cuss" is authored as a scene, the
        // other as a lesson.
        Show(Authored(folder, content, scene: folder.Contains("cuss")));
        Seconds(1);
        // This has to fail first. If the view could already be turned here, turning it in the tour
        // would prove nothing.
        Assert.False(Turns());
        Enter(Tour("t", One("t"), "a.png", "b.png"));
        Seconds(0.5);
        Assert.True(Turns() && Vector3.Distance(Player.panoScreen.Position, Head.myMainCam!.Owner.Position) < 0.3f);
        Assert.Empty(Errors);
    }

    /// <summary>
    /// Drags the pointer 140 to the right, from 960 to 1100, and tells whether the look changed by
    /// more than 0.01. The view stays turned afterwards, so a caller must take the place it wants
    /// to compare before or after this call deliberately.
    /// </summary>
    private static bool Turns()
    {
        var before = Head.Carrier.Forward;
        ScriptedInput.Move(960, 300);
        Frames(2);
        ScriptedInput.Press();
        Frames(2);
        ScriptedInput.Move(1100, 300);
        Frames();
        ScriptedInput.Release();
        Frames(2);
        return Vector3.Distance(before, Head.Carrier.Forward) > 0.01f;
    }

    /// <summary>It was turned to where he had looked in the tour: a lesson with a camera of its own was seen from behind.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void TheWayToTheFirstViewIsThatOfWhatWasOpenedOutOfTheTour(bool scene)
    {
        const string eye = """<Object name="Eye" tag="MainCamera" at="4 1 0" turn="0 -90 0"> <Camera enabled="false" /> </Object>""";
        Enter(Tour("t", One("t"), "a.png", "b.png"));
        // The same eye is used in a scene and in a lesson, which names it as its initial camera,
        // so both must arrive at the same kind of first view.
        Show(scene ? Authored("a[cuss]", $"""<Scene> <Object name="A"> <CustomSceneSrc /> {eye} </Object> </Scene>""", scene: true)
            : Authored("a[iani]", $"""<Object name="A"> <InterAniSrcBody initialCam="Eye" /> <MeshRenderer mesh="box 1" /> {eye} </Object>"""));
        Seconds(1);
        var (place, look) = (Head.Carrier.Position, Head.Carrier.Forward);
        // Turning away gives the button something to undo; without it the last comparison would
        // hold even if the button did nothing.
        Assert.True(Turns());
        SysMenuManager.Instance!.viewListBtn!.Submit();
        Seconds(0.5);
        SysMenuManager.Instance.sceneInitialViewBtn!.Submit();
        Seconds(1);
        Assert.True(Vector3.Distance(place, Head.Carrier.Position) < 0.02f && Vector3.Distance(look, Head.Carrier.Forward) < 0.02f, $"{place} {Head.Carrier.Position}, {look} {Head.Carrier.Forward}");
        Assert.Empty(Errors);
    }

    [Fact]
    public void WhoStepsIntoTheSceneWhileATourIsOnItsWayIsBroughtThere()
    {
        // Opened without waiting for the picture, so that the switch to first person falls while
        // the tour is still loading.
        Hub.OpenSrcCell(Tour("a", One("a"), "a.png", "b.png"));
        CtrllerManager.instance!.Switch1stOr3rdPerson();
        Assert.True(CtrllerManager.instance.myCtrller!.IsFirstPerson);
        Until(() => IsSeen);
        Seconds(0.5);
        // The eye must be within 1 of the screen's centre, and the first-person mode he chose on
        // the way must be gone again.
        Assert.InRange(Vector3.Distance(Player.panoScreen.Position, Head.myMainCam!.Owner.Position), 0, 1);
        Assert.False(CtrllerManager.instance.myCtrller.IsFirstPerson);
        Assert.Empty(Errors);
    }

    /// <summary>A program that writes tours may leave gaps where its author took something out.</summary>
    [Fact]
    public void ATourWithGapsOpensAndLetsTheLearnerOut()
    {
        // Nulls stand in the map points, nodes, actors, events and links. The one among the nodes
        // is pasted in at the front, so the tour opens only if the search for the first node
        // passes over it.
        Enter(Tour("a", One("a", "'panoMap': { 'panoMapPoints': [ null ] },", ", 'extActors': [ null, { 'targetEvents': [ null ] } ], 'extPanoNodes': [ null ]").Replace("'panoNodes': [", "'panoNodes': [ null,"), "a.png", "b.png"));
        GoBack();
        Assert.Equal((0, false), (Open.Length, Player.panoScreen.Active));
        Assert.Empty(Errors);
    }

    /// <summary>The exercise of a tour has preset cameras like any other.</summary>
    [Fact]
    public void WhatATourLeavesOutIsSeenAgainWhenItIsClosed()
    {
        var before = Head.myMainCam!.Mask;
        Enter(Tour("a", One("a"), "a.png", "b.png"));
        // The camera sees only the UI layer, so taking it over must change the main camera's mask.
        Head.AlignHeadToPreCam(new SceneObject("Eye").Add<Camera>(static eye => eye.Mask = Layers.Mask(Layers.UI)), null, null, fade: false, lockHead: false);
        Seconds(1);
        // Makes sure that the mask really changed, as otherwise the check after closing would pass
        // with nothing restored.
        Assert.NotEqual(before, Head.myMainCam.Mask);
        GoBack();
        Assert.Equal(before, Head.myMainCam.Mask);
    }

    [Fact]
    public void OneTourTakesTheOthersPlaceAndGivesItBack()
    {
        var stand = Head.Owner.Parent!;
        var before = (stand.Position, stand.Rotation);
        Enter(Tour("a", One("a"), "a.png", "b.png"));
        // Node b's picture is loaded though nobody went there. Waiting for it means the first tour
        // has both pictures in memory when the second one replaces it.
        Until(() => Player.curPanoSrc!.panoGroups[0].panoNodes[1].imagePanoNodeTexture2D is not null);
        var first = Player.curPanoSrc!.panoGroups[0].panoNodes[0].imagePanoNodeTexture2D!;
        Enter(Tour("b", One("b"), "a.png", "b.png"));
        // The replaced tour's texture is disposed of, so returning to it means loading the picture
        // again, hence the wait after going back.
        Assert.True(Player.curPanoSrc.name == "b" && first.IsDisposed);
        GoBack();
        Until(() => IsSeen);
        Assert.Equal(("a", 1), (Player.curPanoSrc.name, Open.Length));
        GoBack();
        Assert.Equal(before, (stand.Position, stand.Rotation));
        Assert.Empty(Errors);
    }

    /// <summary>He stood in it where he had opened the first tour, and then saw nothing of his room until he signed out.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void WhoeverOpensATourOutOfWhatAnotherHasLedToComesBackToBoth(bool scene)
    {
        const string eye = """<Object name="Eye" tag="MainCamera" at="4 1 0" turn="0 -90 0"> <Camera enabled="false" /> </Object>""";
        // Holds the places to return to with the latest on top. Home goes in first, then the tour,
        // then what was opened from it; the second tour is not added, as nobody returns to it.
        var places = new Stack<(Vector3, Vector3)>([(Head.Carrier.Position, Head.Carrier.Forward)]);
        Enter(Tour("a", One("a"), "a.png", "b.png"));
        places.Push((Head.Carrier.Position, Head.Carrier.Forward));
        Show(scene ? Authored("a[cuss]", $"""<Scene> <Object name="A"> <CustomSceneSrc /> {eye} </Object> </Scene>""", scene: true)
            : Authored("a[iani]", $"""<Object name="A"> <InterAniSrcBody initialCam="Eye" /> <MeshRenderer mesh="box 1" /> {eye} </Object>"""));
        Seconds(1);
        // Turned before the place is taken, so the return must lead to where he was looking and
        // not just to the entry's first view.
        Assert.True(Turns());
        places.Push((Head.Carrier.Position, Head.Carrier.Forward));
        Enter(Tour("b", One("b"), "a.png", "b.png"));
        // The count after taking one off says where he arrives: 2 is the scene or lesson, 1 is
        // tour a, whose picture must be seen again, and 0 is home. Only in the tour may the head
        // be locked.
        while (places.TryPop(out var was))
        {
            GoBack();
            Until(() => !ResManager.Instance.IsChangingScene && (places.Count != 1 || IsSeen && Player.curPanoSrc!.name == "a"));
            Seconds(1.5);
            Assert.True(Vector3.Distance(was.Item1, Head.Carrier.Position) < 0.02f && Vector3.Distance(was.Item2, Head.Carrier.Forward) < 0.02f, $"{places.Count}: {was} {Head.Carrier.Position} {Head.Carrier.Forward}");
            Assert.Equal(places.Count == 1, Head.LockTranslating);
        }
        Assert.Empty(Errors);
    }

    /// <summary>Whoever leaves with two tests open may want to finish the one behind first.</summary>
    [Theory]
    [InlineData("a", "lesson")]
    [InlineData("lesson", "a")]
    [InlineData("a", "b", "lesson")]
    public void WhoeverGoesOnWithWhatLiesBehindComesBackToAllThatIsOpen(params string[] opened)
    {
        const string eye = """<Object name="Eye" tag="MainCamera" at="4 1 0" turn="0 -90 0"> <Camera enabled="false" /> </Object>""";
        var home = Stand();
        var entries = Array.ConvertAll(opened, static name => name != "lesson" ? Tour(name, One(name), "a.png", "b.png")
            : Authored("a[iani]", $"""<Object name="A"> <InterAniSrcBody initialCam="Eye" /> <MeshRenderer mesh="box 1" /> {eye} </Object>"""));
        // Keyed by entry and not by order, because bringing one forward changes the order in which
        // they are left.
        var places = new Dictionary<QVSrcCell, (Vector3, Vector3)>();
        foreach (var entry in entries)
        {
            Show(entry);
            Arrive();
            places[entry] = Stand();
        }
        // The first entry is still open behind the others, so this goes on with it instead of
        // opening a second one.
        Hub.OpenSrcCell(entries[0]);
        // Each round checks the entry now in front against its recorded place before leaving it,
        // until none is open. Only then is home compared.
        for (; Open.Length > 0; GoBack())
        {
            Arrive();
            Assert.Equal(places[Hub.CurActiveSrcCell!], Stand());
        }
        Seconds(1.5);
        Assert.Equal(home, Stand());
        Assert.Empty(Errors);

        static void Arrive()
        {
            // The lesson has no picture to wait for, so it passes at once and relies on the pause
            // after it. A tour must be both seen and the current one, since the previous tour's
            // picture could still be showing.
            Until(static () => Open[^1] == "a[iani]" || IsSeen && Player.curPanoSrc!.name == Open[^1]);
            Seconds(1.5);
        }

        static (Vector3, Vector3) Stand() => (Rounded(Head.Carrier.Position), Rounded(Head.Carrier.Forward));
        // Rounding to one decimal lets places be compared for equality although the view comes to
        // rest slightly differently, such as 3.98 and 4.02, which both become 4.
        static Vector3 Rounded(Vector3 exact) => new(MathF.Round(exact.X, 1), MathF.Round(exact.Y, 1), MathF.Round(exact.Z, 1));
    }

    [Fact]
    public void AModelInATourIsStillBeforeTheLearnerWhenAnotherTourHasClosed()
    {
        Enter(Tour("a", One("a"), "a.png", "b.png"));
        var model = Authored("a[cuso]", """<Object name="Cube"> <CustomObjSrc /> <MeshRenderer mesh="box 1" material="steel" /> </Object>""");
        Show(model);
        var seen = Seen();
        Enter(Tour("b", One("b"), "a.png", "b.png"));
        GoBack();
        // The model is in front again, but the tour behind it must be the first one once more
        // before its place on the screen is measured.
        Until(() => Player.curPanoSrc is { name: "a" });
        Seconds(1.5);
        Assert.True(Seen().Z > 0 && System.Numerics.Vector3.Distance(seen, Seen()) < 100 && model.MyMainBody!.ActiveInHierarchy, $"{seen} {Seen()}");
        GoBack();
        // Its picture is read again.
        Until(() => Head.LockTranslating && IsSeen);
        GoBack();
        Assert.Empty(Errors);

        System.Numerics.Vector3 Seen() => Head.myMainCam!.WorldToScreen(model.MyMainBody!.Position);
    }

    [Fact]
    public void WhoLeavesWhileATourLoadsIsNotBroughtThere()
    {
        var stand = Head.Owner.Parent!.Position;
        var tour = Tour("a", One("a"), "a.png", "b.png");
        // Leaves after 2, 5, 8 and 11 frames, so that going back meets the load at different
        // stages. The same entry is opened each time, so one broken-off load must not spoil the
        // next.
        for (var frames = 2; frames < 14; frames += 3)
        {
            Hub.OpenSrcCell(tour);
            Frames(frames);
            // Set by hand, so that leaving does not depend on how far the load has come.
            Hub.backBtn.Interactable = true;
            GoBack();
            Assert.Equal((stand, null, false, 0), (Head.Owner.Parent.Position, Player.curPanoSrc, Player.panoScreen.Active, Open.Length));
        }
    }

    [Fact]
    public void APictureThatCannotBeHadIsToldAndTheMarksStillLeadOn()
    {
        // Only b.png is written, so the picture of node a is missing while its mark to node b
        // remains.
        Show(Tour("a", One("a", node: ", 'extPanoNodes': [ { 'targetNodeID': 'b' } ]"), "b.png"));
        Until(() => Tip.StartsWith("渲染全景图出错。"));
        Until(() => IsSeen);
        Press(0);
        Until(() => IsSeen && Player.curPanoNode!.id == "b");

        Show(Tour("empty", "{ }"));
        Show(Tour("broken", "[1"));
        // Just these two count as errors, the first for a file without nodes and the second for
        // text that is not valid JSON. The missing picture above was only shown as a tip.
        Assert.Equal(["全景节点数据为空", "全景源数据解析失败"], Errors);
        Assert.True(Hub.CurActiveSrcCell!.LoadedFail);
    }

    [Fact]
    public void APictureAloneIsAPanoramaToo()
    {
        Disk.Write(Path.Combine(Place, "alone.png"), new Picture(64, 32).EncodePng());
        Enter(Tour("a", One("a"), "a.png", "b.png"));
        // Loads a bare image while a tour is open. The node made for it takes the file's name
        // without its ending, and the node list stays closed.
        Player.LoadPanoSource(Path.Combine(Place, "alone.png"));
        Until(() => IsSeen && Player.curPanoNode!.name == "alone");
        Assert.True(Head.LockTranslating && Player.panoImageRenderer.Owner.Active && !Player.panoSourceMainViewer!.panoNodesViewer.IsOpen);
        Assert.Empty(Errors);
    }

    /// <summary>Nobody knows by which points it is to be judged.</summary>
    [Fact]
    public void ATourWhoseExerciseLacksItsSideFileOpensWithoutIt()
    {
        var folder = Path.Combine(Folders.Persistent, "server");
        Quizzes.QuizListTests.Write(Path.Combine(folder, "quiz.cms"), ("bundle.xml", "<Bundle> <Asset path=\"a.xml\" /> </Bundle>"), ("a.xml", "<Object name=\"Quiz\"> <CommonMissionSrc /> </Object>"));
        using var server = new global::LocalServer.FileServer(folder);
        // Only addresses ending in .xml are refused with 503, so the package itself still arrives
        // and just the side file next to it fails.
        server.Between = async (context, usual) =>
        {
            if (context.Request.Path.Value!.EndsWith(".xml", StringComparison.Ordinal)) context.Response.StatusCode = 503;
            else await usual(context);
        };
        var tour = Tour("a", One("a", $"'commonMissionSrcUrl': '{server.Root}quiz.cms',", ""), "a.png", "b.png");
        Enter(tour);
        // Waits for the entry as well as the picture, because the exercise may still be on its way
        // when the picture is first seen.
        Until(() => tour.Loaded);
        Assert.Equal(("加载全景触发器模型失败。服务器出错", true), (Tip, World.First<CommonMissionSrc>() == null));
    }

    [Fact]
    public void MarksOpenTheStepsOfTheMission()
    {
        // The exercise lies in the tour's own media folder, which is why the tour can name it by
        // the short relative path.
        Disk.Write(Path.Combine(Place, "a_PanoSrc", "quiz[cms]", "bundle.xml"), "<Bundle> <Asset path=\"a.xml\" /> </Bundle>");
        // The side file's mission name must win over the one in the model, which is checked below.
        Disk.Write(Path.Combine(Place, "a_PanoSrc", "quiz[cms]", "side", "quiz.xml"), """
            <commonTriggerSrc> <commonMissionSrc nameOfMission="安全" /> <srcInfoForExtDataServer id="smartedu" /> </commonTriggerSrc>
            """);
        Disk.Write(Path.Combine(Place, "a_PanoSrc", "quiz[cms]", "a.xml"), """
            <Object name="Quiz"> <CommonMissionSrc nameOfMission="旧" />
              <Object name="Steps"> <CommonStepGroup /> <Object name="One"> <CommonStep stepTrigger="../../Thing" /> </Object> <Object name="Two"> <CommonStep stepTrigger="../../Other" /> </Object> </Object>
              <Object name="Thing" at="0 -1 5"> <CommonClickableStepTrigger /> <BoxCollider /> </Object> <Object name="Other" at="5 0 0"> <CommonClickableStepTrigger /> <BoxCollider /> </Object>
            </Object>
            """);
        // The first mark names step Two with a further part after a bar, which must not keep the
        // step from being found, and also a step that does not exist, which must pass without an
        // error. The second mark names step One.
        Show(Tour("a", One("a", "'commonMissionSrcUrl': 'quiz[cms]',", ", 'extActors': [ { 'targetEvents': [ { 'eventType': 2, 'eventPara': 'Steps/Two|x' }, { 'eventType': 2, 'eventPara': 'Steps/Gone' } ] }, { 'targetEvents': [ { 'eventType': 2, 'eventPara': 'Steps/One' } ] } ]"), "a.png", "b.png"));
        Until(() => IsSeen);
        var mission = World.First<CommonMissionSrc>()!;
        var (thing, other) = (mission.Owner.Find("Thing")!, mission.Owner.Find("Other")!);
        // Both triggers stay hidden until a mark opens their step.
        Assert.Equal(("安全", false, false), (mission.nameOfMission, thing.Active, other.Active));
        Assert.True(Player.HaveExtDataServerInfo("smartedu") && !Player.HaveExtDataServerInfo("ilabx"));
        Assert.Equal(Player.panoScreen.Position, mission.Owner.Position);
        // Who cannot turn his view finds nothing here.
        Assert.False(mission.IsLockView || mission.myCommonStepViewer!.lockViewToggle.Owner.ActiveInHierarchy);
        mission.StartMission();
        Press(0);
        Assert.Equal((false, true), (thing.Active, other.Active));

        // What stands at its mark belongs to this picture; a mark may also send the learner to another place to do something there.
        Press(1);
        Assert.True(thing.Active);
        // No tour is passed here, so the node is found by its id alone.
        Player.InitializePanoNode(PanoUtility.GetNode(null, "b"));
        // Changing the picture hides the thing that the second mark opened, while the other one
        // stays.
        Assert.Equal((false, true), (thing.Active, other.Active));

        GoBack();
        // The variable still holds its object, so this passes only because a destroyed mission
        // compares equal to null. A plain reference check would fail here.
        Assert.False(mission != null || Player.HaveExtDataServerInfo("smartedu"));
        Assert.Empty(Errors);
    }
}
