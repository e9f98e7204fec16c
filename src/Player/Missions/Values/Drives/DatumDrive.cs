using Engine.Base;
using Engine.Scenes;

namespace Player.Missions;

/// <summary>
/// Shows a value of the experiment in the scene: whenever it is told to, or every time the value changes. Task flows have the
/// same under names of their own.
/// </summary>
public abstract class DatumDrive : Component
{
    public bool drivingAnyTime;

    private int shown = -1;

    protected abstract Datum? Datum();

    protected override void OnUpdate()
    {
        if (!drivingAnyTime || Datum() is { } datum && datum.Version == shown) return;
        DriveStatus();
    }

    /// <summary>Shows the value once.</summary>
    public void DriveStatus()
    {
        if (Datum() is { } datum && datum != null)
        {
            shown = datum.Version;
            Show(datum);
        }
        else if (shown != -2)
        {
            // Once is enough to tell the author.
            shown = -2;
            Log.Info($"{Owner.Name}上的{GetType().Name}组件的myDatum参数没指定数据组件。", this);
        }
    }

    protected abstract void Show(Datum datum);
}
