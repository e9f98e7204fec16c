using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Net;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Core;

// From waking to the settings in force: the learner's folders, the local file, its network copy, the help pages.
public sealed partial class SystemSetting
{
    private const string SettingFile = SettingsFile.Name;

    /// <summary>Seconds that a learner who has signed in may wait for it.</summary>
    private const double PatienceForCopy = 3;

    private const float SecondsToNextTry = 20;

    /// <summary>One for all who sign in here, however many do.</summary>
    private Routine? fetchingCopy;

    private Task preparing = Task.CompletedTask;

    /// <summary>Who has started which servers already.</summary>
    private static (Action<string, string>, string)? early;

    protected override void OnWake()
    {
        ParseCurVersion();
        ResetStatic();
        if (Args.StartsWith('?')) Args = Args[1..];
        if (bindingSrcPath != "")
        {
            isBindingSrc = true;
            bindingSrcPath = Address.Join(Folders.Resources, bindingSrcPath);
        }
        StartRoutine(InitializeLocalSystemConfigFiles());
        scaleFactor = Screen.Width / 1920f;
        User.Changed += SignedIn;
    }

    /// <summary>What was changed last is written even if the program ends meanwhile.</summary>
    protected override void OnDestroy()
    {
        User.Changed -= SignedIn;
        Task.WaitAll([preparing, SettingsFile.Writing.ContinueWith(static _ => { }, TaskScheduler.Default)], TimeSpan.FromSeconds(Disk.Patience));
    }

    protected override void OnUpdate()
    {
        if (!platformNumSet && Launch.Controls?.Number is { } number) (curPlatformNum, platformNumSet) = (number, true);
        // Before the settings are in force no server is known, and no page.
        if (helpPagesLoaded || helpLoading || !systemSettingLoaded) return;
        // A school without a platform server may have pages on its server of files all the same.
        if (netSystemSettingUrl == "" ? localSystemSettingXmlDoc is not null : netSystemSettingLoaded) LoadHelp();
    }

    /// <summary>Takes the program's version from its text; one that is no version counts as the first that had one.</summary>
    public void ParseCurVersion() =>
        Launch.Version = TryParseVersion(curVersionID, out var version) ? version : (3, 0, 250709);

    /// <summary>Reads three whole numbers joined by ".".</summary>
    public static bool TryParseVersion(string text, out (int, int, int) version)
    {
        version = default;
        return text.Split('.') is [var a, var b, var c]
            && int.TryParse(a, out version.Item1) && int.TryParse(b, out version.Item2) && int.TryParse(c, out version.Item3);
    }

    /// <summary>Each start finds everything out anew. Until it has, the look stays, so that the start screen does not blink.</summary>
    public static void ResetStatic()
    {
        Owners.Replace(new Installation { Look = Installation.Look });
        Launch.ToOpen = new();
    }

    public IEnumerator<IWait?> InitializeLocalSystemConfigFiles()
    {
        var file = Installation.SettingsFile;
        var own = Task.Run(file.Read);
        var (known, keeps) = (KeptCacheFolder is not null, Task.Run(Folders.CanKeep));
        preparing = Task.WhenAll(own, keeps);
        yield return null;
        if (!keeps.IsCompleted) yield return Wait.For(keeps);
        if (!keeps.Result) cacheDir = Path.Combine(Folders.Working, "SrcCache");
        if (!keeps.Result && !known) TipsWinManager.Tell("这台电脑上不能保存文件：下载的资源和做出的更改，退出后不会保留。", TipsKind.Warning);
        if (keeps.Result && MakeFolder(Path.Combine(Folders.Persistent, "SystemSetting"))) Log.Info("系统设置文件夹已创建");
        if (!own.IsCompleted) yield return Wait.For(own);
        if (own.Result is not null || file.IsUnread) Log.Info("系统配置文件已本地化");
        else
        {
            using var shipped = Request.Get(Address.Join(Folders.Resources, SettingFile)).Send();
            yield return shipped;
            // The installed ones are good for this start: nobody waits for the copy.
            if (shipped.Succeeded && keeps.Result) file.Begin(shipped.Bytes);
            Log.Info("系统配置文件本地化完成");
        }
        var downloads = cacheDir;
        _ = Task.Run(() =>
        {
            Disk.ClearHalves(Folders.Persistent);
            FileCache.ClearForgotten(downloads);
        });
        if (MakeFolder(cacheDir)) Log.Info("Cache文件夹已创建");
        if (keeps.Result && MakeFolder(customDir)) Log.Info("customDir文件夹已创建");
        yield return null;
        copiedToPersistent = true;
        LoadSystemConfigFiles(Platform.IsWebBuild ? null : own.Result);
    }

    /// <summary>Puts the learner's settings in force with what an update has brought since, or the installed ones where he has none.</summary>
    public void LoadSystemConfigFiles(XmlDocument? own = null)
    {
        Log.Info("Start LoadSystemConfigFiles");
        StartRoutine(ResManager.Instance.LoadOnceTxtFromStreamingAssetsPath(SettingFile, text => Loaded(ReadDocument(text, SettingFile)), _ => Loaded(null)));

        void Loaded(XmlDocument? installed)
        {
            localSystemSettingXmlDoc = Installation.SettingsFile.Open(own, installed);
            if (localSystemSettingXmlDoc is not null) StartRoutine(PutInForce(localSystemSettingXmlDoc));
            else systemSettingLoaded = true;
        }
    }

