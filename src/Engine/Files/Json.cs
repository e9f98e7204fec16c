using System.Globalization;
using System.Text.Json;
using System.Text.RegularExpressions;

namespace Engine.Files;

/// <summary>
/// A value of a JSON text with all that it holds. What is missing reads as an empty value, so a path such as
/// reply["result"]["userInfo"]["name"].Text needs no questions in between; <see cref="Has"/> tells them apart.
/// </summary>
public readonly partial struct Json
{
    private readonly JsonElement element;

    private Json(JsonElement element) => this.element = element;

    /// <summary>Reads a text; throws a <see cref="JsonException"/> that says what is wrong with it and where.</summary>
    public static Json Parse(string text) => new(JsonElement.Parse(WithWholeNames(text.TrimStart('\uFEFF'))));

    /// <summary>Reads a text that may be no JSON.</summary>
    public static bool TryParse(string? text, out Json json)
    {
        json = default;
        if (string.IsNullOrWhiteSpace(text)) return false;
        try { json = Parse(text); }
        catch (JsonException) { return false; }
        return true;
    }

    /// <summary>A plain record as compact JSON: <see cref="JsonRecords"/> tells how.</summary>
    public static string Write(object? record) => JsonRecords.Write(record);

    /// <summary>A plain record from JSON; none if the text is none or of another shape.</summary>
    public static T? Read<T>(string text) where T : class => TryParse(text, out var json) ? json.To<T>() : null;

    /// <summary>This value as a plain record, a list of them, or a simple value; the type's default if it has another shape.</summary>
    public T? To<T>() => JsonRecords.Read(typeof(T), element, out var value) ? (T?)value : default;

    public bool IsMissing => element.ValueKind == JsonValueKind.Undefined;
    public bool IsNull => element.ValueKind == JsonValueKind.Null;
    public bool IsObject => element.ValueKind == JsonValueKind.Object;
    public bool IsArray => element.ValueKind == JsonValueKind.Array;

    /// <summary>Whether this is an object with such a member, whatever that holds.</summary>
    public bool Has(string key) => IsObject && element.TryGetProperty(key, out _);

    public Json this[string key] => IsObject && element.TryGetProperty(key, out var value) ? new(value) : default;

    public Json this[int index] => IsArray && index >= 0 && index < element.GetArrayLength() ? new(element[index]) : default;

    /// <summary>How many elements an array has; 0 for all else.</summary>
    public int Count => IsArray ? element.GetArrayLength() : 0;

    /// <summary>The elements of an array; none for all else.</summary>
    public IEnumerable<Json> Items => IsArray ? element.EnumerateArray().Select(item => new Json(item)) : [];

    /// <summary>The names of an object's members, in order.</summary>
    public IEnumerable<string> Keys => IsObject ? element.EnumerateObject().Select(member => member.Name) : [];

    /// <summary>A text as it reads, a number or a truth value as it is written, an object or array as compact JSON; empty for null and what is missing.</summary>
    public string Text => element.ValueKind switch
    {
        JsonValueKind.Undefined or JsonValueKind.Null => "",
        JsonValueKind.String => TextOf(element),
        JsonValueKind.Object or JsonValueKind.Array => ToString(),
        _ => element.GetRawText(),
    };

    /// <summary>The number, also of a text that holds one; 0 for all else.</summary>
    public double Number => double.TryParse(Text, NumberStyles.Float, CultureInfo.InvariantCulture, out var value) ? value : 0;

    /// <summary>The number without its fraction.</summary>
    public long Long => long.TryParse(Text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var value) ? value : (long)Number;

    /// <summary>The number without its fraction, at most as far as an int reaches.</summary>
    public int Int => (int)Math.Clamp(Long, int.MinValue, int.MaxValue);

    public float Float => (float)Number;

    /// <summary>Whether this is true, also as a text.</summary>
    public bool Bool => Text.Equals("true", StringComparison.OrdinalIgnoreCase);

    /// <summary>The value as compact JSON.</summary>
    public override string ToString()
    {
        if (IsMissing) return "";
        try { return JsonRecords.Write(element); }
        catch (InvalidOperationException) { return element.GetRawText(); } // half a character in it
    }

    /// <summary>Half a character in the name of one member would fail whoever asks for any other.</summary>
    private static string WithWholeNames(string text) => !text.Contains(@"\ud", StringComparison.OrdinalIgnoreCase) ? text
        : Texts().Replace(text, static found => found.Groups[1].Success ? HalfCharacters().Replace(found.Value, @"\ufffd") : found.Value);

    /// <summary>
    /// The group is there behind names only. A text without an end reaches to that of the file: looked at anew from each quote in
    /// it, a hundred thousand signs take minutes.
    /// </summary>
    [GeneratedRegex("""
        "(?>(?:[^"\\]+|\\.)*)(?:"(\s*:)?)?
        """)]
    private static partial Regex Texts();

    [GeneratedRegex(@"(?<!\\u[dD][89abAB]..)\\u[dD][c-fC-F]..|\\u[dD][89abAB]..(?!\\u[dD][c-fC-F])")]
    private static partial Regex HalfCharacters();

    /// <summary>A JSON string's text. One half of a character whose other half comes with the next message stays what it is.</summary>
    internal static string TextOf(JsonElement element)
    {
        try { return element.GetString()!; }
        catch (InvalidOperationException) { return Regex.Unescape(element.GetRawText()[1..^1]); }
    }
}
