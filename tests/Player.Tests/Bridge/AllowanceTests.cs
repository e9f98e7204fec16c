using Engine.Scenes;
using Player.Bridge;

namespace Player.Tests.Bridge;

/// <summary>What a resource may use of services, and what it reports.</summary>
public sealed class AllowanceTests : PlayerTest
{
    private sealed class Chat : FarWeaveBase, ISetAIAuth, IFarweaveUsageStatsInfo
    {
        public string Access = "";

        public FarweaveStatsInfoForAIUsage Usage => FarweaveStatsInfoForAIUsage.Ensure(this, ref farweaveStatsInfo);

        public void SetAuthInfo(string configJson) => Access += configJson;
        public AIFunctionType GetAIFunctionType() => AIFunctionType.LLM;
        public string GetAIFarweaveType() => nameof(Chat);
        public FarweaveStatsInfoBase? GetFarweaveStatsInfoBase() => farweaveStatsInfo;
        public string GetStatsInfoJson() => Usage.ToStatsInfoJson();
    }

    private readonly FarweaveSrc host = new SceneObject("resource").Add<FarweaveSrc>();
    private readonly Chat chat;
    private readonly List<AIRequestRecord> records = [];
    private readonly List<string> refusals = [];

    public AllowanceTests()
    {
        chat = new SceneObject("chat", new SceneObject("inside", host.Owner)).Add<Chat>();
        host.onAIRequestRecordToSrcCallback = records.Add;
        host.onAIRequestFailedCallback = refusals.Add;
    }

    [Theory]
    [InlineData(1, 1, true)]
    [InlineData(1, 0, false)]
    [InlineData(0, 1, false)]
    public void ARequestNeedsSomethingLeftOfBothSides(int input, int output, bool allowed)
    {
        host.aiVerifiedInfos.Add(new() { aiFunctionType = AIFunctionType.TTS });
        host.aiVerifiedInfos.Add(new() { aiFunctionType = AIFunctionType.LLM, tokenInputAllocatedCount = 10 + input, tokenInputUsedCount = 10, tokenOutputAllocatedCount = output });
        host.aiVerifiedInfos.Add(new() { aiFunctionType = AIFunctionType.LLM, tokenInputAllocatedCount = 99, tokenOutputAllocatedCount = 99 });
        Assert.Equal(allowed, chat.Usage.BeginSession("问答"));
        Assert.Equal(allowed ? [] : ["当前数据Farweave没有足够的token，无法进行请求"], refusals);
        Assert.Equal(allowed ? ["问答"] : [], chat.Usage.scenarios);
    }

    [Fact]
    public void WithoutAnAllowanceEverythingIsAllowedAndReported()
    {
        var usage = chat.Usage;
        Assert.True(usage.BeginSession("问答"));
        usage.NoteInputText("你好");
        Assert.True(usage.BeginSession("again")); // the same session
        usage.RememberModel("", "qwen-plus");
        usage.NoteRequestId("r1");
        usage.CloseSession(true, null);

        usage.BeginSession("问答");
        usage.NoteInputText("你好");
        usage.NoteTokenUsage(10, 3);
        usage.NoteTokenUsage(25, 2); // a streamed answer tells it again and again
        foreach (var id in (string[])["qwen-plus", "-odd", "odd-"]) usage.RememberModel(id, "");
        usage.CloseSession(false, new('x', 300));
        usage.CloseSession(true, null); // closed already

        Assert.Equal([(2, 0, 2, "qwen-plus", "r1"), (25, 3, 28, "odd-", "")],
            records.Select(record => (record.PromptTokens, record.CompletionTokens, record.TotalTokens, record.ModelId, record.RequestId)));
        Assert.Equal((2, 1, 1, 200), (usage.callCount, usage.successCount, usage.errorCount, usage.remark.Length));
        Assert.Equal(["qwen|plus", "-odd|", "odd-|"], usage.modelsUsed.Select(used => $"{used.model}|{used.version}"));
        Assert.Same(usage, Assert.Single(host.GetFarweaveStatsInfosOfAI()));
    }

    [Fact]
    public void OnlyTheFirstAllowanceOfAKindIsCharged()
    {
        for (var i = 0; i < 2; i++) host.aiVerifiedInfos.Add(new() { tokenInputAllocatedCount = 5, tokenOutputAllocatedCount = 5 });
        host.RecordAIRequestStat(AIFunctionType.LLM, 7, 1, "", "");
        host.RecordAIRequestStat(AIFunctionType.ASR, 100, 100, "", "");
        Assert.Equal([8, 0], host.aiVerifiedInfos.Select(allowance => allowance.TokenUsedCount));
    }

    [Fact]
    public void AccessGoesToActiveServicesOfExactlyThatType()
    {
        host.SetFarweaveAPIConfig("chat", "a");
        host.SetFarweaveAPIConfig("Chat", "b");
        chat.Owner.Parent!.Active = false;
        host.SetFarweaveAPIConfig("Chat", "c");
        Assert.Equal("b", chat.Access);
    }

    [Fact]
    public void TheWholeReportIsOneObjectWithFieldsInTheirOrder()
    {
        Assert.Equal("""{"infos":[]}""", new SceneObject().Add<FarweaveSrc>().GetTotalUsageStatsInfosJsonString());
        chat.Usage.RememberModel("qwen-plus", null);
        Assert.Equal($$$"""{"infos":[{"unitObjectId":"{{{chat.Usage.unitObjectId}}}","unitName":"chat","callCount":0,"successCount":0,"errorCount":0,"lastResponseTime":0,"totalResponseTime":0,"averageResponseTime":0,"scenarios":[],"modelsUsed":[{"model":"qwen","version":"plus","deployment":0,"provider":"阿里云"}],"inputTokenCount":0,"outputTokenCount":0,"remark":""}]}""",
            host.GetTotalUsageStatsInfosJsonString());
    }
}
