using Engine.Interface;
using Engine.Scenes;
using Player.CourseModel;

namespace Player.Courses;

/// <summary>A resource of a course line; the one that is being played stands out.</summary>
public sealed class CourseLineItem : Component
{
    [Part] public Label number = null!, text = null!;
    [Part] public Icon icon = null!;

    /// <param name="place">Where it stands in the line, from 1.</param>
    public void Show(QVSource source, int place)
    {
        (number.Text, icon.Glyph, text.Text) = ($"{place}", CourseSrcUtility.GetIcon(source.OriUrl ?? source.Url), source.Name);
        SetFocus(false);
    }

    public void SetFocus(bool on)
    {
        text.Bold = number.Bold = on;
        text.Color = icon.Color = number.Color = Theme.ColorOf(on ? "accent" : "text2");
    }
}
