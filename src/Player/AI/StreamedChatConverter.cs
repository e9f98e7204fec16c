using Engine.Base;
using Engine.Net;
using Engine.Scenes;

namespace Player.AI;

/// <summary>Asks a language model and hands its answer on while it is written.</summary>
public abstract class StreamedChatConverter : ChatConverter
{
    /// <summary>So many seconds lie between two hand-overs; none: every frame.</summary>
    public float intervalOfDrivingEventAllways;

    /// <summary>Gets the answer so far, again and again.</summary>
    public SceneEvent drivingEventAllways = new();

    /// <summary>Gets what has come since the last time.</summary>
    public SceneEvent drivingEventAllwaysByStreamStringPart = new();

    /// <summary>Seconds that a service may be silent in the middle of its answer.</summary>
    public float patience = AnswerStream.Patience;

    private readonly AnswerStream answer = new();

    /// <summary>Whether the last answer ended where the service wanted it to, and not on the way.</summary>
    public bool IsWhole => answer.IsWhole;

    /// <summary>The service is there, and has refused the last question: for its words, or because nobody has paid.</summary>
    public bool IsRefused { get; private set; }

    public override void EndTransData()
    {
        if (!transferring)
        {
            EndRun(null);
            return;
        }
        transferring = false;
        answer.Stop();
        answer.HandOverPart(drivingEventAllwaysByStreamStringPart);
        HandOverWhole();
    }

    /// <summary>Takes a piece of the answer in.</summary>
    protected void Take(string piece)
    {
        if (answer.Take(piece)) haveDataIn = haveResultData = true;
    }

    /// <summary>Notes that the answer is whole.</summary>
    protected void Finish() => answer.Finish();

    /// <summary>Reads one event of the reply. One that cannot be read is passed over.</summary>
    protected abstract void Read(string text);

    /// <param name="body">What is posted.</param>
    protected IEnumerator<IWait?> Stream(string body)
    {
        answer.Begin();
        IsRefused = false;
        using var request = Request.Post(url.Trim(), body).Header("Authorization", "Bearer " + Key).Header("Content-Type", "application/json").Header("X-DashScope-SSE", "enable").Silence(AnswerStream.Thinking).Send();
        yield return Wait.For(answer.Follow(request, Read, patience));
        if (answer.IsStopped) Log.Info("手工中断停止", this);
        else
        {
            HandOverWhole();
            answer.HandOver(0, drivingEventAllways, drivingEventAllwaysByStreamStringPart);
        }
        var error = request.Outcome is Outcome.ConnectionError or Outcome.HttpError ? request.Error : null;
        if (error is not null) Log.Error(error, this);
        IsRefused = request.Outcome == Outcome.HttpError;
        EndRun(error);
    }

    protected override void OnUpdateDrivingEvent() => answer.HandOver(intervalOfDrivingEventAllways, drivingEventAllways, drivingEventAllwaysByStreamStringPart);

    private void HandOverWhole()
    {
        result = answer.Text;
        if (!drivenByLastDatum && haveResultData) DriveEventWithString(drivingEventByLastDatum, result, ref drivenByLastDatum);
    }
}
