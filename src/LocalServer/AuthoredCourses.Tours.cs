using System.Text.Json.Nodes;

namespace LocalServer;

// Tours by places, views and marks, as their authors write them.
public sealed partial class AuthoredCourses
{
    private static readonly string[]
        OfTour = ["id", "name!", "intro", "start", "nodes[]!"],
        OfPlace = ["id!", "name!", "file!", "view{}!", "spots[]"],
        OfView = ["yaw#!", "pitch#"],
        OfSpot = ["id", "name", "text", "yaw#", "pitch#", "to", "resource"];

    /// <summary>None if the tour has mistakes, which are told then; the one that was packed before stays.</summary>
    internal JsonObject? ReadTour(string path)
    {
        var file = Read(path);
        if (file.Root is not { } tour || !Fields(file, tour, OfTour)) return null;
        var places = tour["nodes"]!.AsArray().OfType<JsonObject>().Select(IdOf).ToHashSet();
        // Without one it begins at its first place.
        CheckPlace(tour, "start");
        var seen = new HashSet<string>();
        foreach (var place in Objects(file, tour, "nodes", OfPlace))
        {
            if (!seen.Add(IdOf(place))) Note(file.Placed(place, "id", $"there are two places {IdOf(place)}, and all ways lead to the first"));
            // It is copied beside the tour, wherever it lies: cameras' pictures are large, and stay on a drive of their own.
            if (!File.Exists(Path.Combine(Folder, place["file"]!.ToString()))) HasFile(file, place, "file");
            Fields(file, place["view"]!.AsObject(), OfView);
            foreach (var spot in Objects(file, place, "spots", OfSpot))
            {
                CheckPlace(spot, "to");
                // A way is called like the place to which it leads.
                if (SampleTours.Named(spot, "to") is not null) continue;
                if (SampleTours.Named(spot, "name") is null) file.Tell(spot, "", "name is missing");
                if (SampleTours.Named(spot, "resource") is { } resource && !resources.ContainsKey(resource)) file.Tell(spot, "resource", $"no course without mistakes has {resource}{Near(resource, resources.Keys)}");
            }
        }
        return file.HasMistakes ? null : tour;

        void CheckPlace(JsonObject at, string field)
        {
            if (SampleTours.Named(at, field) is { } place && !places.Contains(place)) file.Tell(at, field, $"there is no place {place}{Near(place, places)}");
        }
    }
}
