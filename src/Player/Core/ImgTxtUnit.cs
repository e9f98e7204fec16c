using Engine.Rendering;

namespace Player.Core;

/// <summary>A picture with its caption.</summary>
public sealed class ImgTxtUnit
{
    public string imgUrl = "", text = "";
    public Texture? image;
}
