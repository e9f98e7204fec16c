using Engine.Rendering;

namespace Player.Core;

/// <summary>A content scene that can take the place of the main scene.</summary>
public sealed class CussUnit
{
    public string name = "", url = "", para = "";
    public string? thumbnailUrl;
    public Texture? thumbnail;
}
