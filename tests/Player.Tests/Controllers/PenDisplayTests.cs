using System.Numerics;
using Engine.Base;
using Engine.Content;
using Engine.Devices;
using Engine.Input;
using Engine.Interface;
using Engine.Physics;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Hub;
using Player.Missions;

namespace Player.Tests.Controllers;

/// <summary>The stereoscopic display with its light pen, in a window of 1920 x 1080.</summary>
public sealed class PenDisplayTests : RigTest
{
    private readonly SimulatedDevice pen = new() { Position = new(0, 0, -0.1f) };

    public PenDisplayTests()
    {
        Tracked.Get(TrackedPart.Pen).Driver = pen;
        Use(InteractiveType.OcuviaCtrller);
        Screen.Resize(1920, 1080);
        Frames(2);
    }

    private OcuviaHead View => (OcuviaHead)Rig.head!;
    private SceneObject Glass => View.ViewWin()!.Owner;
    private static StereoDisplay Display => StereoDisplay.Current!;

    /// <summary>How high a thing at the glass looks, as a share of the glass.</summary>
    private static float HeightOnGlass(float height) => height / (StereoDisplay.Size.Y * Display.Scale);

    [Fact]
    public void BothEyesSeeWhatLiesOnTheGlassAtOnePlaceOfTheirPictures()
    {
        Assert.Equal((960f, 540f), (Display.EyeCameras[1].Viewport.Z * 1920, MathF.Round(Display.EyeCameras[1].Viewport.W * 1080)));
        foreach (var x in (float[])[-0.31f, 0, 0.2f])
        {
            var at = Glass.PointToWorld(new(x, 0.05f, 0));
            Vector3 left = Display.EyeCameras[0].WorldToScreen(at), right = Display.EyeCameras[1].WorldToScreen(at);
            Assert.Equal(960, right.X - left.X, 0.5f);
            Assert.Equal(x, StereoDisplay.OnGlass(new(left.X, left.Y)).X, 1e-3f);
        }
        // The eye moves off with the glass's own scale and with that of what it hangs from.
        var before = Vector3.Distance(Eye.Position, Glass.Position);
        Rig.head!.Owner.Parent!.LocalScale = new(2);
        Frames();
        Assert.Equal(before * 2, Vector3.Distance(Eye.Position, Glass.Position), 1e-3f);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(90)]
    public void APresetCameraFillsTheGlassAsItFilledItsAuthorsScreen(float turned)
    {
        View.SetViewWinYawPitch(Glass, 20, turned);
        View.SetViewWinScale(7, 0);
        Frames();
        var target = new SceneObject("Target") { Position = new(1, 1, 1) };
        var preset = new SceneObject("View") { Position = new(1, 1, -1) }.Add<Camera>(camera => (camera.Enabled, camera.FieldOfView) = (false, 60));
        var arrived = 0;
        View.AlignHeadToPreCam(preset, target, () => arrived++, false, false);
        View.AlignHeadToPreCam(preset, target, () => arrived++, false, false);
        Assert.Equal(1, arrived);
        Seconds(0.6);
        Assert.Equal(2, arrived);
        Assert.Equal(target.Position, Glass.Position, Near);
        Assert.Equal(1, HeightOnGlass(2 * 2 * MathF.Tan(MathF.PI / 6)), 0.01f);
    }

    [Fact]
    public void LargeThingsAndSmallOnesFillTheGlassAndStoredViewsComeBack()
    {
        foreach (var size in (float[])[0.02f, 5])
        {
            var thing = new SceneObject("Thing") { Position = new(0, 1, 2) };
            thing.Add<MeshRenderer>(shown => shown.Mesh = Engine.Content.Shapes.Shape.Box(new(size)));
            View.FocusGameObject(thing, null, false);
            Seconds(0.6);
            Assert.Equal(1, HeightOnGlass(size * MathF.Sqrt(3)), 0.01f);
        }
        View.SetViewWinYawPitch(Glass, 10, 40);
        Frames();
        var (eye, look, focus) = (Eye.Position, Eye.Euler, Rig.thirdPersonRoot!.Position);
        View.SetGodViewTarget(1, new(5, 5, 5));
        Seconds(0.6);
        Assert.Equal(1, HeightOnGlass(1.3f), 0.01f);
        View.AlignHeadToView(eye, look, focus, 28, null);
        Seconds(0.6);
        Assert.Equal(eye, Eye.Position, (a, b) => Vector3.Distance(a, b) < 0.02f);
        Assert.Equal(focus, Glass.Position, Near);
    }

