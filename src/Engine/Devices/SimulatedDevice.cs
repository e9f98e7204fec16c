using System.Numerics;
using Engine.Base;
using Engine.Input;
using Engine.Interface;
using Engine.Physics;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Devices;

/// <summary>A tracked device that is not there: scripts say where it is and what is pressed, or mouse and keys move it.</summary>
public sealed class SimulatedDevice : ITracked
{
    private const float MetresPerSecond = 0.5f, MetresANotch = 0.02f, Farthest = 100;

    private static readonly Pointer Looker = new(int.MinValue);
    private static readonly int Pointable = Layers.AllBut(Layers.IgnoreRaycast, Layers.GeneralCtrller);

    /// <summary>The one that mouse and keys move, where a key chooses among several.</summary>
    private static SimulatedDevice? chosen;

    public bool Active { get; set; } = true;
    public Vector3 Position { get; set; }
    public Quaternion Rotation { get; set; } = Quaternion.Identity;
    public bool[] Buttons { get; } = new bool[3];

    /// <summary>The mouse aims it and presses its buttons; A and D, S and W, J and K move it right, forward and up.</summary>
    public bool ByHand { get; set; }

    /// <summary>Pressing this key lays it aside, and takes it up again.</summary>
    public Key Dropper { get; set; }

    /// <summary>False where the keys mean something else.</summary>
    public bool KeysMove { get; set; } = true;

    /// <summary>Pressing this key takes it in hand, in place of the others that have such a key.</summary>
    public Key Chooser { get; set; }

    /// <summary>How many degrees it turns while the mouse crosses the window from top to bottom.</summary>
    public float Sweep { get; set; } = 60;

    /// <summary>
    /// Width and height of a glass before which it is held, in metres. It then slides along the glass with the mouse,
    /// pointing at what lies under it, and the wheel pushes it nearer.
    /// </summary>
    public Vector2 Glass { get; set; }

    /// <summary>The object in whose space it is tracked, for one that is to point at whatever the mouse covers.</summary>
    public SceneObject? Space { get; set; }

    /// <summary>The viewer's ray through the mouse, where the main camera cannot tell it.</summary>
    public Func<Ray?>? Look { get; set; }

    /// <summary>Where its ray begins, seen from where it is held.</summary>
    public Vector3 Muzzle { get; set; }

    /// <summary>What it moves with, as hands do with a head.</summary>
    public SimulatedDevice? CarriedBy { get; set; }

    /// <summary>How often it was shaken, and how the last time.</summary>
    public (int Times, int Mode) Vibrations { get; private set; }

    private Vector3 place;
    private Vector2 turn, turnedAt;
    private bool inHand, begun;
    private Quaternion held = Quaternion.Identity;

    /// <summary>Whoever plays it looks along the mouse. From beside his eyes the edge of a bench, of a housing or of a window would be in the way.</summary>
    public Ray? Sight => Space == null || !inHand ? null : Look is not null ? Look() : Viewer is var camera && camera != null ? camera.ScreenToRay(Mouse.Position) : null;

    private static Camera? Viewer => StereoDisplay.Current is var display && display != null ? display.EyeUnder(Mouse.Position) : Camera.Main;

    public void Read()
    {
        if (!ByHand) return;
        if (Dropper != Key.None && Keyboard.PressedRaw(Dropper)) Active = !Active;
        if (!begun) (begun, place) = (true, Position);
        if (Chooser != Key.None && Keyboard.PressedRaw(Chooser)) chosen = this;
        var mine = Chooser == Key.None || chosen == this;
        var aim = (Mouse.Position - Screen.Size / 2) / Screen.Height * Sweep;
        // A view would jump if it were to look where the mouse is by now.
        if (mine && !inHand) turnedAt = Chooser != Key.None ? aim - turn : default;
        inHand = mine;
        if (mine)
        {
            turn = aim - turnedAt;
            var way = Vector3.Transform(new(Way(Key.A, Key.D), 0, Way(Key.S, Key.W)), Angles.FromEuler(new(0, turn.X, 0)));
            if (KeysMove) place += (way + new Vector3(0, Way(Key.J, Key.K), 0)) * MetresPerSecond * Time.UnscaledDelta;
        }
        if (CarriedBy is { } body)
        {
            var heading = Angles.FromEuler(new(0, Angles.ToEuler(body.Rotation).Y, 0));
            Position = body.Position + Vector3.Transform(place, heading);
            if (mine) held = Quaternion.Inverse(heading) * AimAtCovered(heading);
            Rotation = heading * held;
        }
        else if (Glass != default)
        {
            place.Z += Mouse.Wheel.Y * MetresANotch;
            // A display with its eyes side by side shows both what is under the mouse.
            var under = StereoDisplay.Current != null ? StereoDisplay.OnGlass(Mouse.Position) : (Mouse.Position / Screen.Size - new Vector2(0.5f)) * Glass;
            Position = new Vector3(under, 0) + place;
            Rotation = AimAtCovered(Angles.LookAlong(-place, Vector3.UnitY));
        }
        else
        {
            Position = place;
            Rotation = AimAtCovered(Angles.FromEuler(new(Math.Clamp(-turn.Y, -89, 89), turn.X, 0)));
        }
        for (var i = 0; i < 3; i++) Buttons[i] = mine && Mouse.Held(i);
    }

    /// <summary>From where it is to what the viewer sees under the mouse, at any distance.</summary>
    private Quaternion AimAtCovered(Quaternion otherwise)
    {
        if (Space == null || Sight is not { } sight) return otherwise;
        (Looker.Ray, Looker.Reach) = (sight, Colliders.Raycast(sight, out var met, Farthest, Pointable) ? met.Distance : Farthest);
        var at = Space.PointToLocal(sight.At(HitTest.Topmost(Looker)?.Distance ?? Looker.Reach)) - Position;
        return Angles.LookAlong(at - Vector3.Transform(Muzzle, Angles.LookAlong(at, Vector3.UnitY)), Vector3.UnitY);
    }

    private static float Way(Key back, Key on) => (Keyboard.Held(on) ? 1 : 0) - (Keyboard.Held(back) ? 1 : 0);

    public bool Button(int number) => Buttons[number];

    public void Vibrate(int mode) => Vibrations = (Vibrations.Times + 1, mode);

    /// <summary>Takes it in hand as its key does.</summary>
    public void Choose() => chosen = this;
}
