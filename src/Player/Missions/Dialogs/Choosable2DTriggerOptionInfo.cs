using Engine.Rendering;
using Engine.Scenes;

namespace Player.Missions;

/// <summary>An option of a question: a text, or a picture with a text.</summary>
public sealed class Choosable2DTriggerOptionInfo : QuestionOption
{
    public Texture? optionImage;

    [NotAuthored] public bool isSelected;
}
