using System.Numerics;
using Engine.Scenes;

namespace Engine.Rendering;

/// <summary>
/// The corners and triangles of a shape, in main memory. The renderer and the collider search tree make what they
/// need of it when it is first used. A mesh is not changed after that: a changed shape is a new mesh.
/// Triangles are clockwise seen from outside, as the left-handed world wants it.
/// </summary>
public sealed class Mesh(string name, Vector3[] positions, int[] indices)
{
    public string Name { get; } = name;
    public Vector3[] Positions { get; } = positions;
    public int[] Indices { get; } = indices;

    public Vector3[]? Normals { get; init; }

    /// <summary>Texture places, (0, 0) at the upper left.</summary>
    public Vector2[]? Uvs { get; init; }

    /// <summary>Multiplied into the material's colour (linear, not gamma-coded).</summary>
    public Vector4[]? Colors { get; init; }

    /// <summary>Four bones a corner, as indices into the renderer's bone list, and their shares.</summary>
    public Vector4[]? BoneIndices { get; init; }
    public Vector4[]? BoneWeights { get; init; }

    /// <summary>Runs of <see cref="Indices"/> drawn with the renderer's material of the same place.</summary>
    public MeshPart[] Parts { get; init; } = [new(0, indices.Length)];

    /// <summary>What each part is made of where the renderer does not say otherwise; models bring their own.</summary>
    public Material[] Materials { get; init; } = [];

    public Bounds Bounds { get; } = Bounds.Of(positions);

    internal CardMesh? OnCard;
}

public readonly record struct MeshPart(int Start, int Count);
