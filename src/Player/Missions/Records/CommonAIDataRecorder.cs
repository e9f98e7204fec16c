using Engine.Scenes;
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

    /// <summary>The recorder of a resource, made at the first need.</summary>
    public static CommonAIDataRecorder? FindOrCreateForSrcRoot(SceneObject? root)
    {
        if (root == null) return null;
        if (Near<CommonAIDataRecorder>(root) is { } recorder) return recorder;
        return (Near<CommonMissionSrc>(root) is { } mission ? mission.Owner : root).Add<CommonAIDataRecorder>();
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
