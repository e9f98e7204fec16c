using System.Globalization;
using System.Text.Json.Nodes;
using System.Xml;
using System.Xml.Linq;

namespace LocalServer;

/// <summary>Makes the knowledge maps of the sample courses as an author would: a folder for each, to be packed like all others.</summary>
public static class SampleMaps
{
    /// <summary>The template of a node for each level, from the middle outwards.</summary>
    private static readonly string[] Marks = ["MapTitle", "MapBranch", "MapTopic"];

    /// <returns>The folders that were written.</returns>
    public static List<string> Write(AuthoredCourses authored, string target)
    {
        List<JsonNode> all = [.. authored.Courses];
        var resources = authored.Resources.ToDictionary(resource => (string)resource["id"]!);
        var written = new List<string>();
        foreach (var (resource, map) in authored.Maps)
        {
            var (file, folder) = (Path.Combine(authored.Folder, (string)resource["file"]!), Path.Combine(target, SampleCourses.Address(resource).Replace("[VLVR]/", "")));
            authored.Try(file, () =>
            {
                var document = new XDocument(Map(map, resources, all));
                Directory.CreateDirectory(folder);
                File.WriteAllText(Path.Combine(folder, "bundle.xml"), "<Bundle> <Asset path=\"Map.xml\" /> </Bundle>");
                using (var writer = XmlWriter.Create(Path.Combine(folder, "Map.xml"), SampleCourses.Written)) document.Save(writer);
                written.Add(folder);
            });
        }
        return written;
    }

    private static XElement Map(JsonNode map, Dictionary<string, JsonNode> resources, List<JsonNode> courses)
    {
        var nodes = map["nodes"]!.AsArray().ToDictionary(node => (string)node!["id"]!, node => node!);
        return new("Object", new XAttribute("name", "Map"), new XElement("Rect", new XAttribute("dock", "fill")), new XElement("KnowledgeMap"), new XElement("KMapSrc"),
            (map["links"] as JsonArray ?? []).SelectMany(link => Link(link!)),
            nodes.Values.Select(Node));

        IEnumerable<XElement> Link(JsonNode link)
        {
            var (from, to, name) = ((string)link["from"]!, (string)link["to"]!, (string?)link["name"]);
            yield return new("Element", new XAttribute("name", "Link"), new XAttribute("dock", "fill"),
                new XElement("Connector", new XAttribute("from", "../" + from), new XAttribute("to", "../" + to), name is null ? null : new XAttribute("dotted", "true")));
            if (name is null) yield break;
            var (a, b) = (nodes[from], nodes[to]);
            yield return new("MapLinkName", new XAttribute("label", name), At(((double)a["x"]! + (double)b["x"]!) / 2, ((double)a["y"]! + (double)b["y"]!) / 2));
        }

        XElement Node(JsonNode node)
        {
            // The map of another course would not know that course, and most of its marks would lead nowhere.
            if ((string?)node["course"] is { } course) return Mark(node, "res-course", SampleCourses.AddressOfCourse(course), SampleCourses.AddressOfCourse(course));
            var resource = (string?)node["resource"] is { } id ? resources[id] : resources.Values.First(other => (string?)other["file"] == (string?)node["map"]);
            var kind = (string)resource["kind"]!;
            // A program of the learner's computer has no address that all computers know.
            return kind == "program" ? Mark(node, "res-program", null, "") : Mark(node, "res-" + kind, SampleCourses.Address(resource), Target((string?)node["opens"] ?? "", resource));
        }

        XElement Mark(JsonNode node, string glyph, string? leadsTo, string target) =>
            new(Marks[(int)node["level"]! - 1], new XAttribute("name", (string)node["id"]!), At((double)node["x"]!, (double)node["y"]!),
                new XAttribute("label", (string)node["name"]!), new XAttribute("glyph", glyph), leadsTo is null ? null : new XAttribute("leadsTo", leadsTo),
                new XElement("Set", new XAttribute("path", "."), new XElement("KMark", new XAttribute("markName", (string)node["name"]!), new XAttribute("targetSrcUrl", target))));

        // Marks that name the place of a resource in the course work only where a course lists the map.
        string Target(string how, JsonNode resource) => how switch
        {
            "place" when Place(resource) is { } place => "incourse|" + place,
            "subject" when Place(resource) is { } place => "incourse|" + place[..place.LastIndexOf('.')],
            "subject" => $"incourse|{SubjectsAlone(resource).FindIndex(subject => subject["resources"]!.AsArray().Contains(resource))}",
            "file" => Path.GetFileName(SampleCourses.Address(resource)),
            _ => SampleCourses.Address(resource),
        };

        List<JsonNode> Parts(JsonNode resource) => [.. courses.First(course => SampleCourses.Resources(course).Contains(resource))["content"]!.AsArray().Select(part => part!)];

        List<JsonNode> SubjectsAlone(JsonNode resource) => Parts(resource).FindAll(part => part["subjects"] is null);

        // None in a subject that belongs to no chapter: its resources have no place that could be named.
        string? Place(JsonNode resource)
        {
            var chapters = Parts(resource).FindAll(part => part["subjects"] is not null);
            if (chapters.Find(chapter => chapter["subjects"]!.AsArray().Any(subject => subject!["resources"]!.AsArray().Contains(resource))) is not { } chapter) return null;
            var subject = chapter["subjects"]!.AsArray().First(subject => subject!["resources"]!.AsArray().Contains(resource))!;
            return $"{chapters.IndexOf(chapter)}.{Texts(chapter) + chapter["subjects"]!.AsArray().IndexOf(subject)}.{Texts(subject) + subject["resources"]!.AsArray().IndexOf(resource)}";
        }

        // The words about an entry stand before what it lists, and count too.
        static int Texts(JsonNode entry) => (entry["intro"] is null ? 0 : 1) + (entry["tags"] is null ? 0 : 1);

        // A share of the field, so that a map fills whatever it is shown in.
        XAttribute[] At(double x, double y)
        {
            var place = string.Create(CultureInfo.InvariantCulture, $"{x / (double)map["width"]!:0.####} {1 - y / (double)map["height"]!:0.####}");
            return [new("anchorMin", place), new("anchorMax", place)];
        }
    }
}
