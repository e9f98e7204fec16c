using System.Globalization;
using Engine.Audio;
using Engine.Base;
using Engine.Scenes;
using Player.Bridge;

namespace Player.AI;

/// <summary>Records what is said, and hands it on in several forms: as it grows, as a spectrum in every frame, and whole.</summary>
public sealed class FwvMicrophoneToMulti : FarWeaveBase
{
    private const int SampleRate = 16000;
    private const float MicrophoneStartTimeoutSec = 10;
    private const string RecordingFolder = "QVFwvMicrophoneToMulti";

    /// <summary>An hour takes 230 MB, which are there from the start.</summary>
    private const int MostSeconds = 3600;

    /// <summary>Seconds that are recorded at most.</summary>
    public int audioMaxLengthSec = 60;

    /// <summary>Plays the recording without a sound, for the spectrum; one is added if none is named.</summary>
    public AudioSource? playingAudioSource;

    /// <summary>Keeps each recording as a file.</summary>
    public bool voiceRecord;

    /// <summary>Gets the recording while it grows.</summary>
    public SceneEvent drivingEventByFirstDatum = new();
    public SpectrumWindow spectrumType;

    /// <summary>Gets 128 values of the spectrum, parted by commas.</summary>
    public SceneEvent drivingEventAllways = new();

    /// <summary>Gets what was recorded.</summary>
    public SceneEvent drivingAudioClipEventByEndingTransData = new();

    /// <summary>A frame without a stronger value is silent, and so many seconds of them end the recording.</summary>
    public float silenceThreshold = 0.002f, silenceDuration = 5;

    private AudioClip? microphoneClip;
    private bool interrupted;
    private Routine? recording;

    public void StartTransData()
    {
        if (lockIn) Log.Info("数据Farweave入口处于锁定状态，执行完当前操作可以用Reset方法对其放开", this);
        else if (Microphone.Devices.Count == 0) Log.Error("没有录音设备，不能启动 FwvMicrophoneToMulti", source: this);
        else if (Reach.May(this, Outside.Microphone, "", StartTransData))
        {
            OnStartTransData();
            lockIn = true;
            recording = StartRoutine(Record());
        }
    }

    public void InterruptTransData() => interrupted = true;

    public override void EndTransData()
    {
        if (microphoneClip is not { } clip)
        {
            if (lockIn) base.EndTransData();
            Reset();
            return;
        }
        var length = Microphone.Position;
        Stop();
        base.EndTransData();
        if (length > 0)
        {
            var taken = false;
            var spoken = clip.Data[..length];
            DriveEventWithAudioClip(drivingAudioClipEventByEndingTransData, new("TempRecording", spoken, 1, SampleRate), ref taken);
            if (voiceRecord) SoundUtility.Keep(RecordingFolder, Owner.Name, file => SoundUtility.SaveWav(file, spoken, SampleRate));
        }
        Reset();
    }

    protected override void OnDisable()
    {
        if (microphoneClip is null) return;
        Stop();
        Reset();
    }

    private void Stop()
    {
        recording?.Stop();
        (recording, microphoneClip) = (null, null);
        Microphone.Stop();
        if (playingAudioSource != null) playingAudioSource.Stop();
    }

    private IEnumerator<IWait?> Record()
    {
        interrupted = false;
        var (began, longest) = (Now, Math.Clamp(audioMaxLengthSec, 0, MostSeconds));
        microphoneClip = Microphone.Start(longest + 1, SampleRate);
        yield return Wait.Until(() => Microphone.Position > 0 || Now - began > MicrophoneStartTimeoutSec);
        if (Microphone.Position == 0)
        {
            Log.Error("麦克风启动超时，采集中止", source: this);
            EndTransData();
            yield break;
        }
        if (playingAudioSource == null) playingAudioSource = Owner.Add<AudioSource>();
        (playingAudioSource.IgnoresListenerVolume, playingAudioSource.Mute, playingAudioSource.Clip) = (true, true, microphoneClip);
        playingAudioSource.Play();
        haveResultData = true;
        if (!drivenByFirstDatum) DriveEventWithAudioClip(drivingEventByFirstDatum, microphoneClip, ref drivenByFirstDatum);
        var (heard, spectrum) = (Now, new float[128]);
        while (WebGLMicrophoneGuard.IsRecording(null))
        {
            playingAudioSource.ReadSpectrum(spectrum, spectrumType);
            var taken = false;
            if (drivingEventAllways.IsSet) DriveEventWithString(drivingEventAllways, string.Join(',', spectrum.Select(value => value.ToString(CultureInfo.CurrentCulture))), ref taken);
            if (!SoundUtility.IsSilent(spectrum, silenceThreshold)) heard = Now;
            if (interrupted) Log.Warn("当前语音是指令，已自动中断识别文本的进程", source: this);
            else if (Now - heard > silenceDuration) Log.Warn("沉默时间超过设定的时长，本轮转换自动关闭", source: this);
            else if (Now - began <= longest)
            {
                yield return null;
                continue;
            }
            break;
        }
        EndTransData();
    }
}
