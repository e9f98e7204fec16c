/*
 * Sets one local Euler angle of its object to the mapped measure.
 */
namespace Player.Missions;

public class CommonDatumDriveAngle : AxisDrive
{
    protected override void Apply(float measure) => Owner.LocalEuler = With(Owner.LocalEuler, measure);
}
