using System.Xml;
using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Core;

/// <summary>
/// What the program knows of its installation and of this run: servers, launch arguments, the signed-in user, branding,
/// folders. Stands in the start scene and stays; everybody reads it.
/// </summary>
public sealed partial class SystemSetting : Component
{
    /// <summary>The settings that woke last.</summary>
    public static SystemSetting Instance { get; private set; } = null!;

    // How the program was started.

    /// <summary>Pairs of a key, "=" and a value, joined by "&amp;".</summary>
    public static string Args = "";
    public static string srcIDbyExtRequest = "";
    public static bool isOpenSrc;
    public static string openSrcID = "", openSrcName = "", openSrcPath = "";

    /// <summary>The installation works without the platform server.</summary>
    public static bool standalone;

    /// <summary>This build opens one resource at its start.</summary>
    public static bool isBindingSrc;
    public string bindingSrcID = "", bindingSrcName = "", bindingSrcPath = "";
    public static bool isBindingLocalSrc;
    [NotAuthored] public string bindingLocalSrcName = "", bindingLocalSrcPath = "";

    /// <summary>What outside data servers want to know of a resource, by the resource's id.</summary>
    public static readonly Dictionary<string, string> dicFromSrcIDToExtDataServerInfosList = [];

    // The program.

    /// <summary>The version of the program: three numbers joined by ".".</summary>
    public string curVersionID = "";
    public static int versionL1, versionL2, versionL3;
    public static PlatformNum curPlatformNum;
    [NotAuthored] public bool platformNumSet;

    /// <summary>The system that content and servers are told of: Windows on every desktop.</summary>
    public static OSNum curOSNum { get => (OSNum)Platform.Reported; set => Platform.Reported = (SystemKind)value; }

    // The user.

    public static string userAcount = "", userName = "", userRole = "";
    public static UserType curUserType { get; private set; }
    public static string loginCode = "";
    public static bool isEdittingMode;

    /// <summary>Leads into the main scene.</summary>
    public Action? enterMainSceneAction;

    // Colours that scene objects are shown in.

    public Color highlightColor = new(1, 1, 1, 1);
    public Color selectColor = new(0, 1, 1, 1);
    public Color tipsHighlightColor = new(1, 0, 0, 1);
    public Color highlightBackColor = new(1, 1, 1, 0.25f);
    public Color selectBackColor = new(0, 1, 1, 0.25f);
    public Color tipsHighlightBackColor = new(1, 0, 0, 0.25f);

    /// <summary>The screen's width as a share of 1920 pixels.</summary>
    [NotAuthored] public float scaleFactor = 1;

    // What the settings file and its network copy say.

    public static XmlDocument? localSystemSettingXmlDoc;
    public static XmlDocument? LocalSystemSettingXmlDoc => localSystemSettingXmlDoc;
    public static XmlDocument? netSystemSettingXDoc;
    public static string netSystemSettingUrl = "";
    [NotAuthored] public XmlElement? rootNode;
    [NotAuthored] public bool loaded;

    public static Sprite? systemLogo, systemIndexBG, about_weChatSprite;
    public static string about_platformName = "", about_version = "", about_authorizeObjectName = "", about_websiteUrl = "", about_weChatPicUrl = "", about_copyright = "";
    public static List<HelpPageData> helpPages = [];
    public static bool helpPagesLoaded;
    [NotAuthored] public bool helpLoading;
    [NotAuthored] public List<CussUnit> cussSceneUnits = [];
    [NotAuthored] public string downloadPageUrl = "";

    /// <summary>Where the list of client updates lies, seen from the static server.</summary>
    [NotAuthored] public string remoteNewestVersionUrlPara = "";

    // Servers.

    /// <summary>The static server of an installation whose settings name none.</summary>
    public const string DefaultStaticUrlRoot = "http://127.0.0.1:9800/";

    /// <summary>Told the static and the request server of the settings before anything is asked of them, on another thread.</summary>
    public static Action<string, string>? provideServers;

    /// <summary>Where the list of other installations lies, until the settings name another place.</summary>
    public string remoteServerListsUrl = DefaultStaticUrlRoot + "ServerList.lib";

    /// <summary>The server of files, as "http://host:port/".</summary>
    [NotAuthored] public string serverStaticUrlRoot = "";

    /// <summary>The server that answers requests, in the same form.</summary>
    [NotAuthored] public string serverRequestUrlRoot = "";
    [NotAuthored] public string serverSourceIP = "", serverRequestIP = "";
    public static string serverSourcePort = "9800", serverRequestPort = "9801";

    /// <summary>The first part of a static server's name that has three; chooses the branding of the start screen.</summary>
    [NotAuthored] public string secondDomainName = "";

    [NotAuthored] public Dictionary<string, string> dicFromServerIdToDataServerRequestUrlRoot = [];
    [NotAuthored] public string extServerRequestUrlRoot = "";
    [NotAuthored] public ExtServer extServer;
    [NotAuthored] public string curExtServerName = "";
    public static List<RemoteServer> remoteServers = [];

    // Folders.

    /// <summary>Downloaded bundles and media.</summary>
    public static string cacheDir = "";

    /// <summary>The same, shipped with the program.</summary>
    public static string streamingCacheDir = "";

    /// <summary>Imported course packages.</summary>
    public static string customDir = "";

    // How far the start has come. Each goes from false to true once.

    public static bool copiedToPersistent, systemSettingLoaded, netSystemSettingLoaded, mainSceneLoaded, courseListParsed;
}
