using System.Numerics;
using Engine.Animation.Tweens;
using Engine.Interface;
using Engine.Physics;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>A setting of canvases; nothing acts on it.</summary>
public enum CanvasVisibleType { ShowAlways, ShowHideByMenuBtn, ShowByMenuBtnDelayHide }

/// <summary>
/// Says where a canvas is shown, and places those that float before the view: as near as the scene leaves room, and as
/// large as a fixed share of what can be seen there.
/// </summary>
public sealed class CanvasShowCtrl : Component
{
    private const float Nearest = 0.5f, Farthest = 1.5f;

    /// <summary>How much nearer than what stands behind them they float.</summary>
    private const float Before = 0.8f;

    /// <summary>What stands nearer than this stands before them.</summary>
    internal const float LeastRoom = Nearest / Before;

    /// <summary>From so many times their distance on, the learner has left the canvases behind.</summary>
    private const float LeftBehind = 2;

    /// <summary>How many degrees aside, and above or below, a window is noticed: a little more than any stands off when the canvases were just placed.</summary>
    private const float SeenAside = 35, SeenAbove = 25;

    /// <summary>The share of the visible height that a canvas before the view fills.</summary>
    public static float scaleFactor = 0.9f;

    // One place for all canvases: it is worked out once a frame, not once a canvas.
    private static float distanceAwayHead;
    private static (Vector3 Place, Quaternion Turn, float Scale)? ahead;

    public UIShowType myShowType;
    public CanvasVisibleType myCanvasStatus;

    private Canvas? canvas;
    private (SceneObject From, float Scale, Vector3 Place, Vector3 Turn)? hanging;

    /// <summary>Lets the canvas go with a hand or a display, though it stays where it is in the tree.</summary>
    public void HangFrom(SceneObject from, float scale, Vector3 place, Vector3 turn)
    {
        hanging = (from, scale, place, turn);
        // What stands there would hide half of it.
        if (canvas != null) canvas.AlwaysInFront = true;
        OnLateUpdate();
    }

    protected override void OnLateUpdate()
    {
        if (hanging is not var (from, scale, place, turn) || from == null) return;
        Owner.LocalScale = new(scale * from.WorldScale.X / Above);
        Owner.SetPose(from.PointToWorld(place), from.Rotation * Angles.FromEuler(turn));
    }

    private float Above => Owner.Parent == null ? 1 : MathF.Max(Owner.Parent.WorldScale.X, 1e-6f);

    protected override void OnWake()
    {
        canvas = Owner.Get<Canvas>();
    }

    protected override void OnStart()
    {
        if (canvas == null || !CtrllerManager.TryGetRig(out var rig) || myShowType is UIShowType.ScreenSpace or UIShowType.AtWorldPos || Owner.Get<Rect>() is not { } rect) return;
        rect.SetSize(SizeOf(rig, canvas));
        UpdateCanvasPoseAheadView(true);
    }

    private static Vector2 SizeOf(Ctrller rig, Canvas? canvas)
    {
        var screen = canvas != null ? canvas.UnitsOnScreen : new Vector2(1920, 1080);
        return new(rig.fixedUIWidth > 0 ? rig.fixedUIWidth : screen.X, rig.fixedUIHeight > 0 ? rig.fixedUIHeight : screen.Y);
    }

    protected override void OnEnable()
    {
        if (!IsLeftToPen) UpdateCanvasPoseAheadView(true);
    }

    protected override void OnUpdate()
    {
        if (myShowType != UIShowType.AheadOfView || IsLeftToPen) return;
        if (!CtrllerManager.TryGetRig(out var rig) || CtrllerManager.instance!.vrUIShowTypeAtFirst != UIShowType.At2ndHand) return;
        CalCanvasDistanceAheadView(rig);
        UpdateCanvasPoseAheadView(true);
    }

    /// <summary>The display with the light pen places its own canvases.</summary>
    private bool IsLeftToPen => myShowType == UIShowType.AheadOfView && CtrllerManager.instance != null
        && CtrllerManager.instance.Device.HasPen;

