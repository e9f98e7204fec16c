using System.Collections.Concurrent;
using Engine.Base;
using Engine.Content;

namespace Player.Core;

/// <summary>What the resources of strangers were when they were opened: what the learner allows one, he allows no other that lies at its place later.</summary>
public sealed class ForeignSums
{
    public static ForeignSums Current => Owners.Of<ForeignSums>();

    private readonly ConcurrentDictionary<string, string> sums = [];

    /// <summary>It may have come in a way on which nobody took its sum: then a yes holds for this run.</summary>
    private readonly string unknown = Guid.NewGuid().ToString("N");

    /// <summary>The mark of what was opened from there. Of two that were there in one run the first may still be at work, so both count.</summary>
    public string Of(string origin) => sums.GetValueOrDefault(origin, unknown);

    /// <summary>Takes the sum of a bundle that has just been opened, beside the frames.</summary>
    public Task Note(Bundle bundle) => Provenance.IsTrusted(bundle.Source.Origin) ? Task.CompletedTask : Task.Run(() =>
    {
        var sum = bundle.Source.Sum();
        sums.AddOrUpdate(bundle.Source.Origin, sum, (_, before) => before.Contains(sum, StringComparison.Ordinal) ? before : before + sum);
    });
}
