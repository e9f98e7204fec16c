using System.Numerics;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Media;

/// <summary>An edge or a corner of a window, to be dragged for another size.</summary>
public sealed class WindowEdge : Component, IPointerEnterHandler, IPointerExitHandler, IPointerDownHandler, IDragHandler
{
    private (Vector2 Low, Vector2 Size) area;
    private Vector2 taken;
    private bool over, dragging;

    /// <summary>-1 for left and below, 1 for right and above, 0 for neither.</summary>
    public Vector2 side;

    public bool DragsAtOnce => true;

    private QVWindow Window => Owner.GetAbove<QVWindow>()!;

    public void OnPointerEnter(PointerEvent pointer) => Show(over: true, dragging);

    public void OnPointerExit(PointerEvent pointer) => Show(over: false, dragging);

    public void OnPointerDown(PointerEvent pointer) => (area, taken) = (Window.Area, pointer.In(Window.Panel));

    public void OnDragBegin(PointerEvent pointer) => Show(over, pointer.Button == PointerEvent.Left);

    public void OnDrag(PointerEvent pointer)
    {
        if (dragging) Window.Stretch(area, side, pointer.In(Window.Panel) - taken);
    }

    public void OnDragEnd(PointerEvent pointer)
    {
        if (dragging) Window.Owner.Get<WindowFrame>()!.KeepInReach();
        Show(over, dragging: false);
    }

    /// <summary>A window that closes under the pointer takes the sign with it.</summary>
    protected override void OnDisable() => Show(over: false, dragging: false);

    private void Show(bool over, bool dragging)
    {
        var before = this.over || this.dragging;
        (this.over, this.dragging) = (over, dragging);
        if (over || dragging) Mouse.Shape = side.Y == 0 ? MouseShape.Across : side.X == 0 ? MouseShape.UpAndDown : side.X == side.Y ? MouseShape.Rising : MouseShape.Falling;
        else if (before) Mouse.Shape = MouseShape.Arrow;
    }
}
