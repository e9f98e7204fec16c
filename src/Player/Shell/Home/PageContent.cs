using Engine.Interface;
using Engine.Scenes;

namespace Player.Shell;

/// <summary>A page of shortcuts, with the button that adds one at its end as long as there is room.</summary>
public sealed class PageContent : Component
{
    private const int Columns = 6;
    private const float Width = 1792, CellWidth = 215, CellHeight = 230, RowGap = 96;

    public int maxCount = 18;

    /// <summary>Holds the icons.</summary>
    [Part("Icons")] public Rect pageContentRectTran = null!;
    [Part("AddBtn")] public Rect addBtnRectTran = null!;

    public readonly List<ShortcutCell> appCellListInPage = [];

    /// <summary>What was removed keeps its place until the next start.</summary>
    public bool isFull => appCellListInPage.Count >= maxCount;

    public void AddAppCell(ShortcutCell? cell)
    {
        if (cell is not null && !appCellListInPage.Contains(cell)) appCellListInPage.Add(cell);
    }

    /// <summary>Lays the icons out in rows, closed up where one has gone, with the button for adding behind them while there is room.</summary>
    public void Arrange()
    {
        addBtnRectTran.Owner.Active = !isFull;
        addBtnRectTran.Owner.SetAsLastSibling();
        var place = 0;
        foreach (var icon in pageContentRectTran.Owner.Children)
        {
            var (row, column) = Math.DivRem(place++, Columns);
            icon.Get<Rect>()!.PlaceFromUpperLeft(column * (Width - CellWidth) / (Columns - 1), row * (CellHeight + RowGap), CellWidth, CellHeight);
        }
    }
}
