namespace Engine.Input;

/// <summary>
/// The contacts of a worn mouse open for some milliseconds while its button is held, and what is dragged would fall halfway.
/// So a release after a long press waits until it is certain, and whatever follows it waits behind it. Clicks are told at
/// once, until a mouse has shown that it bounces.
/// </summary>
internal sealed class Bounces
{
    /// <summary>Seconds; no finger lets go and presses again within them.</summary>
    private const double Longest = 0.03;

    private const double LongestClick = 0.3;

    private readonly List<InputEvent> waiting = [];
    private readonly double[] pressedAt = new double[3], releasedAt = [-1, -1, -1];
    private bool isWorn;

    /// <param name="at">When it happened, in seconds.</param>
    public void Take(in InputEvent happened, double at)
    {
        Settle(at);
        var button = happened.Number;
        if (happened.Kind == InputKind.MouseDown)
        {
            isWorn |= at - releasedAt[button] < Longest;
            if (waiting.Count > 0 && waiting[0].Number == button)
            {
                waiting.RemoveAt(0);
                TellAll();
                return;
            }
            pressedAt[button] = at;
        }
        var isRelease = happened.Kind == InputKind.MouseUp;
        if (isRelease) releasedAt[button] = at;
        if (waiting.Count > 0 || isRelease && (isWorn || at - pressedAt[button] > LongestClick)) waiting.Add(happened);
        else InputQueue.Add(happened);
    }

    /// <summary>Tells a release that has waited long enough. To be called once a frame.</summary>
    public void Settle(double now)
    {
        // Where the times of events are not to be trusted, nothing may hang on them.
        if (waiting.Count > 0 && now - releasedAt[waiting[0].Number] is >= Longest or < 0) TellAll();
    }

    private void TellAll()
    {
        foreach (var happened in waiting) InputQueue.Add(happened);
        waiting.Clear();
    }
}
