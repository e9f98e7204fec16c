using System.Globalization;
using System.Numerics;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Animation;

/// <summary>Movements and other changes over time, of the objects at and below whoever plays the clip.</summary>
public sealed class AnimationClip
{
    private float length = -1;

    /// <summary>Asked when something is not below the player that a clip should move: the learner may have it in his hand.</summary>
    public static Action<SceneObject>? BringBack { get; set; }

    [Authored] public string Name { get; set; } = "";

    /// <summary>In seconds; up to the last key if not said.</summary>
    [Authored]
    public float Length
    {
        get => length >= 0 ? length : Tracks.Select(track => track.Curve.End).DefaultIfEmpty().Max();
        set => length = value;
    }

    [Authored] public List<ClipTrack> Tracks { get; set; } = [];
}

/// <summary>One value of one object over time.</summary>
public sealed class ClipTrack
{
    private Curve? curve;
    private float[] times = [0];
    private Vector4[] values = [default];
    private bool switches;

    /// <summary>The object: a path of names below the player, or a name found anywhere below it; "" is the player's own.</summary>
    [Authored] public string Target { get; set; } = "";

    /// <summary>The same path where several objects share a name: of each step, how many of that name stand before it. None for what an author writes.</summary>
    internal (string Name, int Number)[]? Way { get; init; }

    /// <summary>
    /// What changes: "at", "turn", "scale" and "active" as in scene files, "rotation", or anything of a component, such
    /// as "Group.Alpha", "MeshRenderer.Material.Color" or "Light.Color.A".
    /// </summary>
    [Authored] public string Member { get; set; } = "at";

    [Authored] public CurveShape Shape { get; set { field = value; curve = null; } }

    /// <summary>Times in seconds and the values there: "0: 0 0 0; 1.5: 0 90 0".</summary>
    [Authored]
    public string Keys
    {
        get => string.Join("; ", times.Zip(values, (time, v) => string.Create(CultureInfo.InvariantCulture, $"{time}: {v.X} {v.Y} {v.Z} {v.W}")));
        set
        {
            var keys = value.Split(';', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries);
            if (keys.Length == 0) throw new FormatException("there must be one key at least");
            var (newTimes, newValues) = (new float[keys.Length], new Vector4[keys.Length]);
            for (var i = 0; i < keys.Length; i++)
            {
                var colon = keys[i].IndexOf(':');
                if (colon < 0 || !Number(keys[i].AsSpan(0, colon), out newTimes[i]) || !TryParse(keys[i][(colon + 1)..], out newValues[i]))
                    throw new FormatException($"\"{keys[i]}\" is no key such as \"1.5: 0 90 0\"");
                if (i > 0 && newTimes[i] < newTimes[i - 1]) throw new FormatException($"the key \"{keys[i]}\" comes before the one in front of it");
            }
            (times, values, curve, switches) = (newTimes, newValues, null, value.Contains("true") || value.Contains("false"));
        }
    }

    /// <summary>The keys in the form that is played.</summary>
    public Curve Curve
    {
        get => curve ??= new(times, values, switches ? CurveShape.Step : Shape);
        init => curve = value;
    }

    private static bool Number(ReadOnlySpan<char> text, out float number) =>
        float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out number) && float.IsFinite(number);

    /// <summary>Reads one to four numbers, a colour such as #62D5D1, true or false.</summary>
    internal static bool TryParse(string text, out Vector4 value)
    {
        value = default;
        text = text.Trim();
        if (text is "true" or "false")
        {
            value.X = text == "true" ? 1 : 0;
            return true;
        }
        if (text.StartsWith('#'))
        {
            if (!Color.TryParse(text, out var color)) return false;
            value = new(color.R, color.G, color.B, color.A);
            return true;
        }
        var parts = text.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        if (parts.Length is 0 or > 4) return false;
        for (var i = 0; i < parts.Length; i++)
        {
            if (!Number(parts[i], out var number)) return false;
            value[i] = number;
        }
        // Three numbers may be a colour, which is not transparent for lack of a fourth.
        if (parts.Length == 3) value.W = 1;
        return true;
    }
}
