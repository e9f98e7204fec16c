using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>A row of tools in the middle of the screen's foot. What else stands there rises above it while it is open.</summary>
public sealed class FootBar : Component
{
    /// <summary>From one row to the next above it.</summary>
    private const float Step = 92;

    private static readonly List<FootBar> Bars = [];

    private float? usualHeight;

    /// <summary>Whether it keeps its place below other rows, which rise above it.</summary>
    public bool lowest;

    /// <summary>How far whatever stands above the foot's first row has to rise, given what that row takes; 0 without any row.</summary>
    public static float Above(float firstRow)
    {
        var rows = (IsOpen(lowest: true) ? 1 : 0) + (IsOpen(lowest: false) ? 1 : 0);
        return rows == 0 ? 0 : firstRow + (rows - 1) * Step;
    }

    protected override void OnUpdate()
    {
        if (lowest || Owner.Get<Rect>() is not { } rect) return;
        usualHeight ??= rect.Offset.Y;
        var height = usualHeight.Value + (IsOpen(lowest: true) ? Step : 0);
        if (height == rect.Offset.Y) return;
        Fades.Begin(Owner, 0.3f);
        rect.Offset = rect.Offset with { Y = height };
    }

    private static bool IsOpen(bool lowest)
    {
        World.Collect(Bars);
        foreach (var bar in Bars)
            if (bar.lowest == lowest && bar.Owner.Get<Window>() is { IsOpen: true }) return true;
        return false;
    }
}
