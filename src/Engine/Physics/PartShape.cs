using System.Numerics;
using Engine.Scenes;
using Jitter2.Collision;
using Jitter2.Collision.Shapes;
using Jitter2.LinearMath;

namespace Engine.Physics;

/// <summary>A shape that stands in the world as a part of a body of the simulation.</summary>
/// <param name="offset">From the body's centre to the shape's, along the world's axes.</param>
/// <param name="toBody">Turns the world's axes into those of the body.</param>
internal sealed class PartShape<T>(T shape, Vector3 offset, Quaternion toBody, float scale) : RigidBodyShape where T : struct, ISupportMappable
{
    private readonly Quaternion toWorld = Quaternion.Inverse(toBody);

    public T Shape => shape;

    public Bounds Box
    {
        get
        {
            var (min, max) = (Vector3.Zero, Vector3.Zero);
            for (var axis = 0; axis < 3; axis++)
            {
                var direction = Vector3.Zero;
                direction[axis] = 1;
                SupportMap(direction, out var highest);
                SupportMap(-direction, out var lowest);
                (min[axis], max[axis]) = (((Vector3)lowest)[axis], ((Vector3)highest)[axis]);
            }
            return new(min, max);
        }
    }

    public override void SupportMap(in JVector direction, out JVector result)
    {
        shape.SupportMap(Vector3.Transform(direction, toWorld), out var point);
        result = Place(point);
    }

    public override void GetCenter(out JVector point)
    {
        shape.GetCenter(out var center);
        point = Place(center);
    }

    private Vector3 Place(Vector3 point) => Vector3.Transform(point + offset, toBody) * scale;
}
