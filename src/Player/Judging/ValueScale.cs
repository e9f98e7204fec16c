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

    public float At(float place) => exponential ? first * MathF.Exp(K * (place - start)) : first + K * (place - start);
}
