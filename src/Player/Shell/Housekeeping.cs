using Engine.Base;
using Engine.Hosting;
using Player.Core;

namespace Player.Shell;

/// <summary>What both settings windows do: empty what this machine keeps, and open the maker's pages.</summary>
internal static class Housekeeping
{
    public static void ClearCache()
    {
        SystemSetting.ClearCache();
        Tell("系统资源缓存已重置。");
    }

    public static void ClearSetting()
    {
        SystemSetting.ClearSetting();
        Tell("系统设置已重置，需要重启应用。");
    }

    public static void Reset()
    {
        SystemSetting.ResetCache();
        Tell("系统已还原出厂设置，需要重启应用。");
    }

    /// <summary>Opens a web page; a bare host's name is one too.</summary>
    public static void OpenPage(string address)
    {
        if (address.IndexOf(':') is var colon && (colon < 0 || char.IsAsciiDigit(address.ElementAtOrDefault(colon + 1)))) address = "http://" + address;
        // It comes from a server, which must not make the program open a file or start another program.
        if (Uri.TryCreate(address, UriKind.Absolute, out var page) && page.Scheme is "http" or "https") Launcher.Open(address);
        else Log.Warn("This is no web page: " + address);
    }

    private static void Tell(string text) => TipsWinManager.Tell(text, TipsKind.Success);
}
