using Engine.Base;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Judging;

namespace Player.Missions;

/// <summary>
/// A step that is done in a window of its own: a question, a talk, something to write or to say. A thing in the scene opens
/// the window, if the author named one.
/// </summary>
public abstract class DialogStep : CommonStepBase, IAuthorsCheck
{
    public CommonResponseBehaviour? responseBehaviourWhenTrigger;

    /// <summary>The thing to click; its kind differs from step to step.</summary>
    protected abstract Actor? ShowingActor();

    internal override IEnumerable<Actor?> ToClick => [ShowingActor()];

    /// <summary>The field that names it.</summary>
    protected virtual string ShowingActorField => "actorForShowingTrigger";

    /// <summary>What the learner has to reach on a panel that floats in the scene: hints keep clear of it, whosever they are.</summary>
    internal IEnumerable<Actor> OnPanel => Shown != null && Shown.Get<CommonChoosable3DTrigger>() is not null ? Shown.GetAllBelow<Actor>() : [];

    /// <summary>What is wrong with what is asked.</summary>
    protected virtual IEnumerable<AuthorsMistake> FindMistakes() => [];

    IEnumerable<AuthorsMistake> IAuthorsCheck.FindMistakes()
    {
        if (ShowingActor() is not { } actor) yield return new(this, $"nothing opens the step {stepName}; write the path of the thing to click: {ShowingActorField}=\"/Lesson/Card\"", ShowingActorField, UnlessCalled: nameof(ShowTrigger));
        else if (actor.CannotBePointedAt) yield return new(actor, $"{actor.Owner.Name} has no collider, so nobody can point at it for the step {stepName}; write <MeshCollider />", nameof(actor.colliders));
        if (responseBehaviourWhenTrigger == null) yield return new(this, $"the step {stepName} never ends; write the path of a CommonResponseBehaviour: responseBehaviourWhenTrigger=\"/Lesson/GoOn\"", nameof(responseBehaviourWhenTrigger));
        foreach (var mistake in FindMistakes()) yield return mistake;
    }

    /// <summary>A click in the scene brings the window back when it was put away.</summary>
    internal bool HasWayBack => ShowingActor() is StepOpener opener && opener.opened == this;

    /// <summary>What stands before the learner; one that was destroyed counts as none.</summary>
    protected SceneObject? Shown { get; set; }

    /// <summary>The window in which the step was done for the learner.</summary>
    private SceneObject? leftOpen;

    public override bool TrigerIsActive => ShowingActor() is not { } actor || actor.IsActive();

    protected override void OnWake()
    {
        base.OnWake();
        if (ShowingActor() == null) Log.Warn($"没有为{stepName}（{Owner.Name})步骤指定显示步骤触发器的入口actorForShowingTrigger", source: this);
        else Bind();
    }

    /// <summary>Nothing opens out of its turn.</summary>
    protected override void OnStart()
    {
        if (!IsActiveStep) SetActorActive(false);
    }

    /// <summary>Opens the window, or shows it again.</summary>
    public abstract void ShowTrigger();

    /// <summary>Windows in which steps were done for the learner close as by hand before the next one comes: the scene answers, and none lies above another.</summary>
    protected void CloseWhatIsDone()
    {
        if (MyCommonMissionSrc() is not { } mission) return;
        foreach (var step in mission.stepsList)
            if (step is DialogStep { IsFinished: true } done && done != this && done.leftOpen != null && done.leftOpen == done.Shown) done.GoOn();
    }

    /// <summary>The window is given up; the next one begins anew, and so does the hint that had made room for it: it may hold the words to be said.</summary>
    public virtual void ClearTrigger()
    {
        Shown = null;
        HintByItself();
    }

    /// <summary>What was chosen or written in a window that is still open counts no more.</summary>
    public override void Undo()
    {
        if (Shown != null) ClearTrigger();
        base.Undo();
    }

    internal override bool IsJudged => Shown != null && (Shown.Get<StepWindow>() is { IsJudged: true } || Shown.Get<CommonChoosable3DTrigger>() is { IsJudged: true });

    internal override bool IsAnswered => base.IsAnswered || Shown != null && Shown.Get<StepWindow>() is { IsExecuted: true };

    /// <summary>The answer costs points, unless the step was done before: then it is only practised.</summary>
    internal void Lose(float share, string reason)
    {
        if (!IsFinished) MinusOperateScoreOfStepByRatio(share, reason);
    }

    /// <summary>He has answered, and his window stays until he has read on.</summary>
    internal bool IsLeftToRead => IsAnswered && !IsFinished && Shown!.Get<StepWindow>() is { IsExecuted: false };

    protected override void GoOn()
    {
        if (Shown!.Get<StepWindow>() is { } window) window.ExecuteTrigger();
        else Shown.Get<CommonChoosable3DTrigger>()!.ExecuteTrigger();
    }

