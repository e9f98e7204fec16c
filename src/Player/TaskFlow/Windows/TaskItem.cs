using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.CourseModel;

namespace Player.TaskFlow;

/// <summary>A task in the list: its heading folds what it is about, the media to read up on and the steps.</summary>
public sealed class TaskItem : Component
{
    [Part("TitleBar")] public Fold heading = null!;
    [Part("TitleBar/Name")] public Label title = null!;
    [Part("TitleBar/Count")] public Label count = null!;
    [Part("DescText")] public Label about = null!;
    [Part] public Rows mediaBtns = null!, stepList = null!;

    private QVTask task = null!;

    public void Show(QVTask task, TaskList list)
    {
        this.task = task;
        title.Text = task.nameOfTask;
        about.Text = task.descriptOfTask;
        about.Owner.Active = task.descriptOfTask.Length > 0;
        mediaBtns.Show(task.Media, (Button button, ExtMedia media) =>
        {
            button.Label!.Text = media.mediaName;
            button.Owner.GetBelow<Icon>(inactiveToo: true)!.Glyph = CourseSrcUtility.GetIcon(KindOf(media), "");
        });
        stepList.Show(task.steps, (StepRow row, QVStep step) =>
        {
            row.number!.Text = $"{step.NumInTask + 1}";
            row.label!.Text = step.stepName;
            ShowState(row, step);
            step.uiEventEntering = () =>
            {
                row.State = StepState.Current;
                list.Reveal(row.Owner.Get<Rect>()!);
            };
            step.uiEventExit = () => ShowState(row, step);
        });
        task.uiEventEntering = () => Unfold(true);
        task.uiEventExit = () => Unfold(false);
        ShowMode();
        Unfold(task.MyTaskFlowSrc() is { } mission && mission.CurTask() == task && !mission.FinishedAll);
    }

    /// <summary>An examination shows neither steps nor media, whether the task is folded or not.</summary>
    public void ShowMode()
    {
        var open = task.MyTaskFlowSrc() is not { modeOfMission: ModeOfMission.Examine };
        mediaBtns.Owner.Active = open && mediaBtns.Count > 0;
        stepList.Owner.Active = open && stepList.Count > 0;
    }

    private void Unfold(bool open)
    {
        heading.IsOpen = open;
        Owner.Get<Box>()!.Fill = Theme.ColorOf(open ? "ink2" : "none");
    }

    private void ShowState(StepRow row, QVStep step)
    {
        row.State = step.IsFinished ? StepState.Finished : step.MyTaskFlowSrc()?.CurStep() == step ? StepState.Current : StepState.NotYet;
        count.Text = $"{task.steps.Count(static each => each.IsFinished)} / {task.StepsCount}";
    }

    private static SrcType KindOf(ExtMedia media) => media switch
    {
        ExtText => SrcType.Text,
        ExtPicture => SrcType.Picture,
        ExtAudio => SrcType.Audio,
        _ => SrcType.Video,
    };
}
