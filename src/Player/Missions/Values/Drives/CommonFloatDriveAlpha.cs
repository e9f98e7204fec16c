using Engine.Rendering;

namespace Player.Missions;

public class CommonFloatDriveAlpha : RangeDrive
{
    public Datum? myDatum;
    public Renderer? targetRenderer;

    private Color oriColor;

    protected override Datum? Datum() => myDatum;

    protected override void OnWake()
    {
        base.OnWake();
        if (targetRenderer == null) targetRenderer = Owner.Get<Renderer>();
        if (targetRenderer != null) oriColor = targetRenderer.SharedMaterial.Color;
    }

    protected override void Apply(float measure)
    {
        if (targetRenderer != null) targetRenderer.Material.Color = oriColor with { A = measure };
    }
}
