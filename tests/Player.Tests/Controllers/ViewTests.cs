using System.Numerics;
using Engine.Input;
using Engine.Interface;
using Engine.Physics;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Tests.Controllers;

public class ViewTests : DesktopTest
{
    [Theory]
    [InlineData(60)]
    [InlineData(20)]
    public void ADragTurnsAsFarAtAnyFrameRate(int rate)
    {
        Drag(new(100, 100), new(200, 70), frame: 1.0 / rate);
        Assert.Equal(new Vector3(10, 30, 0), Pivot.LocalEuler, Near);
        Assert.Equal(new Vector3(0, 0, -2), Eye.LocalPosition, Near);
        Drag(new(100, 100), new(60, 140), button: 1, frame: 1.0 / rate);
        Assert.Equal(0.1f * MathF.Sqrt(2), Pivot.Position.Length(), 3);
    }

    [Fact]
    public void ADragGoesOnBehindWindowsAndEndsWithItsButton()
    {
        Panel(-50, -500, 100, 1000);
        Frames();
        Drag(new(-150, 0), new(150, 0), steps: 30);
        Assert.Equal(90, Pivot.LocalEuler.Y, 2);
        // One that begins on the window moves nothing, nor does the wheel there.
        Drag(new(0, 0), new(200, 0));
        Point(0, 0);
        ScriptedInput.Wheel(3);
        Frames(2);
        Assert.Equal((90f, 2f), (MathF.Round(Pivot.LocalEuler.Y), View.curViewL));

        // Held by others for a while, the view goes on from where the pointer is then.
        Point(100, 0);
        ScriptedInput.Press();
        Frames();
        View.lockHeadViewViaCamera = true;
        Point(200, 0);
        Frames();
        View.lockHeadViewViaCamera = false;
        Frames(2);
        Assert.Equal(90, Pivot.LocalEuler.Y, 2);
        View.lockHeadViewViaCamera = true;
        ScriptedInput.Release();
        Frames();
        View.lockHeadViewViaCamera = false;
        Point(300, 0);
        Frames();
        Assert.Equal(90, Pivot.LocalEuler.Y, 2);
    }

    [Fact]
    public void TheViewStaysWithinItsLimitsAndComesBackToThemWithoutAJump()
    {
        Drag(new(0, 0), new(0, -400));
        Assert.Equal(75, Pivot.LocalEuler.X, 2);
        // Round and round.
        for (var i = 0; i < 4; i++) Drag(new(-200, 0), new(200, 0));
        Assert.Equal(new Vector3(75, 120, 0), Pivot.LocalEuler, Near);

        Pivot.Euler = new(-60, 0, 0); // as a preset camera may look
        Drag(new(100, 0), new(100, 30));
        Assert.Equal(-60, View.CheckedPitch(), 2);
        Drag(new(100, 0), new(100, -30));
        Assert.Equal(-50, View.CheckedPitch(), 2);

        for (var i = 0; i < 100; i++) { ScriptedInput.Wheel(1); Frames(); }
        Assert.Equal(View.limitL.X, View.curViewL, 2);
        for (var i = 0; i < 200; i++) { ScriptedInput.Wheel(-1); Frames(); }
        Assert.Equal(View.limitL.Y, View.curViewL, 2);
        Assert.Equal(default, Eye.LocalPosition with { Z = 0 });
    }

    [Fact]
    public void WallsStopTheViewAndItsPivot()
    {
        var wall = Cube(1, size: 1);
        wall.Layer = Layers.Boundary;
        var before = Cube(0, 0, -1, size: 1);
        Drag(new(300, 0), new(-300, 0), button: 1);
        Assert.InRange(Pivot.Position.X, 0.01f, 0.5f);
        for (var i = 0; i < 60; i++) { ScriptedInput.Wheel(1); Frames(); }
        Assert.InRange(Eye.Position.Z, -1.9f, -1.5f);
        before.Destroy();
        for (var i = 0; i < 60; i++) { ScriptedInput.Wheel(1); Frames(); }
        Assert.True(Eye.Position.Z > -1);
    }

