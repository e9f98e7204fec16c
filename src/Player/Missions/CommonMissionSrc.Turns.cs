namespace Player.Missions;

// Whose turn it is. Steps only say that they were finished or undone; nobody but this decides what follows from it.
public sealed partial class CommonMissionSrc
{
    /// <summary>The place of the group whose turn it is, if groups have turns.</summary>
    public int curFocusGroupNum { get; private set; }

    /// <summary>Whether the scene still answers for the step before this one.</summary>
    internal bool ComesNext(CommonStepBase step) => stepsList.IndexOf(step) is > 0 and var place && stepsList[place - 1] is { IsAnswered: true, IsFinished: false };

    /// <param name="undone">Taken back just now: it is open again, whatever it waited for.</param>
    private void PassTurns(CommonStepBase? undone = null)
    {
        if (groupSortSeriously) curFocusGroupNum = StepGroupList.TakeWhile(group => group.IsFinished).Count();
        for (var i = 0; i < StepGroupList.Count; i++) PassTurns(StepGroupList[i], !groupSortSeriously || i == curFocusGroupNum, undone);
    }

    /// <summary>Opens or closes one group.</summary>
    internal static void PassTurns(CommonStepGroup group, bool open, CommonStepBase? undone = null)
    {
        group.IsActie = open;
        if (group.stepSortSeriously) group.curFocusStepNum = group.steps.TakeWhile(step => step.IsFinished).Count();
        for (var i = 0; i < group.StepsCount; i++)
        {
            var step = group.steps[i];
            // Without an order, a step that waits for others opens when those are done, and only then.
            var next = open && (group.stepSortSeriously ? i == group.curFocusStepNum : step.preCommonSteps.Length == 0);
            step.TakeTurn(next, closes: group.stepSortSeriously && step.IsFinished, again: step == undone, regained: undone != null && undone != step);
        }
    }
}
