using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Judging;

namespace Player.TaskFlow;

/// <summary>A step of a task: it is entered when its turn has come, and finished once.</summary>
public abstract class FlowStep : Component
{
    /// <summary>The object's name if not set.</summary>
    public string stepName = "";

    /// <summary>How it is done.</summary>
    public string tipsContent = "";
    public SceneEvent enterEvent = new(), finishEvent = new();

    // The step's row in the list keeps itself up to date through these.
    [NotAuthored] public Action? uiEventEntering, uiEventExit;

    private Camera? enterCam;
    private SceneObject? enterCamTarget;
    private FlowTask? task;

    /// <summary>The step is done on the interface, where its hint must not cover it.</summary>
    internal virtual bool IsOnScreen => false;

    /// <summary>The things in the scene that the learner has to reach: its hint keeps clear of them.</summary>
    internal virtual IEnumerable<Actor?> ToClick => [];
    private protected FlowHint Hint { get; } = new();
    private protected RunStep Judged { get; } = new();
    internal StepPoints Points => Judged.Points;

    /// <summary>From where the trigger is seen while it works, and what it looks at.</summary>
    public Camera? TriggerCam { get; private set; }
    protected SceneObject? TriggerCamTarget { get; private set; }

    /// <summary>Authored as a percentage of the task, 0 for a share of what the others leave; points as soon as the mission has woken.</summary>
    [Authored] public float fullScoreOfStep { get => Points.Full; set => Points.Told = value; }
    public float minusScoreOfStep => Points.Lost;
    public float ScoreOfStep => Points.Taken;
    public bool IsFinished => Judged.IsFinished;
    public bool IsLatest => IsFinished && Run.Latest == Judged;

    /// <summary>The scene answers what the learner did, and then the step is finished. Nothing costs points any more.</summary>
    public bool IsAnswering { get; private set; }

    public int NumInTask
    {
        get
        {
            var place = (OfTask()?.StepsCount ?? 0) - 1;
            while (place >= 0 && OfTask()!.Steps[place] != this) place--;
            return place;
        }
    }

    /// <summary>Cameras on objects that are switched off count, too.</summary>
    protected virtual bool SeesHiddenCameras => false;
    protected bool MayLose => !IsFinished && !IsAnswering;

    /// <summary>Asked for at any time: the mission uses a step before that wakes.</summary>
    internal FlowTask? OfTask() => task != null ? task : task = Owner.GetAbove<FlowTask>();

    internal Flow? Mission() => OfTask()?.Mission();

    /// <summary>A step that stands alone is judged all the same.</summary>
    private protected Run Run => Mission()?.Run ?? (field ??= new());

    /// <summary>The first camera below is where the learner looks when it is his turn, the second one is the trigger's.</summary>
    protected override void OnWake()
    {
        if (stepName.Length == 0) stepName = Owner.Name;
        var cameras = Owner.GetAllBelow<Camera>(inactiveToo: SeesHiddenCameras).ConvertAll(static camera => (Camera: camera, Target: CtrllerUtility.ParsePreCamTarget(camera, 1)));
        if (cameras.Count > 0) (enterCam, enterCamTarget) = cameras[0];
        if (cameras.Count > 1) (TriggerCam, TriggerCamTarget) = cameras[1];
    }

    protected override void OnStart() => InitializeStep();

    protected override void OnDestroy() => Hint.Hide();

    /// <summary>It is the step's turn.</summary>
    public virtual void Enter()
    {
        uiEventEntering?.Invoke();
        PreView.Align(enterCam, enterCamTarget, fade: false, locked: false);
        OnEnter();
        enterEvent.Invoke();
    }

    /// <summary>The step is done, once; the next one is entered.</summary>
    public void FinishSelf()
    {
        if (IsFinished) return;
        finishEvent.Invoke();
        IsAnswering = false;
        Hint.Hide();
        Run.Finish(Judged, comesIn: false);
        if (Mission() is { } flow) flow.HaveFinishedStepsCount++;
        OnFinished();
        OfTask()?.JudgeAndUpdateTaskStatus();
        uiEventExit?.Invoke();
    }

    /// <summary>From now on the scene answers; whoever says so finishes the step.</summary>
    internal void BeginAnswer() => IsAnswering = true;

    protected virtual void InitializeStep() { }

    protected virtual void OnEnter() { }

    /// <summary>Its points are known, and nobody has gone on yet.</summary>
    protected virtual void OnFinished() { }
}
