using System.Numerics;
using Engine.Base;
using Engine.Scenes;

namespace Engine.Rendering;

public enum ClearKind
{
    /// <summary>Fills its part of the screen with the background first.</summary>
    Background,

    /// <summary>Draws over what other cameras drew, as if that were far away.</summary>
    Depth,

    /// <summary>Draws among what other cameras drew.</summary>
    Nothing,
}

/// <summary>
/// An eye in the scene. It sees along its forward axis. A camera that is switched off draws nothing, yet answers every
/// question: it can mark a view to go to.
/// </summary>
public sealed class Camera : Component
{
    internal static readonly List<Camera> Seeing = [];

    /// <summary>The vertical opening in degrees.</summary>
    [Authored] public float FieldOfView { get; set; } = 60;

    /// <summary>
    /// How wide, by its height, a picture the field of view is meant for. A narrower one shows as much from side to side, down
    /// to a square, and more above and below. With 0 all show as much from top to bottom.
    /// </summary>
    public float MeantFor { get; set; }
    [Authored] public float Near { get; set; } = 0.01f;
    [Authored] public float Far { get; set; } = 500;

    /// <summary>How much wider its picture is shown than it is drawn: 2 for half a screen that a projector spreads over the whole.</summary>
    [Authored] public float Spread { get; set; } = 1;

    /// <summary>Its part of the screen as shares of it: left, bottom, width, height.</summary>
    [Authored] public Vector4 Viewport { get; set; } = new(0, 0, 1, 1);

    /// <summary>
    /// Where its picture shows what lies straight ahead: 0 in the middle, 1 at the right and the upper edge. The picture slides
    /// there, nothing is seen from another side.
    /// </summary>
    public Vector2 Aim { get; set; }

    /// <summary>The layers whose objects it shows.</summary>
    [Authored] public LayerMask Mask { get; set; } = new(Layers.All);
    [Authored] public ClearKind Clear { get; set; }
    [Authored] public Color Background { get; set; } = new(0.83f, 0.86f, 0.86f);

    /// <summary>Cameras with higher numbers draw later.</summary>
    [Authored] public float Order { get; set; }

    /// <summary>How well it draws; without one, as well as the machine can.</summary>
    [Authored] public CameraQuality? Quality { get; set; }

    /// <summary>
    /// The camera draws into this picture and not onto the screen, whose pixels are then the picture's. Whatever shows the
    /// picture shows what the camera sees.
    /// </summary>
    public Texture? DrawsInto { get; set; }

    internal CameraPicture? Drawing;

    /// <summary>
    /// Replaces the one made from the field of view. It is written for a view along -z with depths from -1 to 1, and for
    /// points as rows, as System.Numerics has it (so the -1 stands in M34).
    /// </summary>
    public Matrix4x4? OwnProjection { get; set; }

    /// <summary>
    /// What an eye sees through a pane, to be used as <see cref="OwnProjection"/> by a camera that looks straight on to it. The
    /// corners are given as seen from the eye; there is none for an eye in the plane of the pane or behind it.
    /// </summary>
    public static Matrix4x4? Through(Vector3 lowerLeft, Vector3 lowerRight, Vector3 upperLeft, float far, float near = 0.01f)
    {
        var (right, up) = (Maths.Normalize(lowerRight - lowerLeft), Maths.Normalize(upperLeft - lowerLeft));
        var distance = Vector3.Dot(lowerLeft, Maths.Normalize(Vector3.Cross(right, up)));
        if (distance < 1e-4f) return null;
        var scale = near / distance;
        var (l, r) = (Vector3.Dot(right, lowerLeft) * scale, Vector3.Dot(right, lowerRight) * scale);
        var (b, t) = (Vector3.Dot(up, lowerLeft) * scale, Vector3.Dot(up, upperLeft) * scale);
        return new(
            2 * near / (r - l), 0, 0, 0,
            0, 2 * near / (t - b), 0, 0,
            (r + l) / (r - l), (t + b) / (t - b), (far + near) / (near - far), -1,
            0, 0, 2 * far * near / (near - far), 0);
    }

    /// <summary>Draws two pictures side by side, one an eye.</summary>
    [Authored] public bool Stereo { get; set; }

    /// <summary>How far apart the eyes are, in the camera's own metres: a viewer made large has them farther apart. A negative number swaps them.</summary>
    [Authored] public float StereoSeparation { get; set; } = 0.07f;

    /// <summary>At this distance both eyes see a thing at the same place of the screen.</summary>
    [Authored] public float StereoConvergence { get; set; } = 1.8f;

    /// <summary>Projections of the eyes' own, written like <see cref="OwnProjection"/>.</summary>
    public Matrix4x4? LeftProjection { get; set; }
    public Matrix4x4? RightProjection { get; set; }

