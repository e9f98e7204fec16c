using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Gives something a colour when a scene event says so.</summary>
public abstract class GeneralColorChanger : Component
{
    public Color targetColor;

    public abstract void SetColor();
}

public sealed class GeneralColorChangerForLight : GeneralColorChanger
{
    public Light? targetLight;

    protected override void OnWake() => targetLight = Changed.Or(targetLight, Owner);

    public override void SetColor()
    {
        if (Changed.Missing(targetLight, "未指定targetLight", this)) return;
        targetLight!.Color = targetColor;
    }
}

public sealed class GeneralColorChangerForMaterial : GeneralColorChanger
{
    public Renderer? targetRenderer;

    protected override void OnWake() => targetRenderer = Changed.Or(targetRenderer, Owner);

    public override void SetColor()
    {
        if (Changed.Missing(targetRenderer, "未指定targetRenderer", this)) return;
        targetRenderer!.Material.Color = targetColor;
    }
}

public class GeneralColorChangerForUIImage : GeneralColorChanger
{
    public Image? targetImage;

    protected override void OnWake() => targetImage = Changed.Or(targetImage, Owner);

    public override void SetColor()
    {
        if (Changed.Missing(targetImage, "未指定targetImage", this)) return;
        Changed.Paint(targetImage!, targetColor);
    }
}

public sealed class GeneralColorChangerForUIRawImage : GeneralColorChanger
{
    public Image? targetRawImage;

    protected override void OnWake() => targetRawImage = Changed.Or(targetRawImage, Owner);

    public override void SetColor()
    {
        if (Changed.Missing(targetRawImage, "未指定targetRawImage", this)) return;
        Changed.Paint(targetRawImage!, targetColor);
    }
}
