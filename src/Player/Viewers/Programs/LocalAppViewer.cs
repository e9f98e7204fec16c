using System.Text;
using Engine.Base;
using Engine.Files;
using Engine.Hosting;
using Engine.Interface;
using Engine.Net;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.CourseModel.Records;

namespace Player.Viewers;

/// <summary>
/// Starts a program of the learner's computer by an address of its own scheme, and helps where that fails: with the page to
/// fetch it from, and a file that tells Windows about the scheme.
/// </summary>
public sealed class LocalAppViewer : Component
{
    private static readonly string[] KnownSchemes = ["qvexe", "vlvr", "krvr", "dnvr"];

    [Part("Title/NameText")] public Label nameText = null!;
    [Part] public SceneObject content = null!;
    [Part("Content/Item0/DownloadBtn")] public Button downloadBtn = null!;
    [Part("Content/Item1/InputField")] public InputField appPathInput = null!;
    [Part("Content/Item2")] public SceneObject itemDownloadRegFileObj = null!;
    [Part("Content/Item2/CopyRegBtn")] public Button getRegTextBtn = null!;
    [Part("Content/Item3")] public SceneObject itemRegTextObj = null!;
    [Part("Content/Item3/RegInputField")] public InputField regTextInput = null!;
    [Part("Content/Item4/OpenAppBtn")] public Button loadLocalAppBtn = null!;

    /// <summary>What the computer truly runs: only Windows starts programs like this.</summary>
    public bool isWindows = Platform.IsWindows;

    public string appWebPath { get; private set; } = "";
    public string protocol { get; private set; } = "qvexe";
    public string appLocalPath { get; private set; } = "";

    /// <summary>Empty as long as the program's place is not known, or could mean something else to the registry.</summary>
    public string regContent { get; private set; } = "";

    private string address = "", name = "", from = "";

    private Engine.Interface.Window Window => Owner.Get<Engine.Interface.Window>()!;

    protected override void OnWake()
    {
        downloadBtn.onClick.Add(() => Outgoing.Leave(from, appWebPath, () => Launcher.Open(appWebPath), clicked: true));
        appPathInput.onEndEdit.Add(_ => UpdateMainRegInfo());
        getRegTextBtn.onClick.Add(SaveRegFile);
        loadLocalAppBtn.onClick.Add(() => StartProgram(clicked: true));
    }

    public void OpenWindow() => Window.Open();

    public void CloseWindow() => Window.Close();

    public void SwitchWindow() => Window.IsOpen = !Window.IsOpen;

    public void LoadLocalAppInfo(QVLocalApp src)
    {
        OpenWindow();
        (address, name, from) = (src.Url, src.Name, src.From);
        ParseAddress(address);
        nameText.Text = src.Name;
        downloadBtn.Interactable = WebAddress.IsWeb(appWebPath);
        if (isWindows || Platform.IsWebBuild)
        {
            itemRegTextObj.Active = Platform.IsWebBuild;
            itemDownloadRegFileObj.Active = !Platform.IsWebBuild;
            appPathInput.SetTextWithoutNotify(appLocalPath);
            UpdateMainRegInfo();
        }
        else
        {
            const string Reason = "当前平台不支持启动本地外接程序";
            nameText.Text = Reason;
            content.Active = false;
            TipsWinManager.Tell(Reason);
        }
        StartProgram(clicked: false);
        var records = GeneralSrcOpDataManager.Instance;
        if (records != null && records.dataServerAdapter is var adapter && adapter != null && !adapter.haveLogined) adapter.LoginExtDataServer();
    }

    private void ParseAddress(string address)
    {
        var parts = address.Split(':', 2);
        protocol = parts[0].ToLowerInvariant();
        (appLocalPath, appWebPath) = ("", "");
        var rest = parts.Length > 1 ? parts[1] : "";
        if (rest.StartsWith("//", StringComparison.Ordinal)) rest = rest[2..];
        Log.Info("param1:" + rest);
        foreach (var pair in rest.Split('&').Select(piece => piece.Split('=')).Where(pair => pair.Length == 2))
        {
            if (pair[0] == "appLocalPath") appLocalPath = pair[1];
            else if (pair[0] == "appWebPath") appWebPath = QVSrcCell.ReplaceVLVR(pair[1]);
        }
    }

    private void UpdateMainRegInfo()
    {
        appLocalPath = appPathInput.Text;
        regContent = RegistryText(protocol, appLocalPath);
        getRegTextBtn.Interactable = regContent.Length > 0;
        regTextInput.SetTextWithoutNotify(regContent);
    }

