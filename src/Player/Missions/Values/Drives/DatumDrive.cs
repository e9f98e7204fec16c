using Engine.Base;
using Engine.Scenes;

namespace Player.Missions;

/// <summary>
/// Shows a value of the experiment in the scene: whenever it is told to, or every frame, whatever else has changed the scene
/// meanwhile. Task flows have the same under names of their own.
/// </summary>
public abstract class DatumDrive : Component
{
    public bool drivingAnyTime;

    private bool complained;
    private (string Text, int Version)? written;

    protected abstract Datum? Datum();

    protected override void OnUpdate()
    {
        if (drivingAnyTime && IsDue(Datum())) DriveStatus();
    }

    /// <summary>Whether the value is to be shown in this frame.</summary>
    protected virtual bool IsDue(Datum? datum) => true;

    /// <summary>Shows the value once.</summary>
    public void DriveStatus()
    {
        if (Datum() is { } datum && datum != null) Show(datum);
        else if (!complained)
        {
            // Once is enough to tell the author.
            complained = true;
            Log.Info($"{Owner.Name}上的{GetType().Name}组件的myDatum参数没指定数据组件。", this);
        }
    }

    protected abstract void Show(Datum datum);

    /// <summary>The value with its unit, written anew only when it has changed.</summary>
    protected string TextOf(Datum datum)
    {
        if (written is not var (text, version) || version != datum.Version) written = (text = datum.GetValueString(), datum.Version);
        return text;
    }
}
