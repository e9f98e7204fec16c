using System.Numerics;
using Engine.Base;

namespace Engine.Interface;

/// <summary>The part of the screen that windows, lists and bars leave free. Messages, tips and menus cover it only for a moment.</summary>
public readonly record struct FreeArea(Vector2 Min, Vector2 Max)
{
    /// <summary>What a thing gives up of its size to stand in the middle, for each screen's width that it would stand aside.</summary>
    private const float Aside = 0.5f;

    private static readonly List<FreeArea> Covered = [];
    private static readonly List<float> Edges = [];

    public Vector2 Size => Max - Min;
    public Vector2 Center => (Min + Max) / 2;

    /// <summary>What windows, lists and bars cover now.</summary>
    public static void Collect(List<FreeArea> panels) => Canvases.CollectPanels(panels);

    /// <summary>Where a thing of this shape gets large without standing far aside, in real pixels from the lower left.</summary>
    /// <param name="aspect">Its width by its height.</param>
    public static FreeArea Find(float aspect)
    {
        Canvases.CollectPanels(Covered);
        Edges.Clear();
        Edges.AddRange([0, Screen.Width]);
        foreach (var panel in Covered) Edges.AddRange([panel.Min.X, panel.Max.X]);
        Edges.Sort();
        var best = default(FreeArea);
        for (var i = 0; i < Edges.Count; i++)
            for (var j = i + 1; j < Edges.Count; j++)
                if (Edges[j] > Edges[i]) Take(ref best, Edges[i], Edges[j], aspect);
        return best.Taken(aspect);
    }

    /// <summary>What of it a thing takes: width that it does not need must not draw it aside.</summary>
    private FreeArea Taken(float aspect)
    {
        var spare = MathF.Max(0, Size.X - Size.Y * aspect) / 2;
        var aside = Math.Clamp(Screen.Width / 2 - Center.X, -spare, spare);
        return new(new(Min.X + spare + aside, Min.Y), new(Max.X - spare + aside, Max.Y));
    }

    /// <summary>The highest gap between two upright lines, if a thing stands better there.</summary>
    private static void Take(ref FreeArea best, float left, float right, float aspect)
    {
        for (float bottom = 0, top; bottom < Screen.Height;)
        {
            (top, var next) = (Screen.Height, (float)Screen.Height);
            foreach (var panel in Covered)
            {
                if (panel.Max.X <= left || panel.Min.X >= right || panel.Max.Y <= bottom || panel.Min.Y >= top) continue;
                (top, next) = (panel.Min.Y, panel.Max.Y);
            }
            var gap = new FreeArea(new(left, bottom), new(right, top));
            if (top > bottom && gap.Worth(aspect) > best.Worth(aspect)) best = gap;
            bottom = MathF.Max(next, bottom + 1);
        }
    }

    private float Worth(float aspect) =>
        MathF.Min(Size.X / aspect, Size.Y) * (1 - Aside * MathF.Abs(Taken(aspect).Center.X - Screen.Width / 2) / Screen.Width);
}
