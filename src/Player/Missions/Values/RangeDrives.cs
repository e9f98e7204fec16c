/*
 * Lays a value's range onto a range of the scene and applies the result to an angle, position,
 * scale, alpha, light or animation. OnWake checks the range and works out distributeK; Show later
 * turns the datum's value into a measure with it and hands that to the subclass's Apply. A
 * subclass that overrides OnWake must call the base, or minMaxIsEffect stays false and nothing is
 * shown. Ranges changed after waking do not alter distributeK.
 */
using System.Numerics;
using Engine.Animation;
using Engine.Base;
using Engine.Rendering;

namespace Player.Missions;

public enum DistributionType { Linear, Exponential10, Logarrithmic }

/// <summary>
/// The order matters: With uses the number of the member as the index into a Vector3.
/// </summary>
public enum AxisType { X, Y, Z }

/// <summary>Shows a value as a measure: the value's range is laid onto a range of the scene. Beyond its ends it goes on.</summary>
public abstract class RangeDrive : DatumDrive
{
    public Vector2 datumMinMax, targetMinMax;
    public DistributionType distributionType;

    protected float distributeK { get; private set; }
    protected bool minMaxIsEffect { get; private set; }

    protected virtual Vector2 DatumRange => datumMinMax;
    protected virtual Vector2 TargetRange => targetMinMax;

    protected override void OnWake()
    {
        var (min, max) = (DatumRange.X, DatumRange.Y);
        if (distributionType == DistributionType.Exponential10)
        {
            Log.Error("数据驱动不支持对数分布，自动按线性分布处理", source: this);
            // Replaced before the checks below, so that the range is judged as a linear one.
            distributionType = DistributionType.Linear;
        }
        // The logarithm is taken of a ratio, so both ends need the same sign: -1 to -100 passes,
        // -1 to 100 does not.
        if (distributionType == DistributionType.Logarrithmic && (min == 0 || max == 0 || min * max < 0))
            Log.Error(Owner.Name + "数据无效，对数分布的情况下数据区间的最小值和最大值都不能为0", source: this);
        else if (min == max)
            Log.Error(Owner.Name + "数据无效，需要区间值的数据显示组件不允许源数据的取值区间为一个点，即datumMinMax .x 和 datumMinMax.y不能相等", source: this);
        else minMaxIsEffect = true;
        // A logarithmic range of 1 to 100 spans 2; laid onto 0 to 10 it gives a distributeK of 5,
        // so a value of 10 lands on 5.
        var span = distributionType == DistributionType.Logarrithmic ? MathF.Log10(max / min) : max - min;
        // The span of a rejected range may be 0 or not a number, so it is not divided by.
        distributeK = minMaxIsEffect ? (TargetRange.Y - TargetRange.X) / span : 0;
    }

    protected sealed override void Show(CommonDatum datum)
    {
        if (!minMaxIsEffect) return;
        var (min, value) = (DatumRange.X, datum.On(DatumRange.X, DatumRange.Y));
        var along = distributionType == DistributionType.Logarrithmic ? MathF.Log10(value / min) : value - min;
        // The logarithm of 0 or less is no measure; the scene stays as it is.
        if (float.IsFinite(along)) Apply(TargetRange.X + distributeK * along);
    }

    protected abstract void Apply(float measure);
}

/// <summary>Drives one axis of its own object.</summary>
public abstract class AxisDrive : RangeDrive
{
    public CommonDatum? myDatum;
    public AxisType refAxis;

    protected override CommonDatum? Datum() => myDatum;

    /// <summary>
    /// Vector3 is a struct: the change is made to a copy, which the caller must assign back to the
    /// object.
    /// </summary>
    protected Vector3 With(Vector3 measures, float measure)
    {
        measures[(int)refAxis] = measure;
        return measures;
    }
}

public sealed class CommonDatumDriveAngle : AxisDrive
{
    protected override void Apply(float measure) => Owner.LocalEuler = With(Owner.LocalEuler, measure);
}

public sealed class CommonDatumDrivePosition : AxisDrive
{
    protected override void Apply(float measure) => Owner.LocalPosition = With(Owner.LocalPosition, measure);
}

public sealed class CommonDatumDriveScale : AxisDrive
{
    public CommonDatumDriveScale() => drivingAnyTime = true;

    protected override void Apply(float measure) => Owner.LocalScale = With(Owner.LocalScale, measure);
}

public sealed class CommonFloatDriveAlpha : RangeDrive
{
    public CommonFloatDatum? myDatum;
    public Renderer? targetRenderer;

    private Color oriColor;

    protected override CommonDatum? Datum() => myDatum;

    protected override void OnWake()
    {
        base.OnWake();
        if (targetRenderer == null) targetRenderer = Owner.Get<Renderer>();
        // Remembered once on waking; Apply takes red, green and blue from here and only alpha from
        // the value.
        if (targetRenderer != null) oriColor = targetRenderer.SharedMaterial.Color;
    }

    protected override void Apply(float measure)
    {
        if (targetRenderer != null) targetRenderer.Material.Color = oriColor with { A = measure };
    }
}

public sealed class CommonFloatDriveLightIntensity : RangeDrive
{
    public CommonFloatDatum? myDatum;

    private Light? targetLight;

    protected override CommonDatum? Datum() => myDatum;

    protected override void Apply(float measure)
    {
        // Searched for again while none is found, so a light added later still gets driven.
        if (targetLight == null) targetLight = Owner.Get<Light>();
        if (targetLight != null) targetLight.Intensity = measure;
    }
}

/// <summary>Holds an animation at the place that the value says.</summary>
public sealed class CommonFloatDriveAnimator : RangeDrive
{
    public Animator? target;
    public CommonFloatDatum? myDatum;
    public Vector2 datumStartEnd;

    protected override CommonDatum? Datum() => myDatum;
    protected override Vector2 DatumRange => datumStartEnd;
    /// <summary>
    /// Normalized time: 0 is the start of the state and 1 its end.
    /// </summary>
    protected override Vector2 TargetRange => new(0, 1);

    protected override void OnWake()
    {
        if (target == null) Log.Info("必须为CommonFloatDriveAnimation脚本指定target（aniamtion）", this);
        base.OnWake();
    }

    protected override void Apply(float measure)
    {
        if (target == null || target.CurrentState() is not { } state) return;
        // Clamped, so a value beyond datumStartEnd holds the start or the end of the state.
        target.Play(state.Hash, 0, Math.Clamp(measure, 0, 1));
        // Without this the animation would play on from the place just set.
        target.Speed = 0;
        target.Advance(0);
    }
}
