using System.Numerics;
using Engine.Base;
using Player.Judging;

namespace Player.Missions;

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
            distributionType = DistributionType.Linear;
        }
        if (distributionType == DistributionType.Logarrithmic && (min == 0 || max == 0 || min * max < 0))
            Log.Error(Owner.Name + "数据无效，对数分布的情况下数据区间的最小值和最大值都不能为0", source: this);
        else if (min == max)
            Log.Error(Owner.Name + "数据无效，需要区间值的数据显示组件不允许源数据的取值区间为一个点，即datumMinMax .x 和 datumMinMax.y不能相等", source: this);
        else minMaxIsEffect = true;
        var span = distributionType == DistributionType.Logarrithmic ? MathF.Log10(max / min) : max - min;
        distributeK = minMaxIsEffect ? (TargetRange.Y - TargetRange.X) / span : 0;
    }

    protected sealed override void Show(Datum datum)
    {
        if (!minMaxIsEffect) return;
        var (min, value) = (DatumRange.X, datum.On(DatumRange.X, DatumRange.Y));
        var along = distributionType == DistributionType.Logarrithmic ? MathF.Log10(value / min) : value - min;
        // The logarithm of 0 or less is no measure; the scene stays as it is.
        if (float.IsFinite(along)) Apply(TargetRange.X + distributeK * along);
    }

    protected abstract void Apply(float measure);
}
