using Engine.Rendering;

namespace Player.Missions;

public class CommonFloatDriveLightIntensity : RangeDrive
{
    public Datum? myDatum;

    /// <summary>Scenes carry it; the light on the drive's own object takes its place.</summary>
    public Light? targetLight;

    private bool found;

    protected override Datum? Datum() => myDatum;

    protected override void Apply(float measure)
    {
        if (!found) (targetLight, found) = (Owner.Get<Light>(), true);
        if (targetLight != null) targetLight.Intensity = measure;
    }
}
