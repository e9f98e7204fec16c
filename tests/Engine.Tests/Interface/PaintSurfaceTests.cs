using System.Numerics;
using Engine.Base;
using Engine.Input;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Tests.Interface;

public class PaintSurfaceTests : EngineTest
{
    private readonly PaintSurface sheet;

    public PaintSurfaceTests()
    {
        Screen.Resize(1920, 1080);
        var screen = new SceneObject("screen");
        screen.Add<Rect>();
        screen.Add<Canvas>();
        var paper = new SceneObject("paper", screen);
        paper.Add<Rect>(rect => rect.Dock = "fill");
        sheet = paper.Add<PaintSurface>(made => (made.Color, made.BrushSize) = (Color.White, 12));
        Frames(2);
    }

    /// <summary>All of it happens before the next frame.</summary>
    private static void Flick(params ReadOnlySpan<Vector2> way)
    {
        ScriptedInput.Move(way[0].X, way[0].Y);
        ScriptedInput.Press();
        foreach (var place in way[1..]) ScriptedInput.Move(place.X, place.Y);
        ScriptedInput.Release();
        Frames(4);
    }

    private static bool IsDrawn(float x, float y)
    {
        var picture = ScreenPicture.Take(Color.Black);
        return picture.Pixels[((picture.Height - 1 - (int)y) * picture.Width + (int)x) * 4] > 128;
    }

    [Fact]
    public void AQuickHandLosesNoCornerAndNoEnd()
    {
        Flick(new(400, 300), new(600, 700), new(800, 300), new(900, 300));
        Assert.True(IsDrawn(500, 500) && IsDrawn(600, 700) && IsDrawn(700, 500) && IsDrawn(898, 300));
        Assert.False(IsDrawn(600, 300));
    }

    [Fact]
    public void ADrawingStaysWithThePictureWhenTheWindowGetsAnotherShape()
    {
        Flick(new(1160, 540), new(1160, 640));
        Flick(new(760, 540), new(760, 640));
        sheet.Undo();
        Screen.Resize(1200, 540);
        Frames(2);
        Assert.True(IsDrawn(700, 300));
        Flick(new(600, 200), new(600, 240));
        Assert.True(IsDrawn(700, 300) && IsDrawn(600, 220));
        Screen.Resize(1200, 1080);
        Frames(2);
        Flick(new(100, 100), new(100, 140));
        Assert.True(IsDrawn(725, 570) && IsDrawn(600, 480) && IsDrawn(100, 120));
        sheet.Undo();
        sheet.Undo();
        Frames();
        Assert.True(IsDrawn(725, 570) && !IsDrawn(600, 480) && !IsDrawn(100, 120));
        sheet.Undo();
        Frames();
        Assert.False(IsDrawn(725, 570) || sheet.CanUndo);
        sheet.Redo();
        Frames();
        Assert.True(IsDrawn(725, 570));
    }
}
