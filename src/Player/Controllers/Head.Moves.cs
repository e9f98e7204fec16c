using System.Numerics;
using Engine.Animation.Tweens;
using Engine.Base;
using Engine.Content;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Controllers;

// Where others send the view, and what they bring before it.
public abstract partial class Head
{
    /// <summary>The spheres around the cameras that turn black for a moment.</summary>
    [NotAuthored] public List<Renderer> fadeRendererList = [];

    private Routine? fading;

    /// <summary>Whether a resource has been brought before the view.</summary>
    public bool HaveFocusSource { get; protected set; }

    /// <summary>The scale that the focused resource got then.</summary>
    public Vector3 curFocusSourceScaleFactor { get; private set; } = Vector3.One;

    /// <summary>
    /// Moves the view to a preset camera, looking at the target. The view stays there if the camera or the caller locks
    /// it. What is loaded afterwards is told once, when the view has arrived or another move takes over.
    /// </summary>
    public abstract void AlignHeadToPreCam(Camera presetCamera, SceneObject? targetTran, Action? loadedAction, bool fade, bool lockHead);

    /// <summary>Moves the view so that a thing of this size fills it.</summary>
    public abstract void AlignHeadToTarget(Vector3 refFocusPos, Vector3 boundSize, Action? loadedAction);

    /// <summary>Moves the view to where it once was.</summary>
    public abstract void AlignHeadToView(Vector3 camPos, Vector3 camEulur, Vector3 targetPos, float fieldOfView, Action? loadedAction);

    /// <summary>Moves the view so that it shows the object.</summary>
    public abstract void FocusGameObject(SceneObject? target, Action? loadedAction, bool recordView);

    /// <summary>Puts the place that the view turns about, and how far off it is.</summary>
    public virtual void SetGodViewTarget(float distance, Vector3 targetPos) { }

    public void AlignHeadToPreCamWithEffect(Camera camera, SceneObject? target, Action? loadedAction)
    {
        AlignHeadToPreCam(camera, target, loadedAction, false, false);
        ApplyCameraData(camera, true);
    }

    /// <summary>Puts the view at a moving preset camera, called every frame.</summary>
    public virtual void FollowingPreCam(Camera presetCamera, SceneObject? targetTran)
    {
        if (targetTran == null) CtrllerUtility.ParsePreCamTarget(presetCamera, 1);
    }

    /// <summary>Takes over what a preset camera shows and how.</summary>
    protected void ApplyCameraData(Camera preset, bool applyEffect)
    {
        foreach (var camera in ViewCameras)
        {
            if (preset.Quality is { } quality) camera.Quality?.TakeOver(quality, applyEffect);
            (camera.Background, camera.Mask) = (preset.Background, preset.Mask);
            if (myCtrller != null && myCtrller.Device.IsFlat) Tween.FieldOfView(camera, preset.FieldOfView, 0.5f);
        }
    }

    /// <summary>Ends the effects that a content scene brought along.</summary>
    public virtual void ClearCurCamEffect() { }

    protected Camera[] ViewCameras => mainCams.Length > 0 ? mainCams : myMainCam != null ? [myMainCam] : [];

    /// <summary>Turns the picture black, acts, and shows it again. Without anything to turn black it acts at once.</summary>
    protected void FadeTran(float fadeDuration, Action? middleFadeAction)
    {
        fadeRendererList.RemoveAll(static sphere => sphere == null);
        if (fadeRendererList.Count == 0) middleFadeAction?.Invoke();
        else
        {
            // One that is under way would brighten the picture in the middle of this one.
            StopRoutine(fading);
            fading = StartRoutine(Fade(fadeDuration / 3, middleFadeAction));
        }
    }

    private IEnumerator<IWait?> Fade(float third, Action? middle)
    {
        foreach (var sphere in fadeRendererList)
        {
            sphere.Enabled = true;
            Tween.Alpha(sphere.Material, 1, third);
        }
        yield return Wait.Seconds(third);
        middle?.Invoke();
        yield return Wait.Seconds(third);
        foreach (var sphere in fadeRendererList)
            if (sphere != null) Tween.Alpha(sphere.Material, 0, third).Then(() => { if (sphere != null) sphere.Enabled = false; });
    }