    /// <summary>With the hub's row, which fades what is behind. Otherwise a tour's windows lay over the lesson that was opened out of it.</summary>
    [Fact]
    public void TheWindowsOfAResourceGoWithTheCanvasInWhichTheyLie()
    {
        var row = Board().Owner.Parent!;
        Frames(2);
        var host = Store.Create("ResourceHost", row)!;
        host.GetBelow<ResourceHost>()!.SetUp(new("Model"), null);
        Frames(2);
        Assert.True(host.Get<Canvas>()!.InWorld);
        row.Get<Canvas>()!.InWorld = false;
        Assert.False(host.Get<Canvas>()!.InWorld);
    }

    [Fact]
    public void APenBehindThingsIsToldOfOnceAndAgainAfterItWasSeen()
    {
        Store.Create("SceneWindows");
        // Much nearer to the eye nothing is drawn.
        Thing(Eye.PointToWorld(new(0, 0, Eye.PointToLocal(Rig.mainHand!.Owner.Position).Z * 0.8f)), 0.05f);
        var tips = TipsWinManager.Instance!;
        foreach (var at in (float[])[0, 0.3f, 0])
        {
            pen.Position = new(at, 0, -0.1f);
            tips.tipsString = "";
            Seconds(0.9);
            Assert.DoesNotContain("光笔", tips.tipsString);
            Seconds(0.3);
            Assert.Equal(at == 0, tips.tipsString.Contains("光笔在物体后面"));
            tips.tipsString = "";
            Seconds(3);
            Assert.DoesNotContain("光笔", tips.tipsString);
        }
    }

    [Fact]
    public void ThePenClicksAndTurnsAndIsReplacedByTheMouseWhenItIsLost()
    {
        var thing = Thing(Glass.Position, 0.1f);
        Frames(2);
        Assert.Contains("enter", thing.Told);
        Press(0, true);
        Press(0, false);
        Assert.Contains("click", thing.Told);

        // Lost in the middle of a drag: it ends, and the pen that comes back with its button down has not been pressed.
        OcuviaHead.ReadViewWinYawPitch(Glass, out var yaw, out _);
        Press(0, true);
        pen.Position += new Vector3(0.05f, 0, 0);
        Frames();
        OcuviaHead.ReadViewWinYawPitch(Glass, out var turned, out _);
        Assert.Equal(Angles.Wrap360(yaw + 5), turned, 0.1f);
        _ = thing.Told;
        pen.Active = false;
        ScriptedInput.Move(5, 540);
        Frames(2);
        pen.Position += new Vector3(0.2f, 0, 0);
        pen.Active = true;
        Frames(3);
        OcuviaHead.ReadViewWinYawPitch(Glass, out var now, out _);
        Assert.Equal(turned, now, 0.01f);
        Assert.False(Rig.mainHand!.IsFuncButtonHold());
        Press(0, false);
        Assert.DoesNotContain("click", thing.Told);

        // The mouse points from the eye whose picture it is on; its right button pans, or is the menu button when it stays.
        pen.Active = false;
        thing.Owner.Position = Glass.Position;
        ScriptedInput.Move(480, 540);
        Frames(2);
        Assert.Same(thing.Owner, Rig.mainHand.hitTran);
        _ = thing.Told;
        ScriptedInput.Press(1);
        Frames();
        ScriptedInput.Release(1);
        Frames();
        Assert.Contains("menu", thing.Told);
        var place = Glass.Position;
        ScriptedInput.Press(1);
        Frames();
        ScriptedInput.Move(540, 540);
        Frames();
        ScriptedInput.Release(1);
        Frames();
        Assert.DoesNotContain("menu", thing.Told);
        Assert.Equal(60 / 960f * StereoDisplay.Size.X * Display.Scale, Vector3.Distance(place, Glass.Position), 1e-3f);
    }

