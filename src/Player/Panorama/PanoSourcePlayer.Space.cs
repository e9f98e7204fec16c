using System.Numerics;
using Engine.Animation.Tweens;
using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Panorama;

// The panorama stands far from every scene. The learner is brought there and back, with the view that he had.
public sealed partial class PanoSourcePlayer : IPanorama
{
    SceneObject IPanorama.Screen => panoScreen;
    SceneObject? IPanorama.Marks => ExtActorsManager.Instance is var marks && marks != null ? marks.prefabsParent : null;
    object? IPanorama.WayOut => before;
    int IPanorama.Turned => turned;
    IEnumerable<SceneObject> IPanorama.Things => new[] { curPanoSrc?.commonMissionSrcObj, curABModelObj }.OfType<SceneObject>().Where(static thing => thing != null);

    Action<Action>? IPanorama.WayHere => before is null || isHidden || curPanoNode is not { } node ? null : then =>
    {
        if (isHidden || node == curPanoNode) then();
        else StartRoutine(GoBackTo(node, then));
    };

    /// <summary>How much lower than the player the learner's rig stands: on most rigs his eyes are so much higher.</summary>
    private const float Lower = 1.52f;

    /// <summary>On a desktop the view turns about the middle. Pictures are true only from there; a little way off still looks right.</summary>
    private const float Nearest = 0.2f, Farthest = 6;

    private const float TurnPerSecond = 10;

    /// <summary>What the learner had before he came here; none while he is elsewhere.</summary>
    private Place? before;

    private int turned;

    /// <summary>How he looked round when something came before the panorama.</summary>
    private LookRound? viewBehind;

    /// <summary>The screen; its parent, the pivot, turns it and gives it its size.</summary>
    public SceneObject panoScreen = null!;

    /// <summary>Carries the pivot and the marks, at the height of the learner's eyes.</summary>
    public SceneObject eyeLevel = null!;

    /// <summary>The field of view in here; 0 keeps the learner's own.</summary>
    public float fixedViewFov;

    /// <summary>What is switched off where people wear headsets, and elsewhere.</summary>
    public SceneObject? airWallsGroupTran, panoVRWalkAreaGObj;

    /// <summary>What moves when the learner moves, and his cameras.</summary>
    public SceneObject? avatarTran { get; private set; }
    public Camera[] avatarCams { get; private set; } = [];

    public bool isAutoRot { get; private set; }

    /// <summary>A place with a view: where the learner's rig stands, and the eye on it.</summary>
    private sealed record Place(Vector3 Position, Quaternion Rotation, Vector3 Eye, Quaternion EyeRotation, Vector3 EyeScale, float FieldOfView);

    /// <summary>How the learner looks round in a panorama.</summary>
    private sealed record LookRound(Quaternion Body, Vector3 Eye, Quaternion EyeRotation, float FieldOfView);

    private SceneObject Pivot => panoScreen.Parent!;

    /// <summary>None while he is elsewhere.</summary>
    private LookRound? View
    {
        get => before is null || avatarTran == null || Eye is var eye && eye == null ? null : new(avatarTran.Rotation, eye.LocalPosition, eye.LocalRotation, FieldOfView);
        set
        {
            if (value is not { } view || before is null || avatarTran == null || Eye is var eye && eye == null) return;
            avatarTran.Rotation = view.Body;
            if (eye != avatarTran) eye.SetLocalPose(view.Eye, view.EyeRotation);
            if (view.FieldOfView > 0) SetFieldOfView(view.FieldOfView);
        }
    }

    /// <summary>Whether the rig is a body on whose shoulders the eyes are, as wherever they are tracked above a floor; on all others it stands where the eyes are.</summary>
    internal static bool IsBody(Device device) => device.Kind is DeviceKind.Headset or DeviceKind.Station;

    private static bool IsAtStation => CtrllerManager.TryGetRig(out var rig) && rig.Device.Kind == DeviceKind.Station && rig.thirdPersonRoot != null;

    /// <summary>What turns on the rig when the learner looks round: his eyes, or at the station all that he sees on its display.</summary>
    private static SceneObject? Eye => !CtrllerManager.TryGetRig(out var rig) || rig.head == null ? null : IsAtStation ? rig.thirdPersonRoot : rig.head.Carrier;

    public void SetAvatar(SceneObject? avatar, Camera[] cameras)
    {
        if (avatar != null) avatarTran = avatar;
        if (cameras.Length > 0) avatarCams = cameras;
    }

    /// <summary>Brings the learner into the panorama. Only on coming from outside is it noted where he was.</summary>
    public void EnterPanoSpace(SceneObject? avatar = null, Camera[]? cameras = null)
    {
        SetAvatar(avatar, cameras ?? []);
        LockView(true);
        if (before is not null) return;
        if (avatarTran == null)
        {
            Log.Info("暂未指定替身", this);
            return;
        }
        StepOut();
        var eye = Eye is var own && own != null ? own : avatarTran;
        before = new(avatarTran.Position, avatarTran.Rotation, eye.LocalPosition, eye.LocalRotation, eye.LocalScale, FieldOfView);
        eyeLevel.LocalPosition = new(0, IsOnShoulders ? 0 : -Lower, 0);
        StandInMiddle();
    }

    /// <summary>The place as its author set it, or what was opened in it.</summary>
    public bool ShowFirstView()
    {
        if (before is null || curPanoNode is not { } node) return false;
        if (isHidden) View = viewBehind;
        else LookAt(node);
        return true;
    }

