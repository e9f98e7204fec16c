using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Tests.Controllers;

public class CtrllerManagerTests : PlayerTest
{
    [Theory]
    [InlineData(InteractiveType.MouseCtrller3rdPSAtNormalPC, UIShowType.ScreenSpace, ScreenType.Panel, 1, false, 0.9f)]
    [InlineData(InteractiveType.SpaceMouseCtrllerAt3PassQuadBuffer, UIShowType.AheadOfView, ScreenType.QuadBufferStereoScreen, 2, true, 0.9f)]
    [InlineData(InteractiveType.SpaceTrackCtrllerAt3PassQuadBuffer, UIShowType.AheadOfView, ScreenType.QuadBufferStereoScreen, 1, true, 0.9f)]
    [InlineData(InteractiveType.SpaceTrackCtrllerAtScreen3SideBySide, UIShowType.AheadOfView, ScreenType.SideBySideStereoScreen, 3, false, 0.9f)]
    [InlineData(InteractiveType.Space, UIShowType.AheadOfView, ScreenType.Panel, 1, false, 0.9f)]
    [InlineData(InteractiveType.PicoVR, UIShowType.At2ndHand, ScreenType.VRHeadSet, 1, false, 0.9f)]
    [InlineData(InteractiveType.TarpanXEdge, UIShowType.At2ndHand, ScreenType.VRHeadSet, 1, false, 0.6f)]
    [InlineData(InteractiveType.None, UIShowType.ScreenSpace, ScreenType.Panel, 1, false, 0.9f)]
    [InlineData((InteractiveType)99, UIShowType.ScreenSpace, ScreenType.Panel, 1, false, 0.9f)]
    public void TheHardwareSaysHowTheInterfaceIsShown(InteractiveType type, UIShowType show, ScreenType screen, int screens, bool quad, float share)
    {
        var manager = new SceneObject().Add<CtrllerManager>(m => (m.interactiveType, m.vrUIShowTypeAtFirst) = (type, UIShowType.At2ndHand));
        Frames(2);
        Assert.Equal((show, screen, screens, quad, share),
            (manager.globalUIShowType, manager.screenType, manager.horScreenCnt, manager.isQuadStereo, CanvasShowCtrl.scaleFactor));
        Assert.Equal(type < InteractiveType.None, CtrllerManager.TryGetRig(out _));
        Assert.Empty(Errors);
    }

    [Fact]
    public void CanvasesFloatBeforeAViewThatShowsDepth()
    {
        var canvas = Canvas("Menu");
        var fixedOne = Canvas("Sign");
        fixedOne.Owner.Add<CanvasShowCtrl>(own => own.myShowType = UIShowType.AtWorldPos);
        var rig = new SceneObject("VoxelCtrller");
        var wall = new SceneObject("Wall") { Position = new(0, 0, 1.3f) };
        wall.Add<Engine.Physics.BoxCollider>(box => box.Size = new(9, 9, 0.1f));
        var manager = new SceneObject("Manager");
        rig.Parent = manager;
        rig.Add<Ctrller>(c => c.mInteractiveType = InteractiveType.SpaceMouseCtrllerAtScreen1SideBySide);
        var eye = new SceneObject("Eye", rig);
        eye.Add<Engine.Rendering.Camera>();
        eye.Add<Simple3ndPSHeadByMouse>();
        new SceneObject("Hand", rig).Add<MouseHand>(hand => hand.myRayRootTran = eye);
        manager.Add<CtrllerManager>(m => m.interactiveType = InteractiveType.VoxelCtrller);
        Assert.Same(rig, CtrllerManager.instance!.myCtrller!.Owner);
        Assert.True(canvas.InWorld && fixedOne.InWorld);
        Assert.Single(CtrllerManager.instance.allCanvasShowCtrllers);

        var placed = canvas.Owner.Get<CanvasShowCtrl>()!;
        placed.myShowType = UIShowType.AheadOfView;
        Frames();
        CanvasShowCtrl.CalCanvasDistanceAheadView(CtrllerManager.instance.myCtrller);
        CanvasShowCtrl.CalCanvasDistanceAheadView(CtrllerManager.instance.myCtrller);
        placed.UpdateCanvasPoseAheadView(true);
        // As near as the wall asks for, and as high as its share of what can be seen there.
        var distance = canvas.Owner.Position.Z;
        Assert.Equal(1.25f * 0.8f, distance, 2);
        Assert.Equal(distance * MathF.Tan(MathF.PI / 6) * 2 * 0.6f, canvas.Owner.LocalScale.Y * 1080, 3);
        // Nor does the bench at which the learner stands hide its foot.
        var bench = new SceneObject("Bench") { Position = new(0, -0.8f, 0.5f) };
        bench.Add<Engine.Physics.BoxCollider>(box => box.Size = new(9, 1, 2));
        for (var i = 0; i < 3; i++)
        {
            // Every time at the same place.
            CanvasShowCtrl.CalCanvasDistanceAheadView(CtrllerManager.instance.myCtrller);
            placed.UpdateCanvasPoseAheadView(true);
            Assert.Equal(0.3f / (MathF.Tan(MathF.PI / 6) * 0.6f) * 0.8f, canvas.Owner.Position.Z, 2);
        }
        Assert.False(CanvasShowCtrl.JudgeOffsetAhead(CtrllerManager.instance.myCtrller));
        eye.LocalEuler = new(0, 50, 0);
        Assert.True(CanvasShowCtrl.JudgeOffsetAhead(CtrllerManager.instance.myCtrller));
    }

    private static Canvas Canvas(string name)
    {
        var owner = new SceneObject(name);
        owner.Add<Rect>();
        return owner.Add<Canvas>();
    }
}
