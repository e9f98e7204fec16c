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
using Player.Judging;
using Player.Missions;

namespace Player.Tests.Controllers;

/// <summary>The controls with other hardware than a desktop, chosen as the program's own option does.</summary>
public abstract class RigTest : PlayerTest
{
    protected Ctrller Rig = null!;

    protected void Use(InteractiveType type)
    {
        Screen.Resize(1000, 1000);
        Launch.Current.Rig = $"{type}";
        Store.Create("DesktopControls");
        Assert.True(CtrllerManager.TryGetRig(out var rig));
        Rig = rig;
        Frames(2);
    }

    protected static bool Near(Vector3 a, Vector3 b) => Vector3.Distance(a, b) < 2e-3f;

    protected SceneObject Eye => Rig.head!.Carrier;

    protected static Witness Thing(Vector3 at, float size = 0.5f)
    {
        var thing = new SceneObject("Thing") { Position = at };
        thing.Add<BoxCollider>(box => box.Size = new(size));
        return thing.Add<Witness>();
    }

    /// <summary>A window as large as its canvas, with a button of that size.</summary>
    protected static Button Board()
    {
        var canvas = new SceneObject("Board");
        canvas.Add<Rect>();
        canvas.Add<Canvas>();
        var button = Store.Create("Button", canvas)!;
        button.Get<Rect>()!.SetSize(new(600, 600));
        return button.Get<Button>()!;
    }

    protected static void Click()
    {
        ScriptedInput.Press();
        Frames();
        ScriptedInput.Release();
        Frames();
    }
}

public sealed class RigTests : RigTest
{
    public static TheoryData<InteractiveType> Types => [.. Enum.GetValues<InteractiveType>().Where(static type => type < InteractiveType.None)];

    [Theory]
    [MemberData(nameof(Types))]
    public void EachRigHasWhatOthersLookUp(InteractiveType type)
    {
        Use(type);
        Assert.Empty(Errors);
        Assert.Equal(type, Rig.mInteractiveType);
        Assert.True(Rig.head != null && Rig.mainHand != null && Rig.head.myMainCam != null && Camera.Main != null);
        Assert.All(Rig.Owner.GetAllBelow<Collider>(), part => Assert.Equal(Layers.GeneralCtrller, part.Owner.Layer));
        var device = Rig.Device;
        Assert.Equal(device.IsHeadset, Rig.haveTwoHands);
        var mark = type is InteractiveType.PicoVR or InteractiveType.ViveVR or InteractiveType.TarpanMR ? "Ray Interactor/Sphere" : "hitPointGObj";
        if (!device.IsFlat) Assert.NotNull(Rig.mainHand.myRayRootTran!.Find(mark));
        // Where the program looks for the place on which the learner stands.
        if (device.TransportsOnFoot || device.Kind == DeviceKind.Station) Assert.Same(Rig.Owner, Rig.head.Owner.Parent!.Parent!.Parent);
        if (device.HasCameras)
        {
            Assert.Same(Rig.head.Owner, Rig.head.headRootTran);
            var screens = Rig.head.leftCams.Length > 0 ? Rig.head.leftCams : Rig.head.mainCams;
            Assert.Equal(device.Displays, screens.Length);
            Assert.Equal(screens.OrderBy(camera => camera.Viewport.X), screens);
        }
        CtrllerManager.instance!.Owner.Destroy();
        Frames();
        Assert.True(Mouse.CursorVisible && !Pointers.MouseRests);
    }

    [Theory]
    [InlineData(InteractiveType.SpaceMouseCtrllerAt1PassQuadBuffer)]
    [InlineData(InteractiveType.SpaceMouseCtrllerAtScreen1SideBySide)]
    [InlineData(InteractiveType.SpaceMouseCtrllerAtScreen3SideBySide)]
    public void AMouseInSpaceClicksWindowsBeforeAllThings(InteractiveType type)
    {
        Use(type);
        var clicks = 0;
        // Created after the start: it floats before the view like all others.
        var board = Board();
        board.onClick.Add(() => clicks++);
        ScriptedInput.Move(500, 500);
        Frames(3);
        Assert.True(board.Owner.GetAbove<Canvas>()!.InWorld);
        Click();
        Assert.Equal((1, true), (clicks, Rig.mainHand!.overUI));

        var lamp = Thing(Eye.PointToWorld(new(0, 0, 0.3f)), 0.1f);
        Frames(2);
        _ = lamp.Told;
        Click();
        Assert.Equal(2, clicks);
        Assert.DoesNotContain("click", lamp.Told);
        board.Owner.Destroy();
        // Sooner, it would be the second half of a double click on the board.
        Seconds(0.6);
        Click();
        Assert.Contains("click", lamp.Told);
        // Dragging the view over it is no click, and turns the view.
        var before = Eye.Forward;
        ScriptedInput.Press();
        Frames();
        ScriptedInput.Move(530, 500);
        Frames(2);
        ScriptedInput.Release();
        Frames();
        Assert.DoesNotContain("click", lamp.Told);
        Assert.NotEqual(before, Eye.Forward);
    }

