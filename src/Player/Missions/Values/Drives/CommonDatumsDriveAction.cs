using Engine.Scenes;

namespace Player.Missions;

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
