using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Gives something a picture when a scene event says so.</summary>
public abstract class GeneralTextureChanger : Component
{
    public Texture? targetTexture;

    public abstract void SetTexture();
}

public sealed class GeneralTextureChangerForLight : GeneralTextureChanger
{
    public Light? targetLight;

    protected override void OnWake() => targetLight = Changed.Or(targetLight, Owner);

    public override void SetTexture()
    {
        if (Changed.Missing(targetLight, "未指定targetLight", this)) return;
        targetLight!.Mask = targetTexture;
    }
}

public sealed class GeneralTextureChangerForMaterial : GeneralTextureChanger
{
    public Renderer? targetRenderer;

    /// <summary>The property that takes the picture; the main one if empty.</summary>
    public string targetPropetyName = "";

    protected override void OnWake() => targetRenderer = Changed.Or(targetRenderer, Owner);

    public override void SetTexture()
    {
        if (Changed.Missing(targetRenderer, "未指定targetRenderer", this)) return;
        if (targetPropetyName.Length == 0) targetRenderer!.Material.MainTexture = targetTexture;
        else targetRenderer!.Material.SetTexture(targetPropetyName, targetTexture);
    }
}

public sealed class GeneralTextureChangerForUIImage : GeneralTextureChanger
{
    public Image? targetImage;

    protected override void OnWake() => targetImage = Changed.Or(targetImage, Owner);

    public override void SetTexture()
    {
        if (Changed.Missing(targetImage, "未指定targetImage", this)) return;
        targetImage!.Texture = targetTexture;
    }
}

public sealed class GeneralTextureChangerForUIRawImage : GeneralTextureChanger
{
    public Image? targetRawImage;

    protected override void OnWake() => targetRawImage = Changed.Or(targetRawImage, Owner);

    public override void SetTexture()
    {
        if (Changed.Missing(targetRawImage, "未指定targetRawImage", this)) return;
        targetRawImage!.Texture = targetTexture;
    }
}
