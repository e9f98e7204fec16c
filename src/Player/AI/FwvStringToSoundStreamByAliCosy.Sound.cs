using Engine.Audio;
using Engine.Base;
using Engine.Files;
using Engine.Scenes;

namespace Player.AI;

// What comes back: events, and sound that is heard while more of it comes.
public sealed partial class FwvStringToSoundStreamByAliCosy
{
    /// <summary>The sound of each task begins like a file.</summary>
    private const int HeaderLength = 44;

    private readonly SoundBuffer buffer = new();

    /// <summary>Bytes that make no whole sample yet, or no whole header.</summary>
    private byte[] rest = [];
    private bool headerPassed;

    /// <summary>The reader of the sound that plays. Runs on the device's thread.</summary>
    public void OnAudioRead(Span<float> data) => buffer.Read(data);

    private void TakeSound(byte[] piece)
    {
        if (interupt) return;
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
        if (buffer.Count > SampleRate) BeginToPlay();
    }

    private void ForgetBytes() => (rest, headerPassed) = ([], false);

    private void TakeEvents(string piece)
    {
        events.Add(piece);
        while (events.Next() is { } message) Handle(message);
    }

    private void Handle(string message)
    {
        Log.Info("ReceiveResult Received:  " + message, this);
        if (!Json.TryParse(message, out var told))
        {
            Log.Info("e.Message:" + message, this);
            return;
        }
        switch (told["header"]["event"].Text)
        {
            case "":
                Log.Info("没有header，启动失败", this);
                break;
            case "task-started":
                Log.Info("任务启动成功，即将开始接收音频流", this);
                taskStarted = true;
                break;
            case "result-generated":
                NoteUsage(told["payload"]["usage"]);
                break;
            case "task-finished":
                Log.Info("任务完成", this);
                NoteUsage(told["payload"]["usage"]);
                GoOnWithout();
                break;
            case "task-failed":
                Log.Error("任务失败：" + message, this);
                AIUsage().CloseSession(false, message);
                GoOnWithout();
                break;
            default:
                Log.Info($"收到未知事件 {message}，暂不处理", this);
                break;
        }
    }

    private void NoteUsage(Json usage)
    {
        if (!usage.Has("input_tokens") && !usage.Has("characters") && !usage.Has("output_tokens")) return;
        AIUsage().NoteTokenUsage(usage[usage.Has("input_tokens") ? "input_tokens" : "characters"].Int, usage["output_tokens"].Int);
    }

    /// <summary>The connection is gone.</summary>
    private void Lose(string reason)
    {
        AIUsage().CloseSession(false, reason);
        GoOnWithout();
    }

    /// <summary>The service has done with what it got: what has come is still heard, even if it is short, and text that waits begins another task.</summary>
    private void GoOnWithout()
    {
        EndTask();
        if (textBuffer.Length > 0) Connect();
        if (interupt) ResetEvent();
        else if (buffer.Count > 0) BeginToPlay();
        else if (textBuffer.Length == 0 && playing is not { IsDone: false }) ResetEvent();
    }

    private void BeginToPlay()
    {
        if (playing is { IsDone: false }) return;
        if (!drivenByFirstDatum) DriveEvent(drivingEventByFirstDatum, ref drivenByFirstDatum);
        playing = StartRoutine(PlayToTheEnd());
    }

    private IEnumerator<IWait?> PlayToTheEnd()
    {
        Play(new("StreamClip", 1, SampleRate, OnAudioRead));
        // Twenty looks in a row without any sound, and none can come.
        for (var silent = 0; silent < 20 && playingAudioSource != null && playingAudioSource.IsPlaying; silent++)
        {
            yield return Wait.Seconds(0.1f);
            if (buffer.Count > 0 || textBuffer.Length > 0 || taskID.Length > 0) silent = -1;
        }
        Log.Info("持续空闲时间超过2秒，数据已经基本结束（服务器不再推新数据），或者声音播完了，或者超过单音频最长时长，结束音频播放", this);
        ResetEvent();
    }

    private void Play(AudioClip clip)
    {
        var taken = false;
        playingAudioSource!.Clip = clip;
        playingAudioSource.Play();
        DriveEventWithAudioClip(drivingEventAllways, clip, ref taken);
    }

    private void FallSilent()
    {
        buffer.Clear();
        if (playingAudioSource == null) return;
        playingAudioSource.Stop();
        playingAudioSource.Clip = null;
    }
}
