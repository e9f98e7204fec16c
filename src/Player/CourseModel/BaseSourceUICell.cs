using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.CourseModel;

/// <summary>The cell that shows an open resource in the hub's list; each kind of resource has its own.</summary>
public class BaseSourceUICell : Component
{
    public Label? myText;
    public Button? srcBtn;
    protected QVSrcCell? mySrcCell;

    /// <summary>Runs one frame after the cell is gone.</summary>
    public Action? exitAction;

    /// <summary>What makes the resource's main windows come and go.</summary>
    public ShowOrHideBehavior[] mainWindowsVisibleBehavior = [];
    public Group? mainCanvasGroup;

    public QVSrcCell? MySrcCell => mySrcCell;

    protected override void OnWake()
    {
        mainCanvasGroup = Owner.GetOrAdd<Group>();
        mainCanvasGroup.Alpha = 1;
        mainCanvasGroup.Interactable = mainCanvasGroup.BlocksPointers = true;
    }

    /// <summary>Loads the entry and shows it; also again, when its scene was lost meanwhile.</summary>
    public virtual void LoadSrcUI(QVSrcCell entry, Action? exitAction)
    {
        InitializeBaseSrcUIInfo(entry, exitAction);
        entry.MySrcUICell = this;
        if (myText != null) myText.Text = entry.Name;
        // An entry with a picture of its own has the plain icon; where the picture is not shown, its kind says more.
        if (srcBtn != null && srcBtn.Owner.GetBelow<Icon>() is { } icon) icon.Glyph = entry.Icon == ResourceKind.PlainIcon ? ResourceKind.Of(entry.Type).Icon : entry.Icon ?? "";
    }

    public virtual void InitializeBaseSrcUIInfo(QVSrcCell mySrcCell, Action? onExitAction)
    {
        this.mySrcCell = mySrcCell;
        exitAction = onExitAction;
        var place = Owner.Find("SrcBtn") ?? Owner;
        srcBtn = place.Get<Button>();
        if (srcBtn != null)
        {
            srcBtn.onClick.ClearAdded();
            srcBtn.onClick.Add(SwitchUIViewer);
        }
        myText = place.Find("Text")?.Get<Label>();
        if (mainWindowsVisibleBehavior.Length == 0)
            mainWindowsVisibleBehavior = [.. Owner.GetAllBelow<ShowOrHideBehavior>().Take(1)];
        HideTipsAndCloseBtnAtStart();
    }

    public void HideTipsAndCloseBtnAtStart()
    {
        if (myText != null) myText.Owner.Active = false;
    }

    public virtual void SwitchUIViewer() => Windows(window => window.SwitchShowOrHide());

    public virtual void LoadSrc() => ShowMainWindows();

    public virtual void ShowSrc() => ShowMainWindows();

    public virtual void ShowSrc(bool loadToActiveSrcList) => ShowMainWindows();

    public virtual void HideSrc() { }

    public void ShowMainWindows() => Windows(window => window.Show());

    public void HideMainWindows() => Windows(window => window.Hide(false));

    public virtual void DestroyMyself()
    {
        var utility = CourseSrcUtility.instance;
        if (exitAction is not null && utility != null) utility.StartRoutine(CourseSrcUtility.InvokeAction(exitAction));
        Owner.Destroy();
        if (mySrcCell is not { } entry) return;
        entry.Visit.Close();
        // Its course still lists the entry, and would keep all that hangs from the cell in memory.
        if (entry.MySrcUICell == this) (entry.MySrcUICell, entry.UIRectTranInActiveList) = (null, null);
    }

    private void Windows(Action<ShowOrHideBehavior> act)
    {
        foreach (var window in mainWindowsVisibleBehavior)
            if (window != null) act(window);
    }
}
