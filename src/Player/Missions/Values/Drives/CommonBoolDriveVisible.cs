using Engine.Rendering;

namespace Player.Missions;

public sealed class CommonBoolDriveVisible : DatumDrive
{
    public CommonBoolDatum? myDatum;
    public Renderer? targetRenderer;
    public bool inverse;

    protected override Datum? Datum() => myDatum;

    protected override void Show(Datum datum)
    {
        if (targetRenderer != null) targetRenderer.Enabled = myDatum!.value ^ inverse;
    }
}
