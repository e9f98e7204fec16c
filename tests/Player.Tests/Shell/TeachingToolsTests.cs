using System.Numerics;
using Engine.Content;
using Engine.Files;
using Engine.Input;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Engine.Video;
using Player.Controllers;
using Player.Core;
using Player.Shell;
using Player.Tests.Controllers;

namespace Player.Tests.Shell;

/// <summary>The pen, the codes, the map and the stick.</summary>
public sealed class TeachingToolsTests : DesktopTest
{
    private static void Drag(Rect on, Vector2 from, Vector2 to)
    {
        var (low, _, high, _) = on.WorldCorners;
        Vector2 At(Vector2 share) => new(float.Lerp(low.X, high.X, share.X), float.Lerp(low.Y, high.Y, share.Y));
        ScriptedInput.Move(At(from).X, At(from).Y);
        Frames();
        ScriptedInput.Press();
        Frames();
        ScriptedInput.Move(At(to).X, At(to).Y);
        Frames();
        ScriptedInput.Release();
        Frames();
    }

    [Fact]
    public void WhatIsDrawnCanBeTakenBackHiddenAndIsGoneWhenThePenIsPutAway()
    {
        Store.Create("MainPainter");
        Frames(2);
        var (painter, clicks) = (MainPainter.Instance!, 0);
        Cube().Add<GeneralEventActor>().clickEvent.Add(() => clicks++);
        painter.StartPainter();
        Frames(2);
        var sheet = painter.surface.Owner.Get<Rect>()!;
        for (var i = 0; i < 3; i++) Drag(sheet, new(0.3f, 0.5f), new(0.6f, 0.5f + i * 0.1f));
        Assert.Equal((true, false, 0), (painter.undoButton.Interactable, painter.redoButton.Interactable, clicks));
        painter.OnUndo();
        painter.OnUndo();
        painter.OnRedo();
        painter.SwitchVisible();
        Assert.Equal(("启用", false), (painter.painterVisibleStatusText.Text, painter.surface.Owner.ActiveInHierarchy));
        painter.SwitchVisible();
        Assert.True(painter.surface.CanUndo && painter.surface.CanRedo);
        painter.ColorClick(new(1, 0, 0, 1));
        painter.opacitySlider.Value = 0.5f;
        Assert.Equal(new Color(1, 0, 0, 0.5f), painter.surface.Color);
        Assert.Equal("FF0000", Preferences.GetText("PainterBrushColor"));
        // Escape is for what lies in front: the colours, then the pen, and not for the window behind it.
        painter.OpenColorPalette();
        Drag(sheet, new(0.3f, 0.9f), new(0.6f, 0.9f));
        Assert.False(painter.colorPalette.Active);
        painter.OpenColorPalette();
        Frames(2);
        ScriptedInput.Strike(Key.Escape);
        Frames(2);
        Assert.Equal((false, true), (painter.colorPalette.Active, painter.IsOpen));
        ScriptedInput.Strike(Key.Escape);
        Frames(2);
        Assert.False(painter.surface.CanUndo || painter.IsOpen);
        Assert.Empty(Errors);
    }

    [Fact]
    public void ACodeIsReadFromItsPictureAndBeforeTheCamera()
    {
        Store.Create("SceneWindows");
        var canvas = new SceneObject("canvas");
        canvas.Add<Canvas>();
        Store.Create("QRCodeScanning", canvas);
        Frames(2);
        var (scanner, file, told, failed) = (QRCodeScanning.Instance!, Path.Combine(LearnerFolder, "码.png"), new List<string>(), new List<string>());
        QRCodeDraw.DrawQRCode("vlvropensrc|[VLVR]/titration[iani]", file, told.Add);
        Assert.Equal("已生成资源二维码，请在所选目标文件夹中查看。", told.Single());

        scanner.StartScanning(told.Add, failed.Add);
        Until(() => failed.Count == 1);
        Assert.Equal("没有找到摄像头。", failed[0]);
        scanner.LoadQRPicFromAlbum(Path.Combine(AppContext.BaseDirectory, "resources/gallery/pictures/laboratory.jpg"));
        Until(() => failed.Contains("不能正确解析该图片。"));
        scanner.LoadQRPicFromAlbum(file);
        Until(() => told.Count == 2);
        Assert.Equal("vlvropensrc|[VLVR]/titration[iani]", told[1]);

        // A film of one picture is a camera that looks at the code.
        WebCamera.Filmed = file;
        using var camera = WebCamera.Look(WebCamera.Devices[0]);
        Until(() => camera.Number > 0);
        scanner.StartScanning(told.Add, failed.Add);
        Until(() => told.Count == 3);
        Assert.Equal(told[1], told[2]);
    }

