using Engine.Audio;
using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.CourseModel.Records;

namespace Player.Missions;

/// <summary>A graded step. Kinds of steps differ in what finishes them.</summary>
public abstract partial class CommonStepBase : Component
{
    public string stepName = "";

    /// <summary>Seconds the step should take; 0 if time does not count.</summary>
    public int expectTime;
    public float fullScoreOfStep;
    public string tipsContent = "";
    public AudioClip? tipsAudioClip;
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
    private readonly List<CommonStepBase> myPostPositionSteps = [];

    // The step's row in the mission window keeps itself up to date through these.
    [NotAuthored] public Action? uiEventActiving, uiActionFinishingEvent;

    public bool IsActiveStep { get; protected set; }
    public bool IsFinished { get; private set; }

    /// <summary>Asked for at any time: the mission and groups use a step before it wakes.</summary>
    public CommonMissionSrc? MyCommonMissionSrc() => mission != null ? mission : mission = Owner.GetAbove<CommonMissionSrc>();

    public CommonStepGroup? MyGroup() => group != null ? group : group = Owner.GetAbove<CommonStepGroup>();

    public SrcOpStep srcOpStep { get; } = new();

    /// <summary>Whether the learner could do it now, if it is its turn.</summary>
    public virtual bool TrigerIsActive => !myDriver.IsAlive() || myDriver.IsInteractable();

    protected override void OnWake()
    {
        if (stepName.Length == 0) stepName = "步骤";
        if (tipCamera == null) tipCamera = Owner.GetBelow<Camera>(inactiveToo: true);
        if (tipCamera != null) tipCameraTarget = CtrllerUtility.ParsePreCamTarget(tipCamera, 1);
        foreach (var listener in Owner.GetAllBelow<AudioListener>(inactiveToo: true)) listener.Destroy();
    }

    protected override void OnStart()
    {
        if (preCommonSteps.Length == 0) return;
        SetStepActive(false);
        foreach (var step in preCommonSteps) step.RegPostPositionStep(this);
    }

    /// <summary>Gives the step its turn, or takes it.</summary>
    public virtual void SetStepActive(bool active)
    {
        IsActiveStep = active;
        if (active)
        {
            stepSwitchActiveEvent.Invoke();
            if (autoShowTips && MyGroup() is { stepSortSeriously: true }) HintByItself();
        }
        uiEventActiving?.Invoke();
    }

    /// <summary>Does the step for the learner, who gets no points for it.</summary>
    public void AutoExecuteStep()
    {
        MinusScoreOfStep(fullScoreOfStep, "正在自动完成本步骤操作，自动完成步骤不得分。");
        OnAutoExecuteStep();
        if (myDriver.IsAlive())
        {
            myDriver.AutoExecute(Owner);
            return;
        }
        FinishSelf();
        Log.Error("没有为myDriver设置自动完成的驱动体，仅自动完成，为执行任何动作", source: this);
    }

    /// <summary>Shows how it is done, for a quarter of the points.</summary>
    public virtual void ShowStepTips()
    {
        MinusOperateScoreOfStepByRatio(0.25f, HintCosts);
        TipsWinManager.Tell(TipsText, seconds: 3);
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

    protected const string HintCosts = "显示提示扣1/4的分数；";

    protected virtual void OnAutoExecuteStep() { }

    protected virtual void OnUndoAction() { }

    protected void ShowFromTipCamera() => PreView.Align(tipCamera, tipCameraTarget, fade: false, locked: false);

    /// <summary>The author forgot something: the step can never be done, the mission goes on.</summary>
    protected void GiveUp(string problem)
    {
        Log.Error(problem, source: this);
        (IsActiveStep, scoreOfStep) = (false, 0);
    }

    private void RegPostPositionStep(CommonStepBase step)
    {
        if (!myPostPositionSteps.Contains(step)) myPostPositionSteps.Add(step);
    }

    private void UpdatePreStepsFinished()
    {
        if (Array.TrueForAll(preCommonSteps, step => step.IsFinished)) SetStepActive(true);
    }
}
