using Engine.Animation.Tweens;
using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.CourseModel;
using Player.Courses;
using Player.Hub;

namespace Player.Shell;

/// <summary>
/// The home screen: pages of shortcuts that the school and the learner have put into the settings. It comes when nothing is
/// open and goes when something opens.
/// </summary>
[OneInProgram]
public sealed partial class Desktop : Component
{
    public static Desktop? instance => World.Latest<Desktop>();

    /// <summary>Holds the pages side by side, and moves.</summary>
    [Part("Pages/Strip")] public Rect pagesContentsParent = null!;
    public SceneObject pageTemplate = null!;
    [Part] public IconLoader myIconLoader = null!;

    /// <summary>Takes clicks beside the pages, and lies over them as a dark sheet while a window stands before them.</summary>
    [Part("BlurBG")] public SceneObject blurBGTran = null!;

    /// <summary>One mark a page, with the ways to the next ones.</summary>
    [Part] public PageMarks pageMarks = null!;

    public readonly List<PageContent> pageContentList = [];

    /// <summary>The icons that offer to be removed.</summary>
    public readonly List<ShotcutBtn> edittingBtnsList = [];

    [NotAuthored] public int focusPageNum;

    /// <summary>Seconds after which it goes though what was opened is not there yet. The way back lies behind it: whoever waits for a silent server needs that soon.</summary>
    private const float Patience = 10, PatienceWithServer = 1.5f;

    private ShowOrHideBehavior showOrHideBehavior = null!;
    private Routine? leaving;
    private float pageWidth;

    public int pagesCount => pageContentList.Count;
    public int LastPage => pagesCount - 1;

    /// <summary>Whether the learner sees it, or soon will.</summary>
    public bool IsShown { get; private set; }

    public void ShowDesktop()
    {
        PutEditorsAside();
        StopRoutine(leaving);
        IsShown = Owner.Active = Owner.Get<Group>()!.Interactable = true;
        showOrHideBehavior.Show();
    }

    /// <summary>Goes when what was opened from it stands behind it: one picture fades into the next.</summary>
    public void HideDesktop(bool immediately = false)
    {
        // Whatever opens may have been clicked beside them.
        PutEditorsAside();
        if (!IsShown) return;
        IsShown = false;
        EndEditMode();
        Owner.Get<DesktopFunctionManager>()!.UpdateShowOrHideBehaviour(DesktopFunctionType.None);
        if (immediately) showOrHideBehavior.Hide(true);
        else leaving = StartRoutine(Leave());
    }

    /// <summary>Whether an editor of courses is in sight.</summary>
    public static bool IsEditing => IsOpen(CourseEdittingWindow.Instance) || IsOpen(CourseEditorMenuCtrl.Instance);

    private static bool IsOpen(Component? editor) => editor != null && editor.Owner.Get<Window>() is { IsOpen: true };

    /// <summary>They would lie over all that comes. What is open in them stays open.</summary>
    private static void PutEditorsAside()
    {
        if (CourseEdittingWindow.Instance is var editor && editor != null) editor.CloseWindow();
        if (CourseEditorMenuCtrl.Instance is var editors && editors != null) editors.CloseWindow();
    }

    private IEnumerator<IWait?> Leave()
    {
        // A second choice would come on top of the first.
        Owner.Get<Group>()!.Interactable = false;
        // Windows open a frame after they were asked for.
        for (var i = 0; i < 2; i++) yield return null;
        for (var begun = Time.Now; ActiveSrcListManager.Instance is var hub && hub != null && hub.IsArriving && Time.Now - begun < (hub.IsAwaiting ? PatienceWithServer : Patience);) yield return null;
        showOrHideBehavior.Hide(false);
    }

    /// <summary>Leads from the home screen to the scene and back.</summary>
    public void SwitchVisibleOfDesktop()
    {
        if (!IsShown)
        {
            ShowDesktop();
            return;
        }
        HideDesktop();
        if (CourseEdittingWindow.Instance is var editor && editor != null) editor.ComeBack();
        if (CourseEditorMenuCtrl.Instance is var editors && editors != null) editors.ComeBack();
    }

