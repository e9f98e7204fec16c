using System.Numerics;

namespace Player.Missions;

public enum AxisType { X, Y, Z }

/// <summary>Drives one axis of its own object.</summary>
public abstract class AxisDrive : RangeDrive
{
    public Datum? myDatum;
    public AxisType refAxis;

    // Scenes carry it; the value of the datum counts.
    public float value;

    protected override Datum? Datum() => myDatum;

    protected Vector3 With(Vector3 measures, float measure)
    {
        measures[(int)refAxis] = measure;
        return measures;
    }
}
