using Engine.Base;
using Engine.Files;
using Engine.Scenes;

namespace Player.AI;

/// <summary>Asks a customer's agent and hands its answer on while it is written.</summary>
public sealed class FwvQStringToAStringStreamByKQRMBAgent : KQRMBAgentConverter
{
    /// <summary>So many seconds lie between two hand-overs; none: every frame.</summary>
    public float intervalOfDrivingEventAllways = 2;

    /// <summary>Gets the answer so far, again and again.</summary>
    public SceneEvent drivingEventAllways = new();

    /// <summary>Gets what has come since the last time.</summary>
    public SceneEvent drivingEventAllwaysByStreamStringPart = new();

    private readonly AnswerStream answer = new();

    /// <summary>The service's first packet only says that it has begun.</summary>
    private bool isFirst;

    /// <summary>What has come is handed on now; the run ends when the service does.</summary>
    public override void EndTransData()
    {
        if (!transferring)
        {
            Finish();
            return;
        }
        transferring = false;
        answer.HandOverPart(drivingEventAllwaysByStreamStringPart);
        HandOverWhole();
    }

    protected override IEnumerator<IWait?> Ask(string question)
    {
        isFirst = true;
        answer.Begin();
        using var request = Send(question, "streaming", "veltrano-0001");
        yield return Wait.For(answer.Follow(request, Read));
        if (request.IsDone && !request.Succeeded) Log.Error(request.Error, source: this);
        HandOverWhole();
        answer.HandOver(0, drivingEventAllways, drivingEventAllwaysByStreamStringPart);
        Log.Info("传送结束", this);
        Finish();
    }

    protected override void OnUpdateDrivingEvent() => answer.HandOver(intervalOfDrivingEventAllways, drivingEventAllways, drivingEventAllwaysByStreamStringPart);

    private void Read(string packet)
    {
        if (isFirst)
        {
            isFirst = false;
            return;
        }
        packet = packet.Trim();
        if (packet.StartsWith("data:", StringComparison.Ordinal)) packet = packet[5..];
        if (!Json.TryParse(packet, out var told) || !told.Has("event"))
        {
            Log.Info("chunk未能解析成JSON。" + packet, this);
            return;
        }
        switch (told["event"].Text)
        {
            case "agent_message":
                Take(told);
                break;
            case "message_end":
                Take(told);
                Log.Info("接收消息结束", this);
                answer.Finish();
                break;
            case "error":
                Log.Warn("数据有误。" + told["message"].Text, this);
                break;
            default:
                Log.Info("无效数据舍弃.event为空或不等于agent_message", this);
                break;
        }
    }

    private void Take(Json told)
    {
        if (told.Has("answer") && answer.Take(told["answer"].Text)) haveDataIn = haveResultData = true;
    }

    private void HandOverWhole()
    {
        if (!drivenByLastDatum && haveResultData) DriveEventWithString(drivingEventByLastDatum, answer.Text, ref drivenByLastDatum);
    }
}
