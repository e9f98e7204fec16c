using System.Numerics;
using Engine.Physics;

namespace Player.Bridge;

/// <summary>Pushes or turns a thing with weight, as strongly as the number says.</summary>
public abstract class DispFloatToPush : DisplayBase
{
    /// <summary>The first one is an older name of the second; without either it is the body on the same object.</summary>
    public RigidBody? targetRigidboy, targetRigidbody;

    public ForceMode forceMode;

    protected override void OnWake()
    {
        if (targetRigidbody == null) targetRigidbody = targetRigidboy != null ? targetRigidboy : Owner.Get<RigidBody>();
    }

    private protected void Push(AxisXYZ axis, float strength, Action<RigidBody, Vector3> push)
    {
        OnStartShow();
        if (targetRigidbody == null) Warn(" 没有可用的 targetRigidbody");
        else push(targetRigidbody, axis switch { AxisXYZ.X => new(strength, 0, 0), AxisXYZ.Y => new(0, strength, 0), _ => new(0, 0, strength) });
        OnEndShow();
    }
}

public sealed class DispFloatToForce : DispFloatToPush
{
    /// <summary>Whether the axis is that of the thing, not of the world.</summary>
    public bool relative;
    public AxisXYZ forceAxis;
    public float floatToForceScale = 1;

    public void Show(float floatValue) => Push(forceAxis, floatValue * floatToForceScale, (body, force) => body.AddForce(force, forceMode, relative));
}

public sealed class DispFloatToTorque : DispFloatToPush
{
    /// <summary>Whether the axis is that of the thing, not of the world.</summary>
    public bool relative = true;
    public AxisXYZ torqueAxis;
    public float floatToTorqueScale = 1;

    private float value;

    public void Show(float floatValue)
    {
        value = floatValue;
        Push(torqueAxis, value * floatToTorqueScale, (body, torque) => body.AddTorque(torque, forceMode, relative));
    }
}
