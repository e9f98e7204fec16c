using System.Numerics;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Hub;
using Player.Missions;
using Player.TaskFlow;

namespace Player.Tests.Missions;

/// <summary>The display with the light pen, simulated: the eye is 1 m before a screen that is 0.5 m high and turned to the right.</summary>
public sealed class PlacementTests : MissionTest
{
    private static readonly Quaternion Turn = Quaternion.CreateFromYawPitchRoll(MathF.PI / 2, 0, 0);

    private sealed class PenDisplayHead : Head
    {
        public override bool TryGetOcuviaViewFrame(out Vector3 eyePosition, out Vector3 planePosition, out Quaternion planeRotation, out float visibleHeight)
        {
            (eyePosition, planePosition, planeRotation, visibleHeight) = (new(0, 1, 0), new(1, 1, 0), Turn, 0.5f);
            return true;
        }

        // The learner does not move in these tests.
        public override void FocusGameObject(SceneObject? target, Action? done, bool immediately) { }
        protected override Action<float> MoveToPreCam(Engine.Rendering.Camera camera, SceneObject? target) => static _ => { };
        public override void AlignHeadToTarget(Vector3 position, Vector3 target, Action? done) { }
        public override void AlignHeadToView(Vector3 position, Vector3 euler, Vector3 target, float fieldOfView, Action? done) { }
    }

    private void UsePenDisplay()
    {
        Rig.head = new SceneObject("Head").Add<PenDisplayHead>();
        Rig.head.Initialize(Rig);
        CtrllerManager.instance!.interactiveType = InteractiveType.OcuviaCtrller;
    }

    /// <summary>Made smaller, nobody could read them.</summary>
    [Fact]
    public void WindowsLieOnTheGlassInFullSize()
    {
        UsePenDisplay();
        var mission = Mission(strict: true, step => step.tipsContent = "看", ["a"]);
        ResourceHost.Show(mission.Owner);
        Step(mission, "a").ShowHint();
        var flow = Store.Create("TaskStepViewer", Store.Create("ResourceHost")!.GetBelow<ResourceHost>()!.Owner)!.Get<TaskStepViewer>()!;
        flow.resource = new SceneObject("Flow").Add<TaskFlowSrc>();
        Frames(3);
        foreach (var window in new[] { mission.myCommonStepViewer!.Owner, mission.trigger2DViewer!.Owner, flow.Owner })
        {
            Assert.Equal(Vector3.One, window.LocalScale);
            Assert.Equal(0, window.LocalPosition.Length(), 1e-3f);
        }
    }

    [Fact]
    public void AWindowWithoutACanvasFloatsBeforeTheGlass()
    {
        UsePenDisplay();
        var window = new SceneObject("Window").Add<Rect>(rect => rect.SizeDelta = new(800, 600));
        OcuviaStepView.KeepInView(window);
        Assert.Equal(0, Vector3.Distance(new(0.72f, 1, 0), window.Owner.Position), 1e-4f);
        Assert.Equal(0.72f * 0.5f * 0.58f, 600 * window.Owner.LocalScale.Y, 1e-4f);
        Assert.Equal(1, MathF.Abs(Quaternion.Dot(Turn, window.Owner.Rotation)), 1e-4f);
    }

    [Theory]
    [InlineData(0.1f, 0.25f)]
    [InlineData(0.95f, 0.9f)]
    public void ThingsStayBetweenEyeAndScreen(float along, float at)
    {
        var cube = Cube();
        Assert.False(OcuviaStepView.MoveIntoView(cube, along));
        UsePenDisplay();
        Assert.True(OcuviaStepView.MoveIntoView(cube, along));
        Assert.Equal(0, Vector3.Distance(new(at, 1, 0), cube.Position), 1e-4f);
    }

    [Fact]
    public void ObjectsFillTheirShareOfTheView()
    {
        UsePenDisplay();
        var (cube, empty) = (Cube(), new SceneObject("Empty"));
        OcuviaStepView.PlaceObject(cube, 0.72f, 0.78f, 3);
        Assert.Equal(0.2808f, OcuviaStepView.MeasureHeight(cube), 1e-4f);
        OcuviaStepView.PlaceObject(empty, 0.72f, 0.78f, 2);
        Assert.Equal(0.1755f, empty.LocalScale.X, 1e-4f);
    }

    [Theory]
    [InlineData(800, 300, 0.615f, 0)]
    [InlineData(200, 300, 1, 146)]
    public void AStepWindowFitsItsRoom(float height, float offset, float scale, float moved)
    {
        var room = new SceneObject("Room").Add<Rect>(rect => rect.SizeDelta = new(1000, 600));
        var window = new SceneObject("Window", room.Owner).Add<Rect>(rect => (rect.SizeDelta, rect.Offset) = (new(400, height), new(5, offset)));
        OcuviaStepView.FitGeneratedWindow(window);
        Assert.Equal((1f, offset), (window.Owner.LocalScale.X, window.Offset.Y));
        UsePenDisplay();
        OcuviaStepView.FitGeneratedWindow(window);
        Assert.Equal(scale, window.Owner.LocalScale.X, 1e-3f);
        Assert.Equal((5f, moved), (window.Offset.X, MathF.Round(window.Offset.Y, 2)));
    }

    [Theory]
    [InlineData(false, 1.16f)]
    [InlineData(true, 1)]
    public void AControlFillsItsShareOfItsPlaceAndATitleStaysAsLargeAsItsPanelHasIt(bool isPanel, float scale)
    {
        UsePenDisplay();
        var place = new SceneObject("Place").Add<Rect>(rect => rect.SizeDelta = new(1000, 600)).Owner;
        var first = new SceneObject("First", place).Add<Rect>(rect => rect.SizeDelta = new(400, 300)).Owner;
        if (isPanel) place.Add<Stack>();
        place.Add<UIButtonTrigger>();
        Frames(2);
        Assert.Equal(scale, first.LocalScale.X, 1e-3f);
    }
}
