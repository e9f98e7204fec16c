/*
 * Plays a learner through an older task flow, from opening it to coming home, in the manner that a
 * number picks. WorkOlderFlow does the current step over and over with Work, lets Err make one
 * mistake first where the manner wants it, and then either answers the closing quiz or leaves
 * halfway. The field manner, shared with the rest of the class, has to be set before OpenSample,
 * which reads it. Afterwards nothing may have reached the server or been kept for later.
 */
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.Judging;
using Player.TaskFlow.Course;

namespace Player.Tests.Clumsy;

public abstract partial class ClumsyTest
{
    /// <summary>An older task flow keeps no record: nobody asks about it, and nothing is handed in or kept.</summary>
    protected void WorkOlderFlow(string address, int number)
    {
        manner = Manner.Of(number);
        var home = Around();
        var entry = OpenSample(address, id: "");
        var viewer = World.First<TaskStepViewer>()!;
        var mission = viewer.MyTaskFlowSrc!;
        mission.Owner.GetBelow<QVQuizTask>()!.quizExcelUrl = WriteQuiz();
        // Half is a whole number: of 7 steps it is 3, so a learner who does not hand in stops
        // after three. For him done never equals half inside the loop, so DoSomethingElse runs
        // only on the way to handing in.
        var (points, done, half) = (100f, 0, mission.StepsCount / 2);
        if (manner.ErrsFirst) points -= Err(mission);
        while (mission.CurStep() is { IsFinished: false } step && (manner.Ending == Ending.HandsIn || done < half))
        {
            Seconds(2);
            if (manner.LooksRound) LookRound(mission.Owner.GetAllBelow<ClickTrigger>().FindLast(other => !other.IsInTargetStep()));
            if (done++ == half) DoSomethingElse(() => viewer.myMissionStatusWin.OpenWindow(false), viewer.language, static () => { }, viewer.myMissionStatusWin.Continue);
            Work(step, viewer);
            for (var i = 0; i < 20 && !step.IsFinished; i++) Seconds(0.5);
            Assert.True(step.IsFinished, $"{step.stepName}: {Tip}");
        }
        if (manner.Ending == Ending.HandsIn)
        {
            // The last task asks. Whoever runs away from it finds it again in the list.
            if (manner.ErrsFirst)
            {
                LeaveQuiz();
                Click(viewer.list.Owner.GetAllBelow<Button>().Find(static button => button.Label != null && button.Label.Text == "测验"));
                Seconds(0.5);
            }
            TakeQuiz();
            LeaveQuiz();
            Assert.True(mission.FinishedAll);
            Assert.Equal(points, mission.Score, 0.06f);
            Assert.Equal(points, float.Parse(viewer.myMissionStatusWin.score.Text), 0.56f);
        }
        switch (manner.Ending)
        {
            case Ending.SignsOut:
                var left = false;
                Hub.AskAndLeave(() => left = true);
                Assert.True(left);
                break;
            case Ending.SessionEnds: Hub.LeaveEndedSession(static () => { }); break;
            case Ending.MachineEnds: Engine.Hosting.App.EndWithSystem(); break;
            case Ending.OpensAnother: OpenBeside(); break;
        }
        if (manner.Ending != Ending.MachineEnds)
        {
            GoBack();
            Assert.Empty(Open);
        }
        Assert.False(MsgWinManager.Instance!.isOpen, MsgWinManager.Instance.tipsText.Text);
        Assert.Empty(Taken);
        Assert.Equal(0, Kept);
        ComeHome(home);
    }

    private void LeaveQuiz()
    {
        Until(() => Quiz.Sheet.IsRead);
        Click(Quiz.closeBtn);
        Seconds(0.5);
        Click(Quiz.tipManager.enterBtn);
        Seconds(1);
    }

    private float Err(TaskFlowSrc mission)
    {
        // The current step is held before the click, because the mistake is charged to it and not
        // to the step that the clicked thing belongs to.
        var now = mission.CurStep()!;
        // The pattern takes both kinds of trigger together, so the conditions after it hold for
        // click and drag alike.
        var later = mission.Owner.GetAllBelow<OpTrigger>().FindLast(trigger => trigger is ClickTrigger or DragTrigger && !trigger.IsInTargetStep() && Reaches(trigger))!;
        Click(later);
        Assert.Contains("当前步骤不应该做此操作", Tip);
        return now.fullScoreOfStep * Scoring.OlderMistake;
    }

    private void Work(QVStep step, TaskStepViewer viewer)
    {
        // Grabbing has to come before the general trigger step, which would match it too. For a
        // step of another kind nothing is done, and unless it finishes by itself the check in
        // WorkOlderFlow fails with its name.
        switch (step)
        {
            case QVOpTriggerStep { myStepTrigger: GrabTrigger tool }: Click(tool.targetPlaces[tool.JudgeTargetHaveNotBeenTriggered()]); break;
            case QVOpTriggerStep operated: Click(operated.myStepTrigger!); break;
            case QVUIStep { myStepTrigger: ButtonTrigger pressed }: Click(pressed.myTriggerBtn); break;
            case QVTriggerLibStep moved:
                if (!viewer.myToolLibViewer.isOpen) Click(viewer.triggerLibBtn);
                Seconds(0.5);
                Click(viewer.myToolLibViewer.tools.RowOf(moved.targetInLibTrigger!)!.Get<Toggle>());
                break;
        }
    }
}
