using Engine.Rendering;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>Paints the controls that have a shape of their own. Those that are a ground with a text on it stand in <see cref="Looks"/>.</summary>
public static class Controls
{
    /// <summary>How far the ring of the keyboard's focus lies outside a widget.</summary>
    public const float RingReach = 6;

    /// <summary>How far a slider's grip with its shadow reaches over the ends of the track.</summary>
    public const float SliderReach = 16;

    /// <summary>How far from its middle a slider's grip can be taken hold of.</summary>
    public const float SliderGripReach = 12;

    /// <summary>A switch of 52 x 30.</summary>
    public static void Toggle(SKCanvas canvas, SKRect area, WidgetState state)
    {
        var on = state.HasFlag(WidgetState.Chosen);
        var radius = area.Height / 2;
        using var faded = state.HasFlag(WidgetState.Locked) ? new SKPaint { Color = SKColors.White.WithAlpha(107) } : null;
        if (faded is not null) canvas.SaveLayer(area, faded);
        Brush.Fill(canvas, area, radius, Color(on ? "accent" : state.HasFlag(WidgetState.Hovered) ? "control" : "ink4"));
        if (!on) Brush.Edge(canvas, area, radius, Color("control"), 1.5f);
        var knob = radius - 5;
        Brush.Fill(canvas, SKRect.Create(on ? area.Right - 5 - 2 * knob : area.Left + 5, area.Top + 5, 2 * knob, 2 * knob), knob, Color(on ? "onAccent" : "text1"));
        if (faded is not null) canvas.Restore();
        if (state.HasFlag(WidgetState.Focused)) Brush.FocusRing(canvas, area, radius);
    }

    /// <summary>A box of 24 x 24 with a check mark when chosen.</summary>
    public static void CheckBox(SKCanvas canvas, SKRect area, WidgetState state, bool onPaper = false)
    {
        var locked = state.HasFlag(WidgetState.Locked);
        if (state.HasFlag(WidgetState.Chosen))
        {
            Brush.Fill(canvas, area, 7, locked ? Color("ink4") : Color(onPaper ? "pAccent" : "accent"));
            Icons.Draw(canvas, "check", area.MidX - 9, area.MidY - 9, 18, locked ? Color("text3") : Color(onPaper ? "white" : "onAccent"), 2.6f);
        }
        else Brush.Edge(canvas, area, 7, Outline(state, onPaper), 2);
        if (state.HasFlag(WidgetState.Focused)) Brush.FocusRing(canvas, area, 7);
    }

    /// <summary>A ring of 24 x 24 with a dot when chosen.</summary>
    public static void Radio(SKCanvas canvas, SKRect area, WidgetState state, bool onPaper = false)
    {
        var color = state.HasFlag(WidgetState.Chosen) && !state.HasFlag(WidgetState.Locked) ? Color(onPaper ? "pAccent" : "accent") : Outline(state, onPaper);
        Brush.Edge(canvas, area, area.Height / 2, color, 2);
        if (state.HasFlag(WidgetState.Chosen)) Brush.Fill(canvas, SKRect.Inflate(area, -6, -6), area.Height / 2 - 6, color);
        if (state.HasFlag(WidgetState.Focused)) Brush.FocusRing(canvas, area, area.Height / 2);
    }

    /// <summary>A track with its grip at a share from 0 to 1, 44 high; fine marks below it unless there are none.</summary>
    public static void Slider(SKCanvas canvas, SKRect area, float share, WidgetState state, int marks = 21, bool hasGrip = true)
    {
        var locked = state.HasFlag(WidgetState.Locked);
        var track = SKRect.Create(area.Left, area.Top + 14, area.Width, 4);
        var at = area.Left + area.Width * Math.Clamp(share, 0, 1);
        Brush.Fill(canvas, track, 2, Color("ink4"));
        Brush.Fill(canvas, new(area.Left, track.Top, at, track.Bottom), 2, Color(locked && hasGrip ? "markOpen" : "accent"));
        if (marks > 1) Scale.Ruler(canvas, SKRect.Create(area.Left, area.Top + 30, area.Width, 8), marks);
        if (!hasGrip) return;
        var grip = SliderGrip(area, share);
        using (var blur = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, 3))
        using (var shadow = new SKPaint { IsAntialias = true, Color = SKColors.Black.WithAlpha(102), MaskFilter = blur })
            canvas.DrawRoundRect(SKRect.Create(grip.Left, grip.Top + 2, grip.Width, grip.Height), 6, 6, shadow);
        Brush.Fill(canvas, grip, 6, Color(locked ? "off" : state.HasFlag(WidgetState.Pressed) ? "accentHover" : "text1"));
        if (state.HasFlag(WidgetState.Focused)) Brush.FocusRing(canvas, grip, 6);
    }

    /// <summary>Where the grip of a slider stands.</summary>
    public static SKRect SliderGrip(SKRect area, float share) => SKRect.Create(area.Left + area.Width * Math.Clamp(share, 0, 1) - 6, area.Top + 4, 12, 24);

    /// <summary>The grip of a scroll bar, 6 wide, or 10 while it is hovered or dragged.</summary>
    public static void ScrollGrip(SKCanvas canvas, SKRect area, WidgetState state, bool onPaper = false) =>
        Brush.Fill(canvas, area, MathF.Min(area.Width, area.Height) / 2, Color(onPaper ? "pText2" : "text2") with { A = (state & (WidgetState.Hovered | WidgetState.Pressed)) == 0 ? 0.42f : 0.7f });

    /// <summary>The accent line along the lower edge of the chosen tab.</summary>
    public static void TabLine(SKCanvas canvas, SKRect tab)
    {
        canvas.Save();
        canvas.ClipRect(new(tab.Left, tab.Bottom - 3, tab.Right, tab.Bottom));
        Brush.Fill(canvas, SKRect.Create(tab.Left + 16, tab.Bottom - 3, tab.Width - 32, 6), 2, Color("accent"));
        canvas.Restore();
    }

    /// <summary>The dots that stand for a password, centred on a height; each takes 16.</summary>
    public static void PasswordDots(SKCanvas canvas, float x, float middle, int count, Color color)
    {
        for (var i = 0; i < count; i++) Brush.Fill(canvas, SKRect.Create(x + i * 16, middle - 4.5f, 9, 9), 4.5f, color);
    }

    /// <summary>The light bubble of a tooltip or name tag, with its point below or above at a distance from its left edge.</summary>
    public static void Tip(SKCanvas canvas, SKRect area, float point, bool above = false)
    {
        Brush.Shadow(canvas, area, 8, ShadowKind.Tip);
        canvas.Save();
        canvas.Translate(area.Left + point, above ? area.Top + 1 : area.Bottom - 1);
        canvas.RotateDegrees(45);
        Brush.Fill(canvas, new(-6, -6, 6, 6), 2, Color("tip"));
        canvas.Restore();
        Brush.Fill(canvas, area, 8, Color("tip"));
    }

    /// <summary>The cap of a key, 26 high, for help texts.</summary>
    public static void KeyCap(SKCanvas canvas, SKRect area)
    {
        Brush.Fill(canvas, area, 6, Color("ink4"));
        Brush.Fill(canvas, new(area.Left, area.Top, area.Right, area.Bottom - 2), 6, Color("ink3"));
    }

    private static Color Outline(WidgetState state, bool onPaper) =>
        Color(state.HasFlag(WidgetState.Locked) ? onPaper ? "paperLine" : "ink4" : onPaper ? "pOutline" : state.HasFlag(WidgetState.Hovered) ? "text2" : "control");

    private static Color Color(string name) => Theme.ColorOf(name);
}
