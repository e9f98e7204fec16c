using System.IO.Compression;
using System.Text;
using System.Text.RegularExpressions;
using System.Xml.Linq;
using Engine.Content;
using LocalServer;

namespace Player.Tests.Clumsy;

/// <summary>
/// Two authors who pack into one place, and never have everything in order when they do: files are away, empty, held by
/// other programs or half written, and packing is cut off. Each number is another order of all that.
/// </summary>
public sealed partial class AuthorsTests : PlayerTest
{
    private readonly string[] authors = ["a", "b"];
    private readonly Dictionary<string, Action> back = [];
    private readonly List<string> story = [];

    /// <summary>Who was the first to have something at the target.</summary>
    private readonly Dictionary<string, string> owners = [];

    private int version = 1;

    private string Served => Path.Combine(LearnerFolder, "served");

    public static IEnumerable<TheoryDataRow<int>> Orders => ClumsyTests.Numbers(20).Select(static number => new TheoryDataRow<int>(number));

    [Theory, MemberData(nameof(Orders))]
    public void WhatLearnersHaveStaysUntilItsAuthorDeletesItAndInTheEndAllIsAsNew(int order)
    {
        try { Play(new(order), order % 4 == 0 ? "common" : ""); }
        catch (Exception e) { throw new InvalidOperationException(string.Join(", ", story), e); }
        finally { foreach (var mend in back.Values) mend(); }
    }

    /// <param name="common">How both call a text and a lesson, if they do.</param>
    private void Play(Random random, string common)
    {
        foreach (var author in authors) Write(author, common);
        for (var n = random.Next(6, 16); n > 0; n--)
        {
            var author = authors[random.Next(2)];
            if (random.Next(3) == 0) Pack(author, Served, random.Next(4) == 0 ? "cut off " : "");
            else if (back.Count > 0 && random.Next(4) == 0) Mend(back.Keys.ElementAt(random.Next(back.Count)));
            else Disturb(random, author);
        }
        while (back.Count > 0) Mend(back.Keys.Last());
        foreach (var author in authors) Pack(author, Served, "");
        // Whoever came first has the common names.
        if (common.Length > 0) return;
        var fresh = Path.Combine(LearnerFolder, "fresh");
        foreach (var author in authors) Pack(author, fresh, "");
        var (there, wanted) = (Things(Served), Things(fresh));
        Assert.Empty(wanted.Except(there).Select(thing => $"missing or not as new: {thing}"));
        // What a deleted course has shown may still be named elsewhere.
        Assert.Empty(there.Keys.Except(wanted.Keys).Where(static thing => thing.EndsWith(".course") || thing.Contains(".cpk")).Select(static thing => $"left over: {thing}"));
    }

    private void Mend(string path)
    {
        story.Add($"{Name(path)} is back");
        back[path]();
        back.Remove(path);
    }

    private string Name(string path) => Path.GetRelativePath(LearnerFolder, path);

    private void Disturb(Random random, string author)
    {
        var home = Path.Combine(LearnerFolder, author);
        var paths = Directory.GetFileSystemEntries(home, "*", SearchOption.AllDirectories).Order(StringComparer.Ordinal).ToList();
        var path = paths[random.Next(paths.Count)];
        if (back.Keys.Any(other => path.StartsWith(other, StringComparison.Ordinal) || other.StartsWith(path, StringComparison.Ordinal))) return;
        var (isFolder, isCourse) = (Directory.Exists(path), Path.GetDirectoryName(path) == Path.Combine(home, "courses") && path.EndsWith(".json"));
        var aside = Path.Combine(LearnerFolder, "aside", $"{story.Count}");
        switch (random.Next(6))
        {
            case 0 when isFolder:
                story.Add($"{Name(path)} is away");
                Aside();
                back[path] = () => Directory.Move(aside, path);
                break;
            case 1 when isFolder:
                story.Add($"{Name(path)} is empty");
                Aside();
                Directory.CreateDirectory(path);
                back[path] = () =>
                {
                    Directory.Delete(path);
                    Directory.Move(aside, path);
                };
                break;
            // Pages of a deck have no names that anybody knows.
            case 0 when !isCourse && !path.Contains("slides"):
                story.Add($"{Name(path)} is away");
                Aside();
                back[path] = () => File.Move(aside, path);
                break;
            case 1 or 2 when !isFolder:
                var isHalf = random.Next(2) == 0 && Path.GetExtension(path) is ".json" or ".xml";
                story.Add($"{Name(path)} is {(isHalf ? "half written" : "empty")}");
                Aside();
                File.WriteAllText(path, isHalf ? File.ReadAllText(aside)[..(File.ReadAllText(aside).Length / 2)] : "");
                back[path] = () => File.Move(aside, path, overwrite: true);
                break;
            case 3 when !isFolder:
                story.Add($"{Name(path)} is held");
                var held = new FileStream(path, FileMode.Open, FileAccess.ReadWrite, FileShare.None);
                back[path] = held.Dispose;
                break;
            case 4 when isCourse:
                var isRenamed = random.Next(2) == 0 && path.EndsWith("1.json");
                story.Add($"{Name(path)} is {(isRenamed ? "renamed" : "deleted")}");
                if (isRenamed) File.WriteAllText(path.Replace("1.json", "3.json"), File.ReadAllText(path).Replace($"\"{author}1\"", $"\"{author}3\""));
                File.Delete(path);
                break;
            case 4 or 5 when !isFolder:
                story.Add($"{Name(path)} is changed");
                File.WriteAllText(path, Version().Replace(File.ReadAllText(path), $"v{++version}"));
                break;
        }

        void Aside()
        {
            Directory.CreateDirectory(Path.GetDirectoryName(aside)!);
            Directory.Move(path, aside);
        }
    }

