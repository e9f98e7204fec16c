using Engine.Interface;
using Engine.Scenes;
using Player.CourseModel;

namespace Player.Courses;

/// <summary>A row of a course's lists: a chapter that unfolds, or something that opens.</summary>
public sealed class CourseRow : Component
{
    private const float Edge = 12, Indent = 28;

    [Part] public Icon icon = null!;
    [Part] public Label text = null!;
    [Part] public SceneObject scored = null!;

    public void Show(QVChapter chapter, Action pressed) => Show(chapter.IsFolding ? "fold" : "unfold", chapter.Name, "strong", inside: false, chosen: false, pressed);

    /// <param name="inside">It belongs to the chapter above it.</param>
    /// <param name="chosen">The learner opened it last.</param>
    public void Show(QVSrcCell entry, bool inside, bool chosen, Action pressed)
    {
        Show(entry.Icon ?? "", entry.Name, "body", inside, chosen, pressed);
        scored.Active = entry is QVSource { IsScoreSource: true };
    }

    private void Show(string glyph, string name, string style, bool inside, bool chosen, Action pressed)
    {
        (icon.Glyph, text.Text, text.Style) = (glyph, name, style);
        (text.Color, icon.Color) = chosen ? (Theme.ColorOf("accent"), Theme.ColorOf("accent")) : (Theme.ColorOf("text1"), Theme.ColorOf("text2"));
        scored.Active = false;
        Owner.Get<Stack>()!.Inset = new(inside ? Edge + Indent : Edge, 0, Edge, 0);
        var button = Owner.Get<Button>()!;
        button.On = chosen;
        button.onClick.ClearAdded();
        button.onClick.Add(pressed);
    }
}
