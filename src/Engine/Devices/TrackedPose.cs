using Engine.Scenes;

namespace Engine.Devices;

/// <summary>Puts its object where a tracked device is, in the space of the object's parent, before anything else happens in a frame.</summary>
public sealed class TrackedPose : Component
{
    [Authored] public TrackedPart Part { get; set; }

    internal void Follow()
    {
        var tracked = Tracked.Get(Part);
        if (Enabled && tracked.Active) Owner.SetLocalPose(tracked.Position, tracked.Rotation);
    }
}
