using System.Numerics;
using Engine.Base;
using Engine.Content;
using Engine.Input;
using Engine.Scenes;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>Says more about an element once the pointer has rested on it.</summary>
public sealed class Tooltip : Component
{
    [Authored] public string Text { get; set; } = "";
}

/// <summary>
/// Shows the tooltip of whatever the mouse or a finger rests on, or where the keys have led; a label that was cut shows its
/// whole text.
/// </summary>
internal static class Tooltips
{
    private const double Rest = 0.5;
    private const float Distance = 8;

    private static SceneObject? shown, target;
    private static (Rect Rect, Vector3 Place) owner;
    private static double since;
    private static Vector2? searched;

    /// <summary>Where the pointer is, and what has the focus: what has changed last is where the learner looks.</summary>
    private static (Vector2 At, Component? Focused) before;
    private static bool byKeys;

    /// <summary>Who has just worked it knows what it does, and its tip would lie over what it has opened.</summary>
    private static bool worked;

    public static void Update()
    {
        var (pointer, focused) = (Pointers.Finger ?? Pointers.Mouse, Focus.Current as Component);
        var (way, led) = (Vector2.Distance(pointer.Position, before.At), focused != before.Focused);
        before = (pointer.Position, focused);
        // Where the focus only comes back to when a window closes, the tip would stand for as long as the learner works elsewhere.
        byKeys = Focus.ByKeys && focused != null && way == 0 && (led ? Keyboard.Struck.Count > 0 : byKeys);
        var now = byKeys ? focused!.Owner : pointer.Target;
        // Destroyed, it would hold on to the scene around it.
        if (target == null) target = null;
        // A finger cannot rest on anything without pressing it, nor quite still; one that moves on scrolls.
        var presses = byKeys ? !led && Keyboard.Struck.Count > 0 : pointer.IsFinger ? way > 3 : pointer.Buttons[0];
        if (presses) worked = !pointer.IsFinger && now != null && now.GetAbove<Widget>() is { IsInteractable: true };
        else if (now != target) worked = false;
        // A list may scroll away under the mouse.
        if (now != target || presses || shown != null && (owner.Rect == null || owner.Rect.WorldCorners.LowerLeft != owner.Place))
        {
            (target, since, searched) = (now, Time.Real, null);
            Hide();
            return;
        }
        // One look a place is enough: most elements have nothing more to say, and the mouse may rest on them for hours.
        if (shown != null || target == null || Time.Real - since < Rest || pointer.Position == searched) return;
        searched = pointer.Position;
        if (Find(target) is var (said, text, rich)) Show(said, text, rich);
    }

    public static void Reset() => (shown, target, before, byKeys) = (null, null, default, false);

    private static (Rect Owner, string Text, bool Rich)? Find(SceneObject from)
    {
        for (var at = from; at != null; at = at.Around)
        {
            if (at.Driver is not Rect rect) continue;
            if (at.Get<Tooltip>() is { Enabled: true, Text.Length: > 0 } tip) return worked ? null : (rect, tip.Text, true);
            if (at.Get<Widget>() is null) continue;
            // Buttons and rows cut their texts; the text itself does not take the pointer.
            foreach (var label in at.GetAllBelow<Label>())
                if (label.IsCut) return (rect, label.Text, label.Rich);
            return null;
        }
        // A text that stands by itself, such as a title or a cell of a table, does not take the pointer either.
        foreach (var label in from.GetAllBelow<Label>())
            if (label.Owner.Driver is Rect rect && IsUnderMouse(rect) && label.IsCut) return (rect, label.Text, label.Rich);
        return null;
    }

    private static bool IsUnderMouse(Rect rect)
    {
        var (low, _, high, _) = rect.WorldCorners;
        var at = Pointers.Mouse.Position;
        return at.X >= low.X && at.X < high.X && at.Y >= low.Y && at.Y < high.Y;
    }

    private static void Show(Rect said, string text, bool rich)
    {
        var canvas = said.Owner.GetAbove<Canvas>();
        if (canvas == null || canvas.InWorld || Store.Create("TooltipBox", canvas.Owner) is not { } made) return;
        shown = made;
        owner = (said, said.WorldCorners.LowerLeft);
        var label = made.GetBelow<Label>()!;
        (label.Rich, label.Text) = (rich, text);
        var rect = made.Get<Rect>()!;
        Layouts.Rebuild(rect);
        var scale = canvas.Owner.WorldScale.X;
        var (low, _, high, _) = said.WorldCorners;
        var (width, height) = (rect.Size.X * scale, rect.Size.Y * scale);
        var middle = (low.X + high.X) / 2;
        var left = Math.Clamp(middle - width / 2, 4, MathF.Max(4, Screen.Width - width - 4));
        var above = high.Y + Distance * scale + height < Screen.Height;
        made.Position = new(left + width / 2, above ? high.Y + Distance * scale + height / 2 : low.Y - Distance * scale - height / 2, 0);
        made.Get<TipGround>()!.Point(Math.Clamp((middle - left) / scale, 14, MathF.Max(14, rect.Size.X - 14)), !above);
    }

    private static void Hide()
    {
        if (shown != null) shown.Destroy();
        shown = null;
    }
}

/// <summary>The light ground of a tooltip with its point.</summary>
public sealed class TipGround : Graphic
{
    private float point = 20;
    private bool upwards;

    public TipGround() => AcceptsPointers = false;

    /// <summary>Where the point leaves the ground, from its left end, and whether it points up.</summary>
    public void Point(float at, bool up)
    {
        if ((point, upwards) == (at, up)) return;
        (point, upwards) = (at, up);
        Repaint();
    }

    protected internal override float Overflow => MathF.Max(10, Brush.Reach(ShadowKind.Tip));

    protected internal override void Paint(SKCanvas canvas, float width, float height) => Controls.Tip(canvas, SKRect.Create(width, height), point, upwards);
}
