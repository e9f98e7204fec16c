using System.Numerics;
using Engine.Animation;
using Engine.Content.Shapes;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Content.Models;

/// <summary>What a model file holds, as plain data in the engine's own space; scene objects are made of it.</summary>
public sealed class Model
{
    public required string Name { get; init; }

    /// <summary>Parents stand before their children.</summary>
    public required ModelNode[] Nodes { get; init; }
    public required Material[] Materials { get; init; }
    public required AnimationClip[] Clips { get; init; }

    /// <summary>The part that all others hang on, if there is one: clips and paths start below it.</summary>
    public ModelNode? Root => Nodes.Length > 0 && Nodes.Count(node => node.Parent < 0) == 1 ? Nodes[0] : null;

    /// <summary>The part of a name; none if there is no such part.</summary>
    public ModelNode? Find(string nodeName) => Array.Find(Nodes, node => node.Name == nodeName);

    /// <summary>
    /// A part's surface together with everything that hangs on it, in the part's own space; none if there is none.
    /// Hidden parts are left out, and skinned ones, which stand on no part.
    /// </summary>
    public Mesh? SurfaceOf(ModelNode part)
    {
        var pieces = new List<(Mesh, Matrix4x4)>();
        var places = new Dictionary<int, Matrix4x4> { [Array.IndexOf(Nodes, part)] = Matrix4x4.Identity };
        if (part.Mesh is { } own) pieces.Add((own, Matrix4x4.Identity));
        for (var i = 0; i < Nodes.Length; i++)
        {
            var node = Nodes[i];
            if (node.Hidden || node == part || !places.TryGetValue(node.Parent, out var above)) continue;
            places[i] = node.Pose * above;
            if (node.Mesh is { } mesh && node.Skin is null) pieces.Add((mesh, places[i]));
        }
        return pieces.Count switch { 0 => null, 1 when part.Mesh is { } only => only, _ => Shape.Join(part.Name, pieces) };
    }

    /// <summary>The box around all its surfaces.</summary>
    public Bounds Bounds
    {
        get
        {
            var (places, all) = (new Matrix4x4[Nodes.Length], default(Bounds));
            for (var i = 0; i < places.Length; i++)
            {
                var node = Nodes[i];
                places[i] = node.Parent < 0 ? node.Pose : node.Pose * places[node.Parent];
                if (node.Mesh is { } mesh) all = all.Union(mesh.Bounds.Transformed(places[i]));
            }
            return all;
        }
    }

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

    /// <summary>From its own space into that of the part it hangs on.</summary>
    public Matrix4x4 Pose => Matrix4x4.CreateScale(Scale) * Matrix4x4.CreateFromQuaternion(Rotation) * Matrix4x4.CreateTranslation(Position);

    /// <summary>Starts switched off.</summary>
    public bool Hidden { get; init; }

    /// <summary>What the model's maker noted at this part, beside "hidden".</summary>
    public IReadOnlyDictionary<string, string> Notes { get; init; } = System.Collections.ObjectModel.ReadOnlyDictionary<string, string>.Empty;

    public Mesh? Mesh { get; init; }

    /// <summary>A skinned surface follows its joints, not its own node.</summary>
    public ModelSkin? Skin { get; init; }
}

/// <summary>The joints that a skinned mesh's bone numbers stand for.</summary>
/// <param name="Joints">Indices into the model's nodes.</param>
/// <param name="InverseBinds">From the mesh's space into each joint's, as they were when the skin was tied to them.</param>
public sealed record ModelSkin(int[] Joints, Matrix4x4[] InverseBinds);