    [Fact]
    public void AWandPointsFromAsHighAsItIsHeldAndItsKeysClick()
    {
        var (wand, glasses) = (new SimulatedDevice { Position = new(0.4f, 1.3f, 0.2f) }, new SimulatedDevice { Position = new(0, 1.6f, 0) });
        (Tracked.Get(TrackedPart.Wand).Driver, Tracked.Get(TrackedPart.Glasses).Driver) = (wand, glasses);
        Use(InteractiveType.SpaceTrackCtrllerAtScreen1SideBySide);
        var thing = Thing(Eye.PointToWorld(new(0, -0.3f, 1)), 0.2f);
        Frames(2);
        Assert.Equal(new(0, -0.3f, 0), Eye.PointToLocal(Rig.mainHand!.myRayRootTran!.Position), Near);
        ScriptedInput.KeyDown(Engine.Input.Key.F11);
        Frames();
        ScriptedInput.KeyUp(Engine.Input.Key.F11);
        Frames();
        Assert.Contains("click", thing.Told);
        wand.Rotation = Angles.FromEuler(new(0, 40, 0));
        Frames();
        Assert.Equal("exit", thing.Told.Split(' ').Last(word => word.Length > 0));
    }

    /// <summary>Otherwise whoever pressed twice within half a second could try one thing after another for nothing.</summary>
    [Theory]
    [InlineData(InteractiveType.SpaceTrackCtrllerAtScreen1SideBySide, TrackedPart.Wand)]
    [InlineData(InteractiveType.VoxelCtrller, TrackedPart.Stylus)]
    [InlineData(InteractiveType.OcuviaCtrller, TrackedPart.Pen)]
    public void WhoOnlyTurnsHisHandBetweenTwoQuickClicksMeansAnotherThing(InteractiveType type, TrackedPart part)
    {
        var device = new SimulatedDevice { Position = new(0, 0, -0.1f) };
        Tracked.Get(part).Driver = device;
        Use(type);
        Seconds(1);
        var chances = new List<bool>();
        foreach (var turned in (float[])[0, 0, 20])
        {
            device.Rotation = Angles.FromEuler(new(0, turned, 0));
            Frames(2);
            var thing = Thing(Rig.mainHand!.CreateRay().At(0.5f), 0.05f);
            thing.WhenPressed = () => chances.Add(Rig.mainHand.ClicksByChance(thing));
            Frames(2);
            if (Rig.Device.HasWand) ScriptedInput.KeyDown(Engine.Input.Key.F11);
            else device.Buttons[0] = true;
            Frames(2);
            if (Rig.Device.HasWand) ScriptedInput.KeyUp(Engine.Input.Key.F11);
            else device.Buttons[0] = false;
            Frames(2);
            thing.Owner.Destroy();
        }
        Assert.Equal([false, true, false], chances);
    }

    [Theory]
    [MemberData(nameof(Types))]
    public void AVolumeNoticesTheLearnerInEitherPerson(InteractiveType type)
    {
        var floor = new SceneObject("Floor") { Position = new(0, -0.5f, 0) };
        floor.Add<BoxCollider>(box => box.Size = new(100, 1, 100));
        Use(type);
        foreach (var onFoot in new[] { false, true })
        {
            Rig.SwitchPersonType(onFoot);
            Seconds(0.6);
            var heard = "";
            var door = new SceneObject("Door") { Position = new(30, 1, 0) };
            door.Add<BoxCollider>(box => box.Size = new(8));
            var volume = door.Add<GeneralTrigger>();
            volume.enterEvent.Add(() => heard += "in ");
            volume.exitEvent.Add(() => heard += "out ");
            Frames(3);
            Assert.Equal("", heard);
            door.Position = Eye.Position;
            Frames(3);
            door.Position = new(30, 1, 0);
            Frames(3);
            Assert.Equal("in out ", heard);
            door.Destroy();
        }
    }

    [Theory]
    [InlineData(1)]
    [InlineData(0.2f)]
    public void APartTakenWithAHeadsetStaysOnTheRayHoweverSmallTheLearnerIs(float size)
    {
        var right = new SimulatedDevice { Position = new(0, 1.2f, 0) };
        Tracked.Get(TrackedPart.RightHand).Driver = right;
        Use(InteractiveType.PicoVR);
        Rig.firstPersonBody!.LocalScale = new(size);
        Frames(2);
        var ray = ((GVRHand)Rig.mainHand!).mainXRRay!;
        var part = Thing(ray.Owner.Position + ray.Owner.Forward * 2, 0.1f).Owner;
        Rig.AllowDisasmActor = true;
        Frames(2);
        var place = part.Position;
        right.Buttons[0] = true;
        Frames(3);
        Assert.Equal(place, part.Position, Near);
        right.Rotation = Angles.FromEuler(new(0, 10, 0));
        Frames(2);
        Assert.Equal(2 * MathF.Sin(float.DegreesToRadians(10)), part.Position.X - place.X, 0.03f);
    }

