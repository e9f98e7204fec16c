using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Hosting;
using Engine.Net;
using Engine.Scenes;
using Player.Core;
using RARadiz;

namespace Player.CourseModel;

public sealed partial class CourseSrcUtility
{
    /// <summary>The entry for an element: its class follows its kind.</summary>
    /// <param name="oriUrl">Tells the kind of an element without an address.</param>
    public static QVSrcCell MakeSrcCell(XmlElement element, string oriUrl)
    {
        if (ReplaceSpecialCharacter(element.GetAttribute("url")) is { Length: > 0 } own) oriUrl = own;
        var type = oriUrl.Length > 0 ? ParseType(oriUrl.Replace('\\', '/')) : ParseType(element);
        return (ResourceKind.Of(type).Class ?? EntryClass.General).FromElement(element);
    }

    /// <summary>The entry for a thing of the library, made once for each id.</summary>
    public QVSrcCell MakeSrcCell(string url, string id, string name, string intro)
    {
        if (dicFromIDToSrcCell.TryGetValue(id, out var known) && known is not null) return known;
        var document = new XmlDocument();
        var element = document.CreateElement("src");
        document.AppendChild(element);
        element.SetAttribute("id", id);
        element.SetAttribute("name", name);
        element.SetAttribute("url", url);
        if (intro.Length > 0) element.AppendChild(document.CreateElement("intro"))!.InnerText = intro;
        var made = MakeSrcCell(element, "");
        dicFromIDToSrcCell[id] = made;
        return made;
    }

    /// <summary>Opens whatever an address names.</summary>
    /// <param name="name">What it is called where it was picked; without, it is called like its file.</param>
    public static void GeneralLoad(string targetSrcUrl, string targetSrcPara = "", string name = "")
    {
        if (string.IsNullOrEmpty(targetSrcUrl))
        {
            Log.Info("string .IsNullOrEmpty ( targetSrcUrl)");
            return;
        }
        var kind = ResourceKind.Of(ParseType(targetSrcUrl));
        if (kind.Class is not { } made)
        {
            Refuse(kind.Type);
            return;
        }
        var entry = made.FromAddress(kind.TakesParameters ? $"{targetSrcUrl}|{targetSrcPara}" : targetSrcUrl);
        if (name.Length > 0) entry.SetName(name);
        else entry.IsNamedByFile = true;
        GeneralSourceViewAPI.Instance.OpenQVSrcCell(entry, null, null);
    }

    /// <summary>Says that nothing here opens a resource of this kind.</summary>
    public static void Refuse(SrcType type)
    {
        TipsWinManager.Tell("暂时不支持该类型的资源");
        Log.Info($"暂时不支持该类型的资源： {type}");
    }

    /// <summary>Hands an entry to the system that the program does not open itself.</summary>
    public static void OpenUnstackSrc(QVSrcCell entry)
    {
        var isProgram = ResourceKind.Of(entry.Type).IsProgram;
        HandToSystem(isProgram && Launcher.FindProgram(entry.Url) is { } program ? program : entry.Url, entry.Name, "", entry.From, isProgram);
    }

    /// <summary>Lets another program show an entry that stays in the row of open resources.</summary>
    public static void OpenOutside(QVSrcCell entry) => HandToSystem(GeneralUtility.GetTotalUrl(entry.Url, inStreamingAssets: true), entry.Name, "已在程序外部打开", entry.From);

    public static void OpenUnstackSrc(string srcUrl) => HandToSystem(srcUrl, Address.Name(srcUrl), "资源已在外部打开。", Outgoing.From);

    /// <summary>Says which file another program gets, and where it comes from: its name in a course may promise something else. What a stranger's course brings is asked for, and every program.</summary>
    /// <param name="from">The resource that wants it, if it is not the learner.</param>
    private static void HandToSystem(string url, string name, string opened, string from, bool isProgram = false)
    {
        // An address of a file is its path, and is asked for like that.
        var address = Address.Resolve(Folders.Resources, url.StartsWith("file:", StringComparison.OrdinalIgnoreCase) ? WebAddress.LocalPath(url) : url);
        var (isPage, isStrangers) = (WebAddress.IsWeb(address), !Provenance.IsTrusted(from));
        var box = MsgWinManager.Instance;
        var asks = !isPage && Disk.Exists(address) && (isProgram || isStrangers || !Provenance.IsKnown(address));
        // One that leads to no file starts whatever the system has for it, such as a letter.
        if (isPage || isStrangers && !asks && address.IndexOf(':') > 1) Outgoing.Leave(from, address, Open);
        else if (!asks || box == null && !isProgram && !isStrangers) Open();
        else if (box != null && isStrangers) box.AskNowAndThen(Question(), "打开", Open);
        else if (box != null) box.ShowMsg(Question(), "打开", Open);

        string Question() => $"“{Consent.Plain(name)}”{(isProgram ? "是一个外部程序，将在本程序之外运行" : "将由其他程序打开")}。\n文件：{Consent.Plain(Address.Name(address))}\n来自：{Consent.OneLine(Address.Parent(address))}";

        void Open() => Launcher.Open(isPage && HasHashInName(address) ? WebAddress.Escape(address).AbsoluteUri : address, done =>
        {
            if (!done) TipsWinManager.Tell($"“{name}”打不开：这台电脑上没有它，或者没有能打开它的程序");
            else if (opened.Length > 0) TipsWinManager.Tell(opened);
            else if (isPage) TipsWinManager.Tell("已在浏览器中打开：" + WebAddress.WithoutQuery(address));
        });
    }

    /// <summary>A file of the school's server may be called "C#基础.pptx", where a browser would look for "C". After the ending the sign leads to a place in a page, as in all links of others.</summary>
    private static bool HasHashInName(string address) =>
        address.IndexOf('#') is >= 0 and var hash && address.IndexOf('.', hash) > 0 && QVSrcCell.netUrlPrefix is { Length: > 0 } server && address.StartsWith(server, StringComparison.OrdinalIgnoreCase);

    /// <summary>Runs an action in the next frame, whoever asked for it may be gone by then.</summary>
    public static IEnumerator<IWait?> InvokeAction(Action? action)
    {
        yield return null;
        action?.Invoke();
        yield return null;
    }
}
