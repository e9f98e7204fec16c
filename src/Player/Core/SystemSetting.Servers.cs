using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

// The servers of the installation, and the outside data server that the launch arguments choose.
public sealed partial class SystemSetting
{
    private static readonly Dictionary<string, (ExtServer Server, string Name)> ExtServers = new()
    {
        ["ilabx"] = (ExtServer.ilabx, "国家虚拟仿真实验教学课程共享平台"),
        ["ilabxtest"] = (ExtServer.ilabxtest, "国家虚拟仿真实验教学课程共享平台(测试专用）"),
        ["qvstatic"] = (ExtServer.qvstatic, "Tolvaro虚拟现实教学平台"),
        ["vlvr"] = (ExtServer.vlvr, "虚拟仿真资源平台"),
        ["smartedu"] = (ExtServer.smartedu, "国家智慧教育公共服务平台"),
    };

    /// <summary>The link that started the program leads nowhere: it goes on as if it had been started without one.</summary>
    public void ForgetLink()
    {
        (Args, srcIDbyExtRequest, Launch.ToOpen) = ("", "", new());
        (extServer, curExtServerName) = (ExtServer.none, "");
        ParseDataServerInfo();
    }

    /// <summary>The learner is signed in: where he is, and what his link has opened, is no longer changed by settings that arrive now.</summary>
    private static bool IsLate => User.Token.Length > 0;

    private bool isReceiverChosen;

    /// <summary>Reads what the program was started for, once all settings are known or when somebody signs in before.</summary>
    public void ChooseReceiver()
    {
        if (isReceiverChosen && IsLate) return;
        isReceiverChosen = true;
        ParseDataServerInfo();
    }

    private void SignedIn()
    {
        if (IsLate && !isReceiverChosen && systemSettingLoaded) ChooseReceiver();
    }

    /// <summary>Chooses the data server that the program was started for, and tells whoever sends records.</summary>
    public void ParseDataServerInfo()
    {
        if (curOSNum is not (OSNum.Windows or OSNum.WebGL) || Args == "")
        {
            SendAdapterMessage("vlvr");
            return;
        }
        var told = false;
        foreach (var part in Args.Split('&'))
        {
            if (part.Split('=') is not [var key, var value, ..])
            {
                Tell("vlvr");
                continue;
            }
            switch (key)
            {
                case "ext":
                    FindRoot(value);
                    if (!ExtServers.ContainsKey(value)) break;
                    Choose(value);
                    Tell(value);
                    break;
                case "src":
                    srcIDbyExtRequest = value;
                    break;
                case "accessId":
                    Choose("smartedu");
                    break;
                case "ticket":
                    Log.Info("iLabx托管");
                    // The platform's twin for trying things out hands out tickets, too.
                    var issuer = Args.Split('&').Contains("ext=ilabxtest") ? "ilabxtest" : "ilabx";
                    Choose(issuer);
                    FindRoot(issuer);
                    Tell(issuer);
                    break;
            }
        }
        // Arguments that name no server still need one for the records.
        if (!told && extServer == ExtServer.none) SendAdapterMessage("vlvr");
        else if (!told)
        {
            FindRoot(extServer.ToString());
            SendAdapterMessage(extServer.ToString());
        }
        if (srcIDbyExtRequest != "") (openSrcID, isOpenSrc) = (srcIDbyExtRequest, true);

        void Choose(string id) => (extServer, curExtServerName) = ExtServers[id];

        void FindRoot(string id)
        {
            if (dicFromServerIdToDataServerRequestUrlRoot.TryGetValue(id, out var root)) extServerRequestUrlRoot = root;
            Log.Info("SystemSetting.Instance.extServerRequestUrlRoot:" + extServerRequestUrlRoot);
        }

        void Tell(string id)
        {
            told = true;
            SendAdapterMessage(id);
        }
    }

    public static void SetUserType(UserType type)
    {
        User.Type = type;
        Log.Info("当前用户类型 ：" + type);
    }

    /// <summary>The address of something on a static server, with one "/" between the two.</summary>
    public static string CombineServerUrl(string staticRoot, string relative)
    {
        if (staticRoot == "") staticRoot = DefaultStaticUrlRoot;
        return staticRoot.EndsWith('/') && relative.StartsWith('/') ? staticRoot + relative[1..]
            : staticRoot.EndsWith('/') || relative.StartsWith('/') ? staticRoot + relative
            : $"{staticRoot}/{relative}";
    }

    /// <summary>Changes both servers from now on and for the next starts.</summary>
    /// <param name="failed">Told what is wrong with the addresses, and then nothing changes, or why the next start will not know of the change.</param>
    public void ChangeServerIP(string sourceIP, string requestIP, string sourcePort, string requestPort, Action<string>? failed = null)
    {
        if (Platform.IsWebBuild) return;
        if (ServerName.Typed(sourceIP, sourcePort, serverStaticUrlRoot) is not { } source || ServerName.Typed(requestIP, requestPort, serverRequestUrlRoot) is not { } request)
        {
            failed?.Invoke("资源IP地址不合法");
            return;
        }
        if (source.Port == "" || request.Port == "")
        {
            failed?.Invoke("资源端口号不合法");
            return;
        }
        (serverSourceIP, serverSourcePort, serverStaticUrlRoot) = (source.Host, source.Port, source.Root);
        (serverRequestIP, serverRequestPort, serverRequestUrlRoot) = (request.Host, request.Port, request.Root);
        if (localSystemSettingXmlDoc is null)
        {
            Log.Info("localSystemSettingXmlDoc = null");
            return;
        }
        if (localSystemSettingXmlDoc.First("Root/ServerStaticUrlRoot") is { } files) files.InnerText = serverStaticUrlRoot;
        if (localSystemSettingXmlDoc.First("Root/ServerRequestUrlRoot") is { } requests) requests.InnerText = serverRequestUrlRoot;
        if (SaveCffFile() is { } problem) failed?.Invoke("服务器设置没能保存：" + problem);
    }

