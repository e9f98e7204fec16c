using Engine.Base;

namespace Player.Missions;

// The values that steps set and compare.
public sealed partial class CommonMissionSrc
{
    private readonly Dictionary<string, CommonDatum> dicIDtoCommonDatum = [];

    /// <summary>In the order in which reports show them.</summary>
    public List<CommonDatum> commonDatumsList { get; } = [];

    public void RegDatum(CommonDatum datum)
    {
        commonDatumsList.Add(datum);
        if (!dicIDtoCommonDatum.TryAdd(datum.Key, datum))
        {
            Log.Info($"字典中已经包含id为{datum.Key}的物体", this);
            dicIDtoCommonDatum[datum.Key] = datum;
        }
    }

    public CommonDatum? FindDatum(string id)
    {
        if (dicIDtoCommonDatum.TryGetValue(id, out var datum)) return datum;
        Log.Info($"任务中不包含该项数据{id};", this);
        return null;
    }
}
