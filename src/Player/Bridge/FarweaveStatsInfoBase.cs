using Engine.Base;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>How often a component was used and how long that took. The public fields are what reports contain.</summary>
public abstract class FarweaveStatsInfoBase
{
    public string unitObjectId, unitName;
    public int callCount, successCount, errorCount;

    /// <summary>In seconds, of successful calls only.</summary>
    public float lastResponseTime, totalResponseTime, averageResponseTime;
    public List<string> scenarios = [];

    private double startTime;

    protected FarweaveStatsInfoBase(Component unit)
    {
        (unitObjectId, unitName) = (unit.Owner.GetHashCode().ToString(), unit.Owner.Name);
        Initialize();
    }

    public virtual void Initialize()
    {
        callCount = successCount = errorCount = 0;
        lastResponseTime = totalResponseTime = averageResponseTime = 0;
        scenarios.Clear();
    }

    /// <summary>A call begins.</summary>
    public virtual void Start() => startTime = Time.Real;

    public virtual void Start(string scenario)
    {
        Start();
        scenarios.Add(scenario);
    }

    /// <summary>Counts a call that has succeeded.</summary>
    public virtual void Stats()
    {
        callCount++;
        successCount++;
        lastResponseTime = (float)(Time.Real - startTime);
        totalResponseTime += lastResponseTime;
        averageResponseTime = totalResponseTime / successCount;
    }

    /// <summary>Counts a call that has failed.</summary>
    public virtual void Fail()
    {
        callCount++;
        errorCount++;
    }

    public abstract string ToStatsInfoJson();
}
