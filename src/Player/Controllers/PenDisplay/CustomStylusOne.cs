using System.Numerics;
using Engine.Devices;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Controllers;

public enum OcuviaPenButton { Mid, Left, Right }

public delegate void StylusEventHandler(OcuviaPenButton button);

/// <summary>The light pen of a stereoscopic display: where it is in the scene, and what its buttons do.</summary>
public sealed class CustomStylusOne : Component
{
    public static CustomStylusOne? Instance => World.Latest<CustomStylusOne>();

    /// <summary>Told when a button goes down, in every frame while it is held, and when it goes up.</summary>
    [NotAuthored] public StylusEventHandler? stylusButtonPressed, stylusButton, stylusButtonReleased;

    /// <summary>The space in which the pen is tracked; the display's eye if not set, or else the other one.</summary>
    public SceneObject? poseSpace, fallbackPoseSpace;

    /// <summary>Switches off the pointer that the scene's own pen may have.</summary>
    public bool suppressBuiltinStylusPointer = true;

    public DisplayPen? StylusManager { get; private set; }
    public bool HasPose { get; private set; }
    public Vector3 TrackingPosition { get; private set; }
    public Quaternion TrackingRotation { get; private set; } = Quaternion.Identity;
    public Vector3 WorldPosition { get; private set; }
    public Quaternion WorldRotation { get; private set; } = Quaternion.Identity;
    public Vector3 WorldDirection => Vector3.Transform(Vector3.UnitZ, WorldRotation);

    private readonly bool[] held = new bool[3], blocked = new bool[3];
    private long refreshedFrame = -1;

    private static Tracked Pen => Tracked.Get(TrackedPart.Pen);

    protected override void OnStart()
    {
        BindManager();
        if (!suppressBuiltinStylusPointer) return;
        foreach (var input in World.All<DisplayPenInput>(inactiveToo: true))
        {
            if (input.Pointer != null) input.Pointer.Enabled = false;
            input.Enabled = false;
        }
        foreach (var pen in World.All<DisplayPen>(inactiveToo: true))
        {
            foreach (var line in pen.Owner.GetAllBelow<LineRenderer>(inactiveToo: true)) line.Enabled = false;
            foreach (var pointer in pen.Owner.GetAllBelow<DisplayPenPointer>(inactiveToo: true)) pointer.Enabled = false;
        }
    }

    private void BindManager()
    {
        if (StylusManager == null) StylusManager = World.First<DisplayPen>();
        if (StylusManager == null) StylusManager = new SceneObject("OcuviaStylus", Owner).Add<DisplayPen>();
    }

    /// <summary>Reads the pen; whoever needs it in a frame may ask.</summary>
    public void Refresh()
    {
        if (refreshedFrame == Engine.Base.Time.Frame) return;
        refreshedFrame = Engine.Base.Time.Frame;
        BindManager();
        var had = HasPose;
        HasPose = Pen.Active;
        if (HasPose)
        {
            (TrackingPosition, TrackingRotation) = (Pen.Position, Pen.Rotation);
            Place();
        }
        for (var i = 0; i < 3; i++)
        {
            var down = HasPose && Pen.Held(i);
            // A pen that comes back with its button down has not been pressed.
            blocked[i] = down && (blocked[i] || !had);
            Turn((OcuviaPenButton)i, down && !blocked[i]);
        }
    }

    /// <summary>Brings the pen to where it is in the scene, which may have moved since.</summary>
    public void Place()
    {
        if (!HasPose) return;
        var display = StereoDisplay.Current;
        var space = poseSpace != null ? poseSpace : display != null && display.DisplayCamera != null ? display.DisplayCamera.Owner : fallbackPoseSpace;
        (WorldPosition, WorldRotation) = space == null ? (TrackingPosition, TrackingRotation) : (space.PointToWorld(TrackingPosition), space.Rotation * TrackingRotation);
        if (StylusManager != null) StylusManager.Owner.SetPose(WorldPosition, WorldRotation);
    }

    private void Turn(OcuviaPenButton button, bool down)
    {
        var before = held[(int)button];
        held[(int)button] = down;
        if (down && !before) stylusButtonPressed?.Invoke(button);
        if (down) stylusButton?.Invoke(button);
        else if (before) stylusButtonReleased?.Invoke(button);
    }

    public bool GetButton(OcuviaPenButton button) => (uint)button < 3 && held[(int)button];

    /// <summary>Shakes the pen.</summary>
    public void Vibrate(int mode) => Pen.Vibrate(mode);
}
