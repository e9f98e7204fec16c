using System.Net.NetworkInformation;
using Engine.Base;
using Engine.Scenes;

namespace Player.Lan;

/// <summary>Finds out which machines of the local network answer; for whoever looks for a fault in it.</summary>
[OneInProgram]
public sealed class PingSocket : Component
{
    /// <summary>Who has answered, in all searches so far.</summary>
    public List<string> ipList = [];

    public void DoGetIP() => StartRoutine(GetIP());

    private IEnumerator<IWait?> GetIP()
    {
        yield return Wait.Seconds(1);
        var own = LanAddress.Own();
        if (own == "") yield break;
        for (var i = 1; i <= 255; i++) _ = Ask($"{own[..own.LastIndexOf('.')]}.{i}");
    }

    private async Task Ask(string address)
    {
        using var ping = new Ping();
        try
        {
            var reply = await ping.SendPingAsync(address, 500);
            if (reply.Status == IPStatus.Success) ipList.Add($"{reply.Address}");
            Log.Info("局域网主机---" + reply.Address, this);
        }
        catch (PingException e)
        {
            Log.Info($"局域网主机---{address}: {e.InnerException?.Message ?? e.Message}", this);
        }
    }
}
