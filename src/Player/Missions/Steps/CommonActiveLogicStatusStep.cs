using Engine.Scenes;
using Player.Controllers;

namespace Player.Missions;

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

    /// <summary>For scenes that finish it themselves.</summary>
    public void DriveStep() => FinishSelf();

    protected override void OnUpdate()
    {
        if (!IsFinished && gameObjectsDrivingStep is { } objects && activesLogicType.Holds(objects)) FinishSelf();
    }
}
