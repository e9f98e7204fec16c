using Engine.Base;
using Engine.Files;
using Engine.Scenes;
using Player.Bridge;

namespace Player.AI;

/// <summary>Reads one whole text aloud, heard while the rest of it is still being made.</summary>
public sealed class FwvStringToSoundByAli : SpeakingConverter
{
    private const string RecordingFolder = "QVFarweaveRealVoice";

    public AliCosyVoice voice;

    [Authored] private string model = "";

    /// <summary>The service has done with the text, or is gone.</summary>
    private bool isWhole;

    /// <summary>When the latest piece of sound came. A service that falls silent in the middle would keep the converter locked.</summary>
    private double heardAt;

    private Routine? sending, receiving;

    protected override string ConfigName => "FwvTextToSoundByAliCfg";

    protected override bool HasAccess => base.HasAccess && model.Length > 0;

    protected override bool MoreMayCome => !isWhole && Now - heardAt < patience;

    protected override int Ahead => 0;

    protected override int SilentLooks => 2;

    public void StartTransData(string? content)
    {
        if (RefusesInput(content)) return;
        if (!FindsAccess())
        {
            StartTest("URL、apiKey、workspace");
            return;
        }
        if (!Reach.May(this, Outside.Server, url, () => StartTransData(content))) return;
        isTestMode = isWhole = false;
        StopRoutines();
        if (!AIUsage().BeginSession("语音合成")) return;
        OnStartTransData();
        AIUsage().RememberModel(model, "cosyvoice-v1");
        AIUsage().NoteInputText(content);
        bytesList.Clear();
        ForgetBytes();
        events.Clear();
        FallSilent();
        Log.Info("转语音的文本内容：" + content, this);
        Connect();
        LockIn();
        sending = StartRoutine(Send(content!));
    }

    public override void EndTransData()
    {
        EndRequest();
        Reset();
    }

    public override void Reset()
    {
        base.Reset();
        ResetEvent();
    }

    protected override void Configure(string name, string value)
    {
        if (name == nameof(model)) model = value;
        else base.Configure(name, value);
    }

    protected override void OnPlayed()
    {
        SaveRecording(RecordingFolder, SampleRate);
        Log.Info("音频结束，重置Farweave", this);
        EndTransData();
    }

    protected override void Handle(string name, Json told, string message)
    {
        switch (name)
        {
            case "task-started":
                Log.Info("任务启动成功，即将开始接收音频流", this);
                break;
            case "result-generated":
                break;
            case "task-finished":
                isWhole = true;
                if (playing is not { IsDone: false }) ResetEvent();
                break;
            default:
                Log.Error("task-failed事件：任务失败" + message, source: this);
                AIUsage().CloseSession(false, "task-failed");
                ResetEvent();
                break;
        }
    }

    protected override void OnDisable()
    {
        if ((lockIn || isTestMode) && !Owner.IsHeld) Reset();
    }

    private IEnumerator<IWait?> Send(string content)
    {
        var began = Now;
        yield return Wait.Until(() => IsConnected || Now - began > patience);
        if (!IsConnected)
        {
            Log.Error("等待超时", source: this);
            AIUsage().CloseSession(false, "等待连接超时");
            yield break;
        }
        var command = Json.Write(new RunTaskInstructionForTTS(content, AliCosyVoices.GetModelViaVoice(voice), voice.ToString()));
        Log.Info("jsonString:" + command, this);
        yield return Wait.For(dataPort!.SendText(command, status =>
        {
            Log.Info("启动指令发送成功." + status, this);
            receiving = StartRoutine(dataPort.ReceiveBytes(piece =>
            {
                heardAt = Now;
                TakeSound(piece);
            }, _ => isWhole = true, loop: true, 4096, TakeEvents));
        }, problem =>
        {
            Log.Error("Error sending run-task instruction: " + problem, source: this);
            AIUsage().CloseSession(false, problem);
        }));
    }

    /// <summary>Falls silent and lets go of the service. Whoever is locked stays so until <see cref="Reset"/>.</summary>
    private void ResetEvent()
    {
        AIUsage().CloseSession(true, null);
        FallSilent();
        Disconnect();
        StopRoutines();
        isTestMode = false;
    }

    private void StopRoutines()
    {
        sending?.Stop();
        receiving?.Stop();
        playing?.Stop();
        (sending, receiving, playing) = (null, null, null);
    }
}
