using Engine.Interface;
using Engine.Scenes;

namespace Player.Controllers;

// Screens that show depth, and headsets, cannot show an interface that lies on the screen: there it floats in the world.
public sealed partial class CtrllerManager
{
    private readonly HashSet<Canvas> treated = new(ReferenceEqualityComparer.Instance);
    private int appeared;
    private bool placedAhead;

    /// <summary>Windows that opened in this frame, and earlier ones that the learner has not seen yet.</summary>
    private readonly List<Window> opened = [], unseen = [];

    /// <summary>Brings every canvas that is active now into the form that the hardware needs.</summary>
    public void InitializeCanvasesMode()
    {
        appeared = Canvas.Appeared;
        foreach (var canvas in World.All<Canvas>()) Treat(canvas);
    }

    /// <summary>Nobody sees a canvas on the screen where there is none. What hangs in the scene stays there.</summary>
    private void ShowNewCanvases()
    {
        if (myCtrller == null || Device.IsFlat || appeared == Canvas.Appeared) return;
        appeared = Canvas.Appeared;
        treated.RemoveWhere(static canvas => canvas == null);
        foreach (var canvas in World.All<Canvas>())
            if (!canvas.InWorld && !treated.Contains(canvas)) Treat(canvas);
    }

    private void Treat(Canvas canvas)
    {
        // What lies inside another canvas goes with it.
        if (canvas.Owner.Parent != null && canvas.Owner.Parent.GetAbove<Canvas>() is not null) return;
        treated.Add(canvas);
        // It is for those who stand before the screen.
        if (canvas.Owner.Get<HeadsetNotice>() is { inHeadset: false }) return;
        var own = canvas.Owner.Get<CanvasShowCtrl>();
        if (Device.HasPen && !canvas.InWorld && (own == null || own.myShowType != UIShowType.AtWorldPos)) return;
        if (own == null) Show(canvas, canvas.Owner.Add<CanvasShowCtrl>(added => added.myShowType = globalUIShowType));
        else if (own.myShowType == UIShowType.AheadOfView && vrUIShowTypeAtFirst == UIShowType.At2ndHand) Show(canvas, own);
        else if (own.myShowType == UIShowType.AtWorldPos || screenType == ScreenType.VRPNScreen) canvas.InWorld = true;
        else
        {
            own.myShowType = globalUIShowType;
            Show(canvas, own);
        }
    }

    private void Show(Canvas canvas, CanvasShowCtrl placement)
    {
        var type = placement.myShowType;
        canvas.InWorld = type != UIShowType.ScreenSpace;
        if (canvas.Owner.Get<Rect>() is { } rect && canvas.InWorld) rect.SetSize(canvas.UnitsOnScreen);
        if (myCtrller != null)
        {
            if (type == UIShowType.At2ndHand && myCtrller.secondHand != null) placement.HangFrom(myCtrller.secondHand.Owner, 0.0004f, new(0.35f, 0.22f, 0.21f), new(45, 0, 0));
            else if (type == UIShowType.AtWorldPos && !Device.HasPen && myCtrller.Owner.Find("VoxelStation/CenterObject") is { } center)
                placement.HangFrom(center, 0.0006f, default, default);
        }
        if (!allCanvasShowCtrllers.Contains(placement)) allCanvasShowCtrllers.Add(placement);
    }

    /// <summary>Floating canvases stand before the view again from the next frame on.</summary>
    public void BringCanvases() => placedAhead = false;

    /// <summary>
    /// Keeps floating canvases before the view: always before stereo screens; with a headset when they first appear, when
    /// the learner asks for them or was led elsewhere, when he has turned away from them, and when one opens that he does not see.
    /// </summary>
    private void PlaceCanvases(Ctrller rig)
    {
        if (vrUIShowTypeAtFirst != UIShowType.AheadOfView) return;
        var always = Device.IsStereo || Device.Kind == DeviceKind.Other;
        var asked = Device.IsHeadset && (!placedAhead || rig.mainHand != null && rig.mainHand.IsMenuButtonUp() || CanvasShowCtrl.JudgeOffsetAhead(rig) || HasUnseen(rig));
        if (!always && !asked) return;
        CanvasShowCtrl.CalCanvasDistanceAheadView(rig);
        allCanvasShowCtrllers.RemoveAll(static placement => placement == null);
        foreach (var placement in allCanvasShowCtrllers) placement.UpdateCanvasPoseAheadView(always || !placedAhead);
        placedAhead = true;
    }

    /// <summary>
    /// Whether a window has opened where the learner does not look. As long as he points at another one that must not slip
    /// from under his hand, and none comes between him and what he holds.
    /// </summary>
    private bool HasUnseen(Ctrller rig)
    {
        unseen.RemoveAll(window => window == null || !window.IsOpen || !window.Owner.ActiveInHierarchy || CanvasShowCtrl.IsInSight(rig, window.Owner));
        var missed = unseen.Count > 0 && (rig.mainHand == null || !rig.mainHand.overUI && !rig.mainHand.IsFuncButtonHold());
        if (missed) unseen.Clear();
        unseen.AddRange(opened);
        opened.Clear();
        return missed;
    }
}
