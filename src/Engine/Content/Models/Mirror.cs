using System.Numerics;

namespace Engine.Content.Models;

/// <summary>
/// From the right-handed space of model files into the left-handed world: x changes its sign, so that a model's front
/// (+z) stays its front and its right hand is on the right.
/// </summary>
internal static class Mirror
{
    public static Vector3 Point(Vector3 v) => new(-v.X, v.Y, v.Z);

    public static Quaternion Rotation(Quaternion q) => new(q.X, -q.Y, -q.Z, q.W);

    public static Matrix4x4 Matrix(Matrix4x4 m)
    {
        (m.M12, m.M13, m.M14) = (-m.M12, -m.M13, -m.M14);
        (m.M21, m.M31, m.M41) = (-m.M21, -m.M31, -m.M41);
        return m;
    }
}
