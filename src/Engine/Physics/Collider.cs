using System.Numerics;
using Engine.Scenes;

namespace Engine.Physics;

/// <summary>
/// A shape that rays hit and that stands in the way of walking bodies. It lies in the layer of its object and follows
/// the object at once, however that is moved, turned or squeezed.
/// </summary>
public abstract class Collider : Component
{
    // Where the register of colliders keeps it, and the box around it when last seen.
    internal int Place = -1;
    internal bool InTree, Touched;
    internal long TouchedAt;
    internal Bounds Box;

    /// <summary>Notices who enters instead of standing in the way. Rays hit it unless they are told not to.</summary>
    [Authored] public bool IsTrigger { get; set { field = value; Changed(); } }

    /// <summary>The world-aligned box around it, also while it is switched off.</summary>
    public abstract Bounds Bounds { get; }

    /// <summary>
    /// The first place where a ray enters from outside before the limit, all in the object's own space. The direction
    /// may have any length and is the measure of the distance.
    /// </summary>
    internal abstract bool Raycast(Vector3 origin, Vector3 direction, ref float limit, out Vector3 normal);

    /// <summary>The shape as it stands in the world; for an exact mesh the hull around it.</summary>
    internal abstract Solid Solid { get; }

    /// <summary>Whether its shape exists and is not flattened to nothing.</summary>
    internal virtual bool HasShape => true;

    /// <summary>To be called when the shape changes in itself; moves of the object are noticed anyway.</summary>
    protected void Changed()
    {
        if (Place >= 0) ColliderRegister.Touch(this);
    }

    protected internal override void OnEnable()
    {
        Owner.Moved += Changed;
        ColliderRegister.Add(this);
    }

    protected internal override void OnDisable()
    {
        Owner.Moved -= Changed;
        ColliderRegister.Remove(this);
    }
}