    /// <summary>The hand that lets go has it no longer.</summary>
    [Fact]
    public void APartThatOneHandTakesFromTheOtherStaysInThat()
    {
        SimulatedDevice right = new() { Position = new(0.2f, 1.2f, 0) }, left = new() { Position = new(-0.2f, 1.2f, 0) };
        (Tracked.Get(TrackedPart.RightHand).Driver, Tracked.Get(TrackedPart.LeftHand).Driver) = (right, left);
        Use(InteractiveType.PicoVR);
        Frames(2);
        var ray = ((GVRHand)Rig.mainHand!).mainXRRay!.Owner;
        var part = Thing(ray.Position + ray.Forward * 2, 0.1f).Owner;
        part.Add<MeshRenderer>(shown => shown.Mesh = Engine.Content.Assets.Load<Mesh>(Engine.Content.Store.Source, "box 0.1 0.1 0.1"));
        var place = part.Position;
        Rig.AllowGrabActor = true;
        Frames(2);
        right.Buttons[0] = true;
        Seconds(0.4);
        var other = ((GVRHand)Rig.secondHand!).mainXRRay!.Owner;
        left.Rotation = Angles.FromEuler(new(0, float.RadiansToDegrees(MathF.Atan2(part.Position.X - other.Position.X, part.Position.Z - other.Position.Z)), 0));
        left.Rotation *= Angles.FromEuler(new(-float.RadiansToDegrees(MathF.Asin((part.Position.Y - other.Position.Y) / Vector3.Distance(part.Position, other.Position))), 0, 0));
        Frames(2);
        Assert.Equal(part, Rig.secondHand!.hitTran);
        left.Buttons[0] = true;
        Seconds(0.4);
        right.Buttons[0] = false;
        Seconds(0.6);
        Assert.True(Vector3.Distance(place, part.Position) > 1);
        left.Buttons[0] = false;
        Seconds(0.4);
        Assert.Equal(place, part.Position, Near);
        Assert.Equal(1, MathF.Abs(part.Rotation.W), 3);
    }

    /// <summary>At the station, everything after it was smaller or larger; before the pen's display, he stood farther back each time.</summary>
    [Theory]
    [InlineData(InteractiveType.VoxelCtrller)]
    [InlineData(InteractiveType.OcuviaCtrller)]
    public void WhoeverStepsInAndOutStandsWhereHeWas(InteractiveType type)
    {
        Use(type);
        Rig.head!.AlignHeadToView(new(0, 1.43f, -6), default, new(0, 1.43f, 0), 60, null);
        Seconds(1);
        var (place, own) = (Eye.Position, Eye.LocalPosition.Z);
        // The view turns about what he sees.
        Thing(place + Vector3.UnitZ);
        for (var i = 0; i < 2; i++)
        {
            Rig.SwitchPersonType(true);
            Seconds(0.6);
            // Larger eyes stand farther apart.
            if (type == InteractiveType.VoxelCtrller) Assert.Equal(Vector3.One, Eye.WorldScale, Near);
            Rig.SwitchPersonType(false);
            Seconds(0.6);
        }
        Assert.Equal(0, Vector3.Distance(place, Eye.Position), 0.05f);
        if (type != InteractiveType.VoxelCtrller) return;
        Assert.Equal(own, Eye.LocalPosition.Z, 0.001f);
        Assert.Equal(Vector3.One, Eye.LocalScale, Near);
    }

    /// <summary>His windows and the stylus stayed where he had stepped in: whoever had walked on or turned round saw neither, and could not step out again.</summary>
    [Fact]
    public void AtTheStationWindowsAndStylusGoWithWhoeverWalks()
    {
        Use(InteractiveType.VoxelCtrller);
        var board = Board();
        Frames(2);
        Rig.SwitchPersonType(true);
        Seconds(1);
        Rig.firstPersonBody!.Position += new Vector3(5, 0, 3);
        Rig.firstPersonBody.Euler = new(0, 140, 0);
        Frames(2);
        foreach (var place in (Vector3[])[board.Owner.Position, Rig.mainHand!.Owner.Parent!.Position]) Assert.Equal(Eye.PointToWorld(new(0, 0, 2)), place, Near);
        Rig.SwitchPersonType(false);
        Seconds(1);
        Assert.Equal(Eye.PointToWorld(new(0, 0, 2)), board.Owner.Position, Near);
    }

    /// <summary>He saw everything half as deep: his eyes stood half as far apart.</summary>
    [Fact]
    public void AtTheStationWhoeverHasOpenedSomethingOnFootComesBackAsLargeAsHeWas()
    {
        Use(InteractiveType.VoxelCtrller);
        var views = new SceneObject("Views").Add<ViewManager>();
        Rig.SwitchPersonType(true);
        Seconds(1);
        var place = Eye.Position;
        views.SetCur3DSourceEndView();
        Rig.SwitchPersonType(false);
        Rig.head!.AlignHeadToView(new(0, 1.43f, -6), default, new(0, 1.43f, 0), 60, null);
        Seconds(1);
        views.BackPreSourceEndView();
        Seconds(1);
        Assert.Equal(place, Eye.Position, Near);
        Assert.Equal(Vector3.One, Eye.WorldScale, Near);
    }

    [Fact]
    public void GroundThatIsSwitchedOffTakesNoHeadsetAlong()
    {
        Use(InteractiveType.PicoVR);
        var ground = new SceneObject("Ground").Add<WalkArea>();
        Frames(2);
        Rig.DisableWalkArea();
        Assert.False(ground.Owner.Get<TeleportArea>()!.Enabled);
        Rig.ResumeWalkArea();
        Assert.True(ground.Owner.Get<TeleportArea>()!.Enabled);
    }

