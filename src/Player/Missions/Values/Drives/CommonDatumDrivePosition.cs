/*
 * Moves its object along one local axis to the mapped measure.
 */
namespace Player.Missions;

public class CommonDatumDrivePosition : AxisDrive
{
    protected override void Apply(float measure) => Owner.LocalPosition = With(Owner.LocalPosition, measure);
}
