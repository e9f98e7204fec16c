using Player.Bridge;

namespace Player.AI;

/// <summary>Asks a service of artificial intelligence and counts what each request uses.</summary>
public abstract class ServiceConverter : AccessConverter, IFarweaveUsageStatsInfo
{
    protected internal const string TestText = "当前为测试模式，当你看到这个文本，说明你当前配置没问题，正确填入Farweave的URL、apiKey、Model便可正常输出，或者发布到Kestrio中进行运行";

    public FarweaveStatsInfoBase? GetFarweaveStatsInfoBase() => AIUsage();

    public string GetStatsInfoJson() => AIUsage().ToStatsInfoJson();

    public FarweaveStatsInfoForAIUsage AIUsage() => FarweaveStatsInfoForAIUsage.Ensure(this, ref farweaveStatsInfo);

    /// <summary>Ends a run whose request is counted by its session.</summary>
    /// <param name="error">Why it failed; none for a success.</param>
    protected void EndRequest(string? error = null)
    {
        AIUsage().CloseSession(error is null, error);
        EndRun();
    }
}
