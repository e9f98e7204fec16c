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
    [Part] public Button urlReset = null!;
    [Part("para")] public InputField paraField = null!;
    [Part] public Button addBtn = null!;
    [Part] public Button importBtn = null!;
    [Part] public Button upBtn = null!;
    [Part] public Button downBtn = null!;
    [Part] public Button closeBtn = null!;
    [Part] public Button newBtn = null!;
    [Part] public Label newText = null!;

    private QVEditableItem? item;

    internal void Show(CourseFileEditor editor, object entry, int depth)
    {
        item = entry as QVEditableItem;
        indent.WantedWidth = depth * 28;
        var (source, line) = (item as QVEditableSource, item as QVEditableCourseLine);
        var tools = item is null ? RowTools.None : editor.ToolsFor(item);
        var hasFile = source is not null || line is { url.Length: > 0 };
        Set(foldBtn, item is not null && !hasFile);
        Set(kind, hasFile);
        Set(idText, item is not null and not QVEditableNode);
        Set(nameField, item is not null);
        Set(introField, item is not null and not QVEditableNode && !hasFile);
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
        idText.Owner.Get<Rect>()!.WantedWidth = hasFile ? 190 : 56;
        nameField.SetTextWithoutNotify(item.name);
        nameField.Owner.Get<Rect>()!.WantedWidth = hasFile ? 240 : 304 - depth * 28;
        introField.SetTextWithoutNotify(item.intro);
        paraField.SetTextWithoutNotify(source?.para ?? "");
        var url = item.Element.GetAttribute("url");
        kind.Glyph = hasFile ? CourseSrcUtility.GetIcon(url) : "";
        urlText.Text = url.Replace("#equal#", "=").Replace("#split#", "&");
        (upBtn.Interactable, downBtn.Interactable, closeBtn.Interactable) = (item.CanMove(up: true), item.CanMove(up: false), tools.HasFlag(RowTools.Remove));
    }

    protected override void OnWake()
    {
        nameField.onValueChanged.Add(text => item!.name = text);
        introField.onValueChanged.Add(text => item!.intro = text);
        paraField.onValueChanged.Add(text => ((QVEditableSource)item!).para = text);
    }

    private static void Set(Component part, bool shown) => part.Owner.Active = shown;
}
