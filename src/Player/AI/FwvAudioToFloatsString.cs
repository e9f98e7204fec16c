using Engine.Audio;
using Engine.Base;
using Engine.Scenes;
using Player.Bridge;

namespace Player.AI;

/// <summary>Plays a sound and hands it on as numbers while it is heard: how strong each pitch is, or the samples themselves.</summary>
public sealed class FwvAudioToFloatsString : FarWeaveBase
{
    private const int Pitches = 128;

    /// <summary>Plays the sound; one is added if none is named.</summary>
    public AudioSource? sourceAudioSource;
    public AudioClip? clip;

    /// <summary>Pitches, not samples.</summary>
    public bool floatFromSpectrumData = true;
    public SpectrumWindow spectrumType;

    /// <summary>Gets the numbers of each frame as one text, with commas between them.</summary>
    public SceneEvent drivingEventAllways = new();

    public override void Initialize()
    {
        base.Initialize();
        if (sourceAudioSource == null) sourceAudioSource = Owner.Add<AudioSource>(made => made.IgnoresListenerVolume = true);
        else if (sourceAudioSource.IsPlaying) StartTransData(sourceAudioSource.Clip);
    }

    public void StartTransData(AudioClip? audioClip)
    {
        if (lockIn) Log.Info("数据Farweave入口处于锁定状态，执行完当前操作可以用Reset方法对其放开", this);
        else if (sourceAudioSource == null || audioClip is null) Log.Info("转换传送的数据不能为空", this);
        else
        {
            OnStartTransData();
            sourceAudioSource.Clip = clip = audioClip;
            sourceAudioSource.Play();
            StartRoutine(HandOn(audioClip));
            LockIn();
        }
    }

    public override void EndTransData()
    {
        base.EndTransData();
        if (sourceAudioSource != null) sourceAudioSource.Stop();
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
}