    private void Press(int button, bool down)
    {
        pen.Buttons[button] = down;
        Frames();
    }

    private sealed class Tour : Component, IPanorama
    {
        public SceneObject Screen { get; } = new("Sphere", new SceneObject("Pivot") { Position = new(0, 600, 0), LocalScale = new(2) }) { LocalPosition = new(1, 2, 3) };
        public SceneObject Marks { get; } = new("Marks") { Position = new(0, 600, 0) };
        public object? WayOut { get; set; } = new();
        public Action<Action>? WayHere => null;
        public int Turned { get; set; } = 1;
        public IEnumerable<SceneObject> Things { get; } = [new("Exercise") { Position = new(0, 600, 0) }];
        public bool ShowFirstView() => true;
    }

    [Fact]
    public void APanoramaStandsBehindTheGlassAndComesBackAsItWas()
    {
        var tour = new SceneObject("Tour").Add<Tour>();
        SceneObject Mark(float x) => new("Mark", tour.Marks) { LocalPosition = new(x, 0, 16), LocalScale = new(3) };
        var (first, window) = (Mark(4), (Glass.LocalPosition, Glass.LocalRotation));
        var cloud = first.Add<ParticleSystem>(made => made.Scaling = ScalingMode.Local);
        // What an exercise is done with stood behind the picture: nobody could see or click it.
        var (exercise, tool) = (tour.Things.Single(), new SceneObject("Tool", tour.Things.Single()) { LocalPosition = new(3, -1, 5), Active = false });
        tool.Add<MeshRenderer>(shown => shown.Mesh = Engine.Content.Shapes.Shape.Box(new(0.4f)));
        var seen = tool.LocalPosition;
        View.SetViewWinYawPitch(Glass, 10, 70);
        var before = (Glass.LocalPosition, Glass.LocalRotation, Glass.LocalScale);
        View.rootObj!.SetPose(new(0, 600, 0), Quaternion.Identity);
        View.LockTranslating = true;
        Frames(2);
        var distance = Vector3.Distance(Eye.Position, Glass.Position);
        Assert.Equal(View.rootObj.Position, Eye.Position, Near);
        Assert.Equal(Vector3.UnitZ, Eye.Forward, Near);
        Assert.Equal(distance * 1.4f, tour.Screen.WorldScale.X * 20, 1e-3f);
        Assert.Equal(distance * 1.4f * 0.8f, Vector3.Distance(Eye.Position, first.Position), 1e-3f);
        Assert.Equal(new(4, 600, 16), OcuviaPanoFit.PlaceOf(first), Near);
        Assert.Equal(ScalingMode.Hierarchy, cloud.Scaling);
        var now = tool.Position - Eye.Position;
        Assert.InRange(now.Length(), distance, distance * 1.4f);
        Assert.Equal(seen * (now.Length() / seen.Length()), now, Near);
        Assert.Equal(now.Length() / seen.Length(), tool.WorldScale.X, 1e-3f);
        Assert.True(OcuviaPanoFit.TryInnerSphereHit(new(Eye.Position, Vector3.UnitX), out var wall));
        Assert.Equal(distance * 1.4f, wall, 1e-3f);

        // Another node: its marks are taken in, the old ones are gone, and the learner looks where it wants him to.
        var second = Mark(-4);
        first.Destroy();
        View.rootObj.Euler = new(0, 30, 0);
        Frames(2);
        Assert.Equal(distance * 1.4f * 0.8f, Vector3.Distance(Eye.Position, second.Position), 1e-3f);
        Assert.Equal(30, Angles.ToEuler(Eye.Rotation).Y, 0.01f);

        // He looks round, opens a film and closes it: all the while he sees the same side.
        View.SetViewWinYawPitch(Glass, 0, 100);
        Frames(2);
        foreach (var locked in (bool[])[false, true])
        {
            View.LockTranslating = locked;
            Frames(2);
            Assert.Equal(100, Angles.ToEuler(Eye.Rotation).Y, 0.01f);
        }
        // The way back to the first view, or a node that is looked at from the same side.
        tour.Turned++;
        Frames(2);
        Assert.Equal(30, Angles.ToEuler(Eye.Rotation).Y, 0.01f);

        tour.WayOut = null;
        View.LockTranslating = false;
        Frames();
        Assert.Equal((new Vector3(1, 2, 3), Vector3.One), (tour.Screen.LocalPosition, tour.Screen.LocalScale));
        Assert.Equal((new Vector3(-4, 0, 16), new Vector3(3)), (second.LocalPosition, second.LocalScale));
        Assert.Equal((new Vector3(0, 600, 0), Vector3.One), (exercise.Position, exercise.LocalScale));
        Assert.Equal(before, (Glass.LocalPosition, Glass.LocalRotation, Glass.LocalScale));
        Assert.False(OcuviaPanoFit.Active);
    }

