/*
 * Checks how one scene takes the place of another: the portal or page shown meanwhile, cameras and
 * listeners, failures, waiting requests and the way back to earlier scenes. Tests serve small
 * scene bundles and open them through Scenes. Open sends the end of a change, good or bad, to
 * Told, so waiting for an end means waiting for Told to grow. Several tests depend on the exact
 * number and order of these entries.
 */
using System.Numerics;
using Engine.Audio;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Tests.Core;

namespace Player.Tests.Worlds;

public class ContentSceneTests : ContentTest
{
    /// <summary>
    /// Each camera is a different case: Monitor is switched off, Second eye has a higher order than
    /// the tagged Eye, and Inset fills only a corner of the screen.
    /// </summary>
    private const string Hall = """
        <Scene>
          <Object name="Hall" />
          <Object name="Monitor" at="0 9 0"> <Camera enabled="false" /> </Object>
          <Object name="Second eye"> <Camera order="5" /> <AudioListener /> </Object>
          <Object name="Inset"> <Camera order="6" viewport="0 0 0.2 0.2" /> </Object>
          <Object name="Eye" tag="MainCamera" at="3 2 1" turn="0 90 0"> <Camera fieldOfView="40" /> <AudioListener /> <Object name="Target" at="0 0 2" /> </Object>
        </Scene>
        """;

    private string ServeHall(string name = "Hall") => Serve(name, "<Scene path=\"Hall.xml\" />", ("Hall.xml", Hall));

    /// <summary>
    /// The text records whether the new scene was already in the world at the moment of the call.
    /// </summary>
    private void Open(CussUnit unit, bool align = true) =>
        Scenes.LoadSceneUnit(unit, align, () => Told.Add($"loaded, {(World.Find("Hall") != null ? "hall" : "no hall")}"), Progress.Add, Told.Add);

    private void OpenWhole(CussUnit unit)
    {
        // Counted before opening, so an end that comes at once is noticed and earlier entries do
        // not matter.
        var ends = Told.Count;
        Open(unit);
        Until(() => Told.Count > ends);
    }

    [Fact]
    public void WithoutAPictureAPageSaysWhatIsComingUntilItHasCome()
    {
        Open(new CussUnit { url = ServeHall() });
        var page = Scenes.TransitionScenePortalTran!;
        Assert.Equal("Hall", page.GetBelow<Engine.Interface.Label>()!.Text);
        Until(() => Told.Count > 0);
        Assert.False(page == null);
        Seconds(1);
        // The variable still holds the object, so this relies on a destroyed object being equal to
        // null under ==; a check of the bare reference would not do.
        Assert.True(page == null);
    }

    [Fact]
    public void ASceneTakesThePlaceOfThePresentOneBehindAPortal()
    {
        var old = new SceneObject("Old scene");
        var views = ViewManager.Instance!;
        views.mainSceneViewList.Clear();
        Scenes.actionLoadedNewSene = () => Told.Add("hook");
        var unit = new CussUnit { url = ServeHall(), thumbnail = new Texture(new Picture(4, 4)) };
        Open(unit);
        var portal = Eye.Find("PortalTran")!;
        Assert.Equal(Vector3.UnitZ, portal.LocalPosition);
        // 0.8 times the tangent of 30 degrees, about 0.462.
        Assert.Equal(0.8f * MathF.Tan(MathF.PI / 6), portal.LocalScale.X, 1e-4f);
        var picture = portal.Find("PortalThumbnail")!.Get<Renderer>()!.Material;
        // The picture is already in place but still fully transparent.
        Assert.Equal((unit.thumbnail, 0), (picture.GetTexture("_EmissionMap"), picture.Color.A));

        // A new screen size in the middle of the change must not disturb it.
        Engine.Base.Screen.Resize(1920, 1080);
        Until(() => Told.Count > 0);
        Assert.Equal(["loaded, hall", "hook"], Told);
        Assert.True(old == null);
        Assert.Equal((1, unit), (Progress[^1], Scenes.curSceneUnit));
        var eye = World.Find("Eye")!;
        // The view of the rig takes over, so the cameras that would compete with it are switched
        // off and their listeners removed. Inset stays on, as it covers only its corner.
        Assert.False(eye.Get<Camera>()!.Enabled);
        Assert.Null(eye.Get<AudioListener>());
        Assert.Equal((false, null, true), (World.Find("Second eye")!.Get<Camera>()!.Enabled, World.Find("Second eye")!.Get<AudioListener>(), World.Find("Inset")!.Get<Camera>()!.Enabled));
        Seconds(1);
        Assert.True(portal == null);
        Assert.True(Vector3.Distance(new(3, 2, 1), Eye.Position) < 0.001f, $"the view stands at {Eye.Position}");
        // The view takes the field of view of the scene's main camera. The list was cleared
        // before, so its one entry comes from this scene.
        Assert.Equal((40, 40), (View.myMainCam!.FieldOfView, Assert.Single(views.mainSceneViewList).fieldOfView));
        Assert.Empty(Errors);
    }

