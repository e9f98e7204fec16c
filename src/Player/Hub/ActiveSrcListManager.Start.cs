using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.CourseModel;
using Player.Worlds;

namespace Player.Hub;

// What is opened by its address, its description or its number: by things in a scene, by the desktop, by the way in which
// the program was started.
public sealed partial class ActiveSrcListManager
{
    private const string PGetRegSrcByID = "/user/getRegSrcByID", PLoadedOpenSrcByID = "/user/loadedOpenSrcByID";

    /// <summary>What education platforms outside want to know of resources, by the resources' ids.</summary>
    private readonly Dictionary<string, List<ExtDataServerInfo>> dicFromSrcIDToExtDataServerInfoList = [];

    /// <summary>The resource that was chosen at signing in is asked for once, and the server told once that it is there.</summary>
    private bool openSrcLoadOnceLocked, openSrcLoaded;

    private static bool IsBound => Launch.Current.IsBound || Launch.Current.IsBoundLocally;
    private static bool IsForOneResource => IsBound || Launch.Current is { ToOpen.Wanted: true } or { AskedResource.Length: > 0 };

    protected override void OnStart()
    {
        if (CtrllerManager.instance is var manager && manager != null)
        {
            manager.LoadSourceActionByUrlName += LoadSrcByUrlName;
            manager.LoadSourceActionByXmlNode += LoadSrcByXMLNode;
        }
        var (launch, settings) = (Launch.Current, SystemSetting.Instance);
        // The per-frame work opens a chosen one, which the arguments may name too.
        if (!launch.ToOpen.Wanted && launch.AskedResource.Length > 0) LoadRegSrcByID(launch.AskedResource, null, null);
        if (IsBound && settings != null) StartRoutine(OpenBound(settings));
        // The home screen is large, and comes in a frame of its own.
        if (!IsForOneResource) MainThread.Post(() =>
        {
            if (this != null && activeSrcCellList.Count == 0) showDesktop.Invoke();
        });
    }

    /// <summary>
    /// So many may open before the learner has had a second to go back in. Nobody clicks as fast as that: lessons that open one
    /// another by themselves would hold him, since there is no way back while something arrives.
    /// </summary>
    private const int MostInARow = 5, SecondsToGoBack = 1;

    private int openedInARow;
    private double heldAt;

    /// <summary>Opens whatever lies at an address; without a name it is called like its file.</summary>
    public void LoadSrcByUrlName(string url, string name, string id, Rect? startRect, Action? exitAction)
    {
        (openedInARow, heldAt) = (openedInARow + 1, Engine.Base.Time.Now);
        if (openedInARow > MostInARow)
        {
            Log.Error($"{MostInARow} resources have opened without a way back between; {url} is not opened", this);
            return;
        }
        Load(CourseSrcUtility.LinkFrom(curActiveSrcCell?.Url ?? "", url), name, id, "", startRect, exitAction);
    }

    /// <summary>The number under which courses list what marks of a tour and things in a scene only give an address of: without it nobody would take its result. Another course may score what the open one does not; of two that are open, the learner works in the front one.</summary>
    private string IdOf(string address) => address.Length == 0 ? ""
        : open.Entries.OfType<QVCourse>().Reverse().Select(course => course.SrcsList.Where(source => source.OriUrl == address).MaxBy(static source => QVSrcCell.IsMarkedScored(source.ID))).FirstOrDefault(static source => source is not null) is { } listed ? listed.ID : SrcIndex.Current.IdOf(address);

    /// <summary>Opens again what was open before, as it was opened then.</summary>
    public void OpenRecent(RecentSource source, Rect? startRect) => Load(source.path, source.name ?? "", source.id ?? "", source.para ?? "", startRect, null);

    private void Load(string url, string name, string id, string para, Rect? startRect, Action? exitAction)
    {
        Log.Info("_targetUrl:" + url);
        var element = new XmlDocument().CreateElement("src");
        element.SetAttribute("id", id.Length > 0 ? id : IdOf(url));
        element.SetAttribute("name", name.Length > 0 ? name : ResourceKind.NameOf(url));
        element.SetAttribute("url", url);
        if (para.Length > 0) element.SetAttribute("para", para);
        var entry = CourseSrcUtility.MakeSrcCell(element, "");
        entry.IsNamedByFile = name.Length == 0;
        OpenSrcCell(entry, startRect, exitAction);
    }

    /// <summary>Opens what a shortcut names. Its author may have told no more than where it is.</summary>
    public void LoadSrcByXMLNode(XmlElement node, Rect? startRect, Action? exitAction)
    {
        if (node.GetAttribute("id").Length == 0 && IdOf(node.GetAttribute("url")) is { Length: > 0 } id) (node = (XmlElement)node.CloneNode(true)).SetAttribute("id", id);
        OpenSrcCell(CourseSrcUtility.MakeSrcCell(node, ""), startRect, exitAction);
    }

