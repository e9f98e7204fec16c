using Engine.Scenes;

namespace Player.Missions;

public enum ActiveLogicType { And, Or, Not }

/// <summary>A step that is done as soon as objects are there, or gone.</summary>
public sealed class CommonActiveLogicStatusStep : CommonStepBase
{
    public SceneObject[]? gameObjectsDrivingStep;
    public ActiveLogicType activesLogicType;

    public override bool TrigerIsActive => IsActiveStep;

    protected override void OnWake()
    {
        base.OnWake();
        if (gameObjectsDrivingStep is not { Length: > 0 }) GiveUp($"请为步骤【{stepName}{Owner.Name}】（gameObjectsDrivingStep）指定相应的触发器物体（gameObjectsDrivingStep）");
    }

    protected override void OnUpdate()
    {
        if (!IsFinished && gameObjectsDrivingStep is { } objects && Holds(objects)) FinishSelf();
    }

    private bool Holds(SceneObject[] objects) => activesLogicType switch
    {
        ActiveLogicType.And => Array.TrueForAll(objects, IsThere),
        ActiveLogicType.Or => Array.Exists(objects, IsThere),
        _ => objects.Length > 0 && !IsThere(objects[0]),
    };

    private static bool IsThere(SceneObject target) => target != null && target.ActiveInHierarchy;
}
