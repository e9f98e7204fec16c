using Engine.Scenes;

namespace Player.Bridge;

/// <summary>Hands on one number of where an object is, how it is turned or how large it is.</summary>
public sealed class FwvTransformAttributeToFloat : FwvStreaming
{
    /// <summary>Without one its own object.</summary>
    public SceneObject? targetTransform;
    public TransformType targetAttributeType;
    public AxisXYZ targetAxis;

    public SceneEvent drivingEventByFirstDatum = new(), drivingEventAllways = new(), drivingEventByLastDatum = new();

    private float value;

    public override void StartTransData()
    {
        base.StartTransData();
        Read();
        DriveEventWithFloat(drivingEventByFirstDatum, value, ref drivenByFirstDatum);
    }

    protected override void OnUpdateDrivingEvent()
    {
        Read();
        DriveEventWithFloat(drivingEventAllways, value, ref transferring);
    }

    public override void EndTransData()
    {
        base.EndTransData();
        if (drivenByLastDatum) return;
        Read();
        DriveEventWithFloat(drivingEventByLastDatum, value, ref drivenByLastDatum);
    }

    private void Read()
    {
        var target = targetTransform != null ? targetTransform : Owner;
        var all = targetAttributeType.Get(target);
        value = targetAxis switch { AxisXYZ.X => all.X, AxisXYZ.Y => all.Y, _ => all.Z };
    }
}
