using Engine.Audio;
using Engine.Base;
using Engine.Files;
using Engine.Scenes;
using Player.Bridge;

namespace Player.AI;

/// <summary>
/// Writes down what is said while it is said. A run ends when told so, after some silence, or after twenty seconds; its last
/// words follow a moment later.
/// </summary>
public sealed class FwvMicrophoneToStringByAli : SpeechConverter
{
    public const string Model = "paraformer-realtime-v2";
    public const int SampleRate = 16000;

    private const string RecordingFolder = "QVFarweaveRealVoice";

    /// <summary>Samples of one message.</summary>
    private const int ChunkLength = 1600;

    /// <summary>Seconds of a run.</summary>
    private const int LongestRun = 20;

    /// <summary>Plays what is recorded without a sound, for whoever shows it; one is added if none is named.</summary>
    public AudioSource? playingAudioSource;

    /// <summary>A chunk without a stronger sample is silent, and so many seconds of them end a run.</summary>
    public float silenceThreshold = 0.002f, silenceDuration = 3;

    /// <summary>Gets the text as far as it is understood, in every frame.</summary>
    public SceneEvent drivingEventAllways = new();

    /// <summary>Gets the whole text, once.</summary>
    public SceneEvent drivingEventByLastDatum = new();

    /// <summary>Gets the recording when a run ends.</summary>
    public SceneEvent drivingAudioClipEventByEndingTransData = new();

    /// <summary>Told why a run has brought no word, unless it was interrupted.</summary>
    [NotAuthored] public Action<string>? spokenInVain;

    /// <summary>What the learner says in this run.</summary>
    private AudioClip? microphoneClip;
    private bool isRecording;

    /// <summary>How many samples have come, and how many of them have been sent.</summary>
    private int recorded, sent;
    private double lastTimeWithSound;
    private double startRecordTime;

    /// <summary>The text so far, and its finished sentences.</summary>
    private string result = "", committedText = "";

    /// <summary>The sentence that came last, if it was finished. A service may tell it twice.</summary>
    private string? committedSentence;

    /// <summary>The task that the service knows of.</summary>
    private string taskId = "";
    private bool taskStarted;

    /// <summary>Only the last words are waited for.</summary>
    private bool isFinishing;

    /// <summary>What was said is not meant to be written down.</summary>
    private bool interrupted;

    /// <summary>The service could not be asked, or has failed.</summary>
    private bool unanswered;
    private bool heardSound;

    private Routine? talking, capturing, receiving;

    protected override string ConfigName => "FwvMicrophoneToStringByAliCfg";

    public override AIFunctionType GetAIFunctionType() => AIFunctionType.ASR;

    public string GetResult() => result;

    public override void SetAuthInfo(string configJson)
    {
        base.SetAuthInfo(configJson);
        Log.Info("FwvMicrophoneToStringByAli配置文件加载完毕.", this);
    }

    public void StartTransData()
    {
        if (RefusesInput()) return;
        if (Microphone.Devices.Count == 0)
        {
            Log.Info("没有录音设备，不能启动FwvMicrophoneToStringByAli", this);
            return;
        }
        interrupted = unanswered = heardSound = false;
        if (!FindsAccess())
        {
            result = TestText;
            StartTest("URL、apiKey、workspace");
            return;
        }
        if (!Reach.May(this, Outside.Microphone, "", StartTransData) || !Reach.May(this, Outside.Server, url, StartTransData)) return;
        isTestMode = false;
        if (!AIUsage().BeginSession("语音识别")) return;
        Connect();
        result = "";
        OnStartTransData();
        AIUsage().RememberModel(Model, Model);
        LockIn();
        (startRecordTime, recorded, sent, refusals) = (Now, 0, 0, 0);
        // From the first word on, though the service may take a moment to get ready; and a little longer than a run, which would otherwise miss its end.
        (microphoneClip, isRecording) = (Microphone.Start(LongestRun + 1, SampleRate), true);
        talking = StartRoutine(StartTask());
    }