    /// <summary>The hand beside his eyes, or behind them, met the flask for what is seen beside it.</summary>
    [Theory]
    [InlineData(InteractiveType.PicoVR)]
    [InlineData(InteractiveType.VoxelCtrller)]
    [InlineData(InteractiveType.OcuviaCtrller)]
    [InlineData(InteractiveType.SpaceTrackCtrllerAt1PassQuadBuffer)]
    public void WhateverStandsAroundADevicePlayedByTheMouseMeetsWhatThatCovers(InteractiveType type)
    {
        Use(type);
        var random = new Random(1);
        float Any(float most) => most * (2 * random.NextSingle() - 1);
        for (var i = 0; i < 40; i++) Thing(Eye.PointToWorld(new Vector3(Any(0.5f), Any(0.5f), 1) * (1 + 4 * random.NextSingle())), 0.2f);
        for (var x = 20; x < 500; x += 60)
            for (var y = 370; y < 640; y += 40)
            {
                ScriptedInput.Move(x, y);
                Frames(2);
                var camera = StereoDisplay.Current is var display && display != null ? display.EyeUnder(new(x, y)) : Rig.head!.myMainCam;
                var covered = camera != null && Colliders.Raycast(camera.ScreenToRay(new(x, y)), out var met, 100, HandRay.Hittable) ? met.Object : null;
                Assert.True(covered == Rig.mainHand!.hitTran, $"{x}, {y}");
            }
    }

    /// <summary>Before a low bench its edge was in the way: the click took what lay there in place of the thing under the mouse.</summary>
    [Theory]
    [InlineData(InteractiveType.PicoVR)]
    [InlineData(InteractiveType.SpaceTrackCtrllerAt1PassQuadBuffer)]
    [InlineData(InteractiveType.SpaceTrackCtrllerAtScreen1SideBySide)]
    public void AHandPlayedByTheMouseMeetsWhatIsSeenWhateverStandsBeforeIt(InteractiveType type)
    {
        Use(type);
        var thing = Thing(Eye.PointToWorld(new(0, -0.3f, 1)), 0.1f);
        var seen = Rig.head!.myMainCam!.WorldToScreen(thing.Owner.Position);
        ScriptedInput.Move(seen.X, seen.Y);
        Frames(3);
        Assert.Equal(thing.Owner, Rig.mainHand!.hitTran);
        var low = Rig.mainHand.myRayRootTran!.Position;
        Thing((low + thing.Owner.Position) / 2, 0.1f);
        Frames(3);
        Assert.Equal(thing.Owner, Rig.mainHand.hitTran);
    }

    /// <summary>The nut of the pump's impeller is seen past the edge of the housing, which was in the way from all places beside the eyes.</summary>
    [Theory]
    [InlineData(InteractiveType.PicoVR, 1)]
    [InlineData(InteractiveType.VoxelCtrller, 3)]
    public void AHandPlayedByTheMouseMeetsWhatIsSeenThroughASlit(InteractiveType type, float distance)
    {
        var windows = Board().Owner.Parent!;
        Use(type);
        windows.Active = false;
        var thing = Thing(Eye.PointToWorld(new(0, 0, distance)), 0.1f);
        foreach (var side in (int[])[-1, 1]) Thing(Eye.PointToWorld(new(side * 0.55f, 0, distance * 0.6f)), 1).Owner.LocalScale = new(1, 1, 0.02f);
        ScriptedInput.Move(500, 500);
        Frames(3);
        Assert.Equal(thing.Owner, Rig.mainHand!.hitTran);
        windows.Active = true;
        Frames(3);
        Assert.True(Rig.mainHand.overUI);
    }

    /// <summary>Whoever clicks past all things clicks none: the hand beside him took the pH meter for the wall behind the bench.</summary>
    [Fact]
    public void AHandPlayedByTheMouseMeetsNothingWhereNothingIsSeen()
    {
        Use(InteractiveType.PicoVR);
        foreach (var side in (int[])[-1, 1]) Thing(Eye.PointToWorld(new(side * 0.58f, 0, 0.6f)), 1).Owner.LocalScale = new(1, 1, 0.02f);
        ScriptedInput.Move(500, 500);
        Frames(3);
        Assert.Null(Rig.mainHand!.hitTran);
    }

    /// <summary>Whoever clicked a thing close beside a window pressed the window: a few centimetres beside his eyes that was in the way.</summary>
    [Fact]
    public void AHandPlayedByTheMouseMeetsWhatIsSeenCloseToAnEdge()
    {
        Use(InteractiveType.PicoVR);
        var thing = Thing(Eye.PointToWorld(new(0, 0, 3)), 0.1f);
        foreach (var side in (int[])[-1, 1]) Thing(Eye.PointToWorld(new(side * 0.515f, 0, 0.6f)), 1).Owner.LocalScale = new(1, 1, 0.02f);
        ScriptedInput.Move(500, 500);
        Frames(3);
        Assert.Equal(thing.Owner, Rig.mainHand!.hitTran);
    }

