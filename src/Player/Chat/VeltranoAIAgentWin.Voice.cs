using Engine.Base;
using Engine.Scenes;
using Player.AI;
using Player.Core;

namespace Player.Chat;

// Answers are read aloud while the figure is shown, and questions can be spoken.
public sealed partial class VeltranoAIAgentWin
{
    [Part] public MultiButton holdToTalkButton = null!;

    /// <summary>Whoever speaks and listens stands below the window.</summary>
    private ISpeaker? fwvStringToSoundStreamByAliCosy;
    private IRecogniser? fwvMicrophoneToStringByAli;
    private bool fwvStringToSoundStreamByAliCosyWorking, isReadingAnswer, recognizingVoice;

    // Wired in the template.

    public void SetFwvStringToSoundStreamByAliCosyWorking()
    {
        fwvStringToSoundStreamByAliCosyWorking = true;
        Log.Info("文转声Farweave工作开始。", this);
    }

    public void SetFwvStringToSoundStreamByAliCosyCompleted()
    {
        fwvStringToSoundStreamByAliCosyWorking = false;
        StopReading();
        Log.Info("文转声Farweave工作结束。", this);
    }

    /// <summary>Reads the next piece of the answer aloud, if somebody is there to do it.</summary>
    public void ReadAnswer(string delta)
    {
        if (avatarBodyTransform == null || !avatarVisibleToggle.IsOn) return;
        if (fwvStringToSoundStreamByAliCosy.IsAlive()) fwvStringToSoundStreamByAliCosy.StartTransData(delta);
        if (isReadingAnswer) return;
        TriggerAvatar("Talking");
        isReadingAnswer = true;
    }

    private void StopReading()
    {
        isReadingAnswer = false;
        TriggerAvatar("Idle");
    }

    private void StartTalking()
    {
        if (!fwvMicrophoneToStringByAli.IsAlive()) return;
        recognizingVoice = true;
        fwvMicrophoneToStringByAli.StartTransData();
        agentButtonAnimator.SetBool("Working", true);
    }

    private void EndTalking()
    {
        if (fwvMicrophoneToStringByAli.IsAlive()) fwvMicrophoneToStringByAli.EndTransData();
        StopListening();
    }

    private void CancelTalking()
    {
        if (!recognizingVoice) return;
        if (fwvMicrophoneToStringByAli.IsAlive()) fwvMicrophoneToStringByAli.InterruptTransData();
        StopListening();
    }

    private void StopListening()
    {
        recognizingVoice = false;
        agentButtonAnimator.SetBool("Working", false);
    }
}
