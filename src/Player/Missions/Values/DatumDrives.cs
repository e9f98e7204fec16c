using Engine.Base;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Missions;

/// <summary>Shows a value of the experiment in the scene: whenever it is told to, or every time the value changes.</summary>
public abstract class DatumDrive : Component
{
    public bool drivingAnyTime;

    private int shown = -1;

    protected abstract CommonDatum? Datum();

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

    protected abstract void Show(CommonDatum datum);
}

public sealed class CommonBoolDriveActive : DatumDrive
{
    public CommonBoolDatum? myDatum;
    public SceneObject? target;
    public bool inverse;

    protected override CommonDatum? Datum() => myDatum;

    protected override void Show(CommonDatum datum)
    {
        if (target != null) target.Active = myDatum!.value ^ inverse;
    }
}

public sealed class CommonBoolDriveVisible : DatumDrive
{
    public CommonBoolDatum? myDatum;
    public Renderer? targetRenderer;
    public bool inverse;

    protected override CommonDatum? Datum() => myDatum;

    protected override void Show(CommonDatum datum)
    {
        if (targetRenderer != null) targetRenderer.Enabled = myDatum!.value ^ inverse;
    }
}

/// <summary>Writes the value with its unit onto something in the scene.</summary>
public sealed class CommonDatumDrive3DText : DatumDrive
{
    public CommonDatum? myDatum;
    public SceneText? target3DText;

    protected override CommonDatum? Datum() => myDatum;

    protected override void Show(CommonDatum datum)
    {
        if (target3DText != null) target3DText.Text = datum.GetValueString();
    }
}

/// <summary>Writes the value with its unit into a label.</summary>
public sealed class CommonDatumDriveTextMesh : DatumDrive
{
    public CommonDatum? myDatum;
    public SceneObject? targetText;

    protected override CommonDatum? Datum() => myDatum;

    protected override void Show(CommonDatum datum)
    {
        var target = targetText != null ? targetText : Owner;
        if (target.Get<IText>() is { } text) text.Text = datum.GetValueString();
    }
}

/// <summary>Goes from state to state as the number says.</summary>
public sealed class CommonIntDriveStatus : DatumDrive
{
    public CommonIntDatum? myDatum;
    public List<EventStatus> eventStatuses = [];
    public int curStatusNum = -1;

    protected override CommonDatum? Datum() => myDatum;

    protected override void Show(CommonDatum datum)
    {
        var to = myDatum!.value;
        if (to == curStatusNum) return;
        if (curStatusNum >= 0 && curStatusNum < eventStatuses.Count) eventStatuses[curStatusNum].Exit();
        curStatusNum = to;
        if (to >= 0 && to < eventStatuses.Count) eventStatuses[to].Enter();
    }
}

/// <summary>Fires an event when it is told to, or every frame.</summary>
public sealed class CommonDatumsDriveAction : Component
{
    public List<CommonDatum> myDatums = [];
    public bool drivingAnyTime;
    public SceneEvent targetEvent = new();

    protected override void OnUpdate()
    {
        if (drivingAnyTime) DriveStatus();
    }

    public void DriveStatus() => targetEvent.Invoke();
}
