/*
 * Tests tracked devices from the driver to what they move or press: a hand with a ray that clicks
 * canvases and teleports, a stereo display's eye, a device moved by mouse and keys, and a driver
 * that throws. The constructor gives the right hand a simulated driver and builds a controller
 * with a ray in a play space. The tests then change the simulated device, step frames so that the
 * change is read, and compare positions, hits and clicks.
 */
using System.Numerics;
using Engine.Base;
using Engine.Devices;
using Engine.Input;
using Engine.Interface;
using Engine.Physics;
using Engine.Scenes;
using SkiaSharp;

namespace Engine.Tests.Devices;

public class DeviceTests : EngineTest
{
    /// <summary>
    /// Paints nothing; it is there to be hit by a pointer and to count the clicks.
    /// </summary>
    private sealed class Patch : Graphic, IPointerClickHandler
    {
        public int Clicks;

        protected internal override void Paint(SKCanvas canvas, float width, float height) { }
        public void OnPointerClick(PointerEvent pointer) => Clicks++;
    }

    /// <summary>
    /// Claims to be active with its buttons held while Read throws, so a reader that believed these
    /// properties after the failure would be noticed.
    /// </summary>
    private sealed class Broken : ITracked
    {
        public bool Active => true;
        public Vector3 Position => default;
        public Quaternion Rotation => Quaternion.Identity;
        public bool Button(int number) => true;
        public void Vibrate(int mode) { }
        public void Read() => throw new IOException("unplugged");
    }

    private readonly SimulatedDevice hand = new() { Position = new(0, 1.2f, 0) };
    /// <summary>
    /// Stands one unit back, which puts the hand at (0, 1.2, -1) in the world. The distances below
    /// are measured from there.
    /// </summary>
    private readonly SceneObject space = new("play space") { Position = new(0, 0, -1) };
    private readonly RayInteractor ray;

    public DeviceTests()
    {
        Tracked.Get(TrackedPart.RightHand).Driver = hand;
        var controller = new SceneObject("right hand", space);
        controller.Add<TrackedPose>(pose => pose.Part = TrackedPart.RightHand);
        ray = controller.Add<RayInteractor>();
    }

    /// <summary>
    /// A press and a release need a frame each, as Pressed and Released tell of a change between
    /// frames. Both are checked on the way, so a click that never reached the device fails here and
    /// not later.
    /// </summary>
    private void Click()
    {
        hand.Buttons[0] = true;
        Frames();
        Assert.True(Tracked.Get(TrackedPart.RightHand).Pressed(0));
        hand.Buttons[0] = false;
        Frames();
        Assert.True(Tracked.Get(TrackedPart.RightHand).Released(0));
    }

    [Fact]
    public void AControllerWorksCanvasesAndMeetsColliders()
    {
        // The wall is one unit deep, so its near face is at z 4.5, which is 5.5 from the hand. The
        // panel at z 3 is 4 away, and the collider hit and the interface hit are kept apart.
        var wall = new SceneObject("wall") { Position = new(0, 1, 5) };
        wall.Add<BoxCollider>();
        var panel = new SceneObject("panel") { Position = new(0, 1.2f, 3), LocalScale = new(0.001f) };
        panel.Add<Rect>(rect => rect.SizeDelta = new(1000, 500));
        panel.Add<Canvas>(canvas => canvas.InWorld = true);
        var patch = panel.Add<Patch>();
        Frames(2);
        Assert.Equal(("wall", 5.5f), (ray.Hit!.Value.Object.Name, ray.Hit.Value.Distance));
        Assert.Equal((panel, 4f), (ray.Pointer.Target, ray.Pointer.Distance));
        Click();
        Assert.Equal(1, patch.Clicks);

        // The same frame in which the hand turns away, nothing is met any more.
        hand.Rotation = Angles.FromEuler(new(0, 90, 0));
        Frames();
        Assert.Equal((null, false), (ray.Hit, ray.Pointer.IsOverInterface));
        // Facing the panel again, the hand would meet it; that nothing is met now is due to the
        // device being inactive.
        hand.Rotation = Quaternion.Identity;
        hand.Active = false;
        Frames();
        Assert.Equal((null, false), (ray.Hit, ray.Pointer.IsOverInterface));
    }