    /// <summary>A bolt to which a lesson's view has led the eyes is not much farther from the hand than the ray's beginning.</summary>
    [Theory]
    [InlineData(0, -0.1f, 0.4f)]
    [InlineData(0.1f, -0.2f, 0.45f)]
    [InlineData(-0.1f, -0.1f, 0.5f)]
    [InlineData(0.1f, 0, 0.6f)]
    public void AHandPlayedByTheMouseMeetsSmallThingsNearBy(float x, float y, float z)
    {
        Use(InteractiveType.PicoVR);
        var thing = Thing(Eye.PointToWorld(new(x, y, z)), 0.012f);
        var seen = Rig.head!.myMainCam!.WorldToScreen(thing.Owner.Position);
        ScriptedInput.Move(seen.X, seen.Y);
        Frames(3);
        Assert.Equal(thing.Owner, Rig.mainHand!.hitTran);
    }

    /// <summary>The handle of a slider ran ahead of the mouse: 250 mm/s could hardly be set.</summary>
    [Fact]
    public void AHandPlayedByTheMouseDragsOnAWindowWhereTheMouseIs()
    {
        Board();
        Use(InteractiveType.PicoVR);
        Vector2 to = new(420, 450);
        ScriptedInput.Move(560, 480);
        Frames(3);
        ScriptedInput.Press();
        Frames();
        ScriptedInput.Move(to.X, to.Y);
        Frames(2);
        var seen = Rig.head!.myMainCam!.WorldToScreen(Rig.mainHand!.actPoint);
        Assert.True(Rig.mainHand.overUI && Vector2.Distance(to, new(seen.X, seen.Y)) < 1, $"{seen}");
    }

    /// <summary>Else what is taken there would jump with the press.</summary>
    [Fact]
    public void AHandPlayedByTheMouseTakesAThingWhereItIsSeen()
    {
        Use(InteractiveType.PicoVR);
        var thing = Thing(Eye.PointToWorld(new(0.2f, -0.1f, 0.5f)), 0.2f);
        var side = Eye.PointToWorld(new(0.1f, -0.1f, 0.5f));
        var seen = Rig.head!.myMainCam!.WorldToScreen(side);
        ScriptedInput.Move(seen.X, seen.Y);
        Frames(3);
        Assert.Equal(thing.Owner, Rig.mainHand!.hitTran);
        Assert.Equal(side, Rig.mainHand.HitInfo.Point, Near);
    }

    /// <summary>At the pump's drain plug half a turn of the mouse was 15 degrees: the hand beside the learner saw its face on edge.</summary>
    [Fact]
    public void AHandPlayedByTheMouseTurnsWhatIsSeenFromTheSide()
    {
        Use(InteractiveType.PicoVR);
        var plug = Thing(Eye.PointToWorld(new(-0.25f, -0.1f, 0.43f)), 0.02f);
        var face = new SceneObject("Face") { Position = plug.Owner.Position, Rotation = Eye.Rotation * Angles.FromEuler(new(0, 30, 0)) };
        var turning = new Turning(plug);
        var limits = new Vector2(-180, 0);
        turning.Lay(face, limits, limits, DistributionType.Linear);
        for (var degrees = 0; degrees <= 200; degrees += 10)
        {
            var (sin, cos) = MathF.SinCos(float.DegreesToRadians(degrees));
            var seen = Rig.head!.myMainCam!.WorldToScreen(face.PointToWorld(new(-sin * 0.01f, cos * 0.01f, 0)));
            ScriptedInput.Move(seen.X, seen.Y);
            Frames(2);
            if (degrees > 0) turning.Follow(Rig.mainHand!);
            else
            {
                ScriptedInput.Press();
                Frames();
                turning.Begin(Rig.mainHand!, face, limits, 15);
            }
        }
        Assert.Equal(-180, turning.Angle);
    }

    /// <summary>With its scene, say. The name hung at the second hand from then on.</summary>
    [Fact]
    public void AThingToWhichBothHandsPointTakesItsNameAlong()
    {
        foreach (var part in (TrackedPart[])[TrackedPart.RightHand, TrackedPart.LeftHand]) Tracked.Get(part).Driver = new SimulatedDevice { Position = new(0, 1.2f, 0) };
        Use(InteractiveType.PicoVR);
        var names = new[] { Rig.mainHand!.hitInfoTextTran!, Rig.secondHand!.hitInfoTextTran! };
        var thing = Thing(Rig.mainHand.Owner.PointToWorld(new(0, 0, 1)));
        Frames(2);
        Assert.All(names, static name => Assert.True(name.Active));
        thing.Owner.Destroy();
        Frames(2);
        Assert.All(names, static name => Assert.False(name.Active));
    }

    [Fact]
    public void PanelsStayBeforeAHeadsetUntilTheHeadHasTurnedAway()
    {
        var head = new SimulatedDevice { Position = new(0, 1.6f, 0) };
        Tracked.Get(TrackedPart.Head).Driver = head;
        var canvas = Board().Owner.Parent!;
        Use(InteractiveType.PicoVR);
        var place = canvas.Position;
        Assert.True(Vector3.Dot(place - Eye.Position, Eye.Forward) > 0.4f);
        head.Rotation = Angles.FromEuler(new(0, 40, 0));
        Seconds(1);
        Assert.Equal(place, canvas.Position, Near);
        // Once it follows, it counts as where it is heading, or it would begin anew each frame.
        head.Rotation = Angles.FromEuler(new(0, 50, 0));
        Seconds(0.6);
        Assert.Equal(0, Maths.Angle(canvas.Position - Eye.Position, Eye.Forward), 0.5f);
    }

