using Engine.Rendering;

namespace Player.Missions;

public sealed class CommonBoolDriveVisible : DatumDrive
{
    public CommonBoolDatum? myDatum;
    public Renderer? targetRenderer;
    public bool inverse;

    protected override CommonDatum? Datum() => myDatum;

    protected override void Show(CommonDatum datum)
    {
        if (targetRenderer != null) targetRenderer.Enabled = myDatum!.value ^ inverse;
    }
}
