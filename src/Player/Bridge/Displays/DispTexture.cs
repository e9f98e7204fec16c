using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>Shows a picture, and the first one again when it is reset.</summary>
public abstract class DispTexture<TTarget> : DisplayBase where TTarget : Component
{
    /// <summary>Without one that on the same object.</summary>
    public TTarget? target;

    private Texture? original;
    private bool hasOriginal;

    protected override void OnWake()
    {
        if (target == null) target = Owner.Get<TTarget>();
        if (target != null) hasOriginal = Read(target, out original);
    }

    public void Show(Texture? texture)
    {
        OnStartShow();
        if (target == null) Warn(" 没有可用的 target");
        else
        {
            if (!hasOriginal) hasOriginal = Read(target, out original);
            Apply(target, texture);
        }
        OnEndShow();
    }

    public override void Reset()
    {
        if (target != null && hasOriginal) Apply(target, original);
    }

    private protected abstract bool Read(TTarget from, out Texture? texture);
    private protected abstract void Apply(TTarget to, Texture? texture);
}

/// <summary>Shows a picture on a thing.</summary>
public sealed class DispTextureToRenderer : DispTexture<Renderer>
{
    /// <summary>Which picture of the material changes; without a name the main one.</summary>
    public string targetTextureName = "";

    private protected override bool Read(Renderer from, out Texture? texture)
    {
        var material = from.SharedMaterial;
        texture = null;
        if (targetTextureName.Length == 0) texture = material.MainTexture;
        else if (material.Has(targetTextureName)) texture = material.GetTexture(targetTextureName);
        else
        {
            WarnOfObject($" 的材质没有贴图属性 \"{targetTextureName}\"");
            return false;
        }
        return true;
    }

    private protected override void Apply(Renderer to, Texture? texture)
    {
        if (targetTextureName.Length == 0) to.Material.MainTexture = texture;
        else if (to.SharedMaterial.Has(targetTextureName)) to.Material.SetTexture(targetTextureName, texture);
        else WarnOfObject($" 的材质没有贴图属性 \"{targetTextureName}\"，无法赋值");
    }
}

/// <summary>Shows a picture on an element of the interface.</summary>
public abstract class DispTextureToImage : DispTexture<Image>
{
    private protected override bool Read(Image from, out Texture? texture)
    {
        texture = from.Texture;
        return true;
    }

    private protected override void Apply(Image to, Texture? texture) => to.Texture = texture;
}

public sealed class DispTextureToUIImage : DispTextureToImage
{
    private protected override void Apply(Image to, Texture? texture)
    {
        if (texture is { Width: <= 0 } or { Height: <= 0 })
        {
            Warn(" 收到无效尺寸的 Texture");
            texture = null;
        }
        base.Apply(to, texture);
    }
}

public sealed class DispTextureToUIRawImage : DispTextureToImage;
