using System.IO.Compression;
using System.Text;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using System.Xml;
using System.Xml.Linq;
using Engine.Files;

namespace LocalServer;

/// <summary>
/// Makes course files and decks, as a school's server hands them out, from the texts that the authors of the sample
/// courses write.
/// </summary>
public static partial class SampleCourses
{
    /// <summary>Where the static server has them.</summary>
    private const string Place = "[VLVR]/courses/";

    /// <summary>Ends the ids of what is scored.</summary>
    private const string ScoredMark = "-score";

    /// <summary>The folder tags of resources that are bundles; those lie beside the folder of the courses.</summary>
    private static readonly Dictionary<string, string> BundleTags = new()
    {
        ["structure"] = "struct",
        ["interactive"] = "iani",
        ["animation"] = "sani",
        ["task-flow"] = "gtf",
        ["older-task-flow"] = "qvw",
        ["scene"] = "cuss",
        ["object"] = "cuso",
        ["knowledge-map"] = "kmap",
    };

    /// <summary>What a resource of a course can be.</summary>
    internal static readonly string[] Kinds = [.. BundleTags.Keys, "text", "picture", "picture-set", "slides", "audio", "video", "web", "quiz", "panorama", "course-line", "program", "local-program"];

    /// <summary>Writes the courses of a folder and all that they show below another folder; the packages come last, when the bundles lie beside that.</summary>
    /// <param name="isTaken">Whether the place of a lesson, told by its folder, is another author's there.</param>
    /// <param name="maps">The folders that were made of knowledge maps.</param>
    public static void Pack(AuthoredCourses authored, string target, Func<string, bool>? isTaken = null, IReadOnlyList<string>? maps = null)
    {
        var (folder, place) = (authored.Folder, new PackedFolder(authored, target));
        place.Forget();
        foreach (var tour in Files(Path.Combine(folder, "maps"), "tour-*.json").Union(Named("panorama").Where(file => file.EndsWith(".json"))))
            authored.Try(tour, () => SampleTours.Write(authored.ReadTour(tour), Path.GetFileNameWithoutExtension(tour), folder, place, id => Address(authored.Resources.FirstOrDefault(resource => Text(resource, "id") == id) ?? throw new KeyNotFoundException($"no course has {id}"))));
        foreach (var tour in Files(Path.Combine(folder, "panorama"), "*.pano").Union(Named("panorama").Where(file => file.EndsWith(".pano")))) authored.Try(tour, () => SampleTours.Copy(tour, place));
        var files = AuthoredCourses.PackedWhole.SelectMany(kind => Files(Path.Combine(folder, kind), "*", SearchOption.AllDirectories))
            .Union(Named("text", "picture", "audio", "video"))
            .Union(Named("web").SelectMany(page => Files(Path.GetDirectoryName(page)!, "*", SearchOption.AllDirectories)));
        foreach (var file in files) authored.Try(file, () => place.Copy(file, Path.GetRelativePath(folder, file)));
        foreach (var deck in (Directory.Exists(Path.Combine(folder, "slides")) ? Directory.GetDirectories(Path.Combine(folder, "slides")) : []).Where(static deck => Pages(deck).Any()).Union(Named("slides")))
            // Their folder may have gone since the course was read.
            authored.Try(deck, () => WriteDeck(place, Path.GetRelativePath(folder, deck) + ".qvppt", Pages(deck).ToList() is { Count: > 0 } pages ? pages : throw new DirectoryNotFoundException("its pages are not there")));
        foreach (var (path, quiz) in authored.Quizzes) authored.Try(Path.Combine(folder, path + ".json"), () => WriteQuiz(path, quiz, folder, place));
        var scored = ScoredByOthers(place);
        foreach (var course in authored.Courses)
            authored.Try(Path.Combine(folder, Text(course, "id") + ".json"), () =>
            {
                var beside = new List<Action>();
                var (made, file) = (Course(folder, course, place, beside), Text(course, "id") + ".course");
                // A course whose lesson, text or quiz is another author's there would show his.
                if (isTaken is not null && authored.LessonsAmong(Resources(course)).FirstOrDefault(isTaken) is { } lesson)
                {
                    LeaveOut(Path.GetFileName(lesson));
                    return;
                }
                if (isTaken is not null && Resources(course).FirstOrDefault(resource => maps?.FirstOrDefault(map => Address(resource) == "[VLVR]/" + Path.GetFileName(map)) is { } map && isTaken(map)) is { } taken)
                {
                    authored.Tell($"{Text(course, "id")}.json has a map {Text(taken, "id")}, and so has another author there, who would be seen in its place: give yours another id");
                    return;
                }
                if (Resources(course).Select(Address).FirstOrDefault(address => address.StartsWith(Place, StringComparison.Ordinal) && place.IsRefused(address[Place.Length..])) is { } refused)
                {
                    LeaveOut(refused[Place.Length..]);
                    return;
                }
                if (Scored(made).FirstOrDefault(source => scored.TryGetValue((string)source.Attribute("id")!, out var known) && known.Course != file && known.Address != (string?)source.Attribute("url")) is { } twin)
                {
                    var id = (string)twin.Attribute("id")!;
                    authored.Tell($"{Text(course, "id")}.json has a resource {id[..^ScoredMark.Length]}, and so has {scored[id].Course} of another author: who is tested in one has the result in both. Give yours an id of its own");
                    // Learners keep what they have.
                    if (!place.Has(file)) return;
                }
                var gone = place.Has(file) ? ScoredIn(place.PlaceOf(file)).Select(static source => ((string)source.Attribute("id")!)[..^ScoredMark.Length]).Except(authored.Resources.Select(static resource => Text(resource, "id"))).ToList() : [];
                place.Put(file, path => Write(path, made));
                if (place.IsRefused(file)) return;
                beside.ForEach(static write => write());
                // In the middle of a term a lesson gets a better name, and the class seems to have done nothing.
                if (gone.Count > 0) authored.Note($"{Text(course, "id")}.json no longer has {string.Join(", ", gone)}: what learners have handed in there is not seen in their classes any more. Where only the id is another one now, give it back the earlier one");

                // What is told of the lesson or text alone does not say that learners miss the course.
                void LeaveOut(string shown) => authored.Tell($"{Text(course, "id")}.json {(place.Has(file) ? "stays there as it was" : "is left out")}, since {shown} there is not the one that it shows");
            });
        place.Keep();

        // What resources of some kinds show, wherever in the folder their author has put it.
        IEnumerable<string> Named(params string[] kinds) => authored.Resources.Where(resource => kinds.Contains(Text(resource, "kind"))).Select(resource => Path.Combine(folder, Text(resource, "file")));
    }

