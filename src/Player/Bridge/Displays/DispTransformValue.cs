using System.Numerics;
using System.Text.Json;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>Moves, turns or scales an object: the one set, else the one named, else its own.</summary>
public abstract class DispTransformValue : DisplayBase
{
    public SceneObject? targetTransform;
    public string targetTransformName = "";

    private readonly Originals<SceneObject, Vector3> originals;

    private protected DispTransformValue() => originals = new(target => Kind.Get(target), (target, value) => Kind.Set(target, value));

    public string TargetTransformName { get => targetTransformName; set => targetTransformName = value ?? ""; }

    private protected abstract TransformType Kind { get; }

    private SceneObject Target => targetTransform != null ? targetTransform : NamedObjects.Find(targetTransformName, Owner) is { } named ? named : Owner;

    protected override void OnWake() => originals.Note(Target);

    public override void Reset() => originals.Restore();

    private protected void Change(Func<Vector3, Vector3> change)
    {
        var target = Target;
        originals.Keep(target);
        Kind.Set(target, change(Kind.Get(target)));
    }
}

/// <summary>Gives a number to some axes, or adds it there.</summary>
public abstract class DispFloatToTransform : DispTransformValue
{
    public Axis targetAxis;
    public bool floatIsDelta;

    public void Show(float value)
    {
        OnStartShow();
        Change(old => targetAxis.Change(old, one => floatIsDelta ? one + value : value));
        OnEndShow();
    }
}

public sealed class DispFloatToLocalPosition : DispFloatToTransform
{
    private protected override TransformType Kind => TransformType.LocalPosition;
}

/// <summary>In degrees.</summary>
public sealed class DispFloatToLocalEulerAngles : DispFloatToTransform
{
    private protected override TransformType Kind => TransformType.LocalEulerAngle;
}

public sealed class DispFloatToLocalScale : DispFloatToTransform
{
    private protected override TransformType Kind => TransformType.LocalScale;
}

/// <summary>Takes all numbers at once, from a JSON object with x, y and z; those that are missing are 0.</summary>
public abstract class DispJsonToTransform : DispTransformValue
{
    public void Show(string? jsonValue)
    {
        OnStartShow();
        if (string.IsNullOrWhiteSpace(jsonValue)) Warn(".Show 收到空 JSON");
        else if (!jsonValue.TrimStart().StartsWith('{')) Warn(" JSON 格式无效（期望对象）: " + jsonValue);
        else if (Parse(jsonValue) is { } vector) Change(old => Placed(vector, old));
        else Warn(" JSON 解析失败: " + jsonValue);
        OnEndShow();
    }

    private protected abstract Vector3 Placed(Vector3 read, Vector3 old);

    private static Vector3? Parse(string text)
    {
        try
        {
            using var document = JsonDocument.Parse(text);
            float Number(string name) => document.RootElement.TryGetProperty(name, out var value) ? value.GetSingle() : 0;
            return new(Number("x"), Number("y"), Number("z"));
        }
        catch (Exception e) when (e is JsonException or InvalidOperationException or FormatException) { return null; }
    }
}

/// <summary>Moves an object on a plane; its third number stays.</summary>
public sealed class DispJsonVec2ToLocalPos : DispJsonToTransform
{
    public Plane targetPlane;
    public Vector2 scaleRatio = Vector2.One;

    private protected override TransformType Kind => TransformType.LocalPosition;

    private protected override Vector3 Placed(Vector3 read, Vector3 old)
    {
        var (a, b) = (read.X * scaleRatio.X, read.Y * scaleRatio.Y);
        return targetPlane switch
        {
            Plane.XY => new(a, b, old.Z),
            Plane.YZ => new(old.X, a, b),
            _ => new(a, old.Y, b),
        };
    }
}

public abstract class DispJsonVec3 : DispJsonToTransform
{
    public Vector3 valueRatio = Vector3.One;

    private protected override Vector3 Placed(Vector3 read, Vector3 old) => read * valueRatio;
}

public sealed class DispJsonVec3ToLocalPos : DispJsonVec3
{
    private protected override TransformType Kind => TransformType.LocalPosition;
}

public sealed class DispJsonVec3ToLocalEulerAngles : DispJsonVec3
{
    private protected override TransformType Kind => TransformType.LocalEulerAngle;
}

public sealed class DispJsonVec3ToScale3 : DispJsonVec3
{
    private protected override TransformType Kind => TransformType.LocalScale;
}