    /// <summary>Works out where before the view canvases have room, and how large they are there.</summary>
    public static void CalCanvasDistanceAheadView(Ctrller rig)
    {
        if (rig.head == null) return;
        var eye = rig.head.Carrier;
        var camera = rig.head.myMainCam;
        var (opening, share) = camera == null ? (0.41421357f, 1.5f) : (camera.HalfHeight, scaleFactor);
        // Nearer with a wide view, so that the canvas looks as large.
        if (distanceAwayHead == 0) distanceAwayHead = Math.Clamp(Farthest * 0.8f * 0.414f / opening, Nearest, Farthest);
        // Whoever is made small, to see things large, has everything about him smaller.
        var (size, grown) = (SizeOf(rig, null), MathF.Max(eye.WorldScale.Z, 1e-3f));
        var free = Free(rig.Owner.Root, eye, new Vector2(size.X / size.Y, 1) * opening * share) / grown;
        if (float.IsFinite(free)) distanceAwayHead = Math.Clamp(free * Before, Nearest, Farthest);
        ahead = (eye.PointToWorld(new(rig.fixedUIXPosOffset, rig.fixedUIYPosOffset, distanceAwayHead)), Angles.LookAlong(eye.Forward, Vector3.UnitY),
            distanceAwayHead * opening * 2 * share / size.Y * grown);
    }

    /// <summary>
    /// How far ahead nothing stands before a canvas. It looks as large at any distance, so its edges are seen in the same
    /// directions: what is found does not depend on where it stands now, and it never jumps to and fro.
    /// </summary>
    /// <param name="half">Half its size where it is 1 away.</param>
    internal static float Free(SceneObject rig, SceneObject eye, Vector2 half)
    {
        var free = float.PositiveInfinity;
        for (var x = -2; x <= 2; x++)
            for (var y = -1; y <= 1; y++)
            {
                var way = eye.Forward + eye.Right * (x * half.X / 2) + eye.Up * (y * half.Y);
                if (Colliders.Raycast(new(eye.Position, Vector3.Normalize(way)), out var hit, 100, Layers.AllBut(Layers.GeneralCtrller), triggers: false) && hit.Object.Root != rig)
                    free = MathF.Min(free, Vector3.Dot(hit.Point - eye.Position, eye.Forward));
            }
        return free;
    }

    /// <summary>Puts the canvas before the view: at once, or gliding there in half a second.</summary>
    public void UpdateCanvasPoseAheadView(bool immediately)
    {
        if (canvas == null || myShowType != UIShowType.AheadOfView || ahead is not var (place, turn, scale)) return;
        // A model that was opened stands nearer than the bar with which it is closed.
        canvas.AlwaysInFront = true;
        var local = scale / Above;
        if (immediately || !Owner.ActiveInHierarchy)
        {
            Tween.StopAll(Owner);
            Owner.LocalScale = new(local);
            Owner.SetPose(place, turn);
        }
        else
        {
            Tween.Position(Owner, place, 0.5f);
            Tween.Scale(Owner, local, 0.5f);
            Tween.Euler(Owner, Angles.ToEuler(turn), 0.5f);
        }
    }

    /// <summary>Whether the view has turned or gone so far away that the canvases should follow. They count as where they are heading.</summary>
    public static bool JudgeOffsetAhead(Ctrller? rig)
    {
        if (rig == null || rig.head == null || rig.head.myMainCam == null || ahead is not var (place, _, _)) return false;
        var eye = rig.head.myMainCam.Owner;
        return Maths.Angle(place - eye.Position, eye.Forward) >= 45
            || Vector3.Distance(place, eye.Position) > distanceAwayHead * MathF.Max(eye.WorldScale.Z, 1e-3f) * LeftBehind;
    }

    /// <summary>Whether the learner notices what has opened. What does not float before him is left where it is.</summary>
    internal static bool IsInSight(Ctrller rig, SceneObject window)
    {
        if (rig.head == null || !window.GetAllAbove<CanvasShowCtrl>().Exists(static placement => placement.myShowType == UIShowType.AheadOfView)) return true;
        // Some fill their canvas, and only a part of them is drawn.
        if (window.GetBelow<Box>() is not { } drawn || drawn.Owner.Get<Rect>() is not { } rect) return true;
        var (lower, _, upper, _) = rect.WorldCorners;
        var place = rig.head.Carrier.PointToLocal((lower + upper) / 2);
        return MathF.Abs(float.RadiansToDegrees(MathF.Atan2(place.X, place.Z))) < SeenAside
            && MathF.Abs(float.RadiansToDegrees(MathF.Atan2(place.Y, new Vector2(place.X, place.Z).Length()))) < SeenAbove;
    }

    internal static void Reset() => (distanceAwayHead, ahead) = (0, null);
}
