using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;

namespace Player.Missions;

// The mission's two windows, and what the viewer of its resource asks for.
public sealed partial class CommonMissionSrc : ICommonMissionSrc
{
    /// <summary>A canvas in the scene for the windows, where a flat screen has none.</summary>
    public Canvas? stepViewerRefCanvas;
    public bool viewerWillBeInRefCanvasAllways;

    private SceneObject? missionBtn;

    public CommonStepsViewer? myCommonStepViewer { get; private set; }
    public CommonTrigger2DViewer? trigger2DViewer { get; private set; }

    /// <summary>Makes the mission window, the host of step windows and the button that opens the mission window again.</summary>
    public SceneObject? InitializeUI(Rect parentRect, bool canSubmitReport)
    {
        InitializeLanguage();
        var onCanvas = stepViewerRefCanvas != null && (viewerWillBeInRefCanvasAllways || CtrllerManager.instance != null && CtrllerManager.instance.screenType == ScreenType.VRPNScreen);
        if (onCanvas) PrepareRefCanvas(stepViewerRefCanvas!);
        var parent = onCanvas ? stepViewerRefCanvas!.Owner : parentRect.Owner;
        missionBtn = Store.Create("CommonMissionBtn", parentRect.Owner);
        trigger2DViewer = Store.Create("CommonTrigger2DViewer", parent)?.Get<CommonTrigger2DViewer>();
        myCommonStepViewer = Store.Create("CommonStepsViewer", parent)?.Get<CommonStepsViewer>();
        if (myCommonStepViewer == null) return null;
        myCommonStepViewer.LoadUIOfCommonMissionSrc(this, canSubmitReport);
        if (missionBtn != null) missionBtn.Get<CommonMissionBtn>()?.Show(this);
        return myCommonStepViewer.Owner;
    }

    private static void PrepareRefCanvas(Canvas canvas)
    {
        canvas.InWorld = true;
        canvas.Owner.GetOrAdd<CanvasShowCtrl>().myShowType = UIShowType.AtWorldPos;
        OcuviaStepView.AdaptRefCanvas(canvas);
    }

    /// <summary>Closes the mission with its resource.</summary>
    public new void Destroy()
    {
        LockHead(false);
        SetUnlockHeadViewTempViaSource(false);
        CloseWindows();
        Owner.Destroy();
    }

    /// <summary>Also with a scene that another one replaces: when that comes anew, its next mission has windows of its own.</summary>
    protected override void OnDestroy() => CloseWindows();

    private void CloseWindows()
    {
        if (missionBtn != null) missionBtn.Destroy();
        if (myCommonStepViewer != null) myCommonStepViewer.Owner.Destroy();
        if (trigger2DViewer != null) trigger2DViewer.Owner.Destroy();
    }

    partial void ShowFinished()
    {
        if (myCommonStepViewer != null) myCommonStepViewer.UpdateFinishingMission(DisplayText(this, "tipsAfterFinishing", tipsAfterFinishing));
    }
}
