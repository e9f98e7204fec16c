using Engine.Audio;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>What takes values in and hands others on.</summary>
public interface ITransData
{
    void Initialize();
}

/// <summary>
/// Turns a value into another and hands it on: the author wires an event of this component to an operation of the next. A
/// converter calls <see cref="OnStartTransData"/> when it takes a value in, sets <see cref="haveResultData"/> when it has
/// its result, drives its events, and ends with <see cref="EndTransData"/>.
/// </summary>
public abstract class FarWeaveBase : Component, ITransData
{
    /// <summary>Refuses new values until the next <see cref="Reset"/>.</summary>
    protected bool lockIn;

    protected bool haveDataIn;
    protected bool haveResultData;
    protected bool drivenByFirstDatum;

    /// <summary>The run is live. The event driven with every value writes here whether anybody took it.</summary>
    protected bool transferring;
    protected bool drivenByLastDatum;

    public SceneEvent startingEvent = new();
    public SceneEvent endingEvent = new();

    protected internal FarweaveStatsInfoBase? farweaveStatsInfo;

    protected override void OnStart() => Initialize();

    public virtual void Initialize() => OnLoadConfig();

    /// <summary>For converters that are told where their service is.</summary>
    protected virtual void OnLoadConfig() { }

    /// <summary>Begins a run.</summary>
    protected virtual void OnStartTransData()
    {
        haveDataIn = transferring = true;
        haveResultData = drivenByFirstDatum = drivenByLastDatum = false;
        startingEvent.Invoke();
    }

    protected override void OnUpdate()
    {
        if (haveDataIn && transferring && haveResultData) OnUpdateDrivingEvent();
    }

    /// <summary>Every frame of a run that has a result.</summary>
    protected virtual void OnUpdateDrivingEvent() { }

    /// <summary>Ends a run, which counts as one successful call.</summary>
    public virtual void EndTransData()
    {
        farweaveStatsInfo?.Stats();
        EndRun();
    }

    /// <summary>Ends a run that was counted elsewhere, as requests to a service are.</summary>
    protected void EndRun()
    {
        transferring = false;
        endingEvent.Invoke();
    }

    public virtual void Reset() => transferring = drivenByLastDatum = lockIn = haveDataIn = haveResultData = drivenByFirstDatum = false;

    public void LockIn() => lockIn = true;

    /// <summary>Calls all listeners, with the arguments that the author gave them.</summary>
    protected static void DriveEvent(SceneEvent? driven, ref bool flag)
    {
        driven?.Invoke();
        flag = true;
    }

    /// <param name="flag">Becomes whether a listener was called; all other kinds of values leave it true.</param>
    protected static void DriveEventWithString(SceneEvent? driven, string? text, ref bool flag) => flag = ValueHop.Text(driven, text);

    protected static void DriveEventWithBool(SceneEvent? driven, bool value, ref bool flag) => flag = ValueHop.Value(driven, value);

    protected static void DriveEventWithFloat(SceneEvent? driven, float value, ref bool flag) => flag = ValueHop.Value(driven, value);

    protected static void DriveEventWithInt(SceneEvent? driven, int value, ref bool flag) => flag = ValueHop.Value(driven, value);

    protected static void DriveEventWithAudioClip(SceneEvent? driven, AudioClip? clip, ref bool flag) => flag = ValueHop.Thing(driven, clip);

    protected static void DriveEventWithTexture2D(SceneEvent? driven, Texture? texture, ref bool flag) => flag = ValueHop.Thing(driven, texture);
}
