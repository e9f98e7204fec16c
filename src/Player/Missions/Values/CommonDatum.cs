using Engine.Scenes;

namespace Player.Missions;

public enum CommonDatumType { BoolDatum, IntDatum, FloatDatum, StringDatum }

/// <summary>A value of the experiment: a switch, a reading, an answer; with what counts as right, and all that was done to it.</summary>
public abstract class CommonDatum : Component
{
    /// <summary>Its key in the mission; the object's name if not set.</summary>
    public string id = "";
    public string showName = "", unit = "";

    /// <summary>Said in place of the right values.</summary>
    public string rightStatusDesc = "";

    /// <summary>Triggers that put a value right say so.</summary>
    public bool showTipsAfterSettingRightValue = true;

    public string OperationRecord { get; private set; } = "";
    public bool ValueBeSet { get; private set; }
    public abstract CommonDatumType datumType { get; }

    /// <summary>Counts changes, so that what shows the value need not look at it every frame.</summary>
    internal int Version { get; set; }

    /// <summary>The value on a scale from min to max.</summary>
    internal abstract float On(float min, float max);

    /// <summary>The mission wakes first and may ask before this has.</summary>
    internal string Key => id.Length > 0 ? id : Owner.Name;

    protected override void OnWake() => id = Key;

    /// <summary>Takes a value as the learner's doing.</summary>
    public void SetValue(string text)
    {
        Take(text);
        Note(text);
        ValueBeSet = true;
    }

    /// <summary>Takes a value, and notes it only if asked to: while a part is dragged, not every frame counts.</summary>
    internal void SetValue(string text, bool recordOperation)
    {
        Take(text);
        if (recordOperation) Note(text);
    }

    /// <summary>The system puts the value right.</summary>
    public void SetRightValue()
    {
        TakeRight();
        OperationRecord += $"被系统自动设置为：{GetRightValueString()} {unit}；";
        ValueBeSet = true;
    }

    public abstract bool IsRight();

    /// <summary>The value with its unit.</summary>
    public abstract string GetValueString();

    public string GetRightValueString() => string.IsNullOrEmpty(rightStatusDesc) ? RightValues() : rightStatusDesc;

    protected abstract void Take(string text);

    protected abstract void TakeRight();

    protected abstract string RightValues();

    protected void Note(string text) => OperationRecord += $"{showName}被操作为：{text} {unit}；";
}
