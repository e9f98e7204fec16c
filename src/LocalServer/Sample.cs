using System.Text.Json.Nodes;

namespace LocalServer;

/// <summary>The data that the sample servers bring along.</summary>
internal static class Sample
{
    public static Stream Open(string name) => typeof(Sample).Assembly.GetManifestResourceStream(name)!;

    public static JsonNode Read(string name)
    {
        using var file = Open(name);
        return JsonNode.Parse(file)!;
    }
}
