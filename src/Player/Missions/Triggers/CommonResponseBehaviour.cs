using Engine.Scenes;
using Player.Controllers;
using Player.Judging;

namespace Player.Missions;

/// <summary>
/// How the scene answers an operation. The step is finished when the response is over, so its time is the pause between
/// what the learner does and what comes of it.
/// </summary>
public class CommonResponseBehaviour : BehaviourGroup
{
    /// <summary>What the first and the second camera look at.</summary>
    public SceneObject? preCameraTarget, preCamTargetAfterBehaviour;
    public BehaviourTimeLineUnit? timelineUnit;

    protected override void OnWake()
    {
        (seen, seenAfterBehaviour) = (preCameraTarget, preCamTargetAfterBehaviour);
        if (timelineUnit is not null) timelineUnits = [timelineUnit];
        base.OnWake();
    }

    /// <summary>Plays the response, and tells when it is over.</summary>
    public virtual void Execute(Action? done) => Play(ResponseHost.Current, done);

    // The pieces of a response, for scenes and scripts that play only some of them.

    public void ExecuteShowOrHideObj() => PreView.Switch(willShowTransforms, willHideTransforms);

    public void ExecutePlayAniamtion() => PlayTimelines();

    /// <summary>Ends the response when its time has passed; to be started as a routine.</summary>
    public IEnumerator<IWait?> ExecuteAfterResponsing(Action? done) => FollowUp(done);
}

/// <summary>A response that several triggers share. It begins a frame later, when the trigger has noted that it fired.</summary>
public sealed class CommonShareResponseBehaviour : CommonResponseBehaviour
{
    /// <summary>Scenes name those that share it; it responds to any that calls it.</summary>
    public CommonStepTrigger?[] conditonTriggers = [];

    public override void Execute(Action? done)
    {
        IsRunning = true;
        Run(ResponseHost.Current, Later(done));
    }

    private IEnumerator<IWait?> Later(Action? done)
    {
        yield return null;
        if (this != null) base.Execute(done);
        else done?.Invoke();
    }
}