    [Fact]
    public void TurningNeverTakesTheLearnerOutOfTheRoomNorIntoTheModel()
    {
        var room = new SceneObject("Room");
        foreach (var (x, z) in new[] { (-1.5f, 0f), (1.5f, 0), (0, -4), (0, 4) })
            new SceneObject("Wall", room) { Position = new(x, 0, z) }.Add<BoxCollider>(wall => wall.Size = x != 0 ? new(0.1f, 4, 9) : new(9, 4, 0.1f));
        Drag(new(0, 0), new(300, 0));
        Assert.Equal(90, Pivot.LocalEuler.Y, 2);
        Assert.Equal(-1.4f, Eye.Position.X, 2);
        Drag(new(300, 0), new(0, 0));
        Assert.Equal(2, View.curViewL, 3);

        // Parts of what is looked at may come between.
        var model = new SceneObject("Model");
        foreach (var side in (ReadOnlySpan<float>)[-1, 1]) Cube(side, size: 0.8f, parent: model);
        (Pivot.Position, View.Owner.LocalPosition) = (default, new(0, 0, -1.43f));
        Drag(new(0, 0), new(300, 0));
        Assert.Equal(1.43f, View.curViewL, 2);

        // Out of the body, the view turns about a place on this side of the wall.
        model.Destroy();
        Rig.SwitchPersonType(true);
        Seconds(0.5);
        Rig.firstPersonBody!.Position = new(0.9f, Rig.firstPersonBody.Position.Y, 0);
        Frames();
        Rig.SwitchPersonType(false);
        for (var i = 0; i < 6; i++)
        {
            Drag(new(0, 0), new(200, 0));
            Assert.InRange(Eye.Position.X, -1.45f, 1.45f);
        }
    }

    [Fact]
    public void TheViewIsStillAsLongAsAnybodyHoldsIt()
    {
        var (behind, front) = (new SceneObject("behind").Add<Actor>(), new SceneObject("front").Add<Actor>());
        View.Hold(behind);
        View.Hold(front);
        View.LetGo(front);
        Drag(new(0, 0), new(100, 0));
        Assert.Equal(0, Pivot.LocalEuler.Y, 2);
        behind.Owner.Active = false;
        Drag(new(0, 0), new(100, 0));
        Assert.Equal(30, Pivot.LocalEuler.Y, 2);
        // A preset camera locks the view that it gave, and no other.
        var (camera, target) = Preset(new(3, 1, 0), default, distance: 2);
        View.AlignHeadToPreCam(camera, target, null, false, lockHead: true);
        Seconds(0.6);
        Assert.True(View.lockHeadViewViaCamera);
        ViewManager.Instance!.GoToTheSceneInitialView();
        Assert.False(View.lockHeadViewViaCamera);
    }

    [Fact]
    public void TheLearnerStandsOnTheFloorAndNotOnTheBench()
    {
        Ground(-1.4f);
        new SceneObject("Floor") { Position = new(0, -1.3f, 0) }.Add<BoxCollider>(floor => floor.Size = new(9, 0.02f, 9)).Owner.Add<WalkArea>();
        Cube(0, -0.9f, -2, size: 0.6f);
        View.AlignHeadToView(Eye.Position, default, default, 30, null);
        Seconds(0.2);
        Rig.SwitchPersonType(true);
        Seconds(0.5);
        // Even in mid-flight: what the view was to show, it shows.
        Assert.Equal((-1.29f, 30f), (Rig.firstPersonBody!.Position.Y, View.myMainCam!.FieldOfView), (a, b) => MathF.Abs(a.Item1 - b.Item1) + MathF.Abs(a.Item2 - b.Item2) < 0.02f);
    }

    [Fact]
    public void AVolumeGreetsTheLearnerOnceHoweverHeChangesPerson()
    {
        var heard = new List<string>();
        var volume = Cube(0, 0, -2, size: 6).Add<GeneralTrigger>();
        volume.enterEvent.Add(() => heard.Add("in"));
        volume.exitEvent.Add(() => heard.Add("out"));
        Frames(3);
        foreach (var first in new[] { true, false, true })
        {
            Rig.SwitchPersonType(first);
            Seconds(0.5);
        }
        // A lesson was opened over it, and closed.
        volume.Owner.Aside = true;
        Seconds(0.5);
        volume.Owner.Aside = false;
        Seconds(0.5);
        // Its author switches it off for a while: who is in it is there still.
        volume.Enabled = false;
        Frames(3);
        volume.Enabled = true;
        Seconds(0.5);
        Assert.Equal(["in"], heard);
        Rig.firstPersonBody!.Position = new(50, 0, 0);
        Frames(3);
        Assert.Equal(["in", "out"], heard);
    }

    [Fact]
    public void KeysMoveTheViewButNotWhileSomebodyTypes()
    {
        ScriptedInput.KeyDown(Key.LeftCtrl);
        ScriptedInput.KeyDown(Key.Up);
        ScriptedInput.KeyDown(Key.Equals);
        Seconds(0.5);
        Assert.InRange(Pivot.Position.Y, 0.1f, 1);
        Assert.InRange(Pivot.Position.Z, 0.3f, 1);
        Focus.Set(new SceneObject("Field").Add<InputField>());
        var there = Pivot.Position;
        Seconds(0.5);
        Assert.Equal(there, Pivot.Position);
    }

