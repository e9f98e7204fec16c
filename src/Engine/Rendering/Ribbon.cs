using System.Numerics;

namespace Engine.Rendering;

/// <summary>A flat band along points that turns its broad side to the eye.</summary>
internal static class Ribbon
{
    /// <summary>One place of the band, in the world.</summary>
    public record struct Knot(Vector3 Place, float Width, Vector4 Color);

    public static void Add(VertexStream stream, ReadOnlySpan<Knot> knots, Vector3 eye)
    {
        if (knots.Length < 2) return;
        var side = Vector3.UnitX;
        for (var i = 0; i < knots.Length; i++)
        {
            var place = knots[i].Place;
            var before = i > 0 ? Unit(place - knots[i - 1].Place) : Vector3.Zero;
            var after = i < knots.Length - 1 ? Unit(knots[i + 1].Place - place) : Vector3.Zero;
            var along = Unit(before + after);
            var toEye = Unit(eye - place);
            var across = Vector3.Cross(along, toEye);
            if (across.LengthSquared() > 1e-8f) side = Unit(across);
            // At a bend the band is cut askew, which makes the cut longer than the band is wide; up to twice.
            var stretch = i > 0 && i < knots.Length - 1 ? 1 / Math.Clamp(MathF.Abs(Vector3.Dot(along, before)), 0.5f, 1) : 1;
            var half = side * (knots[i].Width / 2 * stretch);
            var share = i / (knots.Length - 1f);
            var first = stream.Add(new() { Position = place + half, Normal = toEye, Place = new(share, 0), Color = knots[i].Color });
            stream.Add(new() { Position = place - half, Normal = toEye, Place = new(share, 1), Color = knots[i].Color });
            if (i == 0) continue;
            stream.AddTriangle(first - 2, first, first - 1);
            stream.AddTriangle(first, first + 1, first - 1);
        }
    }

    /// <summary>From one colour to the next, where a clear one counts for nothing: white fading to clear black never looks grey.</summary>
    public static Vector4 Fade(Color from, Color to, float share)
    {
        Vector4 a = from.ToLinear(), b = to.ToLinear();
        var alpha = float.Lerp(a.W, b.W, share);
        return (alpha <= 0 ? a : Vector4.Lerp(a * a.W, b * b.W, share) / alpha) with { W = alpha };
    }

    private static Vector3 Unit(Vector3 v) => v.LengthSquared() > 1e-12f ? Vector3.Normalize(v) : Vector3.Zero;

    /// <summary>What lines and trails are made of where the author says nothing: their plain colour, seen from both sides.</summary>
    public static Material Material { get; } = new(Shader.Unlit, "Line") { TwoSided = true };

    public static Material ClearMaterial { get; } = new(Shader.Unlit, "Trail") { TwoSided = true, Transparent = true };
}
