/*
 * Opens slide decks in the content window and works them with scripted keys, wheel, mouse and a
 * hand's ray; some tests call the page range and the unpacking folder directly. Decks are built in
 * memory with page n being n pixels wide, so the width of the texture on show tells which page is
 * seen. Loading goes on over several frames, so tests wait with Until before they check. The
 * callbacks handed over in Open fill numbers, counts and closed, which show what the window
 * reported.
 */
using System.IO.Compression;
using System.Numerics;
using Engine.Files;
using Engine.Input;
using Engine.Interface;
using Engine.Net;
using Engine.Rendering;
using LocalServer;
using Player.Core;
using Player.Media;

namespace Player.Tests.Media;

public sealed class DeckTests : MediaWindowTest
{
    /// <summary>
    /// The numbers count from zero at the first page of the chosen part, not of the deck; counts
    /// holds how many pages the part has.
    /// </summary>
    private readonly List<int> numbers = [], counts = [];
    private int closed;

    /// <summary>A deck whose pages are as many pixels wide as they are numbered, and some files that are none.</summary>
    private static byte[] Deck(int pages)
    {
        using var file = new MemoryStream();
        // The archive writes its directory when it is disposed, so this block must end before the
        // bytes are taken.
        using (var zip = new ZipArchive(file, ZipArchiveMode.Create, leaveOpen: true))
        {
            // Pages go in from last to first, so a reader that trusts the order of the archive
            // would show the wrong one first.
            for (var page = pages; page > 0; page--) Add($"{page}.png", new Picture(page, 1).EncodePng());
            // Neither of these two may become a page: one lies in a subfolder and would show as
            // page 99, the other has a path that leads out of the target folder.
            Add("more/1.png", new Picture(99, 1).EncodePng());
            Add("../outside.png", [1]);

            void Add(string name, byte[] bytes)
            {
                // An archive being created allows one open entry at a time; this one is closed
                // when Add returns.
                using var entry = zip.CreateEntry(name).Open();
                entry.Write(bytes);
            }
        }
        return file.ToArray();
    }

    private static void Write(string name, int pages) => Disk.Write(Path.Combine(Folders.Persistent, name), Deck(pages));

    private QVPptWindow Open(string url, string para = "") =>
        (QVPptWindow)Windows.OpenPPTWindow(url, para, defaultMaxWindow: true, listShow: false, () => closed++, numbers.Add, counts.Add);

    /// <summary>The number of the page that is seen.</summary>
    private static int Page(QVPptWindow window) => window.mainImg.Texture?.Width ?? 0;

    /// <summary>
    /// In a deck of 10, "3-5" has 3 pages and stops at 3 and 5. "3" runs to the end, which makes 8
    /// pages, and "8-20" is cut to 8, 9 and 10. The reversed "5-3" limits nothing: it opens at page
    /// 5 and can go back to 1, but numbers count from 5, so page 10 has number 5.
    /// </summary>
    [Theory]
    // parameter, count told, first page, its number, page after "next" often, number there, page after "last" often
    [InlineData("", 10, 1, 0, 10, 9, 1)]
    [InlineData("abc", 10, 1, 0, 10, 9, 1)]
    [InlineData("3-5", 3, 3, 0, 5, 2, 3)]
    [InlineData("3", 8, 3, 0, 10, 7, 3)]
    [InlineData("8-20", 3, 8, 0, 10, 2, 8)]
    [InlineData("5-3", 10, 5, 0, 10, 5, 1)]
    public void APartOfADeckIsCountedFromItsFirstPage(string para, int count, int first, int number, int last, int lastNumber, int back)
    {
        var range = PageRange.Parse(para);
        // Pages are indices from zero here, so page 3 is index 2. Max covers a parameter that
        // yields no start.
        var page = range.Limit(Math.Max(0, range.Start), 10);
        Assert.Equal((count, first - 1, number), (range.CountOf(10), page, range.NumberOf(page)));
        // Twenty steps are more than the deck has pages, so it is Limit that stops them at the end
        // of the part.
        for (var i = 0; i < 20; i++) page = range.Limit(page + 1, 10);
        Assert.Equal((last - 1, lastNumber), (page, range.NumberOf(page)));
        for (var i = 0; i < 20; i++) page = range.Limit(page - 1, 10);
        Assert.Equal(back - 1, page);
    }

