using System.Numerics;
using Engine.Animation;
using Engine.Rendering;

namespace Engine.Content.Models;

/// <summary>What a model file holds, as plain data in the engine's own space; scene objects are made of it.</summary>
public sealed class Model
{
    public required string Name { get; init; }

    /// <summary>Parents stand before their children.</summary>
    public required ModelNode[] Nodes { get; init; }
    public required ModelMaterial[] Materials { get; init; }
    public required ModelTexture[] Textures { get; init; }
    public required ModelSkin[] Skins { get; init; }
    public required AnimationClip[] Clips { get; init; }

    public ModelNode? Find(string nodeName) => Array.Find(Nodes, node => node.Name == nodeName);

    public AnimationClip? FindClip(string clipName) => Array.Find(Clips, clip => clip.Name == clipName);
}

/// <summary>A named part of a model; its place is its real pivot.</summary>
public sealed class ModelNode
{
    public required string Name { get; init; }

    /// <summary>The part it hangs on, as an index into the model's nodes; -1 for the outermost ones.</summary>
    public required int Parent { get; init; }

    public Vector3 Position { get; init; }
    public Quaternion Rotation { get; init; } = Quaternion.Identity;
    public Vector3 Scale { get; init; } = Vector3.One;

    /// <summary>Starts switched off.</summary>
    public bool Hidden { get; init; }

    /// <summary>What the model's maker noted at this part, beside "hidden".</summary>
    public IReadOnlyDictionary<string, string> Notes { get; init; } = System.Collections.ObjectModel.ReadOnlyDictionary<string, string>.Empty;

    public Mesh? Mesh { get; init; }

    /// <summary>One for each part of the mesh, as an index into the model's materials; -1 for none.</summary>
    public int[] Materials { get; init; } = [];

    /// <summary>Index into the model's skins, or -1. A skinned surface follows its joints, not its own node.</summary>
    public int Skin { get; init; } = -1;
}

/// <summary>The joints that a skinned mesh's bone numbers stand for.</summary>
/// <param name="Joints">Indices into the model's nodes.</param>
/// <param name="InverseBinds">From the mesh's space into each joint's, as they were when the skin was tied to them.</param>
public sealed record ModelSkin(int[] Joints, Matrix4x4[] InverseBinds);

/// <summary>A picture as its file holds it: PNG or JPEG.</summary>
public sealed record ModelTexture(ReadOnlyMemory<byte> Encoded, bool RepeatX, bool RepeatY);

public enum ModelBlend { Opaque, Cutout, Blend }

/// <summary>How a surface looks. Textures are indices into the model's, -1 for none.</summary>
public sealed record ModelMaterial
{
    public required string Name { get; init; }
    public Color Color { get; init; } = Color.White;
    public int ColorTexture { get; init; } = -1;
    public Color Emission { get; init; } = Color.Black;
    public int EmissionTexture { get; init; } = -1;
    public float Metallic { get; init; }
    public float Roughness { get; init; } = 1;

    /// <summary>Roughness in green, metal in blue.</summary>
    public int MetallicRoughnessTexture { get; init; } = -1;
    public int NormalTexture { get; init; } = -1;
    public ModelBlend Blend { get; init; }

    /// <summary>With <see cref="ModelBlend.Cutout"/>, alpha below this is a hole.</summary>
    public float Cutoff { get; init; } = 0.5f;
    public bool DoubleSided { get; init; }
    public bool Unlit { get; init; }
}
