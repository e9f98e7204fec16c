using Engine.Interface;
using Engine.Rendering;

namespace Player.Bridge;

/// <summary>Shows a picture on a thing.</summary>
public sealed class DispTextureToRenderer : DisplayBase
{
    /// <summary>Without one that on the same object.</summary>
    public Renderer? target;

    /// <summary>Which picture of the material changes; without a name the main one.</summary>
    public string targetTextureName = "";

    private Texture? originalTexture;
    private bool hasOriginal;

    protected override void OnWake()
    {
        if (target == null) target = Owner.Get<Renderer>();
        if (target != null) Capture(target);
    }

    public void Show(Texture? texture)
    {
        OnStartShow();
        if (target == null) Warn(" 没有可用的 target");
        else
        {
            if (!hasOriginal) Capture(target);
            Apply(target, texture);
        }
        OnEndShow();
    }

    public override void Reset()
    {
        if (target != null && hasOriginal) Apply(target, originalTexture);
    }

    private void Capture(Renderer from)
    {
        var material = from.SharedMaterial;
        hasOriginal = targetTextureName.Length == 0 || material.Has(targetTextureName);
        if (hasOriginal) originalTexture = targetTextureName.Length == 0 ? material.MainTexture : material.GetTexture(targetTextureName);
        else WarnOfObject($" 的材质没有贴图属性 \"{targetTextureName}\"");
    }

    private void Apply(Renderer to, Texture? texture)
    {
        if (targetTextureName.Length == 0) to.Material.MainTexture = texture;
        else if (to.SharedMaterial.Has(targetTextureName)) to.Material.SetTexture(targetTextureName, texture);
        else WarnOfObject($" 的材质没有贴图属性 \"{targetTextureName}\"，无法赋值");
    }
}

/// <summary>Shows a picture on an element of the interface.</summary>
public abstract class DispTextureToImage : DisplayBase
{
    /// <summary>Without one that on the same object.</summary>
    public Image? target;

    private Texture? original;
    private bool hasOriginal;

    protected override void OnWake()
    {
        if (target == null) target = Owner.Get<Image>();
        if (target != null) Capture(target);
    }

    public void Show(Texture? texture)
    {
        OnStartShow();
        if (target == null) Warn(" 没有可用的 target");
        else
        {
            if (!hasOriginal) Capture(target);
            target.Texture = Checked(texture);
        }
        OnEndShow();
    }

    public override void Reset()
    {
        if (target != null && hasOriginal) target.Texture = original;
    }

    private protected virtual Texture? Checked(Texture? texture) => texture;

    private void Capture(Image from) => (original, hasOriginal) = (from.Texture, true);
}

public sealed class DispTextureToUIImage : DispTextureToImage
{
    private protected override Texture? Checked(Texture? texture)
    {
        if (texture is not { Width: <= 0 } and not { Height: <= 0 }) return texture;
        Warn(" 收到无效尺寸的 Texture");
        return null;
    }
}

public sealed class DispTextureToUIRawImage : DispTextureToImage;
