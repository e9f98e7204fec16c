using Engine.Audio;
using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.AI;
using Player.Core;

namespace Player.Chat;

// Answers are read aloud while the figure is shown, and questions can be spoken.
public sealed partial class VeltranoAIAgentWin
{
    [Part] public MultiButton holdToTalkButton = null!;

    [Part("Speaker")] public FwvStringToSoundStreamByAliCosy fwvStringToSoundStreamByAliCosy = null!;
    [Part("Listener")] public FwvMicrophoneToStringByAli fwvMicrophoneToStringByAli = null!;

    private bool fwvStringToSoundStreamByAliCosyWorking, isReadingAnswer, recognizingVoice;

    /// <summary>What stood in the field before the learner began to speak; the spoken words follow it.</summary>
    private string typedBefore = "";

    /// <summary>The spoken words as they stand in the field.</summary>
    private string heard = "";
    private string placeholder = "";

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

    /// <summary>Writes what is spoken as a question.</summary>
    public void FillQuestion(string spoken)
    {
        // A question that has been sent needs no last words.
        if (outputingAnswer) return;
        // They come a moment after the button was let go, when the learner may type on: that stays behind them, and what he has changed stays as it is.
        var (known, text) = (typedBefore + heard, askingInputField.Text);
        if (!text.StartsWith(known, StringComparison.Ordinal)) return;
        (askingInputField.Text, heard) = (typedBefore + spoken + text[known.Length..], spoken);
    }

    /// <summary>Reads the next piece of the answer aloud, if somebody is there to do it.</summary>
    public void ReadAnswer(string delta)
    {
        if (avatarBodyTransform == null || !avatarVisibleToggle.IsOn || !questionAnswerWin.IsOpen) return;
        fwvStringToSoundStreamByAliCosy.StartTransData(PlainText.Spoken(delta));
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
        if (Microphone.Devices.Count == 0)
        {
            TipsWinManager.Tell("没有找到麦克风，请接上后再试", TipsKind.Warning);
            return;
        }
        if (!fwvMicrophoneToStringByAli.IsSetUp)
        {
            TipsWinManager.Tell("这里还没有语音识别服务，请直接输入问题", TipsKind.Warning);
            return;
        }
        // Whoever has let go too early presses again at once. He would not be heard while the last words are waited for.
        if (fwvMicrophoneToStringByAli.IsBusy)
        {
            fwvMicrophoneToStringByAli.InterruptTransData();
            fwvMicrophoneToStringByAli.Reset();
        }
        (recognizingVoice, typedBefore, heard, placeholder) = (true, askingInputField.Text, "", askingInputField.Placeholder);
        askingInputField.Placeholder = "正在听，说完松开";
        fwvMicrophoneToStringByAli.StartTransData();
        agentButtonAnimator.SetBool("Working", true);
    }

    private void EndTalking()
    {
        if (!recognizingVoice) return;
        fwvMicrophoneToStringByAli.EndTransData();
        StopListening();
    }

    private void CancelTalking()
    {
        if (!recognizingVoice) return;
        fwvMicrophoneToStringByAli.InterruptTransData();
        StopListening();
    }

    /// <summary>Wired in the template, too: silence ends a run whose button is still held.</summary>
    public void StopListening()
    {
        if (!recognizingVoice) return;
        recognizingVoice = false;
        askingInputField.Placeholder = placeholder;
        agentButtonAnimator.SetBool("Working", false);
        Focus.Set(askingInputField);
    }
}
