using System.Text;
using Engine.Base;
using Engine.Files;
using Engine.Rendering;
using Player.Core;

namespace Player.Media;

/// <summary>The pages of a deck, unpacked as files: each is decoded when it is to be seen. They stay until they are removed.</summary>
public sealed class DeckFolder
{
    /// <summary>No screen shows more of a page, and a large scan takes a gigabyte.</summary>
    public const int MostPoints = 4096;

    private const long MostBytes = 100_000_000;
    private const int LongestName = 200;

    private HeldPlace? place;
    private Task work = Task.CompletedTask;

    private DeckFolder() { }

    /// <summary>The files in the order of the pages.</summary>
    public string[] Pages { get; private set; } = [];

    private static string Root => Path.GetFullPath(Path.Combine(Folders.Working, "PPT_Temp"));

    /// <summary>Unpacks a deck on another thread; a damaged one ends the task with an exception, and what was unpacked is there.</summary>
    /// <param name="address">What the folder is called after.</param>
    public static (DeckFolder Deck, Task Unpacking) Unpack(string file, string address)
    {
        var deck = new DeckFolder();
        return (deck, deck.work = Task.Run(() => deck.Fill(file, address)));
    }

    /// <summary>Removes what players have left that were killed.</summary>
    public static Task ClearLeft() => Task.Run(() =>
    {
        foreach (var left in HeldPlace.TakeLeft(Root)) left.Remove();
    });

    /// <summary>Always directly below the root: an address must not choose what is emptied.</summary>
    public static string PlaceFor(string address)
    {
        var name = FileNames.Holdable(Address.NameWithoutEnding(address));
        var place = Path.GetFullPath(Path.Combine(Root, name));
        // Letters of escaped addresses are nine times as long as no system keeps them.
        return Encoding.UTF8.GetByteCount(name) is > 0 and <= LongestName && Path.GetDirectoryName(place) == Root ? place : Another();
    }

    /// <summary>Decodes a page on another thread; none if it is no picture.</summary>
    /// <param name="largest">Its longer side gets no more pixels.</param>
    public Task<Picture?> Decode(int page, int largest = MostPoints) => Task.Run(() => Picture.Decode(Disk.ReadBytes(Pages[page]), largest));

    public Task Remove() => work.ContinueWith(_ => place?.Remove(), TaskScheduler.Default);

    private static string Another() => Path.Combine(Root, $"qvppt_{Guid.NewGuid():N}");

    private void Fill(string file, string address)
    {
        if (Directory.Exists(file))
        {
            Pages = PagesIn(file);
            return;
        }
        // Another window or player may show a deck of this name.
        place = HeldPlace.Take(PlaceFor(address)) ?? HeldPlace.Take(Another())!;
        // What an interrupted run left there would become pages.
        if (Directory.Exists(place.Path)) Disk.Patiently(place.Path, () => Directory.Delete(place.Path, recursive: true));
        try
        {
            using var archive = Zip.Open(file);
            archive.Unpack(place.Path);
        }
        finally
        {
            if (Directory.Exists(place.Path)) Pages = PagesIn(place.Path);
        }
    }

    private static string[] PagesIn(string folder) => [.. Directory.GetFiles(folder).Where(IsUsable).Order(NaturalFileComparer.Instance)];

    private static bool IsUsable(string file)
    {
        if (new FileInfo(file).Length <= MostBytes) return true;
        Log.Error($"{file} is too large for a page and is left out");
        return false;
    }
}
