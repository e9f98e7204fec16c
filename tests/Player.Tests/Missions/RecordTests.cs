using Engine.Scenes;
using Player.Bridge;
using Player.Core;
using Player.CourseModel.Records;
using Player.Missions;

namespace Player.Tests.Missions;

public sealed class RecordTests : MissionTest
{
    private static CommonOpDataContainer Run(ExtServer server)
    {
        new Engine.Scenes.SceneObject("Settings").Add<SystemSetting>().extServer = server;
        (SystemSetting.userAcount, SystemSetting.userName) = ("s01", "李明");
        var mission = Mission(strict: false, step => step.fullScoreOfStep = 30, ["a", "b"], ["c"]);
        mission.AddSrcOpDataContainer();
        foreach (var name in new[] { "c", "a" })
        {
            Do(mission, name);
            Seconds(1.5);
        }
        return mission.Owner.Get<CommonOpDataContainer>()!;
    }

    [Theory]
    [InlineData(ExtServer.none, "0 a 【30.0(优)】, 1 b 【该步骤未执行】, 2 c 【30.0(优)】")]
    [InlineData(ExtServer.smartedu, "2 c 【30.0(优)】, 0 a 【30.0(优)】")]
    [InlineData(ExtServer.ilabx, "0 a 【30.0(优)】, 2 c 【30.0(优)】")]
    public void EveryServerGetsTheStepsItWants(ExtServer server, string steps)
    {
        var record = Run(server).GetSrcOpData()!;
        Assert.Equal(steps, string.Join(", ", record.steps.Select(step => $"{step.seq} {step.title} {step.evaluation}")));
        Assert.Equal(("s01", "滴定", 2, 60, 3), (record.username, record.title, record.status, record.score, record.stepsCount));
        Assert.Equal(server == ExtServer.ilabx, record is SrcOpDataILabG1);
        if (server == ExtServer.smartedu) Assert.Equal(record.steps[0].endTime, record.steps[1].startTime);
    }

    [Fact]
    public void TheRecordAndTheReportStayAsTheyWereFirstAskedFor()
    {
        var container = Run(ExtServer.none);
        var report = container.GetReportText();
        Assert.StartsWith(@"滴定·学习报告\n账号：s01\n姓名：李明\n【【教学目标】】", report);
        Assert.Contains(@"\n【子任务1】Group1\n【1.1】a——【30.0(优)】——本步操作合理。\n【1.2】b————\n【子任务2】", report);
        Assert.Contains(@"\n完成度：66%\n得分：60\n日期：", report);

        var mission = container.Owner.Get<CommonMissionSrc>()!;
        var record = container.GetSrcOpData()!;
        Do(mission, "b");
        foreach (var server in new[] { ExtServer.none, ExtServer.smartedu, ExtServer.ilabx, ExtServer.vlvr })
        {
            // Each server gets the same run, with the steps that it wants.
            SystemSetting.Instance.extServer = server;
            var again = container.GetSrcOpData()!;
            Assert.Equal((60, 2, record.endTime, report), (again.score, again.status, again.endTime, again.report));
            Assert.Equal(server.IsNational() ? 2 : 3, again.steps.Length);
        }
        Assert.Equal("【该步骤未执行】", container.GetSrcOpData()!.steps[1].evaluation);
    }

    [Theory]
    [InlineData("", "1.5 V；")]
    [InlineData("看铭牌", "1.5 V（参考：看铭牌）；")]
    public void AReadingThatHasNoRightValueIsComparedWithNothing(string right, string line)
    {
        var container = Run(ExtServer.none);
        container.Owner.Get<CommonMissionSrc>()!.RegDatum(new SceneObject("Meter").Add<CommonFloatDatum>(datum => (datum.showName, datum.unit, datum.value, datum.rightStatusDesc) = ("电压", " V", 1.5f, right)));
        Assert.Contains("【电压】" + line, container.GetReportText());
    }

    [Fact]
    public void TheExperimentPlatformHearsOfAllArtificialIntelligenceThatWasUsed()
    {
        var container = Run(ExtServer.ilabx);
        var recorder = CommonAIDataRecorder.FindOrCreateForSrcRoot(container.Owner)!;
        container.Owner.Add<FarweaveSrc>();
        container.Owner.Add<Service>();
        for (var i = 0; i < 2; i++) recorder.RecordCall("", null, "", "问答", 10, -1, null, i == 0 ? "智能体问答" : "大模型问答");
        for (var i = 0; i < 2; i++)
        {
            var used = ((SrcOpDataILabG1)container.GetSrcOpData()!).ai_data;
            Assert.Equal((5, 27, 4, "智能体问答；大模型问答"), (used.ai_call_count, used.ai_input_token_count, used.ai_output_token_count, used.ai_remark));
            Assert.Equal(["unknown  公有云服务 ", "qwen plus 本地运行 学校"], used.ai_models_used.Select(model => $"{model.model} {model.version} {model.deployment} {model.provider}"));
            Assert.Equal(["问答", "评价"], used.ai_usage_scenarios);
        }
    }

    private sealed class Service : Component, IFarweaveUsageStatsInfo
    {
        public FarweaveStatsInfoBase GetFarweaveStatsInfoBase() => new FarweaveStatsInfoForAIUsage(this)
        {
            callCount = 3,
            inputTokenCount = 7,
            outputTokenCount = 4,
            scenarios = ["评价", ""],
            modelsUsed = [new() { model = "qwen", version = "plus", deployment = FwvAIDeployment.Local, provider = "学校" }],
        };

        public string GetStatsInfoJson() => "";
    }
}
