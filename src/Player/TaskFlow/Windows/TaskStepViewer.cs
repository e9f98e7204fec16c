using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.CourseModel.Records;
using Player.Hub;
using Player.Missions;

namespace Player.TaskFlow;

/// <summary>
/// Shows a task flow: brings its scene, applies what the side file changes, and lists groups, tasks and steps. Its three
/// buttons help with the current step. The mission's introduction and the report are windows of their own beside it.
/// </summary>
public sealed partial class TaskStepViewer : Component, IUpdateAfterSwitchingPracticeMode, IGetSrcInfoForExtDataServerFromConfigXML
{
    [Part] public Window panel = null!;
    [Part("Panel")] public TaskList list = null!;
    [Part("MissionStatusWin")] public MissionStatusWin myMissionStatusWin = null!;
    [Part("ReportWin")] public ReportWin myReportWin = null!;
    [Part] public SimpleInfoViewer strip = null!;

    /// <summary>For scenes that have the mission in them from the start: it is shown without an entry and a side file.</summary>
    public TaskFlowSrc? resource;

    private Arrival? arrival;
    private bool covered, isHidden;

    /// <summary>The entry that is shown, or was tried last.</summary>
    public QVSrcCell? myTaskFlow { get; private set; }

    /// <summary>The mission of the scene; none before that has come.</summary>
    public TaskFlowSrc? MyTaskFlowSrc { get; private set; }

    protected override void OnStart()
    {
        if (resource == null) return;
        MyTaskFlowSrc = resource;
        InitializeUI();
    }

    /// <summary>Opens an entry. One that is shown already comes back as it is, unless another scene has taken its place.</summary>
    public void LoadTaskFlowSrc(QVSrcCell entry)
    {
        if (ReferenceEquals(entry, myTaskFlow) && (entry.Loading && arrival is not { IsLost: true } || MyTaskFlowSrc != null))
        {
            ShowTaskFlowSrc();
            return;
        }
        DestroyCurTaskFlow();
        (myTaskFlow, isHidden) = (entry, false);
        arrival = new Arrival(entry, this)
        {
            InScene = FindMission,
            NotInScene = "资源里没有可用的任务流程",
            Take = root =>
            {
                MyTaskFlowSrc = root.Get<TaskFlowSrc>()!;
                MyTaskFlowSrc.srcUrl = entry.Url;
                return "";
            },
            Block = "taskflowSrc",
            Override = file => FlowTexts.Apply(file, MyTaskFlowSrc!, (_, medias) => { foreach (var media in medias) Override(media, MyTaskFlowSrc!.Owner); }),
            Show = _ =>
            {
                InitializeUI();
                if (isHidden) HideTaskFlowSrc();
            },
        }.Begin();
    }

    public void ShowTaskFlowSrc()
    {
        isHidden = false;
        if (IsLoading) return;
        if (MyTaskFlowSrc == null)
        {
            // Another scene had taken its place, however long ago.
            if (myTaskFlow is { Loaded: true, LoadedFail: false } gone) LoadTaskFlowSrc(gone);
            return;
        }
        MyTaskFlowSrc.Owner.Aside = false;
        if (!covered) OpenWindow();
    }

    public void HideTaskFlowSrc()
    {
        isHidden = true;
        if (MyTaskFlowSrc != null) MyTaskFlowSrc.Owner.Aside = true;
        CloseWindow();
    }

    public void DestroyCurTaskFlow()
    {
        arrival?.CallOff();
        if (MyTaskFlowSrc != null) MyTaskFlowSrc.Owner.Destroy();
        (MyTaskFlowSrc, arrival) = (null, null);
    }

    public void OpenWindow()
    {
        panel.Open();
        list.Appear();
    }

    public void CloseWindow() => panel.Close();

    // For scenes: what they do with the entry of a task in the list.

    public void UnfoldTaskContent(SceneObject item) => item.Get<TaskItem>()?.Unfold(true);

    public void FoldTaskContent(SceneObject item) => item.Get<TaskItem>()?.Unfold(false);