    private void Pack(string author, string target, string how)
    {
        var courses = Path.Combine(LearnerFolder, author, "courses");
        story.Add($"{author} packs {how}");
        var (own, before) = (Files(Path.Combine(LearnerFolder, author)), Things(target));
        var deleted = before.Keys.Select(static thing => Course().Match(thing).Value).Where(course => course.StartsWith(author)
            && Directory.Exists(courses) && Directory.EnumerateFileSystemEntries(courses).Any() && !File.Exists(Path.Combine(courses, Path.ChangeExtension(course, ".json")))).ToList();
        try
        {
            var steps = 0;
            var place = Path.Combine(target, "courses");
            if (!Directory.Exists(courses) || !Directory.EnumerateFiles(courses, "*.json").Any()) return;
            var authored = new AuthoredCourses(courses);
            SampleCourses.Pack(authored, place, lesson => Step() && Packer.IsTaken(lesson, target));
            foreach (var lesson in authored.Lessons.Where(lesson => !Packer.IsPacked(lesson, target)))
            {
                Step();
                try { Packer.Pack(lesson, target); }
                catch (IOException) { }
            }
            SampleCourses.WritePackages(authored, place, _ => Step());

            bool Step() => how.Length == 0 || steps++ < version % 4 ? true : throw new OperationCanceledException();
        }
        // A course that another program holds ends it with a sentence.
        catch (Exception e) when (e is OperationCanceledException or IOException) { }
        Assert.Equal(own, Files(Path.Combine(LearnerFolder, author)));
        var after = Things(target);
        Assert.Empty(before.Keys.Except(after.Keys).Where(thing => !deleted.Exists(thing.Contains)).Select(static thing => $"learners had {thing}"));
        Assert.DoesNotContain(after.Keys, static thing => thing.Contains(".part"));
        if (target != Served) return;
        foreach (var thing in after.Keys) owners.TryAdd(thing, author);
        Assert.Empty(before.Where(thing => owners[thing.Key] != author && after.GetValueOrDefault(thing.Key) != thing.Value).Select(thing => $"{owners[thing.Key]} had {thing}"));
    }

    /// <summary>All that can be opened at a target, with what it holds; of archives each thing in them.</summary>
    private static Dictionary<string, string> Things(string target)
    {
        var things = new Dictionary<string, string>();
        foreach (var file in Directory.Exists(target) ? Directory.GetFiles(target, "*", SearchOption.AllDirectories) : [])
        {
            var name = Path.GetRelativePath(target, file);
            if (name.EndsWith(".made") || Path.GetFileName(name).StartsWith("written-")) continue;
            var bytes = File.ReadAllBytes(file);
            if (bytes is not [(byte)'P', (byte)'K', ..]) Add(name, bytes);
            else
            {
                using var zip = new ZipArchive(new MemoryStream(bytes));
                // A package is known by its course, whatever its name.
                if (zip.Entries.FirstOrDefault(static entry => entry.FullName.EndsWith(".course")) is { } course) name = $"{course.FullName} as .cpk";
                foreach (var entry in zip.Entries)
                {
                    using var content = new MemoryStream();
                    using (var opened = entry.Open()) opened.CopyTo(content);
                    Add($"{name}: {entry.FullName}", content.ToArray());
                }
            }
        }
        return things;

        void Add(string name, byte[] content)
        {
            var text = Encoding.UTF8.GetString(content);
            if (text.Length == 0) return;
            if (text[0] == '<' && !name.Contains(".html"))
                try { XElement.Parse(text); }
                catch (System.Xml.XmlException) { return; }
            things.Add(name, text.StartsWith("PK") ? $"{content.Length}" : text);
        }
    }

