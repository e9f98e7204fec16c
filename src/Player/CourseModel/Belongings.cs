using System.Text.RegularExpressions;
using System.Xml;
using Engine.Files;
using RARadiz;

namespace Player.CourseModel;

/// <summary>
/// The files of this machine that a course, a tour or a page needs beside itself. With them a copy opens also when the
/// original has gone.
/// </summary>
internal sealed partial class Belongings
{
    private readonly string main, home;

    /// <summary>The copy that this one replaces, if there is one. It has what has gone elsewhere since.</summary>
    private readonly string? earlier;

    /// <summary>Each file or whole folder, and its way in the copy's folder.</summary>
    private readonly Dictionary<string, string> ways = [];

    /// <summary>Courses and their parts: they name others, in the copy by their new places.</summary>
    private readonly List<(string File, XmlDocument Document)> lists = [];

    private bool startsAtHome;

    /// <summary>Reads what names others: to be called beside the frames.</summary>
    public Belongings(string file, string? earlier = null)
    {
        (main, home, this.earlier) = (file, Path.GetDirectoryName(file)!, earlier);
        Take(file);
    }

    /// <summary>The names of what is needed beside the file itself.</summary>
    public IEnumerable<string> Names => ways.Keys.Where(path => path != main).Select(path => Path.GetFileName(path));

    public static bool IsPage(string path) => path.EndsWith(".html", StringComparison.OrdinalIgnoreCase);

    /// <summary>Whether a file may need others that do not lie in a folder with its tag.</summary>
    public static bool MayHave(string file) => ResourceKind.OfAddress(file) is { IsCourse: true } or { FilesFolder.Length: > 0 } || IsPage(file);

    /// <summary>The folder around a page comes along whole, since scripts fetch what no text names; none where it is the learner's own with all that he has.</summary>
    public static string? FolderOf(string page) =>
        Path.GetDirectoryName(page) is { } folder && Path.GetFileName(folder).Length > 0 && CourseSrcUtility.Below(folder, CourseSrcUtility.CustomFolder) is null ? folder : null;

    /// <param name="folder">Gets the copy.</param>
    /// <param name="place">Where that folder will be.</param>
    public void CopyTo(string folder, string place)
    {
        foreach (var (path, way) in ways)
        {
            var copy = Path.Combine(folder, way);
            var around = Directory.CreateDirectory(Path.GetDirectoryName(copy)!).FullName;
            if (Directory.Exists(path)) CourseSrcUtility.CopyFolderToFolder(path, around, Path.GetFileName(copy));
            else CourseSrcUtility.CopyFile(path, around, Path.GetFileName(copy));
            if ((new FileInfo(path) is { Exists: true, Length: 0 } ? InEarlier(path) : EarlierOf(path) is [var only] ? only : null) is { } old) FillEmpty(copy, old);
        }
        foreach (var (file, document) in lists)
        {
            foreach (var (url, write) in NamedIn(document))
                if (Find(url, file) is { } path && WayOf(path) is { } way) write(Path.Combine(place, way).Replace('\\', '/'));
            CourseSrcUtility.SaveXmlFile(document, Path.Combine(folder, ways[file]));
        }
    }

    private static IEnumerable<(string Url, Action<string> Write)> NamedIn(XmlDocument document)
    {
        foreach (var element in document.All("//subject | //src | //courseLine | //kMap").ToList())
            if (element.GetAttribute("url") is { Length: > 0 } url) yield return (url, place => element.SetAttribute("url", place));
        if (document.First("course/thumbnailUrl") is { InnerText.Length: > 0 } cover) yield return (cover.InnerText, place => cover.InnerText = place);
    }

    private void Take(string path)
    {
        var whole = Directory.Exists(path) ? path : WholeOf(path);
        if (WayOf(whole) is not null) return;
        ways[whole] = FreeWay(whole);
        if (whole != path || Directory.Exists(path)) return;
        var kind = ResourceKind.OfAddress(path);
        // They are looked for beside it, under its name.
        if (kind.FilesFolder.Length > 0 && Path.ChangeExtension(path, null) + kind.FilesFolder is var files && (Directory.Exists(files) ? files : InEarlier(files)) is { } beside) ways[beside] = Path.ChangeExtension(ways[path], null) + kind.FilesFolder;
        if (IsPage(path)) TakeNamedByPage(path);
        if (!kind.IsCourse) return;
        var document = Disk.Patiently(path, () => Xml.Load(path), Disk.LongPatience);
        if (path == main) startsAtHome = document.DocumentElement!.GetAttribute("prefix").Equals("true", StringComparison.OrdinalIgnoreCase);
        lists.Add((path, document));
        foreach (var (url, _) in NamedIn(document))
            if (Find(url, path) is { } named) Take(named);
    }

    /// <summary>Only what keeps its way to the page: its text stays as it is.</summary>
    private void TakeNamedByPage(string page)
    {
        var text = Disk.ReadText(page);
        if (text.Length == 0 && EarlierOf(page) is [var old]) text = Disk.ReadText(old);
        foreach (Match named in InPage().Matches(text))
        {
            if (Address.Inside(Uri.UnescapeDataString(named.Groups[1].Value)) is not { Length: > 0 } way) continue;
            var file = Path.Combine(Path.GetDirectoryName(page)!, way);
            // Of a page that is only in its copy the pictures may still be here.
            if (earlier is not null && CourseSrcUtility.Below(earlier, file) is { } kept && Path.Combine(home, kept) is var here && File.Exists(here)) file = here;
            if (!File.Exists(file)) file = InEarlier(file);
            if (File.Exists(file)) Take(file);
        }
    }

