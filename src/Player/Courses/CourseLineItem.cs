using Engine.Interface;
using Engine.Scenes;
using Player.CourseModel;

namespace Player.Courses;

/// <summary>A resource of a course line; the one that is being played stands out.</summary>
public sealed class CourseLineItem : Component
{
    [Part] public Icon icon = null!;
    [Part] public Label text = null!;

    public void Show(QVSource source)
    {
        (icon.Glyph, text.Text) = (CourseSrcUtility.GetIcon(source.Url), source.Name);
        SetFocus(false);
    }

    public void SetFocus(bool on)
    {
        Owner.Get<Box>()!.Enabled = text.Bold = on;
        text.Color = icon.Color = Theme.ColorOf(on ? "accent" : "text3");
    }
}
