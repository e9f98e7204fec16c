/*
 * Holds a whole number and judges it against a list of right numbers or, if that is empty, an
 * interval. Learner's text enters through Take and the system's answer through TakeRight; both
 * write value, whose setter raises Version so that drives notice the change.
 */
using System.Globalization;
using Engine.Scenes;

namespace Player.Missions;

public sealed class CommonIntDatum : CommonDatum
{
    public List<int> rightValues = [];

    /// <summary>Counts when there are no single right values; both ends belong to it.</summary>
    public (int x, int y) RightInterval => ((int)rightInterval.X, (int)rightInterval.Y);
    /// <summary>
    /// RightInterval cuts both ends toward zero: 1.5 to 3.9 judges as 1 to 3.
    /// </summary>
    public System.Numerics.Vector2 rightInterval;

    [Authored] public int value { get; set { field = value; Version++; } }

    public override CommonDatumType datumType => CommonDatumType.IntDatum;

    public int GetValue() => value;

    public void SetIntValue(int to)
    {
        value = to;
        Note(to.ToString());
    }

    public override bool IsRight() => IsRight(value);

    private bool IsRight(int number) => rightValues.Count > 0 ? rightValues.Contains(number) : number >= RightInterval.x && number <= RightInterval.y;

    /// <summary>
    /// A half goes to the even neighbour: 2.5 is judged as 2.
    /// </summary>
    internal override bool? IsRightAt(float number) => IsRight((int)MathF.Round(number));

    public override string GetValueString() => value + unit;

    /// <summary>
    /// Text that is no int, such as "2.5", becomes 0.
    /// </summary>
    protected override void Take(string text) =>
        value = int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out var number) ? number : 0;

    protected override void TakeRight()
    {
        var (low, high) = RightInterval;
        // The upper bound is exclusive, hence + 1, added as a long so that int.MaxValue cannot
        // overflow.
        value = rightValues.Count > 0 ? rightValues[Random.Shared.Next(rightValues.Count)] : (int)Random.Shared.NextInt64(low, Math.Max(low, high) + 1L);
    }

    protected override bool HasRightValues => rightValues.Count > 0 || rightInterval != default;

    protected override string RightValues() => rightValues.Count > 0
        ? string.Join(" 或 ", rightValues.Select(right => right + unit))
        : $"{RightInterval.x}{unit} - {RightInterval.y}{unit}";

    internal override float On(float min, float max) => value;
}
