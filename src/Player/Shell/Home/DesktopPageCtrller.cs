using Engine.Base;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Shell;

/// <summary>Lets the learner push the pages of the home screen aside: a quarter of the window's width brings the next one.</summary>
public sealed class DesktopPageCtrller : Component, IDragHandler, IPointerClickHandler
{
    /// <summary>Pixels that a hand may tremble.</summary>
    public float holdTolerance = 16;

    public void OnDragBegin(PointerEvent pointer) { }

    public void OnDrag(PointerEvent pointer)
    {
        var moved = Moved(pointer);
        if (MathF.Abs(moved) > holdTolerance) Desktop.DragPage(moved / Owner.WorldScale.X);
    }

    public void OnDragEnd(PointerEvent pointer)
    {
        var enough = Screen.Width / 4;
        if (Moved(pointer) > enough) Desktop.PrePage();
        else if (Moved(pointer) < -enough) Desktop.NextPage();
        else Desktop.BackFocusCurrentPage();
    }

    /// <summary>Between the icons.</summary>
    public void OnPointerClick(PointerEvent pointer) => Desktop.EndEditMode();

    private Desktop Desktop => Owner.GetAbove<Desktop>()!;

    private static float Moved(PointerEvent pointer) => pointer.Position.X - pointer.PressPosition.X;
}
