using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;

namespace LocalServer;

/// <summary>
/// A folder of courses as their authors wrote them. Mistakes are told with file, line and field; a course or a quiz that
/// has some is left out, and the others are there all the same.
/// </summary>
public sealed partial class AuthoredCourses
{
    // Fields by what they hold: a list "[]", an object "{}", a number "#", true or false "?", else a text; "!" must be there.
    private static readonly string[]
        OfCourse = ["id!", "name!", "intro", "category", "cover!", "tags[]", "content[]!", "lines[]", "maps[]"],
        OfPart = ["type", "id!", "name!", "intro", "tags[]", "subjects[]", "resources[]"],
        OfResource = ["id!", "kind!", "name!", "intro", "tags[]", "scored?", "file", "files[]", "mission", "clip", "node", "para"],
        OfLine = ["id!", "course", "name!", "intro", "tags[]", "minutes#", "steps[]!"],
        OfStep = ["resource!", "minutes#", "note"],
        OfQuiz = ["id", "name", "intro", "minutes#", "pass#", "points#", "questions[]!"],
        OfQuestion = ["id!", "kind", "text!", "picture", "sound", "model", "options[]!", "answer!", "analysis"],
        OfOption = ["letter", "text", "picture", "node"];

    /// <summary>What each kind of resource finds in this folder; the others are programs and bundles.</summary>
    private static readonly string[] Files = ["text", "picture", "audio", "video", "web", "quiz", "panorama", "knowledge-map"];

    /// <summary>How files end that the player opens.</summary>
    public static readonly IReadOnlyDictionary<string, string[]> Endings = new Dictionary<string, string[]>
    {
        ["text"] = [".txt", ".doc", ".docx", ".xls", ".xlsx", ".ppt", ".pptx"],
        ["picture"] = [".png", ".jpg"],
        ["audio"] = [".mp3", ".wav", ".ogg"],
        ["video"] = [".mp4", ".wmv", ".avi"],
        ["web"] = [".html"],
        ["quiz"] = [".json"],
    };

    /// <summary>The folders of which everything is packed, whether a course shows it or not.</summary>
    internal static readonly string[] PackedWhole = ["texts", "pictures", "audio", "video", "live", "web"];

    private static readonly EnumerationOptions AnyCase = new() { AttributesToSkip = 0, MatchCasing = MatchCasing.CaseInsensitive };

    /// <summary>Answers are letters, and there are no more of them.</summary>
    private const int MostOptions = 6;

    private readonly Action<string> tell;

    /// <summary>The resources of the courses that are fine, each with its course.</summary>
    private readonly Dictionary<string, string> resources = [];

    /// <summary>The files of maps and tours, by where learners find what is made of them.</summary>
    private readonly Dictionary<string, string> shown = [];

    /// <param name="folder">Holds a file for each course.</param>
    /// <param name="tell">Gets each mistake, with file and line.</param>
    /// <param name="note">Gets what is no mistake, but may not be meant.</param>
    public AuthoredCourses(string folder, Action<string>? tell = null, Action<string>? note = null)
    {
        Folder = folder;
        Note = text => note?.Invoke(text);
        this.tell = text =>
        {
            Mistakes++;
            tell?.Invoke(text);
        };
        // Copies are called like the original with something behind it: that comes first, and they have the mistake.
        foreach (var file in SampleCourses.Files(folder, "*.json").OrderBy(Path.GetFileNameWithoutExtension, StringComparer.Ordinal))
            if (Read(file) is var read && read.Root is { } course && Check(read, course, Path.GetFileNameWithoutExtension(file))) Courses.Add(course);
        var named = Resources.Where(resource => (string?)resource["kind"] == "quiz").Select(resource => Path.GetFullPath(Path.Combine(folder, (string)resource["file"]!)));
        foreach (var file in SampleCourses.Files(Path.Combine(folder, "quizzes"), "*.json", SearchOption.AllDirectories).Select(Path.GetFullPath).Union(named))
            if (Read(file) is var read && read.Root is { } quiz && CheckQuiz(read, quiz)) Quizzes.Add((Path.ChangeExtension(Path.GetRelativePath(folder, file), null).Replace('\\', '/'), quiz));
        ReadMaps();
    }

    public string Folder { get; }

    public int Mistakes { get; private set; }

