using System.Numerics;
using Engine.Input;
using Engine.Scenes;

namespace Engine.Devices;

/// <summary>Plays a tracked device that this machine does not have with mouse and keys, so that what needs it can be tried without.</summary>
public sealed class SimulatedPart : Component
{
    [Authored] public TrackedPart Part { get; set; }

    /// <summary>Where it is at first, in its tracking system or seen from what carries it.</summary>
    [Authored] public Vector3 Place { get; set; }

    /// <summary>The key that takes it in hand; without one it always is.</summary>
    [Authored] public Key Chooser { get; set; }

    /// <summary>The key that lays it aside, out of its tracking system's sight.</summary>
    [Authored] public Key Dropper { get; set; }

    /// <summary>In hand from the beginning.</summary>
    [Authored] public bool First { get; set; }

    /// <summary>False where the keys mean something else.</summary>
    [Authored] public bool KeysMove { get; set; } = true;

    /// <summary>How many degrees it turns while the mouse crosses the window from top to bottom.</summary>
    [Authored] public float Sweep { get; set; } = 60;

    /// <summary>Width and height of the glass before which it is held, if any; it then slides along that with the mouse.</summary>
    [Authored] public Vector2 Glass { get; set; }

    /// <summary>The object in whose space it is tracked, if it is to point at whatever the mouse covers.</summary>
    [Authored] public SceneObject? Space { get; set; }

    /// <summary>Where its ray begins, seen from where it is held.</summary>
    [Authored] public Vector3 Muzzle { get; set; }

    /// <summary>What it moves with; that has to stand before it.</summary>
    [Authored] public SimulatedPart? CarriedBy { get; set; }

    private SimulatedDevice? device;

    protected internal override void OnWake()
    {
        // The real one is there, or a script plays it.
        if (Tracked.Get(Part).Driver is not null) return;
        Tracked.Get(Part).Driver = device = new() { Position = Place, ByHand = true, Chooser = Chooser, Sweep = Sweep, KeysMove = KeysMove, Glass = Glass, Dropper = Dropper, Space = Space, Muzzle = Muzzle };
        if (CarriedBy != null) device.CarriedBy = CarriedBy.device;
        if (First) device.Choose();
    }

    protected internal override void OnDestroy()
    {
        if (device is not null && Tracked.Get(Part).Driver == device) Tracked.Get(Part).Driver = null;
    }
}
