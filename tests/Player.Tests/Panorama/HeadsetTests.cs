using System.Numerics;
using Engine.Content;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Engine.Tests.Content;
using Player.Controllers;
using Player.Core;
using Player.Hub;
using Player.Panorama;

namespace Player.Tests.Panorama;

/// <summary>Who wears a headset stands in the panorama on his own feet, and its size counts.</summary>
public sealed class HeadsetTests : PlayerTest
{
    /// <summary>Those who do not walk about see all places in one size.</summary>
    [Theory]
    [InlineData("ViveVR", true)]
    [InlineData("VR", false)]
    [InlineData("TarpanXEdge", false)]
    public void TheSphereIsAsLargeAsThePlaceAndTheEyesAreInItsMiddle(string type, bool walks)
    {
        using var folder = new ContentFolder();
        SceneLoad.Add(folder.Source(("a.xml", $"""
            <Scene> <Object name="Controls"> <CtrllerManager interactiveType="VoxelCtrller" />
              <Object name="VoxelCtrller" at="4 0 5"> <Ctrller mInteractiveType="{type}" /> <Object name="Neck"> <Object name="Head" at="0 1.52 0"> <Camera fieldOfView="90" /> <Simple3ndPSHeadByMouse /> </Object> </Object> </Object>
            </Object> </Scene>
            """)), "a.xml");
        var player = Store.Create("PanoSourcePlayer")!.Get<PanoSourcePlayer>()!;
        player.airWallsGroupTran = new("Walls");
        Assert.True(CtrllerManager.TryGetHead(out var head));
        var (feet, eye) = (World.Find("VoxelCtrller")!, head.Owner);
        player.SetAvatar(feet, [eye.Get<Camera>()!]);
        foreach (var (scale, distance) in ((float, float)[])[(1, 8), (2, 16)])
        {
            player.InitializePanoNode(new() { sceneScale = scale, viewRotOffsetY = 30, viewrotOffsetX = 0, extActors = [new() { rotOffsetX = 90 }] });
            Seconds(0.5);
            var pivot = player.panoScreen.Parent!;
            Assert.True((eye.Position - pivot.Position).Length() < 0.01f);
            if (!walks) continue;
            Assert.Equal((scale / 2, player.fixedViewFov), (pivot.LocalScale.X, eye.Get<Camera>()!.FieldOfView));
            // Straight above.
            Assert.Equal(distance, ExtActorsManager.Instance!.prefabsParent.Child(0).LocalPosition.Y, 3);
        }
        Assert.Equal(!walks, player.airWallsGroupTran.Active);
        player.ClearSrc();
        Assert.Equal((new(4, 0, 5), 90f), (feet.Position, eye.Get<Camera>()!.FieldOfView));
    }

    /// <summary>Before its display, all that he sees turns and moves. He saw the place from beside its middle, by as much as he had gone in the scene, or from outside.</summary>
    [Fact]
    public void WhoeverHasGoneElsewhereAtTheStationIsInTheMiddleAndComesBack()
    {
        Launch.Current.Rig = "VoxelCtrller";
        Store.Create("DesktopControls");
        var player = Store.Create("PanoSourcePlayer")!.Get<PanoSourcePlayer>()!;
        Assert.True(CtrllerManager.TryGetHead(out var head));
        head.AlignHeadToView(new(25, 1.4f, -6), new(0, 30, 0), new(27, 1.4f, -2.5f), 60, null);
        Seconds(1);
        var (eye, place, look) = (head.Carrier, head.Carrier.Position, head.Carrier.Forward);
        player.SetAvatar(eye.Parent!.Parent!, [head.myMainCam!]);
        player.InitializePanoNode(new() { viewRotOffsetY = 0, viewrotOffsetX = 0 });
        Seconds(1);
        Assert.InRange(Vector3.Distance(eye.Position, player.panoScreen.Position), 0, 2.1f);
        Assert.Equal(1, eye.Forward.Z, 3);
        eye.Parent!.LocalEuler = new(0, 90, 0);
        player.ClearSrc();
        Assert.True(Vector3.Distance(place, eye.Position) < 0.01f && Vector3.Distance(look, eye.Forward) < 0.01f, $"{place} {eye.Position}, {look} {eye.Forward}");
    }

