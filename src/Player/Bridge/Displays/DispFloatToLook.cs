using Engine.Rendering;

namespace Player.Bridge;

/// <summary>How opaque a thing is, from 0 to 1.</summary>
public sealed class DispFloatToAlpha : DisplayBase
{
    /// <summary>Without one that on the same object.</summary>
    public Renderer? targetRenderer;

    private Color? oriColor;

    protected override void OnWake()
    {
        if (targetRenderer == null) targetRenderer = Owner.Get<Renderer>();
        if (targetRenderer != null) oriColor = targetRenderer.SharedMaterial.Color;
    }

    public void Show(float value)
    {
        OnStartShow();
        if (targetRenderer == null) Warn(" 没有可用的 targetRenderer");
        else targetRenderer.Paint((oriColor ??= targetRenderer.SharedMaterial.Color).WithAlpha(Math.Clamp(value, 0, 1)));
        OnEndShow();
    }

    public override void Reset()
    {
        if (oriColor is { } color) targetRenderer.Paint(color);
    }
}

/// <summary>The colour that a gradient has at a place from 0 to 1.</summary>
public sealed class DispFloatToColor : DisplayBase
{
    /// <summary>Without any, all on its object and below.</summary>
    public Renderer?[] targetRenderers = [];
    public Gradient? gradient;

    private Color[] oriColors = [];

    protected override void OnWake()
    {
        targetRenderers = targetRenderers.OrAllBelow(Owner);
        oriColors = targetRenderers.Colors();
    }

    public void Show(float value)
    {
        OnStartShow();
        if (targetRenderers.Length == 0) Warn(" 没有可用的 targetRenderers");
        else if (gradient is null) Warn(".gradient 未配置");
        else
        {
            var color = gradient.At(value);
            foreach (var renderer in targetRenderers) renderer.Paint(color);
        }
        OnEndShow();
    }

    public override void Reset() => targetRenderers.Paint(oriColors);
}

/// <summary>How bright things are: 1 for the colour that they had, 0 for black.</summary>
public sealed class DispFloatToColorBrightness : DisplayBase
{
    /// <summary>Without any, all on its object and below.</summary>
    public Renderer?[] targetRenderers = [];
    public float valueRatio = 1;

    private Color[] oriColors = [];

    protected override void OnWake()
    {
        targetRenderers = targetRenderers.OrAllBelow(Owner);
        oriColors = targetRenderers.Colors();
    }

    public void Show(float value)
    {
        OnStartShow();
        if (targetRenderers.Length == 0) Warn(" 没有可用的 targetRenderers");
        if (oriColors.Length != targetRenderers.Length) oriColors = targetRenderers.Colors();
        var share = Math.Clamp(value * valueRatio, 0, 1);
        targetRenderers.Paint(Array.ConvertAll(oriColors, color => color * share));
        OnEndShow();
    }

    public override void Reset() => targetRenderers.Paint(oriColors);
}

/// <summary>How brightly a light shines.</summary>
public sealed class DispFloatToLightIntensity : DisplayBase
{
    /// <summary>Without one that on the same object.</summary>
    public Light? targetLight;

    private float? oriValue;

    protected override void OnWake()
    {
        if (targetLight == null) targetLight = Owner.Get<Light>();
        if (targetLight != null) oriValue = targetLight.Intensity;
    }

    public void Show(float value)
    {
        OnStartShow();
        if (targetLight == null) Warn(" 没有可用的 targetLight");
        else
        {
            oriValue ??= targetLight.Intensity;
            targetLight.Intensity = MathF.Max(value, 0);
        }
        OnEndShow();
    }

    public override void Reset()
    {
        if (targetLight != null && oriValue is { } value) targetLight.Intensity = value;
    }
}
