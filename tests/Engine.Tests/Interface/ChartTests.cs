/*
 * Checks what charts tell the pointer and which colours a heat map paints. Make puts one chart at
 * a known place on a screen 1080 high, Told moves the pointer there and reads the tip's label.
 * Make has to run first, since Told takes whatever tip it finds in the World.
 */
using Engine.Content;
using Engine.Input;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using SkiaSharp;

namespace Engine.Tests.Interface;

public class ChartTests : EngineTest
{
    private static readonly string[] Names = ["甲", "", "丙"];

    /// <summary>A chart of 600 x 200 with its upper left corner in that of the screen.</summary>
    private static T Make<T>(string template) where T : Chart
    {
        Base.Screen.Resize(1920, 1080);
        var screen = Store.Create("Element")!;
        screen.Add<Canvas>();
        var chart = Store.Create(template, screen)!.Get<T>()!;
        chart.Owner.Get<Rect>()!.PlaceFromUpperLeft(0, 0, 600, 200);
        (chart.Left, chart.Names) = (0, Names);
        Frames(2);
        return chart;
    }

    private static string Told(float x, float y)
    {
        // Callers count y from the top and the pointer from the bottom, so 100 becomes 980.
        ScriptedInput.Move(x, 1080 - y);
        Seconds(1);
        return World.First<TipGround>() is { } tip && tip != null ? tip.Owner.GetBelow<Label>()!.Text : "";
    }

    [Fact]
    public void ABarSaysWhatItStandsFor()
    {
        Make<BarChart>("BarChart").Values = [100, 50, 0];
        // Three bars share 600 units, so x = 100, 300 and 500 are their middles. The empty second
        // name is left out, and a point high above the bar of 0 tells nothing.
        Assert.Equal(["1　甲　100", "2　50", "3　丙　0", ""], new[] { Told(100, 100), Told(300, 150), Told(500, 165), Told(500, 60) });
        var chart = World.First<BarChart>()!;
        (chart.Missing, chart.Values) = ("缺", [100, 50, float.NaN]);
        Assert.Equal("3　丙　缺", Told(500, 165));
    }

    [Fact]
    public void AFieldSaysWhoseItIs()
    {
        var map = Make<HeatMap>("HeatMap");
        (map.Rows, map.Format, map.Values) = (["一", "二"], "0.0", [1, 2, 3, 4, 5.25f, 6]);
        // Values run row by row: column 2 of the second row is the fifth value, 5.25, told as 5.3.
        Assert.Equal(["3　丙　一　3.0", "2　二　5.3", ""], new[] { Told(500, 10), Told(300, 40), Told(300, 120) });
    }

    [Theory]
    [InlineData(new float[] { 1, 1, 1 }, new float[] { 5 }, "err err err")]
    [InlineData(new[] { 5, 1, float.NaN }, new float[] { 5 }, "heat5 err ")]
    [InlineData(new float[] { 2, 1, 0 }, new float[] { 0 }, "heat5 err err")]
    public void ColoursTellHowMuchOfItsMostAFieldHas(float[] values, float[] most, string colours)
    {
        var map = Make<HeatMap>("HeatMap");
        (map.Rows, map.Most, map.Values) = (["一"], most, values);
        using var picture = new SKBitmap(600, 60);
        using (var canvas = new SKCanvas(picture)) map.Paint(canvas, 600, 60);
        // A pixel near none of the five colours gives an empty text, which is why the row with NaN
        // ends in a space.
        var seen = Enumerable.Range(0, 3).Select(column => picture.GetPixel(100 + column * 200, 12)).Select(pixel => Array.Find(["err", "heat2", "heat3", "heat4", "heat5"], name => Near(Theme.ColorOf(name), pixel)) ?? "");
        Assert.Equal(colours, string.Join(' ', seen));

        static bool Near(Color color, SKColor pixel) => pixel.Alpha > 250 && Math.Abs(color.R * 255 - pixel.Red) < 2 && Math.Abs(color.G * 255 - pixel.Green) < 2 && Math.Abs(color.B * 255 - pixel.Blue) < 2;
    }
}
