using System.Numerics;
using System.Runtime.CompilerServices;
using Engine.Animation.Tweens;
using Engine.Base;
using Engine.Content;
using Engine.Rendering;
using Engine.Scenes;
using RARadiz;

namespace Player.Controllers;

// Where others send the view, and what they bring before it.
public abstract partial class Head
{
    private const float FadeSize = 0.04f;

    /// <summary>The spheres around the cameras that turn black for a moment.</summary>
    [NotAuthored] public List<Renderer> fadeRendererList = [];

    private Routine? fading;
    private Action? awaited;
    private int moves;
    private bool isUnderWay, isChoosing, isChosen;
    private double arrivedAt = double.NegativeInfinity;

    /// <summary>When the view has last moved by itself.</summary>
    internal double MovedAt => isUnderWay && !isChosen ? Time.Now : arrivedAt;

    /// <summary>How long it gets dark, stays so and gets light again: shorter where the view surrounds the learner or stands out of its display.</summary>
    private float FadeTime => myCtrller == null || myCtrller.Device is { IsHeadset: false, HasPen: false, Kind: not DeviceKind.Station } ? 0.9f : 0.3f;

    /// <summary>How long a move takes; whoever wears the view would feel sick in one.</summary>
    protected virtual float GlideTime => 0.5f;

    /// <summary>Whether a resource has been brought before the view.</summary>
    public bool HaveFocusSource { get; protected set; }

    /// <summary>The scale that the focused resource got then.</summary>
    public Vector3 curFocusSourceScaleFactor { get; private set; } = Vector3.One;

    /// <summary>
    /// Moves the view to a preset camera, looking at the target. The view stays there if the camera or the caller locks
    /// it. What is loaded afterwards is told once, when the view has arrived or another move takes over.
    /// </summary>
    public virtual void AlignHeadToPreCam(Camera presetCamera, SceneObject? targetTran, Action? loadedAction, bool fade, bool lockHead)
    {
        GeneralUtility.Silence(presetCamera);
        var eye = presetCamera.Owner;
        var move = MoveToPreCam(presetCamera, targetTran);
        Go(fade || eye.Get<CameraFadingTransfer>() is not null, seconds =>
        {
            move(seconds);
            if (presetCamera != null) ApplyCameraData(presetCamera, false);
        }, () =>
        {
            loadedAction?.Invoke();
            // A place half-way is no view that anybody chose.
            if (!isReplaced && ViewManager.Instance != null) ViewManager.Instance.SetKeyView();
        }, lockHead || eye.Get<CameraLocker>() is not null);
    }

    /// <summary>How this device gets to a preset camera as it stands now, in so many seconds once it is called.</summary>
    protected abstract Action<float> MoveToPreCam(Camera presetCamera, SceneObject? targetTran);

    /// <summary>Moves the view so that a thing of this size fills it.</summary>
    public abstract void AlignHeadToTarget(Vector3 refFocusPos, Vector3 boundSize, Action? loadedAction);

    /// <summary>Moves the view to where it once was.</summary>
    public abstract void AlignHeadToView(Vector3 camPos, Vector3 camEulur, Vector3 targetPos, float fieldOfView, Action? loadedAction);

    /// <summary>The learner himself sends the view somewhere, and sees that coming.</summary>
    internal void GoByChoice(Action go)
    {
        isChoosing = true;
        try { go(); }
        finally { isChoosing = false; }
    }

    /// <summary>Moves the view so that it shows the object.</summary>
    public abstract void FocusGameObject(SceneObject? target, Action? loadedAction, bool recordView);

    /// <summary>Puts the place that the view turns about, and how far off it is.</summary>
    public virtual void SetGodViewTarget(float distance, Vector3 targetPos) { }

    /// <summary>Goes along with a moving preset camera, called every frame: from wherever the view is, it comes there without a jump.</summary>
    public virtual void KeepUpWith(Camera presetCamera, SceneObject? targetTran) => FollowingPreCam(presetCamera, targetTran);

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

    /// <summary>Begins a move in place of the one under way, whose sender is told at once. Whatever locked the view locked the one before.</summary>
    protected void Go(bool fade, Action<float> move, Action? done, bool locked = false, float? glideTime = null)
    {
        // Nobody sees the way to a scene that is still to come.
        var time = Graphics.IsSceneArriving ? 0 : glideTime ?? GlideTime;
        Arrive(replaced: true);
        (lockHeadViewViaCamera, isChosen) = (locked, isChoosing);
        var mine = ++moves;
        // What the other sender began when it was told is replaced too, and hears of the end with us.
        awaited += done;
        isUnderWay = true;
        if (fade) FadeTran(FadeTime, () => Begin(MathF.Min(time, FadeTime / 3)));
        else Begin(time);

        void Begin(float seconds)
        {
            if (mine != moves) return;
            move(seconds);
            if (seconds == 0) Arrive();
            else CtrllerUtility.After(seconds, this, () => { if (mine == moves) Arrive(); });
        }
    }

    /// <summary>While the end of a move is told: whether another one has taken its place.</summary>
    private bool isReplaced;

    private void Arrive(bool replaced = false)
    {
        if (isUnderWay && !isChosen) arrivedAt = Time.Now;
        isUnderWay = false;
        var (told, around) = (awaited, isReplaced);
        (awaited, isReplaced) = (null, replaced);
        try { told?.Invoke(); }
        catch (Exception e) { Log.Error("What follows a move of the view failed", e, this); }
        finally { isReplaced = around; }
    }

