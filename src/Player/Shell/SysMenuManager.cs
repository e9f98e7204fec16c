using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.CourseModel;
using Player.Courses;
using Player.Hub;

namespace Player.Shell;

/// <summary>The system tools menu and the panels that it opens, of which one is open at a time.</summary>
[OneInProgram]
public sealed partial class SysMenuManager : Component, ISystemMenu
{
    public static SysMenuManager? Instance => World.Latest<SysMenuManager>();

    public Group? batchCacheCanvasGrp, stereoSettingCanvasGrp, sourceCtrlCanvasGroup, viewListCanvasGrp;

    /// <summary>Open the panels, and look switched on while these are open.</summary>
    public Button? sourceCtrlBtn, viewListBtn;

    /// <summary>Opens the settings of screens for two eyes; only there before such screens.</summary>
    public Button? stereoSettingBtn;

    /// <summary>Keeps the resources of the course in front on this machine.</summary>
    public Button? batchCacheBtn;

    /// <summary>Leads to the home screen.</summary>
    public Button? startBtn;

    public Toggle? allowGrabPartToggle, allowDisasmPartToggle;

    public Button? sceneInitialViewBtn, preBestViewBtn;

    /// <summary>How many key views there are to go back to; its chip shows only if there are any.</summary>
    public Label? presetViewCountText;

    private int shownKeyViews = -1;

    protected override void OnWake()
    {
        if (sourceCtrlBtn != null) sourceCtrlBtn.onClick.Add(() => SetSourceCtrlWinVisible(!sourceCtrlBtn.On));
        if (viewListBtn != null) viewListBtn.onClick.Add(() => SetViewListWinVisible(!viewListBtn.On));
        if (stereoSettingBtn != null) stereoSettingBtn.onClick.Add(() => SetStereoSettingWinVisible(!stereoSettingBtn.On));
        if (batchCacheBtn != null) batchCacheBtn.onClick.Add(OpenBatchCache);
        if (allowGrabPartToggle != null) allowGrabPartToggle.onValueChanged.Add(AllowGrab);
        if (allowDisasmPartToggle != null) allowDisasmPartToggle.onValueChanged.Add(AllowDisasm);
        if (sceneInitialViewBtn != null) sceneInitialViewBtn.onClick.Add(GoToTheSceneInitialView);
        if (preBestViewBtn != null) preBestViewBtn.onClick.Add(GoToThePreviousKeyView);
        characterCtrlBtn.onClick.Add(() => SetCharacterCtrlWinVisible(!characterCtrlBtn.On));
        mapBtn.onClick.Add(() => SetNavMapWinVisible(!mapBtn.On));
        scaleCurSrcSlider.onValueChanged.Add(ScaleModel);
        focusCurSrcBtn.onClick.Add(FocusCurSrc);
        getQRCodeBtn.onClick.Add(GenerateQRCode);
        clearMyCacheBtn.onClick.Add(ClearMyCache);
        switchPersonTypeBtn.onClick.Add(SwitchPerson);
    }

    protected override void OnStart()
    {
        if (stereoSettingBtn != null) stereoSettingBtn.Owner.Active = CtrllerManager.instance is var manager && manager != null && manager.Device.IsStereo;
        UpdateWhenLoadNewSource();
    }

    protected override void OnUpdate()
    {
        // What stands there belonged to the resource that was in front.
        if (Front != shownFront)
        {
            UpdateWhenLoadNewSource();
            SetSourceCtrlWinVisible(false);
            SetBatchCacheWinVisible(false);
        }
        else if (ModelInFront != shownModel) UpdateWhenLoadNewSource();
        NoteFirstView();
        var hasMap = World.Find(NavMapWin.Map) != null && !IsInPanorama;
        if (hasMap != mapBtn.Interactable) UnactNavMapUI(hasMap);
        UpdateCharacterCtrl();
        if (viewListBtn != null && viewListBtn.On) UpdateBtnsStateAboutCurSource();
    }

    /// <summary>Closes every panel.</summary>
    public void HideFunctionPanel()
    {
        SetSourceCtrlWinVisible(false);
        SetViewListWinVisible(false);
        SetCharacterCtrlWinVisible(false);
        SetNavMapWinVisible(false);
    }

