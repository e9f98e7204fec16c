using System.Numerics;
using Engine.Base;
using Engine.Devices;
using Engine.Input;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>
/// The view of a stereoscopic display with a light pen. No camera is moved but the glass, through which the scene is seen:
/// it turns, moves aside, and decides by its scale how large the scene looks.
/// </summary>
[OneInProgram]
public sealed partial class OcuviaHead : ScalingHead
{
    private const string ViewScaleTweenId = "OcuviaViewWinScale";
    private const float Smallest = 0.1f, Largest = 1000, Close = 0.4f;

    /// <summary>So much of the way to the glass is left free: what stands there hides the scene, often from one eye only.</summary>
    private const float ClearShare = 0.5f;

    public static OcuviaHead? Instance => World.Latest<OcuviaHead>();

    /// <summary>The pen works the stick that lets the learner walk, or paints: it does not move the view meanwhile.</summary>
    public static bool BlockFirstPersonLook, PaintOwnsClick;

    private ViewWindow? window;
    private Vector3 mouseStartV3;
    private bool hadPen, toldClose;

    protected override string[] SpeedFiles => ["OcuviaSpeed.xml", "VoxelSpeed.xml"];

    /// <summary>The glass.</summary>
    public ViewWindow? ViewWin()
    {
        if (window == null) window = StereoDisplay.Current is var display && display != null && display.Window != null ? display.Window : World.First<ViewWindow>();
        return window;
    }

    public override void Initialize(Ctrller rig)
    {
        (BlockFirstPersonLook, PaintOwnsClick) = (false, false);
        base.Initialize(rig);
        Owner.GetOrAdd<OcuviaZeroPlaneCanvas>();
        Owner.GetOrAdd<OcuviaPanoFit>();
    }

    private OcuviaHand? Hand => myCtrller == null ? null : myCtrller.mainHand as OcuviaHand;

    private bool HasPen => Hand != null && Hand.Stylus.HasPose;

    /// <summary>What drags the view: the pen before the glass in metres, or the mouse in pixels.</summary>
    private Vector3 ReadControlPoint() => HasPen ? Hand!.Stylus.TrackingPosition : new(Mouse.Position, 0);

    protected override void BeginDrag() => (mouseStartV3, hadPen) = (ReadControlPoint(), HasPen);

    protected override void UpdateThirdPersonHead()
    {
        var pen = HasPen;
        if (!pen) MoveByKeys();
        var now = ReadControlPoint();
        var moved = pen == hadPen ? now - mouseStartV3 : default;
        (mouseStartV3, hadPen) = (now, pen);
        if (!pen && IsEffective && !PaintOwnsClick) ApplyScrollDolly(myCtrller!.mainHand!.HandInput!.scrollValue);
        if (!IsEffective || !IsDragging || PaintOwnsClick || moved == default || Hand!.HandInput is not { } input) return;
        // With these keys the mouse does not look round.
        if (!pen && (Keyboard.Ctrl || Keyboard.Alt)) return;
        if (input.funcBtn)
        {
            var (across, up) = pen ? (1f, 1f) : (0.0015f, 0.003f);
            Turn(moved.X * across, -moved.Y * up);
        }
        if (OcuviaPanoFit.Active) return;
        if (input.menuBtn)
        {
            if (pen) TranslateXY(-moved.X, -moved.Y);
            else Pan(moved);
        }
        if (input.middleBtn) TranslateL(moved.Z);
    }

    /// <summary>Moves the glass so that what lies on it stays under the mouse.</summary>
    private void Pan(Vector3 pixels)
    {
        var display = StereoDisplay.Current;
        if (LockTranslating || ViewWin() is not { } glass || display == null) return;
        var metres = StereoDisplay.Size.X * display.Scale / MathF.Max(StereoDisplay.PictureOf(0, 2).Z * Screen.Width, 1);
        glass.Owner.Position -= (glass.Owner.Right * pixels.X + glass.Owner.Up * pixels.Y) * metres;
    }

    protected override void RotAtX(float d) => Turn(d, 0);

    protected override void RotAtY(float d) => Turn(0, d);

    private void Turn(float x, float y)
    {
        if (ViewWin() is not { } glass || x == 0 && y == 0) return;
        var sense = InverseRotating ? -1 : 1;
        ReadViewWinYawPitch(glass.Owner, out var yaw, out var pitch);
        // In a panorama the eye stays in the middle, and the glass goes round it.
        var eye = glass.Owner.Position + Vector3.Transform(EyeBeforeGlass, glass.Owner.Rotation);
        SetViewWinYawPitch(glass.Owner, pitch + sense * y * rotSpeedV2.Y, yaw + sense * x * rotSpeedV2.X);
        if (OcuviaPanoFit.Active) PlaceBeforeEye(eye, glass.Owner.Rotation);
    }

    /// <summary>From the glass to the eye, in metres of the scene.</summary>
    private static Vector3 EyeBeforeGlass => StereoDisplay.EyePlace * (StereoDisplay.Current is var display && display != null ? display.Scale : 1);

    /// <summary>Puts the glass where an eye at this place looks through its middle, or as far beside it as the learner does.</summary>
    internal void PlaceBeforeEye(Vector3 eye, Quaternion rotation)
    {
        if (ViewWin() is { } glass) glass.Owner.SetPose(eye - Vector3.Transform(EyeBeforeGlass, rotation), rotation);
    }

