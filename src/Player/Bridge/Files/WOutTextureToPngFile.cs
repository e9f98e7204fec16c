using Engine.Base;
using Engine.Rendering;
using Farweave;

namespace Player.Bridge;

/// <summary>Writes pictures into files.</summary>
public sealed class WOutTextureToPngFile : WOutFileBase
{
    public void Out(Texture? texture)
    {
        if (texture is null) Log.Warn($"{Owner.Name} 的 WOutTextureToPngFile 收到空贴图，已跳过", this);
        else
        {
            var picture = GeneralUtility.Read(texture);
            WriteLater(".png", path => GeneralUtility.SavePicture(picture, path));
        }
    }
}
