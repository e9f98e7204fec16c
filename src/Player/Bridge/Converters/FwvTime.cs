using Engine.Base;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>The events for the hours, minutes and seconds of a time, as whole numbers and as floats.</summary>
public sealed class FwvTimeNowToNumbers : FwvStreaming
{
    public SceneEvent drivingEventByHour = new(), drivingEventByMinute = new(), drivingEventBySecond = new();
    public SceneEvent drivingEventByHourFloat = new(), drivingEventByMinuteFloat = new(), drivingEventBySecondFloat = new();

    protected override void OnUpdateDrivingEvent()
    {
        var now = Time.LocalNow;
        DriveEventWithInt(drivingEventByHour, now.Hour, ref transferring);
        DriveEventWithInt(drivingEventByMinute, now.Minute, ref transferring);
        DriveEventWithInt(drivingEventBySecond, now.Second, ref transferring);
        DriveEventWithFloat(drivingEventByHourFloat, now.Hour, ref transferring);
        DriveEventWithFloat(drivingEventByMinuteFloat, now.Minute, ref transferring);
        DriveEventWithFloat(drivingEventBySecondFloat, now.Second, ref transferring);
    }
}

/// <summary>Splits a number of seconds into hours, minutes and seconds.</summary>
public sealed class FwvTimeValueToNumbers : FarWeaveBase
{
    public SceneEvent drivingEventByHour = new(), drivingEventByMinute = new(), drivingEventBySecond = new();
    public SceneEvent drivingEventByHourFloat = new(), drivingEventByMinuteFloat = new(), drivingEventBySecondFloat = new();

    public void StartTransData(float seconds) => StartTransData(Numbers.Whole(seconds));

    public void StartTransData(int seconds)
    {
        OnStartTransData();
        haveResultData = true;
        var (hour, minute, second) = (seconds / 3600, seconds % 3600 / 60, seconds % 60);
        DriveEventWithInt(drivingEventByHour, hour, ref drivenByFirstDatum);
        DriveEventWithInt(drivingEventByMinute, minute, ref drivenByFirstDatum);
        DriveEventWithInt(drivingEventBySecond, second, ref drivenByFirstDatum);
        DriveEventWithFloat(drivingEventByHourFloat, hour, ref drivenByFirstDatum);
        DriveEventWithFloat(drivingEventByMinuteFloat, minute, ref drivenByFirstDatum);
        DriveEventWithFloat(drivingEventBySecondFloat, second, ref drivenByFirstDatum);
    }
}

/// <summary>A stopwatch: the end of a run pauses it, the next start goes on, a reset brings it back to 0.</summary>
public sealed class FwvTimeToTotalTime : FwvStreaming
{
    public SceneEvent drivingEventByTotalFloatSeconds = new(), drivingEventByTotalIntSeconds = new();

    private float value;
    private double startTime;

    public override void StartTransData()
    {
        base.StartTransData();
        startTime = Now - value;
    }

    protected override void OnUpdateDrivingEvent()
    {
        value = (float)(Now - startTime);
        DriveEventWithFloat(drivingEventByTotalFloatSeconds, value, ref transferring);
        DriveEventWithInt(drivingEventByTotalIntSeconds, Numbers.Whole(value), ref transferring);
    }

    public override void Reset()
    {
        base.Reset();
        value = 0;
    }
}
