using Engine.Base;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>
/// A port to a device that several components use at the same time. It stays open until the last one that runs has ended;
/// whoever is hidden does not count. What takes long is done beside the frames, and <see cref="DataPortBase.IsOpen"/> tells
/// when it has had its effect.
/// </summary>
public abstract class DevicePort : DataPortBase
{
    /// <summary>How long a lost connection waits before it is tried again.</summary>
    internal static readonly TimeSpan BetweenAttempts = TimeSpan.FromSeconds(5);

    private protected readonly HashSet<Component> users = [];

    /// <summary>What the learner is asked for before a stranger's lesson may use it.</summary>
    internal abstract Outside Kind { get; }

    /// <summary>It has ended by itself and waits for somebody to open it again. What has stood over a network comes back by itself.</summary>
    internal virtual bool IsLost => false;

    /// <summary>Begins to open the port, if it is neither open nor about to be.</summary>
    public void OpenPort()
    {
        if (Reach.May(this, Kind, "", OpenPort)) BeginToOpen();
    }

    private protected abstract void BeginToOpen();

    internal void Use(Component user)
    {
        users.Add(user);
        if (!IsOpen) OpenPort();
    }

    /// <summary>Takes in what has come, where somebody must; asked in every frame by those who read.</summary>
    internal virtual void Receive() { }

    internal void Leave(Component user)
    {
        if (users.Remove(user) && !IsUsed()) ClosePort();
    }

    /// <summary>A user has ended his run. He is still there and may begin another.</summary>
    internal virtual void Rest(Component user) => Leave(user);

    /// <summary>Its object may be hidden while users elsewhere go on.</summary>
    protected override void OnDisable()
    {
        if (!IsUsed()) ClosePort();
    }

    protected override void OnDestroy() => ClosePort();

    private protected bool IsUsed()
    {
        users.RemoveWhere(static user => !user.IsActiveAndEnabled);
        return users.Count > 0;
    }

    /// <summary>For kinds of which one port at a time is open.</summary>
    private protected void CloseOthers<T>() where T : DataPortBase
    {
        foreach (var other in World.All<T>(inactiveToo: true))
            if (other != this && other.IsOpen && !(other is DevicePort port && port.IsUsed())) other.ClosePort();
    }

    /// <summary>The ports of one kind by their keys.</summary>
    internal static Dictionary<string, T> Known<T>() where T : DataPortBase => Owners.Of<Dictionary<string, T>>();

    /// <summary>The port of a key. One that does not exist yet is looked for on an object, or added to it.</summary>
    internal static T Find<T>(SceneObject owner, string? key) where T : DataPortBase, new()
    {
        if (string.IsNullOrEmpty(key)) key = "default";
        if (Known<T>().TryGetValue(key, out var port) && port != null) return port;
        port = owner.Get<T>();
        // Two components of one object may have two devices.
        return Known<T>()[key] = port != null && !Known<T>().ContainsValue(port) ? port : owner.Add<T>();
    }

    /// <summary>Waits until a port is open, for so many seconds at most if it is more than 0.</summary>
    private protected IEnumerator<IWait?> WaitUntilOpen(float timeout, string late)
    {
        for (var began = Time.Now; !IsOpen;)
        {
            if (timeout > 0 && Time.Now - began > timeout)
            {
                Log.Warn(late, this);
                yield break;
            }
            yield return null;
        }
    }

    /// <summary>Reads "host:port" behind a scheme that may be missing.</summary>
    internal static (string Host, int Port) ParseAddress(string? text, int port, string scheme)
    {
        if (string.IsNullOrEmpty(text)) return ("127.0.0.1", port);
        text = text.Trim();
        foreach (var start in new[] { "tcp://", scheme })
        {
            if (!text.StartsWith(start, StringComparison.OrdinalIgnoreCase)) continue;
            text = text[start.Length..];
            break;
        }
        return text.LastIndexOf(':') is > 0 and var colon && int.TryParse(text.AsSpan(colon + 1), out var told) ? (text[..colon], told) : (text, port);
    }
}
