using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;

namespace Player.Hub;

/// <summary>
/// Opens a 3D resource of a course in the main scene, and goes back to the start screen when the learner leaves it. One at
/// a time, until the hub keeps several open.
/// </summary>
public sealed class ResourceStage : Component
{
    /// <summary>What makes room for the resource.</summary>
    public SceneObject?[] hidden = [];

    private SceneObject? bar, light;
    private SceneObject[] mainScene = [];
    private ResourceHost? host;
    private Action? exited;
    private Visit? visit;
    private Routine? opening;

    protected override void OnEnable() => GeneralSourceViewAPI.Instance.openQVSrcCellAction += Open;

    protected override void OnDisable() => GeneralSourceViewAPI.Instance.openQVSrcCellAction -= Open;

    public void Close()
    {
        if (host != null) host.Close();
        visit?.Close();
        foreach (var part in new[] { bar, light }.Concat(mainScene))
            if (part != null) part.Destroy();
        Switch(true);
        exited?.Invoke();
        exited = null;
    }

    private void Leave()
    {
        if (host != null && host.IsUnderway && MsgWinManager.Instance != null) MsgWinManager.Instance.ShowMsg("任务还没有完成，现在离开，已做的步骤不会保留。", "离开", Close);
        else Close();
    }

    private void Open(QVSrcCell entry, Rect? from, Action? exited)
    {
        if (!ResourceKind.Of(entry.Type).ShowsOnStage) return;
        // The last choice wins.
        StopRoutine(opening);
        visit?.Close();
        opening = StartRoutine(Open(entry, visit = entry.BeginVisit(), exited));
    }

    private IEnumerator<IWait?> Open(QVSrcCell entry, Visit visit, Action? exited)
    {
        visit.BeginLoad();
        using var load = ResManager.Instance.LoadObject(entry.Url, ProgressWin.Report);
        yield return load;
        if (load.Take() is not { } copy)
        {
            visit.Fail(load.Reason);
            TipsWinManager.Tell($"{entry.Name}：{load.Reason}");
        }
        else if (visit.Show(copy)) Show(copy, entry, exited);
    }

    private void Show(SceneObject copy, QVSrcCell entry, Action? whenClosed)
    {
        exited = whenClosed;
        Switch(false);
        mainScene = BuiltInScenes.AddMain();
        bar = Store.Create("ResourceBar");
        if (bar != null)
        {
            bar.Find("Bar/Name")!.Get<Label>()!.Text = entry.Name;
            bar.Find("Bar/BackBtn")!.Get<Button>()!.onClick.Add(Leave);
        }
        host = ResourceHost.Show(copy, entry);
        light = ResourceHost.BringIntoView(copy);
    }

    private void Switch(bool shown)
    {
        foreach (var part in hidden)
            if (part != null) part.Active = shown;
    }
}