    [Fact]
    public void PagesAreTurnedByKeysWheelButtonsAndSmallPictures()
    {
        Write("a.qvppt", 12);
        var window = Open("a.qvppt", "2-11");
        Until(() => Page(window) == 2);
        Assert.Equal([10], counts);
        // Page 1 exists in the deck but lies before the part 2-11, so there is no way back from
        // page 2.
        Assert.False(window.lastPageBtn.Interactable);
        ScriptedInput.Strike(Key.PageDown);
        Until(() => Page(window) == 3);
        ScriptedInput.Move(960, 500);
        Frames();
        ScriptedInput.Wheel(-1);
        Until(() => Page(window) == 4);
        // This turn of the wheel must change nothing: the click after it leads from page 4 to 5,
        // and the numbers checked below have no further step.
        ScriptedInput.Wheel(-2);
        Seconds(0.2);
        Click(window.nextPageBtn.Owner);
        Until(() => Page(window) == 5);
        Click(window.mainImg.Owner);
        Until(() => Page(window) == 6);
        window.showHidePreview();
        Seconds(0.5);
        // The small pictures carry the page numbers of the deck, so "2" is the first page of this
        // part.
        Click(window.previewPanel.Owner.GetAllBelow<PageRow>().Find(row => row.number.Text == "2")!.Owner);
        Until(() => Page(window) == 2);
        // Page minus 2 gives the number: pages 2 to 6 are 0 to 4, and the small picture leads back
        // to 0.
        Assert.Equal([0, 1, 2, 3, 4, 0], numbers);
        // Arrows move the view, unless the slides hide it.
        ScriptedInput.Strike(Key.Right);
        // Until cannot show that nothing happens, so some time passes before the page is compared.
        Seconds(0.2);
        Assert.Equal(2, Page(window));
        window.ShowFull();
        ScriptedInput.Strike(Key.Right);
        Until(() => Page(window) == 3);
        // A finger has no keys.
        Drag(900, 500, 200, 20);
        Until(() => Page(window) == 2);
        // A stroke to the right went back, one to the left goes on. Both also rise by 20 pixels,
        // as a finger is seldom level.
        Drag(900, 500, -200, 20);
        Until(() => Page(window) == 3);
        // From a deck's folder in PPT_Temp, "../outside.png" would land in PPT_Temp itself.
        Assert.False(File.Exists(Path.Combine(Folders.Persistent, "PPT_Temp/outside.png")) || File.Exists(Path.Combine(Folders.Persistent, "outside.png")));
    }

    [Fact]
    public void ADeckOpensWhereItWasLeftAndLastChoiceWins()
    {
        Write("a.qvppt", 5);
        Write("b.pics", 3);
        var window = Open("a.qvppt");
        Until(() => Page(window) == 1);
        // Index 3 is page 4, which must be seen when this deck is opened again further down.
        window.switchPpt(3);
        // These three follow without a pause, so earlier loads may still be under way. The last
        // one must win.
        Open("b.pics");
        Open("a.qvppt");
        Open("b.pics");
        Until(() => Page(window) == 1);
        Assert.True(window.previewPanel.Shown);
        Open("a.qvppt");
        Until(() => Page(window) == 4);
        // Closed while it loads, it is loaded when it is opened again.
        Open("b.pics");
        window.closeSelf();
        Seconds(0.5);
        Open("b.pics");
        Until(() => Page(window) == 1);
        // closeSelf does not run the callback given to Open.
        Assert.Equal(0, closed);
        // Its pages went with the one before.
        Until(() => Directory.GetDirectories(Path.Combine(Folders.Persistent, "PPT_Temp")).Length == 1);
        Assert.Empty(Errors);
    }

