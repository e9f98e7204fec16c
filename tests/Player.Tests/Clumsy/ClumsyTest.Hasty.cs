/*
 * Works whole lessons by trying again and again instead of waiting for each movement to end.
 * Hurry(lesson, number) sets the manner and picks a path by the lesson's suffix; the mission and
 * flow paths go through the steps, make one attempt, breathe, and repeat until the step has
 * answered or 90 seconds of Time.Now are over. An attempt gives up quietly when something is out
 * of sight or has not taken effect, since the next round begins it anew. Pointer place, touch
 * state, random source and the count of misses are shared by all helpers, so aiming has to come
 * before pressing.
 */
using System.Numerics;
using Engine.Base;
using Engine.Input;
using Engine.Interface;
using Engine.Physics;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Missions;
using Player.TaskFlow;

namespace Player.Tests.Clumsy;

// Who is faster than the lesson: he does the next thing as soon as he sees it, while the last one still moves. What comes too
// early he does again; it may cost nothing.
public abstract partial class ClumsyTest
{
    /// <summary>
    /// Frames to wait between attempts. Number 3 waits 5 each time, while from number 6 on Breathe
    /// draws one of the six anew. As a wait can be 0, the loops also call Frames() themselves, or
    /// time might not move on towards their limit.
    /// </summary>
    private static readonly int[] Waits = [0, 1, 2, 5, 15, 40];

    /// <summary>
    /// BeHasty replaces this with one seeded by the learner's number, so that a failing number
    /// draws the same waits again when it is repeated.
    /// </summary>
    private Random haste = new(0);

    /// <summary>Nobody sees sooner that a thing has gone out of his hand, or that the view moves under his pointer.</summary>
    private const float Reaction = 0.25f;

    /// <summary>
    /// When each tool was last seen in a hand, by Time.Now; BelievesToHold writes and reads it.
    /// </summary>
    private readonly Dictionary<CommonTool, double> seenInHand = [];

    /// <summary>How often in a row he has not seen what he was looking for.</summary>
    private int missed;

    /// <summary>The first ones always wait as long, later ones now so and now so.</summary>
    private void Breathe() => Frames(manner.Number < Waits.Length ? Waits[manner.Number] : Waits[haste.Next(Waits.Length)]);

    /// <summary>
    /// Takes the manner of number 0 and changes three things. Numbers 4, 9 and 14 work by finger,
    /// 3, 10 and 17 click twice, and 24 does both.
    /// </summary>
    private void BeHasty(int number)
    {
        manner = Manner.Of(0) with { Number = number, ByFinger = number % 5 == 4, DoubleClicks = number % 7 == 3 };
        haste = new(number);
    }

    /// <summary>Works a lesson as fast as it lets him, and has all points.</summary>
    protected void Hurry(string lesson, int number)
    {
        // The paths below read manner and haste from their first click on, so both are set before
        // one is chosen.
        BeHasty(number);
        if (lesson == "quiz") HurryThroughQuizAlone();
        else if (lesson.EndsWith("[gtf]")) HurryThroughFlow(lesson);
        else if (lesson.EndsWith("[qvw]")) HurryThroughOlderFlow(lesson);
        else if (lesson.EndsWith("[cuso]")) HurryThroughFreeLesson(lesson);
        else HurryThroughMission(lesson);
    }

