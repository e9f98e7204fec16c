using Engine.Interface;
using Engine.Rendering;
using SkiaSharp;

namespace Engine.Tests.Interface;

public class PaintingTests
{
    /// <summary>What is painted outside the place that was declared for it stays behind when the widget changes.</summary>
    [Fact]
    public void NothingIsPaintedBeyondItsReach()
    {
        var all = WidgetState.Focused | WidgetState.Chosen;
        Check(52, 30, Controls.RingReach, (canvas, area) => Controls.Toggle(canvas, area, all));
        Check(24, 24, Controls.RingReach, (canvas, area) => Controls.CheckBox(canvas, area, all));
        Check(24, 24, Controls.RingReach, (canvas, area) => Controls.Radio(canvas, area, all));
        Check(264, 44, Controls.SliderReach, (canvas, area) => Controls.Slider(canvas, area, 1, all));
        Check(100, 34, Brush.Reach(ShadowKind.Tip), (canvas, area) => Controls.Tip(canvas, area, 20));
        Check(300, 32, 0, (canvas, area) => Scale.Steps(canvas, area, [WidgetState.Right, WidgetState.Chosen, WidgetState.Rest]));
        foreach (var kind in Enum.GetValues<ShadowKind>())
            foreach (var height in new[] { 20, 400 })
                Check(300, height, Brush.Reach(kind), (canvas, area) => Brush.Shadow(canvas, area, 18, kind));

        static void Check(int width, int height, float reach, Action<SKCanvas, SKRect> paint)
        {
            var area = SKRect.Create(100, 100, width, height);
            using var bitmap = new SKBitmap(width + 200, height + 200);
            using var canvas = new SKCanvas(bitmap);
            canvas.Clear(SKColors.Transparent);
            paint(canvas, area);
            var allowed = SKRect.Inflate(area, reach, reach);
            for (var y = 0; y < bitmap.Height; y++)
                for (var x = 0; x < bitmap.Width; x++)
                    if (bitmap.GetPixel(x, y).Alpha > 0) Assert.True(allowed.Contains(x + 0.5f, y + 0.5f), $"{x}, {y} is outside {allowed}");
        }
    }

    /// <summary>Questions stand on paper, and whoever answers with keys has to see which option he marks.</summary>
    [Theory]
    [InlineData("panel")]
    [InlineData("paper")]
    public void TheRingOfTheFocusIsSeenOnEveryGround(string ground)
    {
        using var bitmap = new SKBitmap(60, 60);
        using var canvas = new SKCanvas(bitmap);
        canvas.Clear(Theme.ColorOf(ground).ToSkia().WithAlpha(255));
        var before = bitmap.GetPixel(0, 0).Green;
        Brush.FocusRing(canvas, SKRect.Create(20, 20, 20, 20), 4);
        Assert.True(Enumerable.Range(0, 20).Max(x => Math.Abs(bitmap.GetPixel(x, 30).Green - before)) > 128);
    }

    /// <summary>Panels let a little of the scene through, so the worse of a white and a black one counts.</summary>
    [Fact]
    public void EveryStateThatCanBeUsedCanBeRead()
    {
        var (dark, light) = (Theme.ColorOf("panel"), Theme.ColorOf("paper"));
        foreach (var state in new[] { WidgetState.Rest, WidgetState.Hovered, WidgetState.Pressed, WidgetState.Chosen, WidgetState.Right, WidgetState.Wrong })
        {
            foreach (var look in Enum.GetValues<ButtonLook>()) Check(Looks.Button(look, state), dark, $"{look} button, {state}");
            Check(Looks.ListRow(state), dark, $"row, {state}");
            Check(Looks.Option(state), dark, $"option, {state}");
            Check(Looks.Option(state, onPaper: true), light, $"option on paper, {state}");
            Check(Looks.Field(state), dark, $"field, {state}");
            Check(Looks.Segment(state), Theme.ColorOf("ink0"), $"segment, {state}");
            Check(Looks.Tab(state), dark, $"tab, {state}");
            Check(Looks.StepNumber(state), dark, $"step, {state}");
        }
        foreach (var look in Enum.GetValues<ChipLook>()) Check(Looks.Chip(look), dark, $"{look} chip");

        static void Check(Ground ground, Color below, string what)
        {
            foreach (var scene in new[] { Color.White, Color.Black })
            {
                var behind = Over(ground.Fill, Over(below, scene));
                var (a, b) = (Light(ground.Text), Light(behind));
                var contrast = (MathF.Max(a, b) + 0.05f) / (MathF.Min(a, b) + 0.05f);
                Assert.True(contrast >= 4.5f, $"{what}: {contrast:F1}");
            }
        }

        static Color Over(Color front, Color back) =>
            new(front.R * front.A + back.R * (1 - front.A), front.G * front.A + back.G * (1 - front.A), front.B * front.A + back.B * (1 - front.A));

        static float Light(Color color)
        {
            return 0.2126f * Linear(color.R) + 0.7152f * Linear(color.G) + 0.0722f * Linear(color.B);
            static float Linear(float value) => value <= 0.04045f ? value / 12.92f : MathF.Pow((value + 0.055f) / 1.055f, 2.4f);
        }
    }
}
