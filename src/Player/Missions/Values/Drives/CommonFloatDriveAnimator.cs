using System.Numerics;
using Engine.Animation;
using Engine.Base;

namespace Player.Missions;

/// <summary>Holds an animation at the place that the value says.</summary>
public class CommonFloatDriveAnimator : RangeDrive
{
    public Animator? target;
    public Datum? myDatum;
    public Vector2 datumStartEnd;

    private (AnimatorState State, int Version)? posed;

    protected override Datum? Datum() => myDatum;
    protected override Vector2 DatumRange => datumStartEnd;
    protected override Vector2 TargetRange => new(0, 1);

    protected override void OnWake()
    {
        if (target == null) Log.Info("必须为CommonFloatDriveAnimation脚本指定target（aniamtion）", this);
        base.OnWake();
    }

    /// <summary>What the scene leads the animator to plays on, until the value says something else.</summary>
    protected override bool IsDue(Datum? datum) => datum == null || posed is not var (state, version) || version != datum.Version
        || target != null && target.CurrentState() == state;

    protected override void OnUpdate()
    {
        // Posed, it stands still, and would never come out of its state.
        if (target != null && target.Speed == 0 && posed is var (state, _) && target.CurrentState() != state) target.Speed = 1;
        base.OnUpdate();
    }

    protected override void Apply(float measure)
    {
        if (target == null || target.CurrentState() is not { } state) return;
        measure = Math.Clamp(measure, 0, 1);
        posed = (state, myDatum!.Version);
        if (target.Speed == 0 && target.NormalizedTime() == measure) return;
        target.Play(state.Hash, 0, measure);
        target.Speed = 0;
        target.Advance(0);
    }
}
