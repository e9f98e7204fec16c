using Engine.Scenes;
using Player.Missions;

namespace Player.TaskFlow;

// How the values of task flows show in the scene: as those of other missions do.

public sealed class TaskBoolDriveActive : CommonBoolDriveActive
{
    [Authored(Shorthand = true)] public SceneObject? targetGameObject { get => target; set => target = value; }
}

public sealed class TaskBoolDriveShown : CommonBoolDriveVisible;

public sealed class TaskDatumDrive3DText : CommonDatumDrive3DText;

public sealed class TaskDatumDriveAngle : CommonDatumDriveAngle;

public sealed class TaskDatumDrivePosition : CommonDatumDrivePosition;

public sealed class TaskDatumDriveScale : CommonDatumDriveScale
{
    public TaskDatumDriveScale() => drivingAnyTime = false;
}

public sealed class TaskFloatDriveAlpha : CommonFloatDriveAlpha;

public sealed class TaskFloatDriveAnimator : CommonFloatDriveAnimator;

public sealed class TaskFloatDriveLightIntensity : CommonFloatDriveLightIntensity;

public sealed class TaskIntDriveStatus : CommonIntDriveStatus;
