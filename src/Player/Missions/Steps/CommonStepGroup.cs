using Engine.Scenes;

namespace Player.Missions;

/// <summary>Steps that belong together, done in their order or in any.</summary>
public sealed class CommonStepGroup : Component
{
    [Localizable] public string groupName = "";

    /// <summary>One step after the other.</summary>
    public bool stepSortSeriously;

    private CommonStepBase[]? found;

    public bool IsActie { get; internal set; }

    /// <summary>A group whose steps are all switched off holds nobody up.</summary>
    public bool IsFinished => Array.TrueForAll(steps, static step => step.IsFinished);

    /// <summary>The place of the step whose turn it is, if steps have turns.</summary>
    public int curFocusStepNum { get; internal set; }

    /// <summary>Looked for at the first need: the mission wakes before its groups.</summary>
    public CommonStepBase[] steps => found ??= [.. Owner.GetAllBelow<CommonStepBase>()];
    public int StepsCount => steps.Length;

    protected override void OnWake() => _ = steps;

    /// <summary>For scenes that open or close a group themselves; the next step that is finished settles it anew.</summary>
    public void SetGroupActive(bool active) => CommonMissionSrc.PassTurns(this, active);

    /// <summary>With turns, only the step done last can be undone.</summary>
    public bool CanUndoStep(CommonStepBase step)
    {
        if (!stepSortSeriously) return true;
        var next = Array.IndexOf(steps, step) + 1;
        return next >= steps.Length || !steps[next].IsFinished;
    }

    public bool IsInitialization() => !Array.Exists(steps, step => step.IsFinished);
}
