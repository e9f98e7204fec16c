using Engine.Base;

namespace Player.Judging;

/// <summary>The points of one step: what it is worth, what was lost on the way, and what was taken when it was done.</summary>
public sealed class StepPoints
{
    /// <summary>All steps of a run together.</summary>
    public const float Whole = 100;

    public float Full { get; private set; }

    /// <summary>What the author gives it; 0 for a share of what the others leave.</summary>
    public float Told
    {
        get;
        set => (field, Full) = (value, value);
    }

    /// <summary>Why nobody could judge the step, which keeps its points then; empty otherwise.</summary>
    public string Unjudged { get; set; } = "";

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

    /// <summary>The share that was lost for taking too long.</summary>
    public float Late { get; private set; }

    public void Take(float late) => (Taken, Late, AreTaken) = (Math.Clamp(Full - Lost - late * Full, 0, Most), late, true);

    /// <summary>The step begins anew, with all its points.</summary>
    public void Reset() => (Lost, Taken, Late, AreTaken, Unjudged) = (0, 0, 0, false, "");

    /// <summary>What is wrong with the points that an author gives to all parts together; none if they can be shared out as they were meant.</summary>
    public static string? FindProblem(List<float> points, string part = "step", string field = "fullScoreOfStep")
    {
        if (points.Exists(static point => point < 0)) return $"no {part} has less than 0 points; a {part} without {field} gets its share of what the others leave";
        var sum = points.Sum();
        return points.Count > 0 && (sum > Whole + 0.05f || sum < Whole - 0.05f && points.TrueForAll(static point => point > 0)) ? $"the points of the {part}s come to {Culture.Text(sum)}, not to 100; {part}s without {field} share what the others leave" : null;
    }

    /// <summary>Parts without points get what the others leave of the whole; too many points are made even.</summary>
    /// <param name="worth">What the whole is worth, if the parts were given as percentages of it.</param>
    /// <param name="decimals">How exact the shares are, which differs between the kinds of exercises; exact if not given.</param>
    public static void ShareOut(IReadOnlyCollection<StepPoints> parts, float worth = Whole, int? decimals = null)
    {
        // From what was written each time: shares that were rounded before do not come to 100 any more.
        var scored = parts.Where(part => part.Told > 0).ToList();
        var sum = scored.Sum(part => part.Told);
        var (even, rest) = (Rounded(worth / parts.Count), Rounded((Whole - sum) / (parts.Count - scored.Count)));
        foreach (var part in parts)
            if (sum > Whole + 0.05f) part.Full = even;
            else part.Full = worth * (part.Told == 0 ? rest : part.Told) / Whole;

        float Rounded(float points) => decimals is { } places ? Culture.Round(points, places) : points;
    }
}
