using Engine.Scenes;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>Picks a number from a range by dragging a grip along a track.</summary>
public sealed class Slider : Widget, IDragHandler, IAdjustable
{
    /// <summary>On the smallest screens; on larger ones a pixel is less.</summary>
    private const float UnitsAPixel = 1.5f;

    private float value, grabbed;

    [Authored] public float Min { get; set { field = value; Keep(); } }
    [Authored] public float Max { get; set { field = value; Keep(); } } = 1;
    [Authored] public bool WholeNumbers { get; set { field = value; Keep(); } }

    /// <summary>Fine marks under the track; 0 for none.</summary>
    [Authored] public int Marks { get; set { field = value; RefreshLook(); } } = 21;

    /// <summary>Without a grip it only shows how far something has come.</summary>
    [Authored] public bool HasGrip { get; set { field = value; RefreshLook(); } } = true;

    /// <summary>An element on the slider that moves along with the grip, such as a text.</summary>
    public Rect? handle;

    public SceneEvent<float> onValueChanged = new();

    /// <summary>Setting it tells the listeners.</summary>
    [Authored] public float Value { get => value; set => Set(value, tell: true); }

    /// <summary>The value as a share of the range, from 0 to 1.</summary>
    public float Share => Max <= Min ? 0 : (value - Min) / (Max - Min);

    public bool DragsAtOnce => true;

    public void SetValueWithoutNotify(float to) => Set(to, tell: false);

    public override void OnPointerDown(PointerEvent pointer)
    {
        base.OnPointerDown(pointer);
        if (pointer.Button != PointerEvent.Left || Owner.Driver is not Rect rect) return;
        // Taken by its grip it stays where it is until the pointer moves.
        var beside = pointer.In(rect).X - rect.LocalMin.X - Share * rect.Size.X;
        grabbed = MathF.Abs(beside) <= Controls.SliderGripReach ? beside : 0;
        if (grabbed == 0) Follow(pointer);
    }

    public void OnDragBegin(PointerEvent pointer) { }

    public void OnDrag(PointerEvent pointer)
    {
        if (IsPressed) Follow(pointer);
    }

    public void OnDragEnd(PointerEvent pointer) { }

    public void Adjust(int steps)
    {
        if (IsInteractable) Value += steps * (WholeNumbers ? 1 : (Max - Min) / 20);
    }

    protected internal override void OnWake() => Keep();

    /// <summary>What follows a film or a sound goes on in every frame, but by less than a pixel.</summary>
    private bool IsSeenToMove => Share is 0 or 1 || handle != null || Owner.Driver is not Rect rect || MathF.Abs(Share - shown) * rect.Size.X >= 0.5f;

    private float shown = -1;

    protected override void ShowState()
    {
        shown = Share;
        if (Owner.GetBelow<SliderTrack>(inactiveToo: true) is { } track) track.Repaint();
        if (handle == null) return;
        (handle.AnchorMin, handle.AnchorMax) = (handle.AnchorMin with { X = Share }, handle.AnchorMax with { X = Share });
        (handle.Pivot, handle.Offset) = (handle.Pivot with { X = 0.5f }, handle.Offset with { X = 0 });
    }

    internal WidgetState TrackState => State | (IsPressed ? WidgetState.Pressed : 0);

    private void Follow(PointerEvent pointer)
    {
        if (!IsInteractable || Owner.Driver is not Rect rect || rect.Size.X <= 0) return;
        var (to, unit) = (Min + (pointer.In(rect).X - grabbed - rect.LocalMin.X) / rect.Size.X * (Max - Min), (Max - Min) / rect.Size.X);
        // Where a pixel is worth several numbers, nobody could set 250: the round one among them is meant.
        var round = MathF.Round(to / 5) * 5;
        Value = WholeNumbers && MathF.Abs(to - round) <= unit * UnitsAPixel / 2 ? round : to;
    }

    /// <summary>Brings the value into its range, which has changed.</summary>
    private void Keep()
    {
        Set(value, tell: false);
        RefreshLook();
    }

    private void Set(float to, bool tell)
    {
        if (!float.IsFinite(to)) return;
        // Until it wakes the range may still change: an author can write the value first.
        if (Awake) to = Math.Clamp(WholeNumbers ? MathF.Round(to) : to, Min, MathF.Max(Min, Max));
        if (to == value) return;
        value = to;
        if (IsSeenToMove) RefreshLook();
        if (tell && Awake) onValueChanged.Invoke(value);
    }
}

/// <summary>A component whose value the arrow keys change while it has the focus.</summary>
public interface IAdjustable { void Adjust(int steps); }

/// <summary>Draws a slider's track, marks and grip.</summary>
public sealed class SliderTrack : Graphic
{
    protected internal override float Overflow => Controls.SliderReach;
    protected internal override float Reach => Owner.GetAbove<Slider>() is { HasGrip: true } ? Controls.SliderGripReach : 0;

    protected internal override void Paint(SKCanvas canvas, float width, float height)
    {
        if (Owner.GetAbove<Slider>() is { } slider) Controls.Slider(canvas, SKRect.Create(0, (height - 44) / 2, width, 44), slider.Share, slider.TrackState, slider.Marks, slider.HasGrip);
    }
}
