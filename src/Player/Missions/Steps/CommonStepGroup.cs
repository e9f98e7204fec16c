using Engine.Scenes;

namespace Player.Missions;

/// <summary>Steps that belong together, done in their order or in any.</summary>
public sealed class CommonStepGroup : Component
{
    public string groupName = "";

    /// <summary>One step after the other.</summary>
    public bool stepSortSeriously;

    private CommonStepBase[]? found;

    public bool IsActie { get; private set; }

    /// <summary>A group whose steps are all switched off holds nobody up.</summary>
    public bool IsFinished => Array.TrueForAll(steps, static step => step.IsFinished);

    /// <summary>The place of the step whose turn it is, if steps have turns.</summary>
    public int curFocusStepNum { get; private set; }

    /// <summary>Looked for at the first need: the mission wakes before its groups.</summary>
    public CommonStepBase[] steps => found ??= [.. Owner.GetAllBelow<CommonStepBase>()];
    public int StepsCount => steps.Length;

    private CommonStepBase? FocusStep() => curFocusStepNum < steps.Length ? steps[curFocusStepNum] : null;

    protected override void OnWake() => _ = steps;

    public void SetGroupActive(bool active)
    {
        IsActie = active;
        if (!stepSortSeriously)
        {
            // What waits for other steps opens when they are done.
            foreach (var step in steps)
                if (step.preCommonSteps.Length == 0) step.SetStepActive(active);
            return;
        }
        if (active) SkipFinished();
        for (var i = 0; i < steps.Length; i++) steps[i].SetStepActive(active && i == curFocusStepNum);
    }

    /// <summary>The group's share of finishing a step: the next one opens.</summary>
    public void UpdateFinishingStep(CommonStepBase step)
    {
        if (!stepSortSeriously) return;
        step.SetStepActive(false);
        if (FocusStep() is not { IsFinished: true }) return;
        SkipFinished();
        // Something that finishes by itself in a group whose turn has not come opens nothing there.
        if (IsActie) FocusStep()?.SetStepActive(true);
    }

    /// <summary>The group's share of undoing a step: it is that step's turn again.</summary>
    public void UndoUpdateFinishingStep(CommonStepBase step)
    {
        IsActie = true;
        if (stepSortSeriously)
        {
            FocusStep()?.SetStepActive(false);
            curFocusStepNum = Math.Max(0, Array.IndexOf(steps, step));
        }
        step.SetStepActive(true);
    }

    /// <summary>With turns, only the step done last can be undone.</summary>
    public bool CanUndoStep(CommonStepBase step)
    {
        if (!stepSortSeriously) return true;
        var next = Array.IndexOf(steps, step) + 1;
        return next >= steps.Length || !steps[next].IsFinished;
    }

    public bool IsInitialization() => !Array.Exists(steps, step => step.IsFinished);

    private void SkipFinished()
    {
        while (FocusStep() is { IsFinished: true }) curFocusStepNum++;
    }
}
