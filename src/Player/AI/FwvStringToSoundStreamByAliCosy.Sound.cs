using Engine.Base;
using Engine.Files;

namespace Player.AI;

// What comes back: events, and sound that is heard while more of it comes.
public sealed partial class FwvStringToSoundStreamByAliCosy
{
    protected override bool MoreMayCome => textBuffer.Length > 0 || taskID.Length > 0;

    /// <summary>A second: less would stumble where the service takes its time.</summary>
    protected override int Ahead => SampleRate;

    protected override int SilentLooks => 20;

    protected override void OnPlayed()
    {
        Log.Info("持续空闲时间超过2秒，数据已经基本结束（服务器不再推新数据），或者声音播完了，或者超过单音频最长时长，结束音频播放", this);
        ResetEvent();
    }

    protected override void Handle(string name, Json told, string message)
    {
        heard = Now;
        switch (name)
        {
            case "task-started":
                Log.Info("任务启动成功，即将开始接收音频流", this);
                (taskStarted, refusals) = (true, 0);
                break;
            case "result-generated":
                NoteUsage(told["payload"]["usage"]);
                break;
            case "task-finished":
                Log.Info("任务完成", this);
                NoteUsage(told["payload"]["usage"]);
                GoOnWithout();
                break;
            case "task-failed" when !taskStarted && !interupt && TriesAgain():
                (textBuffer, preSendTime) = (firstBatch + textBuffer, Now);
                EndTask();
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

    private void TakeWanted(byte[] piece)
    {
        heard = Now;
        if (!interupt) TakeSound(piece);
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
}