    private void HurryThroughMission(string address)
    {
        var home = Around();
        var entry = OpenSample(address);
        var mission = World.First<CommonMissionSrc>()!;
        var window = mission.myCommonStepViewer!;
        // Even numbers take the lesson as an exam and leave through End, which is given the
        // points; odd ones just go back.
        var isTest = manner.Number % 2 == 0;
        if (isTest) Click(window.isExamToggle);
        Click(window.missionStartBtn);
        foreach (var step in mission.stepsList)
        {
            // The loop ends once the step is answered, which can be before it is finished; the
            // next step is then tried while this one still runs. The limit of 90 is counted for
            // each step separately.
            for (var until = Time.Now + 90; !IsAnswered(step); Breathe())
            {
                Assert.True(Time.Now < until, $"{step.stepName} cannot be done: {Tip}");
                // In a tour the trigger can be somewhere that is not active yet, and Aim would
                // miss it on every attempt, so he goes there first.
                if (IsInTour && !((CommonStep)step).stepTrigger!.Owner.ActiveInHierarchy) GoTo(step);
                Hurry(step);
                Frames();
                // Holdable triggers are left out, as they are dragged and not clicked. The extra
                // clicks fall between answered and finished, and Lost then checks that they have
                // cost nothing.
                if (step is CommonStep { stepTrigger: not CommonHoldableTrigger and var trigger } && trigger != null) Insist(trigger, () => IsAnswered(step) && !step.IsFinished);
                Lost(mission, step.stepName);
                // Whoever pulls at a thing too early has turned the view away.
                if (missed > 20) step.AlignCameraToPreset(step.tipCamera);
            }
        }
        // The last steps may have been left while still running, so they get up to 60 waits of
        // 0.5, 30 seconds, to finish.
        for (var i = 0; i < 60 && !mission.FinishedAll; i++) Seconds(0.5);
        Lost(mission, "the end");
        Assert.Equal((true, 100f), (mission.FinishedAll, mission.Score));
        if (isTest) End(entry, window.actions, () => window.OpenReportWindow(), 100, window.realtimeScoreText, window.sheet.scoreText!);
        else GoBack();
        ComeHome(home);
    }

    private void HurryThroughFlow(string folder)
    {
        var home = Around();
        var entry = OpenSample(folder);
        var viewer = World.First<TaskStepViewer>()!;
        var mission = viewer.MyTaskFlowSrc!;
        var isTest = manner.Number % 2 == 0;
        if (isTest) Click(viewer.myMissionStatusWin.examToggle);
        Click(viewer.myMissionStatusWin.startBtn);
        foreach (var step in mission.taskList.SelectMany(static task => task.steps))
            for (var until = Time.Now + 90; !step.IsFinished && !step.IsAnswering; Breathe())
            {
                Assert.True(Time.Now < until, $"{step.stepName} cannot be done: {Tip}");
                Hurry(step, viewer);
                Frames();
                // Draggable triggers are left out here, since insisting means clicking.
                if (step is QVOperableTriggerStep { myStepTrigger: not DraggableTrigger and var trigger } && trigger != null) Insist(trigger, () => step.IsAnswering && !step.IsFinished);
                // After more than 20 misses in a row the view is set to the step's own camera, if
                // it has one, even an inactive one; without that a thing outside the view would be
                // missed until the time is up.
                if (missed > 20 && step.Owner.GetBelow<Camera>(inactiveToo: true) is var view && view != null) Head.AlignHeadToPreCam(view, CtrllerUtility.ParsePreCamTarget(view, 1), null, false, false);
                // All steps are looked at, not just this one, because a hasty click can take
                // points from another step; failing at once names the step during which it
                // happened.
                if (mission.taskList.SelectMany(static task => task.steps).FirstOrDefault(static step => step.minusScoreOfStep > 0) is { } poor) Assert.Fail($"{poor.stepName} has lost {poor.minusScoreOfStep} of {poor.fullScoreOfStep} at {step.stepName}: {poor.srcOpStep.scoringModel} {Tip}");
            }
        for (var i = 0; i < 60 && !mission.FinishedAll; i++) Seconds(0.5);
        Assert.Equal((true, 100f), (mission.FinishedAll, mission.Score));
        if (isTest) End(entry, viewer.myReportWin.actions, viewer.OpenReport, 100, viewer.strip.scoreText, viewer.myReportWin.sheet.scoreText!);
        else GoBack();
        ComeHome(home);
    }