    [Fact]
    public void WindowsLieOnTheGlassAlsoThoseThatComeLater()
    {
        var clicks = 0;
        var button = Board();
        button.onClick.Add(() => clicks++);
        Frames(3);
        var canvas = button.Owner.GetAbove<Canvas>()!;
        Assert.True(canvas.InWorld);
        var (low, _, high, _) = canvas.Owner.Get<Rect>()!.WorldCorners;
        Assert.Equal(Glass.PointToWorld(new(-0.31f, -0.1745f, 0)), low, Near);
        Assert.Equal(Glass.PointToWorld(new(0.31f, 0.1745f, 0)), high, Near);
        Press(0, true);
        Press(0, false);
        Assert.Equal(1, clicks);
        // Lost while it presses, it has chosen nothing, though the mouse lies there as well.
        ScriptedInput.Move(480, 540);
        Press(0, true);
        pen.Active = false;
        Frames(2);
        (pen.Buttons[0], pen.Active) = (false, true);
        Frames(2);
        Assert.Equal(1, clicks);
        // Whatever stands out of the glass there does not hide it, nor does it take the click.
        var thing = Thing(Glass.PointToWorld(new(0, 0, -0.05f)), 0.05f);
        Frames(2);
        Press(0, true);
        Press(0, false);
        Assert.Equal((2, ""), (clicks, thing.Told));
        // The mark lies flat on it, however the pen is held.
        pen.Rotation = Angles.FromEuler(new(10, 20, 0));
        Frames(2);
        Assert.Equal(Glass.Forward, Rig.mainHand!.handRay!.hitPointGObj!.Forward, Near);
        pen.Rotation = Quaternion.Identity;
        Frames(2);
        // A press on a window drags nothing.
        var look = Glass.Rotation;
        Press(0, true);
        pen.Position += new Vector3(0.05f, 0, 0);
        Frames();
        Assert.Equal(look, Glass.Rotation);
    }

    [Fact]
    public void AnOpenQuestionLiesBeforeAllWindowsAndLooksAsLarge()
    {
        Engine.Content.Store.Create("SceneWindows");
        Frames(2);
        var message = Player.Core.MsgWinManager.Instance!;
        var canvas = message.Owner.GetAbove<Canvas>()!;
        while (canvas.Owner.Parent != null && canvas.Owner.Parent.GetAbove<Canvas>() is { } around) canvas = around;
        var (order, place, scale) = (canvas.Order, canvas.Owner.Position, canvas.Owner.WorldScale.X);
        message.Owner.Get<Window>()!.Open();
        Frames();
        Assert.Equal(10000, canvas.Order);
        var (near, far) = (Vector3.Distance(Eye.Position, canvas.Owner.Position), Vector3.Distance(Eye.Position, place));
        Assert.True(near < far);
        Assert.Equal(scale / far, canvas.Owner.WorldScale.X / near, 1e-6f);
        message.Owner.Get<Window>()!.Close(atOnce: true);
        Frames(2);
        Assert.Equal((order, place), (canvas.Order, canvas.Owner.Position));
    }

