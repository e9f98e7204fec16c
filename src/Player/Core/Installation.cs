using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Rendering;

namespace Player.Core;

/// <summary>Whose installation this is: its servers, its branding and its folders, as far as the start has found out. Each start scene begins a new one.</summary>
public sealed class Installation
{
    public static Installation Current => Owners.Of<Installation>();

    // Servers. A root is "http://host:port/".

    /// <summary>The root of the server of files.</summary>
    public string StaticRoot
    {
        get;
        set
        {
            field = value;
            if (CourseRoot == "") CourseRoot = value;
            // A school may have its files on a share.
            Shares.Open(value);
        }
    } = "";

    /// <summary>Where the files of courses lie: the first static server that is known, for as long as this installation is in force.</summary>
    public string CourseRoot = "";

    /// <summary>The root of the server that answers requests.</summary>
    public string RequestRoot = "";

    /// <summary>The school has no platform server: nobody has an account, and its courses are on the home screen.</summary>
    public bool HasNoPlatform => Launch.Current.Standalone && RequestRoot.Length == 0;

    public string StaticHost = "", StaticPort = "9800", RequestHost = "", RequestPort = "9801";

    /// <summary>The first part of a static server's name that has three; chooses the branding of the start screen.</summary>
    public string Branch = "";

    public readonly Receiver Receiver = new();

    /// <summary>The roots of the outside education platforms by their ids.</summary>
    public Dictionary<string, string> OutsideRoots = [];

    /// <summary>The addresses under which people know those platforms, by the same ids.</summary>
    public readonly Dictionary<string, string> OutsideSites = [];

    /// <summary>How this installation is known to the static teaching platform, which takes it for one resource.</summary>
    public (string AppId, string Secret) StaticPlatform = ("958285", "");

    /// <summary>What outside platforms want to know of a resource, by the resource's id.</summary>
    public readonly Dictionary<string, string> ResourcesOutside = [];

    /// <summary>Installations to choose from.</summary>
    public List<RemoteServer> Others = [];

    /// <summary>Where the services of artificial intelligence are; agents are known by an address that begins with it.</summary>
    public string ModelRoot = "";

    /// <summary>The access to such services for whoever has none of his own: JSON texts by the names of those that the program brings along empty.</summary>
    public Dictionary<string, string> ServiceAccess = [];

    /// <summary>The MQTT broker of this installation. User and password fill what a scene leaves empty, and go to this one only.</summary>
    public (string Address, string User, string Password) Broker = ("127.0.0.1:1883", "", "");

    // Folders of the learner, and the downloads that came with the program.

    public string CacheFolder = Path.Combine(Folders.Persistent, "SrcCache");
    public string ShippedCacheFolder = Path.Combine(Folders.Resources, "SrcCache");
    public string ImportFolder = Path.Combine(Folders.Persistent, "Custom");

    // What the settings file and its network copy say.

    public XmlDocument? LocalSettings, NetworkSettings;
    public readonly SettingsFile SettingsFile = new();
    public string NetworkSettingsAddress = "";
    public List<CussUnit> Scenes = [];
    public List<HelpPageData> HelpPages = [];
    public Branding Look = new();

    /// <summary>How far the start has come.</summary>
    public Progress Start = new();

    /// <summary>Tells this start of the program from others with the same account.</summary>
    public string LoginCode = Random.Shared.Next(65535).ToString();

    /// <summary>Each goes from false to true once.</summary>
    public sealed class Progress
    {
        public bool FoldersReady, LocalSettingsRead, NetworkSettingsRead, HelpPagesLoaded, MainSceneLoaded, CoursesRead;
    }

    public sealed class Branding
    {
        public Sprite? Logo, StartBackground, WeChatPicture;
        public string Platform = "", Version = "", Organisation = "", Website = "", WeChatAddress = "", Copyright = "";
    }
}
