using Engine.Scenes;

namespace Engine.Interface;

/// <summary>Lays its children out side by side, in as many columns as there is room for. All are as large as the first wants to be.</summary>
public sealed class Grid : Component, IMeasured
{
    [Authored] public float Gap { get; set; }

    float IMeasured.PreferredWidth => -1;

    float IMeasured.PreferredHeight(float width)
    {
        var cells = Cells();
        if (cells.Count == 0) return 0;
        var rows = (cells.Count - 1) / Columns(cells[0], width) + 1;
        return rows * (cells[0].WantedHeight + Gap) - Gap;
    }

    internal void PlaceChildren()
    {
        if (Owner.Driver is not Rect own || Cells() is not [var first, ..] cells) return;
        var columns = Columns(first, own.Size.X);
        for (var i = 0; i < cells.Count; i++)
            cells[i].PlaceFromUpperLeft(i % columns * (first.WantedWidth + Gap), i / columns * (first.WantedHeight + Gap), first.WantedWidth, first.WantedHeight);
    }

    private int Columns(Rect cell, float width) => Math.Max(1, (int)((width + Gap) / MathF.Max(1, cell.WantedWidth + Gap)));

    private List<Rect> Cells()
    {
        var cells = new List<Rect>();
        foreach (var child in Owner.Children)
            if (child is { Active: true, StandsApart: false, Driver: Rect { Free: false } rect }) cells.Add(rect);
        return cells;
    }
}
