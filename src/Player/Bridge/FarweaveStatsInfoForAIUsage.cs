using Engine.Files;
using Engine.Scenes;

namespace Player.Bridge;

public enum FwvAIDeployment { PublicCloud, Private, Hybrid, Local }

/// <summary>A model that has answered.</summary>
public sealed class FwvAIModelUsed
{
    public string model = "", version = "";
    public FwvAIDeployment deployment;
    public string provider = "";
}

/// <summary>
/// What a service of artificial intelligence has used. Each request is a session: it begins if the resource has something
/// left, notes what goes in and out, and is counted when it closes.
/// </summary>
public sealed class FarweaveStatsInfoForAIUsage : FarweaveStatsInfoBase
{
    private const int LongestRemark = 200;

    public FwvAIModelUsed[] modelsUsed = [];
    public int inputTokenCount, outputTokenCount;

    /// <summary>Why the last failed request failed.</summary>
    public string remark = "";

    private bool sessionOpen, sessionHasTokenUsage;
    private int sessionInputChars, sessionInputTokens, sessionOutputTokens;
    private string sessionModelId = "", sessionRequestId = "";
    private FarweaveSrc? farweaveSrc;

    /// <summary>Counts a request for the resource, which may be gone when it ends.</summary>
    private Action<AIFunctionType, int, int, string, string>? count;
    private AIFunctionType? aiFunctionType;

    public FarweaveStatsInfoForAIUsage(Component host) : base(host) => BindHost(host);

    /// <summary>The statistics that a service keeps in its own field, made at the first need.</summary>
    public static FarweaveStatsInfoForAIUsage Ensure(Component host, ref FarweaveStatsInfoBase? slot)
    {
        if (slot is not FarweaveStatsInfoForAIUsage usage) slot = usage = new(host);
        else usage.BindHost(host);
        return usage;
    }

    /// <summary>Looks for what was not known yet: the resource above the service, and what the service does.</summary>
    public void BindHost(Component? host)
    {
        if (host == null) return;
        if (farweaveSrc == null && host.Owner.GetAbove<FarweaveSrc>() is var found && found != null) (farweaveSrc, count) = (found, found.RecordAIRequestStat);
        var service = host as ISetAIAuth;
        if (!service.IsAlive()) service = host.Owner.Get<ISetAIAuth>();
        if (aiFunctionType is null && service.IsAlive()) aiFunctionType = service.GetAIFunctionType();
    }

    /// <returns>False if nothing is left; then no session is open.</returns>
    public bool BeginSession(string? scenario)
    {
        if (sessionOpen) return true;
        if (farweaveSrc != null && aiFunctionType is { } kind && farweaveSrc.IsVerified(kind) && !farweaveSrc.IsRemainTokenEnough(kind))
        {
            farweaveSrc.InvokeAIRequestFailedCallback("当前数据Farweave没有足够的token，无法进行请求");
            return false;
        }
        if (!string.IsNullOrEmpty(scenario) && !scenarios.Contains(scenario)) scenarios.Add(scenario);
        Start();
        sessionInputChars = sessionInputTokens = sessionOutputTokens = 0;
        sessionHasTokenUsage = false;
        sessionOpen = true;
        sessionModelId = sessionRequestId = "";
        return true;
    }

    public void NoteInputText(string? text)
    {
        if (sessionOpen) sessionInputChars += text?.Length ?? 0;
    }

    /// <summary>A streamed answer may tell its usage several times, each time the whole.</summary>
    public void NoteTokenUsage(int inputTokens, int outputTokens)
    {
        if (!sessionOpen) return;
        sessionHasTokenUsage = true;
        sessionInputTokens = Math.Max(sessionInputTokens, inputTokens);
        sessionOutputTokens = Math.Max(sessionOutputTokens, outputTokens);
    }

    public void NoteRequestId(string? requestId)
    {
        if (sessionOpen && !string.IsNullOrEmpty(requestId)) sessionRequestId = requestId;
    }

    public void NoteSessionModel(string? modelId)
    {
        if (sessionOpen && !string.IsNullOrEmpty(modelId)) sessionModelId = modelId;
    }

    /// <summary>Lists the model that answers; "qwen-plus" is the model "qwen" in its version "plus".</summary>
    public void RememberModel(string? modelId, string? fallbackModel)
    {
        var id = string.IsNullOrEmpty(modelId) ? fallbackModel : modelId;
        if (string.IsNullOrEmpty(id)) return;
        var dash = id.IndexOf('-');
        if (dash > 0 && dash < id.Length - 1) RememberModel(id, id[..dash], id[(dash + 1)..]);
        else RememberModel(id, id, "");
    }

    public void RememberModel(string id, string model, string version)
    {
        NoteSessionModel(id);
        if (Array.Exists(modelsUsed, used => used.model == model && used.version == version)) return;
        modelsUsed = [.. modelsUsed, new() { model = model, version = version, deployment = FwvAIDeployment.PublicCloud, provider = "阿里云" }];
    }

    /// <summary>Counts the request. Where the service has told no usage, the letters of the question count.</summary>
    public void CloseSession(bool success, string? error)
    {
        if (!sessionOpen) return;
        sessionOpen = false;
        var prompt = Math.Max(0, sessionHasTokenUsage ? sessionInputTokens : sessionInputChars);
        var completion = Math.Max(0, sessionOutputTokens);
        inputTokenCount += prompt;
        outputTokenCount += completion;
        if (aiFunctionType is { } kind) count?.Invoke(kind, prompt, completion, sessionModelId, sessionRequestId);
        if (success)
        {
            Stats();
            return;
        }
        Fail();
        if (!string.IsNullOrEmpty(error)) remark = error[..Math.Min(error.Length, LongestRemark)];
    }

    public override string ToStatsInfoJson() => Json.Write(this);
}