    public override void ShowStepTips()
    {
        if (IsJudged) return;
        ShowFromTipCamera();
        if (ShowingActor() is { } actor) actor.ShowHighlight(3, 3);
        else ShowTrigger();
        ShowPaidHint(tipsContent + Scoring.HintMark);
    }

    public override void SetStepActive(bool active)
    {
        SetActorActive(active);
        base.SetStepActive(active);
    }

    public override void LockStep() => SwitchActor(false);

    public override void UnlockStep()
    {
        ShowTrigger();
        SwitchActor(true);
    }

    protected override bool IsDoneForLearner => true;

    protected override void OnAutoExecuteStep()
    {
        ShowTrigger();
        leftOpen = Shown;
    }

    /// <summary>Tells the thing in the scene which step it opens.</summary>
    protected abstract void Bind();

    /// <summary>One thing may open several steps, each in its turn: a step that is not meant leaves it alone.</summary>
    private void SetActorActive(bool active)
    {
        if (ShowingActor() is not { } actor) return;
        if (active) Bind();
        if (active || actor is not StepOpener opener || opener.opened == null || opener.opened == this) actor.SetColliderActive(active);
    }

    private void SwitchActor(bool active)
    {
        if (ShowingActor() is { } actor) actor.Owner.Active = active;
    }
}

/// <summary>A step whose window stands on the screen, or on a canvas of the scene.</summary>
public abstract class WindowStep : DialogStep
{
    /// <summary>Holds the window on stereo screens.</summary>
    public Canvas? winParentWorldCanvas;

    /// <summary>Holds it everywhere.</summary>
    public bool viewerWillBeInWinParentWorldCanvasAllways;

    /// <summary>The name of the window's template.</summary>
    protected abstract string Template { get; }

    /// <summary>Its window goes with it: nobody else would put that away.</summary>
    public override void ClearTrigger()
    {
        if (Shown != null)
        {
            if (MyCommonMissionSrc() is { } mission && mission.trigger2DViewer != null) mission.trigger2DViewer.CloseWindow();
            Shown.Destroy();
        }
        base.ClearTrigger();
    }

    public override void ShowTrigger()
    {
        CloseWhatIsDone();
        var viewer = MyCommonMissionSrc() is { } mission ? mission.trigger2DViewer : null;
        if (Shown != null)
        {
            Shown.Active = true;
            if (viewer != null) viewer.OpenWindow();
            GiveWay();
            if (Shown.Get<StepWindow>() is { } open) open.TakeKeys();
            return;
        }
        var onCanvas = winParentWorldCanvas != null && (viewerWillBeInWinParentWorldCanvasAllways || CtrllerManager.instance != null && CtrllerManager.instance.screenType >= ScreenType.SideBySideStereoScreen);
        if (!onCanvas && viewer == null) return;
        EndHints();
        Shown = Store.Create(Template, onCanvas ? winParentWorldCanvas!.Owner : viewer!.Owner);
        if (Shown == null) return;
        if (onCanvas) SetWorldCanvasForTriggerWin(Shown);
        else viewer!.OpenWindow();
        GiveWay();
        OcuviaStepView.FitGeneratedWindow(Shown.Get<Rect>());
        if (Shown.Get<StepWindow>() is { } window) window.InitializeTrigger(this);
        else Log.Error($"没有为“{stepName}”（{Owner.Name}）指定相应的触发器物体（stepTriggerGameObject）", source: this);
    }

    /// <summary>Hints go that stood there by themselves, or for another step. Steps in any order could open windows above one another: the one opened last is seen, those that a click brings back are put away.</summary>
    private void GiveWay()
    {
        foreach (var other in Shown!.Parent!.Children.ToArray())
            if (other.Get<CommonStepHint>() is { } hint)
            {
                if (!HasPaidFor(hint)) hint.HideHint();
            }
            else if (other != Shown && other.Get<StepWindow>() is { GivesWay: true }) other.Active = false;
    }

    public void SetWorldCanvasForTriggerWin(SceneObject window)
    {
        window.LocalScale = System.Numerics.Vector3.One;
        window.LocalRotation = System.Numerics.Quaternion.Identity;
        window.Get<Rect>()!.Dock = "center";
        winParentWorldCanvas!.Owner.GetOrAdd<CanvasShowCtrl>().myShowType = UIShowType.AtWorldPos;
        OcuviaStepView.AdaptRefCanvas(winParentWorldCanvas);
    }
}

/// <summary>Opens the window of a step when it is clicked.</summary>
public abstract class StepOpener : Actor
{
    [NotAuthored] internal DialogStep? opened;

    public override bool WaitsForClick => opened != null && opened.IsActiveStep;
}

public abstract class ShowingActor<T> : StepOpener where T : DialogStep
{
    public T? targetStep { get => opened as T; set => opened = value; }

    public override void DoWnFuncBtnUp(Hand hand)
    {
        base.DoWnFuncBtnUp(hand);
        if (!hand.ReleasedOnPressed || targetStep == null) return;
        targetStep.MyCommonMissionSrc()?.Operated();
        targetStep.ShowTrigger();
    }
}
