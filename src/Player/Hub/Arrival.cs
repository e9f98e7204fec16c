using System.Xml;
using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.CourseModel;
using Player.CourseModel.Records;
using Player.Worlds;

namespace Player.Hub;

/// <summary>
/// How a 3D resource or a map comes to the learner who opened it: its bundle is loaded, its AI services get their access,
/// the side file in which teachers change it is applied, and whoever shows it sets it up. Whatever goes wrong ends the load,
/// and the learner reads why. Each kind tells what is special about it.
/// </summary>
public sealed class Arrival(QVSrcCell entry, Component viewer)
{
    private readonly Visit visit = entry.Visit;
    private Routine? loading;
    private bool isCalledOff, hasCome;

    /// <summary>For what takes the place of the scene: finds it there, if it is there. All else comes as an object of its own.</summary>
    public Func<SceneObject?>? InScene { get; init; }

    /// <summary>Why a scene that has come is of no use, in the learner's words.</summary>
    public string NotInScene { get; init; } = "场景里没有可以操作的内容";

    /// <summary>Stands in a window, without a room around it.</summary>
    public bool IsPage { get; init; }

    /// <summary>Takes the object; it has woken, unless it is a page.</summary>
    /// <returns>What it lacks to be a resource of this kind, in the learner's words; empty if nothing.</returns>
    public required Func<SceneObject, string> Take { get; init; }

    /// <summary>Obeys the entry's parameters.</summary>
    /// <returns>The side file that they name; empty for the usual one.</returns>
    public Func<string, string>? Obey { get; init; }

    /// <summary>What the kind's block in the side file is called.</summary>
    public required string Block { get; init; }

    /// <summary>Changes the resource as that block says.</summary>
    public required Action<XmlElement> Override { get; init; }

    /// <summary>Shows the resource; its texts are settled by now.</summary>
    public required Action<SceneObject> Show { get; init; }

    /// <summary>It never comes, and the learner has been told.</summary>
    public Action? Failed { get; init; }

    public SideFile SideFile { get; } = new(entry, viewer);

    public bool IsRunning => loading is { IsDone: false };

    /// <summary>It had come and is gone, as a scene when the next one takes its place: what is left of its load brings nothing.</summary>
    public bool IsLost => hasCome && visit.MainBody == null;

    public Arrival Begin()
    {
        visit.BeginLoad();
        loading = viewer.StartRoutine(Load());
        return this;
    }

    /// <summary>The learner leaves, or opens something else in its place.</summary>
    public void CallOff()
    {
        isCalledOff = true;
        if (!IsRunning) return;
        viewer.StopRoutine(loading);
        ProgressWin.GiveUp();
    }

    private IEnumerator<IWait?> Load()
    {
        try
        {
            SideFile.Ask();
            if (InScene is null && !IsPage) yield return Wait.For(WaitForScene());
            if (visit.IsOver) yield break;
            SceneObject? root = null;
            yield return Wait.For(Fetch(found => root = found));
            if (root == null) yield break;
            // From its arrival on it goes when the learner leaves.
            (visit.MainBody, hasCome) = (root, true);
            if (visit.IsOver)
            {
                root.Destroy();
                yield break;
            }
            var mission = root.GetBelow<ICommonMissionSrc>(inactiveToo: true);
            if (mission.IsAlive()) mission.IsArriving = true;
            if (!IsPage)
            {
                // A scene tells that it comes itself.
                if (InScene is null) Graphics.ExchangeScene(() => IsRunning);
                root.Active = true;
                yield return null;
                if (root == null) yield break;
            }
            // Something else may be opened over it while it arrives. What is set up has to be found; whoever shows it puts it aside again.
            root.Aside = false;
            if (Take(root) is { Length: > 0 } reason)
            {
                Fail(reason);
                yield break;
            }
            if (InScene is null && !IsPage) ResourceHost.GiveRoom(root);
            SideFile.GiveAccess(root, entry);
            var other = "";
            if (Obey is null) SideFile.ParseParameter(entry.Para);
            else Try(() => other = Obey(entry.Para), viewer);
            yield return Wait.For(SideFile.Load(other));
            if (root == null) yield break;
            if (SideFile.Problem.Length > 0)
            {
                Fail(SideFile.Problem);
                yield break;
            }
            root.Aside = false;
            if (SideFile.Root is { } block && block.Name == Block)
            {
                SideFile.CheckVersion();
                Try(() => Override(block), viewer);
            }
            // The keys of outside platforms may stand in the entry alone.
            // An access is for one resource: what does not count must not take it from the one that does.
            if (viewer is IGetSrcInfoForExtDataServerFromConfigXML platforms && (entry.ID.Length > 0 || Launch.Current.AskedResource.Length == 0 && !GeneralSrcOpDataManager.HasAccess)) Try(platforms.GetSrcInfoForExtDataServerFromConfigXML, viewer);
            if (visit.Show(root)) Try(() => Show(root), viewer);
            if (mission.IsAlive()) mission.IsArriving = false;
        }
        finally
        {
            if (visit.Load == VisitLoad.Begun && !isCalledOff && viewer != null) Fail("资源有错误，不能打开");
        }
    }

    /// <summary>A scene that arrives later would stand around the resource, and take the learner's eyes off it.</summary>
    private static IEnumerator<IWait?> WaitForScene()
    {
        if (!ResManager.Instance.IsChangingScene) yield break;
        yield return Wait.For(SceneStands());
        // Its view is the one to go back to.
        if (ViewManager.Instance is var views && views == null) yield break;
        views.ForgetSourceEndView();
        views.SetCur3DSourceEndView();
    }

    /// <summary>Until the scene that is on its way has come, and its view has settled.</summary>
    internal static IEnumerator<IWait?> SceneStands()
    {
        while (ResManager.Instance.IsChangingScene) yield return null;
        yield return null;
        yield return null;
    }

    /// <summary>Brings the resource into the world.</summary>
    private IEnumerator<IWait?> Fetch(Action<SceneObject> found)
    {
        Log.Info(entry.Url, viewer);
        if (InScene is null)
        {
            using var load = ResManager.Instance.LoadObject(entry.Url, ProgressWin.Report);
            yield return load;
            if (load.Take() is var root && root != null) found(root);
            else Fail(load.Reason);
            yield break;
        }
        string? end = null;
        CussesManager.Instance!.LoadCussSrc(entry.Url, true, () =>
        {
            end = "";
            // Whoever waited for it has left.
            if (visit.IsOver && InScene() is var late && late != null) late.Destroy();
        }, ProgressWin.Report, reason => end = reason, entry.Name);
        while (end is null) yield return null;
        if (end.Length > 0) Fail(end);
        else if (InScene() is var resource && resource != null) found(resource);
        else Fail(NotInScene);
    }

    private void Fail(string reason)
    {
        if (visit.MainBody is var body && body != null) body.Destroy();
        visit.MainBody = null;
        ProgressWin.GiveUp();
        // Whoever has closed the window meanwhile need not hear of it.
        // On a busy machine the page that covers the screen goes only after some seconds, and what he sees then is empty.
        if (visit.Fail(reason) && viewer.Owner.ActiveInHierarchy) TipsWinManager.Tell("加载失败。" + reason, TipsKind.Error, seconds: 8);
        Failed?.Invoke();
    }

    /// <summary>Sets up one part of a resource: a mistake in it leaves the others as they are.</summary>
    public static void Try(Action part, Component viewer)
    {
        try { part(); }
        catch (Exception e) { Log.Error("A part of the resource cannot be set up", e, viewer); }
    }
}