    public void FoldUnfoldTaskContent(SceneObject item)
    {
        if (item.Get<TaskItem>() is { } task) task.Unfold(!task.heading.IsOpen);
    }

    public void ShowTaskContent(SceneObject content) => content.Active = true;

    public void HideTaskContent(SceneObject content) => content.Active = false;

    /// <summary>The icon of the resource closes the list and opens it again.</summary>
    public void SwitchWindow()
    {
        if (MyTaskFlowSrc == null || IsLoading) return;
        if (panel.IsOpen) CloseWindow();
        else if (!covered) OpenWindow();
    }

    /// <summary>The other windows take the list's place; it would shine through them.</summary>
    protected override void OnUpdate()
    {
        // Before the light pen's display all three float in the world, as other missions' windows do.
        if (OcuviaStepView.Active()) OcuviaStepView.KeepInView(Owner.Get<Rect>()!);
        if (MyTaskFlowSrc != null) UpdateAfterSwitchingPracticeMode(MyTaskFlowSrc.IsPractice);
        var now = myMissionStatusWin.isOpen || myReportWin.isOpen;
        if (now == covered) return;
        covered = now;
        if (covered) CloseWindow();
        else OpenWindow();
    }

    /// <summary>The mission is over.</summary>
    public void FinishMission() => OpenMission();

    public void OpenMission() => myMissionStatusWin.OpenWindow(false);

    public void OpenReport()
    {
        myMissionStatusWin.CloseWindow(false);
        myReportWin.OpenWindow(false);
    }

    public void UpdateAfterSwitchingPracticeMode(bool isPractice)
    {
        if (myTaskFlow is not null) myTaskFlow.IsPractice = isPractice;
    }

    public bool HaveExtDataServerInfo(string serverId) => arrival is not null && arrival.SideFile.HaveExtDataServerInfo(serverId);

    public void GetSrcInfoForExtDataServerFromConfigXML()
    {
        if (MyTaskFlowSrc != null) arrival?.SideFile.TellAdapters(MyTaskFlowSrc.Owner);
    }

    private bool IsLoading => arrival is { IsRunning: true };

    private SceneObject? FindMission()
    {
        // What hangs from our own root was there before the scene.
        var missions = World.All<TaskFlowSrc>(inactiveToo: true).FindAll(mission => this == null || mission.Owner.Root != Owner.Root);
        if (missions.Count > 1) Log.Error("场景中有两个TaskFlowSrc组件，这是不被允许的。");
        return missions is [var found] ? found.Owner : null;
    }

    private void RefreshLanguage(TaskFlowSrc mission)
    {
        foreach (var window in new Component[] { panel, myMissionStatusWin, myReportWin }) CommonUiLang.ApplyChrome(window, mission);
        list.InitializeTaskFlowInfo(mission);
        myMissionStatusWin.InitializeMissionStatusUI(mission);
        myReportWin.UpdateDymStatusUI();
        if (mission.CurStep() is { } step) step.RefreshLanguage();
    }

    private void InitializeUI()
    {
        var mission = MyTaskFlowSrc!;
        mission.myTaskStepViewer = this;
        mission.Owner.Active = true;
        mission.AddSrcOpDataContainer();
        Owner.GetAbove<ResourceHost>()?.SetUp(mission.Owner, myTaskFlow);
        if (myTaskFlow is { ID.Length: > 0 } entry) entry.IsScoreSource |= SystemSetting.standalone || entry.OriUrl!.StartsWith("[VLVR]", StringComparison.Ordinal);
        LessonLanguage.Offer(mission.Owner, myMissionStatusWin.language, () => RefreshLanguage(mission));
        list.InitializeTaskFlowInfo(mission);
        strip.Show(mission);
        myReportWin.InitializeReportWinUI(mission, canSubmitReport: myTaskFlow is { ID.Length: > 0 });
        myMissionStatusWin.InitializeMissionStatusUI(mission);
        OpenMission();
        if (SystemSetting.Instance != null && SystemSetting.Instance.Owner.Get<DataServerAdapterBase>() is { haveLogined: false } adapter) adapter.LoginExtDataServer();
    }
}