    /// <summary>What is scored in the courses of other authors there, by its id: results go by that alone.</summary>
    private static Dictionary<string, (string Course, string? Address)> ScoredByOthers(PackedFolder place)
    {
        var scored = new Dictionary<string, (string, string?)>();
        foreach (var course in place.CoursesOfOthers)
            foreach (var source in ScoredIn(place.PlaceOf(course))) scored.TryAdd((string)source.Attribute("id")!, (course, (string?)source.Attribute("url")));
        return scored;
    }

    private static List<XElement> ScoredIn(string course)
    {
        try { return [.. Scored(XElement.Load(course))]; }
        // Nobody is tested in it.
        catch (Exception e) when (e is XmlException or IOException or UnauthorizedAccessException) { return []; }
    }

    private static IEnumerable<XElement> Scored(XElement course) => course.Descendants("src").Where(static source => ((string?)source.Attribute("id"))?.EndsWith(ScoredMark, StringComparison.Ordinal) ?? false);

    /// <summary>The pictures of a deck, in the order in which people read their numbers.</summary>
    internal static IEnumerable<string> Pages(string folder) => Files(folder, "*")
        .Where(file => Path.GetExtension(file).ToLowerInvariant() is ".png" or ".jpg" or ".jpeg")
        .OrderBy(file => Number().Replace(Path.GetFileNameWithoutExtension(file), number => number.Value.PadLeft(9, '0')), StringComparer.Ordinal);

