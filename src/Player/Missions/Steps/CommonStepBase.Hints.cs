using Engine.Base;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Judging;

namespace Player.Missions;

// The hint window of a step.
public abstract partial class CommonStepBase
{
    /// <summary>What new steps are filled with; no learner gets to read it.</summary>
    private const string EmptyTips = "步骤操作提示内容";

    private CommonStepHint? hintTrigger;
    private Routine? hinting;
    private bool isPaid;

    /// <summary>The hint in the language that is shown.</summary>
    internal string TipsText => CommonLang.Text(this, "tipsContent", tipsContent);

    internal bool HasTips => tipsContent.Length > 0 && tipsContent != EmptyTips;

    private bool HasHint => HasTips || tipsAudioClip is not null || tipsTexture is not null;

    /// <summary>The things in the scene that the learner has to reach next: its hint keeps clear of them.</summary>
    internal virtual IEnumerable<Actor?> ToClick => [];

    /// <summary>Opens the hint window.</summary>
    public void ShowHint()
    {
        if (MyCommonMissionSrc() is not { } mission || mission.trigger2DViewer == null) return;
        HideHint();
        hintTrigger = Store.Create("CommonHintWinPrefab", mission.trigger2DViewer.Owner)?.Get<CommonStepHint>();
        if (hintTrigger == null) return;
        mission.trigger2DViewer.OpenWindow();
        OcuviaStepView.FitGeneratedWindow(hintTrigger.Owner.Get<Rect>());
        hintTrigger.InitializeTrigger(this);
    }

    /// <summary>The learner has paid for the hint: it stays until the step is done.</summary>
    protected void ShowPaidHint(string reason)
    {
        MinusOperateScoreOfStepByRatio(Scoring.Hint, reason);
        if (!HasHint) return;
        ShowHint();
        isPaid = true;
    }

    /// <summary>Who has just paid as much as a hint costs may read it, unless he is being examined.</summary>
    internal void HintAfterMistake()
    {
        if (!HasHint || hintTrigger != null || MyCommonMissionSrc() is not { IsExamine: false }) return;
        ShowHint();
        isPaid = true;
    }

    /// <summary>The step opens a window that needs the place. What was paid for stays beside it.</summary>
    protected void EndHints()
    {
        StopRoutine(hinting);
        if (!isPaid) HideHint();
    }

    protected bool HasPaidFor(CommonStepHint hint) => isPaid && hint == hintTrigger;

    /// <summary>The answers of a talk stand where a hint would.</summary>
    private bool IsTalking() => MyCommonMissionSrc() is { } mission && mission.trigger2DViewer != null && mission.trigger2DViewer.Owner.GetBelow<CommonChatTrigger>() is { } talk && talk.Owner.Get<Window>()!.IsOpen;

    private void HideHint()
    {
        if (hintTrigger != null) hintTrigger.HideHint();
        (hintTrigger, isPaid) = (null, false);
    }

    /// <summary>If the author wants that.</summary>
    protected void HintByItself()
    {
        if (!autoShowTips || MyGroup() is not { stepSortSeriously: true }) return;
        StopRoutine(hinting);
        if (HasHint) hinting = StartRoutine(DelayToShowHint());
    }

    private IEnumerator<IWait?> DelayToShowHint()
    {
        do yield return Wait.Seconds(0.5f);
        while (MyCommonMissionSrc() is { Started: false } || IsTalking());
        // The first step waits for the start, and until then the learner can still choose to be examined.
        if (MyCommonMissionSrc() is { IsExamine: true }) Log.Info(stepName + "考试模式下不自动提示。", this);
        else if (IsActiveStep && !IsFinished && hintTrigger == null) ShowHint();
    }
}
