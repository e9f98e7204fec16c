using System.Security.Cryptography;
using System.Text;

namespace LocalServer;

/// <summary>
/// A folder into which several authors pack their courses, each from a folder of his own. What one of them has put there no
/// other one replaces by something else: two may well call their first text alike. Each has a list of his own there.
/// </summary>
internal sealed class PackedFolder
{
    public const string Packages = "packages";

    private const string OfCourse = ".course", OfPackage = ".cpk";

    private readonly AuthoredCourses authored;
    private readonly string target, list;
    private readonly bool isInPlace;
    private readonly HashSet<string> earlier, ofOthers = new(StringComparer.OrdinalIgnoreCase), written = new(StringComparer.OrdinalIgnoreCase), refused = new(StringComparer.OrdinalIgnoreCase);

    public PackedFolder(AuthoredCourses authored, string target)
    {
        (this.authored, this.target, isInPlace) = (authored, target, Path.GetFullPath(target) == Path.GetFullPath(authored.Folder));
        Directory.CreateDirectory(target);
        list = ListOf(Path.GetFullPath(authored.Folder));
        // Earlier versions knew him by another name where he had written a separator behind the folder's.
        if (ListOf(Path.GetFullPath(authored.Folder) + Path.DirectorySeparatorChar) is var second && File.Exists(second))
        {
            File.AppendAllLines(list, File.ReadAllLines(second));
            File.Delete(second);
        }
        // Earlier versions had one list for all, of whoever had packed last.
        if (Path.Combine(target, "written.txt") is var last && !File.Exists(list) && File.Exists(last) && File.ReadAllLines(last).Intersect(Courses).Any()) File.Move(last, list);
        earlier = new(File.Exists(list) ? File.ReadAllLines(list) : [], StringComparer.OrdinalIgnoreCase);
        foreach (var other in ListsOfOthers) ofOthers.UnionWith(File.ReadAllLines(other));
    }

    private IEnumerable<string> ListsOfOthers => Directory.GetFiles(target, "written-*.txt").Where(other => Path.GetFileName(other) != Path.GetFileName(list));

    private string ListOf(string folder) => Path.Combine(target, $"written-{Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes($"{Environment.MachineName}|{folder}")))[..8]}.txt");

    private IEnumerable<string> Courses => authored.Courses.Select(static course => (string)course["id"]! + OfCourse);

    /// <summary>
    /// Removes the courses that this author put here before and has deleted from his folder; each is told. That it cannot be read
    /// now, or that something in it is missing, is no proof of that: mistakes are mended, and shares come back.
    /// </summary>
    public void Forget()
    {
        var there = Directory.EnumerateFileSystemEntries(authored.Folder).Select(Path.GetFileName).ToHashSet(StringComparer.OrdinalIgnoreCase);
        foreach (var old in earlier.Where(static entry => entry.EndsWith(OfCourse) && !entry.Contains('/')).Except(Courses, StringComparer.OrdinalIgnoreCase).ToList())
        {
            var (file, source) = (Path.Combine(target, old), Path.ChangeExtension(old, ".json"));
            if (!File.Exists(file)) continue;
            // Where a share is mounted lies an empty folder while it is away.
            if (there.Count == 0) authored.Tell($"{old} stays there as it was: your folder is empty, as where a share is away. If it is to go, delete {file}");
            else if (there.Contains(source)) authored.Note($"{old} stays there as it was, until {source} has no mistakes");
            else
            {
                authored.Try(file, () => File.Delete(file));
                if (!File.Exists(file)) authored.Note($"{old} is removed there: {source} is gone from your folder");
            }
        }
    }

    /// <summary>Makes a file there, unless another author has put something else in its place; that is told.</summary>
    /// <param name="path">From the folder on, with "/" between the names.</param>
    /// <param name="write">Gets the place to write to.</param>
    public void Put(string path, Action<string> write)
    {
        path = path.Replace('\\', '/');
        var (file, unfinished) = (Path.Combine(target, path), Path.Combine(target, path + ".part"));
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        try
        {
            write(unfinished);
            // What came from a disc or a share is often write-protected, and its copy could not be replaced.
            File.SetAttributes(unfinished, FileAttributes.Normal);
            // What has not changed keeps its date: nobody downloads it again.
            if (File.Exists(file) && AreSame(unfinished, file)) Note(path);
            // Whoever packs into his own folder has other pictures there.
            else if (File.Exists(file) && (IsOfOther(path) || isInPlace && !Has(path)))
            {
                refused.Add(path);
                authored.Tell($"{path} is there already, {(isInPlace ? "as a file of yours" : "from another author")}, and differs: call yours otherwise, or put it into a folder of its own. If yours is to take its place, delete {file}");
            }
            else
            {
                if (File.Exists(file))
                {
                    // The samples on a server belong to nobody, and classes may be examined with them. Whoever begins with a colleague's
                    // course has his quizzes, and packing tells him nothing while they are the same.
                    if (CourseOfOther(path) is { } course)
                        authored.Note(Has(path)
                            ? $"{path} has changed also for the learners of {course}, which is not in your folder and shows it. If they are to keep the earlier one, call yours otherwise, and put that back"
                            : $"{path} was there already and is yours now, also in {course}, which is not in your folder. If its learners are to keep theirs, call yours otherwise, and put the earlier one back");
                    File.SetAttributes(file, FileAttributes.Normal);
                }
                File.Move(unfinished, file, overwrite: true);
                // At once: what lies there when this is cut off is his all the same.
                Add(path);
                written.Add(path);
            }
        }
        finally { File.Delete(unfinished); }
    }

