using Engine.Rendering;

namespace Player.Core;

/// <summary>A page of the help window: a picture.</summary>
public sealed class HelpPageData
{
    public string id = "", name = "", url = "";

    /// <summary>None until it has arrived.</summary>
    public Sprite? pageSprite;
}