    [Fact]
    public void OnFootTheEyesStandOnTheBody()
    {
        var floor = new SceneObject("Floor") { Position = new(0, -0.5f, 0) };
        floor.Add<BoxCollider>(box => box.Size = new(40, 1, 40));
        floor.Add<WalkArea>();
        // Whoever looks at a shelf from above does not stand on it afterwards.
        var shelf = new SceneObject("Shelf") { Position = Eye.Position with { Y = 0.8f } };
        shelf.Add<BoxCollider>(box => box.Size = new(2, 0.1f, 2));
        var above = Display.Scale;
        Rig.SwitchPersonType();
        Assert.Equal(0.3f, Rig.firstPersonBody!.Position.Y, 0.01f);
        shelf.Destroy();
        Frames(2);
        // His eyes are as far apart there as they are.
        Assert.Equal(1, Display.Scale, 1e-3f);
        Assert.Equal(Rig.firstPersonBody!.Position + new Vector3(0, Ctrller.EyeHeight, 0), Eye.Position, (a, b) => Vector3.Distance(a, b) < 0.05f);
        View.AlignHeadToView(new(3, 1.6f, 3), new(0, 90, 0), new(4, 1.6f, 3), 60, null);
        Seconds(0.6);
        Assert.Equal(new(3, 1.6f, 3), Eye.Position, (a, b) => Vector3.Distance(a, b) < 0.05f);
        Rig.SwitchPersonType();
        Frames(2);
        Assert.Same(View.rootObj, View.Owner.Parent);
        Assert.Equal(above, Display.Scale, 1e-3f);
    }

    /// <summary>The display loses sight of the pen for a moment, or sees one again that lies about while the mouse drags.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void WhatIsDraggedWhileThePenComesOrGoesIsNotJudged(bool byPen)
    {
        Store.Create("SceneWindows");
        using var bundle = Bundle.OpenFolder(Path.Combine(StationTest.ContentFolder, "stations[cuss]"))!;
        var root = new SceneObject("Alone") { Active = false };
        var slider = bundle.Load<SceneObject>("templates/missions/SlideStation.xml")!.Copy(root).GetAllBelow<CommonHoldableTriggerForPosition>(inactiveToo: true)[0];
        root.Add<CommonMissionSrc>(static made => made.defaultIsLockView = false);
        root.Position = Glass.Position - slider.Owner.Position;
        root.Active = true;
        pen.Active = byPen;
        ScriptedInput.Move(480, 540);
        Frames(3);
        var home = slider.Owner.Position;
        if (byPen) Press(0, true);
        else ScriptedInput.Press();
        Frames();
        pen.Position += new Vector3(0.04f, 0, 0);
        if (!byPen) ScriptedInput.Move(540, 540);
        Frames(2);
        var held = slider.Owner.Position;
        Assert.True(held.X > home.X + 0.01f);
        pen.Active = !byPen;
        Seconds(1);
        // Otherwise he is asked whether that is his answer.
        Assert.Equal((held, false), (slider.Owner.Position, MsgWinManager.Instance!.isOpen));
    }

