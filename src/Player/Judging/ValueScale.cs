using System.Numerics;

namespace Player.Judging;

public enum DistributionType { Linear, Exponential10, Logarrithmic }

/// <summary>Lays a range of the scene, an angle or a length, onto a range of values.</summary>
public readonly struct ValueScale
{
    private readonly float start, first;
    private readonly bool exponential;

    /// <summary>The change per unit; with the exponential scale that of the logarithm.</summary>
    public float K { get; }

    public ValueScale(Vector2 range, Vector2 values, DistributionType distribution)
    {
        (start, first) = (range.X, values.X);
        // A scale from or to nothing has no logarithm.
        exponential = distribution == DistributionType.Exponential10 && values.Y / values.X is > 0 and < float.PositiveInfinity;
        var span = exponential ? MathF.Log(values.Y / values.X) : values.Y - values.X;
        // A range without length has one value, the first.
        K = range.X == range.Y ? 0 : span / (range.Y - range.X);
    }

    /// <summary>All values between the ends of a range.</summary>
    /// <param name="step">How far it goes at once; 0 for freely, which is about as many places as a screen shows of the way.</param>
    public static IEnumerable<float> Settings(Vector2 range, Vector2 values, DistributionType distribution, float step)
    {
        const int places = 293;
        var scale = new ValueScale(range, values, distribution);
        var way = MathF.Abs(range.Y - range.X);
        if (!(step > way / 10_000)) step = way / places;
        for (var i = 0; i * step < way - step * 1e-3f; i++) yield return scale.At(range.X + MathF.Sign(range.Y - range.X) * i * step);
        yield return scale.At(range.Y);
    }

    public float At(float place) => exponential ? first * MathF.Exp(K * (place - start)) : first + K * (place - start);
}