    /// <summary>Puts the body on the ground below a place, so that the eye stands there and looks the given way.</summary>
    protected void MoveBody(Vector3 eye, Vector3 look, float seconds)
    {
        if (myCtrller == null || myCtrller.firstPersonBody == null) return;
        var body = myCtrller.firstPersonBody;
        if (!Ctrller.Ground(eye, out var ground)) ground = eye.Y - Ctrller.EyeHeight;
        Glide.Position(body, eye with { Y = ground }, seconds);
        Glide.Euler(body, new(0, look.Y, 0), seconds);
        Glide.LocalPosition(WalkingEye, new(0, eye.Y - ground, 0), seconds);
        Glide.LocalEuler(WalkingEye, new(look.X, 0, 0), seconds);
    }

    /// <summary>Lets the learner stand so far from a place, on the side where he is, and look at it.</summary>
    protected void StandBefore(Vector3 focus, float distance, float seconds)
    {
        var eye = Carrier.Position;
        var level = Maths.Normalize((focus - eye) with { Y = 0 });
        if (level == default) level = Carrier.Forward;
        var place = focus with { Y = eye.Y } - level * distance;
        MoveBody(place, Angles.ToEuler(Angles.LookAlong(focus - place, Vector3.UnitY)), seconds);
    }

    /// <summary>Takes over what a preset camera shows and how.</summary>
    protected void ApplyCameraData(Camera preset, bool applyEffect)
    {
        foreach (var camera in ViewCameras)
        {
            if (preset.Quality is { } quality) camera.Quality?.TakeOver(quality, applyEffect);
            (camera.Background, camera.Mask) = (preset.Background, preset.Mask);
            if (myCtrller != null && myCtrller.Device.IsFlat) Glide.FieldOfView(camera, preset.FieldOfView, Graphics.IsSceneArriving ? 0 : 0.5f);
        }
    }

    /// <summary>Ends the effects that a content scene brought along.</summary>
    public virtual void ClearCurCamEffect() { }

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
            // Both eyes of one camera have to be inside, and what it draws begins there too.
            if (sphere.Owner.Parent!.Get<Camera>() is { } camera)
                sphere.Owner.LocalScale = new(MathF.Max(FadeSize, 4 * camera.Near / MathF.Max(camera.Owner.WorldScale.X, 1e-3f)) + (camera.Stereo ? MathF.Abs(camera.StereoSeparation) : 0));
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
        var sphere = new SceneObject("Fade", camera.Owner) { LocalScale = new(FadeSize), Layer = Layers.GeneralCtrller };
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
        // Whoever has been made large or small sees it as large as ever.
        distance *= carrier.WorldScale.Z;
        // Brought again it stands as when it came.
        var again = Brought.TryGetValue(target, out var came);
        if (again) target.LocalRotation = came!.Value;
        else Brought.Add(target, new(target.LocalRotation));
        target.RotateAboutOwnAxis(Vector3.UnitY, carrier.Euler.Y);
        // A little below the eyes; a view that turns about what was brought has gone down with it.
        var place = carrier.Position + carrier.DirectionToWorld(new(0, again && GoesToWhatIsBrought ? 0 : -distance / 10, distance));
        var bounds = CtrllerUtility.GetBounds(target);
        var largest = MathF.Max(bounds.Size.X, MathF.Max(bounds.Size.Y, bounds.Size.Z));
        var seconds = Graphics.IsSceneArriving ? 0 : 0.5f;
        if (largest > 0)
        {
            var k = distance * FitFactor / largest;
            Tween.Position(target, place + (target.Position - bounds.Center) * k, seconds);
            Tween.Scale(target, target.LocalScale * k, seconds);
            ScaleLightsAndParticles(target, target.LocalScale * k);
            if (curSourceFirstAlign) curFocusSourceScaleFactor = target.LocalScale * k;
        }
        else
        {
            // Nothing of it can be seen, so there is no size to fit.
            Tween.Position(target, place, seconds);
            if (curSourceFirstAlign) curFocusSourceScaleFactor = target.LocalScale;
        }
        if (loadedAction is not null) CtrllerUtility.After(0.5f, this, loadedAction);
        if (!IsFirstPerson)
        {
            SetGodViewTarget(distance, place);
            if (largest > 0 && curSourceFirstAlign) ShowBetweenWindows(target, place, distance * FitFactor / largest);
        }
        HaveFocusSource = true;
        if (curSourceFirstAlign) AwaitFirstView();
    }

    /// <summary>The view is on its way to where a model is seen first.</summary>
    protected bool AwaitsFirstView { get; private set; }

    /// <summary>Where the learner sees a model first is where the way to the beginning leads.</summary>
    protected void AwaitFirstView()
    {
        AwaitsFirstView = isUnderWay;
        if (isUnderWay) awaited += NoteFirstView;
        else NoteFirstView();
    }

    private void NoteFirstView()
    {
        AwaitsFirstView = false;
        if (!isReplaced && ViewManager.Instance != null) ViewManager.Instance.NoteFirstKeyView();
    }

    /// <summary>On a screen with windows, what was brought stands in the part that they leave free.</summary>
    protected virtual void ShowBetweenWindows(SceneObject model, Vector3 middle, float growth) { }

    /// <summary>How things were turned that were brought before the eyes.</summary>
    private static readonly ConditionalWeakTable<SceneObject, StrongBox<Quaternion>> Brought = [];

    /// <summary>Whether the eyes come level with what is brought before them.</summary>
    protected virtual bool GoesToWhatIsBrought => false;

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