    /// <summary>Tells what is no mistake.</summary>
    internal Action<string> Note { get; }

    /// <summary>The folders of the lessons that the courses name. They lie beside this one.</summary>
    public IEnumerable<string> Lessons => LessonsAmong(Resources);

    // A map is made of its file. The folder beside this one is what was packed of it, if he has packed into his own.
    internal IEnumerable<string> LessonsAmong(IEnumerable<JsonNode> resources) => resources.Where(static resource => (string?)resource["kind"] != "knowledge-map").Select(Lesson).OfType<string>().Distinct()
        .Select(name => Path.Combine(Path.GetDirectoryName(Path.GetFullPath(Folder))!, name)).Where(Directory.Exists);

    internal List<JsonObject> Courses { get; } = [];

    /// <summary>By their paths below the folder, without the ending.</summary>
    internal List<(string Path, JsonObject Quiz)> Quizzes { get; } = [];

    internal IEnumerable<JsonNode> Resources => Courses.SelectMany(SampleCourses.Resources);

    /// <summary>Writes something that leads into several courses; where it leads nowhere it is told and left out.</summary>
    internal void Try(string file, Action write)
    {
        try { write(); }
        catch (Exception e) when (e is InvalidOperationException or KeyNotFoundException or NullReferenceException or JsonException or IOException or UnauthorizedAccessException or FormatException)
        {
            tell($"{NameOf(file)}(1): this cannot be made: {e.Message}");
        }
    }

    internal void Tell(string mistake) => tell(mistake);

    private string NameOf(string file) => Path.GetRelativePath(Path.GetDirectoryName(Path.GetFullPath(Folder))!, Path.GetFullPath(file)).Replace('\\', '/');

    private AuthoredFile Read(string file) => new(file, NameOf(file), tell);

    private bool Check(AuthoredFile file, JsonObject course, string name)
    {
        if (!Fields(file, course, OfCourse)) return false;
        if (Courses.Exists(known => (string)known["id"]! == (string)course["id"]!))
        {
            file.Tell(course, "id", $"{course["id"]}.json has this course already; a copy is called like its own file, which is {name}, and so are its resources");
            return false;
        }
        if ((string)course["id"]! != name) file.Tell(course, "id", $"a course is called like its file, which is {name}");
        HasFile(file, course, "cover");
        var own = new List<JsonObject>();
        foreach (var part in Objects(file, course, "content", OfPart))
        {
            if (part["subjects"] is null == part["resources"] is null) file.Tell(part, "", "a part has either subjects or resources");
            foreach (var subject in part["subjects"] is null ? [part] : Objects(file, part, "subjects", OfPart))
            {
                if (subject["resources"] is null) file.Tell(subject, "", "resources is missing");
                foreach (var resource in Objects(file, subject, "resources", OfResource))
                {
                    CheckResource(file, resource);
                    own.Add(resource);
                }
            }
        }
        CheckIds(file, own);
        if (file.HasMistakes) return false;
        var listed = own.Select(IdOf).ToHashSet();
        foreach (var (index, path) in (course["lines"] as JsonArray ?? []).Index())
        {
            var place = Path.Combine(Folder, "lines", Path.GetFileName(path?.ToString() ?? ""));
            if (!File.Exists(place))
            {
                file.Tell(path ?? course, "", $"there is no lines/{Path.GetFileName(place)}");
                continue;
            }
            var line = Read(place);
            if (line.Root is null || !Fields(line, line.Root, OfLine)) return false;
            foreach (var step in Objects(line, line.Root, "steps", OfStep))
            {
                if (step["resource"]!.ToString() is var resource && listed.Contains(resource)) continue;
                var owner = resources.GetValueOrDefault(resource);
                line.Tell(step, "resource", $"the course {name} has no {resource}{(owner is null ? Near(resource, listed) : $", which is one of {owner}; give {name} a copy of this file")}");
                // Whoever copied a course and changed its ids would change them here, and the original would lack them.
                if (owner is not null) break;
            }
            if (line.HasMistakes) return false;
        }
        if (file.HasMistakes) return false;
        // A catalogue of one's own is made by its name alone, and so is one that was meant to be another.
        if (course["category"]?.ToString() is { Length: > 0 } category && !SampleCatalogue.Names.Contains(category) && Near(category, SampleCatalogue.Names) is { Length: > 0 } near)
            Note(file.Placed(course, "category", $"there is no catalogue {category} yet, so it is made{near}"));
        // A map has an id and a name of its own, which only a resource gives it.
        foreach (var map in course["maps"] as JsonArray ?? [])
            if (Path.GetFileName(map?.ToString()) is { Length: > 0 } drawn && !own.Exists(resource => drawn.Equals(Path.GetFileName(resource["file"]?.ToString()), StringComparison.OrdinalIgnoreCase)))
                Note(file.Placed(map!, "", $"{drawn} is in no course yet; list it among the resources, with the kind knowledge-map"));
        foreach (var id in listed) resources[id] = name;
        return true;
    }

