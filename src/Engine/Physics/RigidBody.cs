using System.Numerics;
using Engine.Scenes;

namespace Engine.Physics;

/// <summary>How a push counts: over the length of the frame, or all at once; and whether heavy things are harder to move.</summary>
public enum ForceMode { Force, Acceleration, Impulse, VelocityChange }

/// <summary>
/// A thing that forces and torques move. It falls, lies on what is solid and pushes others of its kind; its shape are the
/// solid colliders on its object and below. Who places its object elsewhere stops it there.
/// </summary>
public sealed class RigidBody : MovingBody
{
    /// <summary>In kilograms.</summary>
    [Authored] public float Mass { get; set { field = float.IsFinite(value) ? MathF.Max(value, 0.001f) : field; Body?.Weigh(); } } = 1;

    [Authored] public bool UseGravity { get; set; } = true;

    /// <summary>How quickly air brings it to rest, as a share a second.</summary>
    [Authored] public float Drag { get; set; }

    /// <summary>The same for its turning.</summary>
    [Authored] public float AngularDrag { get; set; } = 0.05f;

    /// <summary>Metres a second. Zero while it is switched off.</summary>
    public Vector3 Velocity
    {
        get => Body?.Velocity ?? default;
        set
        {
            if (Body is null || !IsFinite(value)) return;
            Body.TakePlace();
            Body.Velocity = value;
        }
    }

    /// <summary>About the world's axes, in degrees a second.</summary>
    public Vector3 AngularVelocity
    {
        get => (Body?.Turning ?? default) * (180 / MathF.PI);
        set
        {
            if (Body is null || !IsFinite(value)) return;
            Body.TakePlace();
            Body.Turning = value * (MathF.PI / 180);
        }
    }

    internal DrivenBody? Body { get; private set; }

    /// <summary>Pushes it at its centre. To go on pushing, call it in every frame.</summary>
    /// <param name="own">The direction is that of the object, not of the world.</param>
    public void AddForce(Vector3 force, ForceMode mode = ForceMode.Force, bool own = false)
    {
        if (IsFinite(force)) Body?.Push(own ? Owner.DirectionToWorld(force) : force, default, mode);
    }

    /// <summary>Turns it about its centre, as <see cref="AddForce"/> pushes it.</summary>
    public void AddTorque(Vector3 torque, ForceMode mode = ForceMode.Force, bool own = false)
    {
        if (IsFinite(torque)) Body?.Push(default, own ? Owner.DirectionToWorld(torque) : torque, mode);
    }

    protected internal override void OnEnable()
    {
        base.OnEnable();
        Body = Dynamics.Add(this);
    }

    protected internal override void OnDisable()
    {
        base.OnDisable();
        Dynamics.Remove(Body!);
        Body = null;
    }

    private static bool IsFinite(Vector3 vector) => float.IsFinite(vector.X + vector.Y + vector.Z);
}
