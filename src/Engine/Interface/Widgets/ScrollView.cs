using System.Numerics;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>Shows a part of something longer: by wheel, by dragging, by its bar or from code.</summary>
public sealed class ScrollView : Component, IScrollHandler, IDragHandler, IMeasured
{
    /// <summary>Units that a notch of the wheel moves.</summary>
    private const float Notch = 96;

    /// <summary>What is moved; it hangs from the upper left corner of the viewport.</summary>
    public Rect? content;

    /// <summary>What the content is seen through; it carries a <see cref="Clip"/>.</summary>
    public Rect? viewport;

    /// <summary>Told when the learner, not the content, moves the view.</summary>
    public SceneEvent<Vector2> onScrolled = new();

    /// <summary>Told when the learner goes on pulling, by more than a tenth of the view, though its end is reached.</summary>
    public SceneEvent onPulledPastEnd = new();

    private float pulled;

    /// <summary>What whole pixels have left over: whoever pulls slowly gets on, too.</summary>
    private Vector2 rest;

    [Authored] public bool Horizontal { get; set; }
    [Authored] public bool Vertical { get; set; } = true;

    /// <summary>Page Up, Page Down, Home and End scroll it; without, they are left to whoever it belongs to.</summary>
    [Authored] public bool PageKeys { get; set; } = true;

    /// <summary>Makes the view as high as its content, up to so much; with 0 it has the height it is given.</summary>
    [Authored]
    public float MaxHeight
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            if (value <= 0 || Owner == null || Owner.Driver is not Rect rect) return;
            rect.WantedHeight = -1;
            Layouts.MarkDirty(rect);
        }
    }

    float IMeasured.PreferredWidth => -1;

    float IMeasured.PreferredHeight(float width) => MaxHeight > 0 && content != null ? MathF.Min(MaxHeight, Layouts.PreferredHeight(content, width)) : -1;

    /// <summary>1 shows the top, 0 the bottom. Takes effect at once.</summary>
    public float VerticalPosition
    {
        get => Range.Y <= 0 ? 1 : 1 - Shift.Y / Range.Y;
        set => Shift = new(Shift.X, (1 - Math.Clamp(value, 0, 1)) * Range.Y);
    }

    /// <summary>0 shows the left end, 1 the right one.</summary>
    public float HorizontalPosition
    {
        get => Range.X <= 0 ? 0 : Shift.X / Range.X;
        set => Shift = new(Math.Clamp(value, 0, 1) * Range.X, Shift.Y);
    }

    /// <summary>When the learner last moved it, for the bar that shows only then.</summary>
    internal double LastMoved { get; private set; } = double.NegativeInfinity;

    /// <summary>The share of the content that is seen.</summary>
    internal Vector2 SeenShare => content == null || viewport == null ? Vector2.One
        : Vector2.Min(Vector2.One, viewport.Size / Vector2.Max(content.Size, Vector2.One));

    /// <summary>Whether there is more than is seen.</summary>
    internal bool CanMove => Horizontal && Range.X > 0 || Vertical && Range.Y > 0;

    /// <summary>Moves the view by units, right and down.</summary>
    public void ScrollBy(float x, float y)
    {
        var before = Shift;
        var wanted = Vector2.Clamp(before + rest + new Vector2(Horizontal ? x : 0, Vertical ? y : 0), default, Range);
        Shift = wanted;
        rest = wanted - Shift;
        LastMoved = Base.Time.Real;
        if (Shift != before) onScrolled.Invoke(new(HorizontalPosition, VerticalPosition));
        if (Vertical) Pull(y - (Shift.Y - before.Y));
    }

    /// <param name="beyond">Units by which the learner wanted to go further than there is content.</param>
    private void Pull(float beyond)
    {
        pulled = beyond <= 0 || Shift.Y < Range.Y - 1 ? 0 : pulled + beyond;
        if (viewport == null || pulled <= viewport.Size.Y / 10) return;
        pulled = 0;
        onPulledPastEnd.Invoke();
    }

    /// <summary>Moves no further than needed to show an element as a whole.</summary>
    public void Reveal(Rect element)
    {
        if (content == null || viewport == null) return;
        Vector3 low = viewport.Owner.PointToLocal(element.WorldCorners.LowerLeft), high = viewport.Owner.PointToLocal(element.WorldCorners.UpperRight);
        var (x, y) = (0f, 0f);
        if (high.Y > viewport.LocalMax.Y) y = viewport.LocalMax.Y - high.Y;
        else if (low.Y < viewport.LocalMin.Y) y = viewport.LocalMin.Y - low.Y;
        if (low.X < viewport.LocalMin.X) x = low.X - viewport.LocalMin.X;
        else if (high.X > viewport.LocalMax.X) x = high.X - viewport.LocalMax.X;
        Shift += new Vector2(x, y);
    }

    /// <summary>Brings an element to the middle, as far as the content reaches.</summary>
    public void Center(Rect element)
    {
        if (content == null || viewport == null) return;
        var (low, _, high, _) = element.WorldCorners;
        var middle = viewport.Owner.PointToLocal((low + high) / 2);
        Shift += new Vector2(middle.X, -middle.Y) - new Vector2(viewport.LocalMin.X + viewport.LocalMax.X, -viewport.LocalMin.Y - viewport.LocalMax.Y) / 2;
    }

    /// <summary>The wheel of a usual mouse also moves what goes only to the side.</summary>
    public void OnScroll(PointerEvent pointer) => ScrollBy((Vertical ? pointer.Scroll.X : pointer.Scroll.X - pointer.Scroll.Y) * Notch, -pointer.Scroll.Y * Notch);

    public void OnDragBegin(PointerEvent pointer) => pulled = 0;

    public void OnDrag(PointerEvent pointer)
    {
        if (Owner.Driver is not Rect rect) return;
        var moved = pointer.MovedIn(rect);
        ScrollBy(-moved.X, moved.Y);
    }

    public void OnDragEnd(PointerEvent pointer) { }

    /// <summary>A list that became shorter does not leave the view behind its end.</summary>
    protected internal override void OnLateUpdate() => Shift = Shift;

    private Vector2 Range => content == null || viewport == null ? default : Vector2.Max(default, content.Size - viewport.Size);

    /// <summary>How far the content has been moved left and up.</summary>
    private Vector2 Shift
    {
        get => content == null ? default : new(-content.Offset.X, content.Offset.Y);
        set
        {
            if (content == null) return;
            value = Vector2.Clamp(value, default, Range);
            // Whole pixels: letters stay sharp, and what was drawn can be moved instead of drawn again.
            var scale = Owner.WorldScale.X;
            // In the world there are none.
            if (scale > 0.1f) value = new Vector2(MathF.Round(value.X * scale), MathF.Round(value.Y * scale)) / scale;
            content.Offset = new(-value.X, value.Y);
        }
    }
}
