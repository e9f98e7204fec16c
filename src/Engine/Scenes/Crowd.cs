using Engine.Base;

namespace Engine.Scenes;

/// <summary>How many objects one lesson has in the world. One that copies itself would take all memory.</summary>
internal sealed class Crowd
{
    /// <summary>No machine shows as many.</summary>
    public const int Most = 100_000;

    private static readonly Dictionary<string, Crowd> ByOrigin = [];

    // Objects come and go in whole trees, which share the very text of their origin.
    private static (string Origin, Crowd Crowd)? last;

    private int count;
    private bool told;

    /// <summary>Whether so many more may come; told once that they may not.</summary>
    public static bool HasRoom(string origin, int more)
    {
        if (origin.Length == 0) return true;
        var crowd = Of(origin);
        if (crowd.count + more <= Most) return true;
        if (!crowd.told) Log.Error($"{origin} has made {crowd.count} objects; more than {Most} are not made");
        crowd.told = true;
        return false;
    }

    public static void Join(SceneObject one)
    {
        if (one.Origin.Length > 0) Of(one.Origin).count++;
    }

    public static void Leave(SceneObject one)
    {
        if (one.Origin.Length > 0 && Of(one.Origin) is var crowd && --crowd.count == 0) crowd.told = false;
    }

    public static void Reset()
    {
        ByOrigin.Clear();
        last = null;
    }

    private static Crowd Of(string origin)
    {
        if (last is { } known && ReferenceEquals(known.Origin, origin)) return known.Crowd;
        if (!ByOrigin.TryGetValue(origin, out var crowd)) ByOrigin[origin] = crowd = new();
        last = (origin, crowd);
        return crowd;
    }
}
