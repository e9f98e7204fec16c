namespace Player.Missions;

public enum CommonDatumType { BoolDatum, IntDatum, FloatDatum, StringDatum }

/// <summary>A value of a mission whose steps set and compare it.</summary>
public abstract class CommonDatum : Datum
{
    /// <summary>Said in place of the right values.</summary>
    public string rightStatusDesc = "";

    public abstract CommonDatumType datumType { get; }

    public sealed override string GetRightValueString() => string.IsNullOrEmpty(rightStatusDesc) ? RightValues() : rightStatusDesc;

    internal sealed override bool HasRightValue => !string.IsNullOrEmpty(rightStatusDesc) || HasRightValues;

    protected virtual bool HasRightValues => true;

    protected abstract string RightValues();
}
