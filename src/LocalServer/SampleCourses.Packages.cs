using System.IO.Compression;
using System.Text.RegularExpressions;
using System.Xml.Linq;

namespace LocalServer;

// The packages in which courses are handed on.
public static partial class SampleCourses
{
    private const int LongestName = 60;

    /// <summary>Packs each course with its files and lessons, as an author hands it on.</summary>
    /// <param name="target">Where the courses were written; the bundles lie beside it.</param>
    /// <param name="tell">Gets what stays out of each package, and why.</param>
    public static void WritePackages(AuthoredCourses authored, string target, Action<string> tell)
    {
        var (place, names) = (new PackedFolder(authored, target), new HashSet<string>(StringComparer.OrdinalIgnoreCase));
        var packed = new Dictionary<string, string>(StringComparer.OrdinalIgnoreCase);
        // One that is another author's there has been told.
        foreach (var course in authored.Courses.Where(course => place.Has(Text(course, "id") + ".course")))
        {
            var name = string.Join('_', Text(course, "name").Split(['<', '>', ':', '"', '/', '\\', '|', '?', '*']));
            // Some systems take names of 255 bytes, and most signs have three.
            if (name.Length > LongestName) name = name[..LongestName].TrimEnd();
            if (!names.Add(name) || place.IsOfOther(name + ".cpk")) names.Add(name += $" ({Text(course, "id")})");
            place.Add(name + ".cpk");
            packed[name + ".cpk"] = Text(course, "id") + ".course";
            var package = Made(place.PlaceOf(name + ".cpk"));
            authored.Try(package, () =>
            {
                // Of one that finds no room on the disk nothing is left: somebody would hand it on.
                var unfinished = package + ".part";
                try
                {
                    WritePackage(Path.Combine(target, Text(course, "id") + ".course"), name + ".cpk", unfinished, target, tell);
                    File.Move(unfinished, package, overwrite: true);
                }
                finally { File.Delete(unfinished); }
            });
        }
        // That of a course that is gone, or is called otherwise now, goes. One with mistakes stays, as the course does.
        foreach (var old in place.Own.Where(old => !packed.ContainsKey(old)).ToList())
            if (CourseIn(place.PlaceOf(old)) is { } course && (packed.ContainsValue(course) || !File.Exists(Path.Combine(target, course))))
                authored.Try(place.PlaceOf(old), () => File.Delete(place.PlaceOf(old)));
    }

    private static string? CourseIn(string package)
    {
        try
        {
            using var zip = ZipFile.OpenRead(package);
            return zip.Entries.FirstOrDefault(static entry => entry.FullName.EndsWith(".course") && !entry.FullName.Contains('/'))?.Name;
        }
        catch (Exception e) when (e is InvalidDataException or IOException or UnauthorizedAccessException) { return null; }
    }

    private static void WritePackage(string file, string name, string package, string target, Action<string> tell)
    {
        var course = XElement.Load(file);
        using var zip = new ZipArchive(File.Create(package), ZipArchiveMode.Create);
        var packed = new HashSet<string>();
        var (entries, linked) = (new HashSet<string>(), new HashSet<string>());
        var leftOut = new List<string>();
        Take(course);
        foreach (var lesson in linked.Except(packed).Order(StringComparer.Ordinal)) leftOut.Add($"{lesson} (a lesson that others link to)");
        course.Descendants("subject").Where(subject => subject.Element("src") is null).Remove();
        course.Descendants("chapter").Where(chapter => chapter.Element("subject") is null).Remove();
        course.Element("thumbnailUrl")!.Remove();
        Save(Path.GetFileName(file), course);
        if (leftOut.Count > 0) tell($"{name} leaves out: {string.Join(", ", leftOut.Distinct())}");

        // Puts what the entries name into the package, and lets them name it there.
        void Take(XElement list)
        {
            foreach (var entry in list.Descendants().Where(element => element.Attribute("url") is not null).ToList())
            {
                var url = (string)entry.Attribute("url")!;
                var path = url.StartsWith(Place, StringComparison.Ordinal) ? url[Place.Length..] : url.StartsWith("[VLVR]/", StringComparison.Ordinal) ? url["[VLVR]/".Length..] : url;
                var whole = Path.Combine(target, path.EndsWith(']') ? ".." : "", path);
                var reason = url.Contains("://") || path.EndsWith(".exe") ? "a program or an address"
                    // They would make up most of each package.
                    : AuthoredCourses.Endings["video"].Contains(Path.GetExtension(path).ToLowerInvariant()) ? "a film"
                    // Of a lesson that found no room, or that another program holds, there is an empty folder.
                    : !(path.EndsWith(']') ? BundlesOf(whole).Any() : Path.Exists(whole)) ? "there is no such file" : "";
                if (reason.Length > 0)
                {
                    leftOut.Add($"{(string?)entry.Attribute("name")} ({reason})");
                    entry.Remove();
                    continue;
                }
                entry.SetAttributeValue("url", path);
                if (!packed.Add(path)) continue;
                if (path.EndsWith(".courseline"))
                {
                    var line = XElement.Load(whole);
                    Take(line);
                    line.Elements("courseNode").Where(node => node.Element("src") is null).Remove();
                    Save(path, line);
                }
                else if (path.EndsWith(']')) AddFolder(whole, path);
                // A page has its pictures and scripts beside it, and a tour what it shows in a folder of its own.
                else if (path.EndsWith(".html")) AddFolder(Path.GetDirectoryName(whole)!, Path.GetDirectoryName(path)!.Replace('\\', '/'));
                else Add(whole, path);
                if (path.EndsWith(".pano")) AddFolder(whole[..^5] + "_PanoSrc", path[..^5] + "_PanoSrc");
            }
        }

        void AddFolder(string folder, string name)
        {
            // Whoever packs into his own folder has the lesson's list there. Players would open what he works on, and not the bundle.
            var list = name.EndsWith(']') ? Path.Combine(folder, "bundle.xml") : "";
            foreach (var part in Files(folder, "*", SearchOption.AllDirectories).Where(part => part != list)) Add(part, $"{name}/{Path.GetRelativePath(folder, part).Replace('\\', '/')}");
            if (name.EndsWith(']')) linked.UnionWith(LinksIn(folder));
        }

        // Forty pages in one folder all take it along.
        void Add(string part, string path)
        {
            if (entries.Add(path)) zip.CreateEntryFromFile(part, path, CompressionLevel.Fastest);
        }

        void Save(string path, XElement list)
        {
            using var entry = zip.CreateEntry(path).Open();
            list.Save(entry);
        }
    }

    /// <summary>The other lessons that a packed one opens.</summary>
    private static List<string> LinksIn(string lesson)
    {
        var links = new List<string>();
        foreach (var bundle in BundlesOf(lesson))
        {
            using var zip = ZipFile.OpenRead(bundle);
            foreach (var entry in zip.Entries.Where(entry => entry.Name.EndsWith(".xml", StringComparison.OrdinalIgnoreCase)))
            {
                using var text = new StreamReader(entry.Open());
                links.AddRange(Link().Matches(text.ReadToEnd()).Select(link => link.Groups[1].Value));
            }
        }
        return links;
    }

    /// <summary>One for each system.</summary>
    private static IEnumerable<string> BundlesOf(string lesson) => Files(lesson, Path.GetFileName(lesson).Replace('[', '.').TrimEnd(']'), SearchOption.AllDirectories);

    [GeneratedRegex(@"\[VLVR\]/([^""'<>|/\[\]]+\[\w+\])")]
    private static partial Regex Link();
}
