using System.Numerics;
using Engine.Animation.Tweens;
using Engine.Base;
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

    /// <summary>The share of the visible height that a canvas before the view fills.</summary>
    public static float scaleFactor = 0.9f;

    // One distance and size for all canvases: they are worked out once a frame, not once a canvas.
    private static float canvasWidth, canvasHeight, scaleValue, distanceAwayHead;
    private static SceneObject? camTran;
    private static Vector3 curPos;

    public UIShowType myShowType;
    public CanvasVisibleType myCanvasStatus;

    private Canvas? canvas;

    protected override void OnWake()
    {
        canvas = Owner.Get<Canvas>();
    }

    protected override void OnStart()
    {
        if (canvas == null || !CtrllerManager.TryGetRig(out var rig) || myShowType == UIShowType.ScreenSpace) return;
        canvasWidth = rig.fixedUIWidth > 0 ? rig.fixedUIWidth : Screen.Width;
        canvasHeight = rig.fixedUIHeight > 0 ? rig.fixedUIHeight : Screen.Height;
        if ((rig.fixedUIWidth > 0 || rig.fixedUIHeight > 0 || CtrllerManager.instance!.Device.IsStereo) && Owner.Get<Rect>() is { } rect) rect.SetSize(new(canvasWidth, canvasHeight));
        if (scaleValue == 0) scaleValue = Owner.LocalScale.X;
        // Nearer with a wide view, so that the canvas looks as large.
        var opening = rig.head != null && rig.head.myMainCam != null ? rig.head.myMainCam.FieldOfView : 45;
        if (distanceAwayHead == 0) distanceAwayHead = Farthest * 0.8f * 0.414f / MathF.Tan(float.DegreesToRadians(opening) / 2);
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

    /// <summary>Works out how far before the view canvases have room, and how large they are there.</summary>
    public static void CalCanvasDistanceAheadView(Ctrller rig)
    {
        if (rig.head == null) return;
        camTran = rig.head.Carrier;
        var half = new Vector3(canvasWidth * scaleValue / 2, canvasHeight * scaleValue / 2, 0.1f);
        if (Colliders.BoxCast(camTran.Position, half, camTran.Rotation, camTran.Forward, out var hit, 100, Layers.AllBut(Layers.GeneralCtrller))
            && hit.Object.Root != rig.Owner.Root)
            distanceAwayHead = Math.Clamp(hit.Distance * 0.8f, Nearest, Farthest);
        var camera = rig.head.myMainCam;
        var (opening, share) = camera == null ? (0.41421357f, 1.5f) : (MathF.Tan(float.DegreesToRadians(camera.FieldOfView) / 2), scaleFactor);
        scaleValue = distanceAwayHead * opening * 2 / MathF.Max(canvasHeight, 1) * share;
    }

    /// <summary>Puts the canvas before the view: at once, or gliding there in half a second.</summary>
    public void UpdateCanvasPoseAheadView(bool immediately)
    {
        if (canvas == null || myShowType != UIShowType.AheadOfView || camTran == null || !CtrllerManager.TryGetRig(out var rig)) return;
        var place = camTran.PointToWorld(new(rig.fixedUIXPosOffset, rig.fixedUIYPosOffset, distanceAwayHead));
        if (immediately || !Owner.ActiveInHierarchy)
        {
            Tween.StopAll(Owner);
            Owner.LocalScale = new(scaleValue);
            Owner.SetPose(place, camTran.Rotation);
        }
        else
        {
            Tween.Position(Owner, place, 0.5f);
            Tween.Scale(Owner, scaleValue, 0.5f);
            Tween.Euler(Owner, camTran.Euler, 0.5f);
        }
        curPos = Owner.Position;
    }

    /// <summary>Whether the view has turned so far away that the canvases should follow.</summary>
    public static bool JudgeOffsetAhead(Ctrller? rig)
    {
        if (rig == null || rig.head == null || rig.head.myMainCam == null) return false;
        var eye = rig.head.myMainCam.Owner;
        return Maths.Angle(curPos - eye.Position, eye.Forward) >= 45;
    }

    internal static void Reset() => (canvasWidth, canvasHeight, scaleValue, distanceAwayHead, camTran, curPos) = (0, 0, 0, 0, null, default);
}
