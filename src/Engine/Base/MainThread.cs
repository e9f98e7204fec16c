using System.Collections.Concurrent;

namespace Engine.Base;

/// <summary>
/// The way back to the frame loop for every other thread: what is posted runs on the main thread at the start
/// of the next frame, in order. Code after an `await` on the main thread comes back the same way.
/// </summary>
public static class MainThread
{
    private static readonly ConcurrentQueue<Action> Queue = new();
    private static int threadId = Environment.CurrentManagedThreadId;

    public static bool IsCurrent => Environment.CurrentManagedThreadId == threadId;

    public static void Post(Action action) => Queue.Enqueue(action);

    internal static bool IsAskedFor => !Queue.IsEmpty;

    /// <summary>Makes the calling thread the main one.</summary>
    internal static void Claim()
    {
        threadId = Environment.CurrentManagedThreadId;
        SynchronizationContext.SetSynchronizationContext(new Context());
    }

    /// <summary>Runs what had been posted when the frame began; what that posts in turn waits for the next frame.</summary>
    internal static void RunPosted()
    {
        for (var count = Queue.Count; count > 0 && Queue.TryDequeue(out var action); count--)
        {
            try { action(); }
            catch (Exception e) { Log.Error("A call on the main thread failed", e); }
        }
    }

    internal static void Reset()
    {
        Queue.Clear();
        SynchronizationContext.SetSynchronizationContext(null);
    }

    private sealed class Context : SynchronizationContext
    {
        public override void Post(SendOrPostCallback callback, object? state) => MainThread.Post(() => callback(state));

        public override void Send(SendOrPostCallback callback, object? state)
        {
            if (IsCurrent) { callback(state); return; }
            using var done = new ManualResetEventSlim();
            MainThread.Post(() => { try { callback(state); } finally { done.Set(); } });
            done.Wait();
        }
    }
}
