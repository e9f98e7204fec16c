using Engine.Base;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Missions;

/// <summary>A step that another part of the program finishes: an actor that opens a picture, a switch, a door.</summary>
public sealed class CommonActorStep : CommonStepBase, IStep
{
    /// <summary>Carries what drives the step.</summary>
    public SceneObject? gameObjectDrivingStep;

    internal override IEnumerable<Actor?> ToClick => gameObjectDrivingStep != null ? [gameObjectDrivingStep.Get<Actor>()] : [];

    public override bool TrigerIsActive => IsActiveStep;
    public bool IsActive => IsActiveStep;

    protected override void OnWake()
    {
        base.OnWake();
        if (gameObjectDrivingStep == null)
        {
            GiveUp($"步骤【{stepName}{Owner.Name}】没有指定驱动物体（gameObjectDrivingStep）");
            return;
        }
        myDriver = gameObjectDrivingStep.Get<IStepDriver>();
        if (myDriver.IsAlive()) myDriver.SetTargetStep(Owner);
        else Log.Warn($"物体{gameObjectDrivingStep.Name}上没有找到IStepDriver", source: this);
    }

    public void DriveStep()
    {
        MyCommonMissionSrc()?.Operated();
        FinishSelf();
    }

    public void ShowUnactiveError() => RefuseOutOfTurn();

    public override void LockStep() => SwitchDriver(false);

    public override void UnlockStep() => SwitchDriver(true);

    private void SwitchDriver(bool active)
    {
        if (gameObjectDrivingStep != null) gameObjectDrivingStep.Active = active;
    }
}
