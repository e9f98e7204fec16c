/*
 * Does the steps of a mission patiently, one after the other, each to its end. Work picks the
 * method by the kind of step, and that method opens what the step needs, gives the right answer
 * and returns; Work then waits until the step is finished. The manner brings the variations:
 * PutsAside closes a window halfway and comes back to it, EndsWithEnter uses the key instead of
 * clicks.
 */
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Missions;

namespace Player.Tests.Clumsy;

public abstract partial class ClumsyTest
{
    /// <summary>Does a step of a mission right, in his manner.</summary>
    private void Work(CommonStepBase step)
    {
        switch (step)
        {
            // A CommonStep without a trigger does not match here and falls through to the default,
            // where it finishes itself.
            case CommonStep operated when operated.stepTrigger != null: Work(step, operated.stepTrigger); break;
            case Common2DChoosingStep question: Choose(question); break;
            case Common3DChoosingStep question: Choose(question); break;
            case CommonInputFieldStep written: Write(written); break;
            case CommonChatStep talk: Talk(talk); break;
            // Speech and the assistant have services of their own, and tests of their own.
            default: step.FinishSelf(); break;
        }
        // Up to 60 waits of 0.5, so 30 seconds, for whatever the scene still plays after the
        // answer.
        for (var i = 0; i < 60 && !step.IsFinished; i++) Seconds(0.5);
        Assert.True(step.IsFinished, $"{step.stepName}: {Tip}");
    }

    private void Work(CommonStepBase step, CommonStepTrigger trigger)
    {
        // The tools come first, in their given order, because the trigger is to be used with them
        // in hand.
        foreach (var tool in trigger.conditionTools) Click(tool!);
        if (trigger is not CommonHoldableTrigger)
        {
            Click(trigger);
            return;
        }
        Pull(trigger);
        Seconds(1);
    }

    private void Choose(Common2DChoosingStep question)
    {
        Click(question.actorForShowingTrigger!);
        Seconds(0.7);
        if (manner.PutsAside)
        {
            var viewer = question.MyCommonMissionSrc()!.myCommonStepViewer!;
            viewer.OpenWindow(0);
            Seconds(0.7);
            viewer.CloseWindow(false);
            Seconds(0.7);
            // The detour may or may not have closed the question. The thing that shows it is
            // clicked only if the confirm button is gone.
            if (!World.First<CommonChoosable2DTrigger>()!.confimBtn.Owner.ActiveInHierarchy) Click(question.actorForShowingTrigger!);
            Seconds(0.7);
        }
        // Looked up after the detour, since the question may have been opened anew by then.
        var window = World.First<CommonChoosable2DTrigger>()!;
        var options = window.choosableTextTriggerOptionTranParent.Owner.GetAllBelow<Toggle>();
        for (var i = 0; i < options.Count; i++)
            if (question.choosable2DTriggerOptionInfos[i].isAnswer) Click(options[i]);
        Click(window.confimBtn);
        Seconds(0.5);
        // If the first click has not finished the step, a second one follows, but only while the
        // button can still be clicked.
        if (!question.IsFinished && window != null && window.confimBtn != null && window.confimBtn.Owner.ActiveInHierarchy) Click(window.confimBtn);
    }

    private void Choose(Common3DChoosingStep question)
    {
        Click(question.actorForShowingTrigger!);
        Seconds(0.7);
        if (manner.PutsAside)
        {
            // Here the panel is closed for certain, so it is opened again without asking.
            Click(World.First<CommonChoosable3DTrigger>()!.choosable3DTriggerClose);
            Seconds(0.7);
            Click(question.actorForShowingTrigger!);
            Seconds(0.7);
        }
        var window = World.First<CommonChoosable3DTrigger>()!;
        for (var i = 0; i < question.choosableTriggerOptionInfos.Length; i++)
            if (question.choosableTriggerOptionInfos[i].isAnswer) Click(window.choosable3DTriggerOptionsList[i]);
        Click(window.choosableTriggerConfirm);
        Seconds(0.5);
        if (!question.IsFinished && window != null) Click(window.choosableTriggerConfirm);
    }

    private void Write(CommonInputFieldStep written)
    {
        Click((Actor)written.actorForShowingTrigger!);
        Seconds(0.7);
        if (manner.PutsAside)
        {
            ScriptedInput.Type("1");
            // Closing with something typed brings up a box that asks; it has to be answered before
            // the sheet can be opened again.
            Click(World.First<CommonInputFieldTrigger>()!.Owner.Find("Title/CloseBtn")!.Get<Button>());
            Answer("确定");
            Seconds(0.7);
            Click((Actor)written.actorForShowingTrigger!);
            Seconds(0.7);
        }
        var window = World.First<CommonInputFieldTrigger>()!;
        var fields = window.inputFieldItemsTranParent.Owner.GetAllBelow<InputField>();
        for (var i = 0; i < fields.Count; i++)
        {
            // Enter has gone on to the next one by itself.
            if (i == 0 || !manner.EndsWithEnter) Click(fields[i]);
            // The first of the accepted answers is typed, and fields and answers are matched by
            // position.
            ScriptedInput.Type(written.inputItemInfoList[i].standardAnswers[0]);
            Frames(2);
            if (manner.EndsWithEnter) ScriptedInput.Strike(Key.Enter);
            Frames(2);
        }
        // With Enter there is no click on the button: the last Enter has to hand the sheet in, and
        // the wait in Work shows whether it did.
        if (!manner.EndsWithEnter) Click(window.confimBtn);
    }

    private void Talk(CommonChatStep talk)
    {
        Click(talk.actorForShowingTrigger!);
        Seconds(0.7);
        var (window, lines) = (World.First<CommonChatTrigger>()!, talk.chatItemInfoList.Length);
        // Ends when all lines are through or the window is gone. The cap, 12 tries for 4 lines,
        // leaves room for clicks that do not bring the talk on and still stops one that hangs.
        for (var tries = 0; tries < 3 * lines && window != null && window.curActiveItemNum < lines; tries++)
        {
            var answers = window.chatButtonItemsTranParent.GetAllBelow<Button>();
            Click(answers.Find(button => button.Owner.Name == "0") ?? answers[0]);
            Seconds(0.7);
        }
    }
}
