using System.Numerics;
using Engine.Interface;
using Engine.Physics;
using Engine.Scenes;

namespace Engine.Devices;

/// <summary>
/// The ray of a hand, along the forward axis of its object. It works canvases like a mouse, by the function button, and
/// tells the scene object that it meets. Of a canvas and an object only the nearer one is met.
/// </summary>
public class RayInteractor : Component
{
    [Authored] public TrackedPart Part { get; set; } = TrackedPart.RightHand;

    [Authored] public float Length { get; set; } = 100;

    /// <summary>The layers whose colliders it meets.</summary>
    [Authored] public LayerMask Mask { get; set; } = Layers.AllBut(Layers.IgnoreRaycast, Layers.GeneralCtrller);

    /// <summary>Where it points at no thing, it falls in an arc to the ground, which a learner can get to from anywhere.</summary>
    [Authored] public bool Falls { get; set; }

    /// <summary>The ray as it is now.</summary>
    public Ray Ray => Tracked.Get(Part).Sight ?? new(Owner.Position, Maths.Normalize(Owner.Forward));

    /// <summary>The way of the ray in this frame, from its object to what it meets.</summary>
    public List<Vector3> Way { get; } = [];

    /// <summary>The collider that it meets in this frame, whatever of the interface lies before it.</summary>
    public RayHit? Hit { get; private set; }

    /// <summary>What it meets of the interface: the element, its distance and the place on it.</summary>
    public Pointer Pointer => Pointers.Get(-2 - (int)Part);

    /// <summary>The ground that was pointed at when the function button went down.</summary>
    internal TeleportArea? PressedArea { get; set; }

    /// <summary>The interface is asked before the updates, so the ray must lie right by then.</summary>
    internal void Aim()
    {
        var pointer = Pointer;
        pointer.Present = Enabled && ReadDevice(pointer);
        pointer.Ray = Ray;
        Hit = pointer.Present && Colliders.Raycast(pointer.Ray.Value, out var hit, Length, Mask) ? hit : null;
        pointer.Reach = Hit?.Distance ?? Length;
        Way.Clear();
        Way.Add(Owner.Position);
        if (Falls && pointer.Present && (Hit is not { } met || met.Object.GetAbove<TeleportArea>() is not null) && Fall() is { } landed) Hit = landed;
        else Way.Add(pointer.Ray.Value.At(pointer.Reach));
    }

    /// <summary>Where something thrown along the ray lands, if that is ground to get to.</summary>
    private RayHit? Fall()
    {
        const float speed = 6, step = 0.05f, longest = 3;
        var (place, velocity) = (Owner.Position, Maths.Normalize(Owner.Forward) * speed);
        for (var time = 0f; time < longest; time += step)
        {
            var way = velocity * step;
            if (Colliders.Raycast(new(place, Maths.Normalize(way)), out var hit, way.Length(), Mask, triggers: false))
            {
                if (hit.Object.GetAbove<TeleportArea>() is null) break;
                Way.Add(hit.Point);
                return hit with { Distance = Vector3.Distance(Owner.Position, hit.Point) };
            }
            Way.Add(place += way);
            velocity.Y -= 9.81f * step;
        }
        Way.RemoveRange(1, Way.Count - 1);
        return null;
    }

    /// <summary>Takes over the buttons of whatever moves it, and says whether that is there.</summary>
    protected virtual bool ReadDevice(Pointer pointer)
    {
        var hand = Tracked.Get(Part);
        pointer.Buttons[0] = hand.Held(0);
        return hand.Active;
    }

    protected internal override void OnDisable()
    {
        Pointer.Present = false;
        Hit = null;
    }
}
