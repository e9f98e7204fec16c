using Engine.Physics;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Shell;

/// <summary>Stands beside the controller manager and lets the rig's view turn and walk the learner's body.</summary>
[OneInProgram]
public sealed class FirstPersonAPI : Component
{
    public static FirstPersonAPI? Instance => World.Latest<FirstPersonAPI>();

    public FirstPersonDriver? fpController { get; private set; }

    protected override void OnStart()
    {
        if (!CtrllerManager.TryGetRig(out var rig) || rig.head == null || rig.firstPersonBody == null) return;
        if (rig.firstPersonBody.Get<FirstPersonDriver>() is not { } driver) return;
        fpController = driver;
        rig.head.actionFPControllerStartRotate += driver.StartTurning;
        rig.head.actionFPControllerRotate += driver.Turn;
        rig.head.actionFPControllerWalk += driver.Walk;
        rig.head.actionFPControllerStopWalking += driver.StopWalking;
    }
}