    public override void EndTransData()
    {
        if (isFinishing) return;
        StopCapturing();
        EndRequest();
        if (microphoneClip is { } clip && recorded > 0 && drivingAudioClipEventByEndingTransData.IsSet)
        {
            var taken = false;
            DriveEventWithAudioClip(drivingAudioClipEventByEndingTransData, new("TempRecording", clip.Data[..recorded], 1, SampleRate), ref taken);
            Log.Info("音频事件已驱动", this);
        }
        if (!lockIn || dataPort == null || (!dataPort.IsOpen && !dataPort.IsConnecting))
        {
            Log.Info("直接重置", this);
            unanswered = true;
            Reset();
            return;
        }
        isFinishing = true;
        // Else it is sent as soon as the service is ready.
        if (taskStarted) SendRest();
    }

    /// <summary>Ends the run at its next chunk, and nothing more of it is handed on.</summary>
    public void InterruptTransData()
    {
        interrupted = true;
        if (lockIn && !taskStarted) EndTransData();
    }

    public override void Reset()
    {
        var wasOn = lockIn;
        base.Reset();
        StopCapturing();
        SaveRecording(RecordingFolder, SampleRate);
        talking?.Stop();
        receiving?.Stop();
        events.Clear();
        (committedText, committedSentence, taskId, taskStarted, isFinishing, microphoneClip) = ("", null, "", false, false, null);
        Disconnect();
        if (wasOn && !interrupted && result.Length == 0) spokenInVain?.Invoke(WhyNothingCame());
    }

    private string WhyNothingCame() =>
        unanswered ? "语音识别服务没有应答，请检查网络后再试"
        : recorded < SampleRate / 2 ? "请按住按钮说话，说完再松开"
        : heardSound ? "没有听清，请再说一次"
        : "没有听到声音，请检查麦克风";

    protected override void OnUpdate()
    {
        base.OnUpdate();
        if (IsTestDue && !drivenByLastDatum && !interrupted) DriveEventWithString(drivingEventByLastDatum, TestText, ref drivenByLastDatum);
    }

    protected override void OnUpdateDrivingEvent()
    {
        if (result.Length > 0) DriveEventWithString(drivingEventAllways, result, ref transferring);
    }

    /// <summary>Nobody is listened to unseen, and the next run finds the way free.</summary>
    protected override void OnDisable()
    {
        interrupted = true;
        if (lockIn) Fail(null);
    }

    /// <param name="reason">None when nobody is to blame.</param>
    private void Fail(string? reason)
    {
        unanswered = true;
        EndRequest(reason);
        Reset();
    }

    private IEnumerator<IWait?> StartTask()
    {
        if (refusals > 0) yield return Wait.Seconds(BetweenTries);
        var latest = Now + patience;
        if (!IsConnected) Log.Info("等待WebSocket数据站打开", this);
        yield return Wait.Until(() => IsConnected || Now > latest);
        if (!IsConnected)
        {
            Log.Error("webSocket连接等待超时，请检查网络.", this);
            Fail("webSocket连接等待超时");
            yield break;
        }
        var task = new RunTaskInstruction();
        taskId = task.header.task_id;
        yield return Wait.For(dataPort!.SendText(Json.Write(task), status =>
        {
            Log.Info("启动指令发送成功." + status, this);
            receiving = StartRoutine(dataPort.ReceiveString(Receive, Fail, loop: true, 2048));
        }, problem =>
        {
            Log.Error("启动指令发送失败. " + problem, this);
            Fail(problem);
        }));
        yield return Wait.Seconds(patience);
        if (!taskStarted) Fail("语音识别服务没有应答");
    }

    private void SendRest()
    {
        SendSpoken(isLast: true);
        talking?.Stop();
        talking = StartRoutine(FinishTask());
    }

    private IEnumerator<IWait?> FinishTask()
    {
        yield return Wait.For(dataPort!.SendText(Json.Write(new FinishTaskInstruction(taskId)),
            status => Log.Info("终止指令发送成功." + status, this), problem => Log.Error("终止指令发送失败." + problem, this)));
        // The task's end resets the converter. One that never comes must not keep it locked.
        yield return Wait.Seconds(patience);
        unanswered = true;
        Reset();
    }

