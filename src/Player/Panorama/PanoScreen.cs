using System.Numerics;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Panorama;

/// <summary>The sphere on whose inner side panoramas are seen, with everything that shows one or hides it.</summary>
[OneInProgram]
public sealed class PanoScreen : Component
{
    private const int Around = 96, Down = 48;

    private static readonly Mesh Inside = Build();

    public static PanoScreen? Instance => World.Latest<PanoScreen>();

    public SceneObject? fadeScreenObj, mainScreenObj;

    protected override void OnWake()
    {
        foreach (var renderer in Owner.GetAllBelow<MeshRenderer>(inactiveToo: true)) renderer.Mesh ??= Inside;
    }

    /// <summary>
    /// A sphere of one metre radius, seen from its middle. The middle of a picture that reaches all round lies ahead,
    /// its left and right ends meet behind. Other spheres are too coarse: lines in the picture would be bent.
    /// </summary>
    private static Mesh Build()
    {
        var (positions, uvs, indices) = (new List<Vector3>(), new List<Vector2>(), new List<int>());
        for (var row = 0; row <= Down; row++)
            for (var column = 0; column <= Around; column++)
            {
                var (u, v) = ((float)column / Around, (float)row / Down);
                positions.Add(Towards((u - 0.5f) * 360, (0.5f - v) * 180));
                uvs.Add(new(u, v));
                if (row == Down || column == Around) continue;
                var corner = row * (Around + 1) + column;
                var below = corner + Around + 1;
                indices.AddRange([corner, corner + 1, below, below, corner + 1, below + 1]);
            }
        return new("panorama", [.. positions], [.. indices]) { Uvs = [.. uvs] };
    }

    /// <summary>The direction of a place in a panorama, in degrees: to the right of its middle, and up.</summary>
    internal static Vector3 Towards(float right, float up)
    {
        var (sinRight, cosRight) = MathF.SinCos(float.DegreesToRadians(right));
        var (sinUp, cosUp) = MathF.SinCos(float.DegreesToRadians(up));
        return new(sinRight * cosUp, sinUp, cosRight * cosUp);
    }
}