    /// <summary>Before the pen's display, the glass moves with him. Left after that, the tour let him go hundreds of metres beside his scene.</summary>
    [Fact]
    public void WhoeverWasElsewhereOutOfATourBeforeThePensDisplayComesBackToHisScene()
    {
        Launch.Current.Rig = "OcuviaCtrller";
        Store.Create("DesktopControls");
        var player = Store.Create("PanoSourcePlayer")!.Get<PanoSourcePlayer>()!;
        Assert.True(CtrllerManager.TryGetHead(out var head));
        head.AlignHeadToView(new(3, 1.5f, -4), new(10, -20, 0), new(2, 1.2f, -1), 60, null);
        Seconds(1);
        var eye = head.myMainCam!.Owner;
        var (place, look) = (eye.Position, eye.Forward);
        player.SetAvatar(head.Owner.Parent!, [head.myMainCam]);
        player.InitializePanoNode(new() { viewRotOffsetY = 30, viewrotOffsetX = 0 });
        Seconds(1);
        var (middle, ahead, glass) = (eye.Position, eye.Euler, head.myCtrller!.thirdPersonRoot!.Position);
        player.HidePanoSrc();
        head.AlignHeadToView(new(4, 1, 0), new(0, -90, 0), new(-2, 1, 0), 60, null);
        Seconds(1);
        // There another tour can be opened, and left again.
        var there = eye.Position;
        var wayOut = player.TakeWayOut();
        player.InitializePanoNode(new());
        Seconds(1);
        player.ClearSrc();
        player.GiveWayOut(wayOut);
        Seconds(1);
        Assert.InRange(Vector3.Distance(there, eye.Position), 0, 0.01f);
        player.SetAvatar(head.Owner.Parent!, [head.myMainCam]);
        head.AlignHeadToView(middle, ahead, glass, 60, null);
        player.ShowPanoSrc();
        Seconds(1);
        Assert.InRange(Vector3.Distance(middle, eye.Position), 0, 0.01f);
        player.ClearSrc();
        Seconds(1);
        Assert.True(Vector3.Distance(place, eye.Position) < 0.01f && Vector3.Distance(look, eye.Forward) < 0.01f, $"{place} {eye.Position}, {look} {eye.Forward}");
        // What lies behind the tour may be another lesson than the one it was opened from.
        player.SetAvatar(head.Owner.Parent!, [head.myMainCam]);
        player.InitializePanoNode(new());
        Seconds(1);
        player.ClearSrc();
        head.AlignHeadToView(new(4, 1, 0), new(0, -90, 0), new(-2, 1, 0), 60, null);
        Seconds(1);
        Assert.InRange(Vector3.Distance(there, eye.Position), 0, 0.01f);
    }

    /// <summary>They were a third as large as anywhere else.</summary>
    [Fact]
    public void WindowsAtTheStationCanBeReadInATour()
    {
        Launch.Current.Rig = "VoxelCtrller";
        BuiltInScenes.AddMain();
        Frames(2);
        Assert.True(CtrllerManager.TryGetHead(out var head));
        var opening = head.myMainCam!.FieldOfView;
        Engine.Files.Disk.Write(Path.Combine(Engine.Files.Folders.Persistent, "t.pano"), """{ "name": "t", "panoGroups": [ { "panoNodes": [ { "id": "a", "name": "a", "url": "a.png" } ] } ] }""");
        Engine.Files.Disk.Write(Path.Combine(Engine.Files.Folders.Persistent, "t_PanoSrc", "a.png"), new Picture(64, 32).EncodePng());
        ActiveSrcListManager.Instance!.LoadSrcByUrlName(Path.Combine(Engine.Files.Folders.Persistent, "t.pano"), "", "", null, null);
        Until(static () => PanoSourcePlayer.Instance!.panoScreen.Active);
        Seconds(1);
        Assert.Equal(opening, head.myMainCam.FieldOfView);
    }

    [Fact]
    public void HisWindowsGoWithHimToThePlaceWhereHeLooksElsewhere()
    {
        Launch.Current.Rig = "PicoVR";
        Store.Create("DesktopControls");
        Store.Create("SceneWindows");
        var player = Store.Create("PanoSourcePlayer")!.Get<PanoSourcePlayer>()!;
        Assert.True(CtrllerManager.TryGetHead(out var head));
        var (eye, windows) = (head.Carrier, MsgWinManager.Instance!.Owner.GetAbove<Canvas>()!.Owner);
        player.SetAvatar(eye.Parent!.Parent!, [head.myMainCam!]);
        foreach (var heading in (int[])[0, 30])
        {
            player.InitializePanoNode(new() { viewRotOffsetY = heading, viewrotOffsetX = 10 });
            Seconds(1);
            Assert.Equal(0, Maths.Angle(windows.Position - eye.Position, eye.Forward), 0.5f);
            // A tilted floor makes people fall.
            Assert.Equal(1, player.avatarTran!.Up.Y, 1e-4f);
        }
    }
}
