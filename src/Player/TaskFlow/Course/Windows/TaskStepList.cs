using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.Media;
using RARadiz;

namespace Player.TaskFlow.Course;

/// <summary>What one button of a task opens.</summary>
public sealed record MediaOfTask(SrcType Kind, string Name, Action Open);

/// <summary>The list of an older task flow: each step has a hint, and each task a button for every kind of media that it offers.</summary>
public sealed class TaskStepList : FlowList
{
    private static readonly (SrcType Kind, string Name, string[] Endings)[] Kinds =
    [
        (SrcType.Picture, "图片", [".png", ".jpg"]),
        (SrcType.Video, "视频", [".mp4", ".wmv", ".avi"]),
        (SrcType.PPT, "PPT", [".qvppt", ".pics"]),
        (SrcType.Text, "文本", [".txt"]),
    ];

    [Part] public Button triggerLibBtn = null!;

    private TaskFlowSrc? mission;

    public void InitializeTaskFlowInfo(TaskFlowSrc mission) => Show(this.mission = mission);

    public void OpenMission() => mission!.myTaskStepViewer!.myMissionStatusWin.OpenWindow(false);

    public void SwitchTools()
    {
        var tools = mission!.myTaskStepViewer!.myToolLibViewer;
        if (tools.isOpen) tools.CloseWindow(false);
        else tools.OpenWindow(false);
    }

    public void OpenMedia(MediaOfTask media) => media.Open();

    public void ShowTips(QVStep step) => step.ShowTips();

    protected override void OnUpdate()
    {
        base.OnUpdate();
        triggerLibBtn.On = mission != null && mission.myTaskStepViewer is var viewer && viewer != null && viewer.myToolLibViewer.isOpen;
    }

    internal override void ShowMedia(Rows buttons, FlowTask task) => buttons.Show(Offered((QVTask)task), (Button button, MediaOfTask media) =>
    {
        button.Label!.Text = Wording.Of(media.Name);
        button.Owner.GetBelow<Icon>(inactiveToo: true)!.Glyph = ResourceKind.Of(media.Kind).Icon;
    });

    /// <summary>A hint is there only while its task is the current one; an examination hides the steps with their hints.</summary>
    internal override void ShowStep(StepRow row, FlowStep step)
    {
        if (row.Owner.Find("TipsBtn") is not { } found || found.Get<Button>() is not { } button) return;
        found.Active = false;
        ((QVTask)step.OfTask()!).AddUIsThatInteractableJustInCurTask(button);
    }

    private static IEnumerable<MediaOfTask> Offered(QVTask task)
    {
        // Whoever left it for something else must find it again.
        if (task is QVQuizTask asked) yield return new(SrcType.QuizLib, "测验", asked.OpenAgain);
        foreach (var (kind, name, endings) in Kinds)
        {
            string[] addresses = [.. task.knowledgePointsInThisTask.Select(point => point.mediaUrl).Where(address => endings.Contains(Path.GetExtension(address))).Select(GeneralUtility.ReplaceVLVR)];
            if (addresses.Length > 0) yield return new(kind, name, () => Open(kind, addresses, $"{task.nameOfTask}{name}知识点"));
        }
    }

    private static void Open(SrcType kind, string[] addresses, string title)
    {
        var windows = MultiMediaWindowController.instance;
        if (windows == null)
        {
            Log.Info("There is no place for windows with media");
            return;
        }
        var window = kind switch
        {
            SrcType.Picture => windows.OpenImageWindow(addresses),
            SrcType.Video => windows.OpenVideoWindow(addresses),
            _ => windows.Open(kind, addresses[0]),
        };
        if (window != null) window.setWindowTitle(title);
    }
}
