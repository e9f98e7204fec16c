using Engine.Base;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel.Records;
using Player.Judging;

namespace Player.Missions;

/// <summary>
/// Stands on a resource without steps: the learner operates it freely, and what he does with the tracked objects is timed,
/// scored and reported. It is finished when each was operated once.
/// </summary>
public sealed partial class GeneralSrcInfo : Component, IGeneralSrcInfo
{
    internal const string Operated = "已操作";

    public string nameOfSource = "";

    /// <summary>What there is to learn.</summary>
    public ImgTxtUnit[] targetInfos = [];

    /// <summary>All below that are switched on, if none are named.</summary>
    public List<GeneralTrackedObject> coreTrackedObjects = [];

    /// <summary>Told when the learner begins.</summary>
    public SceneEvent initializingEvent = new(), missionStartingEvent = new();

    /// <summary>All of them end a resource that tracks nothing.</summary>
    public ObjConditionStatus[] endSignConditionOfSource = [];

    private float? ownScore;
    private SceneObject? openBtn;

    public GeneralSrcInfoViewer? mySrcInfoViewer { get; private set; }

    /// <summary>What was done, one after the other.</summary>
    public List<SrcSimpleOpStep> srcSimpleOpSteps { get; } = [];
    public SrcSimpleOpStep? preSimpleOpStep { get; private set; }
    public GeneralTrackedObject? focusTrackedObj { get; private set; }

    internal Run Run { get; } = new();
    public float PastTime => Run.Clock.Elapsed;
    public float TotalUsedTime => Run.Clock.Total;
    public bool Started => Run.HasBegun;
    public bool FinishedAll => Run.IsOver;
    public int TrackedObjectsCount => coreTrackedObjects.Count;
    public int HaveFinishedStepsCount => coreTrackedObjects.Count(static tracked => tracked.IsFinished);
    public float ProgressValue => Run.Progress;

    /// <summary>The points of all objects together, unless the scene gives others.</summary>
    public float score
    {
        get => ownScore ?? Run.Points;
        set => ownScore = value;
    }

    public float Score => Culture.Round(score, 1);

    protected override void OnWake()
    {
        if (coreTrackedObjects.Count == 0) coreTrackedObjects = Owner.GetAllBelow<GeneralTrackedObject>();
        if (coreTrackedObjects.Count == 0) Log.Info("任务没有具体的子任务步骤", this);
        ShareOutPoints();
    }

    protected override void OnStart() => initializingEvent.Invoke();

    protected override void OnUpdate()
    {
        // It would shine through the window, which lies above it.
        if (openBtn != null && mySrcInfoViewer != null) openBtn.Active = !mySrcInfoViewer.isOpen;
        if (TrackedObjectsCount == 0 && Started && !FinishedAll) FinishIfAllHolds();
    }

    /// <summary>The learner begins; the first time counts.</summary>
    public void StartMission()
    {
        if (Run.Begin()) missionStartingEvent.Invoke();
    }

    /// <summary>The learner operates something. The first time begins the run, as its button does: his time counts.</summary>
    internal void BeginByHand()
    {
        if (Started) return;
        if (mySrcInfoViewer != null) mySrcInfoViewer.StartOrContinueMission();
        else StartMission();
    }

    public void UpdateFinishingStep(GeneralTrackedObject tracked)
    {
        if (!FinishedAll) Run.Advance(HaveFinishedStepsCount, TrackedObjectsCount);
        if (TrackedObjectsCount == 0) FinishIfAllHolds();
        else if (HaveFinishedStepsCount == TrackedObjectsCount) FinishMission();
    }

    public void FinishMission()
    {
        (focusTrackedObj, preSimpleOpStep) = (null, null);
        Run.End();
        if (mySrcInfoViewer != null) mySrcInfoViewer.UpdateFinishingMission();
    }

    /// <summary>What was done last ends now.</summary>
    public void UpdatePreSimpleOpStep()
    {
        if (preSimpleOpStep is not null) preSimpleOpStep.endTime = Time.LocalNow;
    }

    /// <summary>Adds an operation to those before; afterwards nothing is added any more.</summary>
    internal void Note(GeneralTrackedObject tracked, string operatingDesc)
    {
        if (FinishedAll) return;
        preSimpleOpStep = new() { seq = srcSimpleOpSteps.Count, title = tracked.stepName, startTime = Time.LocalNow, endTime = Time.LocalNow, evaluation = Operated, opDesc = operatingDesc };
        srcSimpleOpSteps.Add(preSimpleOpStep);
        Run.Clock.BeginStep();
        focusTrackedObj = tracked;
    }

    /// <summary>Makes the window and the button that opens it again.</summary>
    public SceneObject? InitializeUI(Rect parentRect, bool canSubmitReport)
    {
        mySrcInfoViewer = Store.Create("GeneralSrcInfoViewer", parentRect.Owner)?.Get<GeneralSrcInfoViewer>();
        if (mySrcInfoViewer == null) return null;
        mySrcInfoViewer.LoadUIOfGeneralSrcInfo(this, canSubmitReport);
        openBtn = Store.Create("GeneralSrcInfoBtn", parentRect.Owner);
        if (openBtn != null) openBtn.GetBelow<Button>()!.onClick.Add(mySrcInfoViewer.OpenWindow);
        return mySrcInfoViewer.Owner;
    }

    /// <summary>Closes the resource with its window.</summary>
    public new void Destroy()
    {
        CloseWindow();
        Owner.Destroy();
    }

    /// <summary>Also with a scene that another one replaces: it comes anew with a window of its own.</summary>
    protected override void OnDestroy() => CloseWindow();

    private void CloseWindow()
    {
        if (openBtn != null) openBtn.Destroy();
        if (mySrcInfoViewer != null) mySrcInfoViewer.Owner.Destroy();
    }

    private void ShareOutPoints()
    {
        if (coreTrackedObjects.Count > 0) StepPoints.ShareOut([.. coreTrackedObjects.Select(static tracked => tracked.Points)], decimals: 3);
    }

    private void FinishIfAllHolds()
    {
        if (endSignConditionOfSource.Length > 0 && Array.TrueForAll(endSignConditionOfSource, static condition =>
            Array.TrueForAll(condition.targetGObjs, wanted => wanted == null || wanted.ActiveInHierarchy == condition.activeStatusForGettingCondition))) FinishMission();
    }
}
