using Engine.Base;
using Engine.Content;
using Player.Controllers;
using Player.Judging;

namespace Player.Missions;

/// <summary>A step that is done by operating something in the scene.</summary>
public sealed class CommonStep : CommonStepBase, IAuthorsCheck
{
    public CommonStepTrigger? stepTrigger;

    protected override void OnWake()
    {
        base.OnWake();
        if (stepTrigger != null && stepTrigger.responseBehaviourWhenTrigger == null)
            Log.Warn($"步骤【{stepName}】的触发器{stepTrigger.Owner.Name}没有指定responseBehaviourWhenTrigger，操作它不会完成本步骤", source: this);
    }

    IEnumerable<AuthorsMistake> IAuthorsCheck.FindMistakes()
    {
        if (stepTrigger == null)
        {
            yield return new(this, $"the step {stepName} has no stepTrigger, so it can never be done", nameof(stepTrigger));
            yield break;
        }
        if (stepTrigger.responseBehaviourWhenTrigger == null) yield return new(stepTrigger, $"{stepTrigger.Owner.Name} has no responseBehaviourWhenTrigger, so it never finishes the step {stepName}", nameof(stepTrigger.responseBehaviourWhenTrigger));
        if (stepTrigger.Owner.Get<Actor>() is var first && first != stepTrigger) yield return new(stepTrigger, $"{stepTrigger.Owner.Name} has a {first!.GetType().Name} before this one, and hands reach only the first; give the one for the step {stepName} an Object of its own");
        if (stepTrigger.CannotBePointedAt) yield return new(stepTrigger, $"{stepTrigger.Owner.Name} has no collider, so nobody can point at it for the step {stepName}", nameof(stepTrigger.colliders));
        // Once for each thing: its value is judged in the first of its steps.
        if (Owner.GetAbove<CommonMissionSrc>() is { } mission && mission.Owner.GetAllBelow<CommonStep>(inactiveToo: true).Find(step => step.stepTrigger == stepTrigger) != this) yield break;
        if (stepTrigger is CommonSwitchStatusStepTrigger { statusSwitcher: var switcher } turned && switcher != null && switcher.FindMistake(turned, turned.conditionStatusNumCanOperate, stepName) is { } mistake) yield return mistake;
        if (stepTrigger is CommonHoldableTriggerForTarget part)
        {
            if (part.targetPlaces.Length == 0) yield return new(part, $"{part.Owner.Name} has no targetPlaces, so there is nowhere to put it for the step {stepName}", nameof(part.targetPlaces), UnlessCalled: nameof(part.ChangeTargetPlaces));
            foreach (var place in part.targetPlaces)
                if (place != null && place.CannotBePointedAt) yield return new(place, $"{place.Owner.Name} has no collider, so nothing can be put there for the step {stepName}; write <BoxCollider size=\"0.1 0.1 0.1\" isTrigger=\"true\" />", nameof(place.colliders));
        }
        var tools = Array.FindAll(stepTrigger.conditionTools, static tool => tool != null);
        foreach (var tool in tools)
            if (tool!.CannotBePointedAt) yield return new(tool, $"{tool.Owner.Name} has no collider, so nobody can take it for the step {stepName}; write <MeshCollider />", nameof(tool.colliders), UnlessCalled: nameof(tool.AttachHand));
        if (tools.Length > 1 && Array.Find(tools, static tool => tool!.isExclusive) is { } alone)
            yield return new(stepTrigger, $"{alone.Owner.Name} is exclusive, and nobody can hold it together with another tool for the step {stepName}; write isExclusive=\"false\" there");
        foreach (var (datum, settings) in stepTrigger.Sets)
            if (datum != null && datum.FindProblem(stepTrigger.Owner.Name, stepName, settings) is { } problem) yield return new(datum, problem, MayBeMeant: true);
    }

    public override void SetTargetStepForTrigger()
    {
        if (stepTrigger != null) stepTrigger.SetTargetStep(Owner);
        else Log.Warn($"没有为步骤【{stepName}{Owner.Name}】指定stepTrigger", source: this);
    }

    internal override IEnumerable<Actor?> ToClick => stepTrigger != null ? stepTrigger.ToClick : [];

    internal override bool IsJudged => stepTrigger != null && stepTrigger.AnswersFor(this);

    protected override bool IsDoneForLearner => stepTrigger != null;

    protected override void OnAutoExecuteStep()
    {
        if (stepTrigger != null) stepTrigger.AutoExecute(Owner);
    }

    public override void ShowStepTips()
    {
        if (IsJudged) return;
        ShowPaidHint(Scoring.HintNote);
        ShowFromTipCamera();
        if (stepTrigger != null) stepTrigger.ShowTips();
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
