using System.Collections.Concurrent;

namespace Engine.Files;

// Names that are spelled otherwise than the files. A course may list thousands of files that are missing, beside thousands
// of others: the names of a folder are read once for all of them.
public static partial class Disk
{
    /// <summary>So long a folder is taken to be as it was if its time is the same, in milliseconds. Some disks do not keep that well.</summary>
    private const long Lifetime = 2000;

    /// <summary>What changes a folder within one tick of the system's clock leaves its time as it is.</summary>
    private static readonly TimeSpan Tick = TimeSpan.FromMilliseconds(50);

    private static readonly EnumerationOptions Everything = new() { AttributesToSkip = 0, IgnoreInaccessible = true };
    private static readonly ConcurrentDictionary<string, Listing> Listings = [];

    private sealed record Listing(DateTime Changed, long Read, ILookup<string, string> Names)
    {
        public bool IsOld => Environment.TickCount64 - Read > Lifetime;
    }

    private static string? Search(string folder, ReadOnlySpan<string> names)
    {
        if (names.IsEmpty) return folder;
        // The folder may hold both "Pump" and "pump"; the right one is the one that leads on.
        var exact = Path.Combine(folder, names[0]);
        if (Path.Exists(exact) && Search(exact, names[1..]) is { } found) return found;
        foreach (var name in Spellings(folder, names[0]))
            if (name != names[0] && Search(Path.Combine(folder, name), names[1..]) is { } other) return other;
        return null;
    }

    /// <summary>The names in a folder that differ from this one by the case of their letters, and the name itself.</summary>
    private static IEnumerable<string> Spellings(string folder, string name)
    {
        var info = new DirectoryInfo(folder);
        if (!info.Exists) return [];
        // A link keeps its own time, whatever becomes of the folder.
        var (changed, isSure) = (info.LastWriteTimeUtc, (info.Attributes & FileAttributes.ReparsePoint) == 0);
        if (isSure && Listings.TryGetValue(folder, out var known) && known.Changed == changed && !known.IsOld) return known.Names[name];
        // The clock may have been ahead when the folder was made.
        isSure &= (DateTime.UtcNow - changed).Duration() > Tick;
        var names = Directory.EnumerateFileSystemEntries(folder, "*", Everything).Select(path => Path.GetFileName(path));
        if (!isSure) return names.Where(other => other.Equals(name, StringComparison.OrdinalIgnoreCase)).Order(StringComparer.Ordinal).ToArray();
        foreach (var (place, old) in Listings)
            if (old.IsOld) Listings.TryRemove(place, out _);
        var listing = new Listing(changed, Environment.TickCount64, names.Order(StringComparer.Ordinal).ToLookup(other => other, StringComparer.OrdinalIgnoreCase));
        Listings[folder] = listing;
        return listing.Names[name];
    }
}
