using System.Globalization;
using System.Xml;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.CourseModel;
using Player.Hub;
using Player.Missions;

namespace Player.TaskFlow.Course;

/// <summary>
/// Shows an older task flow: loads its bundle, obeys its parameters, applies what the side file changes, lists groups, tasks
/// and steps, and begins. What the mission is about and its tools have windows of their own beside the list.
/// </summary>
[Namesake]
public sealed class TaskStepViewer : Component
{
    [Part] public Window panel = null!;
    [Part("Panel")] public TaskStepList list = null!;
    [Part("MissionStatusWin")] public MissionStatusWin myMissionStatusWin = null!;
    [Part("ToolLibViewer")] public QVTriggerLibViewer myToolLibViewer = null!;
    [Part] public Button triggerLibBtn = null!;
    [Part] public SceneObject language = null!;

    /// <summary>For scenes that have the mission in them from the start: it is shown without an entry and a side file.</summary>
    public TaskFlowSrc? resource;

    private Arrival? arrival;
    private SceneObject? root;
    private bool isHidden;

    /// <summary>The entry that is shown, or was tried last.</summary>
    public QVSrcCell? myTaskFlow { get; private set; }
    public TaskFlowSrc? MyTaskFlowSrc { get; private set; }

    protected override void OnStart()
    {
        if (resource == null) return;
        root = resource.Owner;
        InitializeUI(resource);
    }

    /// <summary>Opens an entry. One that is shown already comes back as it is; one that is on its way is waited for.</summary>
    public void LoadTaskFlowSrc(QVSrcCell entry)
    {
        if (ReferenceEquals(entry, myTaskFlow) && (arrival is { IsRunning: true } || root != null))
        {
            ShowTaskFlowSrc();
            return;
        }
        DestroyCurTaskFlow();
        (myTaskFlow, isHidden) = (entry, false);
        arrival = new Arrival(entry, this)
        {
            Take = found => (root = found).GetBelow<TaskFlowSrc>() is null ? "资源里没有可用的任务流程" : "",
            Obey = Obey,
            Block = "taskflowSrc",
            Override = Override,
            Show = found =>
            {
                // It keeps no record, so leaving it asks nothing.
                entry.IsScoreSource = false;
                InitializeUI(found.GetBelow<TaskFlowSrc>()!);
                if (isHidden) HideTaskFlowSrc();
            },
        }.Begin();
    }

    public void ShowTaskFlowSrc()
    {
        isHidden = false;
        if (MyTaskFlowSrc == null) return;
        root!.Aside = false;
        OpenWindow();
    }

    public void HideTaskFlowSrc()
    {
        isHidden = true;
        if (MyTaskFlowSrc == null) return;
        root!.Aside = true;
        CloseWindow();
        myMissionStatusWin.CloseWindow(false);
        myToolLibViewer.CloseWindow(false);
    }

    public void DestroyCurTaskFlow()
    {
        arrival?.CallOff();
        if (root != null) root.Destroy();
        (root, MyTaskFlowSrc) = (null, null);
    }

    public void OpenWindow() => panel.Open();

    public void CloseWindow() => panel.Close();

    /// <summary>The icon of the resource closes the list and opens it again.</summary>
    public void SwitchWindow()
    {
        if (MyTaskFlowSrc == null) return;
        if (panel.IsOpen) CloseWindow();
        else OpenWindow();
    }

    /// <summary>The mission is over.</summary>
    public void FinishMission() => myMissionStatusWin.OpenWindow(false);

    /// <summary>For scenes.</summary>
    public void AlignHeadToPreCam(Camera camera, SceneObject target)
    {
        if (MyTaskFlowSrc is var mission && mission != null && mission.willAlignPreCam) PreView.Align(camera, target, fade: false, locked: false);
    }

    /// <param name="value">How many times as large as it was made; anything but a number means once.</param>
    public void ScaleOrder(string value) =>
        root!.LocalScale = new(float.TryParse(value, NumberStyles.Float, CultureInfo.InvariantCulture, out var scale) && float.IsFinite(scale) ? scale : 1);

    /// <param name="value">"aheadofview" brings the resource before the learner's eyes.</param>
    public void ViewOrder(string value)
    {
        if (!value.Equals("aheadofview", StringComparison.OrdinalIgnoreCase) || OcuviaStepView.MoveIntoView(root, 0.72f)) return;
        if (CtrllerManager.TryGetHead(out var head)) root!.Position = head.Owner.PointToWorld(new(0, -0.3f, 1));
    }

    private void Override(XmlElement texts)
    {
        var mission = root!.GetBelow<TaskFlowSrc>()!;
        if (texts.HasAttribute("nameOfMission")) mission.sceneURL = texts.GetAttribute("sceneURL");
        FlowTexts.Apply(texts, mission, static (task, medias) =>
        {
            if (medias.Where(static media => media.Name == "media").Select(static media => new KnowledgePoint(media.InnerText.Trim())).ToArray() is { Length: > 0 } points) ((QVTask)task).knowledgePointsInThisTask = points;
        });
    }

    /// <summary>Obeys the parameters of the entry.</summary>
    /// <returns>The side file that they name; empty for the usual one.</returns>
    private string Obey(string parameters)
    {
        var sideFile = "";
        SideFile.ParseParameter(parameters, (name, value) =>
        {
            if (name == "scale") ScaleOrder(value ?? "1");
            else if (name == "view") ViewOrder(value ?? "aheadofview");
            else if (name == "override") sideFile = value ?? "";
            else return false;
            return true;
        });
        return sideFile;
    }

    private void InitializeUI(TaskFlowSrc mission)
    {
        (MyTaskFlowSrc, mission.myTaskStepViewer) = (mission, this);
        list.InitializeTaskFlowInfo(mission);
        triggerLibBtn.Owner.Active = mission.myToolLib != null;
        if (mission.myToolLib != null) myToolLibViewer.LoadToolLibUI(mission.myToolLib);
        myMissionStatusWin.InitializeMissionStatusUI(mission);
        LessonLanguage.Offer(root!, language, () => LessonLanguage.Relabel(Owner));
        OpenWindow();
        mission.InitializeFirstTask();
    }
}
