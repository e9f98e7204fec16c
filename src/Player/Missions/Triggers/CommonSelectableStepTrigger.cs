using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Judging;

namespace Player.Missions;

/// <summary>The learner picks the right object among others that look right too.</summary>
public sealed class CommonSelectableStepTrigger : CommonStepTrigger
{
    public CommonSelectableStepTriggerWrongOption?[]? wrongOptions;

    /// <summary>The others go away when the right one was found.</summary>
    public bool interferenceOptionsOnlyExistInThisStep = true;
    public CommonBoolDatum? triggerDatum;

    private readonly List<CommonSelectableStepTriggerWrongOption> removed = [];

    protected override void OnWake()
    {
        base.OnWake();
        wrongOptions ??= [.. Owner.GetAllBelow<CommonSelectableStepTriggerWrongOption>(inactiveToo: true)];
        foreach (var option in wrongOptions)
            if (option != null) option.mySelectableTrigger = this;
    }

    /// <summary>What lies beside it looks right too, and is a choice.</summary>
    public override bool WaitsForClick => false;

    public override void DoWnFuncBtnUp(Hand hand)
    {
        base.DoWnFuncBtnUp(hand);
        if (hand.ReleasedOnPressed) ExecuteTrigger(hand);
    }

    /// <summary>Whether a wrong choice is none now: the learner has not begun, and hears so, or the scene still answers what he has done.</summary>
    internal bool IsFree() => IsAnswering || Mission() is { IsAnswering: true } || RefuseEarly();

    /// <summary>The learner took one of the others.</summary>
    public void ChooseWrong(string wrongMsg)
    {
        if (IsFree()) return;
        Mission()?.Operated();
        SoundManager.TellMistake();
        if (targetStep != null) targetStep.MinusOperateScoreOfStepByRatio(Scoring.WrongChoice, wrongMsg.Length > 0 ? wrongMsg : Scoring.WrongChoiceNote);
        ShowHighlight(3, 2);
    }

    protected override void OnExecuteTrigger()
    {
        if (triggerDatum != null && !triggered) triggerDatum.BeRight();
        RemoveOthers();
    }

    /// <summary>There is something to choose again.</summary>
    protected override void OnReopen(CommonStepBase step)
    {
        foreach (var option in removed)
            if (option != null) option.Owner.Active = true;
        removed.Clear();
    }

    protected override void OnAutoExecute()
    {
        ShowHighlight(3, 1);
        if (triggerDatum != null && !triggered)
        {
            triggerDatum.SetRightValue();
            TipsWinManager.Tell("该步骤的值已自动设置为", seconds: 3);
        }
        RemoveOthers();
    }

    private void RemoveOthers()
    {
        if (!interferenceOptionsOnlyExistInThisStep) return;
        foreach (var option in wrongOptions!)
        {
            if (option == null || !option.Owner.Active) continue;
            option.Owner.Active = false;
            removed.Add(option);
        }
    }
}

/// <summary>An object that only looks right.</summary>
public sealed class CommonSelectableStepTriggerWrongOption : HoverActor
{
    public SceneEvent wrongEvent = new();
    public CommonResponseBehaviour? wrongResponseBehaviour;
    public string wrongMsg = "";

    [Engine.Scenes.NotAuthored] public CommonSelectableStepTrigger? mySelectableTrigger;

    public override void DoWnFuncBtnUp(Hand hand)
    {
        base.DoWnFuncBtnUp(hand);
        if (!hand.ReleasedOnPressed || hand.ClicksByChance(this) || mySelectableTrigger != null && mySelectableTrigger.IsFree()) return;
        if (mySelectableTrigger != null) mySelectableTrigger.ChooseWrong(wrongMsg);
        else
        {
            SoundManager.TellMistake();
            ShowHighlight(3, 2);
            TipsWinManager.Tell(wrongMsg.Length > 0 ? wrongMsg : "操作错误");
        }
        wrongEvent.Invoke();
        if (wrongResponseBehaviour != null) wrongResponseBehaviour.Execute();
    }
}
