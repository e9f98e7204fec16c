/*
 * Plays a task flow lesson from opening it to coming home, as the learner that Manner.Of(number)
 * describes. WorkFlow starts the flow with the exam toggle clicked, may let Err spoil the score
 * once, then gives the current step to Work, submits it where needed and waits until it is
 * finished. The clicking and aiming helpers read the shared manner, so it has to be set before
 * anything is touched.
 */
using Engine.Interface;
using Engine.Scenes;
using Player.Judging;
using Player.TaskFlow;

namespace Player.Tests.Clumsy;

public abstract partial class ClumsyTest
{
    protected void WorkFlow(string folder, int number)
    {
        manner = Manner.Of(number);
        var home = Around();
        var entry = OpenSample(folder);
        var viewer = World.First<TaskStepViewer>()!;
        var mission = viewer.MyTaskFlowSrc!;
        Click(viewer.myMissionStatusWin.examToggle);
        Click(viewer.myMissionStatusWin.startBtn);
        Seconds(1);
        // With 7 steps half is 3: a learner who hands in does something else before his fourth
        // step, while one with another ending leaves the loop after three.
        var (points, done, half) = (100f, 0, mission.taskList.Sum(static task => task.steps.Length) / 2);
        if (manner.ErrsFirst) points -= Err(mission);
        while (mission.CurStep() is { IsFinished: false } step && (manner.Ending == Ending.HandsIn || done < half))
        {
            Seconds(2);
            if (manner.LooksRound) LookRound();
            if (done++ == half) DoSomethingElse(viewer.OpenReport, viewer.myMissionStatusWin.language, viewer.OpenMission, () =>
            {
                viewer.myMissionStatusWin.CloseWindow(false);
                viewer.myReportWin.CloseWindow(false);
            });
            Work(step);
            Seconds(0.5);
            if (step.MaySubmit && !step.IsFinished) Click(viewer.list.submitCurStepBtn);
            for (var i = 0; i < 20 && !step.IsFinished; i++) Seconds(0.5);
            Assert.True(step.IsFinished, $"{step.stepName}: {Tip}");
            Seconds(0.5);
        }
        Seconds(1);
        // A full run must reach 100 less what Err took; for one broken off, the score reached so
        // far is what End is given.
        if (manner.Ending == Ending.HandsIn) Assert.True(mission.FinishedAll);
        else points = mission.Score;
        Assert.Equal(points, mission.Score, 0.06f);
        End(entry, viewer.myReportWin.actions, viewer.OpenReport, points, viewer.strip.scoreText, viewer.myReportWin.sheet.scoreText!);
        ComeHome(home);
    }

    private float Err(TaskFlowSrc mission)
    {
        var now = mission.CurStep()!;
        // Reaches moves the pointer, so it is asked last, after the plain checks, and Click aims
        // afresh. If no such trigger is in reach, nothing is clicked and nothing is deducted.
        if ((from task in mission.taskList from step in task.steps.OfType<QVOperableTriggerStep>() select step.myStepTrigger).LastOrDefault(trigger => trigger is ClickableTrigger && !trigger.IsInTargetStep() && trigger.IsActiveAndEnabled && Reaches(trigger)) is not { } later) return 0;
        Click(later);
        Assert.Contains("当前步骤不应该做此操作", Tip);
        return now.GetFullScoreOfStep * Scoring.OutOfTurn;
    }

    /// <summary>Does a step of a task flow right, in his manner.</summary>
    private void Work(QVStep step)
    {
        if (step is QV2DChoosingStep question)
        {
            var window = World.First<Choosable2DTrigger>()!;
            var options = window.Owner.GetAllBelow<Toggle>();
            for (var i = 0; i < options.Count; i++)
                if (question.choosable2DTriggerOptionInfos[i].isAnswer) Click(options[i]);
            Click(window.confirmBtn);
            Seconds(0.5);
            // The first click may leave the step open; the button is clicked again only while it
            // still shows, as the window can be gone by now.
            if (!step.IsFinished && window != null && window.confirmBtn.Owner.ActiveInHierarchy) Click(window.confirmBtn);
            return;
        }
        if (step is QVUIStep { myStepTrigger: UISliderTrigger control })
        {
            control.slider!.Value = 250;
            Click(control.confirmBtn);
            return;
        }
        var trigger = ((QVOperableTriggerStep)step).myStepTrigger!;
        if (!trigger.IsActive())
        {
            // The scene itself brings the step to where it can be handed in.
            for (var i = 0; i < 20 && !step.MaySubmit; i++) Seconds(0.5);
            return;
        }
        if (trigger is DraggableTrigger) Pull(trigger);
        else Click(trigger);
    }
}
