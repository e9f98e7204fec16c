using Engine.Scenes;

namespace Player.Missions;

public sealed class CommonBoolDriveActive : DatumDrive
{
    public CommonBoolDatum? myDatum;
    public SceneObject? target;
    public bool inverse;

    protected override CommonDatum? Datum() => myDatum;

    protected override void Show(CommonDatum datum)
    {
        if (target != null) target.Active = myDatum!.value ^ inverse;
    }
}
