using Engine.Content;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>Rows of texts below a head line, in columns that keep their widths. The rows are the children after the head line.</summary>
public sealed class Table : Component
{
    private SceneObject? head;

    public List<TableColumn> columns = [];

    /// <summary>Adds a row at the end; a text that has no column is left out.</summary>
    public TableRow? AddRow(params ReadOnlySpan<string> cells)
    {
        if (Store.Create("TableRow", Owner) is not { } made) return null;
        var row = made.Get<TableRow>()!;
        row.cells = cells.ToArray();
        row.Show();
        return row;
    }

    /// <summary>Removes all rows; the head line stays.</summary>
    public void Clear()
    {
        foreach (var child in Owner.Children.ToArray())
            if (child != head) child.Destroy();
    }

    protected internal override void OnWake()
    {
        if (columns.Count == 0 || Store.Create("TableHead", Owner) is not { } made) return;
        head = made;
        head.SetAsFirstSibling();
        Fill(head, columns.ConvertAll(column => column.title));
    }

    /// <summary>Puts the texts of a line into its columns.</summary>
    internal void Fill(SceneObject line, IReadOnlyList<string> texts)
    {
        for (var i = 0; i < columns.Count; i++)
        {
            var (label, column) = (Cell(line, i) ?? Store.Create("Label", line)!.Get<Label>()!, columns[i]);
            var rect = label.Owner.Get<Rect>()!;
            rect.WantedWidth = column.width;
            rect.Grow = column.width > 0 ? 0 : 1;
            (label.Wrap, label.Rich, label.Align, label.Text) = (false, !column.plain, column.align, i < texts.Count ? texts[i] : "");
            if (line == head) (label.Style, label.Color) = ("note", Theme.ColorOf("text3"));
        }
    }

    /// <summary>The label of a column; a line holds other things too.</summary>
    internal static Label? Cell(SceneObject line, int column)
    {
        foreach (var child in line.Children)
            if (child.Get<Label>() is { } label && column-- == 0) return label;
        return null;
    }
}

/// <summary>A column of a table. Without a width it shares the room that is left with others of its kind.</summary>
public sealed class TableColumn
{
    public string title = "";
    public float width;
    public TextAlign align;

    /// <summary>For what strangers write, such as names: marks in it are shown as they are.</summary>
    public bool plain;
}

/// <summary>A line of a table, lit while the pointer is on it.</summary>
public sealed class TableRow : Component, IHoverHandler
{
    public string[] cells = [];

    /// <summary>The label of a column, to give it a colour.</summary>
    public Label? Cell(int column) => Table.Cell(Owner, column);

    /// <summary>Shows the texts as they are now.</summary>
    public void Show()
    {
        if (Owner.GetAbove<Table>() is { } table) table.Fill(Owner, cells);
    }

    public void OnHover(bool inside)
    {
        if (Owner.Get<Box>() is { } box) box.Fill = inside ? Theme.ColorOf("ink2") : Color.Clear;
    }

    protected internal override void OnWake() => Show();
}
