using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;

namespace Player.Lan;

internal static class LanAddress
{
    /// <summary>
    /// The address at which other machines reach this one: the first of the fourth version that does not lead back here; "" if there
    /// is none. The machine's own entry often knows 127.0.1.1 only, so its network cards are asked as well.
    /// </summary>
    public static string Own()
    {
        IEnumerable<IPAddress> known = [];
        try { known = Dns.GetHostAddresses(Dns.GetHostName()); }
        catch (SocketException) { }
        var ofCards = NetworkInterface.GetAllNetworkInterfaces().Where(card => card.OperationalStatus == OperationalStatus.Up)
            .SelectMany(card => card.GetIPProperties().UnicastAddresses).Select(address => address.Address);
        return known.Concat(ofCards).FirstOrDefault(address => address.AddressFamily == AddressFamily.InterNetwork && !IPAddress.IsLoopback(address))?.ToString() ?? "";
    }
}
