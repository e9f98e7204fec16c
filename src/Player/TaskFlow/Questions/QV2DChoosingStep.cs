using Engine.Content;
using Engine.Interface;
using Player.Controllers;
using Player.Missions;

namespace Player.TaskFlow;

/// <summary>A step that asks in a window, with texts or pictures to choose from.</summary>
public sealed class QV2DChoosingStep : QVChoosingStep
{
    public Choosable2DTriggerOptionInfo[] choosable2DTriggerOptionInfos = [];

    /// <summary>A canvas in the scene for the window, where a flat screen has none.</summary>
    public Canvas? stepViewerRefCanvas;
    public bool viewerWillBeInRefCanvasAllways;

    protected override ChoosableTrigger? Ask()
    {
        var onCanvas = stepViewerRefCanvas != null && (viewerWillBeInRefCanvasAllways || CtrllerManager.instance != null && CtrllerManager.instance.screenType >= ScreenType.SideBySideStereoScreen);
        if (onCanvas) OcuviaStepView.AdaptRefCanvas(stepViewerRefCanvas);
        var place = onCanvas ? stepViewerRefCanvas!.Owner : MyTaskFlowSrc() is { } mission && mission.myTaskStepViewer != null ? mission.myTaskStepViewer.Owner : null;
        var window = Store.Create("Choosable2DTrigger", place)?.Get<Choosable2DTrigger>();
        if (window == null) return null;
        if (onCanvas) window.Owner.Get<Rect>()!.Dock = "center";
        OcuviaStepView.FitGeneratedWindow(window.Owner.Get<Rect>());
        window.InitializeTrigger(this);
        return window;
    }
}
