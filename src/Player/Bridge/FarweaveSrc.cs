using Engine.Scenes;

namespace Player.Bridge;

/// <summary>A service of artificial intelligence that takes its access from outside.</summary>
public interface ISetAIAuth
{
    /// <param name="configJson">An object with url, apiKey and model.</param>
    void SetAuthInfo(string configJson);

    AIFunctionType GetAIFunctionType();

    /// <summary>The name under which the service is told its access: that of its class.</summary>
    string GetAIFarweaveType();
}

/// <summary>A component that counts how it is used.</summary>
public interface IFarweaveUsageStatsInfo
{
    FarweaveStatsInfoBase? GetFarweaveStatsInfoBase();

    string GetStatsInfoJson();
}

/// <summary>
/// Stands on the root of a resource with wired components: tells the services below it their access, holds what they may
/// use, and knows what they have used.
/// </summary>
public sealed class FarweaveSrc : Component
{
    /// <summary>What may be used; of several for one function only the first counts. A function without any has no limit.</summary>
    public List<AIVerifiedInfo> aiVerifiedInfos = [];

    /// <summary>Told of every finished request.</summary>
    [NotAuthored] public Action<AIRequestRecord>? onAIRequestRecordToSrcCallback;

    /// <summary>Told why a request was refused.</summary>
    [NotAuthored] public Action<string>? onAIRequestFailedCallback;

    private List<IFarweaveUsageStatsInfo>? farweaveUsageStatsInfos;
    private string mainSrcPath = "", mainSrcDir = "";

    private List<IFarweaveUsageStatsInfo> Counting => farweaveUsageStatsInfos ??= Owner.GetAllBelow<IFarweaveUsageStatsInfo>(inactiveToo: true);

    protected override void OnStart() => _ = Counting;

    /// <summary>Gives the access to all active services of that class.</summary>
    public void SetFarweaveAPIConfig(string type, string configJson)
    {
        foreach (var service in Owner.GetAllBelow<ISetAIAuth>())
            if (service.GetAIFarweaveType() == type) service.SetAuthInfo(configJson);
    }

    public bool IsVerified(AIFunctionType kind) => Allowance(kind) is not null;

    /// <summary>Whether something is left of both what goes in and what comes out.</summary>
    public bool IsRemainTokenEnough(AIFunctionType kind) => Allowance(kind) is { } allowance
        && allowance.tokenInputAllocatedCount > allowance.tokenInputUsedCount && allowance.tokenOutputAllocatedCount > allowance.tokenOutputUsedCount;

    public void RecordAIRequestStat(AIFunctionType kind, int promptTokens, int completionTokens, string modelId, string requestId)
    {
        if (Allowance(kind) is { } allowance)
        {
            allowance.tokenInputUsedCount += promptTokens;
            allowance.tokenOutputUsedCount += completionTokens;
        }
        onAIRequestRecordToSrcCallback?.Invoke(new(kind, promptTokens, completionTokens, modelId, requestId));
    }

    public void InvokeAIRequestFailedCallback(string message)
    {
        if (message.Length > 0) onAIRequestFailedCallback?.Invoke(message);
    }

    public FarweaveStatsInfoForAIUsage[] GetFarweaveStatsInfosOfAI() =>
        [.. Counting.Where(static counting => counting.IsAlive()).Select(static counting => counting.GetFarweaveStatsInfoBase()).OfType<FarweaveStatsInfoForAIUsage>()];

    public string GetTotalUsageStatsInfosJsonString() =>
        $$"""{"infos":[{{string.Join(',', Counting.Where(static counting => counting.IsAlive()).Select(static counting => counting.GetStatsInfoJson()))}}]}""";

    public string GetMainSrcPath() => mainSrcPath;

    /// <summary>The folder in which files are looked for that belong to the resource.</summary>
    public string GetMainDirPath() => mainSrcDir;

    public void SetMainSrcPath(string path) => (mainSrcPath, mainSrcDir) = (path, Path.GetDirectoryName(path) ?? "");

    private AIVerifiedInfo? Allowance(AIFunctionType kind) => aiVerifiedInfos.Find(allowance => allowance.aiFunctionType == kind);
}
