using System.Net.NetworkInformation;
using System.Net.Sockets;

namespace LocalServer;

/// <summary>
/// The servers of the sample courses. They stand in where the player is told to ask this machine and nobody answers
/// there: at the first start, and in rooms without a network.
/// </summary>
/// <param name="folder">What the static server hands out.</param>
/// <param name="tell">Gets the codes that a platform sends to telephones, and why a server could not start.</param>
public sealed class SampleServers(string folder, Action<string>? tell = null) : IDisposable
{
    private readonly List<LoopbackServer> running = [];

    /// <summary>Starts what is missing at two addresses such as "http://127.0.0.1:9800/". For any thread.</summary>
    public void Provide(string staticRoot, string requestRoot)
    {
        lock (running)
        {
            Start(staticRoot, port => new FileServer(folder, port));
            Start(requestRoot, port => new SamplePlatform(port, folder, tell));
        }
    }

    public void Dispose()
    {
        lock (running)
        {
            foreach (var server in running) server.Dispose();
            running.Clear();
        }
    }

    private void Start(string root, Func<int, LoopbackServer> start)
    {
        if (!Uri.TryCreate(root, UriKind.Absolute, out var address) || address is not { IsLoopback: true, Scheme: "http" }) return;
        if (IPGlobalProperties.GetIPGlobalProperties().GetActiveTcpListeners().Any(listener => listener.Port == address.Port)) return;
        try { running.Add(start(address.Port)); }
        catch (IOException) { /* Somebody else was quicker. */ }
        // Windows keeps whole ranges of ports for itself. The other servers are of use all the same.
        catch (SocketException e) { tell?.Invoke($"No sample server at {root}: {e.Message}"); }
    }
}
