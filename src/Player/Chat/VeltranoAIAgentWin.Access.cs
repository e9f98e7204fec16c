using System.Security.Cryptography;
using System.Text.Json;
using Engine.Base;
using Engine.Files;
using Engine.Scenes;
using Player.AI;
using Player.Core;
using Player.CourseModel;
using Player.Hub;

namespace Player.Chat;

// Who answers: the assistant of an entry, whose address and key the platform server has enciphered.
public sealed partial class VeltranoAIAgentWin
{
    /// <summary>What an agent's address has behind the root of its service. The settings may name another service than the platform, such as that of the samples.</summary>
    private const string AgentPath = "/api/v1/apps";

    [Part("Agent")] public FwvQStringToAStringStreamByAliAgent fwvQStringToAStringStreamByAliAgent = null!;
    [Part("Chat")] public FwvQStringToAStringStreamByAli fwvQStringToAStringStreamByAli = null!;

    /// <summary>The entry whose assistant answers.</summary>
    private QVSrcCell? curQVSrcCell;

    /// <summary>As they came: address and key enciphered.</summary>
    private string aiAgentUrl = "", aiAgentAPIKey = "", aiAgentsModel = "";
    private bool curAIIsAgent;

    private StreamedChatConverter Answering => curAIIsAgent ? fwvQStringToAStringStreamByAliAgent : fwvQStringToAStringStreamByAli;

    public bool InitializeAIAgent(QVSrcCell entry)
    {
        curQVSrcCell = entry;
        return InitializeAIAgent(entry.ID, entry.AIAgentUrl, entry.AIAgentAPIKey, entry.AIAgentModel);
    }

    public bool InitializeAIAgent(string sourceId, string configuration)
    {
        // What is opened again has its figure, and its record of what was asked.
        if (ActiveSrcListManager.Instance is var hub && hub != null && hub.activeSrcCellList.Find(open => open.ID == sourceId) is { } entry) curQVSrcCell = entry;
        var json = Json.TryParse(configuration, out var read) ? read : default;
        return InitializeAIAgent(sourceId, json["url"].Text, json["apiKey"].Text, json["model"].Text);
    }

    public bool InitializeAIAgent(string sourceId, string? url, string? key, string? model)
    {
        (aiAgentUrl, aiAgentAPIKey, aiAgentsModel) = (url ?? "", key ?? "", model ?? "");
        if (aiAgentUrl.Length == 0 || aiAgentAPIKey.Length == 0)
        {
            Log.Info("不需要初始化智能体参数", this);
            return false;
        }
        try
        {
            var access = AgentAccess.Decipher(sourceId, aiAgentUrl, aiAgentAPIKey, aiAgentsModel);
            curAIIsAgent = access.url.Contains(AgentPath, StringComparison.OrdinalIgnoreCase);
            Answering.SetAuthInfo(Json.Write(access));
            return true;
        }
        catch (Exception e) when (e is FormatException or CryptographicException or JsonException)
        {
            TipsWinManager.Tell("初始化智能体参数失败:" + e.Message, TipsKind.Error);
            return false;
        }
    }

    /// <summary>Forgets who answers, and who speaks.</summary>
    public void ResetAIAgent()
    {
        aiAgentUrl = aiAgentAPIKey = aiAgentsModel = "";
        var nothing = Json.Write(new AgentAccess());
        Answering.SetAuthInfo(nothing);
        fwvStringToSoundStreamByAliCosy.SetAuthInfo(nothing);
        CloseWindow();
    }
}