    /// <summary>The same with what was typed into four fields.</summary>
    public void ChangeServerIP(InputField sourceIP, InputField requestIP, InputField sourcePort, InputField requestPort, Action<string>? failed = null) =>
        ChangeServerIP(sourceIP.Text, requestIP.Text, sourcePort.Text, requestPort.Text, failed);

    /// <summary>Writes the local settings back to where they were read from, if they were.</summary>
    /// <returns>What went wrong, if anything did.</returns>
    public static string? SaveCffFile()
    {
        if (WhyNotSaved() is { } reason) return reason;
        var saving = Installation.SettingsFile.Save(localSystemSettingXmlDoc!);
        // Mostly done at once. A scanner that has the file open holds it longer, and the picture would stand still.
        if (Task.WaitAny([saving], 100) < 0)
        {
            saving.ContinueWith(late => MainThread.Post(() =>
            {
                if (Problem(late) is { } problem) TipsWinManager.Tell("设置没能保存：" + problem, TipsKind.Error);
            }));
            return null;
        }
        return Problem(saving);
    }

    /// <summary>The same without waiting, for what is written while the learner works: only the log hears of a failure.</summary>
    public static void BeginToSaveCffFile()
    {
        if (WhyNotSaved() is null) Installation.SettingsFile.Save(localSystemSettingXmlDoc!).ContinueWith(Problem);
    }

    private static string? WhyNotSaved()
    {
        if (Folders.Working != Folders.Persistent) return "这台电脑上不能保存文件";
        if (Installation.SettingsFile.IsUnread) return "设置文件没能读取，这次的更改不会保存";
        return localSystemSettingXmlDoc is null || SettingsFile.Writing.IsCompleted && !File.Exists(Path.Combine(Folders.Persistent, SettingFile)) ? "找不到设置文件" : null;
    }

    private static string? Problem(Task ended)
    {
        if (ended.Exception?.InnerException is not { } e) return null;
        Log.Error("The settings cannot be written", e);
        return Reason.Of(e);
    }

    /// <summary>The root of the server that an address belongs to, without a port that its scheme has anyway; empty if it is no address.</summary>
    public static string FormatUrl(string url) =>
        ReadAddress(url) is not { } address ? "" : $"{address.Scheme}://{address.Host}{(address.IsDefaultPort ? "" : ":" + address.Port)}/";

    /// <summary>The request server on the machine that an address belongs to; empty if it is no address.</summary>
    public static string FormatUrl9801(string url) => ReadAddress(url) is not { } address ? "" : $"{address.Scheme}://{address.Host}:9801/";

    /// <summary>What the program was first told on its command line.</summary>
    public static string ParseExeArg() => Platform.Arguments.Count > 0 ? Platform.Arguments[0] : "";

    private static Uri? ReadAddress(string url)
    {
        try
        {
            var address = new Uri(url);
            return address.Host != "" ? address : throw new UriFormatException("it names no server");
        }
        catch (UriFormatException e)
        {
            Log.Info("解析URL时出错: " + e.Message);
            return null;
        }
    }

    private void ReadServers(XmlElement root)
    {
        if (TextOf(root, "ServerStaticUrlRoot") is { Length: > 0 } source)
        {
            serverStaticUrlRoot = source;
            (serverSourceIP, serverSourcePort) = ServerName.Of(source);
            if (serverSourceIP.Split('.') is [var first, _, _])
            {
                secondDomainName = first;
                Log.Info("存在二级域名：" + first);
            }
        }
        if (TextOf(root, "ServerRequestUrlRoot") is { Length: > 0 } request)
        {
            serverRequestUrlRoot = request;
            (serverRequestIP, serverRequestPort) = ServerName.Of(request);
        }
        if (root["ModelServices"] is { } models)
        {
            if (models.HasAttribute("root")) Installation.ModelRoot = models.GetAttribute("root");
            foreach (var access in models.All("Access")) Installation.ServiceAccess[access.GetAttribute("name")] = access.InnerText.Trim();
        }
        if (root["Broker"] is { } broker) Installation.Broker = (broker.GetAttribute("address"), broker.GetAttribute("user"), broker.GetAttribute("password"));
        var outside = root.All("ExtServerRequestUrlRoot").ToArray();
        if (outside.Length == 0) return;
        dicFromServerIdToDataServerRequestUrlRoot = [];
        foreach (var server in outside.Where(server => server.HasAttribute("id")))
        {
            var id = server.GetAttribute("id");
            dicFromServerIdToDataServerRequestUrlRoot[id] = server.InnerText.Trim();
            Installation.OutsideSites[id] = server.GetAttribute("site");
            if (id == "qvstatic" && server.HasAttribute("appid")) Installation.StaticPlatform = (server.GetAttribute("appid"), server.GetAttribute("secret"));
        }
        if (dicFromServerIdToDataServerRequestUrlRoot.Count == 0 && outside[0].InnerText.Trim() is { Length: > 0 } only) extServerRequestUrlRoot = only;
    }

    private void SendAdapterMessage(string id) => Owner.Send("InitializeDataServerAdapter", id);
}