    /// <summary>Shows or hides the panel for taking things; hiding it ends that, and every part goes home.</summary>
    public void SetSourceCtrlWinVisible(bool visible)
    {
        if (visible)
        {
            if (batchCacheBtn != null) Unlock(batchCacheBtn, CourseInFront is not null, "打开一门课程后可用");
        }
        else
        {
            End(allowGrabPartToggle, "临时抓取模式已退出");
            End(allowDisasmPartToggle, "自由拆解模式已退出");
        }
        Show(sourceCtrlCanvasGroup, sourceCtrlBtn, visible);
    }

    /// <summary>Shows or hides the views to go to. Parts that were taken stay where they are meanwhile.</summary>
    public void SetViewListWinVisible(bool visible)
    {
        if (visible) UpdateBtnsStateAboutCurSource();
        Show(viewListCanvasGrp, viewListBtn, visible);
    }

    public void HideViewListWin() => SetPanelVisible(viewListCanvasGrp, viewListBtn, false);

    /// <summary>Shows or hides the window that keeps a course's resources on this machine.</summary>
    public void SetBatchCacheWinVisible(bool visible) => SetCanvasGroupStatus(batchCacheCanvasGrp, visible);

    public void SetStereoSettingWinVisible(bool visible)
    {
        if (visible) HideFunctionPanel();
        SetPanelVisible(stereoSettingCanvasGrp, stereoSettingBtn, visible);
    }

    public void SetStartBtnWorks(bool works)
    {
        if (startBtn == null) return;
        Unlock(startBtn, works, "关闭打开的资源后可用");
    }

    /// <summary>Shows how many key views there are, and locks the way back when there is none.</summary>
    public void UpdateBtnsStateAboutCurSource()
    {
        var count = ViewManager.Instance != null ? ViewManager.Instance.WaysBack : 0;
        if (count == shownKeyViews) return;
        shownKeyViews = count;
        if (preBestViewBtn != null) Unlock(preBestViewBtn, count > 0, "还没有可以返回的视角");
        if (presetViewCountText == null) return;
        presetViewCountText.Text = count > 0 ? $"{count}" : "";
        presetViewCountText.Owner.Parent!.Active = count > 0;
    }

    private static QVCourse? CourseInFront => ActiveSrcListManager.Instance is var hub && hub != null ? hub.CurActiveSrcCell as QVCourse : null;

    private void OpenBatchCache()
    {
        if (CourseInFront is { } course && CourseSrcCacheWin.Instance is var window && window != null)
        {
            SetBatchCacheWinVisible(true);
            window.InitializeCourseCache(course);
        }
        else Log.Info("CurActiveSrcCell不存在或不是QVCourse类型");
        HideFunctionPanel();
    }

    private void GoToThePreviousKeyView()
    {
        if (ViewManager.Instance != null) ViewManager.Instance.BackPreKeyViewAboutCurSource();
        UpdateBtnsStateAboutCurSource();
    }

    private void AllowGrab(bool on)
    {
        if (on && allowDisasmPartToggle != null) allowDisasmPartToggle.IsOn = false;
        if (CtrllerManager.TryGetRig(out var rig)) rig.AllowGrabActor = on;
    }

    private void AllowDisasm(bool on)
    {
        if (on && allowGrabPartToggle != null) allowGrabPartToggle.IsOn = false;
        if (CtrllerManager.TryGetRig(out var rig)) rig.AllowDisasmActor = on;
    }

    private static void End(Toggle? mode, string tip)
    {
        if (mode == null || !mode.IsOn) return;
        TipsWinManager.Tell(tip);
        mode.IsOn = false;
    }

    /// <summary>Of the panels only one is open at a time.</summary>
    private void Show(Group? panel, Button? button, bool visible)
    {
        foreach (var (other, its) in new[] { (sourceCtrlCanvasGroup, sourceCtrlBtn), (viewListCanvasGrp, viewListBtn), (characterCtrlCanvasGrp, characterCtrlBtn), (mapCanvasGrp, mapBtn), (stereoSettingCanvasGrp, stereoSettingBtn) })
            if (visible && other != panel && its != null && its.On) SetPanelVisible(other, its, false);
        SetPanelVisible(panel, button, visible);
    }

    private static void SetPanelVisible(Group? panel, Button? button, bool visible)
    {
        SetCanvasGroupStatus(panel, visible);
        if (button != null) button.On = visible;
    }

    private static void SetCanvasGroupStatus(Group? group, bool visible)
    {
        if (group != null) group.Owner.GetOrAdd<Window>().IsOpen = visible;
    }
}
