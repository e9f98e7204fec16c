using Engine.Base;
using Player.Core;
using Player.Judging;

namespace Player.Missions;

/// <summary>A step that is done by operating something in the scene.</summary>
public sealed class CommonStep : CommonStepBase
{
    public CommonStepTrigger? stepTrigger;

    protected override void OnWake()
    {
        base.OnWake();
        if (stepTrigger != null && stepTrigger.responseBehaviourWhenTrigger == null)
            Log.Warn($"步骤【{stepName}】的触发器{stepTrigger.Owner.Name}没有指定responseBehaviourWhenTrigger，操作它不会完成本步骤", source: this);
    }

    public override void SetTargetStepForTrigger()
    {
        if (stepTrigger != null) stepTrigger.SetTargetStep(Owner);
        else Log.Warn($"没有为步骤【{stepName}{Owner.Name}】指定stepTrigger", source: this);
    }

    internal override bool IsJudged => stepTrigger != null && stepTrigger.AnswersFor(this);

    protected override void OnAutoExecuteStep()
    {
        if (stepTrigger != null) stepTrigger.AutoExecute(Owner);
    }

    public override void ShowStepTips()
    {
        if (IsJudged) return;
        MinusOperateScoreOfStepByRatio(Scoring.Hint, Scoring.HintNote);
        ShowFromTipCamera();
        if (stepTrigger != null) stepTrigger.ShowTips();
        if (tipsContent.Length > 0 && TipsWinManager.Instance != null) TipsWinManager.Instance.AddTips(TipsText);
    }

    public override void Undo()
    {
        if (stepTrigger != null) stepTrigger.CallOff(this);
        base.Undo();
        if (stepTrigger != null) stepTrigger.Reopen(this);
    }

    public override void LockStep() => SwitchTrigger(false);

    public override void UnlockStep() => SwitchTrigger(true);

    private void SwitchTrigger(bool active)
    {
        if (stepTrigger != null) stepTrigger.Owner.Active = active;
    }
}
