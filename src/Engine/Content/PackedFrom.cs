using System.Globalization;
using System.Security.Cryptography;
using System.Text;

namespace Engine.Content;

/// <summary>
/// What a packed lesson was made of: whose folder it was, and name, length and date of each file in it. It stands beside the
/// lesson, which is packed again when anything differs, also where a file was replaced by an older one.
/// </summary>
internal sealed record PackedFrom(string Author, HashSet<string> Files)
{
    /// <summary>Some discs keep dates no more exactly.</summary>
    private static readonly TimeSpan Exactness = TimeSpan.FromSeconds(2);

    public static string FileOf(string target, string lesson) => Path.Combine(target, lesson + ".made");

    /// <summary>Stands for a folder in a file that anybody may read.</summary>
    public static string NameOf(string folder) => Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes($"{Environment.MachineName}|{Path.GetFullPath(Path.TrimEndingDirectorySeparator(folder))}")))[..16];

    public static PackedFrom Read(string target, string lesson) =>
        FileOf(target, lesson) is var file && File.Exists(file) && File.ReadAllLines(file) is [var author, .. var files] ? new(author, [.. files]) : new("", []);

    /// <param name="mistakes">They are told again the next time: a line that no file has sees to that.</param>
    // Half of it, on a full disk, would leave the lesson to whoever comes next.
    public static void Write(string target, string lesson, string author, IEnumerable<KeyValuePair<string, string>> files, int mistakes) => Packer.Finish(FileOf(target, lesson), unfinished =>
    {
        File.WriteAllLines(unfinished, [author, .. files.Select(file => Line(file.Key, new(file.Value))), .. mistakes > 0 ? [$"{mistakes} - mistakes"] : (string[])[]]);
        File.Move(unfinished, FileOf(target, lesson), overwrite: true);
    });

    public bool Has(IEnumerable<KeyValuePair<string, string>> files) => Files.SetEquals(files.Select(file => Line(file.Key, new(file.Value))));

    /// <summary>Those of the lesson's files that had something in them when it was packed, and have nothing now.</summary>
    public IEnumerable<string> Emptied(IEnumerable<KeyValuePair<string, string>> files) => Filled.Intersect(files.Where(static file => new FileInfo(file.Value).Length == 0).Select(static file => file.Key));

    /// <summary>Whether what was packed had as many mistakes, and nothing that is gone now.</summary>
    public bool IsNoBetter(IEnumerable<KeyValuePair<string, string>> files, int mistakes) =>
        Files.Any(line => line == "mistakes" || line.Split(' ', 3) is [var count, "-", _] && int.Parse(count, CultureInfo.InvariantCulture) >= mistakes) && !Filled.Except(files.Select(static file => file.Key)).Any();

    private IEnumerable<string> Filled => Files.Select(static line => line.Split(' ', 3)).Where(static line => line is [not "0", not "-", _]).Select(static line => line[2]);

    /// <summary>Whether a file beside the lesson may be written anew: a school changes texts and points there.</summary>
    /// <param name="path">How the lesson's own folder calls it.</param>
    public bool MayReplace(string copy, string path, string source)
    {
        var (there, own) = (new FileInfo(copy), new FileInfo(source));
        // Earlier versions left no list: there the newer one counts. Else whoever saves his own later would undo what the school has changed.
        return (Files.Count == 0 ? there.LastWriteTimeUtc <= own.LastWriteTimeUtc : HasCopied(path, copy)) || AreSame(copy, source);
    }

    /// <summary>Whether a file is the copy that was made of one of the lesson's own, as it was then.</summary>
    public bool HasCopied(string path, string copy) => Files.Any(line => IsCopy(line, path, new(copy)));

    public static bool AreSame(string one, string other)
    {
        using FileStream a = File.OpenRead(one), b = File.OpenRead(other);
        return a.Length == b.Length && SHA256.HashData(a).AsSpan().SequenceEqual(SHA256.HashData(b));
    }

    private static string Line(string path, FileInfo file) => $"{file.Length} {file.LastWriteTimeUtc.Ticks} {path}";

    /// <summary>A copy has the date of what was copied.</summary>
    private static bool IsCopy(string line, string path, FileInfo copy) => line.Split(' ', 3) is [var length, var date, var name]
        && name == path && length == $"{copy.Length}" && long.TryParse(date, out var ticks) && (new DateTime(ticks, DateTimeKind.Utc) - copy.LastWriteTimeUtc).Duration() <= Exactness;
}
