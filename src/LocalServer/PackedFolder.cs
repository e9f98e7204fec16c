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
    private readonly HashSet<string> earlier, ofOthers = new(StringComparer.OrdinalIgnoreCase), written = new(StringComparer.OrdinalIgnoreCase), refused = new(StringComparer.OrdinalIgnoreCase);

    public PackedFolder(AuthoredCourses authored, string target)
    {
        (this.authored, this.target) = (authored, target);
        Directory.CreateDirectory(target);
        list = Path.Combine(target, $"written-{Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes($"{Environment.MachineName}|{Path.GetFullPath(authored.Folder)}")))[..8]}.txt");
        // Earlier versions had one list for all, of whoever had packed last.
        if (Path.Combine(target, "written.txt") is var last && !File.Exists(list) && File.Exists(last) && File.ReadAllLines(last).Intersect(Courses).Any()) File.Move(last, list);
        earlier = new(File.Exists(list) ? File.ReadAllLines(list) : [], StringComparer.OrdinalIgnoreCase);
        foreach (var other in Directory.GetFiles(target, "written-*.txt"))
            if (Path.GetFileName(other) != Path.GetFileName(list)) ofOthers.UnionWith(File.ReadAllLines(other));
    }

    private IEnumerable<string> Courses => authored.Courses.Select(static course => (string)course["id"]! + OfCourse);

    /// <summary>
    /// Removes the courses that this author put here before and that are no more, or are left out, and his packages, which are
    /// made anew. Each course is told.
    /// </summary>
    public void Forget()
    {
        foreach (var old in earlier.Where(static entry => entry.EndsWith(OfCourse) && !entry.Contains('/') || entry.EndsWith(OfPackage)).Except(Courses, StringComparer.OrdinalIgnoreCase).ToList())
        {
            var file = Path.Combine(target, old.EndsWith(OfPackage) ? Packages : "", Path.GetFileName(old));
            if (!File.Exists(file)) continue;
            authored.Try(file, () => File.Delete(file));
            // It is open in another program, and goes the next time.
            if (File.Exists(file)) written.Add(old);
            else if (old.EndsWith(OfCourse)) authored.Note($"{old} is removed there: {Path.ChangeExtension(old, ".json")} is gone from your folder, or has mistakes");
        }
        // Should packing end here, nothing is forgotten.
        File.WriteAllLines(list, earlier.Union(written));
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
            else if (IsOfOther(path) && File.Exists(file))
            {
                refused.Add(path);
                authored.Tell($"{path} is there already, from another author, and differs: call yours otherwise, or put it into a folder of its own. If yours is to take its place, delete {file}");
            }
            else
            {
                if (File.Exists(file)) File.SetAttributes(file, FileAttributes.Normal);
                File.Move(unfinished, file, overwrite: true);
                written.Add(path);
            }
        }
        finally { File.Delete(unfinished); }
    }

    public void Copy(string source, string path)
    {
        // A copy has the date of its original, and films are long.
        if (new FileInfo(Path.Combine(target, path)) is { Exists: true } there && new FileInfo(source) is var own && (there.Length, there.LastWriteTimeUtc) == (own.Length, own.LastWriteTimeUtc)) Note(path.Replace('\\', '/'));
        else Put(path, place => File.Copy(source, place, overwrite: true));
    }

    /// <summary>Whether an author has something there, since he packed last.</summary>
    public bool Has(string path) => earlier.Contains(path);

    /// <summary>Whether another author has something there.</summary>
    public bool IsOfOther(string path) => ofOthers.Contains(path) && !earlier.Contains(path);

    /// <summary>Whether what was to lie there was refused, since something else of another author does.</summary>
    public bool IsRefused(string path) => refused.Contains(path);

    /// <summary>Notes what is made there otherwise.</summary>
    public void Add(string path) => File.AppendAllLines(list, [path]);

    /// <summary>Keeps the list of what this author has there. A course that could not be written now is there as it was.</summary>
    public void Keep() => File.WriteAllLines(list, written.Union(earlier.Intersect(Courses)).Order(StringComparer.Ordinal));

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
