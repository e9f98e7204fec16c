using System.Text;
using Engine.Base;
using Engine.Net;
using Engine.Scenes;
using Player.Bridge;

namespace Player.AI;

/// <summary>An answer that is heard while it is written: the whole so far again and again, each new part once, and the end once.</summary>
internal sealed class AnswerStream
{
    /// <summary>A service writes faster than anybody reads.</summary>
    private const float BetweenLooks = 0.5f;

    /// <summary>Seconds that a service may think before it says anything.</summary>
    public const double Thinking = 300;

    /// <summary>Seconds that it may be silent in the middle of its answer; then it will not end it.</summary>
    public const float Patience = 30;

    private readonly StringBuilder answer = new(), part = new();
    private double handedOver;

    /// <summary>The answer so far.</summary>
    public string Text { get; private set; } = "";

    /// <summary>Its end has come.</summary>
    public bool IsWhole { get; private set; }

    /// <summary>Nobody wants any more of it.</summary>
    public bool IsStopped { get; private set; }

    public void Begin()
    {
        (IsStopped, IsWhole, Text) = (false, false, "");
        answer.Clear();
        part.Clear();
    }

    /// <returns>Whether it belongs to the answer: nothing does behind the end.</returns>
    public bool Take(string piece)
    {
        if (IsWhole) return false;
        answer.Append(piece);
        part.Append(piece);
        return true;
    }

    /// <summary>The end has come; what stands behind it only tells what was used.</summary>
    public void Finish() => IsWhole = true;

    public void Stop() => IsStopped = true;

    /// <summary>Reads a reply, event by event, until the answer is whole or nobody wants it.</summary>
    /// <param name="read">Takes one event. One that cannot be read is passed over.</param>
    public IEnumerator<IWait?> Follow(Request request, Action<string> read, float patience = Patience)
    {
        var events = new EventStream();
        var heard = Environment.TickCount64;
        while (!IsStopped)
        {
            var isOver = request.IsDone;
            var news = request.NewText();
            if (news.Length > 0) heard = Environment.TickCount64;
            else if (answer.Length > 0 && Environment.TickCount64 - heard > patience * 1000) request.Abort();
            if (events.Add(news, isOver))
            {
                while (events.Next() is { } text) read(text);
                // Made once for all that has come: a long answer comes in thousands of pieces.
                if (answer.Length != Text.Length) Text = answer.ToString();
            }
            if (isOver || IsWhole) yield break;
            var next = events.IsEmpty ? 0 : Time.Now + BetweenLooks;
            yield return Wait.Until(() => IsStopped || Time.Now >= next);
        }
    }

    /// <param name="interval">Seconds that lie between two times at least; none: every frame.</param>
    public void HandOver(float interval, SceneEvent whole, SceneEvent parts)
    {
        if (interval > 0)
        {
            if (Time.Now - handedOver <= interval) return;
            handedOver = Time.Now;
        }
        if (Text.Length > 0) ValueHop.Text(whole, Text);
        HandOverPart(parts);
    }

    public void HandOverPart(SceneEvent parts)
    {
        if (part.Length == 0) return;
        var text = part.ToString();
        part.Clear();
        ValueHop.Text(parts, text);
    }
}
