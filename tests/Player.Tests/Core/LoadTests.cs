/*
 * Follows loads that may be given up or overtaken before they end. The first test works with the
 * handle that LoadObject and LoadText return: whoever takes the result owns it, and disposing the
 * handle removes what was not taken. The second changes the address of an AddressedImage and
 * watches its waiting and missing signs.
 */
using Engine.Content;
using Engine.Files;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;

namespace Player.Tests.Core;

public sealed class LoadTests : ContentTest
{
    /// <summary>
    /// Loaded copies are put below the loader's owner, so counting there shows whether one was left
    /// behind.
    /// </summary>
    private static SceneObject[] Pumps => [.. Loader.Owner.Children.ToArray().Where(child => child.Name == "Pump")];

    [Fact]
    public void WhatNobodyTakesGoes()
    {
        var address = Serve("Pump", "<Asset path=\"Pump.xml\" />", ("Pump.xml", "<Object name=\"Pump\" />"));
        Disk.Write(Path.Combine(Folder, "a.png"), new Picture(3, 2).EncodePng());

        using var kept = Loader.LoadObject(address, Progress.Add);
        Assert.False(kept.IsDone);
        Until(() => kept.IsDone);
        // Taking hands the copy over: the Dispose that follows leaves it alive, and a second Take
        // gives null.
        var copy = kept.Take();
        kept.Dispose();
        Assert.True(copy != null && kept.Take() == null && kept.Reason == "" && Progress[^1] == 1);

        var left = Loader.LoadObject(address);
        Until(() => left.IsDone);
        Assert.Equal(2, Pumps.Length);
        left.Dispose();
        Assert.Equal(copy, Assert.Single(Pumps));

        // Whoever is told no more need not count which choice was the last.
        var givenUp = Loader.LoadObject(address);
        givenUp.Dispose();
        using var none = Loader.LoadText(Server.Root + "none.txt");
        Until(() => none.IsDone);
        // Gives the abandoned load time to finish; without the wait a late copy would go
        // unnoticed.
        Seconds(0.5);
        Assert.Single(Pumps);
        Assert.Equal((null, "服务器上没有该文件"), (none.Take(), none.Reason));
    }

    [Fact]
    public void AnImageShowsWhatLiesAtItsAddress()
    {
        Disk.Write(Path.Combine(Folder, "a.png"), new Picture(3, 2).EncodePng());
        Disk.Write(Path.Combine(Folder, "b.png"), new Picture(5, 2).EncodePng());
        var page = Store.Create("Element")!;
        page.Add<Canvas>();
        var shown = Store.Create("AddressedImage", page)!.Get<AddressedImage>()!;
        var image = shown.Owner.Get<Image>()!;
        Assert.False(image.Enabled || shown.waiting!.Active);

        shown.Address = Server.Root + "a.png";
        Assert.True(shown.waiting!.Active);
        // Set while a.png is still on its way. The wait below lets that one arrive too, and the
        // width of 5 shows that b.png stays.
        shown.Address = Server.Root + "b.png";
        Until(() => image.Enabled);
        Seconds(0.5);
        var picture = image.Texture!;
        Assert.Equal((5, false, false), (picture.Width, shown.waiting.Active, shown.missing!.Active));

        shown.Address = Server.Root + "none.png";
        // The image owns the texture it loaded and frees it as soon as the address changes, not
        // when the next one arrives.
        Assert.True(picture.IsDisposed);
        Until(() => shown.missing.Active);
        Assert.False(image.Enabled || shown.waiting.Active);
    }
}
