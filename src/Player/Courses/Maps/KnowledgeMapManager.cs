using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.Hub;

namespace Player.Courses;

/// <summary>A window that shows knowledge maps, one on top of the other, and goes back through them.</summary>
[OneInProgram]
public sealed class KnowledgeMapManager : Component, IMapViewer
{
    /// <summary>What is shown, the current map at the end, with the entry that each was loaded for.</summary>
    private readonly List<(KnowledgeMap Map, QVKnowledgeMap Entry)> stackByKMap = [];

    /// <summary>A map that arrives after another one was asked for is not shown any more.</summary>
    private QVKnowledgeMap? curQVKMap;

    public static KnowledgeMapManager? instance => World.Latest<KnowledgeMapManager>();

    /// <summary>Shown when no map is named.</summary>
    public QVKnowledgeMap? mainQVKnowledgeMap;

    public ShowOrHideBehavior? myShowOrHideBehavior;

    [Part("Title/BackBtn")] public Button backBtn = null!;
    [Part("Title/TitleText")] public Label titleText = null!;
    [Part] public SceneObject mapContent = null!;

    public KnowledgeMap? curKnowledgeMap => stackByKMap.Count > 0 ? stackByKMap[^1].Map : null;

    /// <param name="entry">None shows the current map again, or else the default one.</param>
    /// <param name="pushCurKMapToStack">Keeps the current map, to go back to it.</param>
    public void OpenKMapWin(QVKnowledgeMap? entry, bool pushCurKMapToStack)
    {
        myShowOrHideBehavior!.Show();
        if (!pushCurKMapToStack)
        {
            foreach (var (map, _) in stackByKMap) map.Owner.Destroy();
            stackByKMap.Clear();
        }
        if (entry is null && curKnowledgeMap is var current && current != null) current.Show();
        else if ((entry ?? mainQVKnowledgeMap) is { } wanted) LoadKMap(wanted);
        else TipsWinManager.Tell("未指定默认知识地图，请联系系统管理员！");
        UpdateBackBtnStatus();
    }

    /// <summary>Opens a map by its address, on top of the current one.</summary>
    public void OpenKMap(string address)
    {
        var entry = new QVKnowledgeMap(address);
        entry.SetName(entry.Name.Split('[')[0]);
        OpenKMapWin(entry, pushCurKMapToStack: true);
    }

    /// <summary>Leaves the current map and shows the one beneath; without one the window closes.</summary>
    public void Back()
    {
        if (stackByKMap.Count > 0)
        {
            stackByKMap[^1].Map.Owner.Destroy();
            stackByKMap.RemoveAt(stackByKMap.Count - 1);
        }
        if (stackByKMap.Count == 0) CloseKMapWin();
        else
        {
            var (map, entry) = stackByKMap[^1];
            map.Show();
            ShowTitle(entry);
        }
        UpdateBackBtnStatus();
    }

    public void CloseKMapWin() => myShowOrHideBehavior!.Hide(false);

    void IMapViewer.CloseWindow() => CloseKMapWin();

    protected override void OnWake()
    {
        if (myShowOrHideBehavior == null) myShowOrHideBehavior = Owner.GetOrAdd<UIShowHideViaAlpha>();
    }

    private void LoadKMap(QVKnowledgeMap entry)
    {
        Log.Info("Load KnowledgeMap");
        curQVKMap = entry;
        ShowTitle(entry);
        StartRoutine(Load(entry));
    }

    private IEnumerator<IWait?> Load(QVKnowledgeMap entry)
    {
        var visit = entry.BeginVisit();
        visit.BeginLoad();
        using var load = ResManager.Instance.LoadObject(entry.Url, ProgressWin.Report);
        yield return load;
        var root = load.Take();
        if (root == null || root.Get<KnowledgeMap>() == null)
        {
            var reason = root == null ? load.Reason : "资源里没有知识地图";
            if (root != null) root.Destroy();
            visit.Fail(reason);
            TipsWinManager.Tell("加载失败。" + reason);
            if (entry == curQVKMap && stackByKMap.Count > 0) ShowTitle(stackByKMap[^1].Entry);
        }
        else if (entry != curQVKMap) root.Destroy();
        else
        {
            visit.Show();
            InitializeKMap(root, entry);
        }
    }

    private void InitializeKMap(SceneObject root, QVKnowledgeMap entry)
    {
        root.SetParent(mapContent);
        root.Active = true;
        root.LocalScale = new(1);
        root.Get<Rect>()!.Dock = "fill";
        if (curKnowledgeMap is var below && below != null) below.Hide();
        stackByKMap.Add((root.Get<KnowledgeMap>()!, entry));
        UpdateBackBtnStatus();
        OverrideInfoOrder("");
        ParseParameter(entry.Para);
    }

    /// <summary>Reads where the marks of the current map lead.</summary>
    /// <param name="address">Empty for the file beside the map.</param>
    private void OverrideInfoOrder(string address)
    {
        Log.Info("复写知识地图信息！");
        var (map, entry) = stackByKMap[^1];
        if (address.Length == 0) address = ResourceHost.SideFileOf(entry.Url);
        if (address.EndsWith(".xml", StringComparison.Ordinal)) StartRoutine(ResManager.Instance.LoadOnceTxtFromStreamingAssetsPath(address, text => OverrideKMark(map, text)));
    }

    private static void OverrideKMark(KnowledgeMap map, string text)
    {
        if (map == null) return;
        try
        {
            foreach (var told in Xml.Parse(text).All("root/mark"))
                if (map.knowledgeMarks.Find(mark => mark.Owner.Name.Equals(told.GetAttribute("tran"), StringComparison.OrdinalIgnoreCase)) is var mark && mark != null)
                    mark.SetOverInfo(told.GetAttribute("url"), told.GetAttribute("para"), told.GetAttribute("name"));
        }
        catch (XmlException e) { Log.Error("The side file of a knowledge map is no usable XML; its marks stay as they are", e, map); }
    }

    private void ParseParameter(string para)
    {
        if (para.Length == 0)
        {
            Log.Info("无参数启动知识地图");
            return;
        }
        var items = para.Split('|');
        Log.Info($"{items.Length}");
        foreach (var item in items)
        {
            var parts = item.Split(':');
            if (parts.Length > 2) Log.Info("当前知识地图的其中有个参数没有包含“：”");
            else if (parts[0] == "override") OverrideInfoOrder(parts.Length == 2 ? parts[1] : "");
            else Log.Info(parts[0] + "参数没有被定义！");
        }
    }

    private void ShowTitle(QVKnowledgeMap entry) => titleText.Text = entry.Name.Length > 0 ? entry.Name : "知识地图";

    private void UpdateBackBtnStatus() => backBtn.Owner.Active = stackByKMap.Count > 1;
}
