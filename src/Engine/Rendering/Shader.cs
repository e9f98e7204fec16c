namespace Engine.Rendering;

/// <summary>
/// How a surface is drawn, found by name, and the properties that its materials can have. A property holds a number,
/// a colour or a texture; a missing texture is white, a missing emission black.
/// </summary>
public sealed class Shader
{
    private readonly HashSet<string> properties;

    private Shader(string name, string color, string texture, bool lit, params ReadOnlySpan<string> others)
    {
        (Name, ColorProperty, TextureProperty, IsLit) = (name, color, texture, lit);
        properties = [color, texture, "_Surface", "_Blend", "_SrcBlend", "_DstBlend", "_SrcBlendAlpha", "_DstBlendAlpha", "_ZWrite",
            "_AlphaClip", "_Cutoff", "_Cull", .. others];
    }

    /// <summary>Physically plausible: metal, glass, rubber and paint look it.</summary>
    public static Shader Lit { get; } = new("Universal Render Pipeline/Lit", "_BaseColor", "_BaseMap", lit: true,
        "_Metallic", "_Smoothness", "_MetallicGlossMap", "_MetallicRoughnessMap", "_SpecColor", "_SpecGlossMap", "_BumpMap", "_BumpScale",
        "_OcclusionMap", "_EmissionColor", "_EmissionMap");

    /// <summary>The plain colour or picture, whatever light there is.</summary>
    public static Shader Unlit { get; } = new("Universal Render Pipeline/Unlit", "_BaseColor", "_BaseMap", lit: false);

    private static readonly Shader[] All =
    [
        Lit, Unlit,
        new("Standard", "_Color", "_MainTex", lit: true, "_Metallic", "_Glossiness", "_MetallicGlossMap", "_BumpMap", "_EmissionColor", "_EmissionMap"),
        new("Standard (Specular setup)", "_Color", "_MainTex", lit: true, "_Glossiness", "_SpecColor", "_SpecGlossMap", "_BumpMap", "_EmissionColor", "_EmissionMap"),
    ];

    public string Name { get; }

    /// <summary>The property that <see cref="Material.Color"/> stands for.</summary>
    public string ColorProperty { get; }

    /// <summary>The property that <see cref="Material.MainTexture"/> stands for.</summary>
    public string TextureProperty { get; }

    internal bool IsLit { get; }

    public static Shader? Find(string name) => Array.Find(All, shader => shader.Name == name);

    public bool Has(string property) => properties.Contains(property);

    public override string ToString() => Name;
}
