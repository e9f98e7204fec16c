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
    private double since;
    private bool isWorn;

    /// <param name="at">When it happened, in seconds, or at least when it was read.</param>
    /// <param name="exactly">When a button was pressed or released by a clock of its own, where the other one only tells when that was read.</param>
    public void Take(in InputEvent happened, double at, double? exactly = null)
    {
        var (button, moment) = (happened.Number, exactly ?? at);
        if (happened.Kind == InputKind.MouseDown)
        {
            var bounces = moment - releasedAt[button] is >= 0 and < Longest;
            isWorn |= bounces;
            if (waiting.Count > 0 && waiting[0].Number == button)
            {
                if (bounces) waiting.RemoveAt(0);
                TellAll();
                if (bounces) return;
            }
            pressedAt[button] = moment;
        }
        var isRelease = happened.Kind == InputKind.MouseUp;
        if (isRelease) releasedAt[button] = moment;
        if (waiting.Count == 0) since = at;
        if (waiting.Count > 0 || isRelease && (isWorn || moment - pressedAt[button] > LongestClick)) waiting.Add(happened);
        else InputQueue.Add(happened);
    }

    /// <summary>Tells a release that has waited long enough. To be called once a frame, when all has been read: what follows the release may be there already.</summary>
    public void Settle(double now)
    {
        // Where the times of events are not to be trusted, nothing may hang on them.
        if (waiting.Count > 0 && now - since is >= Longest or < 0) TellAll();
    }

    private void TellAll()
    {
        foreach (var happened in waiting) InputQueue.Add(happened);
        waiting.Clear();
    }
}
