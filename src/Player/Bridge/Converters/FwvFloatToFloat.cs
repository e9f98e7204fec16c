using System.Numerics;
using Engine.Base;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>The curve between two ranges: a straight line, a power, exponentials and logarithms of three bases.</summary>
public enum DistributionType { Linear, Power, Exp10, Exp2, ExpE, Log10, Log2, Ln }

/// <summary>Maps a number from one range to another, along a curve that meets both ends.</summary>
public sealed class FwvFloatToFloat : FarWeaveBase
{
    private float value;

    /// <summary>The number that becomes the start of the other range, and the one that becomes its end.</summary>
    public Vector2 startEndOfInputArea, startEndOfOutputArea;

    private double a, c;
    private bool? minMaxIsEffect;

    public DistributionType distributionType;

    /// <summary>Refuses numbers outside the range.</summary>
    public bool limitInInputArea = true;

    public SceneEvent drivingEventByFloatOut = new(), drivingEventWhenWrongFloatIn = new();

    private bool haveDriven;

    /// <summary>The base of the exponentials and logarithms.</summary>
    private double Base => distributionType switch
    {
        DistributionType.Exp2 or DistributionType.Log2 => 2,
        DistributionType.ExpE or DistributionType.Ln => Math.E,
        _ => 10,
    };

    private bool IsLogarithm => distributionType is DistributionType.Log10 or DistributionType.Log2 or DistributionType.Ln;

    public override void Initialize()
    {
        base.Initialize();
        // A value may have come before.
        minMaxIsEffect ??= FindCurve();
    }

    public void StartTransData(float value)
    {
        if (!(minMaxIsEffect ??= FindCurve()))
        {
            Log.Error(Owner.Name + "物体的FwvFloatToFloat脚本的输入/输出区间无效，无法转换", source: this);
            return;
        }
        if (limitInInputArea && !(value >= startEndOfInputArea.X && value <= startEndOfInputArea.Y))
        {
            drivingEventWhenWrongFloatIn.Invoke();
            return;
        }
        OnStartTransData();
        this.value = value;
        haveResultData = true;
        DriveEventWithFloat(drivingEventByFloatOut, Map(this.value), ref haveDriven);
    }

    private bool FindCurve()
    {
        double x0 = startEndOfInputArea.X, x1 = startEndOfInputArea.Y, y0 = startEndOfOutputArea.X, y1 = startEndOfOutputArea.Y;
        var problem = IsLogarithm && (x0 == 0 || x1 == 0) ? "数据无效，对数分布的情况下数据区间的最小值和最大值都不能为0"
            : x0 == x1 ? "数据无效，需要区间值的数据显示组件不允许源数据的取值区间为一个点，即inputMinMax .x 和 inputMinMax.y不能相等" : "";
        if (problem.Length > 0)
        {
            Log.Error(Owner.Name + problem, source: this);
            return false;
        }
        if (distributionType == DistributionType.Linear) (a, c) = ((y1 - y0) / (x1 - x0), y0);
        else if (distributionType == DistributionType.Power)
        {
            a = Math.Log(y1 / y0) / Math.Log(x1 / x0);
            c = y0 / Math.Pow(x0, a);
        }
        else if (IsLogarithm)
        {
            var (log0, log1) = (Logarithm(x0), Logarithm(x1));
            (a, c) = (Math.Pow(Base, (y0 * log1 - y1 * log0) / (y1 - y0)), (y1 - y0) / (log1 - log0));
        }
        else
        {
            a = Logarithm(y1 / y0) / (x1 - x0);
            c = y0 / Math.Pow(Base, a * x0);
        }
        return true;
    }

    private float Map(double v) => (float)(distributionType switch
    {
        DistributionType.Linear => c + a * (v - startEndOfInputArea.X),
        DistributionType.Power => c * Math.Pow(v, a),
        _ => IsLogarithm ? c * Logarithm(a * v) : c * Math.Pow(Base, a * v),
    });

    private double Logarithm(double v) => Math.Log(v) / Math.Log(Base);
}
