using System.Globalization;
using System.Numerics;
using Engine.Base;
using Engine.Scenes;

namespace Player.TaskFlow;

/// <summary>A reading. Single values go before the interval, both ends of which belong to it.</summary>
public sealed class TaskFloatDatum : TaskDatum
{
    public List<float> physicalValues = [], rightValues = [];
    public Vector2 physicalInterval, rightInterval;

    [Authored] public float value { get; set { field = value; Version++; } }

    public override TaskDatumType datumType => TaskDatumType.FloatDatum;

    public override bool IsRational() => IsAmong(physicalValues, physicalInterval);

    public override bool IsRight() => IsAmong(rightValues, rightInterval);

    // Read from what is written, as a drag sets it.
    internal override bool? IsRightAt(float number) => IsAmong(rightValues, rightInterval, float.Parse(Culture.Text(number), CultureInfo.InvariantCulture));

    public override string GetValueString() => Culture.Text(value) + unit;

    internal override bool HasRightValue => rightValues.Count > 0 || rightInterval != default;

    public override string GetRightValueString() => rightValues.Count > 0
        ? Either(rightValues, Culture.Text)
        : $"{Culture.Text(rightInterval.X)}{unit} - {Culture.Text(rightInterval.Y)}{unit}";

    protected override void Take(string text) =>
        value = float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var number) && float.IsFinite(number) ? number : 0;

    protected override void TakeRight() => value = rightValues.Count > 0
        ? rightValues[Random.Shared.Next(rightValues.Count)]
        : float.Lerp(rightInterval.X, rightInterval.Y, Random.Shared.NextSingle());

    internal override float On(float min, float max) => value;

    private bool IsAmong(List<float> values, Vector2 interval) => IsAmong(values, interval, value);

    private static bool IsAmong(List<float> values, Vector2 interval, float number) =>
        values.Count > 0 ? values.Contains(number) : number >= MathF.Min(interval.X, interval.Y) && number <= MathF.Max(interval.X, interval.Y);
}
