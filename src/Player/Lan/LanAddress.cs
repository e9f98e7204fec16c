using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;

namespace Player.Lan;

internal static class LanAddress
{
    /// <summary>The address that is set, or else this machine's own as it is now. Where no name server answers, finding it takes seconds.</summary>
    public static Task<string> Ask(string set) => set != "" ? Task.FromResult(set) : Task.Run(Own);

    /// <summary>
    /// The address at which other machines reach this one: the first of the fourth version that does not lead back here; "" if there
    /// is none. Its network cards tell; only of several is the machine's own entry asked, which often knows 127.0.1.1 only.
    /// </summary>
    public static string Own()
    {
        var ofCards = OfCards().Where(LeadsHere).ToList();
        if (ofCards.Count < 2) return ofCards.FirstOrDefault()?.ToString() ?? "";
        IEnumerable<IPAddress> known = [];
        try { known = Dns.GetHostAddresses(Dns.GetHostName()); }
        catch (SocketException) { }
        return known.Concat(ofCards).First(LeadsHere).ToString();
    }

    /// <summary>Whether this machine has an address.</summary>
    public static bool IsOwn(string address) => OfCards().Any(own => own.ToString() == address);

    private static bool LeadsHere(IPAddress address) => address.AddressFamily == AddressFamily.InterNetwork && !IPAddress.IsLoopback(address);

    private static IEnumerable<IPAddress> OfCards() => NetworkInterface.GetAllNetworkInterfaces().Where(card => card.OperationalStatus == OperationalStatus.Up)
        .SelectMany(card => card.GetIPProperties().UnicastAddresses).Select(address => address.Address);
}
