using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;

namespace LocalServer;

/// <summary>
/// The servers of the sample courses. They stand in where the player is told to ask this machine and nobody answers
/// there: at the first start, and in rooms without a network.
/// </summary>
/// <param name="folder">What the static server hands out.</param>
/// <param name="accounts">The file that keeps accounts and what was handed in; the cloud drives lie beside it.</param>
/// <param name="tell">Gets the codes that a platform sends to telephones, and why a server could not start.</param>
public sealed class SampleServers(string folder, Action<string>? tell = null, string? accounts = null) : IDisposable
{
    private readonly List<LoopbackServer> running = [];

    /// <summary>What another player on this machine runs, and takes along when it closes.</summary>
    private readonly Dictionary<string, Func<int, LoopbackServer>> borrowed = [];
    private Timer? watch;

    /// <summary>Milliseconds between two looks whether a port has become free.</summary>
    private const int Interval = 500;

    /// <summary>Where the cloud drives lie that are kept nowhere.</summary>
    private PassingFolder? passing;
    private string? space;

    /// <summary>Where learners are answered; the platform tells them.</summary>
    private string models = "";

    /// <summary>Called when a text should be read and this machine has no voice. On any thread.</summary>
    public Action? Voiceless { get; init; }

    /// <summary>Starts what is missing at an address such as "http://127.0.0.1:9800/". For any thread.</summary>
    /// <param name="use">What the player asks there for.</param>
    public void Provide(string use, string root)
    {
        Func<int, LoopbackServer>? start = use switch
        {
            "files" => port => new FileServer(folder, port, Space()),
            "requests" => port => new SamplePlatform(port, folder, tell, Space(), accounts) { ModelRoot = models },
            "models" => port => new ModelService(port, tell, Voiceless),
            "ilabx" => port => new ExperimentPlatform(port),
            "smartedu" => port => new SmartEducationPlatform(port),
            _ => null,
        };
        if (start is null) return;
        lock (running)
        {
            if (use == "models") models = root;
            Provide(root, start);
        }
    }

    /// <summary>Has a first request answered, which takes longer than a hundred others. For any thread.</summary>
    public void AnswerOnce()
    {
        Uri? address;
        lock (running) address = running.Count > 0 ? new(running[0].Root) : null;
        if (address is not null) LoopbackServer.Answers(address);
    }

    public void Dispose()
    {
        lock (running)
        {
            watch?.Dispose();
            watch = null;
            borrowed.Clear();
            foreach (var server in running) server.Dispose();
            running.Clear();
            passing?.Dispose();
            (passing, space) = (null, null);
        }
    }

    /// <summary>What learners put on the cloud drive stays with their files, as long as those can be written.</summary>
    private string Space()
    {
        if (space is not null) return space;
        if (accounts is not null)
        {
            try
            {
                var kept = Path.Combine(Path.GetDirectoryName(accounts)!, "Drives");
                KeptFile.Folder(kept);
                return space = kept;
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException) { tell?.Invoke("The cloud drives cannot be kept: " + e.Message); }
        }
        return space = (passing = new()).Path;
    }

    private void Provide(string root, Func<int, LoopbackServer> start)
    {
        if (!Uri.TryCreate(root, UriKind.Absolute, out var address) || address is not { IsLoopback: true, Scheme: "http" }) return;
        if (running.Exists(server => new Uri(server.Root).Port == address.Port) || Start(address.Port, start)) return;
        if (!LoopbackServer.Answers(address))
        {
            tell?.Invoke($"Another program uses port {address.Port}, where a sample server would stand");
            return;
        }
        borrowed.TryAdd(root, start);
        watch ??= new(_ => TakeOver(), null, Interval, Timeout.Infinite);
    }

    private void TakeOver()
    {
        lock (running)
        {
            // It may have waited while everything ended.
            if (borrowed.Count == 0) return;
            foreach (var (root, start) in borrowed.ToArray())
                if (Start(new Uri(root).Port, start)) borrowed.Remove(root);
            // The next look begins when this one has ended: on some machines it takes longer than the pause.
            watch?.Change(Interval, Timeout.Infinite);
        }
    }

    private bool Start(int port, Func<int, LoopbackServer> start)
    {
        if (IPGlobalProperties.GetIPGlobalProperties().GetActiveTcpListeners().Any(listener => listener.Port == port && TakesLoopback(listener.Address))) return false;
        try { running.Add(start(port)); }
        catch (IOException) { return false; /* Somebody else was quicker. */ }
        catch (SocketException e)
        {
            // Windows keeps whole ranges of ports for itself. The other servers are of use all the same.
            tell?.Invoke($"No sample server at port {port}: {e.Message}");
            return false;
        }
        return true;
    }

    /// <summary>Whoever listens at another address of this machine, such as the host of a room, is not in the way.</summary>
    private static bool TakesLoopback(IPAddress address) =>
        new[] { IPAddress.Loopback, IPAddress.Any, IPAddress.IPv6Loopback, IPAddress.IPv6Any }.Contains(address);
}