    [GeneratedRegex("[0-9]+")]
    private static partial Regex Number();

    /// <summary>Writes a quiz as an archive of its questions and what they show and play.</summary>
    private static void WriteQuiz(string path, JsonNode quiz, string folder, PackedFolder place) => place.Put(path + ".qzlib", file => UniformZip.Write(file, zip =>
    {
        var (packed, models) = (new HashSet<string>(), new Dictionary<string, string>());
        var questions = new XElement("Quiz", quiz["pass"] is { } pass ? new XAttribute("pass", (int)pass) : null, quiz["questions"]!.AsArray().Select(question => new XElement("Page",
            new XAttribute("id", Text(question!, "id")), new XAttribute("correctAnswer", Text(question!, "answer")), new XAttribute("tip", Text(question!, "analysis")),
            // The letters follow from the places: the question first, then the options.
            new XElement("question", Media(Text(question!, "picture") + Text(question!, "sound")) is { Length: > 0 } media ? $"{media}&&{Text(question!, "text")}" : Text(question!, "text")),
            question!["options"]!.AsArray().Select(option => new XElement("select",
                Media(Text(option!, "picture")) is { Length: > 0 } picture ? picture : Text(option!, "node") is { Length: > 0 } node ? Model(Text(question!, "model"), node) : Text(option!, "text"))))));
        using (var list = Entry(zip, Path.GetFileName(path) + ".qzx"))
        using (var writer = XmlWriter.Create(list, Written)) questions.Save(writer);

        string Media(string path)
        {
            if (path.Length > 0 && packed.Add(path)) Put(zip, path, File.ReadAllBytes(Filled(Path.Combine(folder, path))));
            return path;
        }

        // A part of a model to pick is a bundle of its own.
        string Model(string model, string node)
        {
            var path = $"models/{node}.quizbundle";
            // Many models have a part called "Base", and many lessons a "model.glb".
            for (var n = 1; !models.TryAdd(path, model) && models[path] != model; n++) path = $"models/{n}/{node}.quizbundle";
            if (!packed.Add(path)) return path;
            using var bundle = new MemoryStream();
            UniformZip.Write(bundle, inner =>
            {
                Put(inner, "bundle.xml", "<Bundle> <Asset path=\"Part.xml\" /> </Bundle>"u8);
                Put(inner, "Part.xml", "<Object name=\"Part\" from=\"part.glb\" />"u8);
                Put(inner, "part.glb", ModelPart.Cut(File.ReadAllBytes(Filled(Path.Combine(folder, "..", model))), node));
            });
            Put(zip, path, bundle.ToArray());
            return path;
        }

        static void Put(ZipArchive archive, string name, ReadOnlySpan<byte> bytes)
        {
            using var entry = Entry(archive, name);
            entry.Write(bytes);
        }
    }));

    /// <summary>Lines end alike wherever an author works: what he has in common with another one is the same file.</summary>
    internal static XmlWriterSettings Written => new() { Indent = true, NewLineChars = "\n" };

    /// <summary>The same content gives the same archive: whoever has it downloads nothing.</summary>
    private static Stream Entry(ZipArchive archive, string name, CompressionLevel level = CompressionLevel.Optimal)
    {
        var entry = archive.CreateEntry(name, level);
        entry.LastWriteTime = new DateTimeOffset(2000, 1, 1, 0, 0, 0, TimeSpan.Zero);
        return entry.Open();
    }

