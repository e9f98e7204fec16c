using System.Net;
using System.Net.Sockets;

namespace Engine.Net;

/// <summary>The way to a server whose name stands for several addresses, of which some may lead nowhere.</summary>
internal static class Connection
{
    /// <summary>How long an address may be silent until the next one is tried as well.</summary>
    private static readonly TimeSpan Head = TimeSpan.FromSeconds(1);

    public static async Task<Socket> Open(DnsEndPoint place, CancellationToken stop) =>
        await First(await Dns.GetHostAddressesAsync(place.Host, stop), (address, end) => Connect(new(address, place.Port), end), stop);

    /// <summary>Whatever answers first. The next one is tried when one has failed, or is silent for a second; the others are let go.</summary>
    internal static async Task<T> First<T>(IPAddress[] addresses, Func<IPAddress, CancellationToken, Task<T>> connect, CancellationToken stop) where T : IDisposable
    {
        var left = new Queue<IPAddress>(addresses);
        using var end = CancellationTokenSource.CreateLinkedTokenSource(stop);
        var tries = new List<Task<T>>();
        Exception problem = new SocketException((int)SocketError.HostNotFound);
        try
        {
            while (true)
            {
                stop.ThrowIfCancellationRequested();
                if (left.TryDequeue(out var address)) tries.Add(connect(address, end.Token));
                if (tries.Count == 0) throw problem;
                var next = Task.WhenAny(tries);
                if (left.Count > 0 && await Task.WhenAny(next, Task.Delay(Head, end.Token)) != next) continue;
                var first = await next;
                tries.Remove(first);
                if (first.IsCompletedSuccessfully) return first.Result;
                problem = first.Exception?.InnerException ?? new OperationCanceledException(stop);
            }
        }
        finally
        {
            end.Cancel();
            foreach (var late in tries) _ = late.ContinueWith(static ended => ended.Result.Dispose(), TaskContinuationOptions.OnlyOnRanToCompletion);
        }
    }

    private static async Task<Socket> Connect(IPEndPoint place, CancellationToken stop)
    {
        var socket = new Socket(place.AddressFamily, SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
        try
        {
            await socket.ConnectAsync(place, stop);
            return socket;
        }
        catch
        {
            socket.Dispose();
            throw;
        }
    }
}
