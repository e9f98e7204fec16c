using Engine.Audio;
using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Judging;

namespace Player.Missions;

/// <summary>A graded step. Kinds of steps differ in what finishes them.</summary>
public abstract partial class CommonStepBase : Component, IOperatedStep
{
    [Localizable] public string stepName = "";

    /// <summary>Seconds the step should take; 0 if time does not count.</summary>
    public int expectTime;
    [Localizable] public string tipsContent = "";
    [Localizable] public AudioClip? tipsAudioClip;
    public Texture? tipsTexture;

    /// <summary>The hint opens by itself when it is the step's turn, in practice.</summary>
    public bool autoShowTips;

    /// <summary>From where the step is seen best; the first camera below it if none is named.</summary>
    public Camera? tipCamera;

    /// <summary>What must be done before.</summary>
    public CommonStepBase[] preCommonSteps = [];
    public SceneEvent stepSwitchActiveEvent = new(), finishEvent = new(), unfocusingEvent = new(), undoEvent = new();
    public bool goToTipsCameraAfterUndo;

    /// <summary>Undoing gives the points back, and the step is judged anew.</summary>
    public bool resetScoreAfterUndo;

    protected IStepDriver? myDriver;
    protected SceneObject? tipCameraTarget;
    private CommonMissionSrc? mission;
    private CommonStepGroup? group;
    private bool wasNext, waited;

    // The step's row in the mission window keeps itself up to date through these.
    [NotAuthored] public Action? uiEventActiving, uiActionFinishingEvent;

    public bool IsActiveStep { get; protected set; }

    /// <summary>Asked for at any time: the mission and groups use a step before it wakes.</summary>
    public CommonMissionSrc? MyCommonMissionSrc() => mission != null ? mission : mission = Owner.GetAbove<CommonMissionSrc>();

    public CommonStepGroup? MyGroup() => group != null ? group : group = Owner.GetAbove<CommonStepGroup>();

    /// <summary>Whether the learner could do it now, if it is its turn.</summary>
    public virtual bool TrigerIsActive => !myDriver.IsAlive() || myDriver.IsInteractable();

    protected override void OnWake()
    {
        if (stepName.Length == 0) stepName = "步骤";
        if (tipCamera == null) tipCamera = Owner.GetBelow<Camera>(inactiveToo: true);
        if (tipCamera != null) tipCameraTarget = CtrllerUtility.ParsePreCamTarget(tipCamera, 1);
        foreach (var listener in Owner.GetAllBelow<AudioListener>(inactiveToo: true)) listener.Destroy();
    }

    /// <summary>Gives the step its turn, or takes it.</summary>
    public virtual void SetStepActive(bool active)
    {
        IsActiveStep = active;
        if (active)
        {
            stepSwitchActiveEvent.Invoke();
            HintByItself();
        }
        else HideHint();
        uiEventActiving?.Invoke();
    }

    /// <summary>The mission says how the step stands. It opens and closes when that changes, not each time it is said.</summary>
    /// <param name="next">It is the step's turn in its group.</param>
    /// <param name="closes">It was done, and its group goes on to others.</param>
    /// <param name="again">It was undone, and opens whatever it waits for.</param>
    /// <param name="regained">Another one was undone: what is done already does not open with its group once more.</param>
    internal void TakeTurn(bool next, bool closes, bool again, bool regained)
    {
        var waits = !Array.TrueForAll(preCommonSteps, step => step.IsFinished);
        var active = again || !closes && (waits != waited ? !waits : next != wasNext ? next : IsActiveStep);
        (wasNext, waited) = (next, waits);
        if (regained && IsFinished && !IsActiveStep) return;
        if (again || active != IsActiveStep) SetStepActive(active);
    }

    /// <summary>What the learner did is judged, and the step only has to end: help is neither needed nor paid for.</summary>
    internal virtual bool IsJudged => false;

    /// <summary>The learner has answered: if he goes on in the scene he is only early.</summary>
    internal virtual bool IsAnswered => IsJudged;

    /// <summary>Does the step for the learner, which costs its points. What is judged already was his own work.</summary>
    public void AutoExecuteStep()
    {
        if (IsJudged)
        {
            GoOn();
            return;
        }
        MinusScoreOfStep(fullScoreOfStep * Scoring.DoneForLearner, Scoring.DoneNote);
        OnAutoExecuteStep();
        if (myDriver.IsAlive())
        {
            myDriver.AutoExecute(Owner);
            return;
        }
        if (!IsDoneForLearner) Log.Error("没有为myDriver设置自动完成的驱动体，仅自动完成，为执行任何动作", source: this);
        FinishSelf();
    }

    /// <summary>Shows how it is done, which costs points.</summary>
    public virtual void ShowStepTips()
    {
        ShowPaidHint(Scoring.HintNote);
        ShowFromTipCamera();
        if (myDriver.IsAlive()) myDriver.ShowTips();
    }

    /// <summary>Takes the view to a preset camera.</summary>
    public void AlignCameraToPreset(Camera? camera)
    {
        if (camera != null) PreView.Align(camera, CtrllerUtility.ParsePreCamTarget(camera, 1), fade: false, locked: false);
    }

    /// <summary>The mission binds triggers before the steps wake.</summary>
    public virtual void SetTargetStepForTrigger() { }

    public virtual void LockStep() { }

    public virtual void UnlockStep() { }

    /// <summary>Something is there that shows how the step is done when it is done for the learner; a driver is not needed.</summary>
    protected virtual bool IsDoneForLearner => false;

    protected virtual void OnAutoExecuteStep() { }

    /// <summary>Ends what is judged, where that waits for the learner.</summary>
    protected virtual void GoOn() { }

    protected virtual void OnUndoAction() { }

    protected void ShowFromTipCamera() => PreView.Align(tipCamera, tipCameraTarget, fade: false, locked: false);

    /// <summary>The author forgot something: the step can never be done, the mission goes on.</summary>
    protected void GiveUp(string problem)
    {
        Log.Error(problem, source: this);
        IsActiveStep = false;
    }
}