    private IEnumerator<IWait?> Capture()
    {
        Log.Info("Start Getting Streaming Audio", this);
        yield return Wait.Until(() => Microphone.Position > 0 || Now - startRecordTime > patience);
        if (Microphone.Position == 0)
        {
            Log.Error("麦克风没有声音数据", this);
            EndTransData();
            yield break;
        }
        if (playingAudioSource == null) playingAudioSource = Owner.Add<AudioSource>();
        (playingAudioSource.IgnoresListenerVolume, playingAudioSource.Mute, playingAudioSource.Clip) = (true, true, microphoneClip);
        playingAudioSource.Play();
        lastTimeWithSound = Now;
        do
        {
            yield return Wait.Seconds(0.1f);
            SendSpoken(isLast: false);
        }
        while (GoesOn());
        EndTransData();
    }

    private bool GoesOn()
    {
        if (interrupted)
        {
            Log.Info("当前语音是指令，已自动中断识别文本的进程", this);
            return false;
        }
        if (Now - lastTimeWithSound > silenceDuration)
        {
            Log.Info("说话结束", this);
            return false;
        }
        return Now - startRecordTime <= LongestRun && WebGLMicrophoneGuard.IsRecording(null) && IsConnected;
    }

    /// <summary>Sends all whole chunks that have come; in the end also what is left, filled up with silence.</summary>
    private void SendSpoken(bool isLast)
    {
        recorded = Math.Max(recorded, Microphone.Position);
        for (; sent + ChunkLength <= recorded || (isLast && sent < recorded); sent += ChunkLength)
        {
            var chunk = new float[ChunkLength];
            microphoneClip!.Data.AsSpan(sent, Math.Min(ChunkLength, recorded - sent)).CopyTo(chunk);
            var bytes = SoundUtility.ConvertFloatArrayToByteArray(chunk, 16);
            if (voiceRecord) bytesList.AddRange(bytes);
            StartRoutine(dataPort!.SendBytes(bytes, null, null));
            if (!SoundUtility.IsSilent(chunk, silenceThreshold)) (lastTimeWithSound, heardSound) = (Now, true);
        }
    }

    private void StopCapturing()
    {
        capturing?.Stop();
        capturing = null;
        if (!isRecording) return;
        recorded = Math.Max(recorded, Microphone.Position);
        Microphone.Stop();
        isRecording = false;
        if (playingAudioSource != null) playingAudioSource.Stop();
    }

    private void Receive(string piece)
    {
        Log.Info("Received: " + piece, this);
        events.Add(piece);
        while (events.Next() is { } message) Handle(message);
    }

    private void Handle(string message)
    {
        if (!Json.TryParse(message, out var told)) return;
        switch (told["header"]["event"].Text)
        {
            case "":
                Log.Info("没有header，启动失败", this);
                break;
            case "task-started":
                taskStarted = true;
                // Whoever has let go of the button in the meantime has said everything.
                if (isFinishing) SendRest();
                else capturing = StartRoutine(Capture());
                break;
            case "task-finished":
                HandOver();
                AIUsage().CloseSession(true, null);
                Reset();
                break;
            case "task-failed" when !taskStarted && TriesAgain():
                talking?.Stop();
                talking = StartRoutine(StartTask());
                break;
            case "task-failed":
                Log.Error(message, this);
                Fail(message);
                break;
            default:
                TakeResult(told["payload"]);
                break;
        }
    }

    private void HandOver()
    {
        if (result.Length == 0 || interrupted) return;
        var taken = false;
        Log.Info("task-finished result：" + result, this);
        DriveEventWithString(drivingEventAllways, result, ref taken);
        if (haveResultData && !drivenByLastDatum) DriveEventWithString(drivingEventByLastDatum, result, ref drivenByLastDatum);
    }

    private void TakeResult(Json payload)
    {
        var sentence = payload["output"]["sentence"];
        if (sentence["heartbeat"].Bool) return;
        if (!payload.Has("output")) Log.Info("结果没有output路径", this);
        else if (sentence.IsMissing) Log.Info("结果没有sentence路径", this);
        else if (!sentence.Has("text")) Log.Info("结果没有text路径", this);
        else
        {
            var text = sentence["text"].Text;
            if (sentence["sentence_end"].Bool)
            {
                if (text != committedSentence) committedText += text;
                (committedSentence, result) = (text, committedText);
            }
            else (committedSentence, result) = (null, committedText + text);
            Log.Info("识别结果：" + result, this);
        }
        haveResultData |= result.Length > 0;
    }
}
