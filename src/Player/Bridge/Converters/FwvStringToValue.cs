using System.Globalization;
using System.Runtime.CompilerServices;
using Engine.Base;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>Reads a value out of a text. A text that holds none is logged and drives nothing.</summary>
public abstract class FwvStringToValue<T> : FarWeaveBase where T : struct
{
    public SceneEvent drivingEventByOut = new();

    private T result;
    private string source = "";

    private protected abstract string Kind { get; }

    private protected abstract bool TryRead(string text, out T value);

    public void StartTransData(string? text)
    {
        if (string.IsNullOrEmpty(text))
        {
            Log.Warn($"{RuntimeHelpers.GetHashCode(Owner)}物体{Owner.Name}的{GetType().Name}脚本启动传入空字符串，Farweave中断", this);
            return;
        }
        OnStartTransData();
        source = text;
        haveResultData = TryRead(source, out result);
        if (haveResultData) drivenByFirstDatum = ValueHop.Value(drivingEventByOut, result);
        else Log.Error($"字符串转换成{Kind}失败", source: this);
    }
}

public sealed class FwvStringToBool : FwvStringToValue<bool>
{
    private protected override string Kind => "布尔值";

    private protected override bool TryRead(string text, out bool value) => bool.TryParse(text, out value);
}

public sealed class FwvStringToFloat : FwvStringToValue<float>
{
    private protected override string Kind => "小数";

    private protected override bool TryRead(string text, out float value) => Numbers.TryRead(text, out value);
}

public sealed class FwvStringToInt : FwvStringToValue<int>
{
    private protected override string Kind => "整数";

    private protected override bool TryRead(string text, out int value) => int.TryParse(text, NumberStyles.Integer, CultureInfo.CurrentCulture, out value);
}
