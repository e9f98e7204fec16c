using Engine.Events;
using Engine.Scenes;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>Picks a number from a range by dragging a grip along a track.</summary>
public sealed class Slider : Widget, IDragHandler, IAdjustable
{
    private float value;

    [Authored] public float Min { get; set { field = value; Set(this.value, tell: false); } }
    [Authored] public float Max { get; set { field = value; Set(this.value, tell: false); } } = 1;
    [Authored] public bool WholeNumbers { get; set { field = value; Set(this.value, tell: false); } }

    /// <summary>Fine marks under the track; 0 for none.</summary>
    [Authored] public int Marks { get; set { field = value; RefreshLook(); } } = 21;

    /// <summary>An element that moves along with the grip, such as a text.</summary>
    public Rect? handle;

    public SceneEvent<float> onValueChanged = new();

    /// <summary>Setting it tells the listeners.</summary>
    [Authored] public float Value { get => value; set => Set(value, tell: true); }

    /// <summary>The value as a share of the range, from 0 to 1.</summary>
    public float Share => Max <= Min ? 0 : (value - Min) / (Max - Min);

    public void SetValueWithoutNotify(float to) => Set(to, tell: false);

    public override void OnPointerDown(PointerEvent pointer)
    {
        base.OnPointerDown(pointer);
        if (pointer.Button == PointerEvent.Left) Follow(pointer);
    }

    public void OnDragBegin(PointerEvent pointer) { }

    public void OnDrag(PointerEvent pointer) => Follow(pointer);

    public void OnDragEnd(PointerEvent pointer) { }

    public void Adjust(int steps)
    {
        if (IsInteractable) Value += steps * (WholeNumbers ? 1 : (Max - Min) / 20);
    }

    protected override void ShowState()
    {
        if (Owner.GetBelow<SliderTrack>(inactiveToo: true) is { } track) track.Repaint();
        if (handle == null || Owner.Driver is not Rect rect) return;
        handle.Offset = handle.Offset with { X = handle.Offset.X + (Share - 0.5f) * rect.Size.X - handle.Owner.LocalPosition.X };
    }

    internal WidgetState TrackState => State | (IsPressed ? WidgetState.Pressed : 0);

    private void Follow(PointerEvent pointer)
    {
        if (!IsInteractable || Owner.Driver is not Rect rect || rect.Size.X <= 0) return;
        Value = Min + (pointer.In(rect).X - rect.LocalMin.X) / rect.Size.X * (Max - Min);
    }

    private void Set(float to, bool tell)
    {
        if (!float.IsFinite(to)) return;
        to = Math.Clamp(WholeNumbers ? MathF.Round(to) : to, Min, MathF.Max(Min, Max));
        if (to == value) return;
        value = to;
        RefreshLook();
        if (tell && Awake) onValueChanged.Invoke(value);
    }
}

/// <summary>A component whose value the arrow keys change while it has the focus.</summary>
public interface IAdjustable { void Adjust(int steps); }

/// <summary>Draws a slider's track, marks and grip.</summary>
public sealed class SliderTrack : Graphic
{
    protected internal override float Overflow => Controls.SliderReach;

    protected internal override void Paint(SKCanvas canvas, float width, float height)
    {
        if (Owner.GetAbove<Slider>() is { } slider) Controls.Slider(canvas, SKRect.Create(0, (height - 44) / 2, width, 44), slider.Share, slider.TrackState, slider.Marks);
    }
}