    /// <summary>
    /// Makes one attempt at the step. Returning early is no failure: the loop in HurryThroughFlow
    /// calls again until the step answers or the time is up.
    /// </summary>
    private void Hurry(QVStep step, TaskStepViewer viewer)
    {
        GoOnAdjusting();
        if (step is QV2DChoosingStep question)
        {
            // The question's window may not have opened yet; then there is nothing to do in this
            // round.
            if (World.All<Choosable2DTrigger>().Find(static window => window.Owner.Get<Window>()!.IsOpen) is not { } asked) return;
            var options = asked.Owner.GetAllBelow<Toggle>();
            for (var i = 0; i < options.Count && options[i].Interactable; i++)
                if (question.choosable2DTriggerOptionInfos[i].isAnswer && !options[i].IsOn)
                {
                    Touch(options[i]);
                    Breathe();
                    // A tick that did not take ends the attempt, so that an incomplete answer is
                    // not confirmed. The next round skips the options that are already on.
                    if (!options[i].IsOn) return;
                }
            Touch(asked.confirmBtn);
        }
        else if (step is QVUIStep { myStepTrigger: UISliderTrigger control })
        {
            if (!control.Owner.ActiveInHierarchy) return;
            control.slider!.Value = 250;
            Touch(control.confirmBtn!);
        }
        else if (((QVOperableTriggerStep)step).myStepTrigger is var trigger && trigger != null && trigger.IsActive() && !step.switchNextStepNeedManual)
        {
            if (trigger is DraggableTrigger) Drag(trigger);
            else Touch(trigger);
        }
        // Asked after every kind of step, since operating a thing may only bring the step to where
        // it can be handed in.
        if (step.MaySubmit && !step.IsFinished) Touch(viewer.list.submitCurStepBtn);
    }

    /// <summary>Some click on and on as long as the scene answers, and once more before they see that it has.</summary>
    private void Insist(Actor thing, Func<bool> answers)
    {
        // Numbers 2, 5, 8 and so on insist, others leave at once. The condition is asked before
        // the wait and the touch, so one click can still land after the step has finished.
        for (; manner.Number % 3 == 2 && answers(); Breathe())
        {
            Touch(thing);
            Frames();
        }
    }

    private static void Lost(CommonMissionSrc mission, string now)
    {
        // Any deduction fails the test, whichever step it fell on; now tells where the learner was
        // when it was noticed.
        if (mission.stepsList.Find(static step => step.minusScoreOfStep > 0) is { } poor) Assert.Fail($"{poor.stepName} has lost {poor.minusScoreOfStep} of {poor.fullScoreOfStep} at {now}: {poor.srcOpStep.scoringModel} {Tip}");
    }

    /// <summary>Whether he sees that it was taken.</summary>
    private static bool IsAnswered(CommonStepBase step) => step.IsFinished || step is CommonStep { stepTrigger: var trigger } && trigger != null && trigger.triggerIsExecuting && trigger.targetStep == step;

    /// <summary>Asked whether a value shall count, he sees that he has let go too soon, and goes on.</summary>
    private void GoOnAdjusting()
    {
        if (MsgWinManager.Instance!.isOpen) Answer("取消");
    }

