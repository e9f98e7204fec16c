using System.Numerics;

namespace Engine.Rendering;

/// <summary>A texture with a size and an origin of its own, as pictures of the interface are given.</summary>
/// <param name="Pivot">The origin as a share of the picture: (0, 0) is its lower left corner, (0.5, 0.5) its centre.</param>
/// <param name="PixelsPerUnit">How many of its pixels make one unit.</param>
public sealed record Sprite(Texture Texture, Vector2 Pivot = default, float PixelsPerUnit = 100)
{
    public static readonly Vector2 Center = new(0.5f);

    public Vector2 Size => new Vector2(Texture.Width, Texture.Height) / PixelsPerUnit;
}
