using Engine.Content;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;

namespace Engine.Tests.Interface;

public class ScrollViewTests : EngineTest
{
    private readonly ScrollView view;
    private readonly SceneObject content;
    private int clicks;

    public ScrollViewTests()
    {
        Engine.Base.Screen.Resize(1920, 1080);
        var screen = Store.Create("Element")!;
        screen.Add<Canvas>();
        view = Store.Create("ScrollView", screen)!.Get<ScrollView>()!;
        content = view.content!.Owner;
        for (var i = 0; i < 20; i++)
        {
            var row = Store.Create("Button", content)!;
            row.Get<Button>()!.onClick.Add(() => clicks++);
            row.Find("Label")!.Get<Label>()!.Text = $"第 {i} 行";
        }
        Frames(2);
    }

    private float Top => view.viewport!.WorldCorners.UpperLeft.Y - content.Child(0).Get<Rect>()!.WorldCorners.UpperLeft.Y;

    [Fact]
    public void PositionsRunFromTopToBottomAndTakeEffectAtOnce()
    {
        Assert.Equal((1f, 0f), (view.VerticalPosition, Top));
        view.VerticalPosition = 0;
        Assert.Equal(-(20 * 44 - 300), Top);
        ScriptedInput.Move(960, 540);
        ScriptedInput.Wheel(1);
        Frames();
        Assert.Equal(-(20 * 44 - 300) + 96, Top);
        view.Reveal(content.Child(0).Get<Rect>()!);
        Assert.Equal(0, Top);
        for (var i = 19; i > 3; i--) content.Child(i).Destroy();
        view.VerticalPosition = 0;
        Frames(2);
        Assert.Equal((0f, 1f), (Top, view.VerticalPosition));
    }

    [Fact]
    public void DraggingTakesThePressFromTheButtonBelow()
    {
        ScriptedInput.Move(960, 540);
        ScriptedInput.Press();
        Frames();
        ScriptedInput.Move(960, 545);
        Frames();
        Assert.Equal(0, Top);
        ScriptedInput.Move(960, 600);
        Frames();
        ScriptedInput.Release();
        Frames();
        Assert.Equal((-55, 0), (Top, clicks));
        ScriptedInput.Press();
        ScriptedInput.Release();
        Frames(2);
        Assert.Equal(1, clicks);
    }

    [Fact]
    public void GoingOnAtTheEndIsToldOnceForEachPull()
    {
        var pulls = 0;
        view.onPulledPastEnd.Add(() => pulls++);
        ScriptedInput.Move(960, 540);
        for (var i = 0; i < 5; i++)
        {
            ScriptedInput.Wheel(-1);
            Frames();
        }
        Assert.Equal((0, true), (pulls, view.VerticalPosition > 0));
        view.VerticalPosition = 0;
        ScriptedInput.Wheel(-1);
        Frames();
        Assert.Equal(1, pulls);
        ScriptedInput.Press();
        Frames();
        foreach (var y in new[] { 560, 565, 620 })
        {
            ScriptedInput.Move(960, y);
            Frames();
        }
        ScriptedInput.Release();
        Frames();
        Assert.Equal(2, pulls);
        // Up again and the end is only reached, not passed.
        ScriptedInput.Wheel(1);
        Frames();
        ScriptedInput.Wheel(-1);
        Frames();
        Assert.Equal(2, pulls);
    }
}
