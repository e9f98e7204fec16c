using System.Globalization;
using Engine.Base;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>Writes a value under a name into the table that all parts share.</summary>
public abstract class ParamDictionaryOutput : WOutBase
{
    public string targetParamNameInDictionary = "";

    protected void Write(string text)
    {
        if (targetParamNameInDictionary.Length == 0)
        {
            Log.Warn($"{Owner.Name} 的 {GetType().Name}.targetParamNameInDictionary 为空，已跳过写入", source: this);
            return;
        }
        OnStartOut();
        ParamDictionary.Of(this).RecordParam($"{targetParamNameInDictionary}|{text}");
        OnEndOut();
    }
}

public sealed class WOutFloatToParamDictionary : ParamDictionaryOutput
{
    public void Out(float value) => Write(value.ToString(CultureInfo.CurrentCulture));
}

public sealed class WOutIntToParamDictionary : ParamDictionaryOutput
{
    public void Out(int value) => Write(value.ToString(CultureInfo.CurrentCulture));
}

public sealed class WOutStringToParamDictionary : ParamDictionaryOutput
{
    public void Out(string? value) => Write(value ?? "");
}

/// <summary>Reads a value of the shared table and hands it on: once, or in every frame.</summary>
public abstract class ParamDictionaryReader : FarWeaveBase
{
    public string targetParamKey = "";

    /// <summary>Reads without being asked when the scene begins.</summary>
    public bool startAtBegin;

    /// <summary>Goes on reading until the run ends.</summary>
    public bool autoUpdate;

    protected bool haveDriven;

    public override void Initialize()
    {
        base.Initialize();
        if (startAtBegin) StartTransData();
    }

    public void StartTransData()
    {
        OnStartTransData();
        haveResultData = true;
        Drive(ref haveDriven);
    }

    protected override void OnUpdateDrivingEvent()
    {
        if (autoUpdate) Drive(ref haveDriven);
    }

    protected abstract void Drive(ref bool driven);
}

public sealed class FwvParamDicItemToFloatEvent : ParamDictionaryReader
{
    public SceneEvent drivingEventByFloatOut = new();

    protected override void OnUpdateDrivingEvent()
    {
        if (autoUpdate) Drive(ref transferring);
    }

    protected override void Drive(ref bool driven) => DriveEventWithFloat(drivingEventByFloatOut, ParamDictionary.Of(this).GetFloatParam(targetParamKey), ref driven);
}

public sealed class FwvParamDicItemToIntEvent : ParamDictionaryReader
{
    public SceneEvent drivingEventByIntOut = new();

    /// <summary>Seconds from one reading to the next; 0 for every frame.</summary>
    public float updateInterval = 1;

    private float updateTimer;

    protected override void OnUpdateDrivingEvent()
    {
        updateTimer += Time.Delta;
        if (updateInterval > 0 && updateTimer < updateInterval) return;
        updateTimer = 0;
        base.OnUpdateDrivingEvent();
    }

    protected override void Drive(ref bool driven) => DriveEventWithInt(drivingEventByIntOut, ParamDictionary.Of(this).GetIntParam(targetParamKey), ref driven);
}

public sealed class FwvParamDicItemToStringEvent : ParamDictionaryReader
{
    public SceneEvent drivingEventByStringOut = new();

    /// <summary>It stops when nobody takes the text.</summary>
    protected override void OnUpdateDrivingEvent()
    {
        if (autoUpdate) Drive(ref transferring);
    }

    protected override void Drive(ref bool driven) => DriveEventWithString(drivingEventByStringOut, ParamDictionary.Of(this).GetStringParam(targetParamKey), ref driven);
}