    /// <summary>Opens a resource that the platform knows by its number.</summary>
    public void LoadRegSrcByID(string id, Rect? startRect, Action? exitAction) => Ask(PGetRegSrcByID, id, reply =>
    {
        if (reply["code"].Number != 1)
        {
            TipsWinManager.Tell("链接打开失败。" + (reply["errMsg"].Text is { Length: > 0 } message ? message : $"ID为{id}的资源不存在。"));
            return;
        }
        var found = reply["result"];
        // It may hold keys of other servers, which belong in no log.
        Log.Info($"ScoreSourceInfo Result:{found["name"].Text} {found["path"].Text}");
        foreach (var info in ExtDataServerInfo.ReadAll(found["extDataServerInfos"])) Keep(id, info, replace: false);
        LoadSrcByUrlName(found["path"].Text, found["name"].Text, found["id"].Text, startRect, exitAction);
    }, reason => TipsWinManager.Tell($"索引ID为{id}的资源失败。{reason}"));

    /// <summary>Tells the platform that an open resource has been loaded.</summary>
    public void LoadedOpenSrc(string id, Action<Json>? doneAction, Action<string>? failAction)
    {
        if (id.Length == 0)
        {
            TipsWinManager.Tell("访问开放资源要提供明确的资源ID");
            return;
        }
        Ask(PLoadedOpenSrcByID, id, reply =>
        {
            if (reply["code"].Number == 1) doneAction?.Invoke(reply["result"]);
            else failAction?.Invoke("登录失败：" + reply["errMsg"].Text);
        }, reason =>
        {
            TipsWinManager.Tell(reason);
            failAction?.Invoke(reason);
        });
    }

    private void StopListening()
    {
        var manager = CtrllerManager.instance;
        if (manager == null) return;
        manager.LoadSourceActionByUrlName -= LoadSrcByUrlName;
        manager.LoadSourceActionByXmlNode -= LoadSrcByXMLNode;
    }

    private IEnumerator<IWait?> OpenBound(SystemSetting settings)
    {
        yield return null;
        if (!Launch.Current.IsBound)
        {
            if (settings.bindingLocalSrcPath.Length > 0)
                LoadSrcByUrlName(Address.Resolve(Folders.Persistent, settings.bindingLocalSrcPath), settings.bindingLocalSrcName, "", null, null);
        }
        else if (settings.bindingSrcPath.Length > 0)
        {
            Log.Info("打开绑定唯一的资源:" + settings.bindingSrcPath);
            ParseExtDataServerInfoFromSystemSetting();
            LoadSrcByUrlName(settings.bindingSrcPath, settings.bindingSrcName, settings.bindingSrcID, null, null);
        }
        else if (settings.bindingSrcID.Length > 0) LoadRegSrcByID(settings.bindingSrcID, null, null);
    }

    /// <summary>Opens the resource that was chosen at signing in, as soon as the main scene stands.</summary>
    private void OpenChosenResource()
    {
        if (Launch.Current.ToOpen is not { Wanted: true } chosen) return;
        if (curActiveSrcCell is { } front)
        {
            if (openSrcLoaded || !front.Loaded) return;
            openSrcLoaded = true;
            Log.Info("开放资源加载完成，提交信息移除排队记录");
            LoadedOpenSrc(front.ID, null, null);
        }
        else if (!openSrcLoadOnceLocked && Installation.Current.Start.MainSceneLoaded)
        {
            openSrcLoadOnceLocked = true;
            ParseExtDataServerInfoFromSystemSetting();
            StartRoutine(OpenInItsSurroundings(chosen));
        }
    }

    /// <summary>A scene that arrives later would take the learner's eyes off the resource.</summary>
    private IEnumerator<IWait?> OpenInItsSurroundings(Launch.ResourceToOpen chosen)
    {
        // By then it has been asked for.
        for (var i = 0; i < BuiltInScenes.FramesForHome + 3; i++) yield return null;
        while (ResManager.Instance.IsChangingScene || CussesManager.Instance is var scenes && scenes != null && scenes.asyncOperation is not null) yield return null;
        LoadSrcByUrlName(chosen.Path, chosen.Name, chosen.Id, null, null);
    }

    /// <summary>Takes over what the start scene was told of resources and outside platforms.</summary>
    private void ParseExtDataServerInfoFromSystemSetting()
    {
        foreach (var (id, text) in Installation.Current.ResourcesOutside)
            if (Json.TryParse(text, out var list))
                foreach (var info in ExtDataServerInfo.ReadAll(list)) Keep(id, info, replace: true);
    }

    /// <summary>What the platform says of a resource holds whichever way leads to it: course lines and maps have entries of their own, which may be open already.</summary>
    public void KeepForAll(string resource, ExtDataServerInfo info)
    {
        Keep(resource, info, replace: true);
        foreach (var entry in open.Entries)
            if (entry.ID == resource) entry.SetExtDataServerInfo(info);
    }

    private void Keep(string resource, ExtDataServerInfo info, bool replace)
    {
        if (!dicFromSrcIDToExtDataServerInfoList.TryGetValue(resource, out var known)) dicFromSrcIDToExtDataServerInfoList[resource] = known = [];
        var at = known.FindIndex(other => other.id == info.id);
        if (at < 0) known.Add(info);
        else if (replace) known[at] = info;
    }

    private void Ask(string path, string id, Action<Json> replied, Action<string> failed) =>
        WebRequestUtility.Request(this, path, WebRequestUtility.MethodType.Post, new SrcID { id = id }, text =>
        {
            Json.TryParse((string)text, out var reply);
            replied(reply);
        }, HTTPUtility.HandleType.kHttpTEXT, failed);
}
