using Engine.Files;
using Engine.Interface;
using Engine.Rendering;
using Engine.Tests;
using LocalServer;
using Player.Core;
using Player.CourseModel;
using Player.Media;

namespace Player.Tests.Media;

public sealed class TextAndImageTests : MediaWindowTest
{
    [Fact]
    public void APictureOfAPartIsSmallWhateverTheOneBeforeWas()
    {
        var picture = new Texture(4, 4);
        var small = Windows.OpenImageWindow(picture).Owner.Get<Rect>()!;
        Seconds(0.5);
        var size = small.Size;
        var window = Windows.Open(SrcType.Picture, "a.png")!;
        window.maxWindow();
        Seconds(0.5);
        Assert.True(small.Size.X > size.X);
        Windows.OpenImageWindow(picture);
        Seconds(0.5);
        Assert.Equal((size, false), (small.Size, window.isMaxWin));
        picture.Dispose();
    }

    [Fact]
    public void ATextIsShownFromItselfFromAFileOrWithTheReasonWhyNot()
    {
        Disk.Write(Path.Combine(Folders.Persistent, "guide.txt"), "第一步");
        var window = (QVTextWindow)Windows.OpenTextWindow("readme.TXT is no file");
        Assert.Equal("readme.TXT is no file", window.bodyText.Text);
        Windows.OpenTextWindow("guide.txt");
        Until(() => window.bodyText.Text == "第一步");
        Assert.Equal("guide", window.titleText.Text);
        Windows.OpenTextWindow("missing.txt");
        Until(() => window.bodyText.Text.StartsWith("加载文本-missing.txt失败。"));
        var size = window.bodyText.FontSize;
        window.EnlargeLetters();
        Assert.Equal(size + 1, window.bodyText.FontSize);
        for (var i = 0; i < 200; i++) window.ReduceLetters();
        Assert.True(window.bodyText.FontSize > 0);
    }

    [Fact]
    public void PicturesComeOneAfterTheOtherAndMissingOnesAreTold()
    {
        Disk.Write(Path.Combine(Folders.Persistent, "a.png"), new Picture(40, 20).EncodePng());
        Disk.Write(Path.Combine(Folders.Persistent, "c.png"), new Picture(60, 20).EncodePng());
        var window = (QVImageWindow)Windows.OpenImageWindow(["a.png", "b.png", "c.png"]);
        Until(() => window.previewPanel.list.Count == 2);
        Assert.Equal(40, window.mainImg.Texture!.Width);
        Assert.StartsWith("加载图片-b.png失败。", TipsWinManager.Instance!.tipsText!.Text);
        window.ShowNext();
        Assert.Equal((1, 40), (window.currentIndex, window.mainImg.Texture.Width));
        window.ShowNext();
        window.ShowNext();
        Assert.Equal((2, 60), (window.currentIndex, window.mainImg.Texture.Width));

        // The last choice wins, and an old picture does not stand under a new name.
        Windows.OpenImageWindow("a.png");
        Windows.OpenImageWindow("missing.png");
        Seconds(1);
        Assert.Null(window.mainImg.Texture);
    }

    [Fact]
    public void WhatWasKeptIsShownOnlyWhileTheServerDoesNotAnswer()
    {
        var served = Path.Combine(Folders.Persistent, "served");
        Disk.Write(Path.Combine(served, "news.txt"), "new");
        var server = new FileServer(served);
        var url = server.Root + "news.txt";
        Disk.Write(Path.Combine(SystemSetting.cacheDir, Engine.Net.FileCache.NameOf(url)), "old");
        var window = (QVTextWindow)Windows.OpenTextWindow(url);
        Until(() => window.bodyText.Text == "new");
        server.On("/news.txt").Answer(503);
        Windows.OpenTextWindow(url);
        Until(() => window.bodyText.Text == "old");
        server.Mend();
        Windows.OpenTextWindow(url);
        Until(() => window.bodyText.Text == "new");
        server.Dispose();
        Windows.OpenTextWindow(url);
        Until(() => window.bodyText.Text == "old");
    }
}
