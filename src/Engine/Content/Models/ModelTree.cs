using Engine.Animation;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Content.Models;

/// <summary>Makes scene objects of a model: one for each part, with its surface, ready to be copied into a scene.</summary>
internal static class ModelTree
{
    /// <summary>The whole model, or one part with everything that hangs on it. Clips come along on a <see cref="ClipPlayer"/>.</summary>
    public static SceneObject Build(Model model, ModelNode? only = null)
    {
        var root = only ?? model.Root;
        var objects = new SceneObject?[model.Nodes.Length];
        var tree = root is null ? new SceneObject(Path.GetFileNameWithoutExtension(model.Name), null, dormant: true) : null;
        for (var i = 0; i < objects.Length; i++)
        {
            var node = model.Nodes[i];
            if (node == root) objects[i] = tree = new(node.Name, null, dormant: true);
            else if ((node.Parent < 0 ? root is null ? tree : null : objects[node.Parent]) is var parent && parent != null) objects[i] = new(node.Name, parent);
            else continue;
            var made = objects[i]!;
            // A part taken out of its model stands where the author puts it.
            if (node != only) made.LocalPosition = node.Position;
            made.LocalRotation = node.Rotation;
            made.LocalScale = node.Scale;
            made.Active = !node.Hidden || node == only;
            if (node.Mesh is { } mesh && node.Skin is null) made.Add<MeshRenderer>(renderer => renderer.Mesh = mesh);
        }
        for (var i = 0; i < objects.Length; i++)
            if (model.Nodes[i] is { Mesh: { } skinned, Skin: { } skin } && objects[i] is var carrier && carrier != null)
                carrier.Add<SkinnedMeshRenderer>(renderer =>
                    (renderer.Mesh, renderer.Bones, renderer.InverseBinds) = (skinned, [.. skin.Joints.Select(joint => objects[joint])], skin.InverseBinds));
        if (only is null && model.Clips.Length > 0) tree!.Add<ClipPlayer>(player => player.clips = [.. model.Clips]);
        return tree!;
    }
}
