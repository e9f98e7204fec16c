using System.Numerics;

namespace Engine.Animation;

/// <summary>How a value gets from one key to the next.</summary>
public enum CurveShape
{
    Line,
    /// <summary>Stays at a key's value until the next key.</summary>
    Step,
    /// <summary>Leaves a key slowly and comes to rest at the next one.</summary>
    Soft,
    /// <summary>For rotations: the shortest way round.</summary>
    Turn,
}

/// <summary>
/// A value over time: up to four numbers (a vector, a rotation, a colour) at each key. Before the first and after the
/// last key it stays as it is there.
/// </summary>
public sealed class Curve
{
    private readonly float[] times;
    private readonly Vector4[] values;
    private readonly CurveShape shape;

    /// <summary>Keys in order of time; there must be one at least.</summary>
    public Curve(float[] times, Vector4[] values, CurveShape shape = CurveShape.Line)
    {
        if (times.Length == 0 || times.Length != values.Length) throw new ArgumentException("A curve needs keys, each with a time and a value");
        for (var i = 1; i < times.Length; i++)
            if (!(times[i] >= times[i - 1])) throw new ArgumentException("The keys of a curve must be in order of time");
        this.times = times;
        this.values = values;
        this.shape = shape;
    }

    /// <summary>When the last key comes.</summary>
    public float End => times[^1];

    public Vector4 At(float time)
    {
        if (!(time > times[0])) return values[0];
        if (time >= times[^1]) return values[^1];
        int low = 0, high = times.Length - 1;
        while (high - low > 1)
        {
            var middle = (low + high) / 2;
            if (times[middle] <= time) low = middle;
            else high = middle;
        }
        if (shape == CurveShape.Step) return values[low];
        var t = (time - times[low]) / (times[high] - times[low]);
        if (shape == CurveShape.Turn)
            return Quaternion.Slerp(values[low].AsQuaternion(), values[high].AsQuaternion(), t).AsVector4();
        if (shape == CurveShape.Soft) t *= t * (3 - 2 * t);
        return Vector4.Lerp(values[low], values[high], t);
    }
}
