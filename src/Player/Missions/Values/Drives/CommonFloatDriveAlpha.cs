using Engine.Rendering;

namespace Player.Missions;

public class CommonFloatDriveAlpha : RangeDrive
{
    public Datum? myDatum;
    public Renderer? targetRenderer;

    /// <summary>Scenes carry it; the material's own colour takes its place.</summary>
    public Color oriColor;

    protected override Datum? Datum() => myDatum;

    protected override void OnWake()
    {
        base.OnWake();
        if (targetRenderer == null) targetRenderer = Owner.Get<Renderer>();
        if (targetRenderer != null) oriColor = targetRenderer.SharedMaterial.Color;
    }

    protected override void Apply(float measure)
    {
        if (targetRenderer == null) return;
        var (material, color) = (targetRenderer.Material, oriColor with { A = measure });
        // Each writing would draw it anew.
        if (material.Color != color) material.Color = color;
    }
}
