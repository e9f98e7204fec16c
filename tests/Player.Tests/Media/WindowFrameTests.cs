using Engine.Input;
using Engine.Rendering;
using Player.CourseModel;
using Player.Media;

namespace Player.Tests.Media;

public sealed class WindowFrameTests : MediaWindowTest
{
    [Theory]
    [InlineData(0, 0.5f, -1, 0, MouseShape.Across)]
    [InlineData(1, 0.5f, 1, 0, MouseShape.Across)]
    [InlineData(0.5f, 0, 0, -1, MouseShape.UpAndDown)]
    [InlineData(0.5f, 1, 0, 1, MouseShape.UpAndDown)]
    [InlineData(0, 1, -1, 1, MouseShape.Falling)]
    [InlineData(1, 0, 1, -1, MouseShape.Falling)]
    [InlineData(0, 0, -1, -1, MouseShape.Rising)]
    [InlineData(1, 1, 1, 1, MouseShape.Rising)]
    public void EveryEdgeAndCornerSizesTheWindowWhileTheOppositeOnesStay(float across, float up, int x, int y, MouseShape shape)
    {
        var window = Windows.OpenTextWindow("text").Owner;
        Seconds(0.4);
        var bar = Edges(window.Find("TitleBar")!);
        Drag(bar.Left + 200, bar.Bottom + 20, 500, -200);
        var (left, bottom, right, top) = Edges(window);
        // Just inside the edge, as a person aims.
        var (atX, atY) = (left + (right - left) * across - x * 3, bottom + (top - bottom) * up - y * 3);
        Drag(atX, atY, 60 * x, 40 * y);
        Assert.Equal((left + Math.Min(0, 60 * x), bottom + Math.Min(0, 40 * y), right + Math.Max(0, 60 * x), top + Math.Max(0, 40 * y)), Edges(window));
        Assert.Equal(shape, Mouse.Shape);

        // Never smaller than it was made, and the opposite edge still stays.
        Drag(atX + 60 * x, atY + 40 * y, -400 * x, -400 * y);
        Assert.Equal((left, bottom, right, top), Edges(window));
        Mouse0();
        Assert.Equal(MouseShape.Arrow, Mouse.Shape);
    }

    [Fact]
    public void EachKindOpensInTheWindowThatItsRowNames()
    {
        var kinds = Enum.GetValues<SrcType>().Select(ResourceKind.Of).Where(kind => kind.Window.Length > 0).ToList();
        Assert.NotEmpty(kinds);
        Assert.All(kinds, kind => Assert.Equal((kind.Window, true), Windows.Open(kind.Type, "none") is { } window ? (window.Owner.Name, window.isOpen) : default));
    }

    [Fact]
    public void AWindowFillsItsPanelAndComesBack()
    {
        var window = Windows.OpenTextWindow("text").Owner;
        Seconds(0.4);
        var before = Edges(window);
        Click(window.Find("TitleBar/MaxBtn")!);
        Seconds(0.4);
        Assert.Equal((0, 0, 1920, 1080), Edges(window));
        Engine.Base.Screen.Resize(1920, 1200);
        Frames(3);
        Assert.Equal((0, 0, 1920, 1200), Edges(window));
        Engine.Base.Screen.Resize(1920, 1080);
        Click(window.Find("TitleBar/MaxBtn")!);
        Seconds(0.4);
        Assert.Equal(before, Edges(window));
    }

    [Fact]
    public void AWindowKeepsItsPlaceAndTellsItsOpenerWhenTheLearnerClosesIt()
    {
        var closed = 0;
        var window = Windows.OpenImageWindow(new Texture(new Picture(40, 20)), () => closed++).Owner;
        Seconds(0.4);
        var bar = Edges(window.Find("TitleBar")!);
        Drag(bar.Left + 100, bar.Bottom + 20, -300, -100);
        var place = Edges(window);
        Assert.Equal(bar.Left - 300, place.Left);
        Click(window.Find("TitleBar/CloseBtn")!);
        // Asked for again while it still fades, it stays.
        Windows.OpenImageWindow(new Texture(new Picture(40, 20)));
        Seconds(1);
        Assert.Equal((1, true, place), (closed, window.Active, Edges(window)));
        // Closed by the program, nobody is told.
        Windows.CloseAllWindowWithName("Window_Text");
        Assert.True(window.Get<QVWindow>()!.isOpen);
        Windows.CloseAllWindowWithName("Window_Img");
        Seconds(0.4);
        Assert.Equal((1, false), (closed, window.Active));
        // An opening without callbacks keeps the earlier ones.
        Windows.OpenImageWindow(new Texture(new Picture(40, 20)));
        Seconds(0.4);
        Click(window.Find("TitleBar/CloseBtn")!);
        Assert.Equal(2, closed);
    }

    [Fact]
    public void AWindowPushedAwayCanStillBeTakenByItsBar()
    {
        var window = Windows.OpenTextWindow("text").Owner;
        Seconds(0.4);
        var bar = Edges(window.Find("TitleBar")!);
        Drag(bar.Left + 100, bar.Bottom + 20, 5000, -5000);
        Assert.Equal((1920 - 56, 0), (Edges(window.Find("TitleBar")!).Left, Edges(window.Find("TitleBar")!).Bottom));
    }

    [Fact]
    public void OpeningAWindowOfAGroupClosesTheOthersOfThatGroup()
    {
        var manager = QVWinManager.instance!;
        var (text, image, other) = (manager.getWindow(1, WindowType.TextWindow), manager.getWindow(1, WindowType.ImageWindow), manager.getWindow(2, WindowType.TextWindow));
        Assert.NotSame(text, other);
        Assert.Same(text, manager.getWindow(1, WindowType.TextWindow));
        Assert.NotSame(manager.getWindow(WindowType.TextWindow), manager.getWindow(WindowType.TextWindow));
        text.openSelf();
        other.openSelf();
        image.openSelf();
        Seconds(0.4);
        Assert.Equal((false, true, true), (text.isOpen, image.isOpen, other.isOpen));
    }

    private static void Mouse0()
    {
        ScriptedInput.Move(5, 5);
        Frames(2);
    }
}
