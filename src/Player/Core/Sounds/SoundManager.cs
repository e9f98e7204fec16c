using Engine.Audio;
using Engine.Base;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>Plays the short sounds of the interface and spoken texts, and hands voices to whoever can understand or store them.</summary>
[OneInProgram]
public sealed class SoundManager : Component
{
    public static SoundManager? Instance => World.Latest<SoundManager>();

    public static bool interSoundIsOn = true, tipSoundIsOn = true, stepSoundIsOn = true;

    /// <summary>Learners want hints to be spoken; who switches that off does so for all of them.</summary>
    internal static bool hintSoundIsOn = true;

    public SceneObject?[] btnsTransRoot = [];
    public AudioSource? interactiveAudioSource, stepSoundAudioSource, generalSpeaker;
    public AudioClip? interactiveAudioClip, simpleSuccessAudioClip, simpleErrorAudioClip;

    public Action? startTranVoiceToStringAction, endTranVoiceToStringAction;
    public Action<string>? outputStringActionByFwvMicrophoneToStringByAli;
    public Action<AudioClip>? fwvManagerUploadAudioClipToServerAction;
    public Action<float>? onUploadingAudioClipDataToServerProgress;
    public Action<string>? onUploadedAudioClipDataToServer;

    /// <summary>Called by the owner of the upload hook when the server refuses the voice or cannot be reached.</summary>
    public Action<string>? onUploadAudioClipDataToServerFailed;

    protected override void OnWake()
    {
        foreach (var root in btnsTransRoot)
        {
            if (root == null) continue;
            foreach (var button in root.GetAllBelow<Button>()) button.Owner.GetOrAdd<ButtonSound>();
            foreach (var toggle in root.GetAllBelow<Toggle>()) toggle.Owner.GetOrAdd<ToggleSound>();
        }
        if (generalSpeaker == null) generalSpeaker = Owner.Add<AudioSource>();
        if (interactiveAudioSource == null) interactiveAudioSource = Owner.Add<AudioSource>();
        // What lessons speak is what is heard of their steps.
        if (stepSoundAudioSource == null) stepSoundAudioSource = generalSpeaker;
        stepSoundAudioSource.Enabled = stepSoundIsOn;
    }

    protected override void OnEnable() => Widget.Clicked += Hear;

    protected override void OnDisable() => Widget.Clicked -= Hear;

    private void Hear(Widget clicked)
    {
        if (Instance != this) return;
        if (clicked.Owner.Get<ClickSound>() is { soundAudioClip: { } own }) PlayAudioClip(own);
        else PlayInteractiveAudioClip();
    }

    /// <summary>As after starting the program: who sat here before may have wanted silence.</summary>
    public static void SwitchAllOn() => hintSoundIsOn = interSoundIsOn = tipSoundIsOn = stepSoundIsOn = true;

    public void PlayInteractiveAudioClip()
    {
        if (interSoundIsOn) Play(interactiveAudioSource, interactiveAudioClip);
    }

    public void PlaySimpleSuccessAudioClip()
    {
        if (tipSoundIsOn) Play(interactiveAudioSource, simpleSuccessAudioClip);
    }

    public void PlaySimpleErrorAudioClip()
    {
        if (tipSoundIsOn) Play(interactiveAudioSource, simpleErrorAudioClip);
    }

    /// <summary>Tells the learner of a mistake where there is anything to play it.</summary>
    public static void TellMistake()
    {
        if (Instance != null) Instance.PlaySimpleErrorAudioClip();
    }

    /// <summary>Tells the learner that a step is done, unless he is just being told of a mistake in it.</summary>
    public static void TellDone()
    {
        if (Instance == null || Instance.interactiveAudioSource is var source && source == null) return;
        if (!source.IsPlaying || source.Clip != Instance.simpleErrorAudioClip) Instance.PlaySimpleSuccessAudioClip();
    }

    public void PlayMinusScoreAudioClip() => Log.Info("播放播放扣分的音频", this);

    public void PlayAudioClip(AudioClip? audioClip) => Play(interactiveAudioSource, audioClip);

    public void PlayAudioClipSource(AudioClip? audioClip) => Play(interactiveAudioSource, audioClip);

    public void PlayAudioClipToGeneralSpeaker(AudioClip? audioClip) => Play(generalSpeaker, audioClip);

    public void StopGeneralSpeaker()
    {
        if (generalSpeaker == null) return;
        generalSpeaker.Stop();
        generalSpeaker.Clip = null;
    }

    public void StartTranVoiceToString(Action<string>? strStreamAction, Action<AudioClip>? lastAudioAction = null, Action<string>? failedAction = null)
    {
        startTranVoiceToStringAction?.Invoke();
        outputStringActionByFwvMicrophoneToStringByAli = strStreamAction;
    }

    public void EndTranVoiceToString() => endTranVoiceToStringAction?.Invoke();

    public void StartUploadAudioClipDataToServer(AudioClip ac, Action<float>? uploadingProgressAction, Action<string>? uploadedAction, Action<string>? failedAction = null)
    {
        onUploadingAudioClipDataToServerProgress = uploadingProgressAction;
        onUploadedAudioClipDataToServer = uploadedAction;
        onUploadAudioClipDataToServerFailed = failedAction;
        if (fwvManagerUploadAudioClipToServerAction is { } upload) upload(ac);
        else
        {
            const string reason = "当前模式不实际上传音频文件进行评判";
            TipsWinManager.Tell(reason);
            failedAction?.Invoke(reason);
        }
    }

    private static void Play(AudioSource? source, AudioClip? clip)
    {
        if (source == null || clip is null) return;
        source.Clip = clip;
        source.Play();
    }
}
