using System.Numerics;
using Engine.Devices;
using Engine.Files;
using Engine.Input;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Tests.Controllers;

/// <summary>The stereo station, where the learner grows and shrinks before a display that stays where it is.</summary>
public sealed class StationRigTests : RigTest
{
    private readonly SimulatedDevice stylus = new() { Position = new(0, 0, -1) };

    public StationRigTests()
    {
        Tracked.Get(TrackedPart.Stylus).Driver = stylus;
        Use(InteractiveType.VoxelCtrller);
    }

    private VoxelHead View => (VoxelHead)Rig.head!;

    [Fact]
    public void TheStylusTurnsTheViewAndALockedOneStays()
    {
        var yaw = View.rootObj!.LocalEuler.Y;
        Drag(0, 0.1f);
        Assert.Equal(yaw + 10, View.rootObj.LocalEuler.Y, 0.1f);
        View.lockHeadViewViaCamera = true;
        Drag(0, 0.1f);
        Assert.Equal(yaw + 10, View.rootObj.LocalEuler.Y, 0.1f);
        View.lockHeadViewViaCamera = false;
        View.LockTranslating = true;
        var place = View.rootObj.Position;
        Drag(2, 0.1f);
        ScriptedInput.KeyDown(Engine.Input.Key.Right);
        Frames(5);
        Assert.Equal(place, View.rootObj.Position);
        // As a tour does it.
        View.rootObj.Parent!.LocalEuler = new(20, 0, 0);
        Drag(0, 0.8f);
        Assert.Equal(0, Eye.Right.Y, 1e-3f);
    }

    private void Drag(int button, float x)
    {
        stylus.Buttons[button] = true;
        Frames();
        stylus.Position += new Vector3(x, 0, 0);
        Frames();
        stylus.Buttons[button] = false;
        Frames();
    }

    [Fact]
    public void AStoredViewComesBackAsItWas()
    {
        View.FocusGameObject(Thing(new(1, 1, 1)).Owner, null, false);
        Seconds(0.6);
        Rig.thirdPersonRoot!.LocalScale = new(0.7f);
        var (eye, focus) = (Eye.Position, Rig.thirdPersonRoot.Position);
        for (var i = 0; i < 2; i++)
        {
            View.AlignHeadToView(Eye.Position, Eye.Euler, Rig.thirdPersonRoot.Position, 28, null);
            Seconds(0.6);
        }
        Assert.Equal(eye, Eye.Position, Near);
        Assert.Equal(focus, Rig.thirdPersonRoot.Position, Near);
    }

    [Fact]
    public void AModelIsAsLargeAheadWhateverTheScaleAndTheViewTurnsAboutIt()
    {
        var heights = new List<float>();
        foreach (var scale in (float[])[0.5f, 2])
        {
            Rig.thirdPersonRoot!.LocalScale = new(scale);
            var eye = Eye.Position;
            var model = new SceneObject("Model");
            model.Add<Engine.Rendering.MeshRenderer>(shown => shown.Mesh = Engine.Content.Shapes.Shape.Box(new(0.3f)));
            View.AlignGameObjectAheadOfView(model, 1, null, true);
            Seconds(1);
            Assert.Equal(eye, Eye.Position, Near);
            Assert.Equal(Rig.thirdPersonRoot.Position, model.Position, Near);
            heights.Add(model.LocalScale.X * 0.3f / Vector3.Distance(eye, model.Position));
        }
        Assert.Equal(heights[0], heights[1], 1e-3f);
    }

    /// <param name="inTour">There a drag turns the other way; the button did so, too, and "right" showed what is on the left.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void ButtonsOnTheScreenTurnAsLongAsTheyAreHeld(bool inTour)
    {
        View.InverseRotating = inTour;
        var turn = Rig.thirdPersonRoot!.LocalEuler.Y;
        View.rotRightBtn!.Owner.Get<Player.Core.RepeatButton>()!.onLongPress.Invoke();
        Assert.Equal(turn + 2, Rig.thirdPersonRoot.LocalEuler.Y, 0.01f);
    }

    [Theory]
    [InlineData(Engine.Input.Key.Plus)]
    [InlineData(Engine.Input.Key.Right)]
    [InlineData(null)]
    public void AKeyOrTheButtonForwardLeadsAsFarAtAnyFrameRate(Engine.Input.Key? key)
    {
        var ways = new List<float>();
        foreach (var frame in (double[])[1 / 60.0, 1 / 12.0])
        {
            var place = View.rootObj!.Position;
            if (key is { } held) ScriptedInput.KeyDown(held);
            else View.transZPlusBtn!.Owner.Get<Player.Core.RepeatButton>()!.OnPointerDown(new());
            for (var time = 0.0; time < 3; time += frame) Engine.Hosting.App.Frame(frame);
            if (key is { } now) ScriptedInput.KeyUp(now);
            else View.transZPlusBtn!.Owner.Get<Player.Core.RepeatButton>()!.OnPointerUp(new());
            Frames();
            ways.Add(Vector3.Distance(place, View.rootObj.Position));
        }
        Assert.All(ways, way => Assert.Equal(0.75f, way, 0.08f));
    }

    [Theory]
    [InlineData("<tx>5</tx><ty>5</ty>", "tz")]
    [InlineData("<tx>5</tx><ty>fast</ty><tz>5</tz>", "ty")]
    public void AFileWithoutOneOfItsNumbersChangesNoSpeed(string numbers, string missing)
    {
        var file = Path.Combine(Folders.Resources, "VoxelSpeed.xml");
        var kept = File.ReadAllText(file);
        try
        {
            File.WriteAllText(file, $"<root><rx>5</rx><ry>5</ry>{numbers}</root>");
            var head = new SceneObject("Head", new SceneObject("Pivot")) { LocalPosition = new(0, 0, -2) }.Add<VoxelHead>();
            Assert.Equal((Vector2.One, Vector3.One, 1f), (head.rotSpeedV2, head.trsSpeed, head.refrentDist));
            Assert.Contains(LogLines, line => line.Text.StartsWith("读取视点速度配置失败") && line.Text.EndsWith($"VoxelSpeed.xml: {missing}"));
        }
        finally { File.WriteAllText(file, kept); }
    }
}
