using Engine.Rendering;
using Player.Missions;

namespace Player.TaskFlow;

/// <summary>How the scene of a task flow answers an operation. It moves the view only to cameras that its author names: those below it belong to the trigger.</summary>
public sealed class ResponseBehaviour : CommonResponseBehaviour
{
    // On an object that stays: it may hide its own.
    public override void Execute() => Execute(null);

    protected override Camera? OwnCamera() => null;
}
