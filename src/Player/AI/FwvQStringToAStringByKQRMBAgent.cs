using Engine.Base;
using Engine.Files;
using Engine.Scenes;

namespace Player.AI;

/// <summary>Asks a customer's agent and waits for its whole answer.</summary>
public sealed class FwvQStringToAStringByKQRMBAgent : KQRMBAgentConverter
{
    public override void EndTransData() => Finish();

    protected override IEnumerator<IWait?> Ask(string question)
    {
        Log.Info("问答内容:" + question, this);
        using var request = Send(question, "blocking", "Veltrano");
        yield return request;
        if (!request.Succeeded) Log.Error(request.Error, source: this);
        else if (!Json.TryParse(request.Text, out var reply) || !reply.IsObject) Log.Error("没有搜到完整的回答信息." + request.Text, source: this);
        else if (reply["event"].Text != "message" || !reply.Has("answer")) Log.Error("没有搜到完整的回答信息", source: this);
        else if (reply["answer"].Text is { Length: > 0 } answer)
        {
            haveResultData = true;
            DriveEventWithString(drivingEventByLastDatum, answer, ref drivenByLastDatum);
        }
        Finish();
    }
}
