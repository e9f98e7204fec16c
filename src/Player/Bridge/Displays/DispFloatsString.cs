using System.Globalization;
using System.Numerics;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>Spreads a list of numbers, one text with commas, over many things.</summary>
public abstract class DispFloatsString : DisplayBase
{
    /// <summary>Whether the numbers are spread over all things, however many there are; else each thing gets its own.</summary>
    public bool averageToTarget;

    private protected void Spread(string value, int targets, Action<int, float> give)
    {
        var pieces = value.Split([',', '，'], StringSplitOptions.RemoveEmptyEntries);
        if (pieces.Length == 0)
        {
            Warn(" 未能解析出任何数值: " + value);
            return;
        }
        var numbers = new float[pieces.Length];
        for (var i = 0; i < pieces.Length; i++)
        {
            var piece = pieces[i].Trim();
            if (!float.TryParse(piece, NumberStyles.Float, CultureInfo.InvariantCulture, out numbers[i])) Warn($" 第 {i} 个参数解析失败，按 0 处理: \"{piece}\"");
        }
        for (var i = 0; i < (averageToTarget ? targets : Math.Min(targets, numbers.Length)); i++)
            give(i, numbers[averageToTarget ? Math.Clamp((int)MathF.Round(numbers.Length / (float)targets * i), 0, numbers.Length - 1) : i]);
    }
}

/// <summary>Colours things by a gradient, as a map of heat does.</summary>
public sealed class DispFloatsStringToColorArray : DispFloatsString
{
    /// <summary>Without any, all on its object and below.</summary>
    public Renderer?[] targetRenderers = [];

    /// <summary>Brings the numbers into the gradient's range, from 0 to 1.</summary>
    public float normalizationRatio = 1;
    public Gradient? gradient;

    private Color[] oriColors = [];

    protected override void OnWake()
    {
        targetRenderers = targetRenderers.OrAllBelow(Owner);
        oriColors = targetRenderers.Colors();
    }

    public void Show(string? value)
    {
        OnStartShow();
        if (string.IsNullOrWhiteSpace(value)) Warn(".Show 收到空字符串");
        else if (targetRenderers.Length == 0) Warn(" 没有可用的 targetRenderers");
        else if (gradient is null) Warn(".gradient 未配置");
        else Spread(value, targetRenderers.Length, (i, number) => targetRenderers[i].Paint(gradient.At(number * normalizationRatio)));
        OnEndShow();
    }

    public override void Reset() => targetRenderers.Paint(oriColors);
}

/// <summary>Gives each child of an object a number of its own.</summary>
public abstract class DispFloatsStringToChildren : DispFloatsString
{
    public SceneObject? targetTransformsParent;
    public float scaleRatio = 1;
    public Axis drivingAxis;

    private Vector3[] oriValue = [];

    private protected abstract TransformType Kind { get; }

    private protected abstract string NoParent { get; }

    private protected virtual string NoChildren => "";

    protected override void OnWake()
    {
        if (targetTransformsParent == null) targetTransformsParent = Owner;
        oriValue = [.. targetTransformsParent.Children.ToArray().Select(child => Kind.Get(child))];
    }

    public void Show(string? value)
    {
        OnStartShow();
        if (string.IsNullOrWhiteSpace(value)) Warn(".Show 收到空字符串");
        else if (targetTransformsParent == null) Warn(NoParent);
        else if (targetTransformsParent.ChildCount > 0) Spread(value, targetTransformsParent.ChildCount, (i, number) => Give(targetTransformsParent.Child(i), number));
        else if (NoChildren.Length > 0) Warn(NoChildren);
        OnEndShow();
    }

    /// <summary>Nothing comes back where children have come or gone.</summary>
    public override void Reset()
    {
        if (targetTransformsParent == null || targetTransformsParent.ChildCount != oriValue.Length) return;
        for (var i = 0; i < oriValue.Length; i++) Kind.Set(targetTransformsParent.Child(i), oriValue[i]);
    }

    private void Give(SceneObject child, float number) => Kind.Set(child, drivingAxis.Change(Kind.Get(child), _ => number * scaleRatio));
}

/// <summary>A wave.</summary>
public sealed class DispFloatsStringToPositionArray : DispFloatsStringToChildren
{
    private protected override TransformType Kind => TransformType.LocalPosition;
    private protected override string NoParent => ".targetTransformsParent 为空";
    private protected override string NoChildren => " 父节点下没有子物体";
}

/// <summary>A chart of bars.</summary>
public sealed class DispFloatsStringToScaleArray : DispFloatsStringToChildren
{
    private protected override TransformType Kind => TransformType.LocalScale;
    private protected override string NoParent => " 没有可用的 targetTransformsParent";
}
