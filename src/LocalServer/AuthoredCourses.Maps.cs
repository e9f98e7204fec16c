using System.Text.Json.Nodes;

namespace LocalServer;

// The knowledge maps of the courses. One with a mistake is left out, and the one that was packed before stays.
public sealed partial class AuthoredCourses
{
    private static readonly string[]
        OfMap = ["id", "name", "intro", "width#!", "height#!", "nodes[]!", "links[]"],
        OfNode = ["id!", "name!", "level#!", "x#!", "y#!", "resource", "map", "course", "opens"],
        OfLink = ["from!", "to!", "name"];

    /// <summary>Each with the resource that shows it.</summary>
    internal List<(JsonNode Resource, JsonObject Map)> Maps { get; } = [];

    private void ReadMaps()
    {
        foreach (var shown in Resources.Where(static resource => (string?)resource["kind"] == "knowledge-map").GroupBy(resource => Path.Combine(Folder, (string)resource["file"]!)).ToList())
            // Its author may have it open in another program.
            Try(shown.Key, () =>
            {
                if (Read(shown.Key) is var read && read.Root is { } map && CheckMap(read, map)) Maps.AddRange(shown.Select(resource => (resource, map)));
            });
    }

    private bool CheckMap(AuthoredFile file, JsonObject map)
    {
        if (!Fields(file, map, OfMap)) return false;
        foreach (var side in (string[])["width", "height"])
            if ((double)map[side]! <= 0) file.Tell(map, side, "this is more than 0");
        // Also those with a mistake: it is told once.
        var ids = map["nodes"]!.AsArray().OfType<JsonObject>().Select(IdOf).ToHashSet();
        var seen = new HashSet<string>();
        foreach (var node in Objects(file, map, "nodes", OfNode))
        {
            if (!seen.Add(IdOf(node))) file.Tell(node, "id", $"there are two nodes {IdOf(node)}");
            if ((double)node["level"]! is not (1 or 2 or 3)) file.Tell(node, "level", "this is 1 in the middle, then 2, and 3 outermost");
            // It goes before the others, which may be there with nothing in them.
            if (node["course"] is not null) continue;
            if (node["resource"]?.ToString() is { } resource)
            {
                if (!resources.ContainsKey(resource)) file.Tell(node, "resource", $"no course has {resource}{Near(resource, resources.Keys)}");
            }
            else if (node["map"]?.ToString() is { } other)
            {
                // Courses name it as the disk does.
                node["map"] = Spelled(other);
                if (!Resources.Any(known => (string?)known["file"] == (string?)node["map"])) file.Tell(node, "map", $"no course shows {other}");
            }
            else file.Tell(node, "", "a node opens a resource, a map or a course");
        }
        foreach (var link in Objects(file, map, "links", OfLink))
            foreach (var end in (string[])["from", "to"])
                if (link[end]!.ToString() is var id && !ids.Contains(id)) file.Tell(link, end, $"there is no node {id}{Near(id, ids)}");
        return !file.HasMistakes;
    }
}
