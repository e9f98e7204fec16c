using System.Numerics;
using Engine.Base;
using Engine.Rendering;
using SharpGLTF.Schema2;
using Material = Engine.Rendering.Material;
using Texture = Engine.Rendering.Texture;

namespace Engine.Content.Models;

/// <summary>Turns the materials and pictures of a model file into the engine's own.</summary>
internal static class ModelLooks
{
    public static Material[] Read(ModelRoot root)
    {
        // They take longest of all, so several are decoded at a time.
        var pictures = new Picture?[root.LogicalImages.Count];
        Cores.Share(pictures.Length, i => pictures[i] = Rendering.Picture.Decode(root.LogicalImages[i].Content.Content.Span));
        var textures = new Dictionary<int, Texture?>();
        return [.. root.LogicalMaterials.Select(material => Read(material, textures, pictures))];
    }

    private static Material Read(SharpGLTF.Schema2.Material from, Dictionary<int, Texture?> textures, Picture?[] pictures)
    {
        var material = new Material(from.Unlit ? Shader.Unlit : Shader.Lit, from.Name ?? $"Material{from.LogicalIndex}")
        {
            Color = Color.FromLinear(from.FindChannel("BaseColor")?.Color ?? Vector4.One),
            MainTexture = Picture("BaseColor"),
        };
        if (from.DoubleSided) material.TwoSided = true;
        if (from.Alpha == AlphaMode.BLEND) material.Transparent = true;
        if (from.Alpha == AlphaMode.MASK)
        {
            material.SetFloat("_AlphaClip", 1);
            material.SetFloat("_Cutoff", from.AlphaCutoff);
        }
        if (from.Unlit) return material;

        var surface = from.FindChannel("MetallicRoughness");
        material.Metallic = surface?.GetFactor("MetallicFactor") ?? 0;
        material.Smoothness = 1 - (surface?.GetFactor("RoughnessFactor") ?? 1);
        if (Picture("MetallicRoughness") is { } metal) material.SetTexture("_MetallicRoughnessMap", metal);
        if (Picture("Normal") is { } bumps) material.SetTexture("_BumpMap", bumps);
        if (Picture("Occlusion") is { } shade) material.SetTexture("_OcclusionMap", shade);
        if (from.FindChannel("Emissive") is { } glow)
        {
            var strength = glow.Parameters.Any(parameter => parameter.Name == "EmissiveStrength") ? glow.GetFactor("EmissiveStrength") : 1;
            material.Emission = Color.FromLinear(new(glow.Color.AsVector3() * strength, 1));
            if (Picture("Emissive") is { } glowing) material.SetTexture("_EmissionMap", glowing);
        }
        return material;

        Texture? Picture(string channel)
        {
            if (from.FindChannel(channel)?.Texture is not { } texture) return null;
            if (!textures.TryGetValue(texture.LogicalIndex, out var known)) textures[texture.LogicalIndex] = known = MakeTexture(texture, pictures);
            return known;
        }
    }

    private static Texture? MakeTexture(SharpGLTF.Schema2.Texture texture, Picture?[] pictures)
    {
        if (texture.PrimaryImage is not { } image) return null;
        var picture = pictures[image.LogicalIndex] ?? throw new InvalidDataException($"its picture {image.Name} is damaged");
        return new(picture)
        {
            Name = image.Name ?? "",
            Repeat = texture.Sampler is not { WrapS: TextureWrapMode.CLAMP_TO_EDGE, WrapT: TextureWrapMode.CLAMP_TO_EDGE },
        };
    }
}
