using System.Security.Cryptography;

namespace Engine.Net;

/// <summary>A form to post, its fields in the order in which they were added. With a file it is sent in parts, else URL-encoded.</summary>
public sealed class Form
{
    private readonly List<(string Name, Body? Part, string Value, string Type)> fields = [];

    public Form Add(string name, string value)
    {
        fields.Add((name, null, value, ""));
        return this;
    }

    public Form AddFile(string name, string fileName, Body content, string type = "application/octet-stream")
    {
        fields.Add((name, content, fileName, type));
        return this;
    }

    /// <summary>The body, and the content type that goes with it.</summary>
    internal (Body Body, string Type) Encode()
    {
        if (fields.TrueForAll(field => field.Part is null))
            return (string.Join('&', fields.Select(field => $"{Uri.EscapeDataString(field.Name)}={Uri.EscapeDataString(field.Value)}")), "application/x-www-form-urlencoded");

        var boundary = RandomNumberGenerator.GetHexString(32, lowercase: true);
        var body = new Body();
        foreach (var (name, part, value, type) in fields)
        {
            body.Add($"--{boundary}\r\nContent-Disposition: form-data; name=\"{Quote(name)}\"");
            if (part is null) body.Add($"\r\n\r\n{value}\r\n");
            else body.Add($"; filename=\"{Quote(value)}\"\r\nContent-Type: {type}\r\n\r\n").Add(part).Add("\r\n");
        }
        return (body.Add($"--{boundary}--\r\n"), $"multipart/form-data; boundary={boundary}");
    }

    /// <summary>A name for the header of a part, where a quote or a line break would end it early.</summary>
    public static string Quote(string name) => name.Replace("\"", "%22").Replace("\r", "%0D").Replace("\n", "%0A");
}
