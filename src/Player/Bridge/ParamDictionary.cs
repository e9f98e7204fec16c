using System.Globalization;
using Engine.Base;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>
/// Names with values that all parts of the bridge share, whatever scene they are in, as long as the program runs. Each stranger's
/// lesson has a table of its own: it would otherwise decide steps of the next one.
/// </summary>
public sealed class ParamDictionary
{
    public static readonly Dictionary<string, string> paramDictionary = new(StringComparer.Ordinal);

    public static ParamDictionary Instance { get; } = new(paramDictionary);

    private readonly Dictionary<string, string> values;

    private ParamDictionary(Dictionary<string, string> values) => this.values = values;

    /// <summary>The table that a component writes to and reads.</summary>
    internal static ParamDictionary Of(Component asking)
    {
        var (origin, strangers) = (asking.Owner.Origin, Owners.Of<Strangers>().Tables);
        if (Fence.IsFree(origin)) return Instance;
        return strangers.TryGetValue(origin, out var own) ? own : strangers[origin] = new(new(StringComparer.Ordinal));
    }

    private sealed class Strangers
    {
        public readonly Dictionary<string, ParamDictionary> Tables = [];
    }

    /// <param name="record">A key, "|" and its value.</param>
    public void RecordParam(string record)
    {
        var parts = record.Split('|');
        if (parts.Length == 2) values[parts[0]] = parts[1];
        else Log.Error($"传入ParamDictionary的数据{record}不合法,应该由两段字符串{(parts.Length < 2 ? "通过“|”字符" : "")}连接而成，如KeyXXX|ValueYYY");
    }

    public int GetIntParam(string key)
    {
        if (!values.TryGetValue(key, out var text)) return -9999;
        if (int.TryParse(text, NumberStyles.Integer, CultureInfo.CurrentCulture, out var value)) return value;
        Log.Error($"参数字典中该键({key})对应的值不是整数类型");
        return 0;
    }

    public float GetFloatParam(string key)
    {
        if (!values.TryGetValue(key, out var text))
        {
            Log.Error("参数字典中不包含指定键值" + key);
            return -9999.9f;
        }
        if (Numbers.TryRead(text, out var value)) return value;
        Log.Error($"参数字典中该键({key})对应的值不是浮点数类型");
        return 0;
    }

    public string? GetStringParam(string key) => values.GetValueOrDefault(key);

    public void Reset() => values.Clear();
}
