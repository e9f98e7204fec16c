using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace LocalServer;

/// <summary>Makes tours, as panorama players read them, from the places, views and marks that the authors of the sample courses write.</summary>
internal static class SampleTours
{
    // The numbers of what a mark does.
    private const int ShowIntro = 0, OpenResource = 1;

    /// <summary>Where tours lie among the courses.</summary>
    private const string Folder = "panorama";

    private static readonly JsonSerializerOptions Readable = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    /// <summary>Takes over a tour that is written as players read it, with its media and the pictures that all tours share.</summary>
    public static void Copy(string file, PackedFolder target)
    {
        var (folder, media) = (Path.GetDirectoryName(file)!, Path.GetFileNameWithoutExtension(file) + "_PanoSrc");
        target.Copy(file, $"{Folder}/{Path.GetFileName(file)}");
        foreach (var picture in Directory.GetFiles(folder, "*.jpg")) target.Copy(picture, $"{Folder}/{media}/{Path.GetFileName(picture)}");
        foreach (var part in SampleCourses.Files(Path.Combine(folder, media), "*", SearchOption.AllDirectories)) target.Copy(part, $"{Folder}/{Path.GetRelativePath(folder, part)}");
    }

    /// <param name="tour">As its author wrote it; none if that has mistakes.</param>
    /// <param name="name">That of its file: courses look for it by that, and whoever copies a tour forgets its id.</param>
    /// <param name="pictures">The folder from which the places' pictures are named.</param>
    /// <param name="addressOf">Where a resource lies, by its id.</param>
    public static void Write(JsonObject? tour, string name, string pictures, PackedFolder target, Func<string, string> addressOf)
    {
        if (tour is null) return;
        var media = $"{Folder}/{name}_PanoSrc";
        var sources = new Dictionary<string, string>(StringComparer.OrdinalIgnoreCase);
        var nodes = new JsonArray([.. tour["nodes"]!.AsArray().Select(place => Node(place!))]);
        var whole = new JsonObject
        {
            ["name"] = Copy(tour["name"]),
            ["intro"] = Copy(tour["intro"]),
            ["showIntroAtStart"] = (string?)tour["intro"] is { Length: > 0 },
            ["mainPanoNodeID"] = Copy(tour["start"]),
            ["panoGroups"] = new JsonArray(new JsonObject { ["name"] = Copy(tour["name"]), ["panoNodes"] = nodes }),
        }.ToJsonString(Readable);
        target.Put($"{Folder}/{name}.pano", path => File.WriteAllText(path, whole));

        JsonObject Node(JsonNode place)
        {
            var (file, texts) = ((string)place["file"]!, (string)place["id"]!);
            var picture = Apart(Path.GetFileName(file), file);
            target.Copy(Path.Combine(pictures, file), $"{media}/{picture}");
            var (marks, ways) = (new JsonArray(), new JsonArray());
            foreach (var spot in place["spots"] as JsonArray ?? [])
                if (Named(spot!, "to") is { } to) ways.Add(At(spot!, new() { ["targetNodeID"] = to }));
                else marks.Add(At(spot!, new() { ["actorName"] = Copy(spot!["name"]), ["targetEvents"] = new JsonArray(Action(spot!, texts)) }));
            return new()
            {
                ["id"] = Copy(place["id"]),
                ["name"] = Copy(place["name"]),
                ["url"] = picture,
                ["thumbnail"] = picture,
                ["extActors"] = marks,
                ["extPanoNodes"] = ways,
                // Where the learner looks counts to the left there.
                ["viewRotOffsetY"] = -(double)place["view"]!["yaw"]!,
                ["viewrotOffsetX"] = Copy(place["view"]!["pitch"]),
            };
        }

        JsonObject Action(JsonNode spot, string texts)
        {
            if (Named(spot, "resource") is { } resource) return new() { ["eventType"] = OpenResource, ["eventPara"] = addressOf(resource) };
            // A file has a name, which becomes the title. What no name may hold has wide signs that look alike.
            var title = string.Concat(((string)spot["name"]!).Select(static sign => "<>:\"/\\|?*".Contains(sign) ? (char)(sign + '！' - '!') : sign));
            var content = (string?)spot["text"] ?? "";
            var text = Apart($"{texts}/{title}.txt", content);
            target.Put($"{media}/{text}", path => File.WriteAllText(path, content));
            return new() { ["eventType"] = ShowIntro, ["eventPara"] = "@" + text };
        }

        // Cameras begin to count anew in each folder, and a room has two fire extinguishers.
        string Apart(string path, string source)
        {
            for (var (free, n) = (path, 2); ; free = $"{n++}/{path}")
                if (sources.TryAdd(free, source) || sources[free] == source) return free;
        }
    }

    /// <summary>What a field names; none if it is there with nothing in it, as in a copied mark.</summary>
    public static string? Named(JsonNode at, string field) => at[field]?.ToString() is { Length: > 0 } name ? name : null;

    private static JsonObject At(JsonNode spot, JsonObject mark)
    {
        (mark["rotOffsetY"], mark["rotOffsetX"]) = (Copy(spot["yaw"]), Copy(spot["pitch"]));
        return mark;
    }

    private static JsonNode? Copy(JsonNode? value) => value?.DeepClone();
}
