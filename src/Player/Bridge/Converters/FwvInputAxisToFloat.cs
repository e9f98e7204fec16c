using Engine.Base;
using Engine.Input;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>Hands on how far the learner pushes keys and moves the mouse.</summary>
public sealed class FwvInputAxisToFloat : FwvStreaming
{
    public SceneEvent drivingEventByHorizontal = new(), drivingEventByVertical = new();

    /// <summary>The three buttons of the mouse.</summary>
    public SceneEvent drivingEventByFire1 = new(), drivingEventByFire2 = new(), drivingEventByFire3 = new();

    /// <summary>Space and Enter.</summary>
    public SceneEvent drivingEventByJump = new(), drivingEventBySubmit = new();

    public SceneEvent drivingEventByMouseX = new(), drivingEventByMouseY = new(), drivingEventByMouseScrollWheel = new();

    protected override void OnUpdateDrivingEvent()
    {
        Drive(drivingEventByHorizontal, "Horizontal");
        Drive(drivingEventByVertical, "Vertical");
        Drive(drivingEventByFire1, "Fire1");
        Drive(drivingEventByFire2, "Fire2");
        Drive(drivingEventByFire3, "Fire3");
        Drive(drivingEventByJump, "Jump");
        Drive(drivingEventBySubmit, "Submit");
        Drive(drivingEventByMouseX, "Mouse X");
        Drive(drivingEventByMouseY, "Mouse Y");
        Drive(drivingEventByMouseScrollWheel, "Mouse ScrollWheel");
    }

    public override void EndTransData()
    {
        base.EndTransData();
        Reset();
    }

    private void Drive(SceneEvent driven, string axis)
    {
        if (!driven.IsSet) return;
        try { DriveEventWithFloat(driven, Axes.Get(axis), ref transferring); }
        catch (Exception e) { Log.Error($"{axis}轴驱动失败。{e.Message}", source: this); }
    }
}
