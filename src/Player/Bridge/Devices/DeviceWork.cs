namespace Player.Bridge;

/// <summary>Work on a device, which may take seconds: beside the frames, one thing after the other.</summary>
internal sealed class DeviceWork
{
    private readonly Lock guard = new();
    private Task last = Task.CompletedTask;

    /// <summary>The same for work that waits by itself: the next one begins when it has ended.</summary>
    public Task Wait(Func<Task> work)
    {
        lock (guard) return last = last.ContinueWith(_ => work(), CancellationToken.None, TaskContinuationOptions.None, TaskScheduler.Default).Unwrap();
    }

    public Task<T> Do<T>(Func<T> work)
    {
        lock (guard)
        {
            var next = last.ContinueWith(_ => work(), CancellationToken.None, TaskContinuationOptions.None, TaskScheduler.Default);
            last = next;
            return next;
        }
    }
}
