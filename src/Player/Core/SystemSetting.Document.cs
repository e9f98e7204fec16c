using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Rendering;

namespace Player.Core;

// What a settings document says. The network copy is read by the same rules over the local file: a value it holds
// replaces the local one, its lists go on where the local ones end. The order matters, since the static server's name
// decides how the next document is read.
public sealed partial class SystemSetting
{
    private readonly HashSet<string> fetchedCopies = [], readCopies = [];
    private readonly Dictionary<Action<Texture?>, int> shownPictures = [];
    private int pictureNumber;

    /// <summary>Puts a settings document in force.</summary>
    public void ParseSystemSetting(XmlDocument document)
    {
        if ((rootNode = document["Root"]) is not { } root)
        {
            Log.Error("The settings have no element Root");
            loaded = true;
            return;
        }
        ReadBranding(root);
        if (root.First("System/About") is { } about) SetAboutInfo(about);
        else Log.Info("rootNode.SelectSingleNode(\"Root/System/About\")  ===== null:");
        if (root.First("System/Helps") is { } helps) SetHelpsInfo(helps);
        else Log.Info("该系统配置文件未包含Helps节点");
        ReadServerList(root["ServerList"]);
        if (document != netSystemSettingXDoc || !IsLate) ReadServers(root);
        if (TextOf(root, "Standalone") is { Length: > 0 } alone) standalone = alone is "true" or "1";
        if (TextOf(root, "VersionConfig") is { Length: > 0 } versions) remoteNewestVersionUrlPara = versions;
        if (root["NetSystemSetting"] is not null && serverStaticUrlRoot != "") FetchCopy(TextOf(root, "NetSystemSetting"));
        if (TextOf(root, "Download") is { Length: > 0 } download) downloadPageUrl = CombineServerUrl(serverStaticUrlRoot, download);
        foreach (var scene in root.All("Scenes/src")) cussSceneUnits.Add(ReadSceneUnit(scene));
        loaded = true;
    }

    public void SetAboutInfo(XmlElement about)
    {
        Take("Version", ref about_version);
        if (secondDomainName == "")
        {
            Take("Name", ref about_platformName);
            Take("Authorize", ref about_authorizeObjectName);
        }
        Take("Website", ref about_websiteUrl);
        if (about["WeChat"] is not null)
        {
            about_weChatPicUrl = TextOf(about, "WeChat");
            ShowPicture(about_weChatPicUrl, SetWeChatPicture);
        }
        Take("Copyright", ref about_copyright);

        void Take(string name, ref string into)
        {
            if (about[name] is not null) into = TextOf(about, name);
        }
    }

    public static void SetHelpsInfo(XmlElement helps)
    {
        foreach (var help in helps.All("Help"))
        {
            var page = new HelpPageData { id = help.GetAttribute("id"), name = help.GetAttribute("name"), url = help.GetAttribute("url") };
            if (page.id != "" && page.url != "") helpPages.Add(page);
        }
    }

    public static void SetSystemLogo(Texture? picture) => systemLogo = picture is null ? systemLogo : new Sprite(picture);
    public static void SetSystemIndexBG(Texture? picture) => systemIndexBG = picture is null ? systemIndexBG : new Sprite(picture);
    private static void SetWeChatPicture(Texture? picture) => about_weChatSprite = picture is null ? about_weChatSprite : new Sprite(picture);

    /// <summary>Fetches the list of other installations and adds them to those known.</summary>
    public void LoadRemoteServersList() => StartRoutine(ResManager.Instance.LoadOnceTxtFromStreamingAssetsPath(remoteServerListsUrl, text =>
    {
        if (ReadDocument(text, remoteServerListsUrl) is not { } list) return;
        foreach (var server in list.All("root/server"))
            remoteServers.Add(new()
            {
                org = server.GetAttribute("org"),
                name = server.GetAttribute("name"),
                sourceIP = WithoutBlanks(server.GetAttribute("sourceIP")),
                sourcePort = WithoutBlanks(server.GetAttribute("sourcePort")),
                requestIP = WithoutBlanks(server.GetAttribute("requestIP")),
                requestPort = WithoutBlanks(server.GetAttribute("requestPort")),
            });
    }));