    private static string IdOf(JsonObject resource) => resource["id"]?.ToString() ?? "";

    /// <summary>A copied course has all of them twice: one line says so.</summary>
    private void CheckIds(AuthoredFile file, List<JsonObject> own)
    {
        foreach (var twins in own.GroupBy(IdOf))
            if (twins.Count() > 1) file.Tell(twins.Last(), "id", $"there are two resources {twins.Key}");
        if (own.FindAll(resource => resources.ContainsKey(IdOf(resource))) is [var first, ..] known)
            file.Tell(first, "id", $"{resources[IdOf(first)]}.json has a resource {IdOf(first)}, too{(known.Count > 1 ? $", and {known.Count - 1} more of these" : "")}; each needs an id of its own");
    }

    private void CheckResource(AuthoredFile file, JsonObject resource)
    {
        var kind = resource["kind"]?.ToString() ?? "";
        if (IdOf(resource).Length == 0 || kind.Length == 0) return;
        // Browsers save files under such names, and a server would look for another one. Behind "?" it sees no name any more.
        if (SampleCourses.Address(resource) is ['[', ..] address && Escape().Match(address) is { Success: true } escape)
            file.Tell(resource, resource["file"] is null ? "id" : "file", $"no server finds a name with {escape.Value} in it; call the file otherwise");
        if (!SampleCourses.Kinds.Contains(kind)) file.Tell(resource, "kind", $"there is no kind {kind}{NearOrAll(kind, SampleCourses.Kinds)}");
        else if (Files.Contains(kind))
        {
            var path = resource["file"]?.ToString() ?? "";
            if (!HasFile(file, resource, "file")) return;
            if (Endings.TryGetValue(kind, out var endings) && !endings.Contains(Path.GetExtension(path).ToLowerInvariant())) file.Tell(resource, "file", $"the player cannot open {Path.GetFileName(path)} as {kind}; that ends with {string.Join(" ", endings)}{(path.EndsWith(".pdf", StringComparison.OrdinalIgnoreCase) ? ". Export its pages as .png or .jpg into a folder of slides" : "")}");
            else if (kind == "web" && !path.Contains('/')) file.Tell(resource, "file", "a page lies in a folder of its own, since all that is beside it goes with it");
            // Whoever copies a course changes the letters before the first "-" of its ids.
            else if (kind is "knowledge-map" or "panorama" && SampleCourses.Address(resource) is var place && !shown.TryAdd(place, path) && shown[place] != path)
                file.Tell(resource, kind == "panorama" ? "file" : "id", $"{shown[place]} is shown as {Path.GetFileName(place)} already; {(kind == "panorama" ? "call this file otherwise" : "give this map an id that differs behind the first -")}");
        }
        else if (kind == "slides")
        {
            if (resource["file"] is { } deck) resource["file"] = Spelled(deck.ToString());
            var pages = Path.Combine(Folder, resource["file"]?.ToString() ?? "-");
            if (!Directory.Exists(pages)) file.Tell(resource, "file", $"there is no folder {resource["file"]}");
            else if (!SampleCourses.Pages(pages).Any()) file.Tell(resource, "file", $"the folder {resource["file"]} has no pages; export the slides as .png or .jpg");
        }
        else if (kind == "picture-set")
        {
            if (resource["files"] is not JsonArray pictures) file.Tell(resource, "", "files is missing");
            else foreach (var picture in pictures)
                if (picture is null || !File.Exists(Path.Combine(Folder, picture.ToString()))) file.Tell(picture ?? resource, "", $"there is no {picture}");
        }
        else if (Lesson(resource) is { } lesson)
        {
            var (field, around) = (resource["mission"] is null ? "id" : "mission", Path.Combine(Folder, ".."));
            if (!Directory.Exists(Path.Combine(around, lesson))) file.Tell(resource, field, $"there is no lesson {lesson} beside {Path.GetFileName(Folder)}{Near(lesson, Directory.GetDirectories(around).Select(place => Path.GetFileName(place)))}");
            // Windows finds it, and what was packed of the folder alone keeps that one's name.
            else if (NameIn(around, lesson) is { } spelled && spelled != lesson) Note(file.Placed(resource, field, $"the folder of this lesson is called {spelled}. Call it {lesson}, and delete it where it was packed: some servers tell the two apart"));
        }
    }

