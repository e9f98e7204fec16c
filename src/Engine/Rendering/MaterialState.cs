using System.Numerics;
using System.Runtime.CompilerServices;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>What a shader program must be able to do; each mix is a program of its own, made when first needed.</summary>
[Flags]
internal enum ShaderFeatures
{
    None = 0,
    BaseMap = 1,
    MetallicGlossMap = 2,
    MetallicRoughnessMap = 4,
    SpecularSetup = 8,
    SpecGlossMap = 16,
    NormalMap = 32,
    OcclusionMap = 64,
    EmissionMap = 128,
    AlphaTest = 256,
    Blended = 512,
    Unlit = 1024,
    Skinned = 2048,
    Shadows = 4096,
    MoreLights = 8192,
    LightMask = 16384,

    /// <summary>One colour whatever the surface: for shadows and outlines.</summary>
    Flat = 32768,

    /// <summary>With "flat": how high the surface lies instead of a colour.</summary>
    Height = 65536,

    /// <summary>Less light where something higher stands close by.</summary>
    Grounded = 131072,

    /// <summary>What the surface is like instead of what it looks like.</summary>
    Noted = 262144,

    /// <summary>Lights what was noted.</summary>
    FromNotes = 524288,
}

/// <summary>A material's values in the form that drawing wants: worked out once, used until the material changes.</summary>
internal sealed class MaterialState
{
    public const int UniformCount = 4;
    private static int lastNumber;

    /// <summary>Tells states apart when draws are sorted.</summary>
    public readonly int Number = Interlocked.Increment(ref lastNumber) & 0xFFFFFF;
    public readonly ShaderFeatures Features;
    public readonly Uniforms Values;
    public readonly Texture?[] Textures = new Texture?[5];
    public readonly bool Blended, WritesDepth, TwoSided, FrontCulled, Invisible;
    public readonly BlendingFactor Source = BlendingFactor.One, Destination = BlendingFactor.Zero;
    public readonly BlendingFactor SourceAlpha = BlendingFactor.One, DestinationAlpha = BlendingFactor.OneMinusSrcAlpha;
    public readonly int Queue;

    /// <summary>Differs where drivers tell programs apart, beside the features: by how it is laid over what is there, and by the kinds of its pictures.</summary>
    public int Way => way ??= FindWay();
    private int? way;

    /// <summary>Notes have room for all that the surface is.</summary>
    public readonly bool CanBeNoted;

    [InlineArray(UniformCount)]
    public struct Uniforms { private Vector4 first; }

    public MaterialState(Material material)
    {
        var shader = material.Shader;
        var color = material.Color.ToLinear();
        Features |= Take(0, shader.TextureProperty, ShaderFeatures.BaseMap);

        var cutOut = material.GetFloat("_AlphaClip") > 0 || material.IsKeywordEnabled("_ALPHATEST_ON");
        Blended = !cutOut && (material.GetFloat("_Surface") > 0 || color.W < 1 || material.GetInt("_DstBlend") != 0 ||
            material.IsKeywordEnabled("_SURFACE_TYPE_TRANSPARENT") || material.IsKeywordEnabled("_ALPHABLEND_ON") || material.IsKeywordEnabled("_ALPHAPREMULTIPLY_ON"));
        if (cutOut) Features |= ShaderFeatures.AlphaTest;
        if (Blended) Features |= ShaderFeatures.Blended;
        WritesDepth = !Blended ? !material.WasSet("_ZWrite") || material.GetInt("_ZWrite") != 0
            : material.GetFloat("_Surface") > 0 && material.WasSet("_ZWrite") && material.GetInt("_ZWrite") != 0;
        TwoSided = material.GetInt("_Cull") == 0;
        FrontCulled = material.GetInt("_Cull") == 1;
        Queue = material.RenderQueue >= 0 ? material.RenderQueue : Blended ? 3000 : cutOut ? 2450 : 2000;
        if (Blended)
        {
            (Source, Destination) = material.GetInt("_DstBlend") != 0
                ? (Factor(material.GetInt("_SrcBlend")), Factor(material.GetInt("_DstBlend")))
                : material.GetInt("_Blend") switch
                {
                    1 => (BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha),
                    2 => (BlendingFactor.SrcAlpha, BlendingFactor.One),
                    _ => (BlendingFactor.SrcAlpha, BlendingFactor.OneMinusSrcAlpha),
                };
            if (material.WasSet("_DstBlendAlpha"))
                (SourceAlpha, DestinationAlpha) = (Factor(material.GetInt("_SrcBlendAlpha")), Factor(material.GetInt("_DstBlendAlpha")));
            // A sphere around the eye that fades the view stands there all the time: while clear it must cost nothing.
            Invisible = color.W <= 0 && Source == BlendingFactor.SrcAlpha;
        }

        Values[0] = color;
        Values[1] = new(0, 0, 0, material.GetFloat("_Cutoff"));
        if (!shader.IsLit) { Features |= ShaderFeatures.Unlit; return; }

        Features |= Take(3, "_EmissionMap", ShaderFeatures.EmissionMap);
        var emission = material.WasSet("_EmissionColor") || Textures[3] is null ? material.Emission : Color.White;
        Values[1] = emission.ToLinear() with { W = material.GetFloat("_Cutoff") };
        var specular = material.IsKeywordEnabled("_SPECULAR_SETUP") || shader.Name.Contains("Specular");
        if (specular)
        {
            Features |= ShaderFeatures.SpecularSetup;
            Features |= Take(1, "_SpecGlossMap", ShaderFeatures.SpecGlossMap);
        }
        else
        {
            Features |= Take(1, "_MetallicGlossMap", ShaderFeatures.MetallicGlossMap);
            if (Textures[1] is null) Features |= Take(1, "_MetallicRoughnessMap", ShaderFeatures.MetallicRoughnessMap);
        }
        Features |= Take(2, "_BumpMap", ShaderFeatures.NormalMap);
        Features |= Take(4, "_OcclusionMap", ShaderFeatures.OcclusionMap);
        Values[2] = new(Math.Clamp(material.Metallic, 0, 1), 1 - Math.Clamp(material.Smoothness, 0, 1), material.GetFloat("_BumpScale"), 0);
        Values[3] = material.GetColor("_SpecColor").ToLinear();
        CanBeNoted = WritesDepth && !Blended && !specular && Textures[3] is null && emission.ToLinear() is { X: 0, Y: 0, Z: 0 };

        ShaderFeatures Take(int slot, string property, ShaderFeatures feature)
        {
            if (!shader.Has(property) || material.GetTexture(property) is not { } texture) return ShaderFeatures.None;
            Textures[slot] = texture;
            return feature;
        }
    }

    private int FindWay()
    {
        var hash = new HashCode();
        hash.Add(WritesDepth);
        if (Blended) hash.Add((Source, Destination, SourceAlpha, DestinationAlpha));
        foreach (var texture in Textures) hash.Add(texture?.Kind ?? -1);
        return hash.ToHashCode();
    }

    /// <summary>Changes with the state and with what its textures show.</summary>
    public int Hash()
    {
        var hash = Number;
        foreach (var texture in Textures) if (texture is not null) hash = hash * 31 + texture.Version;
        return hash;
    }

    private static BlendingFactor Factor(int number) => number switch
    {
        0 => BlendingFactor.Zero,
        5 => BlendingFactor.SrcAlpha,
        10 => BlendingFactor.OneMinusSrcAlpha,
        _ => BlendingFactor.One,
    };
}
