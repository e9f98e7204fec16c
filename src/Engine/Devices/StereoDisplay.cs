using System.Numerics;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Devices;

/// <summary>
/// A stereoscopic display that is watched through tracked glasses. Its glass is the <see cref="ViewWindow"/>; the eye
/// stands before it as the learner's does before the real one.
/// </summary>
[RunOrder(1000)]
public sealed class StereoDisplay : Component
{
    /// <summary>Where the eye is taken to be when the glasses are not seen.</summary>
    private static readonly Vector3 UsualEye = new(0, 0, -0.7f);

    /// <summary>The one in the scene, if any.</summary>
    public static StereoDisplay? Current => World.First<StereoDisplay>();

    /// <summary>Width and height of the glass in metres.</summary>
    public static Vector2 Size { get; set; } = new(0.62f, 0.349f);

    public static Vector2 Resolution { get; set; } = new(1920, 1080);

    [Authored] public ViewWindow? Window { get; set; }

    /// <summary>The object that is the viewer's eye; it carries the cameras.</summary>
    [Authored] public SceneObject? Eye { get; set; }

    [Authored] public Camera? DisplayCamera { get; set; }

    /// <summary>One for each eye.</summary>
    [Authored] public List<Camera> EyeCameras { get; set; } = [];

    protected internal override void OnLateUpdate()
    {
        if (Window == null || Eye == null) return;
        var glasses = Tracked.Get(TrackedPart.PenGlasses);
        var place = Window.Owner;
        var eye = (glasses.Active ? glasses.Position : UsualEye) * Window.ViewerScale;
        Eye.SetPose(place.Position + place.DirectionToWorld(eye), place.Rotation);
    }
}

/// <summary>The glass of a stereoscopic display within the scene: what lies on it is shown without parallax.</summary>
public sealed class ViewWindow : Component
{
    /// <summary>How many metres of the scene a metre before the display stands for: the eye moves away as it grows.</summary>
    [Authored] public float ViewerScale { get; set; } = 1;
}
