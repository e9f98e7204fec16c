using System.Numerics;
using Engine.Animation;
using Engine.Animation.Tweens;
using Engine.Base;
using Engine.Physics;
using Engine.Scenes;

namespace Player.Controllers;

// Standing in the scene or looking at it from outside, and going somewhere else on the ground.
public sealed partial class Ctrller
{
    /// <summary>How high above the ground the eye stands in first person.</summary>
    public const float EyeHeight = 1.43f;

    private const float High = 100, EnterTime = 0.3f;

    private static readonly int Solid = Layers.AllBut(Layers.IgnoreRaycast, Layers.GeneralCtrller);

    /// <summary>What volumes notice of the learner: the body in which he walks, where he has one, or else his eyes.</summary>
    public SceneObject? Body => IsFirstPerson && firstPersonBody != null && firstPersonBody.Get<Collider>() is not null ? firstPersonBody : Eyes;

    /// <summary>Whether it is his in either person.</summary>
    public bool IsBody(SceneObject part) => part == firstPersonBody || part == Eyes;

    private SceneObject? Eyes => head == null ? null
        : head.Owner.Get<Collider>() is null && head.myMainCam != null ? head.myMainCam.Owner : head.Owner;

    /// <summary>Switches the person if it is another one.</summary>
    public void SwitchPersonType(bool toFirstPerson)
    {
        if (IsFirstPerson != toFirstPerson) SwitchPersonType();
    }

    public void SwitchPersonType()
    {
        IsFirstPerson = !IsFirstPerson;
        ApplyPerson();
        actionSwitchingPersonType?.Invoke(IsFirstPerson);
    }

    private void ApplyPerson()
    {
        if (head == null) return;
        if (Device.HasPen) head.ApplyPersonStatus(IsFirstPerson);
        else if (Device.IsHeadset)
        {
            if (IsFirstPerson) StandOnGround();
        }
        else if (IsFirstPerson) EnterBody();
        else LeaveBody();
    }

    private void EnterBody()
    {
        if (firstPersonBody == null) return;
        var eye = head!.Carrier;
        StopMoves(eye);
        firstPersonBody.Active = true;
        firstPersonBody.Euler = new(0, Angles.ToEuler(eye.Rotation).Y, 0);
        firstPersonBody.Position = eye.Position with
        {
            Y = Ground(eye.Position + Vector3.UnitY * 0.1f, out var ground)
                || Ground(eye.Position + Vector3.UnitY * High, out ground) ? ground : eye.Position.Y - EyeHeight,
        };
        var pitch = head.myMainCam == null ? 0 : head.myMainCam.Owner.LocalEuler.X;
        eye.Parent = firstPersonBody;
        // He stands there as large as he is, and with his eyes as far apart.
        if (head is ScalingHead) eye.LocalScale = Vector3.One;
        Tween.LocalEuler(eye, new(pitch, 0, 0), EnterTime);
        Tween.LocalPosition(eye, new(0, EyeHeight, 0), EnterTime);
    }

    private void LeaveBody()
    {
        var eye = head!.Carrier;
        StopMoves(eye);
        if (thirdPersonRoot != null)
        {
            var (look, away) = (Angles.ToEuler(eye.Rotation), PivotDistance(eye));
            thirdPersonRoot.Position = eye.Position + eye.Forward * away;
            thirdPersonRoot.Euler = look with { Z = 0 };
            // There the eye's own distance never changes: everything after this would look larger or smaller than it is meant to.
            if (head is ScalingHead scaling) thirdPersonRoot.LocalScale = new(away / scaling.initialDist);
            eye.Parent = thirdPersonRoot;
            if (head is ScalingHead) eye.LocalScale = Vector3.One;
            eye.LocalEuler = default;
        }
        if (firstPersonBody != null) firstPersonBody.Active = false;
    }

    /// <summary>The view turns about a place that the learner sees: behind a wall it would take him there.</summary>
    private float PivotDistance(SceneObject eye) =>
        Colliders.Raycast(new(eye.Position, eye.Forward), out var seen, head!.focusDistance, Solid, triggers: false) ? seen.Distance * 0.75f : head.focusDistance;

