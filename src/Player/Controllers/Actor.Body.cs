using System.Numerics;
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
            Tween.LocalPosition(Owner, oriPos, 0.3f).Then(ActiveCols);
            Tween.LocalEuler(Owner, oriEulur, 0.3f);
            Tween.Scale(Owner, oriScale, 0.3f);
            return;
        }
        Tween.StopAll(Owner);
        (Owner.LocalPosition, Owner.LocalEuler, Owner.LocalScale) = (oriPos, oriEulur, oriScale);
        ActiveCols();
    }

    /// <summary>While it is taken apart: where that began, if a lesson had laid it there and it was not at home, and whether it could be hit.</summary>
    private (Vector3? Aside, bool WasActive)? apart;

    internal void TakeApart() => apart ??= (Owner.Parent == oriParent && Vector3.Distance(Owner.LocalPosition, oriPos) < 1e-3f ? null : Owner.LocalPosition, IsActive());

    /// <summary>Ends that. What a step has removed since the last time, or meanwhile, would stand in the way of the next one if it came back.</summary>
    internal void PutTogether()
    {
        if (apart is not { } begun) return;
        apart = null;
        if (begun.WasActive && Owner.ActiveInHierarchy && !IsActive()) return;
        if (begun.Aside is { } place) Tween.LocalPosition(Owner, place, 0.3f);
        else BackToOri(true);
    }

    /// <summary>Moves to where another object stands, turned as that is.</summary>
    public void GoTo(SceneObject reference)
    {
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
