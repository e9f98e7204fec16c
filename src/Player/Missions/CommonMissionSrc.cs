using Engine.Base;
using Engine.Content;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.CourseModel;
using Player.Judging;

namespace Player.Missions;

/// <summary>
/// The exercise in a 3D resource, on its outermost object: groups of steps below it, and the values that steps set. It
/// counts the points, the time and how far the learner has come.
/// </summary>
public sealed partial class CommonMissionSrc : Component, IAvatarPlace, IBilingual, IAuthorsCheck, ISideFileCheck
{
    [Localizable] public string nameOfMission = "";
    public Texture? missionImage;
    [Localizable] public string missionDescription = "";
    [Localizable] public string tipsAfterFinishing = "";

    /// <summary>The learner may not choose between practice and exam.</summary>
    public bool lockMode;
    public bool defaultIsPracticeMode = true, defaultIsLockView = true;

    /// <summary>Groups are worked on one after the other.</summary>
    public bool groupSortSeriously;
    public SceneEvent initializingEvent = new(), missionStartingEvent = new();

    /// <summary>Where the AI's figure stands.</summary>
    public SceneObject? aiAvatarBodyTransform;
    SceneObject? IAvatarPlace.AvatarPlace => aiAvatarBodyTransform;

    private bool isLockView = true, modeSettled;

    IEnumerable<AuthorsMistake> IAuthorsCheck.FindMistakes()
    {
        var steps = Owner.GetAllBelow<CommonStepBase>(inactiveToo: true);
        if (Owner.GetBelow<CommonStepGroup>(inactiveToo: true) != null)
            foreach (var step in steps)
                if (step.MyGroup() == null) yield return new(step, $"the step {step.stepName} stands in no CommonStepGroup, as others do, so its turn never comes");
        foreach (var step in steps)
            if (step.Owner.Get<CommonStepBase>() is var first && first != step) yield return new(step, $"{step.stepName} stands on the same object as {first!.stepName}; give each step an Object of its own");
        foreach (var step in steps)
            if (step.preCommonSteps.Length > 0 && WaitsForItself(step)) yield return new(step, $"the step {step.stepName} waits for a step that comes after it, so its turn never comes", Value: step.stepName);
        if (StepPoints.FindProblem(steps.ConvertAll(step => step.fullScoreOfStep)) is { } problem) yield return new(this, problem);
    }

    /// <summary>By what is to be done before it, and by the order of its group.</summary>
    private static bool WaitsForItself(CommonStepBase step)
    {
        HashSet<CommonStepBase> before = [];
        Stack<CommonStepBase> open = new([step]);
        while (open.TryPop(out var one))
        {
            var inGroup = one.MyGroup() is { stepSortSeriously: true } group ? group.Owner.GetAllBelow<CommonStepBase>(inactiveToo: true) : [];
            foreach (var earlier in one.preCommonSteps.Concat(inGroup.TakeWhile(other => other != one)))
                if (earlier != null && before.Add(earlier)) open.Push(earlier);
        }
        return before.Contains(step);
    }

    public bool IsExamine { get; private set; } = true;

    /// <summary>Judgements and points are shown while the learner works.</summary>
    public bool CanShowReport => !IsExamine;
    public bool Started => Run.HasBegun;

    /// <summary>The learner may still choose between practice and exam.</summary>
    public bool MayChooseMode => !lockMode && !Started && !modeSettled;

    internal Run Run { get; } = new();
    public float PastTime => Run.Clock.Elapsed;
    public float TotalUsedTime => Run.Clock.Total;

    /// <summary>The engine's time that `PastTime` counts from; 0 until the learner starts.</summary>
    public double StatTimeTemp => Run.BegunAt;

    /// <summary>From here the next step's time counts; 0 until the learner starts.</summary>
    public long startStampNextStep => Run.Clock.StepStamp;

    /// <summary>The learner cannot turn the view while the mission is there.</summary>
    public bool IsLockView
    {
        get => isLockView;
        set { isLockView = value; LockHead(value); }
    }

    protected override void OnWake()
    {
        IsExamine = !defaultIsPracticeMode;
        isLockView = defaultIsLockView;
        aiDataRecorders = CommonAIDataRecorder.FindOrCreateForSrcRoot(Owner);
        CollectSteps();
        foreach (var datum in Owner.GetAllBelow<CommonDatum>()) RegDatum(datum);
        InitializeStepScore();
    }

    protected override void OnEnable() => LockHead(isLockView);

    protected override void OnStart()
    {
        Log.Info("设置组的状态顺序", this);
        PassTurns();
        initializingEvent.Invoke();
    }

    protected override void OnDisable() => LockHead(false);

    /// <summary>The learner begins: the clock runs, and the mode stays as it is now.</summary>
    public void StartMission()
    {
        if (Run.Begin()) missionStartingEvent.Invoke();
    }

    /// <summary>The learner operates or answers something. The first time begins the mission, as its button does: nothing that he does is lost.</summary>
    internal void Operated()
    {
        if (Started) return;
        if (myCommonStepViewer != null) myCommonStepViewer.StartOrContinueMission();
        else StartMission();
    }

    /// <summary>Its resource is still being opened. The scene lives already, but the window is not there yet.</summary>
    public bool IsArriving { get; set; }

    /// <summary>The learner has yet to begin, in the mission's window.</summary>
    internal bool IsEarly => !Started && (IsArriving || myCommonStepViewer != null);

    /// <summary>Before the start nothing is a mistake: the learner looks round, and may still choose how he wants to work.</summary>
    /// <returns>Whether it is too early; then he has been told.</returns>
    internal bool RefuseEarly()
    {
        if (!IsEarly) return false;
        TipsWinManager.Tell(CommonUiLang.Text(this, "请先点“开始任务”"));
        return true;
    }

    /// <summary>The scene still answers what was done last, or the learner still reads how it was.</summary>
    internal bool IsAnswering => stepsList.Exists(static step => step != null && step.IsAnswered && !step.IsFinished);

    /// <summary>Whoever goes on in the scene while his window still waits for a click would see nothing happen.</summary>
    internal void TellToReadOn()
    {
        if (stepsList.Exists(static step => step is DialogStep { IsLeftToRead: true })) TipsWinManager.Tell(CommonUiLang.Text(this, "请先看完打开的窗口"));
    }

    public void SetIsExamine(bool examine) => IsExamine = examine;

    /// <summary>From now on it stays practice, or an exam.</summary>
    public void SettleMode(bool examine) => (IsExamine, modeSettled) = (examine, true);

    /// <summary>Switches off links that would replace the scene, since that would throw the run away.</summary>
    /// <returns>Whether there were any.</returns>
    internal static bool CloseSceneLinks(SceneObject resource)
    {
        var links = resource.GetAllBelow<GeneralSourceActor>(inactiveToo: true).FindAll(static link => ResourceKind.OfAddress(link.srcUrl).Role == SceneRole.Scene);
        foreach (var link in links)
        {
            link.Enabled = false;
            link.SetColliderActive(false);
        }
        return links.Count > 0;
    }

    /// <summary>Lets the learner turn a locked view for a while.</summary>
    public void SetUnlockHeadViewTempViaSource(bool unlocked)
    {
        if (CtrllerManager.TryGetHead(out var head)) head.unlockHeadViewTempViaSource = unlocked;
    }

    private void LockHead(bool locked)
    {
        if (!CtrllerManager.TryGetHead(out var head)) return;
        if (locked) head.Hold(this);
        else head.LetGo(this);
    }
}
