namespace Engine.Rendering;

/// <summary>
/// What a surface is made of: a shader and the values of its properties. Several renderers can share one; a change
/// then shows on all of them.
/// </summary>
public sealed class Material
{
    private Shader shader;
    private readonly Dictionary<string, float> numbers;
    private readonly Dictionary<string, Color> colors;
    private readonly Dictionary<string, Texture> textures;
    private readonly HashSet<string> keywords;
    private int renderQueue = -1;

    public Material(Shader? shader = null, string name = "")
    {
        this.shader = shader ?? Shader.Lit;
        Name = name;
        (numbers, colors, textures, keywords) = ([], [], [], []);
    }

    /// <summary>A copy with all values; the textures are shared.</summary>
    public Material(Material other)
    {
        (shader, Name, renderQueue) = (other.shader, other.Name, other.renderQueue);
        (numbers, colors, textures) = (new(other.numbers), new(other.colors), new(other.textures));
        keywords = [.. other.keywords];
    }

    public string Name { get; set; }

    /// <summary>Values stay when the shader changes; those that the new one does not know rest.</summary>
    public Shader Shader
    {
        get => shader;
        set { shader = value; Change(); }
    }

    /// <summary>The main colour, whatever the shader calls it. Alpha below 1 lets what lies behind shine through.</summary>
    public Color Color
    {
        get => GetColor(shader.ColorProperty);
        set => SetColor(shader.ColorProperty, value);
    }

    /// <summary>The main picture, whatever the shader calls it.</summary>
    public Texture? MainTexture
    {
        get => GetTexture(shader.TextureProperty);
        set => SetTexture(shader.TextureProperty, value);
    }

    /// <summary>The light that the surface gives off; above 1 it is brighter than white paper in the sun.</summary>
    public Color Emission
    {
        get => GetColor("_EmissionColor");
        set => SetColor("_EmissionColor", value);
    }

    /// <summary>0 for paint, rubber and glass, 1 for bare metal.</summary>
    public float Metallic
    {
        get => GetFloat("_Metallic");
        set => SetFloat("_Metallic", value);
    }

    /// <summary>From 0, chalk, to 1, a mirror.</summary>
    public float Smoothness
    {
        get => GetFloat(SmoothnessProperty);
        set => SetFloat(SmoothnessProperty, value);
    }

    private string SmoothnessProperty => shader.Has("_Glossiness") ? "_Glossiness" : "_Smoothness";

    /// <summary>Whether it mixes with what lies behind it, as glass does: drawn after the rest, far ones first.</summary>
    public bool Transparent
    {
        get => State.Blended;
        set => SetFloat("_Surface", value ? 1 : 0);
    }

    /// <summary>Whether the inner side is drawn too.</summary>
    public bool TwoSided
    {
        get => GetInt("_Cull") == 0;
        set => SetInt("_Cull", value ? 0 : 2);
    }

    /// <summary>When it is drawn: lower numbers first, from 2501 on as transparent ones are; -1 leaves it to the shader.</summary>
    public int RenderQueue
    {
        get => renderQueue;
        set { renderQueue = value; Change(); }
    }

    /// <summary>Whether the shader has this property.</summary>
    public bool Has(string property) => shader.Has(property);

    public Color GetColor(string property) => colors.TryGetValue(property, out var value) ? value
        : property is "_EmissionColor" ? Color.Black : property is "_SpecColor" ? new(0.2f, 0.2f, 0.2f) : Color.White;

    public void SetColor(string property, Color value) { colors[property] = value; Change(); }

    public float GetFloat(string property) => numbers.TryGetValue(property, out var value) ? value : property switch
    {
        "_Smoothness" or "_Glossiness" or "_Cutoff" => 0.5f,
        "_ZWrite" or "_SrcBlend" or "_SrcBlendAlpha" or "_BumpScale" => 1,
        "_Cull" => 2,
        _ => 0,
    };

    public void SetFloat(string property, float value) { numbers[property] = value; Change(); }

    public int GetInt(string property) => (int)GetFloat(property);

    public void SetInt(string property, int value) => SetFloat(property, value);

    public Texture? GetTexture(string property) => textures.GetValueOrDefault(property);

    public void SetTexture(string property, Texture? value)
    {
        if (value is null) textures.Remove(property);
        else textures[property] = value;
        Change();
    }

    internal IReadOnlyCollection<Texture> Textures => textures.Values;

    public IReadOnlyCollection<string> Keywords => keywords;

    public bool IsKeywordEnabled(string keyword) => keywords.Contains(keyword);

    public void EnableKeyword(string keyword) { keywords.Add(keyword); Change(); }

    public void DisableKeyword(string keyword) { keywords.Remove(keyword); Change(); }

    public override string ToString() => $"{Name} ({shader})";

    internal bool WasSet(string property) => numbers.ContainsKey(property) || colors.ContainsKey(property);

    private MaterialState? state;

    /// <summary>The values in the form that drawing wants, worked out after a change.</summary>
    internal MaterialState State => state ??= new(this);

    private void Change() => state = null;
}
