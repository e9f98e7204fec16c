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

    private Arrival? arrival;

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
        arrival?.CallOff();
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
        // A map that would arrive after another one was asked for is not shown any more.
        arrival?.CallOff();
        ShowTitle(entry);
        entry.BeginVisit();
        arrival = new Arrival(entry, this)
        {
            IsPage = true,
            Take = root => Take(root, entry),
            Block = "root",
            Override = block => OverrideKMark(curKnowledgeMap!, block),
            Show = _ => ParseParameter(entry),
            Failed = () =>
            {
                if (stackByKMap.Count > 0) ShowTitle(stackByKMap[^1].Entry);
                else CloseKMapWin();
            },
        }.Begin();
    }

    private string Take(SceneObject root, QVKnowledgeMap entry)
    {
        if (root.Get<KnowledgeMap>() is not { } map) return "资源里没有知识地图";
        root.SetParent(mapContent);
        root.Active = true;
        root.LocalScale = new(1);
        root.Get<Rect>()!.Dock = "fill";
        if (curKnowledgeMap is var below && below != null) below.Hide();
        stackByKMap.Add((map, entry));
        UpdateBackBtnStatus();
        return "";
    }

    private static void OverrideKMark(KnowledgeMap map, XmlElement block)
    {
        foreach (var told in block.All("mark"))
            if (map.knowledgeMarks.Find(mark => mark.Owner.Name.Equals(told.GetAttribute("tran"), StringComparison.OrdinalIgnoreCase)) is var mark && mark != null)
                mark.SetOverInfo(told.GetAttribute("url"), told.GetAttribute("para"), told.GetAttribute("name"));
    }

    /// <summary>Reads where the marks lead from another file than the usual one.</summary>
    private IEnumerator<IWait?> OverrideFrom(string address, KnowledgeMap map, QVKnowledgeMap entry)
    {
        var file = new SideFile(entry, this);
        yield return Wait.For(file.Load(address));
        if (map != null && file.Root is { Name: "root" } block) OverrideKMark(map, block);
    }

    private void ParseParameter(QVKnowledgeMap entry)
    {
        var para = entry.Para;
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
            else if (parts[0] == "override") StartRoutine(OverrideFrom(parts.ElementAtOrDefault(1) ?? "", curKnowledgeMap!, entry));
            else Log.Info(parts[0] + "参数没有被定义！");
        }
    }

    private void ShowTitle(QVKnowledgeMap entry) => titleText.Text = entry.Name.Length > 0 ? entry.Name : "知识地图";

    private void UpdateBackBtnStatus() => backBtn.Owner.Active = stackByKMap.Count > 1;
}
