using System.Globalization;
using System.Text.Json.Nodes;
using System.Xml.Linq;

namespace LocalServer;

/// <summary>Makes the knowledge maps of the sample courses as an author would: a folder for each, to be packed like all others.</summary>
public static class SampleMaps
{
    /// <summary>The template of a node for each level, from the middle outwards.</summary>
    private static readonly string[] Marks = ["MapTitle", "MapBranch", "MapTopic"];

    /// <returns>The folders that were written.</returns>
    public static IEnumerable<string> Write(string courses, string target)
    {
        var resources = Directory.GetFiles(courses, "*.json").SelectMany(file => SampleCourses.Resources(JsonNode.Parse(File.ReadAllText(file))!)).ToDictionary(resource => (string)resource["id"]!);
        foreach (var map in resources.Values.Where(resource => (string?)resource["kind"] == "knowledge-map").ToList())
        {
            var folder = Path.Combine(target, SampleCourses.Address(map).Replace("[VLVR]/", ""));
            Directory.CreateDirectory(folder);
            File.WriteAllText(Path.Combine(folder, "bundle.xml"), "<Bundle> <Asset path=\"Map.xml\" /> </Bundle>");
            new XDocument(Map(JsonNode.Parse(File.ReadAllText(Path.Combine(courses, (string)map["file"]!)))!, resources)).Save(Path.Combine(folder, "Map.xml"));
            yield return folder;
        }
    }

    private static XElement Map(JsonNode map, Dictionary<string, JsonNode> resources)
    {
        var nodes = map["nodes"]!.AsArray().ToDictionary(node => (string)node!["id"]!, node => node!);
        return new("Object", new XAttribute("name", "Map"), new XElement("Rect", new XAttribute("dock", "fill")), new XElement("KnowledgeMap"),
            map["links"]!.AsArray().SelectMany(link => Link(link!)),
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
            var resource = (string?)node["resource"] is { } id ? resources[id] : resources.Values.First(other => (string?)other["file"] == (string?)node["map"]);
            var kind = (string)resource["kind"]!;
            return new(Marks[(int)node["level"]! - 1], new XAttribute("name", (string)node["id"]!), At((double)node["x"]!, (double)node["y"]!),
                new XAttribute("label", (string)node["name"]!), new XAttribute("glyph", "res-" + kind),
                // A program of the learner's computer has no address that all computers know.
                kind == "program" ? null : new XAttribute("leadsTo", SampleCourses.Address(resource)));
        }

        // A share of the field, so that a map fills whatever it is shown in.
        XAttribute[] At(double x, double y)
        {
            var place = string.Create(CultureInfo.InvariantCulture, $"{x / (double)map["width"]!:0.####} {1 - y / (double)map["height"]!:0.####}");
            return [new("anchorMin", place), new("anchorMax", place)];
        }
    }
}
