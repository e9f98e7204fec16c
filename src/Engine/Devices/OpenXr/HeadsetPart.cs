using System.Numerics;

namespace Engine.Devices.OpenXr;

/// <summary>What the rest of the program knows of a headset or one of its controllers. The headset fills it in once a frame, and it stays while there is none.</summary>
internal sealed class HeadsetPart : ITracked
{
    /// <summary>A finger that rests on a trigger trembles: it is down from here, and up only from there.</summary>
    private const float Down = 0.6f, Up = 0.4f;

    private readonly float[] keys = new float[Controllers.KeyCount];
    private readonly bool[] held = new bool[Controllers.KeyCount], waits = new bool[Controllers.KeyCount];
    private Vector2 stick;

    /// <summary>Shakes the real one.</summary>
    public Action<int>? Shake { get; init; }

    public bool Active { get; private set; }
    public Vector3 Position { get; private set; }
    public Quaternion Rotation { get; private set; } = Quaternion.Identity;

    public (Vector3 Place, Quaternion Turn)? Held { get; private set; }

    public void Read() { }

    /// <summary>Out of sight, switched off, or another program has it. It stays where it was last, with nothing pressed.</summary>
    public void Lose()
    {
        Active = false;
        Array.Clear(keys);
        Array.Clear(held);
        stick = default;
    }

    /// <summary>Takes over where it is and what is pressed.</summary>
    public void Find(Vector3 position, Quaternion rotation, ReadOnlySpan<float> pressed = default, Vector2 stick = default)
    {
        for (var i = 0; i < pressed.Length; i++)
        {
            var down = pressed[i] > (held[i] || waits[i] ? Up : Down);
            // One that comes back with a key down has not been pressed.
            waits[i] = down && (waits[i] || !Active);
            held[i] = down && !waits[i];
            keys[i] = waits[i] ? 0 : pressed[i];
        }
        (Active, Position, Rotation, this.stick) = (true, position, rotation, stick);
    }

    /// <summary>Takes over where the hand holds it.</summary>
    public void Hold(Vector3 position, Quaternion rotation)
    {
        var back = Quaternion.Conjugate(Rotation);
        Held = (Vector3.Transform(position - Position, back), back * rotation);
    }

    public bool Button(int number) => held[number];

    public float Axis(string name) => name switch
    {
        "Trigger" => keys[(int)ControllerPart.Trigger],
        "Grip" => keys[(int)ControllerPart.Grip],
        "TriggerButton" => Pressed(ControllerPart.Trigger),
        "GripButton" => Pressed(ControllerPart.Grip),
        "MenuButton" => Pressed(ControllerPart.Menu),
        "PrimaryButton" => Pressed(ControllerPart.FirstKey),
        "SecondaryButton" => Pressed(ControllerPart.SecondKey),
        "Primary2DAxis_Horizontal" => stick.X,
        "Primary2DAxis_Vertical" => stick.Y,
        _ => 0,
    };

    private float Pressed(ControllerPart key) => held[(int)key] ? 1 : 0;

    public void Vibrate(int mode) => Shake?.Invoke(mode);
}