    /// <summary>
    /// Makes one attempt at a mission step, as its counterpart for flows does. Steps with a window
    /// need at least two rounds: one touches the thing that opens it, a later one answers.
    /// </summary>
    private void Hurry(CommonStepBase step)
    {
        GoOnAdjusting();
        switch (step)
        {
            case CommonStep { stepTrigger: var trigger } when trigger != null:
                // An exclusive tool that this trigger does not ask for is put back first, so that
                // the hand is free for the tools it does ask for.
                if (Hand.curGrabActor is CommonTool { isExclusive: true } held && held != null && Array.IndexOf(trigger.conditionTools, held) < 0) PutBack();
                foreach (var tool in trigger.conditionTools)
                    if (!BelievesToHold(tool!))
                    {
                        Touch(tool!);
                        Breathe();
                        // Without the tool in hand the trigger is left alone, as using it now
                        // could count as a mistake; the next round reaches for the tool again.
                        if (!BelievesToHold(tool!)) return;
                    }
                if (trigger is CommonHoldableTrigger) Drag(trigger);
                else Touch(trigger);
                break;
            case Common2DChoosingStep question:
                if (Opened<CommonChoosable2DTrigger>() is not { } asked) Touch(question.actorForShowingTrigger!);
                else
                {
                    var options = asked.choosableTextTriggerOptionTranParent.Owner.GetAllBelow<Toggle>();
                    for (var i = 0; i < options.Count && !asked.IsJudged; i++)
                        if (question.choosable2DTriggerOptionInfos[i].isAnswer && !options[i].IsOn)
                        {
                            Touch(options[i]);
                            Breathe();
                            if (!options[i].IsOn) return;
                        }
                    Touch(asked.confimBtn);
                }
                break;
            case Common3DChoosingStep question:
                // An open panel is told by its scale: one with a width of 0 counts as closed,
                // though it may exist in the scene.
                if (World.All<CommonChoosable3DTrigger>().Find(static panel => panel.Owner.LocalScale.X > 0) is not { } panel) Touch(question.actorForShowingTrigger!);
                else
                {
                    for (var i = 0; i < question.choosableTriggerOptionInfos.Length && !panel.IsJudged; i++)
                        if (question.choosableTriggerOptionInfos[i].isAnswer && !panel.choosable3DTriggerOptionsList[i].IsSelected)
                        {
                            Touch(panel.choosable3DTriggerOptionsList[i]);
                            Breathe();
                            if (!panel.choosable3DTriggerOptionsList[i].IsSelected) return;
                        }
                    Touch(panel.choosableTriggerConfirm);
                }
                break;
            case CommonInputFieldStep written:
                if (Opened<CommonInputFieldTrigger>() is not { } paper) Touch((Actor)written.actorForShowingTrigger!);
                else
                {
                    var fields = paper.inputFieldItemsTranParent.Owner.GetAllBelow<InputField>();
                    for (var i = 0; i < fields.Count && !paper.IsJudged; i++)
                    {
                        var answer = written.inputItemInfoList[i].standardAnswers[0];
                        // Fields filled in an earlier round are kept. A text that is neither empty
                        // nor the answer fails the test, because typing here does not clear a
                        // field first.
                        if (fields[i].Text == answer) continue;
                        if (fields[i].Text.Length > 0) Assert.Fail($"{written.stepName}: {fields[i].Text} stands where he has written {answer}");
                        Touch(fields[i]);
                        ScriptedInput.Type(answer);
                        Frames();
                        Breathe();
                        // The text has not arrived, so the sheet is not confirmed; the next round
                        // goes through the fields from the first again.
                        if (fields[i].Text != answer) return;
                    }
                    Touch(paper.confimBtn);
                }
                break;
            case CommonChatStep talk:
                // One answer is given in each round, the button named 0 if there is one, else the
                // first. With no buttons shown yet the round passes without a touch.
                if (Opened<CommonChatTrigger>() is not { } speaker) Touch(talk.actorForShowingTrigger!);
                else if (speaker.chatButtonItemsTranParent.GetAllBelow<Button>() is { Count: > 0 } answers) Touch(answers.Find(static button => button.Owner.Name == "0") ?? answers[0]);
                break;
            // Speech and the assistant have services of their own, and tests of their own.
            default:
                // A step that is not yet active is left for a later round, so that steps are not
                // finished out of turn.
                if (step.IsActiveStep) step.FinishSelf();
                break;
        }
    }

    /// <summary>
    /// A tool that left the hand 0.1 seconds ago still counts as held, one that left 0.3 seconds
    /// ago does not. For a tool not seen before, -1 makes the gap at least 1 second, well over
    /// Reaction.
    /// </summary>
    private bool BelievesToHold(CommonTool tool)
    {
        if (tool.curHand != null) seenInHand[tool] = Time.Now;
        return Time.Now - seenInHand.GetValueOrDefault(tool, -1) < Reaction;
    }

    private static T? Opened<T>() where T : StepWindow => World.All<T>().Find(static window => window.Owner.Get<Window>()!.IsOpen);

    /// <summary>Clicks where a thing is now, if it is to be seen.</summary>
    private void Touch(Actor thing)
    {
        if (!Aim(thing)) return;
        // Waits 0 to 14 frames, as 0.25 * 60 is 15 and the upper bound is excluded. The pointer is
        // not aimed again, so the press can miss a thing that has moved on meanwhile.
        Frames(haste.Next((int)(Reaction * 60)));
        Press();
    }

