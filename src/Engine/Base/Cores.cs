using System.Runtime.ExceptionServices;

namespace Engine.Base;

/// <summary>
/// Work that several cores share. Whoever asks for it takes part, and waits only for what another thread has begun: the
/// runtime's own ways would also wait for threads that are busy elsewhere, and the picture would stand still meanwhile.
/// </summary>
internal static class Cores
{
    /// <summary>For what is read while frames go on: one core is left to them. On two, a scene that came took twice as long for each frame, and came no sooner.</summary>
    public static ParallelOptions Others { get; } = new() { MaxDegreeOfParallelism = Math.Max(1, Environment.ProcessorCount - 1) };

    /// <summary>Does all pieces of some work, in any order; what goes wrong in one is thrown when all are done.</summary>
    public static void Share(int pieces, Action<int> work)
    {
        var (begun, left, problem) = (0, pieces, (Exception?)null);
        var done = new ManualResetEventSlim(pieces == 0);
        for (var helper = 1; helper < Math.Min(pieces, Environment.ProcessorCount); helper++) Task.Run(TakePart);
        TakePart();
        done.Wait();
        if (problem is not null) ExceptionDispatchInfo.Throw(problem);

        void TakePart()
        {
            while (Interlocked.Increment(ref begun) - 1 is var piece && piece < pieces)
            {
                try { work(piece); }
                catch (Exception e) { problem = e; }
                if (Interlocked.Decrement(ref left) == 0) done.Set();
            }
        }
    }
}
