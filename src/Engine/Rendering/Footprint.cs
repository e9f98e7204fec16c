using Engine.Scenes;

namespace Engine.Rendering;

/// <summary>How much memory things take, to decide what may stay for the next time.</summary>
public static class Footprint
{
    /// <summary>The bytes of all pictures and meshes that the renderers of a tree show, each counted once.</summary>
    public static long Of(SceneObject tree)
    {
        var seen = new HashSet<object>(ReferenceEqualityComparer.Instance);
        var bytes = 0L;
        foreach (var renderer in tree.GetAllBelow<Renderer>(inactiveToo: true))
        {
            var mesh = renderer is MeshRenderer surface ? surface.Mesh : null;
            // In main memory and on the card.
            if (mesh is not null && seen.Add(mesh)) bytes += mesh.Positions.Length * 96L + mesh.Indices.Length * 8L;
            for (var i = 0; i < renderer.MaterialCount; i++)
                foreach (var texture in renderer.GetSharedMaterial(i).Textures)
                    // A third more for the smaller versions.
                    if (seen.Add(texture)) bytes += texture.Width * 4L * texture.Height * 4 / 3;
        }
        return bytes;
    }
}
