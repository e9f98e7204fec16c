using Engine.Scenes;

namespace Player.Missions;

public sealed class CommonBoolDriveActive : DatumDrive
{
    public CommonBoolDatum? myDatum;
    public SceneObject? target;
    public bool inverse;

    protected override Datum? Datum() => myDatum;

    protected override void Show(Datum datum)
    {
        if (target != null) target.Active = myDatum!.value ^ inverse;
    }
}
