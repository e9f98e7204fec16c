using Engine.Base;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.CourseModel.Records;
using Player.Hub;
using Player.Missions;

namespace Player.Viewers;

/// <summary>
/// Shows a 3D resource that arrives as a bundle: loads it, applies the side file in which teachers change texts, media and
/// points, gives its AI services their access, and sets its mission up. Each kind of resource adds what is special about
/// it. Stands beside the mission's windows, in a place of their own.
/// </summary>
public abstract partial class SourceViewer : Component, ILangView, IUpdateAfterSwitchingPracticeMode, IGetSrcInfoForExtDataServerFromConfigXML
{
    /// <summary>For scenes that have the resource in them from the start: it is shown without an entry and a side file.</summary>
    public SceneObject? resource;

    private Routine? loading;
    private bool isHidden;

    /// <summary>What is shown, or was tried last.</summary>
    protected QVSrcCell? Entry { get; private set; }

    /// <summary>The resource's outermost object.</summary>
    protected SceneObject? Root { get; private set; }

    /// <summary>What the kind shows beside the resource, the main window first.</summary>
    private List<Window> Windows => Owner.GetAllBelow<Window>(inactiveToo: true);

    /// <summary>The place of the resource's windows.</summary>
    private ResourceHost Host => Owner.GetAbove<ResourceHost>()!;

    /// <summary>It takes the place of the scene: it is always loaded anew, and goes when the next scene comes.</summary>
    protected virtual bool IsScene => false;

    /// <summary>Whether the object is a resource of this kind; it is active and has woken.</summary>
    /// <param name="reason">What it lacks, in the learner's words.</param>
    protected abstract bool Take(SceneObject root, string address, out string reason);

    /// <summary>Fills the window, when the side file has been applied.</summary>
    protected abstract void InitializeUI();

    protected override void OnStart()
    {
        if (resource != null) loading = StartRoutine(Preview(resource));
    }

    /// <summary>Opens an entry. One that is shown already comes back as it is; one that is on its way is waited for.</summary>
    public void LoadSrc(QVSrcCell entry)
    {
        if (ReferenceEquals(entry, Entry))
        {
            if (loading is { IsDone: false }) return;
            if (Root != null && !IsScene)
            {
                ShowSrc();
                return;
            }
        }
        DestroySrc();
        (Entry, isHidden) = (entry, false);
        entry.Visit.BeginLoad();
        loading = StartRoutine(Load(entry, entry.Visit));
    }

    public virtual void ShowSrc()
    {
        isHidden = false;
        if (Root == null || loading is { IsDone: false }) return;
        Root.SetAside(false);
        OpenWindow();
    }

    public void HideSrc()
    {
        isHidden = true;
        if (Root == null || loading is { IsDone: false }) return;
        Root.SetAside(true);
        CloseWindow();
    }

    /// <summary>Closes the resource with its mission.</summary>
    public void DestroySrc()
    {
        StopRoutine(loading);
        Host.CloseMission();
        if (IsScene) Entry?.Visit.MainBody = null;
        else if (Root != null) Root.Destroy();
        (Root, sideFile) = (null, null);
        CloseWindow();
    }

    public virtual void OpenWindow()
    {
        Windows.ForEach(static window => window.Open());
        // An open mission claims its place anew.
        missionsWidth = -1;
    }

    public void CloseWindow() => Windows.ForEach(static window => window.Close());

    /// <summary>Closes the viewer's main window, or opens it again; the resource stays.</summary>
    public virtual void SwitchWindow()
    {
        if (loading is { IsDone: false } || Root == null || Windows is not [var main, ..]) return;
        if (main.IsOpen) main.Close();
        else main.Open();
    }

    public void UpdateAfterSwitchingPracticeMode(bool isPractice)
    {
        if (Entry is not null) Entry.IsPractice = isPractice;
    }

    private IEnumerator<IWait?> Preview(SceneObject root)
    {
        Root = root;
        yield return null;
        if (Root == null || !Take(Root, "", out _)) yield break;
        Try(InitializeUI);
        Try(() => Host.SetUp(Root, null));
        GiveMissionRoom();
        OfferLanguage();
        OpenWindow();
    }

    private IEnumerator<IWait?> Load(QVSrcCell entry, Visit visit)
    {
        var problem = "";
        // A scene that arrives later would stand around the resource, and take the learner's eyes off it.
        if (!IsScene && ResManager.Instance.IsChangingScene)
        {
            while (ResManager.Instance.IsChangingScene) yield return null;
            yield return null;
            yield return null;
            if (visit.IsOver) yield break;
        }
        // From its arrival on it goes when the learner leaves.
        yield return Wait.For(Fetch(entry.Url, arrived => (Root, visit.MainBody) = (arrived, arrived), reason => problem = reason));
        var root = Root;
        if (root == null)
        {
            Fail(visit, problem);
            yield break;
        }
        // A scene tells that it comes itself.
        if (!IsScene) Graphics.ExchangeScene(() => loading is { IsDone: false });
        root.Active = true;
        yield return null;
        if (HasLeft(visit)) yield break;
        if (!Take(root, entry.Url, out var reason))
        {
            (Root, visit.MainBody) = (null, null);
            root.Destroy();
            Fail(visit, reason);
            yield break;
        }
        if (!IsScene) ResourceHost.GiveRoom(root);
        SideFile.ParseParameter(entry.Para);
        SideFile.GiveAccess(root, entry);
        yield return Wait.For(OverrideInfoOrder(entry));
        if (HasLeft(visit)) yield break;
        Try(InitializeUI);
        Try(() => Host.SetUp(root, entry));
        GiveMissionRoom();
        OfferLanguage();
        if (!visit.Show(root)) yield break;
        root.Active = !isHidden;
        if (!isHidden) OpenWindow();
        // Last, or the mission's window would take the keys from the form.
        GeneralSrcOpDataManager.SignInToDataServer();
    }

    /// <summary>Brings the resource into the world, and tells its outermost object, or why there is none.</summary>
    protected virtual IEnumerator<IWait?> Fetch(string address, Action<SceneObject> arrived, Action<string> failed)
    {
        using var load = ResManager.Instance.LoadObject(address, ProgressWin.Report);
        yield return load;
        if (load.Take() is var root && root != null) arrived(root);
        else failed(load.Reason);
    }

    /// <summary>Whether the learner has left while something was loaded.</summary>
    private bool HasLeft(Visit visit)
    {
        if (visit.IsOver && Root != null) Root.Destroy();
        return Root == null;
    }

    private static void Fail(Visit visit, string reason)
    {
        if (visit.Fail(reason)) TipsWinManager.Tell("加载失败。" + reason, TipsKind.Error);
    }

    /// <summary>A mistake in one part of a resource must not keep the learner in a load that never ends.</summary>
    private void Try(Action part)
    {
        try { part(); }
        catch (Exception e) { Log.Error("A part of the resource cannot be set up", e, this); }
    }
}
