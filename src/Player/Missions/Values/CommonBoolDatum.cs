using Engine.Scenes;

namespace Player.Missions;

public sealed class CommonBoolDatum : CommonDatum
{
    public bool rightValue = true;

    [Authored] public bool value { get; set { field = value; Version++; } }

    public override CommonDatumType datumType => CommonDatumType.BoolDatum;

    public bool GetValue() => value;

    public void SetBoolValue(bool to)
    {
        value = to;
        Note(to.ToString());
    }

    public override bool IsRight() => value == rightValue;

    public override string GetValueString() => value + unit;

    protected override void Take(string text) => value = text.ToLowerInvariant() is "true" or "1";

    protected override void TakeRight() => value = rightValue;

    protected override string RightValues() => rightValue + unit;

    internal override float On(float min, float max) => value ? max : min;
}