    private static Dictionary<string, string> Files(string folder) =>
        Directory.GetFiles(folder, "*", SearchOption.AllDirectories).ToDictionary(static file => file, static file => $"{new FileInfo(file).Length} {File.GetLastWriteTimeUtc(file).Ticks}");

    private void Write(string author, string common)
    {
        foreach (var (path, text) in (ReadOnlySpan<(string, string)>)[
            ("courses/X1.json", """
                { "id": "X1", "name": "课 X v1", "cover": "pictures/X.png", "lines": ["X.json"], "content": [ { "type": "subject", "id": "X-s", "name": "v1", "resources": [
                  { "id": "x-Xvalve", "kind": "object", "name": "v1" },
                  { "id": "x-text", "kind": "text", "name": "v1", "file": "texts/X.txt" },
                  { "id": "x-far", "kind": "text", "name": "v1", "file": "X第1章/far.txt" },
                  { "id": "x-slides", "kind": "slides", "name": "v1", "file": "slides/X" },
                  { "id": "x-set", "kind": "picture-set", "name": "v1", "files": ["pictures/X.png", "pictures/X2.png"] },
                  { "id": "x-web", "kind": "web", "name": "v1", "file": "web/X/1.html" },
                  { "id": "x-pano", "kind": "panorama", "name": "v1", "file": "X第1章/Xhall.pano" },
                  { "id": "x-tour", "kind": "panorama", "name": "v1", "file": "maps/tour-X.json" },
                  { "id": "x-quiz", "kind": "quiz", "name": "v1", "file": "quizzes/X.json" } ] } ] }
                """),
            ("courses/X2.json", """
                { "id": "X2", "name": "X v1", "cover": "pictures/X2.png", "content": [ { "type": "subject", "id": "X-t", "name": "v1", "resources": [
                  { "id": "y-Xvalve", "kind": "object", "name": "v1" }, { "id": "y-text", "kind": "text", "name": "v1", "file": "texts/X.txt" } ] } ] }
                """),
            ("courses/lines/X.json", """{ "id": "X-line", "name": "v1", "steps": [ { "resource": "x-text", "note": "v1" } ] }"""),
            ("courses/texts/X.txt", "v1"), ("courses/X第1章/far.txt", "v1"), ("courses/pictures/X.png", "v1"), ("courses/pictures/X2.png", "v1 2"), ("courses/slides/X/1.png", "v1"), ("courses/slides/X/2.png", "v1"),
            ("courses/web/X/1.html", "<img src='1.png'> v1"), ("courses/web/X/1.png", "v1"), ("courses/X第1章/Xhall.pano", "{ \"v1\": 1 }"), ("courses/X第1章/Xhall_PanoSrc/1.jpg", "v1"),
            ("courses/maps/tour-X.json", """{ "id": "X-tour", "name": "v1", "start": "1", "nodes": [ { "id": "1", "name": "v1", "file": "pictures/X.png", "view": { "yaw": 0, "pitch": 0 }, "spots": [ { "name": "说明", "text": "v1", "yaw": 1, "pitch": 1 } ] } ] }"""),
            ("courses/quizzes/X.json", """{ "questions": [ { "id": "1", "text": "v1", "picture": "pictures/X.png", "options": [ { "text": "A" }, { "text": "B" } ], "answer": "B" } ] }"""),
            ("models/X.xml", "<Object name=\"v1\" />"),
            ("Xvalve[cuso]/bundle.xml", "<Bundle> <Asset path=\"Lesson.xml\" /> <File path=\"Far.xml\" from=\"../models/X.xml\" /> </Bundle>"),
            ("Xvalve[cuso]/Lesson.xml", "<Object name=\"v1\"> <CustomObjSrc /> <Object name=\"A\" from=\"Far.xml\" /> <Object name=\"B\" from=\"parts/Near.xml\" /> </Object>"),
            ("Xvalve[cuso]/parts/Near.xml", "<Object name=\"v1\" />"),
            ("Xvalve[cuso]/side/film.mp4", "v1")])
        {
            var file = Path.Combine(LearnerFolder, author, Named(path));
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            File.WriteAllText(file, Named(text).Replace("\"x-", $"\"{author}x-").Replace("\"y-", $"\"{author}y-"));
        }

        string Named(string text) => (common.Length == 0 ? text : text.Replace("Xvalve", common + "valve").Replace("texts/X", "texts/" + common)).Replace("X", author);
    }

    [GeneratedRegex(@"\w+\.course\b")]
    private static partial Regex Course();

    [GeneratedRegex(@"\bv\d+")]
    private static partial Regex Version();
}