    /// <summary>The folder of a resource that is a bundle.</summary>
    private static string? Lesson(JsonNode resource) => SampleCourses.Address(resource) is var address && address.StartsWith("[VLVR]/", StringComparison.Ordinal) && address.EndsWith(']') ? address["[VLVR]/".Length..] : null;

    private bool CheckQuiz(AuthoredFile file, JsonObject quiz)
    {
        if (!Fields(file, quiz, OfQuiz)) return false;
        foreach (var question in Objects(file, quiz, "questions", OfQuestion))
        {
            foreach (var media in (string[])["picture", "sound"])
                if (question[media] is not null) HasFile(file, question, media);
            if (question["model"] is { } model && !File.Exists(Path.Combine(Folder, "..", model.ToString()))) file.Tell(question, "model", $"there is no {model}");
            var options = Objects(file, question, "options", OfOption).ToList();
            foreach (var option in options)
                if (option["picture"] is not null) HasFile(file, option, "picture");
            var answer = question["answer"]?.ToString() ?? "";
            if (options.Count == 0) file.Tell(question, "options", "a question needs options");
            else if (options.Count > MostOptions) file.Tell(question, "options", $"a question has at most {MostOptions} options, A to {(char)('A' + MostOptions - 1)}");
            else if (answer.Length == 0) file.Tell(question, "answer", "the question has no right answer");
            else if (answer.FirstOrDefault(letter => letter < 'A' || letter >= 'A' + options.Count) is not '\0' and var wrong)
                file.Tell(question, "answer", $"there is no option {wrong}; the question has A to {(char)('A' + options.Count - 1)}");
        }
        return !file.HasMistakes;
    }

    [GeneratedRegex(@"%[0-9A-Fa-f]{2}|\?")]
    private static partial Regex Escape();

    private bool HasFile(AuthoredFile file, JsonObject at, string field)
    {
        var path = at[field]?.ToString() ?? "";
        // What was handed in goes by the address, so that of a quiz or a tour stays as it was written.
        var (isHandedIn, spelled) = (at["kind"]?.ToString() is "quiz" or "panorama", Spelled(path));
        if (path.Length == 0) file.Tell(at, "", $"{field} is missing");
        else if (path.Contains('\\')) file.Tell(at, field, "write / in place of \\ between folders");
        else if (Path.IsPathRooted(path) || path.Split('/').Contains("..")) file.Tell(at, field, $"{path} does not lie in {Path.GetFileName(Path.GetFullPath(Folder))}, and only what is there is handed on");
        else if (!File.Exists(Path.Combine(Folder, isHandedIn ? path : spelled)))
        {
            var place = Path.Combine(Folder, Path.GetDirectoryName(path) ?? "");
            file.Tell(at, field, $"there is no {path}{(Directory.Exists(place) ? Near(path, Directory.GetFiles(place).Select(known => Path.GetRelativePath(Folder, known).Replace('\\', '/'))) : "")}");
        }
        else
        {
            if (!isHandedIn) at[field] = spelled;
            else if (spelled != path) Note(file.Placed(at, field, $"the file is called {spelled}. Where learners cannot open it, write that; what they handed in before is no longer listed then"));
            return true;
        }
        return false;
    }

