using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace LocalServer;

/// <summary>Makes tours, as panorama players read them, from the places, views and marks that the authors of the sample courses write.</summary>
internal static class SampleTours
{
    // The numbers of what a mark does.
    private const int ShowIntro = 0, OpenResource = 1;

    private static readonly JsonSerializerOptions Readable = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    /// <summary>Takes over a tour that is written as players read it, with its media and the pictures that all tours share.</summary>
    public static void Copy(string file, string target)
    {
        var (folder, media) = (Path.GetDirectoryName(file)!, Path.GetFileNameWithoutExtension(file) + "_PanoSrc");
        Directory.CreateDirectory(Path.Combine(target, media));
        File.Copy(file, Path.Combine(target, Path.GetFileName(file)), overwrite: true);
        foreach (var picture in Directory.GetFiles(folder, "*.jpg")) File.Copy(picture, Path.Combine(target, media, Path.GetFileName(picture)), overwrite: true);
        foreach (var part in Directory.GetFiles(Path.Combine(folder, media), "*", SearchOption.AllDirectories))
        {
            var copy = Path.Combine(target, Path.GetRelativePath(folder, part));
            Directory.CreateDirectory(Path.GetDirectoryName(copy)!);
            File.Copy(part, copy, overwrite: true);
        }
    }

    /// <param name="pictures">The folder from which the places' pictures are named.</param>
    /// <param name="addressOf">Where a resource lies, by its id.</param>
    public static void Write(string file, string pictures, string target, Func<string, string> addressOf)
    {
        var tour = JsonNode.Parse(File.ReadAllText(file))!;
        var name = Path.Combine(target, (string)tour["id"]!);
        var media = Directory.CreateDirectory(name + "_PanoSrc").FullName;
        var nodes = new JsonArray([.. tour["nodes"]!.AsArray().Select(place => Node(place!))]);
        File.WriteAllText(name + ".pano", new JsonObject
        {
            ["name"] = Copy(tour["name"]),
            ["intro"] = Copy(tour["intro"]),
            ["showIntroAtStart"] = true,
            ["mainPanoNodeID"] = Copy(tour["start"]),
            ["panoGroups"] = new JsonArray(new JsonObject { ["name"] = Copy(tour["name"]), ["panoNodes"] = nodes }),
        }.ToJsonString(Readable));

        JsonObject Node(JsonNode place)
        {
            var picture = Path.GetFileName((string)place["file"]!);
            File.Copy(Path.Combine(pictures, (string)place["file"]!), Path.Combine(media, picture), overwrite: true);
            var texts = Directory.CreateDirectory(Path.Combine(media, (string)place["id"]!)).Name;
            var (marks, ways) = (new JsonArray(), new JsonArray());
            foreach (var spot in place["spots"]!.AsArray())
                if (spot!["to"] is { } to) ways.Add(At(spot, new() { ["targetNodeID"] = Copy(to) }));
                else marks.Add(At(spot, new() { ["actorName"] = Copy(spot["name"]), ["targetEvents"] = new JsonArray(Action(spot, texts)) }));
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
            if (spot["resource"] is { } resource) return new() { ["eventType"] = OpenResource, ["eventPara"] = addressOf((string)resource!) };
            // A file has a name, which becomes the title.
            var text = $"{texts}/{(string)spot["name"]!}.txt";
            File.WriteAllText(Path.Combine(media, text), (string)spot["text"]!);
            return new() { ["eventType"] = ShowIntro, ["eventPara"] = "@" + text };
        }
    }

    private static JsonObject At(JsonNode spot, JsonObject mark)
    {
        (mark["rotOffsetY"], mark["rotOffsetX"]) = (Copy(spot["yaw"]), Copy(spot["pitch"]));
        return mark;
    }

    private static JsonNode? Copy(JsonNode? value) => value?.DeepClone();
}