    [GeneratedRegex("""\b(?:src|href|poster|data)\s*=\s*["']?([^"'>\s?#:]+)""", RegexOptions.IgnoreCase)]
    private static partial Regex InPage();

    /// <summary>The file of this machine that a list names; none for what is a server's or the program's own, and for programs, which cannot be moved.</summary>
    private string? Find(string url, string list)
    {
        url = CourseSrcUtility.ReplaceSpecialCharacter(url).Replace('\\', '/');
        if (url.StartsWith('[') && url.StartsWith(GeneralUtility.StaticRootMark, StringComparison.Ordinal) || ResourceKind.OfAddress(url) is { IsKnown: false } or { IsProgram: true }) return null;
        if (startsAtHome) url = Address.Resolve(home, url);
        url = Listed.Find(url, list);
        var found = Path.IsPathRooted(url) ? Disk.Find(url) ?? InEarlier(url) : Disk.Find(Address.Join(Folders.Persistent, url));
        return found is null ? null : Path.GetFullPath(found);
    }

    /// <summary>What the copy that this one replaces has of something that is gone here.</summary>
    private string? InEarlier(string path)
    {
        var known = EarlierOf(path);
        // Nobody can tell which of them it is.
        return known.Count < 2 ? known.FirstOrDefault() : throw new IOException($"现在找不到“{Path.GetFileName(WholeOf(path))}”，原来的副本保留。");
    }

    private List<string> EarlierOf(string path)
    {
        if (!Directory.Exists(earlier)) return [];
        if (CourseSrcUtility.Below(home, path) is { } way && Path.Combine(earlier, way) is var same && Path.Exists(same)) return [same];
        // A bundle came with the whole folder that has its tag, and a page with the one around it.
        var (whole, name) = (WholeOf(path), Path.GetFileName(WholeOf(path)));
        // What has a name that is here, too, came from here.
        return [.. Disk.Names(earlier).Concat(Disk.Names(earlier, folders: true)).Where(other => (other == name || other.EndsWith(" " + name, StringComparison.Ordinal) && int.TryParse(other[..^(name.Length + 1)], out _)) && !Path.Exists(Path.Combine(home, other)))
            .Select(other => Path.GetFullPath(Path.Combine(earlier, other, Path.GetRelativePath(whole, path))))
            .Select(found => KeepsName(name) && Directory.Exists(found) ? Path.Combine(found, name) : found).Where(Path.Exists)];
    }

    /// <summary>What comes along for the sake of a file: the folder of a bundle or a page, or only the file.</summary>
    private string WholeOf(string path) =>
        IsPage(path) && FolderOf(path) is { } around && (path == main || CourseSrcUtility.Below(around, home) is null && around != earlier) ? around : CourseSrcUtility.WholeOf(path);

    /// <summary>Whoever saves on a full disk has an empty file, and where a share is mounted lies an empty folder while it is away.</summary>
    private static void FillEmpty(string copy, string old)
    {
        if (File.Exists(copy))
        {
            if (new FileInfo(copy).Length == 0 && File.Exists(old)) CourseSrcUtility.CopyFile(old, Path.GetDirectoryName(copy)!, Path.GetFileName(copy));
        }
        else if (!Directory.Exists(copy) || !Directory.Exists(old)) return;
        else if (Directory.GetFileSystemEntries(copy) is { Length: > 0 } parts) Array.ForEach(parts, part => FillEmpty(part, Path.Combine(old, Path.GetFileName(part))));
        else CourseSrcUtility.CopyFolderToFolder(old, Path.GetDirectoryName(copy)!, Path.GetFileName(copy));
    }

    /// <summary>Where something lies in the copy, by itself or in a folder that comes along whole.</summary>
    private string? WayOf(string path)
    {
        foreach (var (taken, way) in ways)
            if (CourseSrcUtility.Below(taken, path) is { } rest) return rest == "." ? way : Path.Combine(way, rest);
        return null;
    }

    /// <summary>What lies below the original's folder keeps its way there; the others come beside it.</summary>
    private string FreeWay(string path)
    {
        if (earlier is not null && CourseSrcUtility.Below(earlier, path) is { } kept)
        {
            if (!ways.ContainsValue(kept) && !Path.Exists(Path.Combine(home, kept))) return kept;
        }
        else if (CourseSrcUtility.Below(home, path) is { } way) return way == "." ? "" : way;
        var name = Path.GetFileName(path);
        for (var (free, n) = (name, 2); ; free = KeepsName(name) ? $"{n++} {name}/{name}" : $"{n++} {name}")
            if (!ways.ContainsValue(free) && !Path.Exists(Path.Combine(home, free))) return free;
    }

    /// <summary>A quiz is called like the questions in it. Beside another one of its name, it gets a folder instead of a new name.</summary>
    private static bool KeepsName(string name) => name.EndsWith(".qzlib", StringComparison.OrdinalIgnoreCase);
}
