using Engine.Audio;
using Engine.Base;
using Engine.Scenes;
using Player.Bridge;

namespace Player.AI;

/// <summary>
/// Plays a sound and hands it on as numbers while it is heard: how strong each pitch is, or the samples themselves. Speech that is
/// still being made can be played only once: it is listened to where it is heard.
/// </summary>
public sealed class FwvAudioToFloatsString : FarWeaveBase
{
    private const int Pitches = 128;

    /// <summary>So many samples of speech are at hand behind the one that is heard.</summary>
    private const int Kept = 2048;

    /// <summary>Plays the sound; one is added if none is named.</summary>
    public AudioSource? sourceAudioSource;
    public AudioClip? clip;

    /// <summary>Pitches, not samples.</summary>
    public bool floatFromSpectrumData = true;
    public SpectrumWindow spectrumType;

    /// <summary>Gets the numbers of each frame as one text, with commas between them.</summary>
    public SceneEvent drivingEventAllways = new();

    /// <summary>Somebody else, who plays the speech.</summary>
    private AudioSource? speaker;

    public override void Initialize()
    {
        base.Initialize();
        if (sourceAudioSource == null) sourceAudioSource = Owner.Add<AudioSource>(made => made.IgnoresListenerVolume = true);
        else if (sourceAudioSource.IsPlaying || sourceAudioSource.PlayOnStart && sourceAudioSource.Clip is not null) StartTransData(sourceAudioSource.Clip);
    }

    public void StartTransData(AudioClip? audioClip)
    {
        if (lockIn) Log.Info("数据Farweave入口处于锁定状态，执行完当前操作可以用Reset方法对其放开", this);
        else if (sourceAudioSource == null || audioClip is null) Log.Info("转换传送的数据不能为空", this);
        else
        {
            OnStartTransData();
            clip = audioClip;
            speaker = audioClip.Samples > 0 ? null : World.All<AudioSource>().Find(source => source.IsPlaying && source.Clip == audioClip);
            if (speaker == null)
            {
                sourceAudioSource.Clip = audioClip;
                sourceAudioSource.Play();
            }
            StartRoutine(speaker == null ? HandOn(audioClip) : Listen(speaker, audioClip));
            LockIn();
        }
    }

    public override void EndTransData()
    {
        base.EndTransData();
        if (sourceAudioSource != null && speaker == null) sourceAudioSource.Stop();
        Reset();
    }

    protected override void OnDisable()
    {
        if (lockIn && !Owner.IsHeld) Reset();
    }

    private IEnumerator<IWait?> HandOn(AudioClip clip)
    {
        var (begun, told) = (Time.Real, 0);
        var pitches = new float[Pitches];
        yield return null;
        while (transferring && sourceAudioSource != null)
        {
            var values = pitches;
            if (floatFromSpectrumData) sourceAudioSource.ReadSpectrum(pitches, spectrumType);
            else
            {
                var due = Math.Min((int)((Time.Real - begun) * clip.Rate) * clip.Channels, clip.Data.Length);
                (values, told) = (clip.Data[told..due], due);
            }
            DriveEventWithString(drivingEventAllways, string.Join(',', values), ref transferring);
            yield return null;
        }
    }

    /// <summary>Ends with the speech: the next one comes in a clip of its own.</summary>
    private IEnumerator<IWait?> Listen(AudioSource speaker, AudioClip clip)
    {
        var (pitches, before) = (new float[Pitches], Time.Real);
        yield return null;
        while (transferring && speaker != null && speaker.Clip == clip)
        {
            var values = pitches;
            if (floatFromSpectrumData) speaker.ReadSpectrum(pitches, spectrumType);
            else
            {
                before = Math.Max(before, Time.Real - (double)Kept / clip.Rate);
                values = new float[(int)((Time.Real - before) * clip.Rate)];
                before += (double)values.Length / clip.Rate;
                speaker.ReadSamples(values);
            }
            DriveEventWithString(drivingEventAllways, string.Join(',', values), ref transferring);
            yield return null;
        }
        if (transferring) EndTransData();
    }
}
