using System.Numerics;
using Engine.Animation;
using Engine.Animation.Tweens;
using Engine.Physics;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Controllers;

// Whether hands can hit the actor, where it stands, and the views that belong to it.
public partial class Actor
{
    /// <summary>Holds also for an actor that is still hidden and knows its colliders only when it is shown.</summary>
    public void SetColliderActive(bool active)
    {
        isIgnored = !active;
        if (active) ActiveCols();
        else IgnoreCols();
    }

    /// <summary>Whether a hand can hit the actor now.</summary>
    public bool IsActive()
    {
        if (!Owner.ActiveInHierarchy) return false;
        return Array.Exists(colliders, collider => collider != null && (ByLayer ? collider.Owner.Layer != Layers.IgnoreRaycast : collider.Enabled));
    }

    /// <summary>Nothing of it is solid, nor will be.</summary>
    internal bool CannotBePointedAt =>
        colliders.Length == 0 && Owner.GetBelow<Collider>(inactiveToo: true) == null && Owner.GetAbove<MeshColliders>() == null && Owner.GetBelow<MeshColliders>(inactiveToo: true) == null;

    /// <summary>
    /// Hides the actor from hands: before flat screens by the layer, which others read too, elsewhere by switching the
    /// colliders off.
    /// </summary>
    protected void IgnoreCols()
    {
        foreach (var collider in colliders)
        {
            if (collider == null) continue;
            if (ByLayer) collider.Owner.Layer = Layers.IgnoreRaycast;
            else collider.Enabled = false;
        }
        uiUpdatingAction?.Invoke();
    }

    /// <summary>It is done. What hangs on it and is operated by itself stays as it is.</summary>
    protected void Close()
    {
        var all = colliders;
        colliders = Array.FindAll(all, collider => collider == null || collider.Owner.GetAbove<Actor>() == this);
        IgnoreCols();
        colliders = all;
    }

    protected void ActiveCols()
    {
        for (var i = 0; i < colliders.Length; i++)
        {
            var collider = colliders[i];
            if (collider == null) continue;
            if (!ByLayer) collider.Enabled = true;
            else if (i < oriLayerNumOfColliders.Length) collider.Owner.Layer = oriLayerNumOfColliders[i];
        }
        uiUpdatingAction?.Invoke();
    }

    private static bool ByLayer => !CtrllerManager.TryGetRig(out var rig) || rig.Device.IsFlat;

    /// <summary>Makes the present place, turn, size and parent the actor's home.</summary>
    public void SetCurPoseToOriPose()
    {
        (oriPos, oriEulur, oriScale) = (Owner.LocalPosition, Owner.LocalEuler, Owner.LocalScale);
        (oriParent, livesBelow) = (Owner.Parent, Owner.Parent != null);
    }

    /// <summary>Whether what the actor belonged to is gone.</summary>
    internal bool HasLostHome => livesBelow && oriParent == null;

    /// <summary>Sends the actor home, on a short flight or at once; then it can be hit again.</summary>
    public void BackToOri(bool lerp)
    {
        if (HasLostHome)
        {
            // Its measures mean nothing elsewhere.
            ActiveCols();
            return;
        }
        Owner.Parent = oriParent;
        if (lerp)
        {
            FlyTo(oriPos, oriEulur, oriScale).Then(ActiveCols);
            return;
        }
        Tween.StopAll(Owner);
        (Owner.LocalPosition, Owner.LocalEuler, Owner.LocalScale) = (oriPos, oriEulur, oriScale);
        ActiveCols();
    }

    private const float Flight = 0.3f;

    /// <summary>Where it belongs, while a hand has it without being its tool.</summary>
    private (SceneObject? Below, bool StandsAlone, int Order, Vector3 At, Vector3 Turn, Vector3 Size)? taken;

    /// <summary>Where the hand has left it.</summary>
    private (SceneObject? Below, Vector3 At) left;

    /// <summary>When it was sent back.</summary>
    private double leftAt = double.PositiveInfinity;

    /// <summary>It may lie elsewhere than the hand has left it, and otherwise, though no step has laid it there.</summary>
    private bool Falls => Owner.Get<RigidBody>() is not null;

    internal bool IsInHand => taken is { } begun && Owner.Parent == left.Below && Owner.Parent != begun.Below;

    /// <summary>On its way, it belongs where that leads.</summary>
    private (SceneObject? Below, Vector3 At) Place => (Owner.Parent, Tween.Heading(Owner, Animatable.LocalPosition));

    internal void NoteTaken()
    {
        // The other hand may have it, or it is still on its way back.
        if (taken is not null && Now - leftAt < Flight + 0.05f) NoteMoved();
        else Belong();
        leftAt = double.PositiveInfinity;
        NoteLeft();
    }

    /// <summary>To be said whenever the hand has moved it.</summary>
    internal void NoteLeft() => left = Place;

