using System.Globalization;
using Engine.Scenes;

namespace Player.TaskFlow;

/// <summary>A whole number. Single values go before the interval, both ends of which belong to it.</summary>
public sealed class TaskIntDatum : TaskDatum
{
    public List<int> physicalValues = [], rightValues = [];
    public int physicalIntervalMin, physicalIntervalMax, rightIntervalMin, rightIntervalMax;

    [Authored] public int value { get; set { field = value; Version++; } }

    public override TaskDatumType datumType => TaskDatumType.IntDatum;

    public override bool IsRational() => IsAmong(physicalValues, physicalIntervalMin, physicalIntervalMax);

    public override bool IsRight() => IsAmong(rightValues, rightIntervalMin, rightIntervalMax);

    internal override bool? IsRightAt(float number) => IsAmong(rightValues, rightIntervalMin, rightIntervalMax, (int)MathF.Round(number));

    public override string GetValueString() => value + unit;

    internal override bool HasRightValue => rightValues.Count > 0 || (rightIntervalMin, rightIntervalMax) != default;

    public override string GetRightValueString() => rightValues.Count > 0
        ? Either(rightValues, right => right.ToString(CultureInfo.InvariantCulture))
        : $"{rightIntervalMin}{unit} - {rightIntervalMax}{unit}";

    protected override void Take(string text) =>
        value = int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out var number) ? number : 0;

    protected override void TakeRight() => value = rightValues.Count > 0
        ? rightValues[Random.Shared.Next(rightValues.Count)]
        : (int)Random.Shared.NextInt64(Math.Min(rightIntervalMin, rightIntervalMax), Math.Max(rightIntervalMin, rightIntervalMax) + 1L);

    internal override float On(float min, float max) => value;

    private bool IsAmong(List<int> values, int one, int other) => IsAmong(values, one, other, value);

    private static bool IsAmong(List<int> values, int one, int other, int number) =>
        values.Count > 0 ? values.Contains(number) : number >= Math.Min(one, other) && number <= Math.Max(one, other);
}
