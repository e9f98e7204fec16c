using System.Text;

namespace Engine.Files;

/// <summary>Archives and addresses that were made elsewhere hold names that Windows refuses, such as "为什么?.txt" and "con.txt".</summary>
public static class FileNames
{
    private const string Refused = "<>:\"|?*", Wide = "＜＞：＂｜？＊";

    private static readonly EnumerationOptions Like = new() { AttributesToSkip = 0, IgnoreInaccessible = true, MatchCasing = MatchCasing.CaseInsensitive };

    /// <summary>Whether names have to be exchanged; a test asks for it on other systems.</summary>
    internal static bool OfWindows { get; set; } = OperatingSystem.IsWindows();

    /// <summary>The path under which this system keeps a file: with other names where it could not hold them, the same each time.</summary>
    public static string Holdable(string path)
    {
        if (!OfWindows || path.StartsWith(@"\\?\", StringComparison.Ordinal)) return path;
        var text = new StringBuilder(path.Length);
        for (int from = 0, to; from <= path.Length; from = to + 1)
        {
            to = path.AsSpan(from).IndexOfAny('/', '\\') is >= 0 and var length ? from + length : path.Length;
            var name = path[from..to];
            text.Append(from == 0 && name is [_, ':'] ? name : Exchange(name));
            if (to < path.Length) text.Append(path[to]);
        }
        return text.ToString();
    }

    /// <summary>
    /// The whole path of a folder as the disk spells it. Windows finds it under "d:\Lessons" and "D:\lessons", and whoever is known
    /// by his folder would be somebody else each time.
    /// </summary>
    public static string Spelled(string path)
    {
        path = Path.TrimEndingDirectorySeparator(Path.GetFullPath(path));
        if (!OfWindows) return path;
        if (Path.GetDirectoryName(path) is not { } parent) return char.ToUpperInvariant(path[0]) + path[1..];
        var (around, name) = (Spelled(parent), Path.GetFileName(path));
        // Of some folders, such as those that hold everybody's, nobody gets a list.
        return (Directory.Exists(around) ? Directory.GetDirectories(around, name, Like).FirstOrDefault() : null) ?? Path.Combine(around, name);
    }

    private static string Exchange(string name)
    {
        if (name is "" or "." or "..") return name;
        var letters = name.ToCharArray();
        for (var i = 0; i < letters.Length; i++)
            if (Refused.IndexOf(letters[i]) is >= 0 and var sign) letters[i] = Wide[sign];
            else if (letters[i] < ' ') letters[i] = '_';
        // Windows drops these without a word, and so would mix up two files.
        if (letters[^1] is '.' or ' ') letters[^1] = '_';
        name = new(letters);
        var stem = name.Split('.')[0];
        return IsDevice(stem.TrimEnd()) ? $"{stem}_{name[stem.Length..]}" : name;
    }

    private static bool IsDevice(string name) => name.ToUpperInvariant() is "CON" or "PRN" or "AUX" or "NUL" or ['C', 'O', 'M', >= '0' and <= '9'] or ['L', 'P', 'T', >= '0' and <= '9'];
}