    /// <summary>
    /// Unlike Click, which fails on a hidden element, this passes over it and leaves the retry to
    /// the caller's loop.
    /// </summary>
    private void Touch(Component element)
    {
        if (!element.Owner.ActiveInHierarchy) return;
        var (lower, _, upper, _) = element.Owner.Get<Rect>()!.WorldCorners;
        var middle = (lower + upper) / 2;
        Move(new(middle.X, middle.Y));
        Press();
    }

    /// <summary>A button is down for one to nine frames.</summary>
    private void Press()
    {
        for (var i = manner.DoubleClicks ? 2 : 1; i > 0; i--)
        {
            Set(true);
            Frames(1 + haste.Next(9));
            Set(false);
            Frames();
        }
    }

    /// <summary>
    /// Presses or lifts at the place of the last Move. isTouching must follow along, because Move
    /// passes a finger's way on only while it touches.
    /// </summary>
    private void Set(bool down)
    {
        if (manner.ByFinger) ScriptedInput.Touch(down ? TouchPhase.Began : TouchPhase.Ended, Finger, at);
        else if (down) ScriptedInput.Press();
        else ScriptedInput.Release();
        isTouching = down;
    }

    /// <summary>Goes to a thing, if it is to be seen; where a window lies over its middle, beside that.</summary>
    private bool Aim(Actor thing)
    {
        if (!thing.Owner.ActiveInHierarchy || Spot(thing) is not { } spot)
        {
            missed++;
            return false;
        }
        missed = 0;
        // A finger that touches nothing meets nothing.
        ScriptedInput.Move(spot.X, spot.Y);
        Move(spot);
        // Anything met outside the interface is good enough, even another thing, since the scene
        // may have moved since Spot looked. Otherwise Reaches tries the thing's places one by one.
        return !Hand.overUI && Hand.hitTran != null || Reaches(thing);
    }

    /// <summary>Where the eye sees a thing.</summary>
    private static Vector2? Spot(Actor thing)
    {
        // Casts rays from the camera without moving the pointer, unlike Reaches. A place counts if
        // it lies before the camera, on the screen, and the first hit belongs to the thing; null
        // means that no place does.
        foreach (var place in Handwork.PlacesOf(thing))
        {
            var seen = Head.myMainCam!.WorldToScreen(place);
            if (seen.Z <= 0 || seen.X < 0 || seen.Y < 0 || seen.X > Screen.Width || seen.Y > Screen.Height) continue;
            if (Colliders.Raycast(Head.myMainCam.ScreenToRay(new(seen.X, seen.Y)), out var hit, HandRay.MaxDistance, HandRay.Hittable) && hit.Object.GetAbove<Actor>() is var met && met != null && met.Owner == thing.Owner) return new(seen.X, seen.Y);
        }
        return null;
    }

    private void PutBack()
    {
        if (manner.ByFinger)
        {
            // Two fingers, numbers 7 and 8, touch 60 apart and are then lifted together.
            foreach (var phase in (TouchPhase[])[TouchPhase.Began, TouchPhase.Ended])
            {
                for (var finger = 0; finger < 2; finger++) ScriptedInput.Touch(phase, Finger + finger, at + new Vector2(60 * finger, 0));
                Frames(3);
            }
            return;
        }
        ScriptedInput.Press(1);
        Frames(3);
        ScriptedInput.Release(1);
        Frames();
    }

    /// <summary>Does with a thing what it is there for, if he gets hold of it.</summary>
    private void Drag(Actor thing)
    {
        if (!Aim(thing)) return;
        var touched = Hand.HitInfo.Point;
        // Where there is a rim, he has to take hold there. Both ways of giving up come before the
        // press, so no button stays down.
        if (Handwork.RimOf(thing, touched).ToArray() is { Length: > 0 } rim && !Array.Exists(rim, place => Sees(place, thing))) return;
        // Sees has moved the pointer to the rim, so the point of contact is read again; WayOf
        // starts from it.
        touched = Hand.HitInfo.Point;
        Set(true);
        Frames(1 + haste.Next(9));
        if (thing is CommonHoldableTriggerForTarget part && Spot(part.targetPlaces[0]!) is { } goal)
        {
            Move(goal);
            Frames(haste.Next(9));
        }
        foreach (var place in Handwork.WayOf(thing, touched)) Point(place);
        Set(false);
        Frames();
    }
}
