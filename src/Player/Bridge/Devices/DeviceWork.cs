namespace Player.Bridge;

/// <summary>Work on a device, which may take seconds: beside the frames, one thing after the other.</summary>
internal sealed class DeviceWork
{
    private readonly Lock guard = new();
    private Task last = Task.CompletedTask;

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
