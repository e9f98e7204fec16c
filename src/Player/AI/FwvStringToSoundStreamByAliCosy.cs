using Engine.Base;
using Engine.Files;
using Engine.Scenes;
using Player.Bridge;

namespace Player.AI;

/// <summary>
/// Reads a text aloud while it is still being written. The pieces go out in batches, and what comes back is heard as soon as
/// there is a second of it.
/// </summary>
public sealed partial class FwvStringToSoundStreamByAliCosy : SpeakingConverter
{
    private const string RecordingFolder = "QVFarweaveStringToVoice";

    /// <summary>A stopped run waits so many seconds for the service to end its task.</summary>
    private const float Farewell = 2;

    /// <summary>A voice by its name; without one <see cref="voice"/> speaks.</summary>
    public string voiceName = "";
    public AliCosyVoice voice;

    /// <summary>Seconds between two batches of text.</summary>
    public float bufferDuration = 3;

    [Authored] private string model = "";

    /// <summary>The task that the service knows of, and how far it is. A run has another one if text comes after the first has finished.</summary>
    private string taskID = "";
    private bool taskStarted, hasSendFinishTask;

    /// <summary>Text that was not sent yet.</summary>
    private string textBuffer = "";

    /// <summary>What the present task began with: nobody speaks it if the task is refused.</summary>
    private string firstBatch = "";
    private double preSendTime;

    /// <summary>When the service has last said something, or had no reason to.</summary>
    private double heard;

    /// <summary>Takes text.</summary>
    private bool isTransfering;

    /// <summary>Nobody writes any further.</summary>
    private bool isWhole;

    /// <summary>Somebody wants no more of it.</summary>
    private bool interupt;

    private Routine? sending, receiving;

    protected override string ConfigName => "FwvStringToSoundStreamByAliCosyCfg";

    protected override bool HasAccess => base.HasAccess && model.Length > 0;

    public override void Initialize()
    {
        base.Initialize();
        RememberModel(model);
    }

    /// <summary>Takes the next piece of the text.</summary>
    public void StartTransData(string? content)
    {
        Log.Info("传入数据", this);
        if (isTransfering ? string.IsNullOrEmpty(content) : RefusesInput(content)) return;
        if (!isTransfering && !FindsAccess())
        {
            StartTest("URL、apiKey、workspace");
            return;
        }
        if (!isTransfering && !Reach.May(this, Outside.Server, url, () => StartTransData(content))) return;
        isTestMode = isWhole = false;
        textBuffer += content;
        Connect();
        if (isTransfering || !AIUsage().BeginSession("语音合成")) return;
        OnStartTransData();
        Log.Info("要转语音的文本内容：" + content, this);
        FallSilent();
        (isTransfering, preSendTime, refusals) = (true, Now, 0);
        LockIn();
        sending = StartRoutine(SendText());
    }

    /// <summary>The text is whole: what is left of it is sent now.</summary>
    public void EndText() => isWhole = true;

    /// <summary>Falls silent at once.</summary>
    public override void EndTransData()
    {
        if (!isTransfering)
        {
            ResetEvent();
            return;
        }
        Log.Info("中断Farweave", this);
        AIUsage().CloseSession(true, null);
        FallSilent();
        (isTransfering, interupt, textBuffer) = (false, true, "");
        sending?.Stop();
        playing?.Stop();
        if (IsConnected && taskID.Length > 0) sending = StartRoutine(TakeLeave());
        else ResetEvent();
    }

    public override void Reset() => ResetEvent();

    protected override void Configure(string name, string value)
    {
        if (name == nameof(model)) model = value;
        else base.Configure(name, value);
    }

    protected override void OnDisable()
    {
        if ((lockIn || isTestMode) && !Owner.IsHeld) ResetEvent();
    }

    private void ResetEvent()
    {
        SaveRecording(RecordingFolder, SampleRate);
        EndRequest();
        base.Reset();
        FallSilent();
        Disconnect();
        sending?.Stop();
        receiving?.Stop();
        playing?.Stop();
        EndTask();
        events.Clear();
        isTransfering = isWhole = interupt = isTestMode = false;
        textBuffer = "";
    }

    private void EndTask()
    {
        taskID = "";
        taskStarted = hasSendFinishTask = false;
        ForgetBytes();
    }

    private void Fail(string reason)
    {
        AIUsage().CloseSession(false, reason);
        ResetEvent();
    }