    [Theory]
    [InlineData(1024, 512, 100, 50, 4f, 4f)]
    [InlineData(1024, 1024, 100, 50, 3f, 6f)]
    public void AMapShowsWhereTheLearnerIs(int width, int height, float across, float deep, float x, float z)
    {
        var map = new SceneObject("[Map]") { Position = new(5, 0, 5) };
        map.Add<MeshRenderer>(made => (made.Mesh, made.SharedMaterial) = (Engine.Content.Shapes.Shape.Box(new(across, 0.01f, deep)), new() { MainTexture = new(width, height) }));
        Store.Create("SystemTools");
        Frames(2);
        SysMenuManager.Instance!.SetNavMapWinVisible(true);
        Frames(2);
        var window = World.First<NavMapWin>()!;
        (window.Owner.Get<Rect>()!.Width, window.Owner.Get<Rect>()!.Height) = (400, 300);
        Frames(2);
        window.InitializeMap();
        Frames(2);
        var eye = CtrllerManager.instance!.myCtrller!.head!.myMainCam!.Owner.Position;
        Assert.Equal((eye.X - 5) * x, window.avatarRT.Offset.X, 2);
        Assert.Equal((eye.Z - 5) * z, window.avatarRT.Offset.Y, 2);
    }

    [Fact]
    public void TheStickWalksAndOnlyOnePanelIsOpen()
    {
        var tools = Store.Create("SystemTools")!;
        Frames(2);
        var menu = SysMenuManager.Instance!;
        menu.SetNavMapWinVisible(true);
        menu.SetCharacterCtrlWinVisible(true);
        Assert.Equal((false, true), (menu.mapBtn.On, menu.characterCtrlBtn.On));
        menu.SwitchPerson();
        Seconds(0.5);
        Assert.Equal(("转上帝视角", "已切换到第一人称视角"), (menu.switchPersonTypeBtn.Label!.Text, menu.curPersonTypeText.Text));
        var walked = 0f;
        CtrllerManager.instance!.myCtrller!.head!.actionFPControllerWalk += way => walked += way.Y;
        Drag(menu.uJoyStick.Owner.Get<Rect>()!, new(0.5f, 0.5f), new(0.5f, 1));
        Assert.True(walked > 0);
        Assert.Equal(default, menu.uJoyStick.Axes);
        menu.HideAllFunctionPanelToOneButton();
        Assert.Equal((false, true, false), (menu.characterCtrlBtn.On, menu.foldedWin.Active, tools.Find("Tools")!.Active));
    }

    [Fact]
    public void WhatIsDrawnOverAPageComesBackWithItAsLongAsTheSlidesAreOpen()
    {
        Store.Create("MainPainter");
        Frames(2);
        var (painter, slides) = (MainPainter.Instance!, new object());
        painter.StartPainter();
        Frames(2);
        bool HasInk()
        {
            if (painter.surface.PutAside() is not { } drawn) return false;
            painter.surface.Take(drawn);
            return true;
        }
        Drag(painter.surface.Owner.Get<Rect>()!, new(0.3f, 0.5f), new(0.6f, 0.5f));
        Projection.Current.Turn(slides, 0, 1);
        Assert.False(HasInk());
        Projection.Current.Turn(slides, 1, 0);
        Assert.True(HasInk());
        Projection.Current.Turn(slides, 0, 1);
        Drag(painter.surface.Owner.Get<Rect>()!, new(0.3f, 0.5f), new(0.6f, 0.5f));
        Projection.Current.Close(slides);
        Assert.False(HasInk());
        Projection.Current.Turn(slides, 1, 0);
        Assert.False(HasInk());
        // Other slides that close, or have closed before, take nothing of what lies over the scene.
        Projection.Current.Close(slides);
        Drag(painter.surface.Owner.Get<Rect>()!, new(0.3f, 0.5f), new(0.6f, 0.5f));
        Projection.Current.Close(slides);
        Assert.True(HasInk());
        Assert.Empty(Errors);
    }

    [Fact]
    public void WhatRestsWhileThePenIsOutTakesNoInk()
    {
        Store.Create("MainPainter");
        Store.Create("MainBar");
        Frames(2);
        var (painter, desktop) = (MainPainter.Instance!, World.Find("MainBar/Bar/DesktopBtn")!);
        painter.resting = [World.Find("MainBar/Bar")];
        painter.StartPainter();
        Frames(2);
        var place = desktop.Get<Rect>()!;
        Drag(place, new(0.3f, 0.5f), new(0.6f, 0.5f));
        Assert.False(painter.surface.CanUndo || desktop.Get<Button>()!.IsInteractable);
        Drag(painter.surface.Owner.Get<Rect>()!, new(0.3f, 0.5f), new(0.6f, 0.5f));
        Assert.True(painter.surface.CanUndo);
        painter.QuitPaint();
        Assert.True(desktop.Get<Button>()!.IsInteractable);
    }
}
