using System.Numerics;
using Engine.Base;
using Engine.Input;
using Engine.Scenes;

namespace Engine.Devices;

/// <summary>A tracked device that is not there: scripts say where it is and what is pressed, or mouse and keys move it.</summary>
public sealed class SimulatedDevice : ITracked
{
    private const float MetresPerSecond = 0.5f;

    public bool Active { get; set; } = true;
    public Vector3 Position { get; set; }
    public Quaternion Rotation { get; set; } = Quaternion.Identity;
    public bool[] Buttons { get; } = new bool[3];

    /// <summary>The mouse aims it and presses its buttons; A and D, S and W, J and K move it right, forward and up.</summary>
    public bool ByHand { get; set; }

    /// <summary>How often it was shaken, and how the last time.</summary>
    public (int Times, int Mode) Vibrations { get; private set; }

    public void Read()
    {
        if (!ByHand) return;
        var aim = Mouse.Position / Screen.Size - new Vector2(0.5f);
        Rotation = Angles.FromEuler(new(-aim.Y * 60, aim.X * 60 * Screen.Width / Screen.Height, 0));
        Position += new Vector3(Axes.Get("Horizontal"), Axes.Get("JK"), Axes.Get("Vertical")) * MetresPerSecond * Time.UnscaledDelta;
        for (var i = 0; i < 3; i++) Buttons[i] = Mouse.Held(i);
    }

    public bool Button(int number) => Buttons[number];

    public void Vibrate(int mode) => Vibrations = (Vibrations.Times + 1, mode);
}
