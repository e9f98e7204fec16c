using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Judging;

namespace Player.TaskFlow;

/// <summary>The learner picks the right object among others that look right too.</summary>
public sealed class SelectableTrigger : OperableTrigger
{
    /// <summary>Set to true by the choice.</summary>
    public TaskDatum? triggerDatum;
    public List<SelectableTriggerInterferenceOption> interferenceOptions = [];

    /// <summary>The others go away when the right one was found.</summary>
    public bool interferenceOptionsOnlyExistInThisStep = true;

    protected override void OnWake()
    {
        base.OnWake();
        foreach (var option in interferenceOptions)
            if (option != null) option.mySelectableTrigger = this;
    }

    /// <summary>What lies beside it looks right too, and is a choice.</summary>
    public override bool WaitsForClick => false;

    public override void DoWnFuncBtnUp(Hand hand)
    {
        base.DoWnFuncBtnUp(hand);
        if (hand.ReleasedOnPressed) ExecuteTrigger(hand);
    }

    /// <summary>The learner took one of the others.</summary>
    public void ChooseWrong()
    {
        SoundManager.TellMistake();
        if (targetStep != null) targetStep.MinusOperateScoreOfTask(Scoring.WrongChoice, "");
        ShowHighlight(3, 2);
    }

    protected override void OnExecuteTrigger()
    {
        if (triggerDatum != null)
        {
            triggerDatum.SetValue("true");
            targetStep!.Judge(triggerDatum, RightValue.Reason);
        }
        RemoveOthers();
    }

    protected override void OnAutoExecute()
    {
        QVStep.PutRight(triggerDatum);
        RemoveOthers();
    }

    private void RemoveOthers()
    {
        if (!interferenceOptionsOnlyExistInThisStep) return;
        foreach (var option in interferenceOptions)
            if (option != null) option.Owner.Destroy();
        interferenceOptions.Clear();
    }
}

/// <summary>An object that only looks right. It costs points while it is the turn of the step that it distracts from.</summary>
public sealed class SelectableTriggerInterferenceOption : Actor
{
    public SceneEvent selectedEvent = new();

    [NotAuthored] public SelectableTrigger? mySelectableTrigger;

    public override void DoWnFuncBtnUp(Hand hand)
    {
        base.DoWnFuncBtnUp(hand);
        if (!hand.ReleasedOnPressed || hand.ClicksByChance(this) || mySelectableTrigger == null || mySelectableTrigger.RefuseEarly() || !mySelectableTrigger.IsInTargetStep()) return;
        mySelectableTrigger.ChooseWrong();
        selectedEvent.Invoke();
    }
}