    [Fact]
    public void ADeckOfAServerIsKeptAndADamagedOneIsFetchedAgain()
    {
        var served = Path.Combine(Folders.Persistent, "served");
        Disk.Write(Path.Combine(served, "a.qvppt"), Deck(2));
        Disk.Write(Path.Combine(served, "b.qvppt"), Deck(3));
        using var server = new FileServer(served);
        var window = Open(server.Root + "a.qvppt");
        Until(() => Page(window) == 1);

        var kept = Path.Combine(SystemSetting.cacheDir, FileCache.NameOf(server.Root + "b.qvppt"));
        var damaged = Deck(3);
        // The middle half is overwritten and the length stays: of 400 bytes, 100 to 299 would
        // become 7. The size alone cannot betray the damage.
        Array.Fill(damaged, (byte)7, damaged.Length / 4, damaged.Length / 2);
        Disk.Write(kept, damaged);
        Open(server.Root + "b.qvppt");
        // Page 1 of the deck before is already on show, so the count of 3 small pictures is what
        // proves the change.
        Until(() => Page(window) == 1 && window.previewPanel.list.Count == 3);
        Assert.Equal(Deck(3).Length, new FileInfo(kept).Length);

        server.Dispose();
        // Where nobody has a whole one, what is left of it stays.
        Disk.Write(kept, damaged);
        // With the server gone, this deck can come only from the copy kept earlier.
        Open(server.Root + "a.qvppt");
        Open(server.Root + "b.qvppt");
        Until(() => TipsWinManager.Instance!.tipsText!.Text == "文件可能已经损坏未能正常解压");
        Assert.True(File.Exists(kept));
        Open(server.Root + "a.qvppt");
        Until(() => Page(window) == 1 && window.previewPanel.list.Count == 2);
        // This deck was never fetched, so there is no copy to fall back on. The window closes with
        // its callback, and the tip names the deck without its ending.
        Open(server.Root + "c.qvppt");
        Until(() => closed == 1);
        Assert.Equal("“c”打不开：获取不到资源文件", TipsWinManager.Instance!.tipsText!.Text);
    }

    [Fact]
    public void TheWayOutOfFullScreenComesAlsoWithAHandInSpace()
    {
        Write("a.qvppt", 2);
        var window = Open("a.qvppt");
        window.ShowFull();
        // Nothing moves for three seconds, which lets the button fade out.
        Seconds(3);
        var wayBack = window.Owner.Find("LeaveFullBtn")!.Get<Group>()!;
        Assert.Equal(0, wayBack.Alpha);
        var hand = Pointers.Get(-5);
        (hand.Present, hand.Ray) = (true, new(default, Vector3.UnitZ));
        Frames(2);
        // The ray turns by about 3 degrees, which counts as a movement and brings the button back.
        hand.Ray = new(default, Vector3.Normalize(new(0.05f, 0, 1)));
        Frames(2);
        Assert.Equal(1, wayBack.Alpha);
        // It trembles, and he sees the film.
        for (var i = 0; i < 30; i++)
        {
            // The ray sways between 0.05 and 0.053, less than 0.2 degrees, for three seconds. So
            // small a movement must not keep the button on show.
            hand.Ray = new(default, Vector3.Normalize(new(0.05f + i % 2 * 0.003f, 0, 1)));
            Seconds(0.1);
        }
        Assert.Equal(0, wayBack.Alpha);
        Until(() => Page(window) == 1);
    }

    [Fact]
    public void FullScreenStaysForTheNextSlidesOrFilmOfARowOnly()
    {
        Write("a.qvppt", 2);
        var window = Open("file://" + Path.Combine(Folders.Persistent, "a.qvppt"));
        Until(() => Page(window) == 1);
        window.ShowFull();
        Frames();
        Windows.CloseAllWindow();
        // The film follows directly on the closed slides and takes over their full screen. Once it
        // is closed with its callback the row has ended, and the next deck opens in the window
        // again.
        var film = Windows.OpenVideoWindow("a.mp4");
        Assert.Equal((false, true), (window.isFull, film.isFull));
        film.closeSelfWithCallBack();
        Open("a.qvppt");
        Assert.False(window.isFull);
        // The folder of this test goes with it.
        Until(() => Page(window) == 1);
    }

