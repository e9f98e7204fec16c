using Engine.Base;

namespace Player.Bridge;

/// <summary>What one request to a service of artificial intelligence has used.</summary>
public sealed class AIRequestRecord(AIFunctionType kind, int promptTokens, int completionTokens, string modelId, string requestId)
{
    public AIFunctionType AIFunctionType = kind;
    public int PromptTokens = promptTokens, CompletionTokens = completionTokens, TotalTokens = promptTokens + completionTokens;
    public string ModelId = modelId, RequestId = requestId;
    public DateTime Timestamp = Time.LocalNow;
}