    [Fact]
    public void ThePersonChangesWithoutAJumpAndTheLearnerStandsOnTheGround()
    {
        Ground(-1.2f);
        Drag(new(0, 0), new(100, -60));
        var (eye, look) = (Eye.Position, Eye.Euler);
        ScriptedInput.Strike(Key.W, Key.LeftCtrl, Key.LeftShift);
        Frames(3);
        Assert.True(Rig.IsFirstPerson);
        Assert.InRange(Vector3.Distance(eye, Eye.Position), 0, 0.2f);
        Seconds(0.5);
        Assert.Equal(new Vector3(eye.X, -1.2f + Ctrller.EyeHeight, eye.Z), Eye.Position, Near);
        Assert.Equal(new Vector3(0, look.Y, 0), Eye.Euler, Near);

        ScriptedInput.KeyDown(Key.W);
        Seconds(1);
        ScriptedInput.KeyUp(Key.W);
        Frames();
        Assert.Equal(eye + Eye.Forward * 2.2f, Eye.Position with { Y = eye.Y }, (a, b) => Vector3.Distance(a, b) < 0.1f);
        Drag(new(0, 0), new(50, 0));
        Assert.Equal(look.Y + 10, Eye.Euler.Y, 1);

        (eye, look) = (Eye.Position, Eye.Euler);
        Rig.SwitchPersonType(false);
        Frames();
        Assert.Equal((eye, look), (Eye.Position, Eye.Euler), (a, b) => Near(a.Item1, b.Item1) && Near(a.Item2, b.Item2));
        Assert.Equal(eye + Eye.Forward * 2, Pivot.Position, Near);
        Assert.False(Rig.firstPersonBody!.Active);

        // In mid-drag too.
        Rig.SwitchPersonType(true);
        Seconds(0.5);
        Point(0, 0);
        ScriptedInput.Press();
        Frames();
        Point(200, 0);
        Frames();
        look = Eye.Euler;
        Rig.SwitchPersonType(false);
        Frames();
        Assert.Equal(look, Eye.Euler, Near);
    }

    [Theory]
    [InlineData(false, 0.5)]
    [InlineData(true, 0.6)]
    public void TheViewGlidesToAPresetCameraAndSaysOnceThatItIsThere(bool fade, double seconds)
    {
        var (camera, target) = Preset(new(3, 1, 0), new(10, -90, 0), distance: 15);
        var told = new List<string>();
        View.AlignHeadToPreCam(camera, target, () => told.Add("first"), fade, false);
        Seconds(seconds - 0.1);
        Assert.Empty(told);
        Assert.NotEqual(new Vector3(3, 1, 0), Eye.Position, Near);
        Seconds(0.2);
        Assert.Equal(["first"], told);
        Assert.Equal((new(3, 1, 0), new(10, 270, 0)), (Eye.Position, Eye.Euler), (a, b) => Near(a.Item1, b.Item1) && Near(a.Item2, b.Item2));
        Assert.Equal(15, View.limitL.Y);

        // A second one takes over: the first is told at once, and neither twice, though the camera goes.
        View.AlignHeadToPreCam(camera, target, () => told.Add("second"), fade, false);
        Seconds(0.2);
        View.AlignHeadToView(default, new(0, 90, 0), new(2, 0, 0), 40, () => told.Add("third"));
        Assert.Equal(["first", "second"], told);
        camera.Owner.Destroy();
        Seconds(1);
        Assert.Equal(["first", "second", "third"], told);
        Assert.Equal((default, new(0, 90, 0)), (Eye.Position, Eye.Euler), (a, b) => Near(a.Item1, b.Item1) && Near(a.Item2, b.Item2));
        Assert.Equal(40, View.myMainCam!.FieldOfView, 3);
    }

    /// <summary>What is to be clicked or read may stand at its edges, and authors see it on a wide screen.</summary>
    [Theory]
    [InlineData(1920, 1080)]
    [InlineData(2560, 1080)]
    [InlineData(1280, 1024)]
    [InlineData(1024, 768)]
    public void AnyScreenShowsAllThatAViewIsToShow(int width, int height)
    {
        Engine.Base.Screen.Resize(width, height);
        Frames(2);
        var (camera, target) = Preset(new(3, 1, 0), default, distance: 2);
        camera.FieldOfView = 30;
        View.AlignHeadToPreCam(camera, target, null, false, false);
        Seconds(1);
        var (high, wide) = Seen();
        Assert.Equal(MathF.Max(16 / 9f, (float)width / height), wide, 2);
        Assert.True(high > 0.999f);
        // Nor does it jump where the view goes along with that camera.
        View.FollowingPreCam(camera, target);
        Assert.Equal((high, wide), Seen());

        (float High, float Wide) Seen()
        {
            var opening = View.myMainCam!.HalfHeight / MathF.Tan(float.DegreesToRadians(15));
            return (opening, opening * View.myMainCam.Aspect);
        }
    }