    /// <param name="beside">Gets what writes the files that belong to it.</param>
    private static XElement Course(string folder, JsonNode course, PackedFolder place, List<Action> beside)
    {
        var content = course["content"]!.AsArray().Select(part => part!).ToList();
        var resources = Resources(course).ToDictionary(resource => Text(resource, "id"));
        foreach (var set in resources.Values.Where(resource => Text(resource, "kind") == "picture-set"))
            // At once: a course whose pictures are refused would show another author's.
            WriteDeck(place, Address(set)[Place.Length..], set["files"]!.AsArray().Select(file => Path.Combine(folder, (string)file!)));
        // Whoever adds a part may forget its type, and what it has tells the same.
        foreach (var subject in content.Where(static part => part["resources"] is not null)) beside.Add(() => place.Put(Free("", Text(subject, "id"), ".subject"), path => Write(path, Subject(subject))));

        var lines = new XElement("courseLines");
        foreach (var path in course["lines"] as JsonArray ?? [])
        {
            var line = Read(Path.Combine(folder, "lines", Path.GetFileName((string)path!)));
            // By its id, the copy of a line would take the original's place.
            var file = Free("lines/", Path.GetFileNameWithoutExtension((string)path!), ".courseline");
            var whole = Entry("courseLine", line, line["steps"]!.AsArray().Select(step =>
                new XElement("courseNode", new XAttribute("name", Text(step!, "note")), Source(resources[Text(step!, "resource")]))));
            beside.Add(() => place.Put(file, path => Write(path, whole)));
            // The first stands in the course whole; the others only say where they are, as long lines do.
            lines.Add(lines.HasElements ? new XElement("courseLine", whole.Attributes(), new XAttribute("url", Place + file)) : whole);
        }
        // The library looks for a course's picture beside its file.
        var cover = Text(course, "id") + ".png";
        beside.Add(() => place.Copy(Path.Combine(folder, Text(course, "cover")), cover));
        return Entry("course", course,
            Text(course, "category") is { Length: > 0 } category ? new XAttribute("category", category) : null,
            new XElement("thumbnailUrl", Place + cover),
            new XElement("content", content.Select(part => part["subjects"] is not { } subjects ? Subject(part) : Entry("chapter", part, subjects.AsArray().Select(subject => Subject(subject!))))),
            lines,
            new XElement("kMaps", resources.Values.Where(resource => Text(resource, "kind") == "knowledge-map").Select(map => Source(map, "kMap"))));

        // Another author may call his first line or part alike, as those do who begin with the same example. Of a course that is his, too,
        // such as a sample that both have, nothing is called otherwise: it would differ from his by that alone.
        string Free(string around, string name, string ending) => around + name + ending is var path && (place.IsOfOther(path) ? !place.CoursesOfOthers.Contains(Text(course, "id") + ".course") : place.OtherThatShows(path) is not null) ? $"{around}{Text(course, "id")}-{name}{ending}" : path;
    }

    internal static IEnumerable<JsonNode> Resources(JsonNode course) => course["content"]!.AsArray()
        .SelectMany(part => part!["subjects"]?.AsArray().Select(subject => subject!) ?? [part])
        .SelectMany(subject => subject["resources"]!.AsArray().Select(resource => resource!));

    /// <summary>A course line is no resource of a subject; it has a list of its own.</summary>
    private static XElement Subject(JsonNode subject) =>
        Entry("subject", subject, subject["resources"]!.AsArray().Where(resource => Text(resource!, "kind") != "course-line").Select(resource => Source(resource!)));

    private static XElement Source(JsonNode resource, string name = "src")
    {
        var element = Entry(name, resource);
        element.SetAttributeValue("url", Address(resource));
        if (Text(resource, "para") is { Length: > 0 } para) element.SetAttributeValue("para", para);
        // The player takes any scene, older task flow or quiz with an id for a scored one, and any other bundle or tour whose id says so.
        var (scored, kind) = ((bool?)resource["scored"] ?? false, Text(resource, "kind"));
        if (kind is "scene" or "older-task-flow" or "quiz" && !scored) element.SetAttributeValue("id", null);
        else if (scored && (kind is "quiz" or "panorama" || BundleTags.ContainsKey(kind))) element.SetAttributeValue("id", Text(resource, "id") + ScoredMark);
        return element;
    }

