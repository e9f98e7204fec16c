using Engine.Audio;
using Engine.Base;
using Engine.Content;
using Engine.Files;
using Engine.Scenes;
using Player.Bridge;

namespace Player.AI;

/// <summary>What converters share that speak: sound comes in pieces, and is heard while more of it comes.</summary>
public abstract class SpeakingConverter : SpeechConverter
{
    public const int SampleRate = 22050;

    /// <summary>The sound of each task begins like a file.</summary>
    private const int HeaderLength = 44;

    /// <summary>One is added if none is named.</summary>
    public AudioSource? playingAudioSource;

    /// <summary>The first sound is heard now.</summary>
    public SceneEvent drivingEventByFirstDatum = new();

    /// <summary>Gets the sound when it begins to play.</summary>
    public SceneEvent drivingEventAllways = new();

    private protected readonly SoundBuffer buffer = new();
    protected Routine? playing;

    /// <summary>Bytes that make no whole sample yet, or no whole header.</summary>
    private byte[] rest = [];
    private bool headerPassed;

    public override AIFunctionType GetAIFunctionType() => AIFunctionType.TTS;

    /// <summary>One access serves all that speak.</summary>
    public override string GetAIFarweaveType() => "FwvStringToSoundByAli";

    public override void SetAuthInfo(string configJson)
    {
        base.SetAuthInfo(configJson);
        Log.Info("FwvTextToSoundByAli配置文件加载完毕.", this);
    }

    public override void Initialize()
    {
        base.Initialize();
        if (playingAudioSource == null) playingAudioSource = Owner.Add<AudioSource>();
        playingAudioSource.Mute = false;
    }

    /// <summary>The reader of the sound that plays. Runs on the device's thread.</summary>
    public void OnAudioRead(Span<float> data) => buffer.Read(data);

    /// <summary>Whether sound may still come.</summary>
    protected abstract bool MoreMayCome { get; }

    /// <summary>So many samples must have come before the first is heard.</summary>
    protected abstract int Ahead { get; }

    /// <summary>So many looks without any sound, a tenth of a second apart, end the run once none can come.</summary>
    protected abstract int SilentLooks { get; }

    /// <summary>All has been heard.</summary>
    protected abstract void OnPlayed();

    /// <summary>Takes one event of the service.</summary>
    protected abstract void Handle(string name, Json told, string message);

    protected void TakeSound(byte[] piece)
    {
        byte[] bytes = rest.Length > 0 ? [.. rest, .. piece] : piece;
        rest = [];
        if (!headerPassed)
        {
            if (bytes.Length < HeaderLength)
            {
                rest = bytes;
                return;
            }
            headerPassed = true;
            if (bytes.AsSpan().StartsWith("RIFF"u8)) bytes = bytes[HeaderLength..];
        }
        if (bytes.Length % 2 == 1) (rest, bytes) = ([bytes[^1]], bytes[..^1]);
        if (voiceRecord) bytesList.AddRange(bytes);
        buffer.Add(bytes);
        if (buffer.Count > Ahead) BeginToPlay();
    }

    protected void ForgetBytes() => (rest, headerPassed) = ([], false);

    protected void TakeEvents(string piece)
    {
        events.Add(piece);
        while (events.Next() is { } message)
        {
            Log.Info("ReceiveResult Received:  " + message, this);
            if (!Json.TryParse(message, out var told)) Log.Info("e.Message:" + message, this);
            else if (told["header"]["event"].Text is { Length: > 0 } name) Handle(name, told, message);
            else Log.Info("没有header，启动失败", this);
        }
    }

    protected void BeginToPlay()
    {
        if (playing is { IsDone: false }) return;
        if (!drivenByFirstDatum) DriveEvent(drivingEventByFirstDatum, ref drivenByFirstDatum);
        playing = StartRoutine(PlayToTheEnd());
    }

    protected void FallSilent()
    {
        buffer.Clear();
        if (playingAudioSource == null) return;
        playingAudioSource.Stop();
        playingAudioSource.Clip = null;
    }

    protected override void OnUpdate()
    {
        base.OnUpdate();
        if (!isTestMode || !haveResultData || playingAudioSource == null || playingAudioSource.Clip is not null) return;
        if (Store.Load<AudioClip>("sounds/FwvTestModeTips") is { } tip) Play(tip);
    }

    private IEnumerator<IWait?> PlayToTheEnd()
    {
        Play(new("StreamClip", 1, SampleRate, OnAudioRead));
        for (var silent = 0; silent < SilentLooks && playingAudioSource != null && playingAudioSource.IsPlaying; silent++)
        {
            yield return Wait.Seconds(0.1f);
            if (buffer.Count > 0 || MoreMayCome) silent = -1;
        }
        OnPlayed();
    }

    private void Play(AudioClip clip)
    {
        var taken = false;
        playingAudioSource!.Clip = clip;
        playingAudioSource.Play();
        DriveEventWithAudioClip(drivingEventAllways, clip, ref taken);
    }
}
