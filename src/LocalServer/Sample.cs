using System.Text.Json.Nodes;

namespace LocalServer;

/// <summary>The data that the sample servers bring along.</summary>
internal static class Sample
{
    public static JsonNode Read(string name)
    {
        using var file = typeof(Sample).Assembly.GetManifestResourceStream(name)!;
        return JsonNode.Parse(file)!;
    }
}
