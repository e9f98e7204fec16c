using System.Numerics;
using Engine.Base;
using Engine.Devices;
using Engine.Input;
using Engine.Physics;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;

namespace Player.Controllers;

/// <summary>
/// The light pen of a stereoscopic display. While it is out of sight the mouse points, from the eye whose picture it is on.
/// Its laser ends in a mark that looks as large at any distance, before all windows.
/// </summary>
public sealed class OcuviaHand : SpaceHand
{
    /// <summary>The mark's share of the picture's height, and the least pixels.</summary>
    private const float MarkShare = 0.01f, LeastPixels = 4;

    /// <summary>How thick the laser is beside its mark, and how far it is seen where it meets nothing, in metres before the glass.</summary>
    private const float BeamShare = 0.3f, BeamLength = 1.5f;

    /// <summary>The share of the glass that keys move the hand by in a second.</summary>
    private const float TravelShare = 0.35f;

    /// <summary>Seconds for which the pen may be behind something: whoever reaches round a thing wants to.</summary>
    private const double Patience = 1;

    /// <summary>Since when it is, or when that was told.</summary>
    private double? hiddenSince;

    /// <summary>The space in which the pen is tracked.</summary>
    public SceneObject? refTran;

    /// <summary>What is seen of the pen, and of its ray up to the mark.</summary>
    public SceneObject? model;
    public LineRenderer? beam;

    public CustomStylusOne Stylus { get; private set; } = null!;

    protected override GeneralInput MakeInput() => new OcuviaInput(this);

    public override void Initialize(Ctrller rig)
    {
        Stylus = Owner.GetOrAdd<CustomStylusOne>();
        if (IsStylusObject(refTran)) Log.Warn("OcuviaHand.refTran 指向了光笔物体，已忽略。位姿改用显示相机。", this);
        else if (refTran != null) Stylus.poseSpace = refTran;
        if (Stylus.fallbackPoseSpace == null && rig.head != null && rig.head.myMainCam != null) Stylus.fallbackPoseSpace = rig.head.myMainCam.Owner;
        myHandRayLaserType = HandRayLaserType.Part;
        base.Initialize(rig);
        if (model != null)
            foreach (var part in model.GetAllBelow<Renderer>(inactiveToo: true)) part.AlwaysInFront = true;
        if (beam != null) beam.AlwaysInFront = true;
        if (handRay?.hitPointGObj is var mark && mark != null)
            foreach (var part in mark.GetAllBelow<Renderer>(inactiveToo: true)) (part.AlwaysInFront, part.SortingLayer) = (true, "OcuviaPointer");
    }

    public static bool IsStylusObject(SceneObject? target) => target != null && (target.Get<DisplayPenInput>() is not null || target.GetAbove<DisplayPen>() is not null);

    protected internal override void LayRay()
    {
        Stylus.Refresh();
        if (Stylus.HasPose) Owner.SetPose(Stylus.WorldPosition, Stylus.WorldRotation);
        else if (TryMouseRay(out var ray, out var camera)) Owner.SetPose(ray.Origin, Angles.LookAlong(ray.Direction, camera!.Owner.Up));
    }

    /// <summary>The ray from the eye on whose picture the mouse is; none while the pen points.</summary>
    public bool TryMouseRay(out Ray ray, out Camera? camera)
    {
        camera = Stylus.HasPose ? null : CameraUnder(Mouse.Position);
        ray = camera == null ? default : camera.ScreenToRay(Mouse.Position);
        return camera != null;
    }

    private static Camera? CameraUnder(Vector2 point) => StereoDisplay.Current is var display && display != null ? display.EyeUnder(point) : null;

    public override void ExitHoverWhenOverUI()
    {
        if (!overUI || preHitTran == null) return;
        OnExitControl(preHitTran);
        hitTran = preHitTran = null;
    }

    /// <summary>With neither pen nor mouse before the glass, Ctrl and the arrows move the hand along it.</summary>
    private void MoveByKeys()
    {
        if (Stylus.HasPose || !Keyboard.Ctrl || Keyboard.Alt || TryMouseRay(out _, out _) || StereoDisplay.Current is var display && display == null) return;
        var x = (Keyboard.Held(Key.Right) ? 1 : 0) - (Keyboard.Held(Key.Left) ? 1 : 0);
        var y = (Keyboard.Held(Key.Up) ? 1 : 0) - (Keyboard.Held(Key.Down) ? 1 : 0);
        Owner.Position += Maths.Normalize(Owner.Right * x + Owner.Up * y) * (MathF.Max(StereoDisplay.Size.X * display.Scale * TravelShare, 0.02f) * Time.Delta);
    }

