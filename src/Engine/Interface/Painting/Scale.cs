using Engine.Rendering;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>
/// Rows of graduation marks, as on a burette: how the interface shows progress. Each mark counts something real.
/// </summary>
public static class Scale
{
    private static readonly Color Done = Theme.ColorOf("ok"), Now = Theme.ColorOf("accent"), Open = Theme.ColorOf("markOpen"),
        Rest = Theme.ColorOf("markRest"), Fine = Theme.ColorOf("markFine"), Line = Theme.ColorOf("markRuler"), Text = Theme.ColorOf("text1");

    /// <summary>The seconds for which one of the waiting marks is bright.</summary>
    public const float WaitingStep = 0.25f;

    /// <summary>How many marks a loading scale of some width has.</summary>
    public static int LoadingCount(float width, float height) => height >= 20 && width < 800 ? 51 : 61;

    /// <summary>One mark a step: finished (right), current (chosen) or open (rest).</summary>
    public static void Steps(SKCanvas canvas, SKRect area, ReadOnlySpan<WidgetState> steps)
    {
        var width = area.Height >= 24 ? 6 : 4;
        for (var i = 0; i < steps.Length; i++)
        {
            var (share, color) = steps[i].HasFlag(WidgetState.Right) ? (0.62f, Done) : steps[i].HasFlag(WidgetState.Chosen) ? (1, Now) : (0.4f, Open);
            Mark(canvas, area, i, steps.Length, width, share, color);
        }
    }

    /// <summary>A known share of some work, 0 to 1. Every tenth mark is taller.</summary>
    public static void Loading(SKCanvas canvas, SKRect area, float share)
    {
        var large = area.Height >= 20;
        var count = LoadingCount(area.Width, area.Height);
        var done = (int)MathF.Round(Math.Clamp(share, 0, 1) * count);
        var width = large ? 4 : area.Width < 400 ? 2 : 2.5f;
        for (var i = 0; i < count; i++)
        {
            var tall = i % 10 == 0;
            if (i < done) Mark(canvas, area, i, count, width, tall ? 0.9f : 0.62f, Now);
            else Mark(canvas, area, i, count, width, tall ? 0.78f : 0.4f, large ? Rest : Fine);
        }
    }

    /// <summary>The fine marks under a slider or a video's position. Every fifth is taller.</summary>
    public static void Ruler(SKCanvas canvas, SKRect area, int count = 21)
    {
        // A lesson may ask for any number; so many stand one over the other already.
        count = Math.Min(count, 2000);
        for (var i = 0; i < count; i++) Mark(canvas, area, i, count, 1.5f, i % 5 == 0 ? 0.78f : 0.4f, Line);
    }

    /// <summary>Four marks, 31 wide and 22 high, for work of unknown length; which one is bright follows the clock.</summary>
    public static void Waiting(SKCanvas canvas, float x, float y, float seconds, Color? bright = null, Color? rest = null)
    {
        var lit = (int)(seconds / WaitingStep) % 4;
        for (var i = 0; i < 4; i++)
        {
            var height = i switch { 0 => 10, 2 => 22, _ => 16 };
            Brush.Fill(canvas, SKRect.Create(x + i * 9, y + 22 - height, 4, height), 2, i == lit ? bright ?? Now : rest ?? Fine);
        }
    }

    private static void Mark(SKCanvas canvas, SKRect area, int index, int count, float width, float share, Color color)
    {
        var left = area.Left + (count > 1 ? index * (area.Width - width) / (count - 1) : (area.Width - width) / 2);
        var height = MathF.Max(width, area.Height * share);
        Brush.Fill(canvas, SKRect.Create(left, area.Bottom - height, width, height), width / 2, color);
    }
}
