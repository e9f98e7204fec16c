using Engine.Scenes;

namespace Player.TaskFlow;

/// <summary>A text or a chosen answer. Without right values none is right.</summary>
public sealed class TaskStringDatum : TaskDatum
{
    public List<string> rightValues = [];

    [Authored] public string value { get; set { field = value; Version++; } } = "";

    public override TaskDatumType datumType => TaskDatumType.StringDatum;

    public override void SetRightValue()
    {
        if (rightValues.Count > 0) base.SetRightValue();
    }

    public override bool IsRight() => rightValues.Contains(value);

    public override string GetValueString() => value + unit;

    internal override bool HasRightValue => rightValues.Count > 0;

    public override string GetRightValueString() => Either(rightValues, right => right);

    protected override void Take(string text) => value = text;

    protected override void TakeRight() => value = rightValues[Random.Shared.Next(rightValues.Count)];

    internal override float On(float min, float max) => min;
}