    /// <summary>Sends the text in batches, a task's first one soon, and tells when it has ended.</summary>
    private IEnumerator<IWait?> SendText()
    {
        var (connected, empty) = (Now, 0f);
        while (true)
        {
            yield return null;
            // Only more text connects anew. Asked first, since the connection comes beside the frames.
            var isRefused = isWhole && !dataPort!.IsConnecting && taskID.Length == 0 && playing is not { IsDone: false };
            // What is still to be heard needs nobody any more.
            if (IsConnected || (taskID.Length == 0 && textBuffer.Length == 0)) connected = Now;
            else if (isRefused || Now - connected > patience)
            {
                Log.Error("等待超时", this);
                Fail("等待连接超时");
                yield break;
            }
            // Whoever has the whole text and falls silent will not end his task either, and nobody could ask the next question.
            if (taskID.Length == 0 || taskStarted && !hasSendFinishTask || buffer.Count > 0 && playing is { IsDone: false }) heard = Now;
            else if (Now - heard > patience)
            {
                const string silent = "语音合成服务没有应答";
                Log.Error(silent, this);
                if (taskStarted) Lose(silent);
                else
                {
                    Fail(silent);
                    yield break;
                }
            }
            if (!IsConnected || hasSendFinishTask || (taskID.Length > 0 && !taskStarted)) continue;
            if (refusals > 0 && Now - preSendTime <= BetweenTries || !isWhole && Now - preSendTime <= (taskID.Length == 0 ? 1 : bufferDuration)) continue;
            if (textBuffer.Length > 0)
            {
                empty = 0;
                yield return Wait.For(SendBatch());
            }
            else if (taskID.Length > 0 && (isWhole || (empty += Time.Delta) > (int)(bufferDuration * 2)))
            {
                Log.Info("没有新的文本需要发送了，想服务器发送文本结束指令", this);
                hasSendFinishTask = true;
                yield return Wait.For(SendFinish("文本结束指令发送成功，慢慢等待音频结束."));
            }
        }
    }

    private IEnumerator<IWait?> SendBatch()
    {
        var (batch, isFirst) = (textBuffer, taskID.Length == 0);
        string command;
        if (isFirst)
        {
            var (name, requestModel) = ResolveRequestVoice();
            var task = new RunTaskInstructionForCosyTTS(batch, requestModel, name);
            (taskID, command, firstBatch) = (task.header.task_id, Json.Write(task), batch);
            // The count of one that was cut off is closed.
            AIUsage().BeginSession("语音合成");
            RememberModel(requestModel);
        }
        else command = Json.Write(new ContinueTaskInstructionForCosyTTS(taskID, batch));
        AIUsage().NoteInputText(batch);
        Log.Info("jsonString:" + command, this);
        (textBuffer, preSendTime) = ("", Now);
        yield return Wait.For(dataPort!.SendText(command, status =>
        {
            Log.Info(isFirst ? "启动指令及文本发送成功." + status : $"文本发送成功.{batch}---{status}", this);
            if (isFirst && receiving?.IsDone != false) receiving = StartRoutine(dataPort.ReceiveBytes(TakeWanted, Lose, loop: true, 4096, TakeEvents));
        }, problem =>
        {
            Log.Error("Error sending run-task instruction: " + problem, this);
            textBuffer = batch + textBuffer;
            Lose(problem);
        }));
    }

    private IEnumerator<IWait?> SendFinish(string done) => dataPort!.SendText(Json.Write(new FinishTaskInstruction(taskID)),
        status => Log.Info(done + status, this), problem => Log.Error("文本结束指令发送失败: " + problem, this));

    private IEnumerator<IWait?> TakeLeave()
    {
        if (!hasSendFinishTask) yield return Wait.For(SendFinish("文本结束指令发送成功，等待音频结束."));
        yield return Wait.Seconds(Farewell);
        ResetEvent();
    }

    private (string Voice, string Model) ResolveRequestVoice()
    {
        if (string.IsNullOrWhiteSpace(voiceName))
        {
            voice = AliCosyVoices.TranVoiceToV3(voice);
            return (voice.ToString(), model.Length > 0 ? model : AliCosyVoices.GetModelViaVoice(voice));
        }
        var name = voiceName.Trim();
        return (name, model.Length > 0 ? model : Enum.TryParse<AliCosyVoice>(name, ignoreCase: true, out var known) ? AliCosyVoices.GetModelViaVoice(known) : AliCosyVoices.NewModel);
    }

    private void RememberModel(string id)
    {
        const string family = "cosyvoice-";
        if (id.Length == 0) id = AliCosyVoices.NewModel;
        if (id.StartsWith(family, StringComparison.OrdinalIgnoreCase)) AIUsage().RememberModel(id, "CosyVoice", id[family.Length..]);
        else AIUsage().RememberModel(id, id, "");
    }
}
