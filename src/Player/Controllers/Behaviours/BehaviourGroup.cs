using Engine.Rendering;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>
/// A response of the scene without code: moves the view, shows and hides objects, plays timelines, fires an event, waits
/// until that has played out, and fires another one.
/// </summary>
public abstract class BehaviourGroup : Component
{
    private const float ShortestTime = 0.5f;

    /// <summary>A label for authors.</summary>
    public string showName = "";

    /// <summary>Seconds that the response lasts; 0 takes the longest timeline.</summary>
    public float behaviourTime;

    /// <summary>Where the view goes; the first camera below if none is named.</summary>
    public Camera? preCamera;

    /// <summary>The view follows the camera all the time instead of going there once.</summary>
    public bool preCamAlignAlways;
    public bool fadePreCamera, lockPreCamera;
    public SceneObject?[] willShowTransforms = [], willHideTransforms = [];
    public BehaviourTimeLineUnit[]? timelineUnits;
    public SceneEvent eventTrigger = new(), eventAfterBehaviour = new();
    public Camera? preCamAfterBehaviour;
    public bool fadePreCamAfterBehaviour, lockPreCamAfterBehaviour;

    protected bool isPlayingTimeLine;
    protected double startTimeForTimeLine;
    internal float progressForTimeLine;

    /// <summary>What the two cameras look at; found or made if a kind does not name it.</summary>
    protected SceneObject? seen, seenAfterBehaviour;
    protected bool isExecuting;
    private readonly List<Routine> running = [];

    public bool HaveFinished { get; private set; }

    /// <summary>From the beginning of a response until all that comes of it is done.</summary>
    public bool IsRunning { get; protected set; }

    protected override void OnWake()
    {
        if (preCamera == null) preCamera = OwnCamera();
        if (preCamera != null && seen == null) seen = CtrllerUtility.ParsePreCamTarget(preCamera, 1);
        if (preCamAfterBehaviour != null && seenAfterBehaviour == null) seenAfterBehaviour = CtrllerUtility.ParsePreCamTarget(preCamAfterBehaviour, 1);
        ParseBehaviourTime();
    }

    /// <summary>The camera of a response whose author names none.</summary>
    protected virtual Camera? OwnCamera() => CtrllerUtility.ParsePreCam(Owner);

    /// <summary>For authors whose response plays something else each time.</summary>
    public void SetBehaviourTime(float seconds) => behaviourTime = MathF.Max(seconds, ShortestTime);

    /// <summary>Gives a response without a time the length of its timelines; none is shorter than half a second.</summary>
    public void ParseBehaviourTime()
    {
        if (behaviourTime == 0 && timelineUnits is { Length: > 0 }) behaviourTime = timelineUnits.Max(unit => unit.stopTime - unit.startTime);
        behaviourTime = MathF.Max(behaviourTime, ShortestTime);
    }

    public virtual void Execute() => Play(this, null);

    /// <param name="host">Carries the waiting; an object that the response hides would never see its end.</param>
    /// <param name="done">Called once, when all is over.</param>
    protected void Play(Component host, Action? done)
    {
        (HaveFinished, isExecuting, IsRunning) = (false, true, true);
        if (!preCamAlignAlways) PreView.Align(preCamera, seen, fadePreCamera, lockPreCamera);
        PreView.Switch(willShowTransforms, willHideTransforms);
        PlayTimelines();
        eventTrigger.Invoke();
        Run(host, FollowUp(done));
    }

    /// <summary>Ends the response where it is: nothing that would have come at its end happens.</summary>
    public void CallOff()
    {
        foreach (var routine in running) routine.Stop();
        running.Clear();
        PauseTimelines();
        isExecuting = IsRunning = false;
    }

    /// <summary>For a step that is undone: hides what the response showed, and shows what it hid.</summary>
    public void TakeBack() => PreView.Switch(willHideTransforms, willShowTransforms);

    protected void Run(Component host, IEnumerator<IWait?> steps)
    {
        running.RemoveAll(routine => routine.IsDone);
        running.Add(host.StartRoutine(steps));
    }

    private void PauseTimelines()
    {
        if (!isPlayingTimeLine) return;
        isPlayingTimeLine = false;
        foreach (var unit in timelineUnits ?? []) unit.Pause();
    }

    protected void PlayTimelines()
    {
        if (timelineUnits is null) return;
        foreach (var unit in timelineUnits) unit.Play();
        (isPlayingTimeLine, startTimeForTimeLine) = (true, Now);
    }

    protected override void OnUpdate()
    {
        if (isPlayingTimeLine && behaviourTime > 0)
        {
            progressForTimeLine = (float)Math.Clamp((Now - startTimeForTimeLine) / behaviourTime, 0, 1);
            if (progressForTimeLine >= 1) PauseTimelines();
        }
        // Hidden by its scene, it was over at once.
        isExecuting &= running.Exists(static routine => !routine.IsDone);
        if (isExecuting && preCamAlignAlways) PreView.Follow(preCamera, seen);
    }

    /// <summary>Waits until the response has played out, and ends it.</summary>
    protected IEnumerator<IWait?> FollowUp(Action? done)
    {
        yield return Wait.Seconds(behaviourTime, this);
        isExecuting = false;
        yield return null;
        if (this == null)
        {
            done?.Invoke();
            yield break;
        }
        eventAfterBehaviour.Invoke();
        PreView.Align(preCamAfterBehaviour, seenAfterBehaviour, fadePreCamAfterBehaviour, lockPreCamAfterBehaviour);
        IsRunning = false;
        done?.Invoke();
        HaveFinished = true;
    }
}

/// <summary>Responds when a scene event or another component says so.</summary>
public sealed class GeneralActorBehaviourGroup : BehaviourGroup;

/// <summary>Responds whenever it is switched on.</summary>
public sealed class GeneralEnableBehaviourGroup : BehaviourGroup
{
    private bool wasAside;

    protected override void OnEnable()
    {
        if (!wasAside) Execute();
        wasAside = false;
    }

    protected override void OnDisable() => wasAside = Owner.IsHeld;
}

/// <summary>Responds once, when the scene starts.</summary>
public sealed class GeneralStartBehaviourGroup : BehaviourGroup
{
    [Authored(Shorthand = true)] public bool lockTriggerCam { get => lockPreCamera; set => lockPreCamera = value; }

    [Authored(Shorthand = true)] public bool lockTriggerCamAfterBehaviour { get => lockPreCamAfterBehaviour; set => lockPreCamAfterBehaviour = value; }

    protected override void OnStart() => Execute();
}

/// <summary>What all responses do with preset cameras and objects.</summary>
internal static class PreView
{
    public static void Align(Camera? camera, SceneObject? target, bool fade, bool locked)
    {
        if (camera != null && CtrllerManager.TryGetHead(out var head)) head.AlignHeadToPreCam(camera, target, null, fade, locked);
    }

    public static void Align(Camera? camera, bool fade, bool locked)
    {
        if (camera != null) Align(camera, CtrllerUtility.ParsePreCamTarget(camera, 1), fade, locked);
    }

    public static void Follow(Camera? camera, SceneObject? target)
    {
        if (camera != null && CtrllerManager.TryGetHead(out var head)) head.KeepUpWith(camera, target);
    }

    /// <summary>Shows, then hides; an object in both lists ends hidden.</summary>
    public static void Switch(SceneObject?[] show, SceneObject?[] hide)
    {
        foreach (var target in show)
            if (target != null) target.Active = true;
        foreach (var target in hide)
            if (target != null) target.Active = false;
    }
}