    private void ReadBranding(XmlElement root)
    {
        var system = root["System"];
        var branch = secondDomainName == "" ? null
            : system?.All("Index/Version").FirstOrDefault(version => version.GetAttribute("id") == secondDomainName);
        if (secondDomainName == "") ShowPicture(TextOf(system, "Logo"), SetSystemLogo);
        if (branch is null)
        {
            var background = TextOf(system, "IndexBG");
            if (background == "" && secondDomainName != "") Log.Info("rootNode.SelectSingleNode(\"System/IndexBG\") ===== null");
            ShowPicture(background, SetSystemIndexBG);
            return;
        }
        ShowPicture(branch.GetAttribute("logoUrl"), SetSystemLogo);
        ShowPicture(branch.InnerText.Trim(), SetSystemIndexBG);
        if (branch.HasAttribute("name")) about_platformName = branch.GetAttribute("name");
        if (branch.HasAttribute("authorize")) about_authorizeObjectName = branch.GetAttribute("authorize");
    }

    private void ReadServerList(XmlElement? list)
    {
        if (list is not null) remoteServerListsUrl = list.InnerText.Trim();
        else if (remoteServerListsUrl == "")
        {
            Log.Info("该系统配置文件未包含ServerList节点");
            remoteServerListsUrl = DefaultStaticUrlRoot + "ServerList.lib";
        }
        else return;
        LoadRemoteServersList();
    }

    private void FetchCopy(string address)
    {
        address = CombineServerUrl(serverStaticUrlRoot, address);
        // A copy may name itself, or one that leads back to it.
        if (!fetchedCopies.Add(address)) return;
        netSystemSettingUrl = address;
        Log.Info("netSystemSettingUrl : " + address);
        StartRoutine(ResManager.Instance.LoadOnceTxtFromStreamingAssetsPath(address, text =>
        {
            if (readCopies.Add(address)) LoadNetSystemSetting(text);
            ChooseReceiver();
        }, error =>
        {
            netSystemSettingLoaded = true;
            ChooseReceiver();
            Log.Info(error);
        }));
    }

    /// <summary>Shows a picture when it has arrived, unless one that was asked for later is there already.</summary>
    private void ShowPicture(string url, Action<Texture?> show)
    {
        if (url == "") return;
        var number = ++pictureNumber;
        StartRoutine(ResManager.Instance.LoadImgFromStreamingAssetsPath(url, picture =>
        {
            if (picture is null || shownPictures.GetValueOrDefault(show) > number) return;
            shownPictures[show] = number;
            show(picture);
        }));
    }

    private static CussUnit ReadSceneUnit(XmlElement scene)
    {
        var url = scene.GetAttribute("url");
        var thumbnail = scene.GetAttribute("thumbnail");
        return new()
        {
            name = scene.GetAttribute("name"),
            url = url,
            para = scene.GetAttribute("para"),
            thumbnailUrl = thumbnail != "" ? thumbnail
                : url.EndsWith("[cuss]", StringComparison.Ordinal) ? $"{url}/{url[(url.LastIndexOfAny(['/', '\\']) + 1)..].Replace("[cuss]", ".png")}"
                : url.EndsWith(".cuss", StringComparison.Ordinal) ? url[..^5] + ".png"
                : null,
        };
    }

    private static string TextOf(XmlElement? parent, string name) => parent?[name]?.InnerText.Trim() ?? "";

    private static string WithoutBlanks(string text) => text.Replace(" ", "");

    /// <summary>A text as a document; none, with a line in the log, if it is not well formed.</summary>
    private static XmlDocument? ReadDocument(string text, string name)
    {
        try { return Xml.Parse(text); }
        catch (XmlException e)
        {
            Log.Error($"{name} cannot be read", e);
            return null;
        }
    }
}