    /// <summary>Half a screen beside a text, or the whole one again: in the midst of a view, and on the way back to one.</summary>
    [Fact]
    public void AWindowOfAnotherShapeShowsTheSameFromSideToSide()
    {
        Engine.Base.Screen.Resize(1920, 1080);
        var (camera, target) = Preset(new(3, 1, 0), default, distance: 2);
        camera.FieldOfView = 30;
        View.AlignHeadToPreCam(camera, target, null, false, false);
        Seconds(1);
        var (kept, wide) = (ViewManager.Instance!.keyViewList[^1], Wide());
        Engine.Base.Screen.Resize(1080, 1080);
        Assert.Equal(wide, Wide(), 3);
        ViewManager.Instance.GotoView(kept);
        Seconds(1);
        Assert.Equal(wide, Wide(), 3);
        // One that was taken there.
        ViewManager.Instance.AddSceneInitialView();
        Engine.Base.Screen.Resize(1920, 1080);
        Assert.Equal(30, View.myMainCam!.FieldOfView, 2);
        ViewManager.Instance.GoToTheSceneInitialView();
        Seconds(1);
        Assert.Equal(30, View.myMainCam.FieldOfView, 2);

        float Wide() => View.myMainCam!.HalfHeight * View.myMainCam.Aspect;
    }

    [Fact]
    public void AModelFillsAWindowOfAnotherShapeAsWell()
    {
        Engine.Base.Screen.Resize(1080, 1080);
        var model = Cube(0, 0, 5);
        model.Add<MeshRenderer>(shown => shown.Mesh = Engine.Content.Shapes.Shape.Box(new(0.4f)));
        View.AlignGameObjectAheadOfView(model, 1, null, true);
        Seconds(2);
        var before = Share();
        Assert.InRange(before, 0.3f, 1);
        Engine.Base.Screen.Resize(1920, 1080);
        Seconds(2);
        Assert.Equal(before, Share(), 2);

        // By its front.
        float Share()
        {
            var half = model.WorldScale.Y * 0.2f;
            return half / ((Vector3.Distance(Eye.Position, model.Position) - half) * View.myMainCam!.HalfHeight);
        }
    }

    [Fact]
    public void NobodySeesAFlightThroughTheDarkNorASecondOneInItsMidst()
    {
        var cover = View.fadeRendererList[0];
        var (first, second) = (Preset(new(3, 1, 0), default, distance: 2), Preset(new(-3, 1, 0), default, distance: 2));
        View.AlignHeadToPreCam(first.Item1, first.Item2, null, true, false);
        for (var i = 0; i < 120; i++)
        {
            if (i == 30) View.AlignHeadToPreCam(second.Item1, second.Item2, null, true, false);
            var before = Eye.Position;
            Frames();
            if (Vector3.Distance(before, Eye.Position) > 1e-4f) Assert.True(cover.Enabled && cover.Material.Color.A > 0.95f, $"frame {i}: {cover.Material.Color.A}");
        }
        Assert.Equal(new Vector3(-3, 1, 0), Eye.Position, Near);
        Assert.False(cover.Enabled);
    }

    [Fact]
    public void InFirstPersonTheEyeComesToThePresetPlaceAndBackToItsHeightOnTheWay()
    {
        Ground(0);
        Rig.SwitchPersonType(true);
        Seconds(0.5);
        var (camera, target) = Preset(new(2, 0.9f, 1), new(20, 45, 0), distance: 1);
        View.AlignHeadToPreCam(camera, target, null, false, false);
        Seconds(1);
        Assert.Equal((new(2, 0.9f, 1), new(20, 45, 0)), (Eye.Position, Eye.Euler), (a, b) => Near(a.Item1, b.Item1) && Near(a.Item2, b.Item2));
        ScriptedInput.KeyDown(Key.S);
        Seconds(1.5);
        Assert.Equal(Ctrller.EyeHeight, Eye.Position.Y, 2);
    }

