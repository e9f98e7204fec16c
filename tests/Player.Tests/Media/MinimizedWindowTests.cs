using Engine.Content;
using Engine.Hosting;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;
using Player.Media;

namespace Player.Tests.Media;

public sealed class MinimizedWindowTests : MediaWindowTest
{
    private static void ShowGallery()
    {
        var page = SceneLoad.Start(Store.Source, "gallery/player/media.xml");
        Until(() => page.IsDone);
        Seconds(0.5);
    }

    [Fact]
    public void ThreeWindowsAreMinimizedAndComeBack()
    {
        ShowGallery();
        var shelf = World.Find("Screen/Shelf/Texts")!;
        var manager = QVWinManager.instance!;
        var windows = new List<QVWindow>();
        // A container that keeps nothing makes a new window.
        Click(shelf);
        windows.Add(World.All<QVTextWindow>().Find(window => window.winModel == WindowModel.Disposable)!);
        for (var i = 0; i < 2; i++) windows.Add(manager.getWindow(WindowType.TextWindow));
        for (var i = 0; i < 3; i++)
        {
            windows[i].openSelf();
            windows[i].setWindowTitle("第 " + i);
        }
        Seconds(0.5);
        var places = windows.ConvertAll(window => Edges(window.Owner));
        for (var i = 2; i >= 0; i--)
        {
            Click(windows[i].minWinBtn.Owner);
            Seconds(0.5);
        }
        Assert.All(windows, window => Assert.False(window.Owner.Active));
        Assert.Equal("3", shelf.Get<MinisizeContainer>()!.cornerMark.Text);

        for (var i = 0; i < 3; i++)
        {
            ScriptedInput.Move(5, 5);
            Seconds(0.5);
            var (left, bottom, right, top) = Edges(shelf);
            ScriptedInput.Move((left + right) / 2, (bottom + top) / 2);
            Seconds(0.5);
            Click(shelf.GetAllBelow<Label>().Find(label => label.Text == "第 " + i)!.Owner);
            Seconds(0.5);
            Assert.Equal((true, true, places[i]), (windows[i].Owner.Active, windows[i].isActiveWindow, Edges(windows[i].Owner)));
        }
        Assert.False(shelf.Get<MinisizeContainer>()!.cornerMark.Owner.ActiveInHierarchy);
        // Closed, it is gone.
        Click(windows[2].closeWinBtn.Owner);
        Seconds(0.5);
        Assert.True(windows[2] == null);
        // No other window can be minimised.
        var kept = manager.getWindow(1, WindowType.TextWindow);
        kept.openSelf();
        kept.minisizeSelf();
        Seconds(0.5);
        Assert.True(kept.isOpen);
    }

    [Fact]
    public void PagesOpenInTheBrowserAndKeepALabelEach()
    {
        var opened = new List<string>();
        Launcher.Opener = opened.Add;
        var window = (QVWebWindow)Windows.OpenWebWindow(["http://a/one.html", "http://a/two.html"]);
        Seconds(0.5);
        Assert.Equal(["http://a/one.html"], opened);
        Click(window.labelBtnBox.RowOf("http://a/two.html")!);
        Assert.Equal("http://a/two.html", opened[^1]);
        // Nothing that could be a program.
        window.OpenPage("/bin/sh");
        Assert.Equal(2, opened.Count);
        Click(window.labelBtnBox.RowOf("http://a/one.html")!.Find("CloseBtn")!);
        Assert.Equal((1, 2), (window.labelBtnBox.Count, opened.Count));
        window.closeSelf();
        Seconds(0.5);
        Windows.OpenWebWindow("http://a/three.html");
        Assert.Equal(1, window.labelBtnBox.Count);
    }

    [Fact]
    public void AListOpensWhatItsEntriesHold()
    {
        ShowGallery();
        World.First<QVImageWindow>()!.closeSelf();
        Seconds(0.5);
        Click(World.Find("Screen/Samples/列表")!);
        Seconds(0.5);
        Click(World.First<QVListWindow>()!.Owner.GetAllBelow<Label>().Find(label => label.Text == "图片")!.Owner);
        Until(() => World.First<QVImageWindow>() is { } pictures && pictures.previewPanel.list.Count == 3);
    }
}
