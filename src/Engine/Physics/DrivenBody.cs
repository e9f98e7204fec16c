using System.Numerics;
using Engine.Scenes;
using Jitter2.Dynamics;
using Jitter2.LinearMath;

namespace Engine.Physics;

/// <summary>One <see cref="RigidBody"/> as the simulation sees it: a body about its centre, with a shape for each collider.</summary>
internal sealed class DrivenBody(RigidBody component, Jitter2.Dynamics.RigidBody body)
{
    private readonly List<Collider> colliders = [], present = [];
    private Vector3 center, size, scale, force, torque;
    private int placed = -1;
    private bool isWoken;

    public RigidBody Component => component;
    public Jitter2.Dynamics.RigidBody Body => body;

    /// <summary>Also by a push that counts all at once: a body that rests is woken by the next step only.</summary>
    public bool IsPushed => isWoken || force != default || torque != default;

    public Vector3 Velocity
    {
        get => (Vector3)body.Velocity / Dynamics.Scale;
        set
        {
            body.Velocity = value * Dynamics.Scale;
            body.SetActivationState(isWoken = true);
        }
    }

    /// <summary>In radians a second.</summary>
    public Vector3 Turning
    {
        get => body.AngularVelocity;
        set
        {
            body.AngularVelocity = value;
            body.SetActivationState(isWoken = true);
        }
    }

    /// <summary>The box in which it can meet something until the next step.</summary>
    public Bounds Reach(float seconds)
    {
        var box = new Bounds(component.Owner.Position, component.Owner.Position);
        foreach (var collider in colliders) box = box.Union(collider.Bounds);
        var margin = new Vector3(0.02f + Velocity.Length() * seconds);
        return new(box.Min - margin, box.Max + margin);
    }

    public void Push(Vector3 push, Vector3 turn, ForceMode mode)
    {
        if (mode is ForceMode.Acceleration or ForceMode.VelocityChange) (push, turn) = (push * component.Mass, Multiply(Inertia, turn));
        if (mode is ForceMode.Force or ForceMode.Acceleration)
        {
            (force, torque) = (force + push, torque + turn);
            return;
        }
        TakePlace();
        Velocity += push / component.Mass;
        Turning += Divide(turn, Inertia);
    }

    /// <summary>Lets what acts on it all the time act for so long.</summary>
    public void Accelerate(float seconds)
    {
        if (IsPushed)
        {
            Velocity += force / component.Mass * seconds;
            Turning += Divide(torque, Inertia) * seconds;
        }
        if (body.AffectedByGravity != component.UseGravity) body.AffectedByGravity = component.UseGravity;
        body.Damping = (Lost(component.Drag), Lost(component.AngularDrag));

        float Lost(float drag) => 1 - MathF.Exp(-MathF.Max(drag, 0) * seconds);
    }

    public void EndFrame() => (force, torque, isWoken) = (default, default, false);

    /// <summary>Goes on from where others have put the object, at rest.</summary>
    public void TakePlace()
    {
        var owner = component.Owner;
        if (owner.PoseVersion == placed) return;
        TakeShape();
        body.Position = (owner.Position + owner.DirectionToWorld(center)) * Dynamics.Scale;
        body.Orientation = owner.Rotation;
        body.Velocity = body.AngularVelocity = default;
        body.SetActivationState(true);
        placed = owner.PoseVersion;
    }

    /// <summary>Puts the object where the simulation has moved it.</summary>
    public void PutOwner()
    {
        if (!body.IsActive) return;
        var (owner, rotation) = (component.Owner, (Quaternion)body.Orientation);
        owner.SetPose((Vector3)body.Position / Dynamics.Scale - Vector3.Transform(center, rotation), rotation);
        placed = owner.PoseVersion;
    }

    /// <summary>Takes over colliders that came, went or were stretched.</summary>
    public void TakeShape()
    {
        var owner = component.Owner;
        present.Clear();
        owner.CollectBelow(present);
        present.RemoveAll(static collider => !collider.IsActiveAndEnabled || collider.IsTrigger || !collider.HasShape);
        // The scale is worked out of a turned matrix, so it trembles.
        if (Vector3.Distance(scale, owner.WorldScale) <= 0.0001f * scale.Length() && present.SequenceEqual(colliders) && size != default) return;
        scale = owner.WorldScale;
        colliders.Clear();
        colliders.AddRange(present);

        var (toBody, origin) = (Quaternion.Inverse(owner.Rotation), owner.Position);
        var solids = colliders.FindAll(Dynamics.CanHold).ConvertAll(collider => collider.Solid);
        Vector3 min = new(float.PositiveInfinity), max = new(float.NegativeInfinity);
        foreach (var solid in solids)
        {
            var box = new PartShape<Solid>(solid, solid.Center - origin, toBody, 1).Box;
            (min, max) = (Vector3.Min(min, box.Min), Vector3.Max(max, box.Max));
        }
        if (solids.Count == 0) (min, max) = (new(-0.05f), new(0.05f));
        (center, size) = ((min + max) / 2, Vector3.Max(max - min, new(0.005f)));
        body.ClearShapes(MassInertiaUpdateMode.Preserve);
        foreach (var solid in solids)
            body.AddShape(new PartShape<Solid>(solid, solid.Center - origin - owner.DirectionToWorld(center), toBody, Dynamics.Scale), MassInertiaUpdateMode.Preserve);
        Weigh();
        placed = -1;
    }

    /// <summary>Its resistance to turning is that of the box around it.</summary>
    public void Weigh()
    {
        if (size == default) return;
        var inertia = OwnInertia * (Dynamics.Scale * Dynamics.Scale);
        body.SetMassInertia(JSymmetricMatrix.CreateScale(inertia.X, inertia.Y, inertia.Z), component.Mass);
    }

    private Vector3 OwnInertia => new Vector3(size.Y * size.Y + size.Z * size.Z, size.X * size.X + size.Z * size.Z, size.X * size.X + size.Y * size.Y) * (component.Mass / 12);

    private (Quaternion Rotation, Vector3 Along) Inertia => (component.Owner.Rotation, OwnInertia);

    private static Vector3 Multiply((Quaternion Rotation, Vector3 Along) inertia, Vector3 vector) =>
        Vector3.Transform(Vector3.Transform(vector, Quaternion.Inverse(inertia.Rotation)) * inertia.Along, inertia.Rotation);

    private static Vector3 Divide(Vector3 vector, (Quaternion Rotation, Vector3 Along) inertia) => Multiply((inertia.Rotation, Vector3.One / inertia.Along), vector);
}