    /// <summary>
    /// A bundle without a scene, a scene whose file is missing, and no bundle at all. Each is
    /// reported once, and the old scene and current unit stay.
    /// </summary>
    [Theory]
    [InlineData("<Asset path=\"Hall.xml\" />", "资源不存在")]
    [InlineData("<Scene path=\"Gone.xml\" />", "资源不存在")]
    [InlineData(null, "获取不到资源文件")]
    public void WithoutASceneTheLearnerStaysAndThePortalGoes(string? list, string problem)
    {
        var old = new SceneObject("Old scene");
        var address = list is null ? Server.Root + "nothing[cuss]" : Serve("Hall", list, ("Hall.xml", Hall));
        var before = Scenes.curSceneUnit = new CussUnit();
        OpenWhole(new CussUnit { url = address });
        Seconds(1);
        Assert.Equal(problem, Assert.Single(Told));
        Assert.False(old == null);
        Assert.Null(Eye.Find("PortalTran"));
        Assert.Same(before, Scenes.curSceneUnit);
    }

    [Fact]
    public void ASceneWithoutAnAddressIsAFailureToo()
    {
        var before = Scenes.curSceneUnit = new CussUnit();
        Open(new CussUnit());
        // There is nothing to load, so the failure is told within the call and no waiting is
        // needed.
        Assert.Equal("资源不存在", Assert.Single(Told));
        Assert.Same(before, Scenes.curSceneUnit);
    }

    [Fact]
    public void WhatIsAskedForDuringAChangeWaitsForItsEndAndTheLastWishCounts()
    {
        var (first, last) = (new CussUnit { url = ServeHall() }, new CussUnit { url = ServeHall("Last") });
        Open(first);
        Open(new CussUnit { url = ServeHall("Other") });
        Open(first);
        // Only one request can wait. Asking again for the scene being opened drops the one for
        // Other, and the repeated request is itself told to wait.
        Assert.Equal(["已改为打开另一个场景", "正在切换场景，请稍候"], Told);
        // Leaves one entry, so the counts below stand for the ends of first and last, and after
        // that entry only loaded scenes follow.
        Told.RemoveAt(1);
        Open(last, align: false);
        // The waiting request asks for no alignment, which must not touch the change that is still
        // running.
        Assert.Equal((first, true), (Scenes.curSceneUnit, Scenes.alignMainCamera));
        Until(() => Told.Count > 1);
        Assert.Same(first, Scenes.curSceneUnit);
        Until(() => Told.Count > 2);
        Assert.Same(last, Scenes.curSceneUnit);
        // Whoever hears of the end may go on at once.
        Scenes.actionLoadedNewSene = () => { Scenes.actionLoadedNewSene = null; Open(first); };
        // The hook clears itself before it opens first, or each end would start another change.
        // Told holds 3 entries here; last brings the fourth and the hook's request the fifth.
        OpenWhole(last);
        Until(() => Told.Count > 4);
        Assert.All(Told.Skip(1), end => Assert.Equal("loaded, hall", end));
    }

    [Fact]
    public void WithoutACameraTheMiddleIsLookedAtAndWithoutARigTheScenesOwnCameraStays()
    {
        var preset = new SceneObject("Preset", Loader.Owner).Add<Camera>();
        OpenWhole(new CussUnit { url = Serve("Bare", "<Scene path=\"Bare.xml\" />", ("Bare.xml", "<Scene> <Object name=\"Bare\" /> </Scene>")) });
        Seconds(1);
        Assert.Equal(new Vector3(0, 1.7f, 0), Pivot.Position);
        Assert.Null(Scenes.myMainCamera);
        Assert.False(preset.Enabled);

        // Without the rig there is no view to take over, so the scene's own camera must stay on,
        // unlike in the tests with a rig.
        Rig.Owner.Root.Destroy();
        Frames();
        OpenWhole(new CussUnit { url = ServeHall() });
        Frames();
        Assert.True(World.Find("Eye")!.Get<Camera>()!.Enabled);
    }

    [Fact]
    public void ScenesAreFoundByNameAndLeadBack()
    {
        var main = new CussUnit { url = ServeHall("Main") };
        var museum = new CussUnit { url = ServeHall("Museum") };
        SystemSetting.Instance.cussSceneUnits.AddRange([main, museum]);
        // Waits for the success callback only, so it suits requests that are expected to succeed.
        CussUnit? After(Action<Action> open)
        {
            var done = false;
            open(() => done = true);
            Until(() => done);
            return Scenes.curSceneUnit;
        }

        Scenes.LoadCussSrc("nowhere", true, () => Told.Add("done"), null, Told.Add);
        Assert.Equal("没有名为“nowhere”的场景", Assert.Single(Told));
        Told.Clear();
        // The name is found although its case differs from the one in the address.
        Assert.Same(museum, After(done => Scenes.LoadCussSrc("museum", true, done)));
        // An address that is not among the known scenes works as well. Its unit is kept in
        // listOfCussUnits, and museum becomes the scene to go back to.
        var workshop = After(done => Scenes.LoadCussSrc(ServeHall("Workshop"), true, done));
        Assert.Equal((Assert.Single(Scenes.listOfCussUnits), museum), (workshop, Scenes.preSceneUnit));
        Assert.Same(museum, After(done => Scenes.BackPreSceneUnit(true, done)));
        After(done => Scenes.BackMainSceneUnit(true, done));
        Assert.Same(main, Scenes.mainSceneUnit);
        Assert.Empty(Told);
    }
}
