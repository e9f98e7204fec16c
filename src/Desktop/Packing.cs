using System.IO.Compression;
using System.Security.Cryptography;
using System.Xml.Linq;
using Engine.Base;
using Engine.Content;
using Engine.Files;
using Engine.Hosting;
using LocalServer;
using Player.Core;
using Player.Shell;

namespace Desktop;

/// <summary>Packs what authors made, without a window. Returns the program's exit code: 0 when nothing was wrong.</summary>
internal static class Packing
{
    /// <summary>
    /// Courses, their maps, which are bundles beside the folder of the courses, and a package of each course with its lessons.
    /// </summary>
    public static int PackCourses(string courses, string target)
    {
        // Shells add a separator to a folder's name, and the lessons would be looked for in the folder, not beside it.
        (courses, target) = (FileNames.Spelled(courses), FileNames.Spelled(target));
        // A teacher's stick, for example: where lessons are looked for there is nothing.
        if (Array.Find([courses, target], static folder => Path.GetDirectoryName(folder) is null) is { } drive)
            throw new IOException($"{drive} is a whole drive or share. Lessons lie beside the folder of the courses, so give that a name, such as {Path.Combine(drive, "courses")}");
        var authored = new AuthoredCourses(courses, text => Log.Error(text), text => Console.Error.WriteLine("Note: " + text));
        // A misspelled folder, or a share that is away, would empty the target: no course of its own is left. The share may have
        // gone while it was read, and then the files of a course were missing.
        // Whoever names the target first would get his texts back as they were when he packed them.
        if (!Directory.Exists(courses) || !Directory.EnumerateFiles(courses, "*.json").Any())
        {
            Log.Error($"{courses} cannot be packed: there {(Directory.Exists(courses) ? "are no courses (.json) in it. What was packed before stays at the target" : "is no such folder")}");
            return 1;
        }
        var bundles = Path.GetDirectoryName(target)!;
        using var turn = TakeTurn(bundles);
        var maps = Directory.CreateTempSubdirectory("maps").FullName;
        try
        {
            var made = SampleMaps.Write(authored, maps);
            string AuthorOf(string lesson) => lesson.StartsWith(maps, StringComparison.Ordinal) ? courses : lesson;
            SampleCourses.Pack(authored, target, lesson => Packer.IsTaken(lesson, bundles, AuthorOf(lesson)), made);
            // The build has just packed all lessons.
            var result = Pack([.. made, .. authored.Lessons], bundles, lesson => !Packer.IsPacked(lesson, bundles), AuthorOf);
            SampleCourses.WritePackages(authored, target, Console.WriteLine);
            return authored.Mistakes > 0 ? 1 : result;
        }
        finally { Directory.Delete(maps, recursive: true); }
    }

    /// <summary>
    /// Makes an update of the Windows player that was published, and its entry for a server's list of versions. Published
    /// players get the public key: from then on they take only what was signed with the private one.
    /// </summary>
    public static int PackUpdate(string key, string published)
    {
        // The number by which the player itself will go.
        var start = XDocument.Load(Path.Combine(published, "windows", "program", "resources", "scenes", "Start.xml"));
        var (type, id) = (new AppOptions().ProductName, start.Descendants(nameof(SystemSetting)).Attributes(nameof(SystemSetting.curVersionID)).Single().Value);
        // Players would take it for no version, and nobody would ever be offered it.
        if (!SystemSetting.TryParseVersion(id, out _)) throw new IOException($"\"{id}\" is no version that players know. Write three numbers as curVersionID in resources/scenes/Start.xml, such as 3.1.0, and publish again");
        var secret = File.ReadAllText(key);
        // Before anything is written: players that have half of a pair take no update at all.
        try { UpdateKey.Sign(secret, type, id, Stream.Null); }
        catch (Exception e) when (e is CryptographicException or ArgumentException)
        {
            throw new IOException($"{key} cannot sign an update. It takes a private key without a password, such as this makes: openssl ecparam -name prime256v1 -genkey -noout -out school.pem");
        }
        foreach (var player in Directory.GetDirectories(published))
            if (Path.Combine(player, "program", "resources") is var resources && Directory.Exists(resources)) File.WriteAllText(Path.Combine(resources, UpdateKey.Setting), UpdateKey.PublicPart(secret));
        var package = Path.Combine(Directory.CreateDirectory(Path.Combine(published, "update")).FullName, $"{type}-{id}.zip");
        File.Delete(package);
        ZipFile.CreateFromDirectory(Path.Combine(published, "windows"), package, CompressionLevel.Fastest, includeBaseDirectory: false);
        using var file = File.OpenRead(package);
        var entry = new XElement("Version", new XAttribute("type", type), new XAttribute("id", id), new XAttribute("url", "update/" + Path.GetFileName(package)), new XAttribute("signature", UpdateKey.Sign(secret, type, id, file)), "这里写新版本带来了什么");
        entry.Save(Path.Combine(published, "update", "version.xml"));
        return 0;
    }

    /// <param name="folders">Lessons, and last the folder that gets them. "@" and a file stands for the folders that it lists.</param>
    // No command line is long enough for all lessons of a school.
    public static int Pack(string[] folders)
    {
        // Whoever names lessons alone would find all others in the last one.
        if (File.Exists(Path.Combine(folders[^1], "bundle.xml"))) throw new IOException($"{folders[^1]} is a lesson; last comes the folder that gets the packed ones");
        using var turn = TakeTurn(folders[^1]);
        return Pack([.. folders[..^1].SelectMany(static folder => folder.StartsWith('@') ? File.ReadAllLines(folder[1..]) : [folder])], folders[^1], static _ => true, FileNames.Spelled);
    }

    /// <summary>Two that write the same files at once would stop each other.</summary>
    private static HeldPlace TakeTurn(string target)
    {
        for (var isTold = false; ; Thread.Sleep(100))
        {
            if (HeldPlace.Take(Path.Combine(target, "packing")) is { } turn) return turn;
            if (!isTold) Console.Error.WriteLine($"Note: somebody else is packing into {target}; this goes on when that is done");
            isTold = true;
        }
    }

    /// <param name="isWanted">Asked for each lesson when its turn comes.</param>
    /// <param name="authorOf">The folder of whoever made a lesson.</param>
    private static int Pack(string[] lessons, string target, Func<string, bool> isWanted, Func<string, string> authorOf)
    {
        App.Start(new());
        var lesson = "";
        Log.ToConsole = false;
        // The texts name a file of the lesson at most.
        void Tell(LogEntry entry) => Console.Error.WriteLine($"{entry.Level}: {lesson}: {entry.Text}");
        Log.Written += Tell;
        try
        {
            return lessons.Where(isWanted).Sum(folder =>
            {
                lesson = Path.GetFileName(Path.TrimEndingDirectorySeparator(folder));
                // Where it will lie, on the school's server or elsewhere, nobody knows yet.
                Launch.Current.AuthorsFolder = Path.TrimEndingDirectorySeparator(Path.GetFullPath(folder));
                try { return Packer.Pack(folder, target, authorOf(folder)); }
                catch (Exception e) when (e is IOException or UnauthorizedAccessException)
                {
                    Log.Error($"this cannot be packed: {e.Message}");
                    return 1;
                }
            }) == 0 ? 0 : 1;
        }
        finally
        {
            App.Stop();
            // What is told of packages then is no mistake of the last lesson.
            Log.Written -= Tell;
            Log.ToConsole = true;
        }
    }
}