    [Fact]
    public void AWindowThatOpensOutOfSightComesBeforeTheEyes()
    {
        var (head, right) = (new SimulatedDevice { Position = new(0, 1.6f, 0) }, new SimulatedDevice { Position = new(0, 1.6f, 0) });
        (Tracked.Get(TrackedPart.Head).Driver, Tracked.Get(TrackedPart.RightHand).Driver) = (head, right);
        var canvas = Board().Owner.Parent!;
        Use(InteractiveType.PicoVR);
        var question = new SceneObject("Question", canvas);
        question.Add<Rect>();
        question.Add<Box>();
        var window = question.Add<Window>(made => made.IsOpen = false);
        var place = canvas.Position;

        // At the work on a low bench he would have to look up for it.
        foreach (var (down, aside, comes) in ((float, float, bool)[])[(0, 30, false), (20, 0, false), (30, 0, true), (0, 0, true), (0, 40, true)])
        {
            head.Rotation = Angles.FromEuler(new(down, aside, 0));
            right.Rotation = Angles.FromEuler(new(80, 0, 0));
            Seconds(0.6);
            Assert.Equal(place, canvas.Position, Near);
            window.Open();
            Seconds(0.6);
            Assert.Equal(!comes, Near(place, canvas.Position));
            if (comes) Assert.Equal(0, Maths.Angle(question.Position - Eye.Position, Eye.Forward), 0.5f);
            window.Close();
            Seconds(0.4);
            place = canvas.Position;
        }
        // It waits while he points at another one or holds something.
        foreach (var (looks, hand, holds) in ((float, Vector2, bool)[])[(0, new(0, 40), false), (40, new(80, 0), true)])
        {
            (head.Rotation, right.Rotation, right.Buttons[0]) = (Angles.FromEuler(new(0, looks, 0)), Angles.FromEuler(new(hand, 0)), holds);
            Frames(3);
            window.Open();
            Seconds(0.6);
            Assert.Equal(place, canvas.Position, Near);
            (right.Rotation, right.Buttons[0]) = (Angles.FromEuler(new(80, 0, 0)), false);
            Seconds(0.6);
            Assert.Equal(0, Maths.Angle(question.Position - Eye.Position, Eye.Forward), 0.5f);
            window.Close();
            Seconds(0.4);
            place = canvas.Position;
        }
    }

    [Fact]
    public void AHeadsetGoesToPresetCamerasWithoutTiltingTheFloor()
    {
        Use(InteractiveType.ViveVR);
        var target = new SceneObject("Target") { Position = new(3, 1, 3) };
        // Narrow cameras show things large; whoever wears the view stands nearer for that.
        foreach (var (distance, view, scale, stands) in ((float, float, float, float)[])[(0.05f, 72, 0.2f, 0.1f), (0.3f, 72, 0.6f, 0.3f), (3, 72, 1, 3), (3, 27, 1, 0.9914f)])
        {
            var preset = new SceneObject("View") { Euler = new(30, 120, 0) };
            preset.Position = target.Position - preset.Forward * distance;
            var arrived = 0;
            Rig.head!.AlignHeadToPreCam(preset.Add<Camera>(camera => (camera.Enabled, camera.FieldOfView) = (false, view)), target, () => arrived++, false, false);
            var player = Rig.firstPersonBody!;
            Assert.Equal(1, arrived);
            Assert.Equal(target.Position - preset.Forward * stands, Eye.Position, Near);
            Assert.Equal(scale, player.LocalScale.X, 1e-3f);
            Assert.Equal(Vector3.UnitY, player.Up, Near);
            Assert.Equal(120, Angles.ToEuler(Eye.Rotation).Y, 0.1f);
        }
        // What cannot be seen comes, too, and keeps its size.
        var mark = new SceneObject("Mark") { Position = new(9, 0, 9), LocalScale = new(3) };
        Rig.head!.FocusGameObject(mark, null, false);
        Seconds(0.6);
        Assert.Equal(Eye.PointToWorld(new(0, -0.05f, 0.5f)), mark.Position, Near);
        Assert.Equal(3, mark.LocalScale.X, 1e-3f);
    }

