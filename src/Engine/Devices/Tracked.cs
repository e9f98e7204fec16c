using System.Numerics;
using Engine.Base;
using Engine.Input;
using Engine.Scenes;

namespace Engine.Devices;

public enum TrackedPart
{
    /// <summary>The headset, in its play space, and its two controllers: button 0 is the function, 1 the menu.</summary>
    Head, LeftHand, RightHand,

    /// <summary>The pen of a stereoscopic display and the glasses worn before it, seen from the middle of the glass: buttons middle, left, right.</summary>
    Pen, PenGlasses,

    /// <summary>The stylus of a station: buttons function, middle, menu.</summary>
    Stylus,

    /// <summary>The wand and the glasses of a tracker before stereo screens.</summary>
    Wand, Glasses,
}

/// <summary>What a tracked device reported when the frame began. Without a driver it lies still and is not active.</summary>
public sealed class Tracked
{
    private static readonly Tracked[] Parts = [.. Enum.GetValues<TrackedPart>().Select(part => new Tracked(part))];
    private static readonly List<TrackedPose> Followers = [];
    private static readonly List<RayInteractor> Rays = [];

    private readonly TrackedPart part;
    private readonly Switches buttons = new(3);

    private Tracked(TrackedPart part) => this.part = part;

    public static Tracked Get(TrackedPart part) => Parts[(int)part];

    /// <summary>Who speaks to the device: a real driver or a <see cref="SimulatedDevice"/>.</summary>
    public ITracked? Driver { get; set; }

    /// <summary>False while there is none, or it is switched off or out of sight; its place is then the last one known.</summary>
    public bool Active { get; private set; }

    /// <summary>Metres in the space of its tracking system.</summary>
    public Vector3 Position { get; private set; }

    public Quaternion Rotation { get; private set; } = Quaternion.Identity;

    /// <summary>Where the hand holds it, seen from where it points; none where both are one.</summary>
    public (Vector3 Place, Quaternion Turn)? Grip => Active ? Driver?.Held : null;

    /// <summary>The ray by which it meets things, where that is not the one along which it points: whoever plays it with the mouse meets what he sees.</summary>
    public Ray? Sight => Active ? Driver?.Sight : null;

    public bool Held(int button) => buttons.Held(button);

    /// <summary>Went down in this frame.</summary>
    public bool Pressed(int button) => buttons.Pressed(button);

    public bool Released(int button) => buttons.Released(button);

    /// <summary>From 0 to 1 for a key, from -1 to 1 for a stick such as "Primary2DAxis_Vertical"; 0 for what the device has not.</summary>
    public float Axis(string name) => Active ? Driver?.Axis(name) ?? 0 : 0;

    public void Vibrate(int mode)
    {
        if (Active) Driver?.Vibrate(mode);
    }

    internal static void BeginFrame()
    {
        foreach (var part in Parts) part.Read();
        World.Collect(Followers);
        foreach (var follower in Followers) follower.Follow();
        World.Collect(Rays);
        foreach (var ray in Rays) ray.Aim();
    }

    internal static void Reset()
    {
        Followers.Clear();
        Rays.Clear();
        foreach (var part in Parts)
        {
            (part.Driver, part.Active, part.Position, part.Rotation) = (null, false, default, Quaternion.Identity);
            part.buttons.Clear();
        }
    }

    private void Read()
    {
        buttons.BeginFrame();
        try
        {
            Driver?.Read();
            Active = Driver is { Active: true };
            if (Active) (Position, Rotation) = (Driver!.Position, Driver.Rotation);
            for (var i = 0; i < 3; i++) buttons.Turn(i, Active && Driver!.Button(i));
        }
        catch (Exception e)
        {
            Log.Error($"The driver of {part} failed and is left out from now on", e, Driver);
            Driver = null;
        }
    }
}
