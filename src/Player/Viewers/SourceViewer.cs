using Engine.Interface;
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

    private Arrival? arrival;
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
        if (resource != null) StartRoutine(Preview(resource));
    }

    /// <summary>Opens an entry. One that is shown already comes back as it is; one that is on its way is waited for.</summary>
    public void LoadSrc(QVSrcCell entry)
    {
        if (ReferenceEquals(entry, Entry))
        {
            if (IsLoading && !arrival!.IsLost) return;
            if (Root != null && !IsScene)
            {
                ShowSrc();
                return;
            }
        }
        DestroySrc();
        (Entry, isHidden) = (entry, false);
        arrival = new Arrival(entry, this)
        {
            InScene = IsScene ? FindInScene : null,
            Take = root => Take(Root = root, entry.Url, out var reason) ? "" : reason,
            Block = SideFileRoot,
            Override = Apply,
            Show = Show,
        }.Begin();
    }

    public virtual void ShowSrc()
    {
        isHidden = false;
        if (Root == null || IsLoading) return;
        Root.Aside = false;
        OpenWindow();
    }

    public void HideSrc()
    {
        isHidden = true;
        if (Root == null || IsLoading) return;
        Root.Aside = true;
        CloseWindow();
    }

    /// <summary>Closes the resource with its mission.</summary>
    public void DestroySrc()
    {
        arrival?.CallOff();
        Host.CloseMission();
        if (IsScene) Entry?.Visit.MainBody = null;
        else if (Root != null) Root.Destroy();
        (Root, arrival) = (null, null);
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
        if (IsLoading || Root == null || Windows is not [var main, ..]) return;
        if (main.IsOpen) main.Close();
        else main.Open();
    }

    public void UpdateAfterSwitchingPracticeMode(bool isPractice)
    {
        if (Entry is not null) Entry.IsPractice = isPractice;
    }

    /// <summary>For a kind that takes the place of the scene: the resource in the one that has come.</summary>
    protected virtual SceneObject? FindInScene() => null;

    private bool IsLoading => arrival is { IsRunning: true };

    private IEnumerator<IWait?> Preview(SceneObject root)
    {
        Root = root;
        yield return null;
        if (root == null || !Take(root, "", out _)) yield break;
        SetUp(root);
        OpenWindow();
    }

    private void Show(SceneObject root)
    {
        SetUp(root);
        if (isHidden) root.Aside = true;
        else OpenWindow();
        // Last, or the mission's window would take the keys from the form.
        GeneralSrcOpDataManager.SignInToDataServer();
    }

    private void SetUp(SceneObject root)
    {
        Arrival.Try(InitializeUI, this);
        Arrival.Try(() => Host.SetUp(root, Entry), this);
        GiveMissionRoom();
        OfferLanguage();
    }
}
