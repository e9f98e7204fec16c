using System.Globalization;
using System.Numerics;
using Engine.Base;
using Engine.Scenes;

namespace Player.Missions;

public sealed class CommonFloatDatum : CommonDatum
{
    public List<float> rightValues = [];

    /// <summary>Counts when there are no single right values; both ends belong to it.</summary>
    public Vector2 rightInterval;

    /// <summary>0 to 4; any other number leaves a value as it comes.</summary>
    public int decimalPlacesCount = 1;

    [Authored] public float value { get; set { field = value; Version++; } }

    public override CommonDatumType datumType => CommonDatumType.FloatDatum;

    public float GetValue() => value;

    public void SetFloatValue(float to)
    {
        value = to;
        Note(Culture.Text(to));
    }

    // Right values are rounded as the learner's are, or one with more decimals could never be reached.
    public override bool IsRight() => IsRight(value);

    private bool IsRight(float number) => rightValues.Count > 0
        ? rightValues.Exists(right => Rounded(right) == Rounded(number))
        : number >= rightInterval.X && number <= rightInterval.Y;

    internal override bool? IsRightAt(float number) => IsRight(Rounded(number));

    public override string GetValueString() => Culture.Text(value) + unit;

    protected override void Take(string text) =>
        value = Rounded(float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var number) && float.IsFinite(number) ? number : 0);

    protected override void TakeRight()
    {
        if (rightValues.Count > 0)
        {
            value = Rounded(rightValues[Random.Shared.Next(rightValues.Count)]);
            return;
        }
        var picked = rightInterval.X + (rightInterval.Y - rightInterval.X) * Random.Shared.NextSingle();
        var rounded = Rounded(picked);
        // Rounding must not leave a narrow interval.
        value = rounded >= rightInterval.X && rounded <= rightInterval.Y ? rounded : picked;
    }

    protected override bool HasRightValues => rightValues.Count > 0 || rightInterval != default;

    protected override string RightValues() => rightValues.Count > 0
        ? string.Join(" 或 ", rightValues.Select(right => Culture.Text(right) + unit))
        : $"{Culture.Text(rightInterval.X)}{unit} - {Culture.Text(rightInterval.Y)}{unit}";

    internal override float On(float min, float max) => value;

    private float Rounded(float number) => decimalPlacesCount is >= 0 and <= 4 ? Culture.Round(number, decimalPlacesCount) : number;
}