    public static void ReadViewWinYawPitch(SceneObject plane, out float yaw, out float pitch)
    {
        var flat = plane.Forward with { Y = 0 };
        if (flat.LengthSquared() < 1e-8f) flat = plane.Up with { Y = 0 };
        flat = flat.LengthSquared() < 1e-8f ? Vector3.UnitZ : Vector3.Normalize(flat);
        yaw = Angles.Wrap360(float.RadiansToDegrees(MathF.Atan2(flat.X, flat.Z)));
        var forward = plane.Forward;
        pitch = float.RadiansToDegrees(MathF.Atan2(-forward.Y, Vector3.Dot(forward, flat)));
    }

    public void SetViewWinYawPitch(SceneObject plane, float pitch, float yaw) => plane.Rotation = TurnOf(pitch, yaw);

    private Quaternion TurnOf(float pitch, float yaw)
    {
        var range = limitedXAngle;
        yaw = Angles.Wrap360(yaw);
        if (range.Y - range.X is > 0 and < 360) yaw = Math.Clamp(yaw, range.X, range.Y);
        return Angles.FromEuler(new(Math.Clamp(OrbitHead.CheckAngle(pitch), limitedYAngle.X, limitedYAngle.Y), yaw, 0));
    }

    /// <summary>Pulls or pushes the learner with the pen; in a panorama only the scale of the glass is his.</summary>
    protected override void TranslateL(float d)
    {
        if (!float.IsFinite(d) || rootObj == null) return;
        if (LockTranslating)
        {
            ApplyKeyboardDolly(Math.Clamp(30 * d, -1, 1));
            return;
        }
        var scale = Vector3.Clamp(rootObj.LocalScale + new Vector3(trsSpeed.Z * d / refrentDist), new(limitScale.X), new(limitScale.Y));
        // About the glass, or what is looked at would slip away.
        var place = ViewWin() is { } glass ? glass.Owner.Position : rootObj.Position;
        rootObj.LocalScale = scale;
        if (window != null) rootObj.Position += place - window.Owner.Position;
    }

    protected override void ScaleByKeys(int direction)
    {
        if (!(IsPlusHeld && IsMinusHeld)) ApplyKeyboardDolly(direction);
    }

    /// <summary>Sets how many metres of the scene a metre before the display stands for, now or gliding there.</summary>
    public void SetViewWinScale(float scale, float duration)
    {
        if (ViewWin() is not { } glass || !float.IsFinite(scale)) return;
        Engine.Animation.Tweens.Tween.Stop(ViewScaleTweenId);
        scale = Math.Clamp(scale, Smallest, Largest);
        if (duration <= 0) Apply(scale);
        else Engine.Animation.Tweens.Tween.Number(glass, glass.ViewerScale, scale, duration, Apply).Named(ViewScaleTweenId);

        void Apply(float now)
        {
            glass.ViewerScale = now;
            glass.Owner.LocalScale = new(now);
            if (now >= Close) toldClose = false;
            else if (!toldClose)
            {
                toldClose = true;
                Player.Core.TipsWinManager.Tell("机位太近，可用滚轮或光笔按键拉远观察学习");
            }
        }
    }

    /// <summary>A notch of the wheel brings the scene nearer or farther.</summary>
    public void ApplyScrollDolly(float scroll)
    {
        if (MathF.Abs(scroll) >= 1e-4f) Dolly(1 - 0.8f * scroll);
    }

    /// <summary>The same for a held key, by the length of the frame.</summary>
    public void ApplyKeyboardDolly(float deltaL)
    {
        if (deltaL != 0) Dolly(1 + deltaL * 0.12f * Time.Delta);
    }

    private void Dolly(float factor)
    {
        if (!OcuviaPanoFit.Active && ViewWin() is { } glass) SetViewWinScale(MathF.Max(glass.ViewerScale, Smallest) * factor, 0);
    }

    protected override void OnLateUpdate()
    {
        // On foot the learner's body carries the display.
        if (firstPersonBound) PlaceBeforeEye(Owner.Position, Owner.Rotation);
        var display = StereoDisplay.Current;
        if (display == null) return;
        var (tool, pen) = (Hand == null ? null : Hand.curGrabActor, HasPen ? Hand!.model : null);
        display.Clear = firstPersonBound ? 0 : MathF.Min(ClearShare, MathF.Min(MathF.Max(ShareOf(display, pen), ClearShare / 2), ShareOf(display, tool == null ? null : tool.Owner)));
    }

    /// <summary>How far on the way from the eye to the glass what is in the hand begins: it is seen whole.</summary>
    private static float ShareOf(StereoDisplay display, SceneObject? held)
    {
        if (held == null || display.Eye == null || display.Window == null) return 1;
        var (bounds, eye) = (CtrllerUtility.GetBounds(held), display.Eye);
        var depth = Vector3.Dot(bounds.Center - eye.Position, eye.Forward) - bounds.Size.Length() / 2;
        return bounds.IsEmpty ? 1 : Math.Clamp(depth / MathF.Max(Vector3.Dot(display.Window.Owner.Position - eye.Position, eye.Forward), 1e-3f), 0, 1);
    }
}