    /// <summary>The file that tells Windows which program a scheme belongs to.</summary>
    /// <returns>Nothing for a scheme that is not ours, or a path that would end the text it stands in.</returns>
    public static string RegistryText(string protocol, string program)
    {
        if (program.Length == 0 || !KnownSchemes.Contains(protocol) || program.Any(letter => letter == '"' || char.IsControl(letter))) return "";
        // Some addresses hold backslashes doubled already.
        var path = program.Replace(@"\\", "/").Replace('\\', '/').Replace("/", @"\\");
        // The learner's own part, which needs no rights.
        const string classes = @"HKEY_CURRENT_USER\Software\Classes";
        return string.Join('\n',
            "Windows Registry Editor Version 5.00",
            $@"[{classes}\{protocol}]",
            $"@=\"URL:{protocol} Protocol\"",
            "\"URL Protocol\" = \"\"",
            $@"[{classes}\{protocol}\shell]",
            $@"[{classes}\{protocol}\shell\open]",
            $@"[{classes}\{protocol}\shell\open\command]",
            $"""@="\"{path}\" \"%1\"" """.TrimEnd());
    }

    /// <summary>What Windows starts for a scheme; none if nothing is registered. A test tells it instead.</summary>
    [NotAuthored]
    public Func<string, string?> commandOf = static protocol => OperatingSystem.IsWindows()
        ? Microsoft.Win32.Registry.GetValue($@"HKEY_CLASSES_ROOT\{protocol}\shell\open\command", "", null) as string : null;

    /// <summary>Two programs may share a scheme, and the one that was registered last answers for both.</summary>
    private string? Usurper()
    {
        var own = Address.Name(appLocalPath.Replace('\\', '/'));
        var command = own.Length == 0 ? null : commandOf(protocol);
        if (string.IsNullOrWhiteSpace(command)) return null;
        var program = command.TrimStart() is ['"', .. var quoted] ? quoted.Split('"')[0] : command.Trim().Split(' ')[0];
        var name = Address.Name(program.Replace('\\', '/'));
        return name.Equals(own, StringComparison.OrdinalIgnoreCase) ? null : name;
    }

    private void SaveRegFile()
    {
        var file = Path.Combine(Folders.Desktop, protocol + "_protocol.reg");
        try
        {
            // The registry editor reads other letters only in this form.
            Disk.Write(file, regContent.All(char.IsAscii) ? Encoding.ASCII.GetBytes(regContent) : [.. Encoding.Unicode.Preamble, .. Encoding.Unicode.GetBytes(regContent)]);
            Log.Info("Registry file saved to: " + file);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error("Error saving file: " + e.Message);
            TipsWinManager.Tell("注册文件保存失败：" + e.Message);
            return;
        }
        Launcher.Open(file);
    }

    /// <summary>Whoever wants a program to run comes by here; a resource of a stranger needs the learner's word for it.</summary>
    private void StartProgram(bool clicked)
    {
        if (!Platform.IsWebBuild) Outgoing.Leave(from, address, Start, clicked);
    }

    private void Start()
    {
        Log.Info("浏览器地址打开：" + address);
        // These start what the learner has installed for them, and nothing else.
        if (KnownSchemes.Contains(protocol)) Launcher.Schemes.Add(protocol);
        Launcher.Open(address, started =>
        {
            // Elsewhere it has been said already that such programs do not run.
            if (started && isWindows && Usurper() is { } other) TipsWinManager.Tell($"系统为这个地址启动的是“{other}”。要启动“{name}”，请先点“保存注册文件”。", TipsKind.Warning, seconds: 8);
            if (!started && isWindows) TipsWinManager.Tell($"“{name}”没有启动：这台电脑上没有它，或者系统还不认识它", TipsKind.Warning);
        });
    }
}

/// <summary>The cell of local programs.</summary>
public sealed class QVLocalAppUICell : BaseSourceUICell
{
    [Part] public LocalAppViewer myLocalAppViewer = null!;

    public override void LoadSrcUI(QVSrcCell entry, Action? exitAction)
    {
        base.LoadSrcUI(entry, exitAction);
        entry.Visit.Show();
        myLocalAppViewer.LoadLocalAppInfo((QVLocalApp)entry);
    }

    public override void SwitchUIViewer() => myLocalAppViewer.SwitchWindow();

    public override void ShowSrc() => myLocalAppViewer.OpenWindow();

    public override void HideSrc() => myLocalAppViewer.CloseWindow();
}
