/*
 * Takes older task flows, free lessons and the quiz through the same loop of attempt, frame and
 * wait as the hasty missions. An older flow is given a freshly written quiz, its steps are worked
 * first and the quiz after them, and only then must the flow be finished. HurryThroughQuiz serves
 * that flow as well as the quiz opened alone. Each path ends by checking that Faults is empty.
 */
using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Missions;
using Player.TaskFlow.Course;

namespace Player.Tests.Clumsy;

// The hasty learner in what keeps no steps of a mission: older task flows, lessons without steps and quizzes.
public abstract partial class ClumsyTest
{
    private void HurryThroughOlderFlow(string address)
    {
        OpenSample(address, id: "");
        var viewer = World.First<TaskStepViewer>()!;
        var mission = viewer.MyTaskFlowSrc!;
        // Set before the first step is tried, so that the quiz task has its questions when the
        // flow comes to it.
        mission.Owner.GetBelow<QVQuizTask>()!.quizExcelUrl = WriteQuiz();
        var steps = mission.taskList.SelectMany(static task => task.Owner.GetAllBelow<QVStep>()).ToArray();
        foreach (var step in steps)
            for (var until = Time.Now + 60; !step.IsFinished && !step.IsAnswering; Breathe())
            {
                Assert.True(Time.Now < until, $"{step.stepName} cannot be done: {Tip}");
                Hurry(step, viewer);
                Frames();
                // Grab triggers are left out, because their step is done by touching a target
                // place and not the trigger.
                if (step is QVOpTriggerStep { myStepTrigger: not GrabTrigger and var trigger } && trigger != null) Insist(trigger, () => step.IsAnswering && !step.IsFinished);
                if (Array.Find(steps, static step => step.minusScoreOfStep > 0) is { } poor) Assert.Fail($"{poor.stepName} has lost {poor.minusScoreOfStep} at {step.stepName}: {Tip}");
            }
        HurryThroughQuiz();
        // The quiz is left before the flow is asked whether it has finished.
        LeaveQuiz();
        Assert.True(mission.FinishedAll);
        Assert.Equal(100, mission.Score, 0.06f);
        Assert.Empty(Faults);
    }

    /// <summary>
    /// Makes one attempt. A step of a kind not named here gets no touch, so unless it finishes by
    /// itself the caller's limit of 60 seconds fails it.
    /// </summary>
    private void Hurry(QVStep step, TaskStepViewer viewer)
    {
        switch (step)
        {
            case QVOpTriggerStep { myStepTrigger: GrabTrigger tool }:
                // The result serves as an index into targetPlaces; a negative one means that there
                // is no place to touch in this round.
                if (tool.JudgeTargetHaveNotBeenTriggered() is >= 0 and var free) Touch(tool.targetPlaces[free]);
                break;
            case QVOpTriggerStep operated: Touch(operated.myStepTrigger!); break;
            case QVUIStep { myStepTrigger: ButtonTrigger pressed }: Touch(pressed.myTriggerBtn!); break;
            case QVTriggerLibStep moved:
                // One round opens the library, a later one picks the tool's row in it.
                if (!viewer.myToolLibViewer.isOpen) Touch(viewer.triggerLibBtn);
                else Touch(viewer.myToolLibViewer.tools.RowOf(moved.targetInLibTrigger!)!.Get<Toggle>()!);
                // Clicks in quick succession are one, and nobody goes on with them for ever.
                Frames(20);
                break;
        }
    }

    private void HurryThroughFreeLesson(string address)
    {
        OpenSample(address);
        var info = World.First<GeneralSrcInfo>()!;
        Click(info.mySrcInfoViewer!.startBtn);
        // Objects are taken in the order of the list and touched again until they are finished,
        // each within 60 seconds.
        foreach (var tracked in info.coreTrackedObjects.Cast<GeneralTrackedActor>())
            for (var until = Time.Now + 60; !tracked.IsFinished; Breathe())
            {
                Assert.True(Time.Now < until, $"{tracked.Owner.Name} cannot be done: {Tip}");
                Touch(tracked.targetActor!);
                Frames();
            }
        Seconds(2);
        Assert.Equal((true, 100f), (info.FinishedAll, info.Score));
        Assert.Empty(Faults);
    }

    private void HurryThroughQuizAlone()
    {
        WriteQuiz();
        Show(Entry("<src id='7-score' name='测验' url='[VLVR]/测验.qzlib'/>"));
        HurryThroughQuiz();
        Assert.Empty(Faults);
    }

    /// <summary>He sees which page he is on, and what is ticked there.</summary>
    private void HurryThroughQuiz()
    {
        // The pages and answers used below come from the sheet, so nothing is touched before it
        // has been read.
        Until(() => Quiz.Sheet.IsRead);
        // The 120 seconds are for the whole quiz. Each round does one thing, judged by what is on
        // the screen: begin, confirm the tip, tick, turn the page or submit.
        for (var until = Time.Now + 120; !Quiz.HaveSubmitted; Breathe())
        {
            Assert.True(Time.Now < until, $"the quiz cannot be done: page {Quiz.CurrentPage} {Tip}");
            Frames();
            if (!Quiz.Sheet.HasBegun) Touch(Quiz.examinationBtn);
            else if (Quiz.tipManager.Owner.ActiveInHierarchy) Touch(Quiz.tipManager.enterBtn);
            else
            {
                var page = Quiz.CurrentPage;
                var options = Quiz.answerManager.Owner.GetAllBelow<Toggle>();
                // Letters stand for positions: for BD the options 1 and 3 are wanted, and with B
                // already on D is found. When all are on, the result is the default character, and
                // he turns the page or, on the last one, submits.
                var open = Quiz.QuizList[page].correctAnswer.FirstOrDefault(letter => !options[letter - 'A'].IsOn);
                if (open != default) Touch(options[open - 'A']);
                else if (page < Quiz.QuizList.Count - 1) Touch(Quiz.nextPageOBJ);
                else Touch(Quiz.submitBtn);
            }
        }
        Assert.Equal(100, Quiz.GetScore());
    }
}
