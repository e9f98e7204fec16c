using System.Diagnostics;
using System.Security.Cryptography;
using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Net;
using Engine.Scenes;
using Player.Accounts;
using Player.Bridge;
using Player.Core;
using Player.CourseModel;
using Player.CourseModel.Records;
using RARadiz;

namespace Player.Hub;

/// <summary>
/// What an author or a teacher changed in a resource without building it anew, and how outside platforms know the resource.
/// It lies beside the bundle and holds over what is built into that.
/// </summary>
public sealed class SideFile(QVSrcCell? entry, Component viewer)
{
    private const string Identity = "srcInfoForExtDataServer";

    /// <summary>Seconds in which a server must speak that says nothing of the lesson either.</summary>
    private const double Patience = 10;

    /// <summary>The usual one of a server is asked for while the lesson itself is still on its way.</summary>
    private Question? ahead;

    /// <summary>Why nobody knows whether there is one; the resource must not run without it.</summary>
    public string Problem { get; private set; } = "";

    /// <summary>None as long as nothing was read that can be used.</summary>
    public XmlElement? Root { get; private set; }

    /// <summary>The address of the resource that it belongs to, if the entry has another one.</summary>
    public string Resource { get; init; } = entry?.Url ?? "";

    /// <summary>Asks a server for the usual one already: behind a network that swallows everything each question costs seconds.</summary>
    public void Ask()
    {
        if (entry is not null && SideFilePlace.Of(entry.Url) is var address && WebAddress.IsWeb(address) && address.EndsWith("xml", StringComparison.Ordinal)) ahead = new(address, Resource, viewer);
    }

    /// <param name="other">An address that the entry names in place of the usual one.</param>
    public IEnumerator<IWait?> Load(string other = "")
    {
        if (entry is null) yield break;
        var address = other.Length > 0 ? GeneralUtility.GetBundleSrcConfigUrlFromTagPlatformUrl(GeneralUtility.ReplaceVLVR(other)) : SideFilePlace.Of(entry.Url);
        Log.Info("复写MStructViewer信息：" + address, viewer);
        if (!address.EndsWith("xml", StringComparison.Ordinal))
        {
            Log.Info("配置文件扩展名不是xml", viewer);
            yield break;
        }
        yield return Wait.For(Fetch(address));
        if (Root is not null || Problem.Length > 0) yield break;
        // That of an older animation lies beside it, in the folder of one system.
        if (other.Length == 0 && entry.Url.EndsWith(".sani", StringComparison.OrdinalIgnoreCase) && entry.Url[..^5] + ".xml" is var beside && beside != address)
            yield return Wait.For(Fetch(beside));
        if (Root is null && Problem.Length == 0) Log.Info($"{entry.Name}的复写配置文件不存在！", viewer);
    }

    /// <summary>Reads a file if there is one. That of a server is kept: two learners must not be judged by different points because the network failed one of them.</summary>
    private IEnumerator<IWait?> Fetch(string address)
    {
        if (!WebAddress.IsWeb(address))
        {
            using var load = ResManager.Instance.LoadText(address);
            yield return load;
            if (load.Take() is { } text) Read(text);
            yield break;
        }
        var question = ahead is { } asked && asked.Address == address ? asked : new(address, Resource, viewer);
        // Earlier versions did not note that there is none. Where nobody can be asked for the lesson either, it opens as it was built.
        var isAway = ResManager.Instance.dicAssetInfo.GetValueOrDefault(Resource) is { IsServerAway: true };
        while (!question.IsDone && !(isAway && question.Seconds > Patience)) yield return null;
        if (question.File is { } file) Read(TextBytes.Decode(file));
        else if (SideFilePlace.Kept(address) is { } copy) Read(Disk.ReadText(copy));
        else if (!isAway || question.IsAnsweredByNetwork) Problem = question.Problem;
    }

    /// <summary>What a server has been asked, and what it has said.</summary>
    private sealed class Question
    {
        private readonly long begun = Stopwatch.GetTimestamp();
        private readonly Routine asking;

        public Question(string address, string resource, Component viewer)
        {
            Address = address;
            asking = viewer.StartRoutine(SideFilePlace.Fetch(address, GeneralUtility.GetTotalUrl(resource, inStreamingAssets: true), own: true,
                request => (Problem, IsAnsweredByNetwork) = (Reason.Of(request), request.Cause is ForeignPageException { IsPage: true }), file => File = file));
        }

        public string Address { get; }
        public bool IsDone => asking.IsDone;
        public double Seconds => Stopwatch.GetElapsedTime(begun).TotalSeconds;

        /// <summary>Empty if there is none; nothing as long as nobody knows.</summary>
        public byte[]? File { get; private set; }

        public string Problem { get; private set; } = "服务器没有响应";

        /// <summary>The network wants him to sign in first, and he can do that.</summary>
        public bool IsAnsweredByNetwork { get; private set; }
    }