    internal static string AddressOfCourse(string id) => $"{Place}{id}.course";

    /// <summary>Under which name results are looked for: quizzes came with the program once, and what was handed in then names them like that.</summary>
    internal static string NameInResults(string address) => address.StartsWith(Place, StringComparison.Ordinal) && address.EndsWith(".qzlib", StringComparison.Ordinal) ? address[Place.Length..] : address;

    /// <summary>Where a resource is found, as courses name it.</summary>
    internal static string Address(JsonNode resource)
    {
        var (kind, id, file) = (Text(resource, "kind"), Text(resource, "id"), Text(resource, "file"));
        if (kind is "program" or "local-program") return file;
        if (kind == "slides") return $"{Place}{file}.qvppt";
        if (kind == "picture-set") return $"{Place}pictures/{id}.pics";
        if (kind == "quiz") return Place + Path.ChangeExtension(file, ".qzlib");
        if (kind == "panorama") return $"{Place}panorama/{Path.GetFileNameWithoutExtension(file)}.pano";
        if (!BundleTags.TryGetValue(kind, out var tag)) return Place + file;
        // "md-pump-structure" is the bundle "pump[struct]"; a mission gives its own name.
        var name = Text(resource, "mission") is { Length: > 0 } mission ? Path.GetFileNameWithoutExtension(mission) : id[(id.IndexOf('-') + 1)..].Replace("-" + kind, "");
        return $"[VLVR]/{name}[{tag}]";
    }

    private static XElement Entry(string name, JsonNode from, params object?[] content) => new(name,
        new XAttribute("id", Text(from, "id")), new XAttribute("name", Text(from, "name")),
        from["intro"] is null ? null : new XElement("intro", Text(from, "intro")),
        from["tags"] is not JsonArray tags ? null : new XElement("tags", tags.Select(tag => new XElement("tag", (string)tag!))),
        content);

    /// <summary>A deck is an archive of pictures, which are shown in the order of their names.</summary>
    private static void WriteDeck(PackedFolder place, string path, IEnumerable<string> pages) => place.Put(path, file => UniformZip.Write(file, zip =>
    {
        var all = pages.ToList();
        foreach (var (index, page) in all.Index())
        {
            using var entry = Entry(zip, $"{index + 1}".PadLeft(all.Count > 99 ? 3 : 2, '0') + (Path.GetExtension(page).ToLowerInvariant() is ".png" ? ".png" : ".jpg"), CompressionLevel.NoCompression);
            using var picture = File.OpenRead(Filled(page));
            picture.CopyTo(entry);
        }
    }));

    /// <summary>A picture with nothing in it would take the place of the one that learners have.</summary>
    private static string Filled(string file) => new FileInfo(file).Length > 0 ? file : throw new IOException($"{Path.GetFileName(file)} is empty");

    private static void Write(string file, XElement root)
    {
        using var writer = XmlWriter.Create(file, new() { Indent = true, NewLineChars = "\n", Encoding = new UTF8Encoding(false) });
        root.Save(writer);
    }

    private static JsonNode Read(string file) => JsonNode.Parse(File.ReadAllText(file))!;

    private static string Text(JsonNode node, string name) => (string?)node[name] ?? "";

    /// <summary>In their order, without what other programs keep beside a file that is open in them.</summary>
    internal static IEnumerable<string> Files(string folder, string pattern, SearchOption depth = SearchOption.TopDirectoryOnly) =>
        Directory.Exists(folder) ? Directory.GetFiles(folder, pattern, depth).Where(file => !Path.GetFileName(file).StartsWith("~$", StringComparison.Ordinal)).Order(StringComparer.Ordinal) : [];

    private static string Made(string file)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        return file;
    }
}