    [Fact]
    public void AResourceComesBeforeTheViewInAFittingSize()
    {
        var model = new SceneObject("Model") { Position = new(5, 0, 5) };
        model.Add<MeshRenderer>(shown => shown.Mesh = Engine.Content.Assets.Load<Mesh>(Engine.Content.Store.Source, "box 0.4 0.2 0.2"));
        var lamp = new SceneObject("Lamp", model).Add<Light>(light => (light.Kind, light.Range) = (LightKind.Point, 1));
        var arrived = 0;
        View.AlignGameObjectAheadOfView(model, 2, () => arrived++, true);
        Seconds(0.6);
        var k = 2 * MathF.Tan(float.DegreesToRadians(30)) * 1.5f / 0.4f;
        Assert.Equal((1, k, k), (arrived, model.LocalScale.X, lamp.Range), (a, b) => a.Item1 == b.Item1 && MathF.Abs(a.Item2 - b.Item2) + MathF.Abs(a.Item3 - b.Item3) < 1e-3f);
        var seen = Eye.PointToLocal(CtrllerUtility.GetBounds(model).Center);
        Assert.Equal(default, new Vector2(seen.X, seen.Y), (a, b) => Vector2.Distance(a, b) < 1e-3f);
        View.ScaleGameObjectAheadOfView(model, 2);
        Assert.Equal(2 * k, model.LocalScale.X, 3);
    }

    [Fact]
    public void AModelStandsWhereWindowsLeaveRoom()
    {
        var model = new SceneObject("Model");
        model.Add<MeshRenderer>(shown => shown.Mesh = Engine.Content.Assets.Load<Mesh>(Engine.Content.Store.Source, "box 0.4 0.2 0.2"));
        var list = Panel(-500, -400, 200, 900);
        View.AlignGameObjectAheadOfView(model, 0.8f, null, true);
        Seconds(1);
        Assert.Equal((200, 1000), Across());

        // What opens, moves and closes later counts as well.
        var window = Panel(200, -500, 300, 900);
        Seconds(1.5);
        Assert.Equal((200, 700), Across());
        window.Child(0).Get<Rect>()!.Offset += new Vector2(-100, 0);
        Seconds(1.5);
        Assert.Equal((200, 600), Across());
        // Whoever has come nearer stays as near.
        Eye.LocalPosition /= 2;
        var near = View.curViewL;
        window.Destroy();
        Seconds(1.5);
        Assert.True(View.curViewL < near);
        View.Owner.LocalPosition *= 2;
        list.Destroy();
        Seconds(1.5);
        Assert.Equal((0, 1000), Across());

        // The part of the screen that it fills from side to side, but for a small margin.
        (int, int) Across()
        {
            var camera = View.myMainCam!;
            var box = CtrllerUtility.GetBounds(model);
            var x = new[] { box.Min.X, box.Max.X }.SelectMany(x => new[] { box.Min.Z, box.Max.Z }.Select(z => camera.WorldToScreen(new(x, 0, z)).X)).ToArray();
            var margin = (x.Max() - x.Min()) * 0.04f / 0.92f;
            return ((int)MathF.Round((x.Min() - margin) / 5) * 5, (int)MathF.Round((x.Max() + margin) / 5) * 5);
        }
    }

    [Fact]
    public void AHighModelStaysInTheMiddleAboveALowBar()
    {
        Panel(-500, -500, 250, 70);
        Panel(-80, -500, 160, 70);
        Seconds(0.1);
        Assert.Equal(500, FreeArea.Find(0.4f).Center.X);
        // Above a high window it would be much smaller than beside it.
        Panel(-200, -500, 400, 500);
        Seconds(0.1);
        Assert.Equal(150, FreeArea.Find(0.4f).Center.X);
    }

    private static void Ground(float height)
    {
        var ground = new SceneObject("Ground") { Position = new(0, height - 0.5f, 0) };
        ground.Add<BoxCollider>(box => box.Size = new(100, 1, 100));
    }

    private static (Camera, SceneObject) Preset(Vector3 at, Vector3 turn, float distance)
    {
        var owner = new SceneObject("Actor");
        var eye = new SceneObject("Preset", owner) { Position = at, Euler = turn };
        eye.Add<Camera>();
        _ = new SceneObject("Target", eye) { LocalPosition = new(0.3f, 0, distance) };
        CtrllerUtility.ParsePreCam(owner, out var camera, out var target);
        Assert.False(camera!.Enabled);
        return (camera, target!);
    }

    private static bool Near(Vector3 a, Vector3 b) => Vector3.Distance(a, b) < 2e-3f;
}

file static class Reading
{
    public static float CheckedPitch(this OrbitHead view) => Simple3ndPSHeadByMouse.CheckAngle(view.rootObj!.LocalEuler.X);
}