    public void Copy(string source, string path)
    {
        var (there, own) = (new FileInfo(Path.Combine(target, path)), new FileInfo(source));
        // A copy has the date of its original, and films are long.
        if (there.Exists && (there.Length, there.LastWriteTimeUtc) == (own.Length, own.LastWriteTimeUtc)) Note(path.Replace('\\', '/'));
        // Whoever saves on a full disk has an empty file.
        else if (there is { Exists: true, Length: > 0 } && own.Length == 0) authored.Tell($"{path} stays there as it was: yours is empty now");
        else Put(path, place => File.Copy(source, place, overwrite: true));
    }

    /// <summary>Whether an author has something there, since he packed last.</summary>
    public bool Has(string path) => earlier.Contains(path);

    /// <summary>Whether another author has something there.</summary>
    public bool IsOfOther(string path) => ofOthers.Contains(path) && !earlier.Contains(path);

    public IEnumerable<string> CoursesOfOthers => ofOthers.Where(path => path.EndsWith(OfCourse) && IsOfOther(path) && File.Exists(PlaceOf(path)));

    /// <summary>A course there that shows a file and is not this author's, nor is the file; none if there is no such course.</summary>
    public string? OtherThatShows(string path) => Has(path) ? null : CourseOfOther(path);

    private string? CourseOfOther(string path) => Directory.GetFiles(target, "*" + OfCourse).Select(static file => Path.GetFileName(file)).Except(Courses, StringComparer.OrdinalIgnoreCase)
        .FirstOrDefault(course => !Has(course) && File.ReadAllText(PlaceOf(course)).Contains($"/{path}\"", StringComparison.OrdinalIgnoreCase));

    /// <summary>Whether what was to lie there was refused, since something else of another author does; of a tour and a page also what they show.</summary>
    public bool IsRefused(string path) => refused.Contains(path)
        || (path.EndsWith(".pano") ? path[..^5] + "_PanoSrc/" : path.EndsWith(".html", StringComparison.OrdinalIgnoreCase) ? path[..(path.LastIndexOf('/') + 1)] : "") is { Length: > 0 } shown && refused.Any(other => other.StartsWith(shown, StringComparison.OrdinalIgnoreCase));

    /// <summary>The packages that this author has there.</summary>
    public IEnumerable<string> Own => earlier.Where(entry => IsPackage(entry) && File.Exists(PlaceOf(entry)));

    public string PlaceOf(string path) => Path.Combine(target, IsPackage(path) ? Packages : "", path);

    /// <summary>Notes what this author has there from now on.</summary>
    public void Add(string path)
    {
        if (earlier.Add(path)) File.AppendAllLines(list, [path]);
    }

    /// <summary>Keeps the list of what this author has there. What was not written now is there as it was, and courses that stay show it.</summary>
    public void Keep()
    {
        // Whoever carries his courses on a stick, or has a new machine, is somebody else here.
        foreach (var other in ListsOfOthers.Where(other => File.ReadAllLines(other).Any(refused.Contains)))
            authored.Note($"if you are that other author, and have packed from another folder or machine, delete {other} and pack again");
        var unfinished = list + ".part";
        try
        {
            File.WriteAllLines(unfinished, written.Union(earlier.Where(path => File.Exists(PlaceOf(path)))).Order(StringComparer.Ordinal));
            File.Move(unfinished, list, overwrite: true);
        }
        finally { File.Delete(unfinished); }
    }

    private static bool IsPackage(string path) => path.EndsWith(OfPackage) && !path.Contains('/');

    private void Note(string path)
    {
        if (!IsOfOther(path)) written.Add(path);
    }

    private static bool AreSame(string one, string other)
    {
        using FileStream a = File.OpenRead(one), b = File.OpenRead(other);
        return a.Length == b.Length && SHA256.HashData(a).AsSpan().SequenceEqual(SHA256.HashData(b));
    }
}
