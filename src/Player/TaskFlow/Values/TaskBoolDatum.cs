using Engine.Scenes;

namespace Player.TaskFlow;

public sealed class TaskBoolDatum : TaskDatum
{
    public bool rightValue = true;

    [Authored] public bool value { get; set { field = value; Version++; } }

    public override TaskDatumType datumType => TaskDatumType.BoolDatum;

    public override bool IsRight() => value == rightValue;

    public override string GetValueString() => value + unit;

    public override string GetRightValueString() => rightValue + unit;

    protected override void Take(string text) => value = text.ToLowerInvariant() is "true" or "1";

    protected override void TakeRight() => value = rightValue;

    internal override float On(float min, float max) => value ? max : min;
}
