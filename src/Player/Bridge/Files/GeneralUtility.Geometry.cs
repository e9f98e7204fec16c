using System.Numerics;

namespace Farweave;

public static partial class GeneralUtility
{
    /// <summary>Where two lines from A to B and from C to D cross; A if they do not.</summary>
    public static Vector2 GetIntersectionPoint(float ax, float ay, float bx, float by, float cx, float cy, float dx, float dy)
    {
        Vector2 a = new(ax, ay), r = new Vector2(bx, by) - a, c = new(cx, cy), s = new Vector2(dx, dy) - c;
        var between = Cross(r, s);
        if (MathF.Abs(between) < 1e-6f) return a;
        var (t, u) = (Cross(c - a, s) / between, Cross(c - a, r) / between);
        return t is >= 0 and <= 1 && u is >= 0 and <= 1 ? a + t * r : a;

        static float Cross(Vector2 a, Vector2 b) => a.X * b.Y - a.Y * b.X;
    }
}

public static class UUIDGenerator
{
    /// <summary>A new random number as 32 digits.</summary>
    public static string GenerateUUID() => Guid.NewGuid().ToString("N");
}
