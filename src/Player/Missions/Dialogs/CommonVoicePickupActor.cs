using Engine.Audio;
using Engine.Base;
using Engine.Scenes;
using Player.AI;
using Player.Bridge;
using Player.Controllers;
using Player.Core;

namespace Player.Missions;

/// <summary>Listens as long as it is held.</summary>
public sealed class CommonVoicePickupActor : Actor
{
    private const float Shortest = 1;

    /// <summary>Start and stop the microphone.</summary>
    public SceneEvent startPressEvent = new(), endPressEvent = new();

    /// <summary>It listens only when it is the step's turn.</summary>
    public bool pressEventsNeedCondition = true;

    private bool isListening, isHeld;
    private ListeningSign? sign;
    private double pressed;

    [NotAuthored] public CommonVoiceJudgeStep? targetStep;

    protected override void OnWake()
    {
        base.OnWake();
        pausingMouseRotViewWhenHolding = true;
    }

    public override void DoWnFuncBtnDn(Hand hand)
    {
        base.DoWnFuncBtnDn(hand);
        if (!pressEventsNeedCondition && MayListen()) Listen();
        if (!JudgeHolddableSpecialCondition(hand))
        {
            StopListening();
            return;
        }
        if (pressEventsNeedCondition && MayListen()) Listen();
        if (!isListening) return;
        (isHeld, pressed) = (true, Time.Now);
    }

    public override void DoWnFuncBtnUp(Hand hand)
    {
        base.DoWnFuncBtnUp(hand);
        if (!isHeld) return;
        isHeld = false;
        var isTooShort = Time.Now - pressed < Shortest;
        // The microphone is let go in any case; what it has of a short press is too short to be kept.
        StopListening();
        if (isTooShort && Microphone.Devices.Count > 0) TipsWinManager.Tell(CommonUiLang.Text(targetStep, "音频时间太短无效"));
        else if (targetStep != null)
        {
            if (Microphone.HeardNothing) targetStep.TellNobodyHears();
            targetStep.ShowTrigger();
        }
    }

    public bool JudgeHolddableSpecialCondition(Hand hand)
    {
        if (targetStep == null || targetStep.IsActiveStep) return true;
        targetStep.RefuseOutOfTurn();
        return false;
    }

    /// <summary>While the learner is asked he lets go: recorded from his answer on, all that he says until the next press would be judged.</summary>
    private bool MayListen()
    {
        if (Reach.May(this, Outside.Microphone, "", () => TipsWinManager.Tell(CommonUiLang.Text(targetStep, "现在可以按住说话了")))) return true;
        // Nobody is asked any more: he has said no, and may go on without.
        if (targetStep != null && targetStep.IsActiveStep && MsgWinManager.Instance is var box && box != null && !box.isOpen)
        {
            targetStep.TellNobodyJudges(CommonVoiceJudgeStep.NotAllowed);
            targetStep.ShowTrigger();
        }
        return false;
    }

    private void Listen()
    {
        isListening = true;
        // Who thinks about the next word is silent; his hand says when he has ended.
        foreach (var call in startPressEvent.Authored)
            if (call.Target is FwvMicrophoneToMulti microphone) microphone.silenceDuration = MathF.Max(microphone.silenceDuration, microphone.audioMaxLengthSec);
        startPressEvent.Invoke();
        if (Microphone.Devices.Count > 0) sign = ListeningSign.Show(targetStep != null ? targetStep.MyCommonMissionSrc() : null);
        else if (targetStep != null) targetStep.TellNobodyHears();
    }

    private void StopListening()
    {
        if (isListening) endPressEvent.Invoke();
        isListening = false;
        if (sign != null) sign.Close();
        sign = null;
    }
}