    [Fact]
    public void DecksOfOneNameHaveTheirOwnPagesAndOnlyWhatNobodyHasIsCleared()
    {
        Write("a.qvppt", 2);
        Write("b/a.qvppt", 3);
        var root = Path.Combine(Folders.Persistent, "PPT_Temp");
        Disk.Write(Path.Combine(root, "killed", "1.png"), "");
        // Unpack returns the folder at once together with a task; the pages are on the disk when
        // the task has ended.
        var (first, unpacking) = DeckFolder.Unpack(Path.Combine(Folders.Persistent, "a.qvppt"), "a.qvppt");
        Until(() => unpacking.IsCompleted);
        var (second, unpackingToo) = DeckFolder.Unpack(Path.Combine(Folders.Persistent, "b/a.qvppt"), "b/a.qvppt");
        Until(() => unpackingToo.IsCompleted);
        // Both decks are still in use here, so clearing may take the folder "killed" but none of
        // theirs.
        var clearing = DeckFolder.ClearLeft();
        Until(() => clearing.IsCompleted);
        Assert.Equal((2, 3), (first.Pages.Count(File.Exists), second.Pages.Count(File.Exists)));
        Assert.False(Directory.Exists(Path.Combine(root, "killed")));
        var removing = Task.WhenAll(first.Remove(), second.Remove());
        Until(() => removing.IsCompleted);
        Assert.Empty(Directory.GetFileSystemEntries(root));
    }

    [Fact]
    public void LargeScansAreMadeSmallerAndWhatIsNoScanAnyMoreIsLeftOut()
    {
        var folder = Path.Combine(Folders.Persistent, "scans");
        Disk.Write(Path.Combine(folder, "1.png"), new Picture(5000, 10).EncodePng());
        // SetLength gives the file its size, one byte above 100 million, without content having to
        // be written.
        using (var huge = File.Create(Path.Combine(folder, "2.png"))) huge.SetLength(100_000_001);
        // There is no archive of this name; the pages come from the folder "scans".
        var window = Open("scans.qvppt");
        // Here the width is not a page number: 5000 pixels were reduced to 4096.
        Until(() => Page(window) == 4096);
        Assert.Equal(1, window.previewPanel.list.Count);
        Assert.Contains("2.png is too large", Assert.Single(Errors));
        var picture = (QVImageWindow)Windows.OpenImageWindow("scans/1.png");
        Until(() => picture.mainImg.Texture?.Width == 4096);
    }

    [Fact]
    public void AGoodDeckThatCannotBeUnpackedIsNotCalledDamaged()
    {
        // A file stands where the folder for unpacking belongs, so nothing can be created below
        // it. The deck is whole and must stay, and the tip speaks of reading and writing, not of
        // damage.
        Disk.Write(Path.Combine(Folders.Persistent, "PPT_Temp"), "in the way");
        Write("a.qvppt", 2);
        Open("a.qvppt");
        Until(() => TipsWinManager.Instance!.tipsText!.Text == "“a”打不开：文件无法读写");
        Assert.True(File.Exists(Path.Combine(Folders.Persistent, "a.qvppt")));
    }

    /// <summary>
    /// The folder takes its name from the last part of the address without the ending. "...qvppt"
    /// would leave "..", the parent folder, and ".qvppt" nothing, the root itself. As the place
    /// gets emptied, such addresses receive a made-up name that begins with "qvppt_".
    /// </summary>
    [Theory]
    [InlineData("http://a/b/lesson.qvppt", "lesson")]
    [InlineData("...qvppt", null)]
    [InlineData("http://a/b/..", null)]
    [InlineData(".qvppt", null)]
    [InlineData("", null)]
    public void WhatIsEmptiedLiesBelowTheFolderOfDecks(string address, string? name)
    {
        var (root, place) = (Path.GetFullPath(Path.Combine(Folders.Persistent, "PPT_Temp")), DeckFolder.PlaceFor(address));
        Assert.Equal(root, Path.GetDirectoryName(place));
        if (name is not null) Assert.Equal(name, Path.GetFileName(place));
        else Assert.StartsWith("qvppt_", Path.GetFileName(place));
    }
}
