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

    protected override Datum? Datum() => myDatum;
    protected override Vector2 DatumRange => datumStartEnd;
    protected override Vector2 TargetRange => new(0, 1);

    protected override void OnWake()
    {
        if (target == null) Log.Info("必须为CommonFloatDriveAnimation脚本指定target（aniamtion）", this);
        base.OnWake();
    }

    protected override void Apply(float measure)
    {
        if (target == null || target.CurrentState() is not { } state) return;
        target.Play(state.Hash, 0, Math.Clamp(measure, 0, 1));
        target.Speed = 0;
        target.Advance(0);
    }
}
