using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.TaskFlow;

/// <summary>The list of groups, tasks and steps. What can be done beside reading it is up to the kind of task flow.</summary>
public abstract class FlowList : Component
{
    [Part("TitleBar/MissionText")] public Label missionText = null!;
    [Part] public ScrollView list = null!;
    [Part("Groups")] public Rows taskGroupItemParent = null!;

    private readonly List<TaskItem> tasks = [];
    private Flow? listed;
    private ModeOfMission shownMode;

    /// <summary>An examination hides steps and media as soon as the scene or the learner chooses it.</summary>
    protected override void OnUpdate()
    {
        if (listed == null || listed.modeOfMission == shownMode) return;
        shownMode = listed.modeOfMission;
        tasks.ForEach(static task => task.ShowMode());
    }

    /// <summary>Lists a mission as it is now.</summary>
    protected void Show(Flow mission)
    {
        (listed, shownMode) = (mission, mission.modeOfMission);
        missionText.Text = Wording.Of(mission.nameOfMission);
        tasks.Clear();
        taskGroupItemParent.Show([], (SceneObject _, FlowGroup _) => { });
        taskGroupItemParent.Show(mission.Groups, (SceneObject item, FlowGroup group) =>
        {
            item.GetBelow<Label>(inactiveToo: true)!.Text = Wording.Of(group.nameOfTaskGroup);
            item.GetBelow<Rows>(inactiveToo: true)!.Show(group.Tasks, (TaskItem row, FlowTask task) =>
            {
                row.Show(task, this);
                tasks.Add(row);
            });
            var heading = item.GetBelow<Fold>(inactiveToo: true)!;
            heading.IsOpen = !group.isFold;
            heading.onValueChanged.Add(open => group.isFold = !open);
        });
    }

    /// <summary>Makes the buttons for what a task offers to read up on.</summary>
    internal abstract void ShowMedia(Rows buttons, FlowTask task);

    /// <summary>Fills what a step's row has beside its number and name.</summary>
    internal virtual void ShowStep(StepRow row, FlowStep step) { }

    /// <summary>Brings a step before the learner's eyes, once the list has been laid out.</summary>
    internal void Reveal(Rect row) => StartRoutine(RevealLater(row));

    private IEnumerator<IWait?> RevealLater(Rect row)
    {
        yield return null;
        yield return Wait.EndOfFrame;
        if (row != null && row.Owner.ActiveInHierarchy) list.Center(row);
    }
}