    [Fact]
    public void AClickOnTheGroundMovesThePlaySpaceUnderTheHead()
    {
        // The head stands half a unit beside the middle of the play space, so a teleport that
        // moved the space itself to the target would leave the head off by that much.
        var head = new SceneObject("head", space) { LocalPosition = new(0.5f, 1.7f, 0) };
        var manager = space.Add<InteractionManager>();
        var provider = space.Add<TeleportProvider>(made => made.Head = head);
        var floor = new SceneObject("floor") { Position = new(0, -0.5f, 0) };
        floor.Add<BoxCollider>(box => box.Size = new(20, 1, 20));
        var area = floor.Add<TeleportArea>(made => (made.Manager, made.Provider, made.InteractionLayers) = (manager, provider, ~1));
        // From height 1.2 a ray 45 degrees downwards meets the floor, whose top is at 0, 1.2
        // further on: z -1 + 1.2 = 0.2. The head must end above that point with its height of 1.7
        // unchanged.
        hand.Rotation = Angles.FromEuler(new(45, 0, 0));
        Frames(2);
        Click();
        Assert.Equal(0, Vector3.Distance(new(0, 1.7f, 0.2f), head.Position), 3);
        // A window is seen and pressed before the ground, though its lower edge stands below it.
        var window = new SceneObject("window") { Position = new(-0.5f, -0.57f, 1.97f), Euler = new(45, 0, 0), LocalScale = new(0.001f) };
        window.Add<Rect>(rect => rect.SizeDelta = new(1000, 500));
        window.Add<Canvas>(canvas => (canvas.InWorld, canvas.AlwaysInFront) = (true, true));
        var button = window.Add<Patch>();
        Frames(2);
        Click();
        // One click on the window and an unmoved head: the press must not go through to the ground
        // as well.
        Assert.Equal((1, 0f), (button.Clicks, MathF.Round(Vector3.Distance(new(0, 1.7f, 0.2f), head.Position), 3)));
        // With the window away the ray meets the floor again, but a disabled area must not
        // teleport.
        window.Active = false;
        area.Enabled = false;
        Click();
        Assert.Equal(0, Vector3.Distance(new(0, 1.7f, 0.2f), head.Position), 3);
    }

    [Fact]
    public void TheEyeBeforeADisplayMovesAndGrowsWithItsWindow()
    {
        var window = new SceneObject("window") { Position = new(1, 1, 1), Euler = new(0, 90, 0) };
        var eye = new SceneObject("eye");
        new SceneObject("display").Add<StereoDisplay>(display =>
        {
            display.Window = window.Add<ViewWindow>(view => view.ViewerScale = 2);
            display.Eye = eye;
        });
        // Without glasses the eye takes a default place 1.4 behind the window. The window is
        // turned by 90 degrees, so behind means towards smaller x: 1 - 1.4.
        Frames(2);
        Assert.Equal(0, Vector3.Distance(new(1 - 1.4f, 1, 1), eye.Position), 3);
        // The scale of 2 makes this (0, 0.2, -1) before the window. Turned by 90 degrees that is
        // (-1, 0.2, 0), and added to the window's position it gives (0, 1.2, 1).
        Tracked.Get(TrackedPart.PenGlasses).Driver = new SimulatedDevice { Position = new(0, 0.1f, -0.5f) };
        Frames();
        Assert.Equal(0, Vector3.Distance(new(0, 1.2f, 1), eye.Position), 3);
    }

    [Fact]
    public void MouseAndKeysCanMoveADevice()
    {
        // From here on the simulated device follows the scripted mouse and keys: mouse button 1
        // becomes its button 1, W moves it forwards and the pointer's place turns it.
        hand.ByHand = true;
        ScriptedInput.Move(Screen.Width / 2f, Screen.Height);
        ScriptedInput.Press(1);
        ScriptedInput.KeyDown(Key.W);
        Frames(60);
        var seen = Tracked.Get(TrackedPart.RightHand);
        Assert.True(seen.Held(1) && !seen.Held(0));
        // 330 degrees is 30 upwards, as positive angles about X point down. The angle gets a
        // tolerance, while the distance is rounded and compared exactly.
        Assert.Equal((0.5f, 330f), (MathF.Round(seen.Position.Z, 2), Angles.ToEuler(seen.Rotation).X), (a, b) => a.Item1 == b.Item1 && Math.Abs(a.Item2 - b.Item2) < 0.01f);
    }

    [Fact]
    public void ABrokenDriverIsLeftOutAndTheFramesGoOn()
    {
        Tracked.Get(TrackedPart.Pen).Driver = new Broken();
        // Two frames but a single error: the failing driver is not reported again on the second.
        Frames(2);
        Assert.Single(Errors, error => error.Contains("unplugged"));
        Assert.False(Tracked.Get(TrackedPart.Pen).Active);
    }
}
