using Engine.Interface;
using Engine.Scenes;

namespace Player.Courses;

/// <summary>Stands for a catalogue in the library.</summary>
public sealed class CatalogueItem : Component
{
    [Part] public Label text = null!, count = null!;

    public void Show(string tag, int courses) => (text.Text, count.Text) = (tag, $"{courses}");

    /// <summary>Whether its courses are shown.</summary>
    public void SetChosen(bool chosen)
    {
        Owner.Get<Button>()!.On = text.Bold = chosen;
        (text.Color, count.Color) = chosen ? (Theme.ColorOf("accent"), Theme.ColorOf("accent")) : (Theme.ColorOf("text1"), Theme.ColorOf("text3"));
    }
}
