using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>Shows how far something has come as a row of graduation marks: a share of a whole, or one mark a step.</summary>
public sealed class ScaleMarks : Graphic
{
    private WidgetState[] steps = [];

    public ScaleMarks() => AcceptsPointers = false;

    /// <summary>The share that is done, 0 to 1; shown unless there are steps.</summary>
    [Authored] public float Value { get; set { if (field != value) { field = value; Repaint(); } } }

    /// <summary>One mark a step: finished (right), current (chosen) or open (rest).</summary>
    [Authored] public WidgetState[] Steps { get => steps; set { steps = value; Repaint(); } }

    public void SetSteps(ReadOnlySpan<WidgetState> states)
    {
        if (states.SequenceEqual(steps)) return;
        steps = states.ToArray();
        Repaint();
    }

    protected internal override void Paint(SKCanvas canvas, float width, float height)
    {
        var area = SKRect.Create(width, height);
        if (steps.Length > 0) Scale.Steps(canvas, area, steps);
        else Scale.Loading(canvas, area, Value);
    }
}

/// <summary>Four marks of which one is bright in turn: something is being waited for, and nobody knows how long.</summary>
public sealed class WaitingMarks : Graphic
{
    private int step;

    public WaitingMarks() => AcceptsPointers = false;

    /// <summary>The colour of the bright mark; the others are fainter. Without one, that of progress on a dark ground.</summary>
    [Authored] public Color Color { get; set { if (field != value) { field = value; Repaint(); } } } = Color.Clear;

    protected internal override void OnUpdate()
    {
        var now = (int)(Time.Real / Scale.WaitingStep);
        if (now == step) return;
        step = now;
        Repaint();
    }

    protected internal override void Paint(SKCanvas canvas, float width, float height) =>
        Scale.Waiting(canvas, (width - 31) / 2, (height - 22) / 2, (step + 0.5f) * Scale.WaitingStep, Color.A > 0 ? Color : null, Color.A > 0 ? Color with { A = Color.A * 0.35f } : null);
}

/// <summary>A small mark with a word: a kind, a mode, a state.</summary>
public sealed class Chip : Component
{
    [Authored] public ChipLook Look { get; set { field = value; Show(); } }

    protected internal override void OnWake() => Show();

    private void Show()
    {
        if (Owner == null || !Awake) return;
        var look = Looks.Chip(Look);
        if (Owner.Get<Box>() is { } box) box.Fill = look.Fill;
        foreach (var label in Owner.GetAllBelow<Label>(inactiveToo: true)) label.Color = look.Text;
        foreach (var icon in Owner.GetAllBelow<Icon>(inactiveToo: true)) icon.Color = look.Icon;
    }
}
