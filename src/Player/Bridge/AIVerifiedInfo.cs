namespace Player.Bridge;

/// <summary>How much of one function of artificial intelligence may be used, and how much was.</summary>
public sealed class AIVerifiedInfo
{
    public AIFunctionType aiFunctionType;
    public string agentId = "", model = "";
    public int tokenInputAllocatedCount, tokenOutputAllocatedCount, tokenInputUsedCount, tokenOutputUsedCount;
    public DateTime expireTime;

    public int TokenAllocatedCount => tokenInputAllocatedCount + tokenOutputAllocatedCount;

    public int TokenUsedCount => tokenInputUsedCount + tokenOutputUsedCount;
}
