using Engine.Base;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>One step of arithmetic: others set the operands, StartTransData hands the result on.</summary>
public abstract class FwvCal<T> : FarWeaveBase where T : struct
{
    public SceneEvent drivingEventByResult = new();

    private T value;

    private protected abstract T Result { get; }

    public virtual void StartTransData()
    {
        OnStartTransData();
        value = Result;
        transferring = ValueHop.Value(drivingEventByResult, value);
    }
}

public sealed class FwvCalPlusFloatsToFloat : FwvCal<float>
{
    public float augend, addend;

    public float Augend { get => augend; set => augend = value; }
    public float Addend { get => addend; set => addend = value; }

    private protected override float Result => addend + augend;

    public void SetAugend(float value) => augend = value;

    public void SetAddend(float value) => addend = value;
}

public sealed class FwvCalPlusIntsToInt : FwvCal<int>
{
    public int augend, addend;

    public int Augend { get => augend; set => augend = value; }
    public int Addend { get => addend; set => addend = value; }

    private protected override int Result => unchecked(addend + augend);

    public void SetAugend(int value) => augend = value;

    public void SetAddend(int value) => addend = value;
}

public sealed class FwvCalMinusFloatsToFloat : FwvCal<float>
{
    public float minuend, subtrahend;

    public float Minuend { get => minuend; set => minuend = value; }
    public float Subtrahend { get => subtrahend; set => subtrahend = value; }

    private protected override float Result => minuend - subtrahend;

    public void SetMinuend(float value) => minuend = value;

    public void SetSubtrahend(float value) => subtrahend = value;
}

public sealed class FwvCalMinusIntsToInt : FwvCal<int>
{
    public int minuend, subtrahend;

    public int Minuend { get => minuend; set => minuend = value; }
    public int Subtrahend { get => subtrahend; set => subtrahend = value; }

    private protected override int Result => unchecked(minuend - subtrahend);

    public void SetMinuend(int value) => minuend = value;

    public void SetSubtrahend(int value) => subtrahend = value;
}

public sealed class FwvCalMultiFloatsToFloat : FwvCal<float>
{
    public float multiplicand, multiplier = 10;

    public float Multiplicand { get => multiplicand; set => multiplicand = value; }
    public float Multiplier { get => multiplier; set => multiplier = value; }

    private protected override float Result => multiplicand * multiplier;

    public void SetMultiplicand(float value) => multiplicand = value;

    public void SetMultiplier(float value) => multiplier = value;
}

public sealed class FwvCalMultiIntsToInt : FwvCal<int>
{
    public int multiplicand, multiplier = 10;

    public int Multiplicand { get => multiplicand; set => multiplicand = value; }
    public int Multiplier { get => multiplier; set => multiplier = value; }

    private protected override int Result => unchecked(multiplicand * multiplier);

    public void SetMultiplicand(int value) => multiplicand = value;

    public void SetMultiplier(int value) => multiplier = value;
}

public sealed class FwvCalDivisionFloatsToFloat : FwvCal<float>
{
    public float dividend, divisor = 10;

    /// <summary>Takes the place of a divisor that is 0.</summary>
    public float divisorWhenZero;

    public float Dividend { get => dividend; set => dividend = value; }
    public float Divisor { get => divisor; set => divisor = value; }

    private protected override float Result => dividend / Used;

    private float Used => divisor == 0 ? divisorWhenZero : divisor;

    public void SetDividend(float value) => dividend = value;

    public void SetDivisor(float value) => divisor = value;

    public override void StartTransData()
    {
        if (Used == 0) Log.Error("FwvCalDivisionFloatsToFloatFarweave除数不能为0", source: this);
        else base.StartTransData();
    }
}
