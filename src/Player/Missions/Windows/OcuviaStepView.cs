using System.Numerics;
using Engine.Interface;
using Engine.Physics;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Missions;

/// <summary>
/// Places windows and objects of a mission where the learner at the stereoscopic display with light pen sees them best: on
/// the way from the eye to the screen, turned like the screen, and as high as a fixed share of what can be seen there. On
/// other hardware nothing happens, and the answer is false.
/// </summary>
public static class OcuviaStepView
{
    /// <summary>How far from the eye to the screen things stand.</summary>
    public const float Along = 0.72f;

    /// <summary>The share of the visible height that windows fill, and that objects and windows of their own do.</summary>
    public const float WindowShare = 0.58f, ObjectShare = 0.78f;

    private const float RoomShare = 0.82f, UsualHeight = 720, Near = 0.8f;

    public static bool Active() =>
        CtrllerManager.instance != null && CtrllerManager.instance.Device.HasPen && CtrllerManager.TryGetHead(out _);

    /// <summary>Where the eye and the screen are in the world, and how much of the world the screen is high.</summary>
    public static bool TryFrame(out Vector3 eye, out Vector3 plane, out Quaternion rotation, out float visibleHeight)
    {
        (eye, plane, rotation, visibleHeight) = (default, default, Quaternion.Identity, 0);
        return Active() && CtrllerManager.TryGetHead(out var head) && head.TryGetOcuviaViewFrame(out eye, out plane, out rotation, out visibleHeight);
    }

    /// <summary>Whether the canvas around it is kept before the view anyway.</summary>
    public static bool HeldByAdaptedCanvas(SceneObject? target) =>
        target != null && Active() && target.GetAbove<Canvas>() is { } canvas && IsAhead(canvas.Owner);

    public static bool PlaceRect(Rect? rect, float along, float heightFraction)
    {
        if (rect == null || !Place(rect.Owner, along, out var visible)) return false;
        var height = MathF.Abs(rect.Size.Y) is >= 1 and var own ? own : UsualHeight;
        var above = rect.Above != null ? MathF.Abs(rect.Above.Owner.WorldScale.Y) : 1;
        var scale = visible * heightFraction / height / (above < 1e-6f ? 1 : above);
        if (scale > 1e-8f && float.IsFinite(scale)) rect.Owner.LocalScale = new(scale);
        return true;
    }

    /// <param name="authoredScale">The object's scale in the scene, at which it is measured.</param>
    public static bool PlaceObject(SceneObject? target, float along, float heightFraction, float authoredScale)
    {
        if (target == null || !Place(target, along, out var visible)) return false;
        if (!float.IsFinite(authoredScale) || authoredScale < 1e-4f) authoredScale = 1;
        target.LocalScale = new(authoredScale);
        var height = MeasureHeight(target) is >= 1e-4f and var measured ? measured : 1.6f * authoredScale;
        var scale = authoredScale * visible * heightFraction / height;
        if (float.IsFinite(scale)) target.LocalScale = new(Math.Clamp(scale, 0.001f, 20));
        return true;
    }

    /// <summary>Places without changing the size.</summary>
    public static bool MoveIntoView(SceneObject? target, float along) => target != null && Place(target, along, out _);

    /// <summary>How high everything is that can be seen or touched, in the world.</summary>
    public static float MeasureHeight(SceneObject target)
    {
        var bounds = default(Bounds);
        foreach (var renderer in target.GetAllBelow<Renderer>())
            if (renderer.Enabled) bounds = bounds.Union(renderer.Bounds);
        foreach (var collider in target.GetAllBelow<Collider>())
            if (collider.Enabled) bounds = bounds.Union(collider.Bounds);
        return bounds.Size.Y;
    }

    /// <summary>Lets a canvas of the scene float before the view. Pens reach it there without anything more.</summary>
    public static void AdaptRefCanvas(Canvas? canvas)
    {
        if (canvas == null || !Active()) return;
        canvas.Owner.GetOrAdd<CanvasShowCtrl>().myShowType = UIShowType.AheadOfView;
        canvas.InWorld = true;
    }

    /// <summary>Makes a window that a step has just opened no larger than the room it has.</summary>
    public static void FitGeneratedWindow(Rect? window)
    {
        if (window == null || !Active()) return;
        var above = window.Above;
        if (above == null)
        {
            PlaceRect(window, Along, ObjectShare);
            return;
        }
        if (above.Owner.Get<Canvas>() is not null && IsAhead(above.Owner)) return;
        if (above.Size.Y < 1 || window.Size.Y < 1) Layouts.Rebuild(window);
        var (room, size) = (above.Size * RoomShare, window.Size);
        if (above.Size.Y < 1 || size.Y < 1) return;
        var scale = room.Y / size.Y;
        if (size.X > 1 && above.Size.X > 1) scale = MathF.Min(scale, room.X / size.X);
        if (scale < 1) window.Owner.LocalScale = new(scale);
        // By their middles, wherever the window is held.
        var height = size.Y * MathF.Abs(window.Owner.LocalScale.Y);
        var limit = MathF.Max(0, (room.Y - height) / 2);
        var middle = window.Owner.LocalPosition.Y + (0.5f - window.Pivot.Y) * height - (above.LocalMin.Y + above.LocalMax.Y) / 2;
        window.Offset += new Vector2(0, Math.Clamp(middle, -limit, limit) - middle);
    }

    /// <summary>
    /// Keeps the mission window, or the one that holds step windows, before the learner; for every frame in which it can be seen.
    /// On a canvas that lies on the display's glass it stands as before any screen: made smaller, nobody could read it.
    /// </summary>
    public static void KeepInView(Rect window)
    {
        var own = window.Owner;
        if (HeldByAdaptedCanvas(own)) return;
        if (Active())
        {
            if (window.Above == null) PlaceRect(window, Along, WindowShare);
        }
        else if (CtrllerManager.instance != null && CtrllerManager.instance.screenType == ScreenType.VRPNScreen && CtrllerManager.TryGetHead(out var head))
        {
            var eye = head.Owner.Position;
            own.Position = head.Owner.Parent != null ? Vector3.Lerp(eye, head.Owner.Parent.Position, Near) : eye;
            // It is nearer than the bars, and as large as they look: otherwise it covers them.
            if (own.LocalScale.X != Near) own.LocalScale = new(Near);
        }
        else if (own.GetAbove<Canvas>() is { } canvas)
        {
            var local = window.Above != null ? window.Above.Owner.PointToLocal(canvas.Owner.Position) : default;
            // Writing the same place again would cost a layout.
            if (Vector2.DistanceSquared(new(local.X, local.Y), new(own.LocalPosition.X, own.LocalPosition.Y)) > 0.01f) own.LocalPosition = local with { Z = 0 };
        }
    }

    private static bool IsAhead(SceneObject canvas) => canvas.Get<CanvasShowCtrl>() is { myShowType: UIShowType.AheadOfView };

    /// <param name="visibleHeight">What can be seen at that place.</param>
    private static bool Place(SceneObject target, float along, out float visibleHeight)
    {
        var placed = TryFrame(out var eye, out var plane, out var rotation, out visibleHeight);
        if (!placed) return false;
        along = Math.Clamp(along, 0.25f, 0.9f);
        visibleHeight *= along;
        target.SetPose(Vector3.Lerp(eye, plane, along), rotation);
        return true;
    }
}
