using System.Buffers;

namespace Engine.Files;

/// <summary>
/// The parts of an address: a path, a web address or one of Android's content addresses, with "/" or "\" between its
/// parts. Addresses are taken literally: "#", "%", "?" and "[" are letters like others.
/// </summary>
public static class Address
{
    private static readonly char[] Strokes = ['/', '\\'];
    private static readonly SearchValues<char> SchemeLetters = SearchValues.Create("abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789+-.");

    /// <summary>What answers for addresses that begin with "content://"; none on systems without them.</summary>
    public static IContentAddresses? ContentAddresses { get; set; }

    /// <summary>Whether the address says by itself where it leads: a rooted path, a drive letter or a scheme.</summary>
    public static bool IsAbsolute(string address)
    {
        if (address.Length > 0 && Strokes.Contains(address[0])) return true;
        var colon = address.IndexOf(':');
        return colon > 0 && char.IsAsciiLetter(address[0]) && address.AsSpan(0, colon).IndexOfAnyExcept(SchemeLetters) < 0;
    }

    public static bool IsContent(string address) => address.StartsWith("content://", StringComparison.OrdinalIgnoreCase);

    /// <summary>The address itself if it is absolute, else the one below a folder.</summary>
    public static string Resolve(string folder, string address) => IsAbsolute(address) ? address : Join(folder, address);

    /// <summary>Two parts with exactly one "/" between them.</summary>
    public static string Join(string folder, string name)
    {
        if (Content(folder) is { } content) return content.Join(folder, name);
        name = name.TrimStart(Strokes);
        if (folder.Length == 0 || name.Length == 0) return folder + name;
        return folder.EndsWith("://", StringComparison.Ordinal) ? folder + name : $"{folder.TrimEnd(Strokes)}/{name}";
    }

    /// <summary>The folder that holds what the address names; empty if it has none.</summary>
    public static string Parent(string address)
    {
        if (Content(address) is { } content) return content.Parent(address);
        var root = address.IndexOf("://", StringComparison.Ordinal) + 3;
        if (root < 3) root = 0;
        address = root < address.Length ? address[..root] + address[root..].TrimEnd(Strokes) : address;
        var stroke = address.LastIndexOfAny(Strokes);
        if (stroke < root) return "";
        // "/" and "C:/" keep their stroke, without which they would mean something else.
        return stroke == 0 || address[stroke - 1] == ':' ? address[..(stroke + 1)] : address[..stroke];
    }

    /// <summary>The last part of the address.</summary>
    public static string Name(string address)
    {
        if (Content(address) is { } content) return content.Name(address);
        address = address.TrimEnd(Strokes);
        return address[(address.LastIndexOfAny(Strokes) + 1)..];
    }

    /// <summary>The last part without the ending that follows its last ".".</summary>
    public static string NameWithoutEnding(string address) => Name(address) is var name && name.LastIndexOf('.') is >= 0 and var dot ? name[..dot] : name;

    /// <summary>The ending of the last part with its "."; empty if it has none.</summary>
    public static string Ending(string address) => Name(address) is var name && name.LastIndexOf('.') is >= 0 and var dot ? name[dot..] : "";

    /// <summary>A path below some folder with "/" between its parts and without "." and ".."; none if it leads out of the folder.</summary>
    public static string? Inside(string path)
    {
        var parts = new List<string>();
        foreach (var part in path.Split(Strokes, StringSplitOptions.RemoveEmptyEntries))
        {
            if (part == ".") continue;
            if (part != "..") parts.Add(part);
            else if (parts.Count == 0) return null;
            else parts.RemoveAt(parts.Count - 1);
        }
        return string.Join('/', parts);
    }

    private static IContentAddresses? Content(string address) => IsContent(address) ? ContentAddresses : null;
}
