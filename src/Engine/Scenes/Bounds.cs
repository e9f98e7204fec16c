using System.Numerics;

namespace Engine.Scenes;

/// <summary>A world-aligned box. The default one is empty: it holds nothing and adds nothing to a union.</summary>
public readonly record struct Bounds
{
    private readonly bool filled;

    public Bounds(Vector3 min, Vector3 max)
    {
        Min = min;
        Max = max;
        filled = true;
    }

    public Vector3 Min { get; }
    public Vector3 Max { get; }
    public bool IsEmpty => !filled;
    public Vector3 Center => (Min + Max) / 2;
    public Vector3 Size => Max - Min;

    public bool Contains(Vector3 point) => filled && Vector3.Clamp(point, Min, Max) == point;

    /// <summary>Whether the boxes share some place.</summary>
    public bool Meets(Bounds other) => filled && other.filled
        && Min.X <= other.Max.X && Min.Y <= other.Max.Y && Min.Z <= other.Max.Z
        && other.Min.X <= Max.X && other.Min.Y <= Max.Y && other.Min.Z <= Max.Z;

    public Bounds Union(Bounds other) =>
        IsEmpty ? other : other.IsEmpty ? this : new(Vector3.Min(Min, other.Min), Vector3.Max(Max, other.Max));

    public Bounds Including(Vector3 point) => Union(new(point, point));

    /// <summary>The world-aligned box around this box after a transform.</summary>
    public Bounds Transformed(in Matrix4x4 matrix)
    {
        if (IsEmpty) return this;
        var center = Vector3.Transform(Center, matrix);
        var half = Size / 2;
        var extent = Vector3.Abs(new Vector3(matrix.M11, matrix.M12, matrix.M13)) * half.X
            + Vector3.Abs(new Vector3(matrix.M21, matrix.M22, matrix.M23)) * half.Y
            + Vector3.Abs(new Vector3(matrix.M31, matrix.M32, matrix.M33)) * half.Z;
        return new(center - extent, center + extent);
    }

    public static Bounds Of(ReadOnlySpan<Vector3> points)
    {
        if (points.IsEmpty) return default;
        Vector3 min = points[0], max = points[0];
        foreach (var point in points)
        {
            min = Vector3.Min(min, point);
            max = Vector3.Max(max, point);
        }
        return new(min, max);
    }
}