    [Theory]
    [InlineData(27, 2.6f, 9, 1.0811f)] // what it is to show is as large as on a flat screen
    [InlineData(27, 2.6f, 1.2f, 2.025f)] // something stands before it: windows still have room there
    [InlineData(27, 0.6f, 9, 0.6f)]
    [InlineData(75, 2.6f, 9, 2.6f)]
    public void BeforeScreensThatShowDepthWhatANarrowCameraShowsIsAsLargeAndNothingInTheWay(float view, float distance, float pole, float stands)
    {
        Use(InteractiveType.SpaceMouseCtrllerAt1PassQuadBuffer);
        var preset = new SceneObject("View") { Position = new(3, 1, 3), Euler = new(10, 120, 0) };
        var camera = preset.Add<Camera>(camera => (camera.Enabled, camera.FieldOfView) = (false, view));
        Thing(preset.PointToWorld(new(0, 0, pole + 0.05f)), 0.1f).Owner.Rotation = preset.Rotation;
        Frames();
        // One that it went along with before leaves nothing behind.
        Rig.head!.KeepUpWith(new SceneObject("Moving").Add<Camera>(moving => (moving.Enabled, moving.FieldOfView) = (false, 20)), null);
        // It is led there again at each step, also where the camera looks at nothing.
        foreach (var target in new[] { new SceneObject("Target", preset) { LocalPosition = new(0, 0, distance) }, null })
            for (var i = 0; i < 2; i++)
            {
                if (target == null && pole > distance) continue;
                Rig.head!.AlignHeadToPreCam(camera, target, null, false, false);
                Seconds(0.7);
                Assert.Equal(preset.PointToWorld(new(0, 0, distance - stands)), Eye.Position, Near);
                Assert.Equal(60, Rig.head.myMainCam!.FieldOfView);
            }
    }

    /// <summary>Anything else cannot be read, or is nearer than the station shows things.</summary>
    [Theory]
    [InlineData(InteractiveType.VoxelCtrller, 0.217f)]
    [InlineData(InteractiveType.SpaceMouseCtrllerAt1PassQuadBuffer, 0.333f)]
    public void ThingsToChooseFromLookAsLargeFromAfar(InteractiveType type, float share)
    {
        Use(type);
        var (panel, place, camera) = (new SceneObject("Panel"), new ThingsInDepth(), Rig.head!.myMainCam!);
        var shares = new List<float>();
        foreach (var away in new[] { 0.6f, 2.7f, 1.2f })
        {
            var preset = new SceneObject("View") { Position = new(0, 1, -3) };
            Rig.head.AlignHeadToPreCam(preset.Add<Camera>(camera => camera.Enabled = false), new SceneObject("Target", preset) { LocalPosition = new(0, 0, away) }, null, false, false);
            Seconds(0.7);
            place.Place(panel, Rig.head);
            var seen = camera.WorldToScreen(panel.Position);
            Assert.True(seen.Z > camera.Near);
            Assert.Equal(500, seen.Y, 1f);
            shares.Add(MathF.Round(panel.LocalScale.X / seen.Z / MathF.Tan(float.DegreesToRadians(camera.FieldOfView) / 2), 3));
        }
        Assert.Equal([share, share, share], shares);
    }

    [Fact]
    public void APortalStandsTheLearnerOnTheFloor()
    {
        var right = new SimulatedDevice { Position = new(0, 1.2f, 0) };
        Tracked.Get(TrackedPart.RightHand).Driver = right;
        Use(InteractiveType.PicoVR);
        var floor = new SceneObject("Floor") { Position = new(0, -0.5f, 0) };
        floor.Add<BoxCollider>(box => box.Size = new(40, 1, 40));
        var portal = new SceneObject("Portal") { Position = Rig.mainHand!.Owner.PointToWorld(new(0, 0, 4)) };
        portal.Add<BoxCollider>(box => box.Size = new(0.4f));
        portal.Add<PortalPoint>();
        Frames(2);
        Rig.TransportToPortalPoint(Rig.mainHand);
        Seconds(0.6);
        Assert.Equal(portal.Position with { Y = 0 }, Rig.firstPersonBody!.Position, Near);
    }

    [Theory]
    [InlineData(InteractiveType.SpaceMouseCtrllerAt1PassQuadBuffer)]
    [InlineData(InteractiveType.SpaceMouseCtrllerAtScreen1SideBySide)]
    [InlineData(InteractiveType.SpaceTrackCtrllerAt3PassQuadBuffer)]
    public void TheDarkAndTheLookOfAPresetCameraReachBothEyes(InteractiveType type)
    {
        Use(type);
        var preset = new SceneObject("View") { Position = new(0, 2, -3) }.Add<Camera>(camera => (camera.Enabled, camera.Background) = (false, new(1, 0, 0)));
        Rig.head!.AlignHeadToPreCam(preset, null, null, fade: true, false);
        Frames();
        foreach (var camera in Rig.head.Owner.GetAllBelow<Camera>().Where(camera => camera.Enabled))
            foreach (var aside in camera.Stereo ? new[] { -camera.StereoSeparation / 2, camera.StereoSeparation / 2 } : [0])
                Assert.Contains(Rig.head.fadeRendererList, dark => dark.Enabled && Vector3.Distance(dark.Owner.Position, camera.Owner.PointToWorld(new(aside, 0, 0))) < dark.Owner.WorldScale.X / 2);
        Seconds(1);
        Assert.All(Rig.head.Owner.GetAllBelow<Camera>(), camera => Assert.Equal(preset.Background, camera.Background));
    }

