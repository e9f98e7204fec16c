using System.Numerics;
using Engine.Scenes;

namespace Engine.Devices;

/// <summary>The driver of one thing whose place in space is known: a headset, a controller, a pen, a wand or glasses.</summary>
public interface ITracked
{
    /// <summary>Called once at the start of each frame, before anything else is asked.</summary>
    void Read();

    /// <summary>False while it is switched off or out of sight.</summary>
    bool Active { get; }

    /// <summary>Metres in the space of its tracking system.</summary>
    Vector3 Position { get; }

    Quaternion Rotation { get; }

    /// <summary>Where the hand holds it, seen from where it points; none where both are one.</summary>
    (Vector3 Place, Quaternion Turn)? Held => null;

    /// <summary>The ray in the world by which it meets things, if not the one along which it points.</summary>
    Ray? Sight => null;

    /// <summary>Whether one of its buttons, 0 to 2, is down.</summary>
    bool Button(int number);

    /// <summary>How far a key or the stick is moved, by its usual name. A driver that knows no more than three buttons has a trigger, a menu key and a grip.</summary>
    float Axis(string name) => name switch
    {
        "Trigger" or "TriggerButton" => Button(0) ? 1 : 0,
        "MenuButton" => Button(1) ? 1 : 0,
        "Grip" or "GripButton" => Button(2) ? 1 : 0,
        _ => 0,
    };

    /// <summary>Shakes it; what a mode feels like is the device's own matter.</summary>
    void Vibrate(int mode);
}
