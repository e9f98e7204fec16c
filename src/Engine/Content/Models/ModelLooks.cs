using System.Numerics;
using Engine.Base;
using Engine.Rendering;
using SharpGLTF.Schema2;
using SkiaSharp;
using Material = Engine.Rendering.Material;
using Texture = Engine.Rendering.Texture;

namespace Engine.Content.Models;

/// <summary>Turns the materials and pictures of a model file into the engine's own.</summary>
internal static class ModelLooks
{
    /// <summary>Older graphics cards take no larger pictures, and three of 16,000 points fill the memory of a school's machine.</summary>
    public const int LargestPicture = 8192;

    /// <param name="file">What the model is called in messages.</param>
    public static Material[] Read(ModelRoot root, string file)
    {
        // They take longest of all, so several are decoded at a time.
        var pictures = new Picture?[root.LogicalImages.Count];
        var leftOut = new bool[pictures.Length];
        Cores.Share(pictures.Length, i =>
        {
            var image = root.LogicalImages[i];
            leftOut[i] = IsTooLarge(image, file);
            if (!leftOut[i]) pictures[i] = Rendering.Picture.Decode(image.Content.Content.Span);
        });
        var textures = new Dictionary<int, Texture?>();
        return [.. root.LogicalMaterials.Select(material => Read(material, TextureOf))];

        Texture? TextureOf(SharpGLTF.Schema2.Texture texture)
        {
            if (textures.TryGetValue(texture.LogicalIndex, out var known)) return known;
            return textures[texture.LogicalIndex] = texture.PrimaryImage is not { } image || leftOut[image.LogicalIndex] ? null
                : MakeTexture(texture, pictures[image.LogicalIndex] ?? throw new InvalidDataException($"its picture {image.Name} is damaged"));
        }
    }

    /// <summary>How the corners of a surface lie on the material's pictures, where the model says that they are moved or tiled.</summary>
    public static Matrix3x2? Tiling(SharpGLTF.Schema2.Material? material) =>
        material?.Channels.Where(channel => channel.Texture is not null).Select(channel => channel.TextureTransform).FirstOrDefault() is not { } tiled ? null
        // It turns against the clock, seen from the picture's upper left corner, and shifts last.
        : Matrix3x2.CreateScale(tiled.Scale) * Matrix3x2.CreateRotation(-tiled.Rotation) * Matrix3x2.CreateTranslation(tiled.Offset);

    /// <summary>Corners may lie on several pictures, each in its own way; the first is often meant for baked light.</summary>
    public static int PlacesOf(SharpGLTF.Schema2.Material? material) => material?.Channels.Where(static channel => channel.Texture is not null).Select(static channel => channel.TextureCoordinate).FirstOrDefault() ?? 0;

    private static bool IsTooLarge(SharpGLTF.Schema2.Image image, string file)
    {
        using var data = SKData.CreateCopy(image.Content.Content.Span);
        using var codec = SKCodec.Create(data);
        if (codec is null || Math.Max(codec.Info.Width, codec.Info.Height) <= LargestPicture) return false;
        Log.Error($"{file}: its picture {image.Name ?? $"{image.LogicalIndex + 1}"} is {codec.Info.Width} x {codec.Info.Height} large and is left out; make it smaller than {LargestPicture}");
        return true;
    }

    private static Material Read(SharpGLTF.Schema2.Material from, Func<SharpGLTF.Schema2.Texture, Texture?> textureOf)
    {
        // Older files say their colours there, and what they have beside that is for others.
        var main = from.FindChannel("Diffuse") is null ? "BaseColor" : "Diffuse";
        var material = new Material(from.Unlit ? Shader.Unlit : Shader.Lit, from.Name ?? $"Material{from.LogicalIndex}")
        {
            Color = Color.FromLinear(from.FindChannel(main)?.Color ?? Vector4.One),
            MainTexture = Picture(main),
        };
        if (from.DoubleSided) material.TwoSided = true;
        if (from.Alpha == AlphaMode.BLEND) material.Transparent = true;
        if (from.Alpha == AlphaMode.MASK)
        {
            material.SetFloat("_AlphaClip", 1);
            material.SetFloat("_Cutoff", from.AlphaCutoff);
        }
        if (from.Unlit) return material;

        if (from.FindChannel("SpecularGlossiness") is { } gloss) material.Smoothness = gloss.GetFactor("GlossinessFactor");
        else
        {
            var surface = from.FindChannel("MetallicRoughness");
            material.Metallic = surface?.GetFactor("MetallicFactor") ?? 0;
            material.Smoothness = 1 - (surface?.GetFactor("RoughnessFactor") ?? 1);
        }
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

        Texture? Picture(string channel) => from.FindChannel(channel)?.Texture is { } texture ? textureOf(texture) : null;
    }

    private static Texture MakeTexture(SharpGLTF.Schema2.Texture from, Picture picture) => new(picture)
    {
        Name = from.PrimaryImage.Name ?? "",
        Repeat = from.Sampler is not { WrapS: TextureWrapMode.CLAMP_TO_EDGE, WrapT: TextureWrapMode.CLAMP_TO_EDGE },
    };
}
