using System.Numerics;
using System.Runtime.CompilerServices;
using Engine.Scenes;

namespace Engine.Rendering;

/// <summary>From where and how the world is seen, and the rectangle of the picture that shows it.</summary>
internal readonly struct CameraView
{
    public readonly Matrix4x4 WorldToView, ViewToClip, WorldToClip;
    public readonly Vector3 Eye, Right, Up, Forward;
    public readonly int X, Y, Width, Height;
    private readonly Planes planes;

    [InlineArray(6)]
    private struct Planes { private Vector4 first; }

    public CameraView(Vector3 eye, Quaternion turn, in Matrix4x4 viewToClip, int x, int y, int width, int height)
    {
        (Eye, X, Y, Width, Height) = (eye, x, y, width, height);
        Right = Vector3.Transform(Vector3.UnitX, turn);
        Up = Vector3.Transform(Vector3.UnitY, turn);
        Forward = Vector3.Transform(Vector3.UnitZ, turn);
        WorldToView = Matrix4x4.CreateTranslation(-eye) * Matrix4x4.CreateFromQuaternion(Quaternion.Conjugate(turn));
        ViewToClip = viewToClip;
        var m = WorldToClip = WorldToView * viewToClip;
        Vector4 x4 = new(m.M11, m.M21, m.M31, m.M41), y4 = new(m.M12, m.M22, m.M32, m.M42);
        Vector4 z4 = new(m.M13, m.M23, m.M33, m.M43), w4 = new(m.M14, m.M24, m.M34, m.M44);
        (planes[0], planes[1], planes[2], planes[3], planes[4], planes[5]) = (w4 + x4, w4 - x4, w4 + y4, w4 - y4, w4 + z4, w4 - z4);
    }

    /// <summary>For a view along +z: OpenGL wants depths from -1 to 1, which System.Numerics does not make.</summary>
    public static Matrix4x4 Perspective(float halfHeight, float aspect, float near, float far)
    {
        var height = 1 / halfHeight;
        return new(
            height / aspect, 0, 0, 0,
            0, height, 0, 0,
            0, 0, (far + near) / (far - near), 1,
            0, 0, -2 * far * near / (far - near), 0);
    }

    public static Matrix4x4 Parallel(float width, float height, float near, float far) => new(
        2 / width, 0, 0, 0,
        0, 2 / height, 0, 0,
        0, 0, 2 / (far - near), 0,
        0, 0, -(far + near) / (far - near), 1);

    /// <summary>Whether any of a box may be seen.</summary>
    public bool Sees(in Bounds bounds)
    {
        if (bounds.IsEmpty) return false;
        var (center, half) = (bounds.Center, bounds.Size / 2);
        for (var i = 0; i < 6; i++)
        {
            var plane = planes[i];
            var normal = new Vector3(plane.X, plane.Y, plane.Z);
            if (Vector3.Dot(normal, center) + plane.W < -Vector3.Dot(Vector3.Abs(normal), half)) return false;
        }
        return true;
    }

    /// <summary>The depth of what stands just where the picture begins: 0, unless something lies before everything. That would have holes where the picture cuts through a thing.</summary>
    public float First { get; init; }

    public float Depth(Vector3 point) => Vector3.Dot(point - Eye, Forward);
}