    /// <summary>A move that was under way would go on in the wrong place. Only how wide the view is belongs to no place.</summary>
    private void StopMoves(SceneObject eye)
    {
        var (camera, opening) = (head!.myMainCam, 0f);
        if (camera != null) opening = Tween.Heading(camera, Animatable.FieldOfView);
        Tween.StopAll(eye);
        if (camera != null) Tween.FieldOfView(camera, opening, EnterTime);
        if (thirdPersonRoot != null) Tween.StopAll(thirdPersonRoot);
        if (firstPersonBody != null) Tween.StopAll(firstPersonBody);
    }

    private void StandOnGround()
    {
        if (firstPersonBody == null) return;
        firstPersonBody.LocalScale = Vector3.One;
        var eye = head!.Carrier.Position;
        if (Ground(eye, out var ground) || Ground(eye + Vector3.UnitY * High, out ground))
            firstPersonBody.Position = firstPersonBody.Position with { Y = ground };
    }

    /// <summary>Where the learner stands who is at this place: on the highest ground made for walking, and not on the bench above it. Without such ground, on whatever lies below.</summary>
    internal static bool Ground(Vector3 from, out float height)
    {
        var hits = new List<RayHit>();
        Colliders.RaycastAll(new(from, -Vector3.UnitY), hits, layers: Solid, triggers: false);
        var at = Math.Max(0, hits.FindIndex(static hit => hit.Object.Get<WalkArea>() is not null));
        height = hits.Count > 0 ? hits[at].Point.Y : 0;
        return hits.Count > 0;
    }

    /// <summary>Switches every place that can be walked to off, while a resource is loaded.</summary>
    public void DisableWalkArea() => SwitchWalkAreas(false);

    public void ResumeWalkArea() => SwitchWalkAreas(true);

    /// <summary>Also that of a scene which is put aside: it comes back only when the resource before it has gone.</summary>
    private static void SwitchWalkAreas(bool on)
    {
        foreach (var area in World.All<WalkArea>(inactiveToo: true)) area.Enabled = on;
    }

    /// <summary>Brings the learner to a place of the ground, given by its x and z in the world, if it can be walked on.</summary>
    public void TransportToTarget(Vector2 targetXZ)
    {
        var hits = new List<RayHit>();
        Colliders.RaycastAll(new(new(targetXZ.X, High, targetXZ.Y), -Vector3.UnitY), hits, 200);
        if (hits.Count == 0)
        {
            if (HoverTips.Instance != null) HoverTips.Instance.ShowTips("此处不能传送，下面是万丈深渊", false);
            return;
        }
        var at = hits.FindIndex(static hit => hit.Object.Get<WalkArea>() is not null);
        if (at < 0) return;
        if (!CanTransport()) return;
        Transport(hits[at].Point with { X = targetXZ.X, Z = targetXZ.Y }, hits[at].Point.Y + 1.5f);
    }

    /// <summary>Brings the learner to where the hand points.</summary>
    public void TransportToTarget(Hand hand)
    {
        if (!CanTransport() || !hand.hittingObj) return;
        var point = hand.HitInfo.Point;
        if (IsFirstPerson) TransportToTarget(new Vector2(point.X, point.Z));
        else Transport(point, 1.5f);
    }

    /// <summary>Brings the learner to the portal that the hand points at.</summary>
    public void TransportToPortalPoint(Hand hand)
    {
        if (!CanTransport() || !hand.hittingObj) return;
        if (hand.HitInfo.Object.GetAbove<PortalPoint>() is { } portal) Transport(portal.Owner.Position, 1.5f);
    }

    private bool CanTransport()
    {
        // Whoever wears a headset stands there on his own feet.
        if (Device.TransportsOnFoot) SwitchPersonType(true);
        if (Device.Transports) return true;
        Log.Info("控制器前往目标传送点——该功能在当前平台上不支持", this);
        return false;
    }

    /// <param name="pivotHeight">Where the view's pivot goes when the learner stands in no body.</param>
    private void Transport(Vector3 place, float pivotHeight)
    {
        // A portal may hang above the floor; whoever stands there on his own feet does not.
        if (Device.IsHeadset && Ground(place + Vector3.UnitY * 0.1f, out var floor)) place.Y = floor;
        // With a headset the learner stands on his own feet either way.
        if ((IsFirstPerson || Device.IsHeadset) && firstPersonBody != null) Tween.Position(firstPersonBody, place, 0.5f);
        else if (!IsFirstPerson && thirdPersonRoot != null) Tween.Position(thirdPersonRoot, place with { Y = pivotHeight }, 0.5f);
    }
}