    /// <summary>The first one that is switched on and tagged "MainCamera".</summary>
    public static Camera? Main
    {
        get
        {
            foreach (var camera in Seeing) if (camera.Owner.Tag == "MainCamera") return camera;
            return null;
        }
    }

    /// <summary>Width by height of its picture.</summary>
    public float Aspect => Spread * MathF.Max(Viewport.Z * Sheet.X, 1) / MathF.Max(Viewport.W * Sheet.Y, 1);

    /// <summary>Half of what it shows from top to bottom where that is 1 away.</summary>
    public float HalfHeight => MathF.Tan(float.DegreesToRadians(FieldOfView) / 2) * MathF.Max(1, MeantFor / MathF.Max(1, Aspect));

    private Vector2 Sheet => DrawsInto is { } picture ? new(picture.Width, picture.Height) : Screen.Size;

    /// <summary>The half line that begins at the eye and runs through a point of the screen (real pixels, origin lower left).</summary>
    public Ray ScreenToRay(Vector2 point)
    {
        var view = MakeView();
        var place = ToClip(point, view);
        var near = Unproject(new(place, -1), view);
        var along = Unproject(new(place, 0.9f), view) - near;
        return new(near, Vector3.Normalize(along));
    }

    /// <summary>The place in the world behind a point of the screen; z is the depth along the camera's forward axis.</summary>
    public Vector3 ScreenToWorld(Vector3 point)
    {
        var view = MakeView();
        var ray = ScreenToRay(new(point.X, point.Y));
        return ray.At((point.Z - view.Depth(ray.Origin)) / MathF.Max(Vector3.Dot(ray.Direction, view.Forward), 1e-6f));
    }

    /// <summary>Where a place appears on the screen, with its depth along the camera's forward axis; behind the eye that is negative.</summary>
    public Vector3 WorldToScreen(Vector3 point)
    {
        var view = MakeView();
        var clip = Vector4.Transform(new Vector4(point, 1), view.WorldToClip);
        var w = MathF.Abs(clip.W) < 1e-6f ? 1e-6f : clip.W;
        return new(view.X + (clip.X / w + 1) / 2 * view.Width, view.Y + (clip.Y / w + 1) / 2 * view.Height, view.Depth(point));
    }

    protected internal override void OnEnable() => Seeing.Add(this);

    protected internal override void OnDisable()
    {
        Seeing.Remove(this);
        Drawing?.Dispose();
    }

    /// <param name="eye">-1 for the left eye, 1 for the right one, 0 for the only one.</param>
    /// <param name="scale">The picture's pixels a pixel of the screen.</param>
    internal CameraView MakeView(int eye = 0, float scale = 1)
    {
        var sheet = Sheet * scale;
        float left = Viewport.X * sheet.X, bottom = Viewport.Y * sheet.Y;
        float right = left + Viewport.Z * sheet.X, top = bottom + Viewport.W * sheet.Y;
        var middle = (left + right) / 2;
        if (eye < 0) right = middle;
        if (eye > 0) left = middle;
        var (x, y) = ((int)MathF.Round(left), (int)MathF.Round(bottom));
        var aside = eye * StereoSeparation / 2;
        var own = (eye < 0 ? LeftProjection : eye > 0 ? RightProjection : null) ?? OwnProjection;
        var projection = own is { } given
            ? Matrix4x4.CreateScale(1, 1, -1) * given
            : CameraView.Perspective(HalfHeight, Aspect, MathF.Max(Near, 1e-4f), MathF.Max(Far, Near + 0.01f));
        // Each eye looks straight on through a window that is moved aside: turned eyes would tilt the picture.
        if (own is null && eye != 0) projection.M31 += aside / MathF.Max(StereoConvergence, 0.01f) * projection.M11;
        if (own is null) (projection.M31, projection.M32) = (projection.M31 + Aim.X, projection.M32 + Aim.Y);
        return new(Owner.Position + Owner.Right * (aside * Owner.WorldScale.X), Owner.Rotation, projection, x, y,
            Math.Max(1, (int)MathF.Round(right) - x), Math.Max(1, (int)MathF.Round(top) - y));
    }

    private static Vector2 ToClip(Vector2 point, in CameraView view) =>
        new((point.X - view.X) / view.Width * 2 - 1, (point.Y - view.Y) / view.Height * 2 - 1);

    private static Vector3 Unproject(Vector3 clip, in CameraView view)
    {
        if (!Matrix4x4.Invert(view.WorldToClip, out var back)) return view.Eye;
        var point = Vector4.Transform(new Vector4(clip, 1), back);
        return new Vector3(point.X, point.Y, point.Z) / point.W;
    }
}
