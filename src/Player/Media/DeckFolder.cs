using Engine.Base;
using Engine.Files;
using Engine.Rendering;
using Player.Core;

namespace Player.Media;

/// <summary>The pages of a deck, unpacked as files: each is decoded when it is to be seen. They stay until they are removed.</summary>
public sealed class DeckFolder
{
    /// <summary>Two windows may show decks of one name.</summary>
    private static readonly HashSet<string> Used = [];

    private readonly string folder;
    private Task work = Task.CompletedTask;

    private DeckFolder(string address)
    {
        lock (Used) Used.Add(folder = PlaceFor(address));
    }

    /// <summary>The files in the order of the pages.</summary>
    public string[] Pages { get; private set; } = [];

    private static string Root => Path.GetFullPath(Path.Combine(Folders.Persistent, "PPT_Temp"));

    /// <summary>Unpacks a deck on another thread; a damaged one ends the task with an exception, and what was unpacked is there.</summary>
    /// <param name="address">What the folder is called after.</param>
    public static (DeckFolder Deck, Task Unpacking) Unpack(string file, string address)
    {
        var deck = new DeckFolder(address);
        return (deck, deck.work = Task.Run(() => deck.Unpack(file)));
    }

    /// <summary>Always directly below the root: an address must not choose what is emptied.</summary>
    public static string PlaceFor(string address)
    {
        var name = FileNames.Holdable(Address.NameWithoutEnding(address));
        var place = Path.GetFullPath(Path.Combine(Root, name));
        return name.Length > 0 && Path.GetDirectoryName(place) == Root && !Used.Contains(place) ? place : Path.Combine(Root, $"qvppt_{Time.LocalNow.Ticks}_{Used.Count}");
    }

    /// <summary>Decodes a page on another thread; none if it is no picture.</summary>
    /// <param name="largest">Its longer side gets no more pixels.</param>
    public Task<Picture?> Decode(int page, int largest = int.MaxValue) => Task.Run(() => Picture.Decode(File.ReadAllBytes(Pages[page]), largest));

    public Task Remove() => work.ContinueWith(_ =>
    {
        Empty();
        lock (Used) Used.Remove(folder);
    }, TaskScheduler.Default);

    private void Unpack(string file)
    {
        // What an interrupted run left there would become pages.
        Empty();
        if (Directory.Exists(file))
        {
            Pages = [.. Directory.GetFiles(file).Order(NaturalFileComparer.Instance)];
            return;
        }
        try
        {
            using var archive = Zip.Open(file);
            archive.Unpack(folder);
        }
        finally
        {
            if (Directory.Exists(folder)) Pages = [.. Directory.GetFiles(folder).Order(NaturalFileComparer.Instance)];
        }
    }

    private void Empty()
    {
        try { if (Directory.Exists(folder)) Directory.Delete(folder, recursive: true); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Log.Error($"The pages in {folder} cannot be removed", e); }
    }
}
