using Engine.Base;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.Hub;
using Player.TaskFlow.Course;

namespace Player.Tests.TaskFlow;

/// <summary>The check of a gearbox, worked from beginning to end with the pointer.</summary>
public sealed class OlderSampleTests : StationTest
{
    [Fact]
    public void ALearnerDoesItAllByHand()
    {
        Screen.Resize(1366, 749);
        Store.Create("SceneWindows");
        GeneralSourceViewAPI.Instance.openQuizAction = (address, _, scored, _) =>
        {
            Assert.Equal("quizzes/gearing.qzlib", address);
            scored!(100);
        };
        using var bundle = Bundle.OpenFolder(Path.Combine(ContentFolder, "gearbox-check[qvw]"))!;
        var mission = bundle.Load<SceneObject>("GearboxCheck.xml")!.Copy().Get<TaskFlowSrc>()!;
        var viewer = Store.Create("OlderTaskFlow", Store.Create("ResourceHost")!.GetBelow<ResourceHost>()!.Owner)!.Get<TaskStepViewer>()!;
        viewer.resource = mission;
        Seconds(1);
        while (mission.CurStep() is { IsFinished: false } step)
        {
            Seconds(1);
            Work(step, viewer);
            for (var i = 0; i < 20 && !step.IsFinished; i++) Seconds(0.5);
            Assert.True(step.IsFinished, $"{step.stepName}: {TipsWinManager.Instance!.tipsString}");
        }
        Assert.Equal((true, 100f, "3/4"), (mission.FinishedAll, mission.Score, viewer.myMissionStatusWin.handleText.Text));
        Assert.True(viewer.myMissionStatusWin.isOpen);
        Assert.Empty(Errors);
    }

    private void Work(QVStep step, TaskStepViewer viewer)
    {
        // In a test nothing else says what comes next, and whoever takes another thing pays.
        Assert.Contains(step switch
        {
            QVOpTriggerStep operated => operated.myStepTrigger!.triggerName,
            QVTriggerLibStep { finishStepByFetchingFromLib: false } => "放回",
            QVTriggerLibStep moved => moved.targetInLibTrigger!.triggerName,
            _ => "工单",
        }, step.MyTask()!.descriptOfTask);
        switch (step)
        {
            case QVOpTriggerStep { myStepTrigger: GrabTrigger tool }:
                // A bolt that is tight already gives it nothing to do.
                foreach (var done in tool.targetPlaces.Where(place => place.hasBeenTriggered))
                {
                    Point(done.colliders[0].Bounds.Center);
                    Press();
                    Assert.Equal((done.colliders[0], GrabStage.IsGrabbing), (Hand.HitInfo.Collider, tool.myGrabStage));
                }
                // The place is where the tool lies; the learner points at the bolt.
                Point(tool.targetPlaces[tool.JudgeTargetHaveNotBeenTriggered()].colliders[0].Bounds.Center);
                Press();
                break;
            case QVOpTriggerStep operated:
                Press(operated.myStepTrigger!);
                break;
            case QVUIStep { myStepTrigger: ButtonTrigger trigger }:
                Press(trigger.myTriggerBtn);
                break;
            case QVTriggerLibStep moved:
                if (!viewer.myToolLibViewer.isOpen) Press(viewer.triggerLibBtn);
                Seconds(0.5);
                Press(viewer.myToolLibViewer.tools.RowOf(moved.targetInLibTrigger!)!.Get<Toggle>());
                break;
        }
    }
}