    /// <summary>
    /// A path below this folder as the disk spells it; as it is written if nothing lies there. Windows finds "1.JPG" under "1.jpg",
    /// and the server to which both are copied may not.
    /// </summary>
    private string Spelled(string path)
    {
        var spelled = "";
        foreach (var name in path.Split('/', StringSplitOptions.RemoveEmptyEntries))
        {
            // Whoever writes a whole path is told so elsewhere; nobody can look for one in a folder.
            if (name.AsSpan().IndexOfAny(":\\\0") >= 0) return path;
            if (NameIn(Path.Combine(Folder, spelled), name) is not { } known) return path;
            spelled += (spelled.Length > 0 ? "/" : "") + known;
        }
        // Windows has them under both names, so they are packed under these.
        return Array.Find([.. PackedWhole, "slides", "quizzes"], known => spelled.StartsWith(known + "/", StringComparison.OrdinalIgnoreCase)) is { } packed && packed + spelled[packed.Length..] is var small && Path.Exists(Path.Combine(Folder, small)) ? small : spelled;
    }

    /// <summary>How a folder spells a name; none if nothing is called so there.</summary>
    private static string? NameIn(string folder, string name)
    {
        var names = (Directory.Exists(folder) ? Directory.GetFileSystemEntries(folder, name, AnyCase) : []).Select(entry => Path.GetFileName(entry)).Where(entry => entry.Equals(name, StringComparison.OrdinalIgnoreCase)).ToList();
        return names.Contains(name) ? name : names.FirstOrDefault();
    }

    /// <summary>The objects of a list whose fields are in order.</summary>
    private static IEnumerable<JsonObject> Objects(AuthoredFile file, JsonObject at, string list, string[] fields)
    {
        foreach (var item in at[list] as JsonArray ?? [])
            if (item is not JsonObject found) file.Tell((JsonNode?)item ?? at, "", $"{list} holds objects in {{ }}");
            else if (Fields(file, found, fields)) yield return found;
    }

    /// <summary>Tells of fields that are unknown, missing or of another form; other languages have fields of their own, such as nameEn.</summary>
    private static bool Fields(AuthoredFile file, JsonObject at, string[] fields)
    {
        var names = fields.Select(field => field.TrimEnd('!', '?', '#', '[', ']', '{', '}')).ToArray();
        var fine = true;
        foreach (var (name, value) in at)
        {
            var index = Array.IndexOf(names, name.EndsWith("En", StringComparison.Ordinal) ? name[..^2] : name);
            if (index < 0) Wrong(name, $"there is no such field{NearOrAll(name, names)}");
            else if (value is not null && Form(fields[index], value.GetValueKind()) is { } wanted) Wrong(name, $"this is {wanted}");
        }
        foreach (var (index, name) in names.Index())
            if (fields[index].EndsWith('!') && (at[name] is not { } value || value.GetValueKind() == JsonValueKind.String && value.ToString().Length == 0)) Wrong(at.ContainsKey(name) ? name : "", $"{name} is missing");
        return fine;

        void Wrong(string field, string problem)
        {
            fine = false;
            file.Tell(at, field, problem);
        }
    }

    /// <summary>What a field holds, if its value is something else.</summary>
    private static string? Form(string field, JsonValueKind kind) =>
        field.Contains('[') ? kind == JsonValueKind.Array ? null : "a list in [ ]"
        : field.Contains('{') ? kind == JsonValueKind.Object ? null : "an object in { }"
        : field.Contains('#') ? kind == JsonValueKind.Number ? null : "a number"
        : field.Contains('?') ? kind is JsonValueKind.True or JsonValueKind.False ? null : "true or false, without quotation marks"
        : kind == JsonValueKind.String ? null : "a text in quotation marks";

    /// <summary>The same; where no name is alike, all of them.</summary>
    private static string NearOrAll(string wrong, string[] names) => Near(wrong, names) is { Length: > 0 } near ? near : $". There are: {string.Join(", ", names)}";

    /// <summary>"; did you mean X?" for a name that begins or ends alike.</summary>
    private static string Near(string wrong, IEnumerable<string> names)
    {
        var best = names.Select(name => (name, Same: Alike(wrong, name) + Alike(Reverse(wrong), Reverse(name)))).DefaultIfEmpty().MaxBy(pair => pair.Same);
        return best.name is not null && best.Same * 2 >= Math.Max(wrong.Length, best.name.Length) ? $"; did you mean {best.name}?" : "";

        static int Alike(string a, string b) => a.Zip(b).TakeWhile(pair => char.ToLowerInvariant(pair.First) == char.ToLowerInvariant(pair.Second)).Count();
        static string Reverse(string text) => new([.. text.Reverse()]);
    }
}
