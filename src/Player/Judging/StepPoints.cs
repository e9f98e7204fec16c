using Engine.Base;

namespace Player.Judging;

/// <summary>The points of one step: what it is worth, what was lost on the way, and what was taken when it was done.</summary>
public sealed class StepPoints
{
    /// <summary>All steps of a run together.</summary>
    public const float Whole = 100;

    public float Full { get; set; }

    /// <summary>Never more than the step is worth.</summary>
    public float Lost { get; private set; }
    public float Taken { get; private set; }

    /// <summary>Once points are taken, later mistakes change nothing.</summary>
    public bool AreTaken { get; private set; }

    /// <summary>How much of the full points was taken, from 0 to 1.</summary>
    public float Share => Full > 0 ? Taken / Full : 0;

    public string Grade => Share switch { > 0.9f => "优", > 0.7f => "良", > 0.5f => "中", _ => "差" };

    private float Most => Math.Max(0, Full);

    public void Lose(float points) => Lost = Math.Clamp(Lost + points, 0, Most);

    public void LoseShare(float share) => Lose(Culture.Round(Math.Clamp(share, 0, 1) * Full, 1));

    /// <param name="late">The share that is lost for taking too long.</param>
    public void Take(float late) => (Taken, AreTaken) = (Math.Clamp(Full - Lost - late * Full, 0, Most), true);

    /// <summary>The step begins anew, with all its points.</summary>
    public void Reset() => (Lost, Taken, AreTaken) = (0, 0, false);

    /// <summary>Parts without points get what the others leave of the whole; too many points are made even.</summary>
    /// <param name="worth">What the whole is worth, if the parts were given as percentages of it.</param>
    /// <param name="decimals">How exact the shares are, which differs between the kinds of exercises; exact if not given.</param>
    public static void ShareOut(IReadOnlyCollection<StepPoints> parts, float worth = Whole, int? decimals = null)
    {
        var scored = parts.Where(part => part.Full > 0).ToList();
        var sum = scored.Sum(part => part.Full);
        var (even, rest) = (Rounded(worth / parts.Count), Rounded((Whole - sum) / (parts.Count - scored.Count)));
        foreach (var part in parts)
            if (sum > Whole) part.Full = even;
            else part.Full = worth * (part.Full == 0 ? rest : part.Full) / Whole;

        float Rounded(float points) => decimals is { } places ? Culture.Round(points, places) : points;
    }
}
