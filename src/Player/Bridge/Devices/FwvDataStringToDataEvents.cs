using System.Globalization;
using Engine.Base;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>
/// Takes a device's line of values apart, such as "B:101|I:12,7|F:0.85|S:run,stop", and hands each value to the output of its
/// place. Values of a kind that a line does not name stay as they were.
/// </summary>
public sealed class FwvDataStringToDataEvents : FarWeaveBase
{
    public DispBoolToEvent?[] drivingEventByBools = [];
    public SceneEvent?[] drivingEventByInts = [], drivingEventByFloats = [], drivingEventByStrings = [];

    private string dataString = "";
    private readonly List<bool> resultBools = [];
    private readonly List<int> resultInts = [];
    private readonly List<float> resultFloats = [];
    private readonly List<string> resultStrings = [];

    public void StartTransData(string? dataString)
    {
        OnStartTransData();
        this.dataString = dataString ?? "";
        Parse();
        haveResultData = true;
        for (var i = 0; i < Math.Min(resultBools.Count, drivingEventByBools.Length); i++) transferring |= ValueHop.Show(drivingEventByBools[i], resultBools[i]);
        for (var i = 0; i < Math.Min(resultInts.Count, drivingEventByInts.Length); i++)
            if (drivingEventByInts[i] is { } driven) DriveEventWithInt(driven, resultInts[i], ref transferring);
        for (var i = 0; i < Math.Min(resultFloats.Count, drivingEventByFloats.Length); i++)
            if (drivingEventByFloats[i] is { } driven) DriveEventWithFloat(driven, resultFloats[i], ref transferring);
        for (var i = 0; i < Math.Min(resultStrings.Count, drivingEventByStrings.Length); i++)
            if (drivingEventByStrings[i] is { } driven) DriveEventWithString(driven, resultStrings[i], ref transferring);
    }

    public override void EndTransData()
    {
        base.EndTransData();
        Reset();
    }

    private void Parse()
    {
        var segments = dataString.Split('|');
        for (var at = 0; at < segments.Length; at++)
        {
            if (segments[at].Split(':') is not [var tag, var value]) continue;
            switch (tag.Trim().ToUpperInvariant())
            {
                case "B":
                    Fill(resultBools, value.Select(static sign => sign == '1'));
                    break;
                case "I":
                    Fill(resultInts, value.Split(',').Select((item, i) => int.TryParse(item, NumberStyles.Integer, CultureInfo.CurrentCulture, out var number) ? number : Wrong(at, i, "整数")));
                    break;
                case "F":
                    Fill(resultFloats, value.Split(',').Select((item, i) => float.TryParse(item, NumberStyles.Float | NumberStyles.AllowThousands, CultureInfo.CurrentCulture, out var number) ? number : Wrong(at, i, "小数")));
                    break;
                case "S":
                    Fill(resultStrings, value.Split(','));
                    break;
            }
        }
    }

    private static void Fill<T>(List<T> list, IEnumerable<T> values)
    {
        list.Clear();
        list.AddRange(values);
    }

    private int Wrong(int segment, int item, string kind)
    {
        Log.Info($"第{segment}个串口字符段的第{item}个数据解析为{kind}失败", this);
        return 0;
    }
}