    [Fact]
    public void WithCtrlHeldTheMouseLooksNowhereAndPlusAndMinusTogetherDoNothing()
    {
        pen.Active = false;
        ScriptedInput.Move(480, 540);
        Frames(2);
        ScriptedInput.KeyDown(Key.LeftCtrl);
        var (look, scale) = (Glass.Rotation, Display.Scale);
        ScriptedInput.Press();
        Frames();
        ScriptedInput.Move(560, 540);
        Frames();
        ScriptedInput.Release();
        ScriptedInput.KeyDown(Key.Plus);
        ScriptedInput.KeyDown(Key.Minus);
        Frames(5);
        Assert.Equal((look, scale), (Glass.Rotation, Display.Scale));
        ScriptedInput.KeyUp(Key.Minus);
        Frames(5);
        Assert.True(Display.Scale > scale);
    }

    [Theory]
    [InlineData(1)]
    [InlineData(30)]
    public void WhereThereIsNothingTheMarkOfAPenPlayedByTheMouseLiesUnderIt(float scale)
    {
        View.SetViewWinScale(scale, 0);
        Tracked.Get(TrackedPart.Pen).Driver = new SimulatedDevice { ByHand = true, Glass = StereoDisplay.Size, Space = Glass, Position = new(0.05f, -0.045f, -0.215f) };
        foreach (var x in (float[])[200, 480, 700])
        {
            ScriptedInput.Move(x, 500);
            Frames(4);
            var mark = Display.EyeCameras[0].WorldToScreen(Rig.mainHand!.handRay!.hitPointGObj!.Position);
            Assert.Equal(new(x, 500), new Vector2(mark.X, mark.Y), (a, b) => Vector2.Distance(a, b) < 6);
        }
    }

    /// <summary>Whoever dragged a thing to one that stands nearer or farther saw it vanish, and could not drop it there.</summary>
    [Theory]
    [InlineData(0.1f, 0.9f)]
    [InlineData(0.9f, 0.1f)]
    public void APenPlayedByTheMouseBringsAThingToThePlaceUnderIt(float from, float to)
    {
        Tracked.Get(TrackedPart.Pen).Driver = new SimulatedDevice { ByHand = true, Glass = StereoDisplay.Size, Space = Glass, Position = new(0.05f, -0.045f, -0.215f) };
        var (part, place) = (Thing(Glass.PointToWorld(new(-0.1f, 0, from)), 0.05f), Thing(Glass.PointToWorld(new(0.1f, -0.05f, to)), 0.05f));
        (part.WhenPressed, part.KeepsView) = (() => part.SetColliderActive(false), true);
        place.Owner.Get<BoxCollider>()!.IsTrigger = true;
        Go(part);
        ScriptedInput.Press();
        Frames(2);
        Go(place);
        Assert.Equal(place.Owner, Rig.mainHand!.hitTran);

        void Go(Witness thing)
        {
            var seen = Display.EyeCameras[0].WorldToScreen(thing.Owner.Position);
            ScriptedInput.Move(seen.X, seen.Y);
            Frames(4);
        }
    }

    [Fact]
    public void WhatStandsCloseBeforeTheEyesIsNotDrawnButAToolIs()
    {
        bool IsDrawn(float share) => Display.EyeCameras.TrueForAll(eye =>
            Vector3.Dot(eye.ScreenToRay(new(eye.Viewport.X * 1920 + 480, 540)).Origin - Eye.Position, Eye.Forward) < share * Vector3.Distance(Eye.Position, Glass.Position));

        Frames(2);
        Assert.Equal((false, true), (IsDrawn(0.4f), IsDrawn(0.6f)));
        var tool = new SceneObject("Tool") { Position = Vector3.Lerp(Eye.Position, Glass.Position, 0.4f) };
        tool.Add<MeshRenderer>(shown => shown.Mesh = Engine.Content.Shapes.Shape.Box(new(0.1f)));
        Rig.mainHand!.SetCurGrabActor(tool.Add<Actor>());
        Frames(2);
        Assert.True(IsDrawn(0.4f));
        Rig.mainHand.SetCurGrabActor(null);
        Rig.SwitchPersonType();
        Frames(2);
        Assert.True(IsDrawn(0.1f));
    }
}