    /// <summary>Darkens the pages behind a window.</summary>
    public void ShowDesktopWindow() => MoveCover(3);

    public void HideDesktopWindow() => MoveCover(0);

    private void MoveCover(int place)
    {
        Fades.Begin(Owner, 0.3f);
        blurBGTran.SiblingIndex = place;
        // The scene behind the pages is dark already.
        blurBGTran.Find("Sheet")!.Active = place > 0;
        // With nothing to close, the keys would stop at a button that nobody sees.
        blurBGTran.Get<Button>()!.Interactable = place > 0;
    }

    public void FocusPage(int n)
    {
        if (n < 0 || n >= pagesCount) return;
        focusPageNum = n;
        pageMarks.Show(n, pagesCount);
        Tween.Offset(pagesContentsParent, new(-n * pageWidth, 0), 0.6f);
    }

    public void NextPage() => FocusPage(Math.Min(focusPageNum + 1, LastPage));

    public void PrePage() => FocusPage(Math.Max(focusPageNum - 1, 0));

    public void BackFocusCurrentPage() => FocusPage(focusPageNum);

    /// <summary>Lets the pages follow a pointer that has moved so far aside.</summary>
    public void DragPage(float dx) => Tween.Offset(pagesContentsParent, new(dx - focusPageNum * pageWidth, 0), 0.2f);

    /// <summary>Opens what a shortcut stands for: in the program, or outside of it where that is its place.</summary>
    public void LoadShortcut(ShortcutCell cell, Rect icon)
    {
        if (!cell.Looking.IsCompleted)
        {
            TipsWinManager.Tell($"正在查找“{cell.name}”，请稍候");
            return;
        }
        var entry = cell.targetSrcCell;
        var kind = ResourceKind.Of(entry.Type);
        if (kind.IsProgram && !OperatingSystem.IsWindows())
        {
            Log.Info("*** 非Windows平台不支持启动EXE文件 ***");
            TipsWinManager.Tell("这个程序只能在 Windows 上打开", TipsKind.Warning);
        }
        else if (kind.LeavesProgram) CourseSrcUtility.OpenUnstackSrc(entry);
        else if (CtrllerManager.instance is var manager && manager != null) manager.LoadSourceActionByXmlNode?.Invoke(entry.MyXMLNode!, icon, null);
    }

    public void RegEdittingBtnsList(ShotcutBtn button)
    {
        if (!edittingBtnsList.Contains(button)) edittingBtnsList.Add(button);
    }

    /// <summary>No icon offers to be removed any longer.</summary>
    public void EndEditMode()
    {
        foreach (var button in edittingBtnsList)
            if (button != null) button.CancelEditMode();
        edittingBtnsList.Clear();
    }

    protected override void OnWake()
    {
        showOrHideBehavior = Owner.Get<ShowOrHideBehavior>() is { } own ? own : Owner.Add<UIShowHideViaAlpha>();
    }

    protected override void OnStart()
    {
        if (!SystemSetting.isOpenSrc) Work(this, Build());
    }

    protected override void OnUpdate()
    {
        if (pageWidth == pagesContentsParent.Size.X) return;
        pageWidth = pagesContentsParent.Size.X;
        Tween.Offset(pagesContentsParent, new(-focusPageNum * pageWidth, 0), 0);
    }

    private PageContent AddPage()
    {
        var page = pageTemplate.Copy(pagesContentsParent.Owner)!.Get<PageContent>()!;
        pageContentList.Add(page);
        // Each page is as wide as the window.
        (page.Owner.Get<Rect>()!.AnchorMin, page.Owner.Get<Rect>()!.AnchorMax) = (new(LastPage, 0), new(LastPage + 1, 1));
        page.Arrange();
        pageMarks.Show(focusPageNum, pagesCount);
        return page;
    }
}
