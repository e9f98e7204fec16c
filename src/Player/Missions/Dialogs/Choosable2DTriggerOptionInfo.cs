using Engine.Rendering;
using Engine.Scenes;

namespace Player.Missions;

/// <summary>An option of a question: a text, or a picture with a text.</summary>
public sealed class Choosable2DTriggerOptionInfo
{
    [Localizable] public string optionText = "";
    public Texture? optionImage;
    public bool isAnswer;

    /// <summary>Why it was wrong to choose it, or to pass it over.</summary>
    public string wrongMsg = "";
    public SceneEvent selectedEvent = new();

    [NotAuthored] public bool isSelected;
}