    /// <summary>Advice only: what a newer editor made is shown as well as it can be.</summary>
    public void CheckVersion()
    {
        if (Root is null || !Root.HasAttribute("editorVersion") || GeneralUtility.PlatformVersionIsHigherThanVersion(Root.GetAttribute("editorVersion"))) return;
        var message = $"本资源用较高版本编辑器（{Root.GetAttribute("editorVersion")}）制作，若运行有误或兼容性存在问题，请升级VLVR客户端（本程序）{SystemSetting.versionL1}.{SystemSetting.versionL2}.{SystemSetting.versionL3}";
        TipsWinManager.Tell(message, TipsKind.Warning);
        Log.Info(message, viewer);
    }

    /// <summary>Whether an outside platform knows the resource. What the entry says hides all that the side file says.</summary>
    public bool HaveExtDataServerInfo(string serverId) => entry?.ExtDataServerInfosList is { Count: > 0 } known
        ? known.Exists(info => info.id.Length > 0 && info.id == serverId)
        : Root is not null && Root.All(Identity).Any(info => info.HasAttribute("id") && info.GetAttribute("id") == serverId);

    /// <summary>Tells the adapters of outside platforms how those call the resource.</summary>
    public void TellAdapters(SceneObject resource)
    {
        List<XmlElement> infos = entry?.ExtDataServerInfosList is { Count: > 0 } known ? [.. ToElements(known)] : [.. Root?.All(Identity) ?? []];
        if (infos.Count == 0 || SystemSetting.Instance == null)
        {
            Log.Info("SystemSetting.Instance == null或配置文件中没有找到srcInfoForExtDataServer。", viewer);
            return;
        }
        var adapters = SystemSetting.Instance.Owner.GetAll<DataServerAdapterBase>();
        if (adapters.Count == 0) Log.Info("dsab == null", viewer);
        foreach (var adapter in adapters) adapter.GetSrcInfoForExtDataServer(resource, infos);
    }

    /// <summary>Lets the AI services in a resource ask the assistant that belongs to its entry, and use what the learner has left.</summary>
    public static void GiveAccess(SceneObject root, QVSrcCell entry)
    {
        if (root.Get<FarweaveSrc>() is not { } bridge) return;
        if (AccountManager.Instance is var account && account != null) account.Supply(bridge, entry.AIAgentModel);
        if (string.IsNullOrEmpty(entry.AIAgentUrl) || string.IsNullOrEmpty(entry.AIAgentAPIKey) || string.IsNullOrEmpty(entry.AIAgentModel)) return;
        try
        {
            var access = Json.Write(AgentAccess.Decipher(entry.ID, entry.AIAgentUrl, entry.AIAgentAPIKey, entry.AIAgentModel));
            bridge.SetFarweaveAPIConfig("FwvQStringToAStringStreamByAliAgent", access);
            bridge.SetFarweaveAPIConfig("FwvQStringToAStringStreamByAli", access);
        }
        catch (Exception e) when (e is FormatException or CryptographicException) { Log.Error("The access to the resource's assistant cannot be read", e, root); }
    }

    /// <summary>Reads "scale:2|view". What nobody knows is reported, and what has more than one colon is passed over.</summary>
    /// <param name="obey">What the kind of resource makes of a parameter and its value, which may be none; false if it does not know it.</param>
    public static void ParseParameter(string parameters, Func<string, string?, bool>? obey = null)
    {
        Log.Info(parameters.Length == 0 ? "无参数启动交互动画！" : parameters);
        if (parameters.Length == 0) return;
        foreach (var piece in parameters.Split('|'))
            if (piece.Split(':') is { Length: < 3 } parts && obey?.Invoke(parts[0], parts.ElementAtOrDefault(1)) is not true) Log.Info(parts[0] + "参数没有被定义！");
    }

    private void Read(string text)
    {
        // There is none.
        if (text.Length == 0) return;
        try { Root = Xml.Parse(text).DocumentElement; }
        catch (XmlException e) { Log.Error("The side file is no usable XML; the resource stays as it was built", e, viewer); }
    }

    /// <summary>The entry's settings in the form that the side file has.</summary>
    private static IEnumerable<XmlElement> ToElements(List<ExtDataServerInfo> infos)
    {
        var document = new XmlDocument();
        var root = document.AppendChild(document.CreateElement("root"))!;
        foreach (var info in infos)
        {
            var element = (XmlElement)root.AppendChild(document.CreateElement(Identity))!;
            (string Name, string Value)[] values = info switch
            {
                SmartEduDataServerInfo known => [("resourceCode", known.resourceCode), ("accessKey", known.accessKey), ("partnerId", known.partnerId), ("type", known.type), ("rsaKey", known.rsaKey)],
                ILabxDataServerInfo known => [("appid", known.appid), ("secret", known.secret)],
                _ => [],
            };
            foreach (var (name, value) in values.Prepend(("id", info.id)))
                if (value.Length > 0) element.SetAttribute(name, value);
        }
        return root.ChildNodes.Cast<XmlElement>();
    }
}
