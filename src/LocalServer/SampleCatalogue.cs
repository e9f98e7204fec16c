using System.Text.Json.Nodes;
using System.Xml.Linq;

namespace LocalServer;

/// <summary>What the sample platform tells of the courses that the static server has.</summary>
/// <param name="folder">What the static server hands out.</param>
public sealed class SampleCatalogue(string folder)
{
    private const string FreeName = "限免";

    /// <summary>The catalogues of the first school, with the courses in each. A course that an author adds comes to the one of its category.</summary>
    private static readonly (string Name, string[] Courses)[] Catalogues =
    [
        (FreeName, ["analytical-chemistry", "machine-design", "laboratory-safety"]),
        ("公共必修", ["laboratory-safety"]),
        ("机械制造", ["machine-design", "laboratory-safety"]),
        ("化学化工", ["analytical-chemistry", "laboratory-safety"]),
    ];

    internal static IEnumerable<string> Names => Catalogues.Select(static catalogue => catalogue.Name);

    private const string CoursesRoot = "[VLVR]/courses/";

    private readonly Dictionary<string, int> visitors = [];

    public JsonNode School()
    {
        var catalogues = WithAdded();
        return new JsonObject
        {
            ["name"] = SampleAccounts.School,
            ["simName"] = "江城职院",
            ["platformName"] = "虚拟仿真资源平台",
            ["isolate"] = false,
            ["courseIDs"] = new JsonArray([.. catalogues.SelectMany(catalogue => catalogue.Courses).Distinct().Select(id => JsonValue.Create(id))]),
            ["courseCatalogs"] = new JsonArray([.. catalogues.Select(catalogue => new JsonObject
            {
                ["catalogName"] = catalogue.Name,
                ["courses"] = new JsonArray([.. catalogue.Courses.Select(id => new JsonObject { ["courseNum"] = id, ["overrideName"] = "", ["overrideIntro"] = "", ["overrideRight"] = "" })]),
            })]),
        };
    }

    /// <summary>The courses of all catalogues.</summary>
    public IEnumerable<string> Ids() => WithAdded().SelectMany(static catalogue => catalogue.Courses).Distinct();

    public JsonArray FreeCourses() => Courses(WithAdded().First(catalogue => catalogue.Name == FreeName).Courses);

    /// <summary>The catalogues with the courses that authors added; one without a category is among the free ones, where all of them are.</summary>
    private List<(string Name, List<string> Courses)> WithAdded()
    {
        var all = Catalogues.Select(catalogue => (catalogue.Name, Courses: catalogue.Courses.ToList())).ToList();
        var known = all.SelectMany(catalogue => catalogue.Courses).ToHashSet();
        var place = Path.Combine(folder, "courses");
        foreach (var file in SampleCourses.Files(place, "*.course"))
        {
            var id = Path.GetFileNameWithoutExtension(file);
            if (known.Contains(id)) continue;
            all[0].Courses.Add(id);
            if ((string?)XElement.Load(file).Attribute("category") is not { Length: > 0 } category || category == FreeName) continue;
            if (all.FindIndex(catalogue => catalogue.Name == category) is >= 0 and var index) all[index].Courses.Add(id);
            else all.Add((category, new() { id }));
        }
        return all;
    }

    /// <summary>Those of the courses that are there.</summary>
    public JsonArray Courses(IEnumerable<string> ids) => new([.. ids.Select(id => (Id: id, File: FileOf(id))).Where(course => course.File is not null).Select(course =>
    {
        var root = XElement.Load(course.File!);
        return new JsonObject
        {
            ["path"] = AddressOf(course.Id), ["courseNum"] = course.Id, ["name"] = (string?)root.Attribute("name"), ["intro"] = (string?)root.Element("intro"),
        };
    })]);

    public static string AddressOf(string course) => $"{CoursesRoot}{course}.course";

    public string NameOf(string course) => FileOf(course) is { } file ? (string?)XElement.Load(file).Attribute("name") ?? "" : "";

    /// <summary>The ids that the resources at an address have in the courses.</summary>
    public string[] IdsOf(string address) => [.. Sources().Where(src => SampleCourses.NameInResults((string?)src.Attribute("url") ?? "") == SampleCourses.NameInResults(address)).Select(src => (string?)src.Attribute("id") ?? "")];

    /// <summary>Every resource of every course.</summary>
    public IEnumerable<XElement> Sources() => Directory.Exists(Path.Combine(folder, "courses"))
        ? Directory.GetFiles(Path.Combine(folder, "courses"), "*.course").Order(StringComparer.Ordinal).SelectMany(file => XElement.Load(file).Descendants("src"))
        : [];

    /// <summary>The file behind an address of the courses' own folder; none if there is none.</summary>
    public string? Find(string address) =>
        address.StartsWith(CoursesRoot, StringComparison.Ordinal) && Path.Combine(folder, "courses", address[CoursesRoot.Length..]) is var file && File.Exists(file) ? file : null;

    /// <summary>A resource of any course, which whoever was given its id may open; none if no course has it.</summary>
    public JsonObject? Open(string id)
    {
        var found = Sources().FirstOrDefault(src => (string?)src.Attribute("id") == id);
        if (found is null) return null;
        visitors[id] = visitors.GetValueOrDefault(id) + 1;
        return new() { ["name"] = (string?)found.Attribute("name"), ["path"] = (string?)found.Attribute("url"), ["visitorCount"] = visitors[id] };
    }

    private string? FileOf(string id)
    {
        // The id comes from outside: only a plain name may become a file's.
        var file = Path.Combine(folder, "courses", Path.GetFileName(id) + ".course");
        return File.Exists(file) ? file : null;
    }
}
