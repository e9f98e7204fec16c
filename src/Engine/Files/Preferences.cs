using System.Globalization;
using System.Text.Encodings.Web;
using System.Text.Json;
using Engine.Base;

namespace Engine.Files;

/// <summary>
/// Small values that the program remembers from one run to the next, by key. They are on disk within a second, whatever
/// the frames do, and when the engine stops. Players that run side by side keep their changes in one file. For any thread.
/// </summary>
public static class Preferences
{
    private const int WriteAfterMilliseconds = 500;

    private static readonly Lock Gate = new(), WriteGate = new();
    private static readonly JsonSerializerOptions Form = new() { WriteIndented = true, Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };
    private static readonly Timer Writer = new(_ => Save());
    private static readonly HashSet<string> changed = new(StringComparer.Ordinal);
    private static SortedDictionary<string, string>? values;
    private static string path = "";
    private static bool waiting, isUnread;

    public static bool Has(string key)
    {
        lock (Gate) return Values.ContainsKey(key);
    }

    /// <summary>All keys that begin so.</summary>
    public static string[] KeysOf(string beginning)
    {
        lock (Gate) return [.. Values.Keys.Where(key => key.StartsWith(beginning, StringComparison.Ordinal))];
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
            Dictionary<string, string> all;
            string[] mine;
            lock (Gate)
            {
                waiting = false;
                // Values that nobody could read would be lost.
                if (changed.Count == 0 || isUnread) return;
                (all, mine) = (new(values!), [.. changed]);
                changed.Clear();
            }
            try
            {
                // Passwords may be among them, which are nobody else's business.
                Disk.Change(path, now =>
                {
                    var merged = Read(now) ?? new(all, StringComparer.Ordinal);
                    foreach (var key in mine) merged[key] = all[key];
                    return JsonSerializer.SerializeToUtf8Bytes(merged, Form);
                }, ownerOnly: true);
            }
            catch (Exception e)
            {
                lock (Gate)
                {
                    changed.UnionWith(mine);
                    // A scanner lets go of it sooner or later; nobody may change anything until the end.
                    if (e is FileInUseException && !waiting) waiting = Writer.Change(WriteAfterMilliseconds, Timeout.Infinite);
                }
                Log.Error($"The preferences cannot be written to {path}", e);
            }
        }
    }

    /// <summary>Writes what has changed and forgets all, so that the next start reads anew.</summary>
    internal static void Reset()
    {
        Save();
        lock (Gate)
        {
            (values, isUnread) = (null, false);
            changed.Clear();
        }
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
            changed.Add(key);
            // Further changes do not put the writing off.
            if (!waiting) waiting = Writer.Change(WriteAfterMilliseconds, Timeout.Infinite);
        }
    }

    private static SortedDictionary<string, string> Load()
    {
        path = Path.Combine(Folders.Persistent, "preferences.json");
        try
        {
            if (File.Exists(path) && Read(Disk.Patiently(path, () => File.ReadAllBytes(path))) is { } kept) return kept;
        }
        catch (Exception e)
        {
            isUnread = true;
            Log.Error($"The preferences cannot be read; nothing is written to {path} until the next start", e);
        }
        return new(StringComparer.Ordinal);
    }

    /// <summary>What a file of preferences says; none where there is none, or where it is damaged and has been put aside.</summary>
    private static SortedDictionary<string, string>? Read(byte[]? file)
    {
        if (file is null) return null;
        try
        {
            var all = JsonSerializer.Deserialize<Dictionary<string, JsonElement>>(file) ?? throw new JsonException("It holds no values");
            // One that is no text spoils only itself.
            return new(all.Where(static one => one.Value.ValueKind != JsonValueKind.Null).ToDictionary(static one => one.Key, static one => one.Value.ToString()), StringComparer.Ordinal);
        }
        catch (Exception e) when (e is JsonException or InvalidOperationException)
        {
            Log.Error($"The preferences are damaged; a new file begins, the old one stays as {path}.damaged", e);
            try { File.Move(path, path + ".damaged", overwrite: true); }
            catch (Exception moving) when (moving is IOException or UnauthorizedAccessException) { }
            return null;
        }
    }
}