    [Fact]
    public void AHandTouchesThingsAndTheFloorIsReachedInAnArc()
    {
        var (right, left) = (new SimulatedDevice { Position = new(0.2f, 1.2f, 0.3f) }, new SimulatedDevice { Position = new(-5, 1.2f, 0) });
        (Tracked.Get(TrackedPart.RightHand).Driver, Tracked.Get(TrackedPart.LeftHand).Driver) = (right, left);
        var floor = new SceneObject("Floor") { Position = new(0, -0.5f, 0) };
        floor.Add<BoxCollider>(box => box.Size = new(40, 1, 40));
        floor.Add<WalkArea>();
        Use(InteractiveType.PicoVR);
        Frames();
        // Straight ahead there is nothing, and yet he gets somewhere.
        right.Buttons[0] = true;
        Frames();
        right.Buttons[0] = false;
        Frames(2);
        Assert.InRange(Eye.Position.Z, 1, 4);
        Assert.True(Rig.IsFirstPerson);

        var hand = (GVRHand)Rig.mainHand!;
        hand.useHandTouch = true;
        hand.Initialize(Rig);
        Frames(4);
        var thing = Thing(hand.Owner.PointToWorld(new(0, 0, 5)), 0.1f);
        Frames(2);
        _ = thing.Told;
        thing.Owner.Position = hand.Owner.Position;
        Frames(3);
        right.Buttons[0] = true;
        Frames();
        right.Buttons[0] = false;
        Frames();
        Assert.Matches("^enter .*down .*click", thing.Told);
        thing.Owner.Position += new Vector3(0, 3, 0);
        Frames(3);
        Assert.Equal("exit", thing.Told);
        Assert.Empty(Errors);
    }

    [Fact]
    public void FingersTapTurnPinchAndPush()
    {
        Use(InteractiveType.TouchCtrller3rdPSAtPad);
        var head = (Simple3ndPSHeadByTouch)Rig.head!;
        var thing = Thing(Rig.thirdPersonRoot!.Position);
        Frames(2);
        Touch(TouchPhase.Began, 1, new(500, 500));
        Assert.True(Rig.mainHand!.HandInput is { funcBtnDown: true, funcBtn: false });
        Touch(TouchPhase.Ended, 1, new(500, 500));
        Assert.Contains("click", thing.Told);

        // A second finger makes no click of the first, and the view does not jump.
        var (place, turn, distance) = (Rig.thirdPersonRoot.Position, Rig.thirdPersonRoot.Rotation, head.curViewL);
        Touch(TouchPhase.Began, 1, new(500, 500));
        Touch(TouchPhase.Began, 2, new(700, 500));
        Assert.True(Rig.mainHand.HandInput is { funcBtnUp: true, menuBtnDown: true, menuBtn: true });
        Frames(3);
        Assert.Equal((place, turn, distance), (Rig.thirdPersonRoot.Position, Rig.thirdPersonRoot.Rotation, head.curViewL));
        Assert.DoesNotContain("click", thing.Told);
        Touch(TouchPhase.Moved, 2, new(800, 500));
        Assert.True(head.curViewL < distance);
        Touch(TouchPhase.Ended, 2, new(800, 500));
        Assert.True(Rig.mainHand.HandInput is { menuBtnUp: true });
        turn = Rig.thirdPersonRoot.Rotation;
        Frames(2);
        Assert.Equal(turn, Rig.thirdPersonRoot.Rotation);
        // The finger that stays goes on with the view.
        Touch(TouchPhase.Moved, 1, new(540, 500));
        Assert.NotEqual(turn, Rig.thirdPersonRoot.Rotation);
        Touch(TouchPhase.Cancelled, 1, new(540, 500));

        // One that the system takes away is forgotten, and the next one presses again.
        Touch(TouchPhase.Began, 3, new(500, 500));
        Touch(TouchPhase.Cancelled, 3, new(500, 500));
        Assert.DoesNotContain("click", thing.Told);
        Touch(TouchPhase.Began, 4, new(500, 500));
        Assert.True(Rig.mainHand.HandInput.funcBtnDown);
        // The view is held in the middle of a drag: the drag ends with the finger all the same.
        head.lockHeadViewViaCamera = true;
        Touch(TouchPhase.Ended, 4, new(500, 500));
        head.lockHeadViewViaCamera = false;
        Touch(TouchPhase.Began, 5, new(100, 100));
        Touch(TouchPhase.Moved, 5, new(160, 100));
        Assert.NotEqual(turn, Rig.thirdPersonRoot.Rotation);
    }

    [Fact]
    public void AFingerLooksRoundOnFootAndClicksNothingMeanwhile()
    {
        Use(InteractiveType.TouchCtrller3rdPSAtPad);
        Rig.SwitchPersonType(true);
        Seconds(0.5);
        var (thing, look) = (Thing(Eye.PointToWorld(new(0, 0, 2)), 3), Eye.Euler.Y);
        Touch(TouchPhase.Began, 1, new(500, 500));
        for (var x = 510; x <= 600; x += 10) Touch(TouchPhase.Moved, 1, new(x, 500));
        Touch(TouchPhase.Ended, 1, new(600, 500));
        Assert.True(MathF.Abs(Maths.AngleDifference(look, Eye.Euler.Y)) > 5);
        Assert.DoesNotContain("click", thing.Told);
    }

    private static void Touch(TouchPhase phase, long id, Vector2 at)
    {
        ScriptedInput.Touch(phase, id, at);
        Frames();
    }
}