    /// <summary>To be said before the hand moves it on: where others have put it since, it belongs. A step lays it elsewhere; a value may drive one axis only, all the time.</summary>
    internal void NoteMoved()
    {
        if (taken is not { } begun || IsInHand) return;
        if (Owner.Parent != left.Below) Belong();
        else if (!Falls)
        {
            var now = Place.At;
            for (var i = 0; i < 3; i++)
                if (now[i] != left.At[i]) begun.At[i] = now[i];
            taken = begun;
        }
    }

    /// <summary>Sends it back to where it belongs; in the hand nothing stays. What is closed to hands, on it or below it, stays so.</summary>
    internal void GoBack()
    {
        if (leftAt <= Now) return;
        NoteMoved();
        if (taken is not { } begun) return;
        leftAt = Now;
        // A step may still be laying it aside.
        if (!IsInHand && begun.At == Place.At) return;
        if (IsInHand || Falls)
        {
            if (!begun.StandsAlone && begun.Below == null) return;
            HangBelow(begun.Below, begun.Order);
            FlyTo(begun.At, begun.Turn, begun.Size);
        }
        // Who has only moved it about has not turned it, but a step may have.
        else Tween.LocalPosition(Owner, begun.At, Flight);
        NoteLeft();
    }

    /// <summary>In the hand nothing moves it but the hand. Whatever else does means places at its home.</summary>
    internal bool IsMovedByOthers => IsInHand && Vector3.Distance(Place.At, left.At) > 1e-4f;

    /// <summary>Puts what a hand has back at once, for an animation that moves it there.</summary>
    internal void GiveBack()
    {
        if (!IsInHand || taken is not { } begun || !begun.StandsAlone && begun.Below == null) return;
        var at = IsMovedByOthers ? Owner.LocalPosition : begun.At;
        Tween.StopAll(Owner);
        HangBelow(begun.Below, begun.Order);
        (Owner.LocalPosition, Owner.LocalEuler, Owner.LocalScale) = (at, begun.Turn, begun.Size);
        leftAt = Now;
        NoteLeft();
    }

    internal bool BelongsBelow(SceneObject above) => taken is { Below: var home } && home != null && home.IsAtOrBelow(above);

    private void Belong() => taken = (Owner.Parent, Owner.Parent == null, Owner.SiblingIndex, Place.At, Tween.HeadingEuler(Owner), Tween.Heading(Owner, Animatable.LocalScale));

    /// <summary>In its old place among the others: a chart gives its bars their values in their order.</summary>
    private void HangBelow(SceneObject? parent, int order)
    {
        Owner.Parent = parent;
        if (parent != null) Owner.SiblingIndex = order;
    }

    private Tween FlyTo(Vector3 position, Vector3 euler, Vector3 scale)
    {
        Tween.LocalEuler(Owner, euler, Flight);
        Tween.Scale(Owner, scale, Flight);
        return Tween.LocalPosition(Owner, position, Flight);
    }

    /// <summary>Moves to where another object stands, turned as that is.</summary>
    public void GoTo(SceneObject reference)
    {
        // A step takes it out of the hand, where it was made small.
        if (IsInHand && taken is { } begun && (begun.StandsAlone || begun.Below != null))
        {
            HangBelow(begun.Below, begun.Order);
            Tween.Scale(Owner, begun.Size, Flight);
        }
        Tween.Position(Owner, reference.Position, 0.5f);
        Tween.Euler(Owner, reference.Euler, 0.5f);
    }

    public void AlignTo(SceneObject reference)
    {
        GoTo(reference);
        Tween.Scale(Owner, reference.LocalScale, 0.5f);
    }

    public void GoToAndSetParent(SceneObject reference)
    {
        GoTo(reference);
        Tween.Position(Owner, reference.Position, 0.5f).Then(() => { if (reference != null) Owner.Parent = reference; });
    }

    public void GoToAndSetOriPose(SceneObject reference)
    {
        GoTo(reference);
        SetCurPoseToOriPose();
    }

    /// <summary>Brings the actor before the learner's eyes.</summary>
    public void GoAheadOfView()
    {
        if (CtrllerManager.TryGetHead(out var head)) head.AlignGameObjectAheadOfView(Owner, 0.5f, null, false);
    }

    public void AlignCameraToPreset(Camera? camera) => AlignCamera(camera, fade: false);

    public void AlignCameraToPresetWithFading(Camera? camera) => AlignCamera(camera, fade: true);

    public void LockHeadView()
    {
        if (CtrllerManager.TryGetHead(out var head)) head.lockHeadViewViaCamera = true;
    }

    public void UnlockHeadView()
    {
        if (CtrllerManager.TryGetHead(out var head)) head.lockHeadViewViaCamera = false;
    }

    private static void AlignCamera(Camera? camera, bool fade)
    {
        if (camera == null || !CtrllerManager.TryGetHead(out var head)) return;
        var target = CtrllerUtility.ParsePreCamTarget(camera, 1);
        head.AlignHeadToPreCam(camera, target, null, fade, false);
    }
}
