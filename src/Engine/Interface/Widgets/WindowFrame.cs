using System.Numerics;
using Engine.Base;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>
/// Gives a window a title bar that drags it and always stays within reach, and lets it be minimised and maximised. The
/// one in front throws the larger shadow.
/// </summary>
public sealed class WindowFrame : Component, IDragHandler
{
    private Window? window;
    private bool dragging;
    private bool? wasFront;
    private (Vector2 AnchorMin, Vector2 AnchorMax, Vector2 Offset, Vector2 SizeDelta, bool FitHeight)? before;

    /// <summary>The title bar; only what begins there drags the window.</summary>
    public Rect? bar;

    /// <summary>Whether no other window with a frame lies before it.</summary>
    public bool IsFront => Owner.Parent == null || Owner.Parent.GetAbove<Canvas>() is var canvas && canvas == null
        || canvas.Windows.FindLast(static window => window.IsOpen && window.IsFramed) is var front && (front == null || front == window);

    public bool IsMaximized => before is not null;

    /// <summary>Leaves only an entry in the bar for minimised windows; without such a bar nothing happens.</summary>
    public void Minimize()
    {
        var canvas = Owner.GetAbove<Canvas>();
        var shelf = canvas == null ? null : canvas.Owner.GetBelow<WindowBar>(inactiveToo: true);
        if (shelf == null) return;
        shelf.Add(this);
        if (window != null) window.Close();
    }

    /// <summary>As large as the parent, and back to where it was.</summary>
    public void SwitchMaximized()
    {
        if (Owner.Driver is not Rect rect) return;
        var stack = Owner.Get<Stack>();
        if (before is { } old)
        {
            (rect.AnchorMin, rect.AnchorMax, rect.Offset, rect.SizeDelta) = (old.AnchorMin, old.AnchorMax, old.Offset, old.SizeDelta);
            if (stack != null) stack.FitHeight = old.FitHeight;
            before = null;
        }
        else
        {
            before = (rect.AnchorMin, rect.AnchorMax, rect.Offset, rect.SizeDelta, stack != null && stack.FitHeight);
            if (stack != null) stack.FitHeight = false;
            (rect.AnchorMin, rect.AnchorMax, rect.SizeDelta) = (Vector2.Zero, Vector2.One, Vector2.Zero);
            rect.Offset = Vector2.Zero;
        }
        if (bar != null && bar.Owner.Find("MaxBtn") is var button && button != null) ShowMaximized(button, IsMaximized);
    }

    /// <summary>Lets the button say what it will do.</summary>
    public static void ShowMaximized(SceneObject button, bool isMaximized)
    {
        if (button.GetBelow<Icon>() is { } icon) icon.Glyph = isMaximized ? "win-restore" : "win-maximize";
        if (button.Get<Tooltip>() is { } tip) tip.Text = isMaximized ? "还原" : "最大化";
    }

    public void OnDragBegin(PointerEvent pointer)
    {
        if (bar == null) return;
        var at = pointer.PressedIn(bar);
        dragging = !IsMaximized && at.X >= bar.LocalMin.X && at.X < bar.LocalMax.X && at.Y >= bar.LocalMin.Y && at.Y < bar.LocalMax.Y;
    }

    public void OnDrag(PointerEvent pointer)
    {
        if (!dragging || bar == null) return;
        Owner.Position += bar.Owner.VectorToWorld(new(pointer.MovedIn(bar), 0));
        KeepInReach();
    }

    public void OnDragEnd(PointerEvent pointer) => dragging = false;

    protected internal override void OnEnable()
    {
        Screen.Resized += KeepInReach;
        window = Owner.GetAbove<Window>();
        if (window != null) window.IsFramed = true;
    }

    protected internal override void OnDisable()
    {
        Screen.Resized -= KeepInReach;
        if (window != null) window.IsFramed = false;
    }

    protected internal override void OnLateUpdate()
    {
        var front = IsFront;
        if (front == wasFront) return;
        wasFront = front;
        if (Owner.Get<Box>() is { } box) box.Shadow = front ? ShadowKind.Window : ShadowKind.Behind;
        if (bar != null && bar.Owner.GetBelow<Label>() is { } title) (title.Color, title.Bold) = (Theme.ColorOf(front ? "text1" : "text2"), front);
    }

    /// <summary>Moves the window back so far that a piece of its title bar, as wide as it is high, lies on its canvas.</summary>
    public void KeepInReach()
    {
        if (bar == null || IsMaximized || Owner.GetAbove<Canvas>() is not { Owner: { Driver: Rect panel } ground }) return;
        var (low, high) = (ground.PointToLocal(bar.WorldCorners.LowerLeft), ground.PointToLocal(bar.WorldCorners.UpperRight));
        var (from, to, handle) = (panel.LocalMin, panel.LocalMax, high.Y - low.Y);
        var x = high.X < from.X + handle ? from.X + handle - high.X : low.X > to.X - handle ? to.X - handle - low.X : 0;
        var y = high.Y > to.Y ? to.Y - high.Y : low.Y < from.Y ? from.Y - low.Y : 0;
        if (x != 0 || y != 0) Owner.Position += ground.VectorToWorld(new(x, y, 0));
    }
}