    private void AddFadeSphere(Camera camera)
    {
        if (Assets.Load<Material>(Store.Source, "HeadFadeMat") is not { } material) return;
        var sphere = new SceneObject("Fade", camera.Owner) { LocalScale = new(0.04f), Layer = Layers.GeneralCtrller };
        fadeRendererList.Add(sphere.Add<MeshRenderer>(renderer =>
        {
            renderer.Mesh = Assets.Load<Mesh>(Store.Source, "sphere");
            renderer.SharedMaterial = material;
            renderer.CastsShadows = false;
            renderer.AlwaysInFront = true;
            renderer.Enabled = false;
        }));
    }

    /// <summary>
    /// Brings an object before the eyes, in a size that fits there. Once one resource stands there, further ones are
    /// looked at where they are, unless they are to be the first.
    /// </summary>
    public virtual void AlignGameObjectAheadOfView(SceneObject target, float distance, Action? loadedAction, bool curSourceFirstAlign)
    {
        Log.Info($"将物体移动到眼前：{Owner.Name}");
        if (!curSourceFirstAlign && HaveFocusSource)
        {
            Log.Info("FocusGameObject");
            FocusGameObject(target, loadedAction, true);
            return;
        }
        var carrier = Carrier;
        if (myCtrller != null && myCtrller.firstPersonBody != null) distance *= myCtrller.firstPersonBody.LocalScale.Z;
        target.RotateAboutOwnAxis(Vector3.UnitY, carrier.Euler.Y);
        var place = carrier.PointToWorld(new(0, -distance / 10, distance));
        var bounds = CtrllerUtility.GetBounds(target);
        var largest = MathF.Max(bounds.Size.X, MathF.Max(bounds.Size.Y, bounds.Size.Z));
        if (largest > 0)
        {
            var k = distance * FitFactor / largest;
            Tween.Position(target, place + (target.Position - bounds.Center) * k, 0.5f);
            Tween.Scale(target, target.LocalScale * k, 0.5f);
            ScaleLightsAndParticles(target, target.LocalScale * k);
            if (curSourceFirstAlign) curFocusSourceScaleFactor = target.LocalScale * k;
        }
        else
        {
            // Nothing of it can be seen, so there is no size to fit.
            Tween.Position(target, place, 0.5f);
            if (curSourceFirstAlign) curFocusSourceScaleFactor = target.LocalScale;
        }
        if (loadedAction is not null) CtrllerUtility.After(0.5f, this, loadedAction);
        if (!IsFirstPerson) SetGodViewTarget(distance, place);
        HaveFocusSource = true;
    }

    /// <summary>Shows the focused resource larger or smaller than it was when it came.</summary>
    public void ScaleGameObjectAheadOfView(SceneObject target, float factor) => target.LocalScale = curFocusSourceScaleFactor * factor;

    private float FitFactor => myCtrller == null ? 1
        : myCtrller.Device is { IsFlat: true } or { IsStereo: true } && myMainCam != null ? MathF.Tan(float.DegreesToRadians(myMainCam.FieldOfView) / 2) * 1.5f
        : myCtrller.Device.SizeAhead;

    /// <summary>Lamps and clouds do not grow with what they belong to: their reach and pull have to.</summary>
    private static void ScaleLightsAndParticles(SceneObject target, Vector3 scale)
    {
        foreach (var cloud in target.GetAllBelow<ParticleSystem>(inactiveToo: true))
        {
            cloud.Space = SimulationSpace.Local;
            cloud.GravityFactor *= scale.X / OwnScale(cloud.Owner);
            if (cloud.Scaling == ScalingMode.Local && cloud.Owner != target) Tween.Scale(cloud.Owner, scale, 0.5f);
        }
        foreach (var lamp in target.GetAllBelow<Light>(inactiveToo: true))
        {
            if (lamp.Kind == LightKind.Directional) continue;
            lamp.Range *= scale.X / OwnScale(lamp.Owner);
            if (lamp.Owner != target) lamp.Owner.LocalScale = scale;
        }

        static float OwnScale(SceneObject owner) => owner.LocalScale.X == 0 ? 1 : owner.LocalScale.X;
    }
}
