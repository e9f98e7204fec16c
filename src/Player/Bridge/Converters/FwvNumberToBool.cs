using Engine.Scenes;

namespace Player.Bridge;

public enum NumberCompareType { Equal, NotEqual, Greater, Lesser, GreaterEqual, LesserEqual }

/// <summary>Says of a number whether it keeps to a threshold.</summary>
public abstract class FwvNumberToBool : FarWeaveBase
{
    public NumberCompareType compareThresholdType;
    public SceneEvent drivingEventByBoolOut = new();

    private bool resultBool;

    private protected void Compare(bool same, bool greater)
    {
        OnStartTransData();
        resultBool = compareThresholdType switch
        {
            NumberCompareType.Equal => same,
            NumberCompareType.NotEqual => !same,
            NumberCompareType.Greater => greater,
            NumberCompareType.GreaterEqual => greater || same,
            NumberCompareType.LesserEqual => !greater || same,
            _ => !greater && !same,
        };
        DriveEventWithBool(drivingEventByBoolOut, resultBool, ref drivenByFirstDatum);
    }
}

/// <summary>Numbers that differ by no more than rounding count as equal.</summary>
public sealed class FwvFloatToBool : FwvNumberToBool
{
    public float threshold;

    public void StartTransData(float value) => Compare(Numbers.Same(value, threshold), value > threshold);
}

public sealed class FwvIntToBool : FwvNumberToBool
{
    public int threshold;

    public void StartTransData(int value) => Compare(value == threshold, value > threshold);
}
