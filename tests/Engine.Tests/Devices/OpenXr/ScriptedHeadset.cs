using System.Numerics;
using System.Runtime.CompilerServices;

namespace Engine.Tests.Devices.OpenXr;

/// <summary>What the scripted learner does with his headset.</summary>
public enum Wearing { TakenOff, BehindOtherProgram, BehindMenu, Worn, Ended }

/// <summary>
/// A headset's runtime whose learner is a script. It speaks by the same pointers as a real one, and refuses what the standard
/// forbids: <see cref="Faults"/> tells what that was. It knows nothing of our driver, and its own layouts are offsets.
/// </summary>
public static unsafe partial class ScriptedHeadset
{
    /// <summary>A place in the learner's room: right-handed, y up, the floor at 0.</summary>
    public readonly record struct Place(Vector3 Position, Quaternion Rotation)
    {
        public static Place operator *(Place space, Place inside) => new(space.Position + Vector3.Transform(inside.Position, space.Rotation), space.Rotation * inside.Rotation);

        public Place Inverse() => new(Vector3.Transform(-Position, Quaternion.Inverse(Rotation)), Quaternion.Inverse(Rotation));
    }

    /// <summary>How far an eye sees, in radians.</summary>
    public readonly record struct Field(float Left, float Right, float Up, float Down);

    public static readonly List<string> Faults = [];

    public static Wearing Wearing { get; set; }
    public static Place Head { get; set; }

    /// <summary>The hands, left and right; none for one that is switched off or out of sight.</summary>
    public static Place?[] Hands { get; } = new Place?[2];

    /// <summary>Where a hand holds its controller, seen from where that points.</summary>
    public static Place Grip { get; set; }

    /// <summary>Where each eye is in the head, and what it sees.</summary>
    public static (Vector3 At, Field Field)[] Eyes { get; } = new (Vector3, Field)[2];

    /// <summary>What is pressed and how far, by paths such as "/user/hand/right/input/trigger/value".</summary>
    public static Dictionary<string, float> Pressed { get; } = [];
    public static Dictionary<string, Vector2> Leaning { get; } = [];

    /// <summary>Which controllers are in the hands.</summary>
    public static string Profile { get; set; } = "";

    /// <summary>The middle of the floor as it was once set up, and where the learner began: at the height of his eyes, without any tilt.</summary>
    public static Place? Floor { get; set; }
    public static Place Start { get; private set; }

    public static List<(string Hand, long Nanoseconds, float Strength)> Vibrations { get; } = [];

    /// <summary>How long a frame takes; a test has no time for that.</summary>
    public static int Milliseconds { get; set; }

    public static int LiveSessions { get; private set; }

    public static void Reset()
    {
        (Wearing, Head, Profile) = (Wearing.Worn, new(new(0, 1.7f, 0), Quaternion.Identity), "oculus/touch_controller");
        (Grip, Blends, HangsIn) = (new(default, Quaternion.Identity), [1], "");
        Floor = new(new(0.8f, 0, -0.3f), Quaternion.CreateFromAxisAngle(Vector3.UnitY, 0.7f));
        (Hands[0], Hands[1]) = (new(new(-0.2f, 1.2f, -0.4f), Quaternion.Identity), new(new(0.2f, 1.2f, -0.4f), Quaternion.Identity));
        Eyes[0] = (new(-0.032f, 0, 0), new(-0.9f, 0.7f, 0.8f, -0.85f));
        Eyes[1] = (new(0.032f, 0, 0), new(-0.7f, 0.9f, 0.8f, -0.85f));
        Faults.Clear();
        Pressed.Clear();
        Leaning.Clear();
        Vibrations.Clear();
        (IsConnected, IsTracked, IsLit, Size, Milliseconds, LiveSessions, isLost) = (true, true, true, 400, 0, 0, false);
        Forget();
    }

    /// <summary>The learner presses the headset's own key for that: he begins anew where he stands now, looking ahead.</summary>
    public static void Recentre()
    {
        var ahead = Vector3.Transform(-Vector3.UnitZ, Head.Rotation);
        Start = new(Head.Position, Quaternion.CreateFromAxisAngle(Vector3.UnitY, MathF.Atan2(-ahead.X, -ahead.Z)));
        isRecentred = true;
    }

    private static bool isRecentred;

    /// <summary>Where a point of the room has to lie in an eye's picture, in pixels from the lower left.</summary>
    public static Vector2 PixelOf(int eye, Vector3 point)
    {
        var (at, field) = Eyes[eye];
        var seen = (Head * new Place(at, Quaternion.Identity)).Inverse() * new Place(point, Quaternion.Identity);
        var (x, y) = (seen.Position.X / -seen.Position.Z, seen.Position.Y / -seen.Position.Z);
        var (left, right, down, up) = (MathF.Tan(field.Left), MathF.Tan(field.Right), MathF.Tan(field.Down), MathF.Tan(field.Up));
        return new((x - left) / (right - left) * Size, (y - down) / (up - down) * Size);
    }

    private static int Refuse(string fault, int result)
    {
        lock (Faults) Faults.Add(fault);
        return result;
    }

    private static ref T At<T>(void* structure, int offset) where T : unmanaged => ref Unsafe.AsRef<T>((byte*)structure + offset);
}
