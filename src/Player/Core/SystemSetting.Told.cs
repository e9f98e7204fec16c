/*
 * Passes each name on to the current Installation, Launch or SignedInUser, so nothing is stored
 * here. Most properties return a ref to the owner's own field: an assignment through the old name
 * changes the owner at once, without a setter that could check it. The owner is looked up anew at
 * each access. Since ResetStatic puts a new Installation in place at each wake, a ref local kept
 * across that moment would still write into the replaced one.
 */
using System.Xml;
using Engine.Base;
using Engine.Rendering;

namespace Player.Core;

// The names by which scenes, adapters and windows know what three others own.
public sealed partial class SystemSetting
{
    private static Installation Installation => Installation.Current;
    private static Launch Launch => Launch.Current;
    private static SignedInUser User => SignedInUser.Current;

    // How the program was started.

    public static ref string Args => ref Launch.Arguments;
    public static ref string srcIDbyExtRequest => ref Launch.AskedResource;
    /// <summary>
    /// ResetStatic assigns a new ToOpen, so this flag and the id, name and path below are dropped
    /// together at each wake.
    /// </summary>
    public static ref bool isOpenSrc => ref Launch.ToOpen.Wanted;
    public static ref string openSrcID => ref Launch.ToOpen.Id;
    public static ref string openSrcName => ref Launch.ToOpen.Name;
    public static ref string openSrcPath => ref Launch.ToOpen.Path;
    public static ref bool standalone => ref Launch.Standalone;
    public static ref bool isBindingSrc => ref Launch.IsBound;
    public static ref bool isBindingLocalSrc => ref Launch.IsBoundLocally;
    /// <summary>
    /// ParseCurVersion fills the three numbers together: "5.1.20" gives 5, 1 and 20, while a text
    /// with two parts or a letter in it gives 3, 0 and 250709.
    /// </summary>
    public static ref int versionL1 => ref Launch.Version.Item1;
    public static ref int versionL2 => ref Launch.Version.Item2;
    public static ref int versionL3 => ref Launch.Version.Item3;
    public static ref PlatformNum curPlatformNum => ref Launch.Machine;

    /// <summary>The system that content and servers are told of: Windows on every desktop.</summary>
    public static OSNum curOSNum { get => (OSNum)Platform.Reported; set => Platform.Reported = (SystemKind)value; }

    // The user. One who came from an outside platform goes by the name that he has there.

    public static string userAcount { get => User.Shown.Account; set => User.Account = User.Account with { Account = value }; }
    public static string userName { get => User.Shown.Name; set => User.Account = User.Account with { Name = value }; }
    public static string userRole { get => User.Shown.Role; set => User.Account = User.Account with { Role = value }; }
    public static UserType curUserType => User.Type;
    public static bool isEdittingMode { get => User.Edits; set => User.Edits = value; }
    public static ref string loginCode => ref Installation.LoginCode;

    // Servers.

    public string serverStaticUrlRoot { get => Installation.StaticRoot; set => Installation.StaticRoot = value; }
    public ref string serverRequestUrlRoot => ref Installation.RequestRoot;
    public ref string serverSourceIP => ref Installation.StaticHost;
    public ref string serverRequestIP => ref Installation.RequestHost;
    public static ref string serverSourcePort => ref Installation.StaticPort;
    public static ref string serverRequestPort => ref Installation.RequestPort;
    public ref string secondDomainName => ref Installation.Branch;
    public ref Dictionary<string, string> dicFromServerIdToDataServerRequestUrlRoot => ref Installation.OutsideRoots;
    public ref string extServerRequestUrlRoot => ref Installation.Receiver.Root;
    public ref ExtServer extServer => ref Installation.Receiver.Server;
    public ref string curExtServerName => ref Installation.Receiver.Name;
    public static ref List<RemoteServer> remoteServers => ref Installation.Others;

    /// <summary>What outside data servers want to know of a resource, by the resource's id.</summary>
    public static Dictionary<string, string> dicFromSrcIDToExtDataServerInfosList => Installation.ResourcesOutside;

    // What the settings say.

    public static ref XmlDocument? localSystemSettingXmlDoc => ref Installation.LocalSettings;
    public static XmlDocument? LocalSystemSettingXmlDoc => Installation.LocalSettings;
    public static ref XmlDocument? netSystemSettingXDoc => ref Installation.NetworkSettings;
    /// <summary>
    /// Empty means that no network copy is expected: PutInForce then chooses the receiver at once,
    /// and AskForMissedCopy ends without a request.
    /// </summary>
    public static ref string netSystemSettingUrl => ref Installation.NetworkSettingsAddress;
    public ref List<CussUnit> cussSceneUnits => ref Installation.Scenes;
    public static ref List<HelpPageData> helpPages => ref Installation.HelpPages;
    public static ref Sprite? systemLogo => ref Installation.Look.Logo;
    public static ref Sprite? systemIndexBG => ref Installation.Look.StartBackground;
    public static ref Sprite? about_weChatSprite => ref Installation.Look.WeChatPicture;
    public static ref string about_weChatPicUrl => ref Installation.Look.WeChatAddress;
    public static ref string about_platformName => ref Installation.Look.Platform;
    public static ref string about_version => ref Installation.Look.Version;
    public static ref string about_authorizeObjectName => ref Installation.Look.Organisation;
    public static ref string about_websiteUrl => ref Installation.Look.Website;
    public static ref string about_copyright => ref Installation.Look.Copyright;

    // Folders.

    public static ref string cacheDir => ref Installation.CacheFolder;
    public static ref string streamingCacheDir => ref Installation.ShippedCacheFolder;
    public static ref string customDir => ref Installation.ImportFolder;

    // How far the start has come.

    public static ref bool copiedToPersistent => ref Installation.Start.FoldersReady;
    /// <summary>
    /// Also becomes true when no settings could be read, so the document may still be null.
    /// </summary>
    public static ref bool systemSettingLoaded => ref Installation.Start.LocalSettingsRead;
    /// <summary>
    /// Set even when the copy could not be read; only netSystemSettingXDoc tells whether there is
    /// one.
    /// </summary>
    public static ref bool netSystemSettingLoaded => ref Installation.Start.NetworkSettingsRead;
    /// <summary>
    /// An empty list of pages counts as loaded. A copy that arrives late sets this back to false,
    /// so that OnUpdate asks for its pictures.
    /// </summary>
    public static ref bool helpPagesLoaded => ref Installation.Start.HelpPagesLoaded;
    public static ref bool mainSceneLoaded => ref Installation.Start.MainSceneLoaded;
    public static ref bool courseListParsed => ref Installation.Start.CoursesRead;
}
