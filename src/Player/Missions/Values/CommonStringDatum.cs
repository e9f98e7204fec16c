/*
 * Holds a text and compares it exactly, case included, with a list of right texts; while that list
 * is empty, whatever was entered is right.
 */
using Engine.Scenes;

namespace Player.Missions;

public sealed class CommonStringDatum : CommonDatum
{
    private const string NotSet = "未设置";

    public List<string> rightValues = [];

    [Authored] public string value { get; set { field = value; Version++; } } = "";

    public override CommonDatumType datumType => CommonDatumType.StringDatum;

    public string GetValue() => value;

    public override bool IsRight() => rightValues.Count == 0 || rightValues.Contains(value);

    public override string GetValueString() => value + unit;

    protected override void Take(string text) => value = text;

    /// <summary>
    /// Takes the first right text, not a random one, so the order of rightValues matters.
    /// </summary>
    protected override void TakeRight() => value = rightValues.Count > 0 ? rightValues[0] : NotSet;

    protected override bool HasRightValues => rightValues.Count > 0;

    protected override string RightValues() => rightValues.Count > 0 ? string.Join(" 或 ", rightValues.Select(right => right + unit)) : NotSet;

    /// <summary>
    /// Text has no place on a scale, so drives get the lower end.
    /// </summary>
    internal override float On(float min, float max) => min;
}
