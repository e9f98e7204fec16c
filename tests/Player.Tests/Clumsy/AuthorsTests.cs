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

    private Trouble trouble = null!;

    /// <summary>Who was the first to have something at the target.</summary>
    private readonly Dictionary<string, string> owners = [];


    private string Served => Path.Combine(LearnerFolder, "served");

    public static IEnumerable<TheoryDataRow<int>> Orders => Games.Rows(25);

    [Theory, MemberData(nameof(Orders))]
    public void WhatLearnersHaveStaysUntilItsAuthorDeletesItAndInTheEndAllIsAsNew(int order)
    {
        trouble = new(order, LearnerFolder, "slides/./");
        trouble.Tell(() => Play(trouble.Random, order % 4 == 0 ? "common" : ""));
    }

    /// <param name="common">How both call a text and a lesson, if they do.</param>
    private void Play(Random random, string common)
    {
        foreach (var author in authors) Write(author, common);
        for (var n = random.Next(6, 16); n > 0; n--)
        {
            var author = authors[random.Next(2)];
            if (random.Next(3) == 0) Pack(author, Served, random.Next(2) == 0 ? "cut off " : "");
            else trouble.Go(author);
        }
        trouble.End();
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

    private void Pack(string author, string target, string how)
    {
        var courses = Path.Combine(LearnerFolder, author, "courses");
        trouble.Story.Add($"{author} packs {how}");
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

            bool Step() => how.Length == 0 || steps++ < trouble.Version % 4 ? true : throw new OperationCanceledException();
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
                { "id": "X1", "name": "课 X 版1", "cover": "pictures/X.png", "lines": ["X.json"], "content": [ { "type": "subject", "id": "X-s", "name": "版1", "resources": [
                  { "id": "x-Xvalve", "kind": "object", "name": "版1" },
                  { "id": "x-text", "kind": "text", "name": "版1", "file": "texts/X.txt" },
                  { "id": "x-far", "kind": "text", "name": "版1", "file": "X第1章/far.txt" },
                  { "id": "x-slides", "kind": "slides", "name": "版1", "file": "slides/X" },
                  { "id": "x-set", "kind": "picture-set", "name": "版1", "files": ["pictures/X.png", "pictures/X2.png"] },
                  { "id": "x-web", "kind": "web", "name": "版1", "file": "web/X/1.html" },
                  { "id": "x-pano", "kind": "panorama", "name": "版1", "file": "X第1章/Xhall.pano" },
                  { "id": "x-tour", "kind": "panorama", "name": "版1", "file": "maps/tour-X.json" },
                  { "id": "x-quiz", "kind": "quiz", "name": "版1", "file": "quizzes/X.json" } ] } ] }
                """),
            ("courses/X2.json", """
                { "id": "X2", "name": "X 版1", "cover": "pictures/X2.png", "content": [ { "type": "subject", "id": "X-t", "name": "版1", "resources": [
                  { "id": "y-Xvalve", "kind": "object", "name": "版1" }, { "id": "y-text", "kind": "text", "name": "版1", "file": "texts/X.txt" } ] } ] }
                """),
            ("courses/lines/X.json", """{ "id": "X-line", "name": "版1", "steps": [ { "resource": "x-text", "note": "版1" } ] }"""),
            ("courses/texts/X.txt", "版1"), ("courses/X第1章/far.txt", "版1"), ("courses/pictures/X.png", "版1"), ("courses/pictures/X2.png", "版1 2"), ("courses/slides/X/1.png", "版1"), ("courses/slides/X/2.png", "版1"),
            ("courses/web/X/1.html", "<img src='1.png'> 版1"), ("courses/web/X/1.png", "版1"), ("courses/X第1章/Xhall.pano", "{ \"版1\": 1 }"), ("courses/X第1章/Xhall_PanoSrc/1.jpg", "版1"),
            ("courses/maps/tour-X.json", """{ "id": "X-tour", "name": "版1", "start": "1", "nodes": [ { "id": "1", "name": "版1", "file": "pictures/X.png", "view": { "yaw": 0, "pitch": 0 }, "spots": [ { "name": "说明", "text": "版1", "yaw": 1, "pitch": 1 } ] } ] }"""),
            ("courses/quizzes/X.json", """{ "questions": [ { "id": "1", "text": "版1", "picture": "pictures/X.png", "options": [ { "text": "A" }, { "text": "B" } ], "answer": "B" } ] }"""),
            ("models/X.xml", "<Object name=\"版1\" />"),
            ("Xvalve[cuso]/bundle.xml", "<Bundle> <Asset path=\"Lesson.xml\" /> <File path=\"Far.xml\" from=\"../models/X.xml\" /> </Bundle>"),
            ("Xvalve[cuso]/Lesson.xml", "<Object name=\"版1\"> <CustomObjSrc /> <Object name=\"A\" from=\"Far.xml\" /> <Object name=\"B\" from=\"parts/Near.xml\" /> </Object>"),
            ("Xvalve[cuso]/parts/Near.xml", "<Object name=\"版1\" />"),
            ("Xvalve[cuso]/side/film.mp4", "版1")])
        {
            var file = Path.Combine(LearnerFolder, author, Named(path));
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            File.WriteAllText(file, Named(text).Replace("\"x-", $"\"{author}x-").Replace("\"y-", $"\"{author}y-"));
        }

        string Named(string text) => (common.Length == 0 ? text : text.Replace("Xvalve", common + "valve").Replace("texts/X", "texts/" + common)).Replace("X", author);
    }

    [GeneratedRegex(@"\w+\.course\b")]
    private static partial Regex Course();
}
