using Engine.Base;
using Engine.Hosting;
using Player.Core;

namespace Player.Shell;

/// <summary>What both settings windows do: empty what this machine keeps, after a question, and open the maker's pages.</summary>
internal static class Housekeeping
{
    public static void ClearCache() => Ask("确定清除缓存么？已下载的资源会全部删除，打开时需要重新下载。", "清除", () =>
    {
        SystemSetting.ClearCache();
        Tell("系统资源缓存已重置。");
    });

    public static void ClearSetting() => Ask("确定重置设置么？服务器地址、自己添加的快捷方式和最近学习会一起删除，不可恢复。", "重置", () =>
    {
        SystemSetting.ClearSetting();
        Tell("系统设置已重置，需要重启应用。");
    });

    public static void Reset() => Ask("确定还原出厂设置么？服务器地址、自己添加的快捷方式、最近学习、已下载的资源和记住的密码会一起删除，不可恢复。", "还原", () =>
    {
        SystemSetting.ResetCache();
        LoginManagerUI.ForgetLearner();
        Tell("系统已还原出厂设置，需要重启应用。");
    });

    /// <summary>Opens a web page; a bare host's name is one too.</summary>
    public static void OpenPage(string address)
    {
        if (address.IndexOf(':') is var colon && (colon < 0 || char.IsAsciiDigit(address.ElementAtOrDefault(colon + 1)))) address = "http://" + address;
        // It comes from a server, which must not make the program open a file or start another program.
        if (Uri.TryCreate(address, UriKind.Absolute, out var page) && page.Scheme is "http" or "https") Launcher.Open(address);
        else Log.Warn("This is no web page: " + address);
    }

    /// <summary>Other people's things lie on the same machine, and nobody has to sign in to come here.</summary>
    private static void Ask(string question, string answer, Action agreed)
    {
        if (MsgWinManager.Instance is var box && box != null) box.ShowMsg(question, answer, agreed, destroys: true);
    }

    private static void Tell(string text) => TipsWinManager.Tell(text, TipsKind.Success);
}
