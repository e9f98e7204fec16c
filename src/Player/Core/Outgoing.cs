using Engine.Content;
using Engine.Files;
using Engine.Net;
using RARadiz;

namespace Player.Core;

/// <summary>
/// What leaves the program because a stranger's lesson wants it: programs, web pages, and addresses that the lesson has put
/// together itself, which can carry whatever it has read. The learner is asked; addresses that its author wrote are free.
/// </summary>
public static class Outgoing
{
    /// <summary>Whose resource is opening something just now; empty if the learner or the program is.</summary>
    public static string From { get; private set; } = "";

    /// <summary>Opens something for a resource: what becomes of it later still knows who wanted it.</summary>
    public static void For(string origin, Action open)
    {
        var before = From;
        From = origin;
        try { open(); }
        finally { From = before; }
    }

    /// <summary>Whether a resource may ask for what lies at an address. Ends when the learner has answered.</summary>
    public static Task<bool> May(string origin, string address)
    {
        if (IsFree(origin, address)) return Task.FromResult(true);
        var answer = new TaskCompletionSource<bool>();
        Ask(origin, PlaceOf(address), answer.SetResult);
        return answer.Task;
    }

    /// <summary>Opens what a resource names, in whatever window. Where a lesson may have put the address together, the learner is asked first.</summary>
    public static void Show(string origin, string address, Action open)
    {
        if (!WrittenAddresses.IsDoubted(origin) || IsFree(origin, address)) open();
        else Ask(origin, PlaceOf(address), may =>
        {
            if (may) For(origin, open);
        });
    }

    /// <summary>One answer holds for all that goes to a server.</summary>
    private static void Ask(string origin, string place, Action<bool> answered) =>
        Consent.Current.Ask(new(origin, $"Reach Server {place}|{origin}", ForeignSums.Current.Of(origin), Text(origin, $"把数据发送到服务器（{Consent.Plain(place)}）"), "允许", "不允许"), answered);

    /// <summary>What a resource opens may be a bundle that it has just written: nobody knows who wrote the addresses in there.</summary>
    public static void Doubt(string origin, string opened)
    {
        if (!Provenance.IsTrusted(origin) && !WebAddress.IsWeb(opened)) WrittenAddresses.Doubt(GeneralUtility.GetTotalUrl(opened, inStreamingAssets: true));
    }

    /// <summary>Whether nobody has to be asked for an address.</summary>
    public static bool IsFree(string origin, string address) =>
        !WebAddress.IsSent(address) || Provenance.IsTrusted(origin) || Provenance.IsServer(address) || WrittenAddresses.Has(origin, address);

    /// <summary>Hands a program's address or a page to the system, at once or when the learner has agreed.</summary>
    /// <param name="clicked">The learner wants it now, whatever he has said before.</param>
    public static void Leave(string origin, string address, Action open, bool clicked = false)
    {
        var isPage = WebAddress.IsWeb(address);
        if (Provenance.IsTrusted(origin) || isPage && Provenance.IsServer(address))
        {
            open();
            return;
        }
        var place = isPage ? PlaceOf(address) : address;
        var question = new Consent.Question(origin, $"Open {place}|{origin}", ForeignSums.Current.Of(origin), Text(origin, isPage ? $"打开网页（{Consent.Plain(place)}）" : $"打开本机的程序：\n{Consent.OneLine(address)}"), "打开", "不打开");
        if (clicked && Consent.Current.Known(question) == false) MsgWinManager.Instance!.AskAbout(question.Text, question.Agree, open);
        else Consent.Current.Ask(question, may =>
        {
            if (may) open();
            // Its place among the open resources is empty, also for whoever is not asked again.
            else if (isPage) TipsWinManager.Tell("没有打开：您没有同意");
        });
    }

    /// <summary>The server that an address names, as a question shows it.</summary>
    public static string PlaceOf(string address) => Uri.TryCreate(address, UriKind.Absolute, out var uri) && uri.Host.Length > 0 ? uri.Authority : address;

    private static string Text(string origin, string what) =>
        $"“{Consent.Plain(Address.NameWithoutEnding(origin))}”要{what}。资源来自：\n{Consent.OneLine(origin)}\n\n它不是随本软件安装的，也不在设置的服务器上。只有信任提供者时才允许。";
}
