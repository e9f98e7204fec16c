using Engine.Base;
using Engine.Scenes;
using Player.Judging;

namespace Player.Missions;

// The way through groups and steps.
public sealed partial class CommonMissionSrc
{
    public List<CommonStepGroup> StepGroupList { get; private set; } = [];
    public List<CommonStepBase> stepsList { get; private set; } = [];
    public int StepsCount => stepsList.Count;

    /// <summary>The step finished last.</summary>
    public CommonStepBase? CurFocusStep { get; private set; }
    public float ProgressValue => Run.Progress;
    public float Score => Run.Score;
    public bool FinishedAll => Run.IsOver;

    public int HaveFinishedStepsCount
    {
        get
        {
            var count = 0;
            foreach (var step in stepsList)
                if (step.IsFinished) count++;
            return count;
        }
    }

    private CommonStepGroup? FocusGroup() => curFocusGroupNum >= 0 && curFocusGroupNum < StepGroupList.Count ? StepGroupList[curFocusGroupNum] : null;

    public bool HaveSteps() => StepsCount > 0;

    public void UpdateMissionInfo() => Run.Advance(HaveFinishedStepsCount, StepsCount);

    public void FocusStep(CommonStepBase step)
    {
        if (CurFocusStep != null) CurFocusStep.unfocusingEvent.Invoke();
        CurFocusStep = step;
    }

    /// <summary>The mission's share of finishing a step.</summary>
    public void UpdateFinishingStep(CommonStepBase step)
    {
        UpdateMissionInfo();
        PassTurns();
        if (StepGroupList.TrueForAll(group => group.IsFinished)) FinishMission();
        Run.Clock.BeginStep();
    }

    /// <summary>The mission's share of undoing a step: it is that step's turn again.</summary>
    public void UndoUpdateFinishingStep(CommonStepBase step)
    {
        UpdateMissionInfo();
        PassTurns(step);
    }

    public void FinishMission()
    {
        Run.End();
        ShowFinished();
    }

    /// <summary>With an order, only what was done last can be taken back.</summary>
    public bool MayUndo(CommonStepBase step)
    {
        if (step.MyGroup() is not { } group) return false;
        var reached = !groupSortSeriously || IsFocusGroup(group) || IsPreFocusGroup(group) && IsCurFocusGroupInitialization();
        return reached && group.CanUndoStep(step);
    }

    public bool IsFocusGroup(CommonStepGroup group) => FocusGroup() == group;

    public bool IsPreFocusGroup(CommonStepGroup group) => StepGroupList.IndexOf(group) is >= 0 and var place && place + 1 == curFocusGroupNum;

    /// <summary>Whether nothing was done yet in the group whose turn it is.</summary>
    public bool IsCurFocusGroupInitialization() => FocusGroup()?.IsInitialization() ?? true;

    public void LockAllSteps()
    {
        foreach (var group in StepGroupList)
            foreach (var step in group.steps) step.LockStep();
    }

    public void LockStep(SceneObject step) => StepOf(step)?.LockStep();

    public void UnlockStep(SceneObject step) => StepOf(step)?.UnlockStep();

    /// <summary>Shares out 100 points: steps without points get what the others leave, and too many points are made even.</summary>
    public void InitializeStepScore()
    {
        if (StepsCount == 0)
        {
            Log.Info("任务没有具体的子任务步骤", this);
            return;
        }
        StepPoints.ShareOut([.. stepsList.Select(step => step.Points)], decimals: 3);
    }

    /// <summary>Objects that are switched off now take no part.</summary>
    private void CollectSteps()
    {
        StepGroupList = Owner.GetAllBelow<CommonStepGroup>();
        if (StepGroupList.Count == 0) StepGroupList.Add(Owner.Add<CommonStepGroup>(group => group.groupName = nameOfMission));
        stepsList = Owner.GetAllBelow<CommonStepBase>();
        foreach (var step in stepsList) step.SetTargetStepForTrigger();
    }

    private CommonStepBase? StepOf(SceneObject? target)
    {
        if (target == null) Log.Info("目标步骤物体为空", this);
        else if (target.Get<CommonStepBase>() is { } step) return step;
        else Log.Info(target.Name + "物体上没有找到CommonStepBase", this);
        return null;
    }

    /// <summary>The mission window says so, and opens the report.</summary>
    partial void ShowFinished();
}
