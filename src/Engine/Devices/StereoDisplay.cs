using System.Numerics;
using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Devices;

/// <summary>
/// A stereoscopic display that is watched through tracked glasses. Its glass is the <see cref="ViewWindow"/>; the eye
/// stands before it as the learner's does before the real one. Both eyes' pictures lie side by side, in the shape of the glass.
/// </summary>
[RunOrder(1000)]
public sealed class StereoDisplay : Component
{
    private const float BetweenEyes = 0.065f;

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

    /// <summary>Between the eyes. Switched off it still tells how the scene is seen.</summary>
    [Authored] public Camera? DisplayCamera { get; set; }

    /// <summary>The share of the way from the eye to the glass on which nothing is drawn.</summary>
    public float Clear { get; set; }

    /// <summary>One for each eye, the left one first.</summary>
    [Authored] public List<Camera> EyeCameras { get; set; } = [];

    /// <summary>Where the eye is before the middle of the glass, in metres of the real display.</summary>
    public static Vector3 EyePlace => Tracked.Get(TrackedPart.PenGlasses) is { Active: true } glasses ? glasses.Position : UsualEye;

    /// <summary>How many metres of the scene a metre before the display stands for, whatever the window hangs from.</summary>
    public float Scale => Window == null ? 1 : Window.ViewerScale * (Window.Owner.Parent == null ? 1 : Window.Owner.Parent.WorldScale.X);

    protected internal override void OnLateUpdate() => Place();

    /// <summary>Brings the eyes to where they are before the glass. For those who move that late in the frame.</summary>
    public void Place()
    {
        if (Window == null || Eye == null) return;
        var glass = Window.Owner;
        var (eye, scale) = (EyePlace, Scale);
        Eye.SetPose(glass.Position + Vector3.Transform(eye * scale, glass.Rotation), glass.Rotation);
        var near = MathF.Max(0.01f, -eye.Z * scale * Clear);
        if (DisplayCamera != null) DisplayCamera.OwnProjection = Through(eye, scale, near, DisplayCamera.Far);
        for (var i = 0; i < EyeCameras.Count; i++)
        {
            var aside = new Vector3((i - (EyeCameras.Count - 1) / 2f) * BetweenEyes, 0, 0);
            var camera = EyeCameras[i];
            camera.Owner.SetPose(Eye.Position + Vector3.Transform(aside * scale, glass.Rotation), glass.Rotation);
            (camera.OwnProjection, camera.Near) = (Through(eye + aside, scale, near, camera.Far), near);
            camera.Viewport = PictureOf(i, EyeCameras.Count);
        }
    }

    /// <summary>The part of the screen that shows what one eye sees, as shares of it: never stretched, with dark beside it.</summary>
    public static Vector4 PictureOf(int eye, int eyes)
    {
        var room = new Vector2(Screen.Width / (float)eyes, Screen.Height);
        var size = Size * MathF.Min(room.X / Size.X, room.Y / Size.Y);
        return new((eye * room.X + (room.X - size.X) / 2) / Screen.Width, (1 - size.Y / Screen.Height) / 2, size.X / Screen.Width, size.Y / Screen.Height);
    }

    /// <summary>The eye on whose picture a point of the screen lies, if any.</summary>
    public Camera? EyeUnder(Vector2 point)
    {
        var share = point / Screen.Size;
        return EyeCameras.Find(camera => camera.IsActiveAndEnabled && share.X >= camera.Viewport.X && share.X < camera.Viewport.X + camera.Viewport.Z
            && share.Y >= camera.Viewport.Y && share.Y < camera.Viewport.Y + camera.Viewport.W);
    }

    /// <summary>The place of the glass, in metres from its middle, that a point of the screen shows.</summary>
    public static Vector2 OnGlass(Vector2 point)
    {
        var picture = PictureOf(point.X < Screen.Width / 2f ? 0 : 1, 2);
        var share = (point / Screen.Size - new Vector2(picture.X, picture.Y)) / new Vector2(picture.Z, picture.W);
        return (Vector2.Clamp(share, default, Vector2.One) - new Vector2(0.5f)) * Size;
    }

    private static Matrix4x4? Through(Vector3 eye, float scale, float near, float far)
    {
        var half = new Vector3(Size / 2, 0);
        return Camera.Through((-half - eye) * scale, (half with { Y = -half.Y } - eye) * scale, (half with { X = -half.X } - eye) * scale, far, near);
    }
}

/// <summary>The glass of a stereoscopic display within the scene: what lies on it is shown without parallax.</summary>
public sealed class ViewWindow : Component
{
    /// <summary>How many metres of the scene a metre before the display stands for: the eye moves away as it grows.</summary>
    [Authored] public float ViewerScale { get; set; } = 1;
}
