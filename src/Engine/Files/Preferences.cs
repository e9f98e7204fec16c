using System.Globalization;
using System.Text;
using System.Text.Encodings.Web;
using System.Text.Json;
using Engine.Base;

namespace Engine.Files;

/// <summary>
/// Small values that the program remembers from one run to the next, by key. They are on disk within a second, whatever
/// the frames do, and when the engine stops. For any thread.
/// </summary>
public static class Preferences
{
    private const int WriteAfterMilliseconds = 500;

    private static readonly Lock Gate = new(), WriteGate = new();
    private static readonly JsonSerializerOptions Form = new() { WriteIndented = true, Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };
    private static readonly Timer Writer = new(_ => Save());
    private static SortedDictionary<string, string>? values;
    private static string path = "";
    private static bool changed, waiting;

    public static bool Has(string key)
    {
        lock (Gate) return Values.ContainsKey(key);
    }

    public static int GetInt(string key, int missing = 0) =>
        int.TryParse(Get(key), NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var value) ? value : missing;

    public static float GetFloat(string key, float missing = 0) =>
        float.TryParse(Get(key), NumberStyles.Float, CultureInfo.InvariantCulture, out var value) ? value : missing;

    public static string GetText(string key, string missing = "") => Get(key) ?? missing;

    public static void SetInt(string key, int value) => Set(key, value.ToString(CultureInfo.InvariantCulture));

    public static void SetFloat(string key, float value) => Set(key, value.ToString(CultureInfo.InvariantCulture));

    public static void SetText(string key, string value) => Set(key, value);

    /// <summary>Writes what has changed, now.</summary>
    public static void Save()
    {
        // A slow disk holds up other writers only, never a frame that reads a value.
        lock (WriteGate)
        {
            string text;
            lock (Gate)
            {
                waiting = false;
                if (!changed) return;
                changed = false;
                text = JsonSerializer.Serialize(values, Form);
            }
            // Passwords may be among them, which are nobody else's business.
            try { Disk.Write(path, Encoding.UTF8.GetBytes(text), ownerOnly: true); }
            catch (Exception e)
            {
                lock (Gate) changed = true;
                Log.Error($"The preferences cannot be written to {path}", e);
            }
        }
    }

    /// <summary>Writes what has changed and forgets all, so that the next start reads anew.</summary>
    internal static void Reset()
    {
        Save();
        lock (Gate) (values, changed) = (null, false);
    }

    private static SortedDictionary<string, string> Values => values ??= Load();

    private static string? Get(string key)
    {
        lock (Gate) return Values.GetValueOrDefault(key);
    }

    private static void Set(string key, string value)
    {
        lock (Gate)
        {
            if (Values.TryGetValue(key, out var old) && old == value) return;
            Values[key] = value;
            changed = true;
            // Further changes do not put the writing off.
            if (!waiting) waiting = Writer.Change(WriteAfterMilliseconds, Timeout.Infinite);
        }
    }

    private static SortedDictionary<string, string> Load()
    {
        path = Path.Combine(Folders.Persistent, "preferences.json");
        try
        {
            if (File.Exists(path)) return new(JsonSerializer.Deserialize<Dictionary<string, string>>(File.ReadAllBytes(path))!, StringComparer.Ordinal);
        }
        catch (Exception e)
        {
            Log.Error($"The preferences cannot be read; a new file begins, the old one stays as {path}.damaged", e);
            try { File.Move(path, path + ".damaged", overwrite: true); }
            catch (Exception moving) when (moving is IOException or UnauthorizedAccessException) { }
        }
        return new(StringComparer.Ordinal);
    }
}
