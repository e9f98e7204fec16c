using Engine.Interface;
using Engine.Scenes;
using Player.CourseModel;

namespace Player.Courses;

/// <summary>What can be done with an entry of an editor's list.</summary>
[Flags]
internal enum RowTools { None, Add = 1, Import = 2, Move = 4, Remove = 8 }

/// <summary>A row that adds an entry, into another one if there is one.</summary>
public sealed record AddingRow(string Label, QVEditableItem? Into);

/// <summary>One row of an editor's list. Rows go on to other entries, so what is typed belongs to its entry at once.</summary>
public sealed class EditorRow : Component
{
    [Part] public Rect indent = null!;
    [Part] public Button foldBtn = null!;
    [Part("FoldBtn/Icon")] public Icon foldIcon = null!;
    [Part] public Icon kind = null!;
    [Part("id")] public Label idText = null!;
    [Part("name")] public InputField nameField = null!;
    [Part("intro")] public InputField introField = null!;
    [Part("url")] public Label urlText = null!;
    [Part("url")] public Tooltip urlWhole = null!;
    [Part] public Button urlReset = null!;
    [Part("para")] public InputField paraField = null!;
    [Part] public Rect space = null!;
    [Part] public Button addBtn = null!;
    [Part] public Button importBtn = null!;
    [Part] public Button upBtn = null!;
    [Part] public Button downBtn = null!;
    [Part] public Button closeBtn = null!;
    [Part("CloseBtn")] public Tooltip closeTip = null!;
    [Part] public Button newBtn = null!;
    [Part] public Label newText = null!;

    private QVEditableItem? item;

    /// <summary>What it stands for; none for a row that adds something.</summary>
    public QVEditableItem? Item => item;

    internal void Show(CourseFileEditor editor, object entry, int depth)
    {
        item = entry as QVEditableItem;
        indent.WantedWidth = depth * 28;
        var (source, line) = (item as QVEditableSource, item as QVEditableCourseLine);
        var tools = item is null ? RowTools.None : editor.ToolsFor(item);
        var hasFile = source is not null || line is { url.Length: > 0 };
        var folds = item is not null && editor.CanUnfold(item);
        Set(foldBtn, folds);
        Set(kind, item is not null && !folds);
        Set(idText, item is not null and not QVEditableNode);
        Set(nameField, item is not null);
        Set(introField, item is not null and not QVEditableNode && !hasFile);
        Set(space, item is QVEditableNode);
        Set(urlText, hasFile);
        Set(urlReset, hasFile);
        Set(paraField, source is not null);
        Set(addBtn, tools.HasFlag(RowTools.Add));
        Set(importBtn, tools.HasFlag(RowTools.Import));
        Set(upBtn, tools.HasFlag(RowTools.Move));
        Set(downBtn, tools.HasFlag(RowTools.Move));
        Set(closeBtn, item is not null);
        Set(newBtn, item is null);
        if (entry is AddingRow adding) newText.Text = adding.Label;
        if (item is null) return;
        foldIcon.Glyph = editor.IsUnfolded(item) ? "fold" : "unfold";
        idText.Text = item.id;
        idText.Owner.Get<Rect>()!.WantedWidth = folds && line is null ? 56 : 190;
        nameField.Bold = item is QVEditableChapter or QVEditableNode;
        nameField.SetTextWithoutNotify(item.name);
        nameField.Owner.Get<Rect>()!.WantedWidth = folds && line is null ? 304 - depth * 28 : 240;
        introField.SetTextWithoutNotify(item.intro);
        paraField.SetTextWithoutNotify(source?.para ?? "");
        var url = item.Element.GetAttribute("url");
        kind.Glyph = hasFile ? CourseSrcUtility.GetIcon(url) : ResourceKind.Of(SrcType.CourseLine).Icon;
        urlWhole.Text = url.Replace("#equal#", "=").Replace("#split#", "&");
        // Files of one folder differ at the end.
        urlText.Text = Path.IsPathRooted(urlWhole.Text) ? "…/" + ChosenFile.EndOf(urlWhole.Text, 3) : urlWhole.Text;
        (upBtn.Interactable, downBtn.Interactable, closeBtn.Interactable) = (item.CanMove(up: true), item.CanMove(up: false), tools.HasFlag(RowTools.Remove));
        closeTip.Text = closeBtn.Interactable ? "移除"
            : !item.AllSources.Any(held => held.sys) ? "只有老师可以移除资源"
            : source is null ? "里面有学校的资源，不能移除" : "学校的资源不能在这里移除";
    }

    protected override void OnWake()
    {
        nameField.onValueChanged.Add(text => item!.name = text);
        introField.onValueChanged.Add(text => item!.intro = text);
        paraField.onValueChanged.Add(text => ((QVEditableSource)item!).para = text);
    }

    private static void Set(Component part, bool shown) => part.Owner.Active = shown;
}