    public override void ParseHandInfo()
    {
        MoveByKeys();
        TellWhenHidden();
        if (OcuviaPanoFit.TryInnerSphereHit(CreateRay(), out var wall)) handRay?.LimitLaserDistance(wall);
        base.ParseHandInfo();
    }

    /// <summary>With the hand on the desk the pen can be below the bench of the scene: the learner sees neither it nor why its ray reaches nothing.</summary>
    private void TellWhenHidden()
    {
        if (!Stylus.HasPose || Tracked.Get(TrackedPart.Pen).Sight is not null || !IsHidden()) hiddenSince = null;
        else if (hiddenSince is not { } since) hiddenSince = Time.Now;
        else if (Time.Now - since >= Patience)
        {
            hiddenSince = double.PositiveInfinity;
            TipsWinManager.Tell("光笔在物体后面，抬高或拿近一点", TipsKind.Warning);
        }
    }

    private bool IsHidden()
    {
        if (StereoDisplay.Current is var display && display == null || display.DisplayCamera == null || display.EyeCameras.Count == 0) return false;
        var eye = display.DisplayCamera.Owner;
        // What stands nearer than the picture begins is not seen either.
        var (way, near) = (Owner.Position - eye.Position, display.EyeCameras[0].Near);
        var begins = near / MathF.Max(Vector3.Dot(Maths.Normalize(way), eye.Forward), 0.1f);
        return way.Length() > begins && Colliders.Raycast(new(eye.Position + Maths.Normalize(way) * begins, Maths.Normalize(way)), out _, way.Length() - begins, HandRay.Hittable, triggers: false);
    }

    /// <summary>The glass decides it, whatever a tour sets on the cameras.</summary>
    protected override float HalfHeight(Head head) => StereoDisplay.Size.Y / 2 / MathF.Max(StereoDisplay.EyePlace.Length(), 0.1f);

    protected override Vector3 DragPoint => Stylus.HasPose ? Stylus.TrackingPosition : base.DragPoint;
    protected override float DragTolerance => Stylus.HasPose ? 0.01f : base.DragTolerance;
    protected override Vector3 Aim => Ahead(TrackedPart.Pen);

    // The view may have moved since the hand was read, and the pen before it goes with it.
    protected override void OnLateUpdate()
    {
        if (MyCtrller == null) return;
        Stylus.Place();
        LayRay();
        if (handRay is not null && StereoDisplay.Current is var glass && glass != null) handRay.RestDistance = BeamLength * glass.Scale;
        handRay?.SetLaserLinePart();
        if (model != null)
        {
            model.Active = Stylus.HasPose;
            if (StereoDisplay.Current is var display && display != null) model.LocalScale = new(display.Scale);
        }
        var found = handRay?.hitPointGObj;
        if (found == null) return;
        found.Rotation = MetWindow ?? Angles.LookAlong(Owner.Forward, Vector3.UnitY);
        var diameter = ScreenStableDiameter(found.Position);
        found.LocalScale = new(diameter / MathF.Max(found.Parent!.WorldScale.X, 1e-5f));
        if (beam == null) return;
        (beam.Enabled, beam.SortingLayer) = (Stylus.HasPose, HandRay.LineLayer(this));
        beam.Points.Clear();
        beam.Points.Add(default);
        beam.Points.Add(beam.Owner.PointToLocal(found.Position));
        (beam.StartWidth, beam.EndWidth) = (ScreenStableDiameter(Owner.Position) * BeamShare, diameter * BeamShare);
    }

    /// <summary>How large a thing is at a place in the world that looks as large as the mark has to.</summary>
    private static float ScreenStableDiameter(Vector3 at)
    {
        var display = StereoDisplay.Current;
        if (display == null || display.EyeCameras.Find(static eye => eye.IsActiveAndEnabled) is not { } camera) return 0.01f;
        var height = camera.Viewport.W * Screen.Height;
        Vector3 here = camera.WorldToScreen(at), beside = camera.WorldToScreen(at + camera.Owner.Right * 0.01f);
        var perMetre = MathF.Abs(beside.X - here.X) / 0.01f;
        return here.Z <= 0.01f || perMetre < 0.01f ? 0.01f : Math.Clamp(MathF.Max(LeastPixels, MarkShare * height) / perMetre, 1e-4f, 5);
    }

    /// <summary>Where the laser ends on the screen, for whoever paints there.</summary>
    public bool TryPaintScreenPoint(out Vector2 screenPoint, out Camera? camera)
    {
        camera = CameraUnder(Screen.Size / 2 - new Vector2(1, 0));
        screenPoint = default;
        if (camera == null) return false;
        var mark = handRay?.hitPointGObj;
        var place = camera.WorldToScreen(mark != null && mark.Active ? mark.Position : Owner.PointToWorld(new(0, 0, 1.5f)));
        screenPoint = new(place.X, place.Y);
        return place.Z > 0;
    }
}
