/*
 * Activates target while the value, read on a scale from 0 to 1, is not 0; inverse swaps this.
 */
using Engine.Scenes;

namespace Player.Missions;

public class CommonBoolDriveActive : DatumDrive
{
    public Datum? myDatum;
    public SceneObject? target;
    public bool inverse;

    protected override Datum? Datum() => myDatum;

    protected override void Show(Datum datum)
    {
        if (target != null) target.Active = datum.On(0, 1) != 0 ^ inverse;
    }
}
