/*
 * Scales its object along one local axis, with drivingAnyTime on from construction.
 */
namespace Player.Missions;

public class CommonDatumDriveScale : AxisDrive
{
    public CommonDatumDriveScale() => drivingAnyTime = true;

    protected override void Apply(float measure) => Owner.LocalScale = With(Owner.LocalScale, measure);
}
