using Engine.Scenes;

namespace Player.Bridge;

/// <summary>Leaves out what stands behind the point.</summary>
public sealed class FwvFloatToInt : FarWeaveBase
{
    public SceneEvent drivingEventByIntOut = new();

    private int resultInt;

    public void StartTransData(float value)
    {
        OnStartTransData();
        resultInt = Numbers.Whole(value);
        DriveEventWithInt(drivingEventByIntOut, resultInt, ref drivenByFirstDatum);
    }
}

public sealed class FwvIntToFloat : FarWeaveBase
{
    public SceneEvent drivingEventByOut = new();

    private float resultFloat;

    public void StartTransData(int value)
    {
        OnStartTransData();
        resultFloat = value;
        DriveEventWithFloat(drivingEventByOut, resultFloat, ref drivenByFirstDatum);
    }
}
