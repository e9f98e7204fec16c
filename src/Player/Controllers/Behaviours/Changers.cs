using Engine.Animation.Tweens;
using Engine.Base;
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

    protected override void OnWake() => targetLight = Target.Or(targetLight, Owner);

    public override void SetColor()
    {
        if (Target.Missing(targetLight, "未指定targetLight", this)) return;
        targetLight!.Color = targetColor;
    }
}

public sealed class GeneralColorChangerForMaterial : GeneralColorChanger
{
    public Renderer? targetRenderer;

    protected override void OnWake() => targetRenderer = Target.Or(targetRenderer, Owner);

    public override void SetColor()
    {
        if (Target.Missing(targetRenderer, "未指定targetRenderer", this)) return;
        targetRenderer!.Material.Color = targetColor;
    }
}

public class GeneralColorChangerForUIImage : GeneralColorChanger
{
    public Image? targetImage;

    protected override void OnWake() => targetImage = Target.Or(targetImage, Owner);

    public override void SetColor()
    {
        if (Target.Missing(targetImage, "未指定targetImage", this)) return;
        Target.Paint(targetImage!, targetColor);
    }
}

public sealed class GeneralColorChangerForUIRawImage : GeneralColorChanger
{
    public Image? targetRawImage;

    protected override void OnWake() => targetRawImage = Target.Or(targetRawImage, Owner);

    public override void SetColor()
    {
        if (Target.Missing(targetRawImage, "未指定targetRawImage", this)) return;
        Target.Paint(targetRawImage!, targetColor);
    }
}

/// <summary>Gives something a picture when a scene event says so.</summary>
public abstract class GeneralTextureChanger : Component
{
    public Texture? targetTexture;

    public abstract void SetTexture();
}

public sealed class GeneralTextureChangerForLight : GeneralTextureChanger
{
    public Light? targetLight;

    protected override void OnWake() => targetLight = Target.Or(targetLight, Owner);

    public override void SetTexture()
    {
        if (Target.Missing(targetLight, "未指定targetLight", this)) return;
        targetLight!.Mask = targetTexture;
    }
}

public sealed class GeneralTextureChangerForMaterial : GeneralTextureChanger
{
    public Renderer? targetRenderer;

    /// <summary>The property that takes the picture; the main one if empty.</summary>
    public string targetPropetyName = "";

    protected override void OnWake() => targetRenderer = Target.Or(targetRenderer, Owner);

    public override void SetTexture()
    {
        if (Target.Missing(targetRenderer, "未指定targetRenderer", this)) return;
        if (targetPropetyName.Length == 0) targetRenderer!.Material.MainTexture = targetTexture;
        else targetRenderer!.Material.SetTexture(targetPropetyName, targetTexture);
    }
}

public sealed class GeneralTextureChangerForUIImage : GeneralTextureChanger
{
    public Image? targetImage;

    protected override void OnWake() => targetImage = Target.Or(targetImage, Owner);

    public override void SetTexture()
    {
        if (Target.Missing(targetImage, "未指定targetImage", this)) return;
        targetImage!.Texture = targetTexture;
    }
}

public sealed class GeneralTextureChangerForUIRawImage : GeneralTextureChanger
{
    public Image? targetRawImage;

    protected override void OnWake() => targetRawImage = Target.Or(targetRawImage, Owner);

    public override void SetTexture()
    {
        if (Target.Missing(targetRawImage, "未指定targetRawImage", this)) return;
        targetRawImage!.Texture = targetTexture;
    }
}

/// <summary>Brings an object to the pose of another one when a scene event says so.</summary>
public sealed class GeneralPoseChanger : Component
{
    public SceneObject? transformWillChange, targetPoseRefTran;
    public float changingTime;

    protected override void OnWake()
    {
        if (transformWillChange == null) transformWillChange = Owner;
    }

    public void SetPose()
    {
        if (transformWillChange == null || targetPoseRefTran == null)
        {
            Log.Info("未指定transformWillChange", this);
            return;
        }
        if (MathF.Abs(changingTime) < 0.01f)
        {
            transformWillChange.SetPose(targetPoseRefTran.Position, targetPoseRefTran.Rotation);
            transformWillChange.LocalScale = targetPoseRefTran.LocalScale;
            return;
        }
        Tween.Position(transformWillChange, targetPoseRefTran.Position, changingTime);
        Tween.Rotation(transformWillChange, targetPoseRefTran.Rotation, changingTime);
        Tween.Scale(transformWillChange, targetPoseRefTran.LocalScale, changingTime);
    }
}

internal static class Target
{
    /// <summary>Other pictures with the same material keep their colour.</summary>
    public static void Paint(Image image, Color color)
    {
        if (image.Material is { } shared) image.Material = new(shared) { Color = color };
        else image.Color = color;
    }

    /// <summary>The one that was named, or the one on the same object.</summary>
    public static T? Or<T>(T? named, SceneObject owner) where T : Component => named != null ? named : owner.Get<T>();

    public static bool Missing(Component? target, string text, Component changer)
    {
        if (target != null) return false;
        Log.Info(text, changer);
        return true;
    }
}
