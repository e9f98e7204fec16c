using Engine.Base;
using Engine.Scenes;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>Shows where a scroll view stands while it is moved or pointed at, and can be dragged.</summary>
public sealed class ScrollBar : Graphic, IPointerEnterHandler, IPointerExitHandler, IPointerDownHandler, IPointerUpHandler, IDragHandler
{
    private const double ShownFor = 1;

    private bool hovered, pressed, shown;
    private float position = -1, share;

    public ScrollView? view;

    /// <summary>Along the lower edge instead of the right one.</summary>
    [Authored] public bool Horizontal { get; set; }

    /// <summary>Lies over something light.</summary>
    [Authored] public bool OnPaper { get; set; }

    public void OnPointerEnter(PointerEvent pointer) => Change(ref hovered, true);

    public void OnPointerExit(PointerEvent pointer) => Change(ref hovered, false);

    public void OnPointerDown(PointerEvent pointer)
    {
        Change(ref pressed, true);
        // A press beside the grip brings the view there.
        if (view == null || Owner.Driver is not Rect rect) return;
        var at = pointer.In(rect);
        var place = Horizontal ? (at.X - rect.LocalMin.X) / rect.Size.X : (rect.LocalMax.Y - at.Y) / rect.Size.Y;
        var (from, length) = Grip();
        if (place >= from && place <= from + length) return;
        var wanted = (place - length / 2) / MathF.Max(1 - length, 1e-3f);
        if (Horizontal) view.HorizontalPosition = wanted;
        else view.VerticalPosition = 1 - wanted;
        view.onScrolled.Invoke(new(view.HorizontalPosition, view.VerticalPosition));
    }

    public void OnPointerUp(PointerEvent pointer) => Change(ref pressed, false);

    public void OnDragBegin(PointerEvent pointer) { }

    public void OnDrag(PointerEvent pointer)
    {
        if (view == null || view.content == null || Owner.Driver is not Rect rect) return;
        var moved = pointer.MovedIn(rect);
        if (Horizontal) view.ScrollBy(moved.X * view.content.Size.X / rect.Size.X, 0);
        else view.ScrollBy(0, -moved.Y * view.content.Size.Y / rect.Size.Y);
    }

    public void OnDragEnd(PointerEvent pointer) => Change(ref pressed, false);

    protected internal override void OnLateUpdate()
    {
        if (view == null) return;
        var (from, length) = Grip();
        var visible = length < 0.999f && (hovered || pressed || Time.Real - view.LastMoved < ShownFor);
        AcceptsPointers = length < 0.999f;
        if (visible == shown && (!visible || from == position && length == share)) return;
        (shown, position, share) = (visible, from, length);
        Repaint();
    }

    protected internal override void Paint(SKCanvas canvas, float width, float height)
    {
        if (!shown) return;
        var thick = hovered || pressed ? 10 : 6;
        var (along, across) = Horizontal ? (width, height) : (height, width);
        var length = MathF.Max(36, share * along);
        var from = position / MathF.Max(1 - share, 1e-3f) * (along - length);
        var area = Horizontal ? SKRect.Create(from, across - 4 - thick, length, thick) : SKRect.Create(across - 4 - thick, from, thick, length);
        Controls.ScrollGrip(canvas, area, hovered || pressed ? WidgetState.Hovered : WidgetState.Rest, OnPaper);
    }

    /// <summary>Begin and length of the grip as shares of the bar.</summary>
    private (float From, float Length) Grip()
    {
        var seen = Horizontal ? view!.SeenShare.X : view!.SeenShare.Y;
        var at = Horizontal ? view.HorizontalPosition : 1 - view.VerticalPosition;
        return (at * (1 - seen), seen);
    }

    private void Change(ref bool flag, bool value)
    {
        flag = value;
        Repaint();
    }
}
