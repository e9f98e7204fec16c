using Engine.Hosting;
using Engine.Routines;

namespace Player.Missions;

// The hint window of a step.
public abstract partial class CommonStepBase
{
    /// <summary>What new steps are filled with; no learner gets to read it.</summary>
    internal const string EmptyTips = "步骤操作提示内容";

    /// <summary>The hint in the language that is shown.</summary>
    internal string TipsText => tipsContent;

    private bool HasHint => (tipsContent.Length > 0 && tipsContent != EmptyTips) || tipsAudioClip is not null || tipsTexture is not null;

    private void HintByItself()
    {
        if (MyCommonMissionSrc() is { IsExamine: true }) Log.Info(stepName + "考试模式下不自动提示。", this);
        else if (HasHint) StartRoutine(DelayToShowHint());
    }

    private IEnumerator<IWait?> DelayToShowHint()
    {
        do yield return Wait.Seconds(0.5f);
        while (MyCommonMissionSrc() is { Started: false });
        if (IsActiveStep && !IsFinished) ShowHint();
    }

    /// <summary>Opens the hint window.</summary>
    public void ShowHint() => OpenHint();

    private void HideHint() => CloseHint();

    partial void OpenHint();

    partial void CloseHint();
}
