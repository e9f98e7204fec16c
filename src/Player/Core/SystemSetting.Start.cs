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
    private const string SettingFile = "SystemSetting/SystemSetting.cff";

    private Task writing = Task.CompletedTask;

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
    }

    /// <summary>The first copy of the settings is finished even if the program ends meanwhile.</summary>
    protected override void OnDestroy()
    {
        Task.WaitAny(writing);
        Task.WaitAny(saving);
    }

    protected override void OnUpdate()
    {
        if (!platformNumSet && Launch.Controls?.Number is { } number) (curPlatformNum, platformNumSet) = (number, true);
        // Before the settings are in force no server is known, and no page.
        if (helpPagesLoaded || helpLoading || !systemSettingLoaded) return;
        var serverless = !Platform.IsWebBuild && (serverRequestIP == "" || serverSourceIP == "");
        if (serverless ? localSystemSettingXmlDoc is not null : netSystemSettingLoaded) LoadHelp();
    }

    /// <summary>Takes the program's version from its text; one that is no version counts as the first that had one.</summary>
    public void ParseCurVersion() =>
        Launch.Version = TryParseVersion(curVersionID, out var version) ? version : (3, 0, 250709);

    /// <summary>Reads three whole numbers joined by ".".</summary>
    internal static bool TryParseVersion(string text, out (int, int, int) version)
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
        var own = Path.Combine(Folders.Persistent, SettingFile);
        var known = Task.Run(() => IsUsable(own));
        yield return null;
        if (MakeFolder(Path.Combine(Folders.Persistent, "SystemSetting"))) Log.Info("系统设置文件夹已创建");
        if (!known.IsCompleted) yield return Wait.For(known);
        // Keys of the model services stand in it, and earlier versions let everybody read them.
        if (known.Result && !OperatingSystem.IsWindows()) File.SetUnixFileMode(own, UnixFileMode.UserRead | UnixFileMode.UserWrite);
        if (known.Result) Log.Info("系统配置文件已本地化");
        else
        {
            using var shipped = Request.Get(Address.Join(Folders.Resources, SettingFile)).Send();
            yield return shipped;
            if (shipped.Succeeded)
            {
                writing = Task.Run(() => Disk.Write(own, shipped.Bytes, ownerOnly: true));
                yield return Wait.For(writing);
                if (writing.Exception is { } problem) Log.Error("The settings cannot be kept; the installed ones are used", problem);
            }
            Log.Info("系统配置文件本地化完成");
        }
        _ = Task.Run(() => Disk.ClearHalves(Folders.Persistent));
        if (MakeFolder(cacheDir)) Log.Info("Cache文件夹已创建");
        if (MakeFolder(customDir)) Log.Info("customDir文件夹已创建");
        yield return null;
        copiedToPersistent = true;
        LoadSystemConfigFiles();
    }

    /// <summary>Reads the local settings and puts them in force: the installed ones where the learner has none, since his folder cannot be written.</summary>
    public void LoadSystemConfigFiles()
    {
        Log.Info("Start LoadSystemConfigFiles");
        if (Platform.IsWebBuild || !File.Exists(Path.Combine(Folders.Persistent, SettingFile))) LoadInstalled();
        else
        {
            string? own = null, installed = null;
            StartRoutine(ResManager.Instance.LoadOnceTxtFrompPersistentDataPathPath(SettingFile, text => Take(ref own, text), _ => LoadInstalled()));
            StartRoutine(ResManager.Instance.LoadOnceTxtFromStreamingAssetsPath(SettingFile, text => Take(ref installed, text), _ => Take(ref installed, "")));

            void Take(ref string? part, string text)
            {
                part = text;
                if (own is not null && installed is not null) Loaded(own, installed);
            }
        }

        void LoadInstalled() => StartRoutine(ResManager.Instance.LoadOnceTxtFromStreamingAssetsPath(SettingFile, text => Loaded(text, ""), _ => systemSettingLoaded = true));

        void Loaded(string text, string installed)
        {
            localSystemSettingXmlDoc = ReadDocument(text, SettingFile);
            if (installed.Length > 0 && localSystemSettingXmlDoc?["Root"] is { } root && ReadDocument(installed, SettingFile)?["Root"] is { } newer) AddMissing(root, newer);
            if (localSystemSettingXmlDoc is not null) StartRoutine(PutInForce(localSystemSettingXmlDoc));
            else systemSettingLoaded = true;
        }
    }

    /// <summary>The learner's copy is as old as his first start: takes over what an update of the program has brought since.</summary>
    private static void AddMissing(XmlElement own, XmlElement installed)
    {
        foreach (var entry in installed.All("*"))
        {
            if (own.All(entry.Name).FirstOrDefault(known => KeyOf(known) == KeyOf(entry)) is not { } known) own.AppendChild(own.OwnerDocument.ImportNode(entry, deep: true));
            // What the learner took off his desktop stays away.
            else if (entry.Name != "Desktop") AddMissing(known, entry);
        }

        static string KeyOf(XmlElement entry) => Array.Find(["id", "url", "name"], entry.HasAttribute) is { } key ? entry.GetAttribute(key) : "";
    }

    /// <summary>Has the servers of this machine started before there is an engine: meanwhile the window opens. For any thread.</summary>
    public static void ProvideServersEarly(Action<string, string> provide)
    {
        try
        {
            var own = Path.Combine(Folders.Persistent, SettingFile);
            var servers = ServersOf(Xml.Load(File.Exists(own) ? own : Path.Combine(AppContext.BaseDirectory, "resources", SettingFile)));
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
        if (netSystemSettingUrl == "") ParseDataServerInfo();
        systemSettingLoaded = true;
    }

    /// <summary>Lays the network copy of the settings over the local ones.</summary>
    public void LoadNetSystemSetting(string text)
    {
        if (ReadDocument(text, netSystemSettingUrl) is { } copy) ParseSystemSetting(netSystemSettingXDoc = copy);
        netSystemSettingLoaded = true;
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

    /// <summary>
    /// Whether the learner has settings. Damaged ones would stop every start from here on, so the installed ones take their
    /// place; whoever changed them by hand finds his own beside them.
    /// </summary>
    private static bool IsUsable(string file)
    {
        if (!File.Exists(file)) return false;
        try { Xml.Load(file); }
        catch (XmlException e)
        {
            var kept = Path.ChangeExtension(file, ".damaged.cff");
            Log.Warn($"{file} is damaged and becomes {kept}: {e.Message}");
            try { File.Move(file, kept, overwrite: true); }
            catch (Exception problem) when (problem is IOException or UnauthorizedAccessException) { Log.Error($"{file} cannot be moved", problem); }
            MainThread.Post(() => TipsWinManager.Tell($"设置文件已损坏，现使用初始设置。原文件保存为 {Path.GetFileName(kept)}", TipsKind.Warning));
            return false;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { /* Whoever reads it next says so. */ }
        return true;
    }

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
