using Player.Controllers;
using Player.Core;

namespace Player.Missions;

/// <summary>The learner takes one of several settings and confirms it; its number becomes the step's value.</summary>
public sealed class CommonSetParaStepTrigger : CommonStepTrigger
{
    public CommonSetParaStepTriggerOption?[]? options;
    public CommonIntDatum? triggerDatum;

    /// <summary>The place of the setting taken last.</summary>
    public int sltNum { get; private set; }

    protected override void OnWake()
    {
        base.OnWake();
        options ??= [.. Owner.GetAllBelow<CommonSetParaStepTriggerOption>(inactiveToo: true)];
        foreach (var option in options)
            if (option != null) option.mySetParaTrigger = this;
    }

    public void Choose(Hand hand, CommonSetParaStepTriggerOption chosen)
    {
        for (var i = 0; i < options!.Length; i++)
        {
            var option = options[i];
            if (option == null) continue;
            if (option == chosen) (sltNum, option.isSelected) = (i, true);
            else option.ClearHighLighter();
        }
        if (MsgWinManager.Instance == null) return;
        MsgWinManager.Instance.ShowMsg("本步骤需要验证操作的结果数据，确定的话将完成当前步骤并锁定此操作数据，取消的话还可以重新选择。", "确定", () =>
        {
            if (this != null) ExecuteTrigger(hand);
        }, destroys: true);
    }

    protected override void OnExecuteTrigger()
    {
        if (triggerDatum != null && !triggered) triggerDatum.SetValue(sltNum.ToString());
        if (IsNeededAgain) return;
        if (!allwaysActive) Close();
        foreach (var option in options!)
            if (option != null) option.SetColliderActive(false);
    }

    protected override void OnAutoExecute()
    {
        ShowHighlight(3, 1);
        if (triggerDatum != null && !triggered) triggerDatum.SetValue("0");
    }

    protected override void OnReopen(CommonStepBase step)
    {
        foreach (var option in options!)
            if (option != null) option.SetColliderActive(true);
    }
}

/// <summary>One of the settings.</summary>
public sealed class CommonSetParaStepTriggerOption : Actor
{
    [Engine.Scenes.NotAuthored] public CommonSetParaStepTrigger? mySetParaTrigger;

    /// <summary>Taken; it keeps its outline.</summary>
    public bool isSelected { get; internal set; }

    protected override void OnUpdate()
    {
        base.OnUpdate();
        if (isSelected) ShowHighlight(0, 1);
    }

    public override void DoWnFuncBtnUp(Hand hand)
    {
        base.DoWnFuncBtnUp(hand);
        if (hand.ReleasedOnPressed && mySetParaTrigger != null) mySetParaTrigger.Choose(hand, this);
    }

    public void ClearHighLighter()
    {
        isSelected = false;
        HideHighlight();
    }
}
