/*
 * Switches the renderer and not its object: enabled while the value on a 0 to 1 scale is not 0,
 * unless inverse.
 */
using Engine.Rendering;

namespace Player.Missions;

public class CommonBoolDriveVisible : DatumDrive
{
    public Datum? myDatum;
    public Renderer? targetRenderer;
    public bool inverse;

    protected override Datum? Datum() => myDatum;

    protected override void Show(Datum datum)
    {
        if (targetRenderer != null) targetRenderer.Enabled = datum.On(0, 1) != 0 ^ inverse;
    }
}
