using System.Text;
using Engine.Base;
using Engine.Net;
using Engine.Scenes;

namespace Player.AI;

/// <summary>Asks a language model and hands its answer on while it is written.</summary>
public abstract class StreamedChatConverter : ChatConverter
{
    /// <summary>A service writes faster than anybody reads.</summary>
    private const float BetweenLooks = 0.5f;

    /// <summary>So many seconds lie between two hand-overs; none: every frame.</summary>
    public float intervalOfDrivingEventAllways;

    /// <summary>Gets the answer so far, again and again.</summary>
    public SceneEvent drivingEventAllways = new();

    /// <summary>Gets what has come since the last time.</summary>
    public SceneEvent drivingEventAllwaysByStreamStringPart = new();

    private readonly StringBuilder answer = new(), resultPart = new();
    private float preDrivingTime;

    /// <summary>The learner wants no more. Others switch <see cref="FarWeaveBase.transferring"/>, too.</summary>
    private bool stopped;

    /// <summary>The end has come; what stands behind it only tells what was used.</summary>
    private bool finished;

    public override void EndTransData()
    {
        if (!transferring)
        {
            EndRun(null);
            return;
        }
        transferring = false;
        stopped = true;
        HandOverPart();
        HandOverWhole();
    }

    /// <summary>Takes a piece of the answer in.</summary>
    protected void Take(string piece)
    {
        if (finished) return;
        answer.Append(piece);
        resultPart.Append(piece);
        haveDataIn = haveResultData = true;
    }

    /// <summary>Notes that the answer is whole.</summary>
    protected void Finish() => finished = true;

    /// <summary>Reads one event of the reply. One that cannot be read is passed over.</summary>
    protected abstract void Read(string text);

    /// <param name="body">What is posted.</param>
    protected IEnumerator<IWait?> Stream(string body)
    {
        (stopped, finished) = (false, false);
        answer.Clear();
        resultPart.Clear();
        using var request = Request.Post(url.Trim(), body).Header("Authorization", "Bearer " + Key).Header("Content-Type", "application/json").Header("X-DashScope-SSE", "enable").Send();
        var events = new EventStream();
        while (!stopped)
        {
            var isOver = request.IsDone;
            if (events.Add(request.NewText(), isOver)) Read(events);
            if (isOver || finished)
            {
                HandOverWhole();
                HandOver();
                break;
            }
            var next = events.IsEmpty ? 0 : Time.Now + BetweenLooks;
            yield return Wait.Until(() => stopped || Time.Now >= next);
        }
        if (stopped) Log.Info("手工中断停止", this);
        var error = request.Outcome is Outcome.ConnectionError or Outcome.HttpError ? request.Error : null;
        if (error is not null) Log.Error(error, this);
        EndRun(error);
    }

    protected override void OnUpdateDrivingEvent()
    {
        if (intervalOfDrivingEventAllways > 0)
        {
            if (Time.Now - preDrivingTime <= intervalOfDrivingEventAllways) return;
            preDrivingTime = Time.Now;
        }
        HandOver();
    }

    private void Read(EventStream events)
    {
        while (events.Next() is { } text) Read(text);
        // Made once for all that has come: a long answer comes in thousands of pieces.
        if (answer.Length != result.Length) result = answer.ToString();
    }

    private void HandOver()
    {
        var taken = false;
        if (result.Length > 0) DriveEventWithString(drivingEventAllways, result, ref taken);
        HandOverPart();
    }

    private void HandOverPart()
    {
        if (resultPart.Length == 0) return;
        var (part, taken) = (resultPart.ToString(), false);
        resultPart.Clear();
        DriveEventWithString(drivingEventAllwaysByStreamStringPart, part, ref taken);
    }

    private void HandOverWhole()
    {
        if (!drivenByLastDatum && haveResultData) DriveEventWithString(drivingEventByLastDatum, result, ref drivenByLastDatum);
    }
}
