using Engine.Scenes;

namespace Engine.Devices;

/// <summary>The pen of a stereoscopic display as an object of the scene, which whoever uses the pen puts in its place.</summary>
public sealed class DisplayPen : Component
{
    /// <summary>Its place before the display and its buttons: middle, left, right.</summary>
    public Tracked Device => Tracked.Get(TrackedPart.Pen);
}

/// <summary>Marks an object that a scene made for the display gives the pen's own input; a rig with a hand of its own switches it off.</summary>
public sealed class DisplayPenInput : Component
{
    [Authored] public DisplayPenPointer? Pointer { get; set; }
}

/// <summary>Marks the pen's own ray, which a rig that draws another one switches off.</summary>
public sealed class DisplayPenPointer : Component;
