using Player.Core;
using Player.CourseModel.Records;
using Player.TaskFlow;

namespace Player.Tests.TaskFlow;

public sealed class RecordTests : TaskFlowTest
{
    [Fact]
    public void TheRecordHoldsWhatWasDoneAndStaysAsItWasFirstTaken()
    {
        SignedInUser.Current.Account = new("2026030117", "林知夏");
        var mission = Flow("0: 0 0 | 0: 0 0");
        mission.AddSrcOpDataContainer();
        Frames();
        mission.InitializeFirstTask();
        mission.CurStep()!.ShowTips();
        for (var i = 0; i < 3; i++) DoStep(mission);
        var container = mission.Owner.Get<TaskFlowOpDataContainer>()!;
        var record = container.GetSrcOpData()!;
        Assert.Equal(("2026030117", "上电", 2, 44, 4), (record.username, record.title, record.status, record.score, record.stepsCount));
        Assert.Equal("1 2 3", string.Join(' ', record.steps.Select(step => step.seq)));
        DoStep(mission);
        Assert.Equal((2, 3), (container.GetSrcOpData()!.status, container.GetSrcOpData()!.steps.Length));

        // Kept in one line, since it travels in JSON.
        Assert.Equal($"""
            上电·学习报告
            账号：2026030117
            姓名：林知夏
            【【教学目标】】

            【【操作步骤】】
            【子任务1】检查
            【1.1】Step1——【18.8(良)】操作错误扣分：从本步骤总分(25分)中扣除6.2分；
            【1.2】Step2——【25.0(优)】本步操作合理。
            【子任务2】检查
            【2.1】Step1——【25.0(优)】本步操作合理。
            【2.2】Step2——
            【【总结】】
            完成度：75%
            得分：43.8
            日期：{Engine.Base.Time.LocalNow.ToShortDateString()}
            【本报告由Veltrano自动生成】
            """.ReplaceLineEndings(@"\n"), record.report);

        // Without it that platform refuses the run, however often it is handed in.
        Installation.Current.Receiver.Server = ExtServer.ilabx;
        Assert.IsType<SrcOpDataILabG1>(container.GetSrcOpData());
    }

    /// <summary>Nobody can end the task any more: what was done of it counts.</summary>
    [Fact]
    public void ARunThatIsBrokenOffKeepsThePointsOfItsOpenTask()
    {
        var mission = Flow("0: 0 0 | 0: 0 0");
        mission.AddSrcOpDataContainer();
        Frames();
        mission.InitializeFirstTask();
        for (var i = 0; i < 3; i++) DoStep(mission);
        var container = mission.Owner.Get<TaskFlowOpDataContainer>()!;
        var kept = container.GetDataToKeep()!;
        Assert.Equal((75, true), (kept.score, kept.report.Contains("得分：75")));
        container.Release();
        Assert.Equal(50, container.GetSrcOpData()!.score);
    }

    [Fact]
    public void AReportThatTheSceneWroteIsHandedOutAsItIs()
    {
        var mission = Flow("0: 0");
        mission.AddSrcOpDataContainer();
        mission.SetReportContent("自己写的报告");
        Assert.Equal("自己写的报告", mission.Owner.Get<TaskFlowOpDataContainer>()!.GetSrcOpData()!.report);
    }

    /// <summary>Steps that the scene finishes before their turn took no time, and one without points is no good one.</summary>
    [Fact]
    public void StepsWithoutTimeOrPointsAreRecordedToo()
    {
        var mission = Flow("0: 100 0");
        mission.InitializeFirstTask();
        Steps(mission)[1].FinishSelf();
        Assert.Equal((0, "【0.0(差)】"), (Steps(mission)[1].srcOpStep.timeUsed, Steps(mission)[1].srcOpStep.evaluation));
    }
}