    /// <summary>On arrival he looks where its author wants him to look first.</summary>
    private IEnumerator<IWait?> GoBackTo(PanoNode node, Action then)
    {
        var arrivals = turned;
        InitializePanoNode(node);
        yield return Wait.Until(() => turned != arrivals || node != curPanoNode);
        if (node == curPanoNode) then();
    }

    private static bool IsOnShoulders => CtrllerManager.TryGetRig(out var rig) && IsBody(rig.Device);

    private void StandInMiddle()
    {
        // Whatever moves them would move them on.
        Tween.StopAll(avatarTran!);
        avatarTran!.SetPose(Feet, Quaternion.Identity);
        if (Eye is var eye && eye != null && eye != avatarTran)
        {
            Tween.StopAll(eye);
            if (IsAtStation)
            {
                eye.SetLocalPose(new(0, Lower, 0), Quaternion.Identity);
                eye.LocalScale = Vector3.One;
            }
            else if (!IsOnShoulders) eye.SetLocalPose(new(0, 0, -Nearest), Quaternion.Identity);
        }
        if ((fixedViewFov > 0 ? fixedViewFov : before!.FieldOfView) is > 0 and var degrees) SetFieldOfView(degrees);
    }

    /// <summary>Whoever walks about in the scene, or in what was in front, stands beside the panorama, and its locked view would not let him back.</summary>
    internal void StepOut()
    {
        if (!CtrllerManager.TryGetRig(out var rig) || !rig.IsFirstPerson || rig.Device.IsHeadset) return;
        rig.SwitchPersonType(toFirstPerson: false);
        View = viewBehind;
    }

    /// <summary>Brings the learner back to where he was.</summary>
    public void ExitPanoSpace()
    {
        LockView(false);
        if (before is not { } place) return;
        before = null;
        if (avatarTran == null) return;
        Tween.StopAll(avatarTran);
        avatarTran.SetPose(place.Position, place.Rotation);
        if (Eye is var eye && eye != null && eye != avatarTran)
        {
            Tween.StopAll(eye);
            eye.SetLocalPose(place.Eye, place.EyeRotation);
            // On other rigs nobody has changed it here, or it is the display's.
            if (IsAtStation) eye.LocalScale = place.EyeScale;
        }
        if (place.FieldOfView > 0) SetFieldOfView(place.FieldOfView);
        OcuviaPanoFit.Leave();
    }

    /// <summary>The learner has gone on from the open tour, and the next one shall lead back to where he is now.</summary>
    public object? TakeWayOut()
    {
        var place = before;
        before = null;
        return place;
    }

    /// <summary>He is back there, and has yet to leave that tour.</summary>
    public void GiveWayOut(object? place) => before ??= place as Place;

    public void SwitchAutoRotBtnClick() => isAutoRot = !isAutoRot;

    protected override void OnUpdate()
    {
        if (isAutoRot) Pivot.RotateAboutWorldAxis(Vector3.UnitY, -TurnPerSecond * Time.Delta);
    }

    /// <summary>Nothing moves the learner away from the middle, also not a view that was kept elsewhere.</summary>
    protected override void OnLateUpdate()
    {
        if (before is null || avatarTran == null || !CtrllerManager.TryGetRig(out var rig) || !CtrllerManager.TryGetHead(out var head) || !head.LockTranslating) return;
        avatarTran.Position = Feet;
        var eye = head.Carrier;
        if (IsAtStation)
        {
            rig.thirdPersonRoot!.LocalPosition = new(0, Lower, 0);
            rig.thirdPersonRoot.LocalScale = Vector3.One;
        }
        else if (!IsBody(rig.Device) && eye != avatarTran && eye.LocalPosition.Length() > Farthest) eye.LocalPosition *= Farthest / eye.LocalPosition.Length();
    }

    private Vector3 Feet => Owner.Position - Vector3.UnitY * Lower;

    private void LockView(bool locked)
    {
        if (!CtrllerManager.TryGetHead(out var head)) return;
        (head.LockTranslating, head.InverseRotating) = (locked, locked);
        head.Reach = locked ? Farthest : float.PositiveInfinity;
    }

    private float FieldOfView => avatarCams.FirstOrDefault() is var camera && camera != null ? camera.FieldOfView : 0;

    private void SetFieldOfView(float degrees)
    {
        foreach (var camera in avatarCams)
            if (camera != null) camera.FieldOfView = degrees;
    }

    /// <summary>Lets the learner look where the node's author wants him to look first.</summary>
    private void LookAt(PanoNode node)
    {
        Log.Info($"视点转动匹配节点的旋转角度:{node.viewrotOffsetX},{node.viewRotOffsetY}", this);
        isAutoRot = false;
        Pivot.LocalRotation = Quaternion.Identity;
        // Who looks at something before the panorama goes on looking at it.
        if (avatarTran != null && !isHidden)
        {
            if (before is not null) StandInMiddle();
            // Who wears a headset looks up and down himself: with a tilted body the floor would lean as soon as he turns.
            var wearsHeadset = CtrllerManager.TryGetRig(out var worn) && worn.Device.IsHeadset;
            avatarTran.LocalEuler = new(wearsHeadset ? 0 : -node.viewrotOffsetX, -node.viewRotOffsetY, 0);
            turned++;
            // With a headset they would stay behind, aslant and partly out of sight.
            if (CtrllerManager.instance is var controls && controls != null) controls.BringCanvases();
        }
        if (CtrllerManager.TryGetRig(out var rig) && rig.Device.TransportsOnFoot)
        {
            Pivot.LocalScale = new(node.sceneScale * 0.5f);
            if (airWallsGroupTran != null) airWallsGroupTran.Active = false;
        }
        else if (panoVRWalkAreaGObj != null) panoVRWalkAreaGObj.Active = false;
    }
}
