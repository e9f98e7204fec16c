using Engine.Physics;
using Engine.Scenes;

namespace Player.Missions;

public enum HoldNormalAxis { X, Y, Z }

public enum HoldConstraints { FreezeX, FreezeY, FreezeZ, FreezeXY, FreezeXZ, FreezeYZ }

/// <summary>Colliders around an area that are there only while something is held. Scene events switch them.</summary>
public sealed class CommonHoldingLimit : Component
{
    public Collider?[] limitAreaColliders = [];
    public bool limitAreaCollidersEnableOnlyHolding = true;

    // Scenes carry these; nothing reads them.
    public SceneObject? constraintsRotRefTran;
    public HoldNormalAxis normalAxis;
    public HoldConstraints constraintByLimitAreaTran;

    public bool limitArea { get; private set; }

    protected override void OnWake()
    {
        limitArea = limitAreaColliders.Length > 0;
        SetLimitActive(false);
    }

    public void SetLimitActive(bool active)
    {
        if (!limitAreaCollidersEnableOnlyHolding) return;
        foreach (var collider in limitAreaColliders)
            if (collider != null) collider.Enabled = active;
    }

    public bool RayOverLimitAreaCollider(Collider collider) => Array.IndexOf(limitAreaColliders, collider) >= 0;

    /// <summary>Scenes may call it; there is nothing to do.</summary>
    public void LimitArea() { }
}
