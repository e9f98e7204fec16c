using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace LocalServer;

/// <summary>A JSON file as its author wrote it, which knows the line of whatever stands in it.</summary>
internal sealed class AuthoredFile
{
    private static readonly JsonDocumentOptions Strict = new() { AllowDuplicateProperties = false };

    private readonly Dictionary<string, int> lines = [];
    private readonly string name;
    private readonly Action<string> tell;

    /// <param name="file">Where it lies.</param>
    /// <param name="name">What it is called in messages.</param>
    /// <param name="tell">Gets each mistake with file and line.</param>
    public AuthoredFile(string file, string name, Action<string> tell)
    {
        (this.name, this.tell) = (name, tell);
        var bytes = File.ReadAllBytes(file);
        if (bytes.AsSpan().StartsWith(Encoding.UTF8.Preamble)) bytes = bytes[Encoding.UTF8.Preamble.Length..];
        if (FirstForeign(bytes) is { } foreign)
        {
            Tell(bytes.AsSpan(0, foreign).Count((byte)'\n') + 1, "the file is not saved as UTF-8; choose that encoding when saving");
            return;
        }
        try
        {
            Root = JsonNode.Parse(bytes, documentOptions: Strict) as JsonObject;
            if (Root is null) Tell(1, "a file is one object in { }");
            else FindLines(bytes);
        }
        catch (JsonException e)
        {
            var text = Encoding.UTF8.GetString(bytes).Split('\n');
            var line = (int)(e.LineNumber ?? 0);
            Tell(line + 1, "this cannot be read: " + Explain(e, text[Math.Min(line, text.Length - 1)]));
        }
    }

    /// <summary>What an author has to change, where the reader only says what it stumbled over.</summary>
    private static string Explain(JsonException e, string line)
    {
        var problem = e.Message;
        if (line.FirstOrDefault("“”‘’，：；｛｝［］【】".Contains) is not '\0' and var sign && problem.Contains("'0x")) return $"{sign} is a Chinese sign; write \" , : [ ] {{ }} with the Chinese input switched off";
        if (problem.Contains("does not contain any JSON")) return "the file is empty";
        if (problem.Contains("trailing comma")) return "the comma before this is too many";
        if (problem.Contains("escapable")) return "write / in place of \\ between folders";
        if (problem[1] == '\'') return "write \" in place of '";
        if (problem.Contains("is invalid after a value") && problem[1] is '"' or '{') return "a comma is missing before this";
        if (problem.Contains("invalid start of a value")) return "a text stands in quotation marks; true and false have small letters";
        // The rest of its text repeats the place, counted from 0.
        return problem.Split(" LineNumber:")[0].Split(" Path:")[0].Split(" Change the reader")[0];
    }

    /// <summary>The place of the first byte that no UTF-8 text has; none if all of it is one.</summary>
    private static int? FirstForeign(byte[] bytes)
    {
        System.Text.Unicode.Utf8.ToUtf16(bytes, new char[bytes.Length], out var read, out _, replaceInvalidSequences: false);
        return read < bytes.Length ? read : Array.IndexOf(bytes, (byte)0) is >= 0 and var none ? none : null;
    }

    /// <summary>None if the file cannot be read; why has been told.</summary>
    public JsonObject? Root { get; private set; }

    /// <summary>Whether anything was told of this file.</summary>
    public bool HasMistakes { get; private set; }

    /// <summary>Tells what is wrong with something in the file, or with a field of it.</summary>
    public void Tell(JsonNode at, string field, string problem)
    {
        HasMistakes = true;
        tell(Placed(at, field, problem));
    }

    /// <summary>A text about something in the file, behind the place where that stands.</summary>
    public string Placed(JsonNode at, string field, string text)
    {
        var path = at.GetPath();
        var whole = field.Length == 0 ? path : $"{path}.{field}";
        return $"{name}({lines.GetValueOrDefault(whole, lines.GetValueOrDefault(path, 1))}): {(whole.Length > 2 ? whole[2..] + ": " : "")}{text}";
    }

    private void Tell(int line, string problem)
    {
        HasMistakes = true;
        tell($"{name}({line}): {problem}");
    }

    private void FindLines(byte[] bytes)
    {
        var reader = new Utf8JsonReader(bytes);
        var (line, seen) = (1, 0);
        // The place of the value that comes next: a name, or the number in a list.
        var places = new Stack<(string Path, int Next)>();
        var path = "$";
        while (reader.Read())
        {
            line += bytes.AsSpan(seen, (int)reader.TokenStartIndex - seen).Count((byte)'\n');
            seen = (int)reader.TokenStartIndex;
            if (reader.TokenType == JsonTokenType.PropertyName)
            {
                path = $"{places.Peek().Path}.{reader.GetString()}";
                lines.TryAdd(path, line);
                continue;
            }
            if (reader.TokenType is JsonTokenType.EndObject or JsonTokenType.EndArray)
            {
                places.Pop();
                continue;
            }
            if (places.TryPeek(out var list) && list.Next >= 0)
            {
                places.Pop();
                places.Push((list.Path, list.Next + 1));
                path = $"{list.Path}[{list.Next}]";
            }
            lines.TryAdd(path, line);
            if (reader.TokenType == JsonTokenType.StartObject) places.Push((path, -1));
            else if (reader.TokenType == JsonTokenType.StartArray) places.Push((path, 0));
        }
    }
}
