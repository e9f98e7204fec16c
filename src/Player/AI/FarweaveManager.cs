using Engine.Audio;
using Engine.Base;
using Engine.Scenes;
using Player.Core;

namespace Player.AI;

/// <summary>Gives the sound manager its ears: what is spoken to a step is written down, or stored at the platform server for judging.</summary>
public sealed class FarweaveManager : Component
{
    /// <summary>Its text events lead to <see cref="OutputStringByFwvMicrophoneToStringByAli"/>.</summary>
    public FwvMicrophoneToStringByAli? fwvMicrophoneToStringByAli;

    protected override void OnStart()
    {
        if (SoundManager.Instance is var sounds && sounds == null) return;
        sounds.startTranVoiceToStringAction = StartTranVoiceToStringAction;
        sounds.endTranVoiceToStringAction = EndTranVoiceToStringAction;
        sounds.fwvManagerUploadAudioClipToServerAction = UploadAudioClipDataToServer;
    }

    public void StartTranVoiceToStringAction()
    {
        if (fwvMicrophoneToStringByAli == null) Log.Info("fwvMicrophoneToStringByAli为空", this);
        // What tells an author that the wiring is right would stand in the learner's answer.
        else if (!fwvMicrophoneToStringByAli.IsSetUp) TipsWinManager.Tell("这里还没有语音识别服务，请直接输入", TipsKind.Warning);
        else
        {
            // Whoever goes on to the next field at once would not be heard while the last words of this one are waited for, and find them there.
            if (fwvMicrophoneToStringByAli.IsBusy && !Microphone.IsRecording)
            {
                fwvMicrophoneToStringByAli.InterruptTransData();
                fwvMicrophoneToStringByAli.Reset();
            }
            fwvMicrophoneToStringByAli.StartTransData();
        }
    }

    public void EndTranVoiceToStringAction()
    {
        if (fwvMicrophoneToStringByAli == null) Log.Info("fwvMicrophoneToStringByAli为空", this);
        else fwvMicrophoneToStringByAli.EndTransData();
    }

    public void OutputStringByFwvMicrophoneToStringByAli(string str)
    {
        if (SoundManager.Instance is var sounds && sounds != null) sounds.outputStringActionByFwvMicrophoneToStringByAli?.Invoke(str);
    }

    /// <summary>Whoever waits for the address is told, too, when there will be none.</summary>
    public void UploadAudioClipDataToServer(AudioClip? audioClip)
    {
        if (SoundManager.Instance is var sounds && sounds == null) return;
        // By the time that a slow one has arrived, somebody else may be waiting for the next.
        var (progress, uploaded, failed) = (sounds.onUploadingAudioClipDataToServerProgress, sounds.onUploadedAudioClipDataToServer, sounds.onUploadAudioClipDataToServerFailed);
        if (audioClip is null) Refuse("未成功录制音频提交");
        else if (audioClip.Seconds < 1) Refuse("音频数据太短，作为无效数据中断");
        else StartRoutine(HTTPUtility.UploadAudioDataToServerTemp(
            WebRequestUtility.CombineHostUrlAndRelativeUrl(WebRequestUtility.hostUrl, "/user/saveTemporaryAudio"), audioClip.Data, "wav",
            share => progress?.Invoke(share),
            reply =>
            {
                if (reply["code"].Int == 1) uploaded?.Invoke(reply["result"]["audioUrl"].Text);
                else failed?.Invoke(reply["errMsg"].Text);
            },
            reply => Refuse("上传音频失败。" + reply)));

        void Refuse(string reason)
        {
            TipsWinManager.Tell(reason, TipsKind.Error);
            failed?.Invoke(reason);
        }
    }
}
