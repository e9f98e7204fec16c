using Engine.Interface;
using Engine.Scenes;
using Player.CourseModel;
using Player.TaskFlow;
using Player.Tests.Hub;

namespace Player.Tests.TaskFlow;

/// <summary>A task flow opened as a course opens it, with its list and its windows.</summary>
public sealed class ViewerTests : HubTest
{
    private const string OneStep = """
        <Scene>
          <Object name="Flow">
            <TaskFlowSrc nameOfMission="上电" missionDescription="一步一步来。" />
            <Object name="Switch"> <ClickableTrigger /> </Object>
            <Object name="TaskGroupContent">
              <Object name="G"> <QVTaskGroup nameOfTaskGroup="准备" />
                <Object name="T"> <QVTask nameOfTask="检查" /> <Object name="S"> <QVOperableTriggerStep stepName="合闸" tipsContent="点击开关。" myStepTrigger="/Flow/Switch" /> </Object> </Object>
              </Object>
            </Object>
          </Object>
        </Scene>
        """;

    private static TaskStepViewer Viewer => World.First<TaskStepViewer>(inactiveToo: true)!;

    [Fact]
    public void AnEntryOpensItsSceneAndIsWorkedToTheEnd()
    {
        var entry = Authored("power[gtf]", OneStep, scene: true);
        Assert.IsType<QVGeneralTaskFlow>(entry);
        Show(entry);
        var mission = Viewer.MyTaskFlowSrc!;
        Assert.Equal((true, false, "开始任务"), (Viewer.myMissionStatusWin.isOpen, Viewer.panel.IsOpen, Viewer.myMissionStatusWin.startBtn.Label!.Text));

        // Reading about it starts nothing.
        Viewer.myMissionStatusWin.closeBtn!.Submit();
        Seconds(0.4);
        Assert.Equal((true, false, false), (Viewer.panel.IsOpen, mission.Started, Viewer.list.tipsBtn.Interactable));
        Viewer.list.OpenMission();
        Viewer.myMissionStatusWin.startBtn.Submit();
        Seconds(0.4);
        Assert.Equal((true, true, false), (Viewer.list.tipsBtn.Interactable, Viewer.list.autoExecuteBtn.Interactable, Viewer.list.submitCurStepBtn.Interactable));

        var row = Viewer.Owner.GetBelow<StepRow>(inactiveToo: true)!;
        Assert.Equal((StepState.Current, "合闸"), (row.State, row.label!.Text));
        ((QVOperableTriggerStep)mission.CurStep()!).myStepTrigger!.ExecuteTrigger(null);
        Seconds(1);
        Assert.Equal((StepState.Finished, true, "100", "继续任务"), (row.State, Viewer.myMissionStatusWin.isOpen, Viewer.myMissionStatusWin.result.scoreText.Text, Viewer.myMissionStatusWin.startBtn.Label!.Text));
        Assert.Empty(Errors);

        GoBack();
        Assert.True(mission == null);
    }
}
