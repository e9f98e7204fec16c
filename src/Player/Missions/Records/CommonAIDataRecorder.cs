using Engine.Scenes;
using Player.Bridge;
using Player.CourseModel.Records;

namespace Player.Missions;

/// <summary>One model that was asked, and where it runs.</summary>
public sealed record AIModelInfo(string model = "", string version = "", string deployment = "", string provider = "");

/// <summary>Counts how a resource uses artificial intelligence; the national experiment platform wants to know.</summary>
public sealed class CommonAIDataRecorder : Component
{
    public const string DeploymentPublicCloud = "公有云服务", DeploymentPrivate = "私有化部署", DeploymentHybrid = "混合服务", DeploymentLocal = "本地运行";

    private readonly List<AIModelInfo> models = [];
    private readonly List<string> scenarios = [];
    private int calls, inputTokens, outputTokens;
    private string remarks = "";
    private FarweaveSrc? farweaveSrc;
    private bool farweaveStatsPulled;

    /// <summary>The recorder of a resource, made at the first need.</summary>
    public static CommonAIDataRecorder? FindOrCreateForSrcRoot(SceneObject? root)
    {
        if (root == null) return null;
        if (Near<CommonAIDataRecorder>(root) is { } recorder) return recorder;
        var host = Near<FarweaveSrc>(root) is { } bridge ? bridge.Owner : Near<CommonMissionSrc>(root) is { } mission ? mission.Owner : root;
        return host.Add<CommonAIDataRecorder>();
    }

    /// <summary>What a record says of it.</summary>
    /// <param name="goesOn">The run has not ended: what wired services have used is taken in only once.</param>
    internal static ILabAIData Tell(SceneObject resource, bool goesOn)
    {
        var recorder = FindOrCreateForSrcRoot(resource)!;
        if (!goesOn) recorder.StatsFarweaveAIUsage();
        return recorder.ToILabAIData();
    }

    /// <summary>How people read where a model runs.</summary>
    public static string DeploymentFromEnum(FwvAIDeployment deployment) => deployment switch
    {
        FwvAIDeployment.PublicCloud => DeploymentPublicCloud,
        FwvAIDeployment.Private => DeploymentPrivate,
        FwvAIDeployment.Hybrid => DeploymentHybrid,
        _ => DeploymentLocal,
    };

    /// <summary>Adds what the wired services of the resource have used; only the first time, since they count on by themselves.</summary>
    public void StatsFarweaveAIUsage()
    {
        if (farweaveStatsPulled) return;
        if (farweaveSrc == null) farweaveSrc = Near<FarweaveSrc>(Owner);
        if (farweaveSrc == null) return;
        foreach (var used in farweaveSrc.GetFarweaveStatsInfosOfAI()) MergeFarweaveAIUsage(used);
        farweaveStatsPulled = true;
    }

    public void MergeFarweaveAIUsage(FarweaveStatsInfoForAIUsage? used)
    {
        if (used is null) return;
        calls += Math.Max(0, used.callCount);
        inputTokens += Math.Max(0, used.inputTokenCount);
        outputTokens += Math.Max(0, used.outputTokenCount);
        foreach (var model in used.modelsUsed) AddNew(models, new(model.model, model.version, DeploymentFromEnum(model.deployment), model.provider));
        foreach (var scenario in used.scenarios)
            if (!string.IsNullOrEmpty(scenario)) AddNew(scenarios, scenario);
    }

    /// <summary>Counts one answered question.</summary>
    public void RecordCall(string? model, string? version, string? deployment, string? scenario, int inputTokenCount, int outputTokenCount, string? provider, string? remark)
    {
        calls++;
        inputTokens += Math.Max(0, inputTokenCount);
        outputTokens += Math.Max(0, outputTokenCount);
        AddNew(models, new(string.IsNullOrEmpty(model) ? "unknown" : model, version ?? "", string.IsNullOrEmpty(deployment) ? DeploymentPublicCloud : deployment, provider ?? ""));
        if (!string.IsNullOrEmpty(scenario)) AddNew(scenarios, scenario);
        if (string.IsNullOrEmpty(remark) || remarks.Contains(remark, StringComparison.Ordinal)) return;
        remarks += remarks.Length > 0 ? "；" + remark : remark;
    }

    public ILabAIData ToILabAIData() => new()
    {
        ai_call_count = calls,
        ai_models_used = [.. models.Select(used => new ILabAIModel { model = used.model, version = used.version, deployment = used.deployment, provider = used.provider })],
        ai_usage_scenarios = [.. scenarios],
        ai_input_token_count = inputTokens,
        ai_output_token_count = outputTokens,
        ai_remark = remarks,
    };

    private static T? Near<T>(SceneObject root) where T : Component => root.GetBelow<T>(inactiveToo: true) is { } found ? found : root.GetAbove<T>();

    private static void AddNew<T>(List<T> list, T item)
    {
        if (!list.Contains(item)) list.Add(item);
    }
}
