using Engine.Base;
using Engine.Content;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;

namespace Player.TaskFlow;

/// <summary>A step that is done by operating something in the scene.</summary>
public sealed class QVOperableTriggerStep : QVStep
{
    public OperableTrigger? myStepTrigger;

    public override bool MaySubmit => base.MaySubmit || myStepTrigger == null;

    internal override IEnumerable<Actor?> ToClick => myStepTrigger != null ? myStepTrigger.ToClick : [];

    /// <summary>What its author forgot, so that nobody can do it or get its points.</summary>
    internal IEnumerable<AuthorsMistake> FindMistakes()
    {
        if (myStepTrigger == null) yield break;
        if (myStepTrigger.CannotBePointedAt) yield return new(myStepTrigger, $"{myStepTrigger.Owner.Name} has no collider, so nobody can point at it for the step {stepName}; write <MeshCollider />", nameof(myStepTrigger.colliders));
        if (myStepTrigger is SwitchStatusTrigger { statusSwitcher: var switcher } turned && switcher != null && switcher.FindMistake(turned, turned.conditionStatusNumCanOperate, stepName) is { } mistake) yield return mistake;
        foreach (var (datum, settings) in myStepTrigger.Sets)
            if (datum != null && datum.FindProblem(myStepTrigger.Owner.Name, stepName, settings) is { } problem) yield return new(datum, problem, MayBeMeant: true);
    }

    protected override void InitializeStep()
    {
        if (myStepTrigger == null)
        {
            Log.Error(Owner.Name + "物体所在的步骤没有设置步骤对应的触发器（myStepTrigger）", source: this);
            return;
        }
        myStepTrigger.AddTargetStep(this);
        var outline = myStepTrigger.Owner.GetOrAdd<Outline>();
        if (!tipsHighlightersList.Contains(outline)) tipsHighlightersList.Add(outline);
        if (TriggerCam != null) myStepTrigger.SetTriggerCam(TriggerCam, TriggerCamTarget);
    }

    protected override void OnEnter()
    {
        if (myStepTrigger == null)
        {
            Log.Info("本操作步骤并没有指定操作触发器", this);
            return;
        }
        myStepTrigger.Owner.Active = true;
        // An earlier step may have left it out of reach.
        myStepTrigger.SetTriggerActive(true);
    }

    protected override void OnAutoExecute()
    {
        if (myStepTrigger != null) myStepTrigger.AutoExecute();
        else FinishSelf();
    }

    protected override void OnSubmitStep()
    {
        if (myStepTrigger != null && myStepTrigger.Owner.Get<ISubmitTriggerManually>() is var own && own.IsAlive()) own.OnSubmitTriggerManually();
    }

    public override void ShowHighLighter(float duration)
    {
        base.ShowHighLighter(duration);
        if (myStepTrigger != null) myStepTrigger.ShowHint(duration);
        else Log.Info("没指定myStepTrigger", this);
    }

    public override void HideHighLighter()
    {
        base.HideHighLighter();
        if (myStepTrigger != null) myStepTrigger.HideHint();
    }
}