    /// <summary>Has the servers of this machine started before there is an engine: meanwhile the window opens. For any thread.</summary>
    public static void ProvideServersEarly(Action<string, string> provide)
    {
        try
        {
            var (own, shipped) = (Path.Combine(Folders.Persistent, SettingFile), Path.Combine(AppContext.BaseDirectory, "resources", SettingFile));
            var installed = File.Exists(shipped) ? Xml.Load(shipped) : null;
            var servers = ServersOf(File.Exists(own) ? SettingsFile.Complete(Xml.Load(own), installed) : installed ?? new());
            servers.ForEach(server => provide(server.Use, server.Root));
            early = (provide, string.Join(' ', servers));
        }
        // Whoever reads the settings later tells what is wrong with them.
        catch (Exception e) when (e is XmlException or IOException or UnauthorizedAccessException) { }
    }

    private static List<(string Use, string Root)> ServersOf(XmlDocument local)
    {
        var root = local["Root"];
        var list = TextOf(root, "ServerList");
        List<(string Use, string Root)> servers =
        [
            // The platform tells where the models are, so they come before it.
            ("files", TextOf(root, "ServerStaticUrlRoot")), ("models", root?["ModelServices"]?.GetAttribute("root") ?? ""), ("requests", TextOf(root, "ServerRequestUrlRoot")),
            .. root?.All("ExtServerRequestUrlRoot").Select(outside => (outside.GetAttribute("id"), outside.InnerText.Trim())) ?? [],
        ];
        // The list may lie elsewhere, and leads back when a server was chosen that does not answer.
        if (WebAddress.IsWeb(list)) servers.Add(("files", FormatUrl(list)));
        return servers;
    }

    private IEnumerator<IWait?> PutInForce(XmlDocument local)
    {
        var servers = ServersOf(local);
        if (Launch.ProvideServers is { } provide && early != (provide, string.Join(' ', servers)))
        {
            var providing = Task.Run(() => servers.ForEach(server => provide(server.Use, server.Root)));
            yield return Wait.For(providing);
            if (providing.Exception is { } problem) Log.Error("The servers of this machine cannot be started", problem);
        }
        ParseSystemSetting(local);
        // No copy will come that could name other servers.
        if (netSystemSettingUrl == "") ChooseReceiver();
        systemSettingLoaded = true;
    }

    /// <summary>Lays the network copy of the settings over the local ones.</summary>
    public void LoadNetSystemSetting(string text)
    {
        if (ReadDocument(text, netSystemSettingUrl) is { } copy) ParseSystemSetting(netSystemSettingXDoc = copy);
        netSystemSettingLoaded = true;
    }

    /// <summary>
    /// At the start the network may not have been there yet, or wanted a sign-in of its own. Whoever has signed in since then
    /// gets the school's shortcuts and help all the same, and so does everybody where nobody has an account.
    /// </summary>
    public IEnumerator<IWait?> AskForMissedCopy()
    {
        if (!IsLate && !Installation.HasNoPlatform || netSystemSettingUrl == "" || netSystemSettingXDoc is not null) yield break;
        // A server that is busy with a whole class brings it when he is at work.
        var (isAnswered, until) = (false, Time.Real + PatienceForCopy);
        StopRoutine(fetchingCopy);
        fetchingCopy = StartRoutine(FetchMissedCopy(netSystemSettingUrl, () => isAnswered = true));
        yield return Wait.Until(() => isAnswered || Time.Real > until);
    }

    /// <param name="answered">Called after each try. One that starts anew is there a little later.</param>
    private IEnumerator<IWait?> FetchMissedCopy(string address, Action answered)
    {
        while (netSystemSettingXDoc is null)
        {
            using (var request = Request.Get(address).AsFile().Send())
            {
                yield return request;
                // The first answer may still be on its way.
                if (request.Succeeded && readCopies.Add(address))
                {
                    LoadNetSystemSetting(request.Text);
                    // Its help pages have no pictures yet.
                    (helpLoading, helpPagesLoaded) = (false, false);
                }
                answered();
                if (request.Succeeded || request.Status == 404) yield break;
            }
            yield return Wait.Seconds(SecondsToNextTry);
        }
    }

    /// <summary>Asks for the picture of every help page.</summary>
    public void LoadHelp()
    {
        helpLoading = true;
        foreach (var page in helpPages.ToArray())
            StartRoutine(ResManager.Instance.LoadImgFromStreamingAssetsPath(page.url, picture =>
            {
                if (picture is null) helpPages.Remove(page);
                else page.pageSprite = new Sprite(picture);
                JudgeHelpPageLoaded();
            }));
        // There may be none.
        JudgeHelpPageLoaded();
    }

    public static void JudgeHelpPageLoaded() => helpPagesLoaded |= helpPages.TrueForAll(page => page.pageSprite is not null);

    /// <returns>Whether there was none.</returns>
    private static bool MakeFolder(string path)
    {
        if (Directory.Exists(path)) return false;
        try { Directory.CreateDirectory(path); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"The folder {path} cannot be made", e);
            return false;
        }
        return true;
    }
}
