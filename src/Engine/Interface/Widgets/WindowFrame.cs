using System.Numerics;
using Engine.Hosting;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>
/// Makes an element a window among others: a press brings it to the front, where it throws the larger shadow; its bar
/// drags it, and the bar always stays within reach.
/// </summary>
public sealed class WindowFrame : Component, IPointerDownHandler, IDragHandler
{
    private bool dragging;
    private bool? wasFront;

    /// <summary>The title bar; only what begins there drags the window.</summary>
    public Rect? bar;

    /// <summary>Whether no other window of the same row lies before it.</summary>
    public bool IsFront
    {
        get
        {
            if (Owner.Parent == null) return true;
            var row = Owner.Parent.Children;
            for (var i = row.Length - 1; i >= 0; i--)
                if (row[i].Active && row[i].Get<WindowFrame>() is { Enabled: true } other) return other == this;
            return true;
        }
    }

    public void BringToFront() => Owner.SetAsLastSibling();

    public void OnPointerDown(PointerEvent pointer) => BringToFront();

    public void OnDragBegin(PointerEvent pointer)
    {
        if (bar == null) return;
        var (low, _, high, _) = bar.WorldCorners;
        var at = pointer.PressPosition;
        dragging = at.X >= low.X && at.X < high.X && at.Y >= low.Y && at.Y < high.Y;
    }

    public void OnDrag(PointerEvent pointer)
    {
        if (!dragging || bar == null) return;
        Owner.Position += new Vector3(pointer.Delta, 0);
        KeepInReach();
    }

    public void OnDragEnd(PointerEvent pointer) => dragging = false;

    protected internal override void OnEnable() => Screen.Resized += KeepInReach;

    protected internal override void OnDisable() => Screen.Resized -= KeepInReach;

    protected internal override void OnLateUpdate()
    {
        var front = IsFront;
        if (front == wasFront) return;
        wasFront = front;
        if (Owner.Get<Box>() is { } box) box.Shadow = front ? ShadowKind.Window : ShadowKind.Behind;
        if (bar != null && bar.Owner.GetBelow<Label>() is { } title) (title.Color, title.Bold) = (Theme.ColorOf(front ? "text1" : "text2"), front);
    }

    private void KeepInReach()
    {
        if (bar == null) return;
        const float handle = 80; // enough of the bar to take hold of
        var (low, _, high, _) = bar.WorldCorners;
        var x = high.X < handle ? handle - high.X : low.X > Screen.Width - handle ? Screen.Width - handle - low.X : 0;
        var y = high.Y > Screen.Height ? Screen.Height - high.Y : low.Y < 0 ? -low.Y : 0;
        if (x != 0 || y != 0) Owner.Position += new Vector3(x, y, 0);
    }
}
