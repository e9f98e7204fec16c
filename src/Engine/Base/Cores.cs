using System.Runtime.ExceptionServices;
using System.Runtime.InteropServices;

namespace Engine.Base;

/// <summary>
/// Work that several cores share. Whoever asks for it takes part, and waits only for what another thread has begun: the
/// runtime's own ways would also wait for threads that are busy elsewhere, and the picture would stand still meanwhile.
/// </summary>
internal static partial class Cores
{
    /// <summary>
    /// Reads something while frames go on, on a thread of its own that gives way to drawing: on two cores that took most of the
    /// frames in which a lesson was opened. A thread of the pool cannot do it, since Linux lets nobody take such a step back, and
    /// whoever is begun by it, as the speaker is, would be as slow. For that reason it must hand nothing to the pool either.
    /// </summary>
    public static Task Behind(Action work) => Task.Factory.StartNew(() =>
    {
        isBehind = true;
        // On Windows it could stand still for seconds.
        if (OperatingSystem.IsLinux()) _ = setpriority(0, 0, getpriority(0, Environment.ProcessId) + Nice);
        work();
    }, CancellationToken.None, TaskCreationOptions.LongRunning | TaskCreationOptions.DenyChildAttach, TaskScheduler.Default);

    /// <summary>The same for many small things that never wait for a disk or another machine: a few such threads do one after the other.</summary>
    public static Task<T> InTurn<T>(Func<T> work)
    {
        var task = new Task<T>(work);
        lock (Waiting)
        {
            Waiting.Enqueue(task);
            if (busy == Math.Max(1, Environment.ProcessorCount - 1)) return task;
            busy++;
        }
        Behind(static () =>
        {
            while (true)
            {
                Task? next;
                lock (Waiting)
                {
                    if (!Waiting.TryDequeue(out next))
                    {
                        busy--;
                        return;
                    }
                }
                next.RunSynchronously(TaskScheduler.Default);
            }
        });
        return task;
    }

    private static readonly Queue<Task> Waiting = [];

    /// <summary>How many threads work on that.</summary>
    private static int busy;

    [ThreadStatic] private static bool isBehind;

    /// <summary>A tenth of a core that is wanted, all of one that is not.</summary>
    private const int Nice = 10;

    [LibraryImport("libc")]
    private static partial int getpriority(int which, int who);

    [LibraryImport("libc")]
    private static partial int setpriority(int which, int who, int priority);

    /// <summary>Does all pieces of some work, in any order; what goes wrong in one is thrown when all are done.</summary>
    public static void Share(int pieces, Action<int> work)
    {
        var (begun, left, problem) = (0, pieces, (Exception?)null);
        var done = new ManualResetEventSlim(pieces == 0);
        // What is read while frames go on leaves one core to them.
        var threads = Math.Min(pieces, Environment.ProcessorCount - (isBehind ? 1 : 0));
        for (var helper = 1; helper < threads; helper++) _ = isBehind ? Behind(TakePart) : Task.Run(TakePart);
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
