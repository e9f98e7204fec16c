using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.TaskFlow;

/// <summary>A task in the list: its heading folds what it is about, the media to read up on and the steps.</summary>
public sealed class TaskItem : Component
{
    [Part("TitleBar")] public Fold heading = null!;
    [Part("TitleBar/Name")] public Label title = null!;
    [Part("TitleBar/Count")] public Label count = null!;
    [Part("DescText")] public Label about = null!;
    [Part] public Rows mediaBtns = null!, stepList = null!;

    private FlowTask task = null!;

    public void Show(FlowTask task, FlowList list)
    {
        this.task = task;
        title.Text = Wording.Of(task.nameOfTask);
        about.Text = Wording.Of(task.descriptOfTask);
        about.Owner.Active = task.descriptOfTask.Length > 0;
        list.ShowMedia(mediaBtns, task);
        stepList.Show(task.Steps, (StepRow row, FlowStep step) =>
        {
            row.number!.Text = $"{step.NumInTask + 1}";
            row.label!.Text = Wording.Of(step.stepName);
            list.ShowStep(row, step);
            ShowState(row, step);
            step.uiEventEntering = () =>
            {
                row.State = StepState.Current;
                // An examination hides its row.
                list.Reveal((stepList.Owner.Active ? row.Owner : Owner).Get<Rect>()!);
            };
            step.uiEventExit = () => ShowState(row, step);
        });
        task.uiEventEntering = () => Unfold(true);
        task.uiEventExit = () => Unfold(false);
        ShowMode();
        Unfold(task.Mission() is { } mission && mission.CurrentTask() == task && !mission.FinishedAll);
    }

    /// <summary>An examination shows neither steps nor media, whether the task is folded or not.</summary>
    public void ShowMode()
    {
        var open = task.Mission() is not { modeOfMission: ModeOfMission.Examine };
        mediaBtns.Owner.Active = open && mediaBtns.Count > 0;
        stepList.Owner.Active = open && stepList.Count > 0;
    }

    internal void Unfold(bool open)
    {
        heading.IsOpen = open;
        Owner.Get<Box>()!.Fill = Theme.ColorOf(open ? "ink2" : "none");
    }

    private void ShowState(StepRow row, FlowStep step)
    {
        row.State = step.IsFinished ? StepState.Finished : task.Mission()?.CurrentStep() == step ? StepState.Current : StepState.NotYet;
        count.Text = $"{task.Steps.Count(static each => each.IsFinished)} / {task.StepsCount}";
    }
}
