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
        else fwvMicrophoneToStringByAli.StartTransData();
    }

    public void EndTranVoiceToStringAction()
    {
        if (fwvMicrophoneToStringByAli == null) Log.Info("fwvMicrophoneToStringByAli为空", this);
        else fwvMicrophoneToStringByAli.EndTransData();
    }

    public void OutputStringByFwvMicrophoneToStringByAli(string str) => TellStep(sounds => sounds.outputStringActionByFwvMicrophoneToStringByAli?.Invoke(str));

    /// <summary>Whoever waits for the address is told, too, when there will be none.</summary>
    public void UploadAudioClipDataToServer(AudioClip? audioClip)
    {
        if (audioClip is null) Refuse("未成功录制音频提交");
        else if (audioClip.Seconds < 1) Refuse("音频数据太短，作为无效数据中断");
        else StartRoutine(HTTPUtility.UploadAudioDataToServerTemp(
            WebRequestUtility.CombineHostUrlAndRelativeUrl(WebRequestUtility.hostUrl, "/user/saveTemporaryAudio"), audioClip.Data, "wav",
            progress => TellStep(sounds => sounds.onUploadingAudioClipDataToServerProgress?.Invoke(progress)),
            reply => TellStep(sounds =>
            {
                if (reply["code"].Int == 1) sounds.onUploadedAudioClipDataToServer?.Invoke(reply["result"]["audioUrl"].Text);
                else sounds.onUploadAudioClipDataToServerFailed?.Invoke(reply["errMsg"].Text);
            }),
            reply => Refuse("上传音频失败。" + reply)));
    }

    private static void Refuse(string reason)
    {
        TipsWinManager.Tell(reason, TipsKind.Error);
        TellStep(sounds => sounds.onUploadAudioClipDataToServerFailed?.Invoke(reason));
    }

    private static void TellStep(Action<SoundManager> tell)
    {
        if (SoundManager.Instance is var sounds && sounds != null) tell(sounds);
    }
}
