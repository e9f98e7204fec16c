using Engine.Rendering;

namespace Player.Missions;

public class CommonFloatDriveLightIntensity : RangeDrive
{
    public Datum? myDatum;

    private Light? targetLight;

    protected override Datum? Datum() => myDatum;

    protected override void Apply(float measure)
    {
        if (targetLight == null) targetLight = Owner.Get<Light>();
        if (targetLight != null) targetLight.Intensity = measure;
    }
}
