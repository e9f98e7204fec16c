using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.Hub;

namespace Player.Courses;

/// <summary>The window that shows the knowledge map of a course, one at a time.</summary>
[OneInProgram]
public sealed class KMapViewer : Component, IMapViewer
{
    [Part("Title/TitleText")] public Label titleText = null!;
    [Part] public SceneObject mapContent = null!;

    public ShowOrHideBehavior? myShowOrHideBehavior;

    private Routine? loading;

    public static KMapViewer? Instance => World.Latest<KMapViewer>();

    public QVKnowledgeMap? curKMap { get; private set; }
    public SceneObject? kMapGO { get; private set; }
    public KMapSrc? kMapSrc { get; private set; }

    protected override void OnWake()
    {
        if (myShowOrHideBehavior == null) myShowOrHideBehavior = Owner.GetOrAdd<UIShowHideViaAlpha>();
    }

    public void OpenWindow() => myShowOrHideBehavior!.Show();

    public void CloseWindow() => myShowOrHideBehavior!.Hide(false);

    public void LoadKMapSrc(QVKnowledgeMap entry)
    {
        OpenWindow();
        StopRoutine(loading);
        if (kMapGO != null) kMapGO.Destroy();
        (curKMap, kMapGO, kMapSrc) = (entry, null, null);
        titleText.Text = TitleOf(entry, null);
        entry.Visit.BeginLoad();
        loading = StartRoutine(Load(entry));
    }

    /// <summary>Shows a map that is there already, with or without an entry.</summary>
    public void LoadKMapSrcUI(SceneObject map)
    {
        OpenWindow();
        (kMapGO, kMapSrc) = (map, map.Get<KMapSrc>());
        map.SetParent(mapContent, keepWorldPose: false);
        (map.LocalPosition, map.LocalRotation, map.LocalScale) = (default, System.Numerics.Quaternion.Identity, new(1));
        map.GetOrAdd<Rect>().Dock = "fill";
        map.Active = true;
        titleText.Text = TitleOf(curKMap, kMapSrc);
    }

    private IEnumerator<IWait?> Load(QVKnowledgeMap entry)
    {
        var visit = entry.Visit;
        using var load = ResManager.Instance.LoadObject(entry.Url, ProgressWin.Report);
        yield return load;
        var root = load.Take();
        if (root == null || root.Get<KMapSrc>() is not { } map)
        {
            var reason = root == null ? load.Reason : "资源里没有知识地图";
            if (root != null) root.Destroy();
            if (visit.Fail(reason)) TipsWinManager.Tell("加载失败。" + reason);
            yield break;
        }
        if (!visit.Show(root)) yield break;
        // A map may stand in the list of maps or among the other resources.
        map.courseXDoc = entry.ReferentXDoc ?? (entry.MyXMLNode?.OwnerDocument is { DocumentElement.Name: "course" } listed ? listed : null);
        (map.coursePrefix, map.srcFolderUrl) = (entry.urlPrefix, CourseSrcUtility.GetUrlPrefix(entry.Url));
        Log.Info("知识地图文件夹地址：" + map.srcFolderUrl);
        Log.Info("复写知识地图信息！");
        LoadKMapSrcUI(root);
        SideFile.ParseParameter(entry.Para);
        var side = new SideFile(entry, this);
        yield return Wait.For(side.Load());
        if (side.Root is not { Name: "kMapSrc" } block || map == null) yield break;
        side.CheckVersion();
        OverrideKMark(map, block, entry.urlPrefix);
        titleText.Text = TitleOf(entry, map);
    }

    private static void OverrideKMark(KMapSrc map, XmlElement block, string prefix)
    {
        if (block.HasAttribute("mapName")) map.mapName = block.GetAttribute("mapName");
        foreach (XmlElement told in block.GetElementsByTagName("kMark"))
            if (map.Owner.Find(told.GetAttribute("tranPath")) is var place && place != null && place.Get<KMark>() is { } mark)
                mark.SetOverInfo(told.HasAttribute("prefix") ? Below(prefix, told.GetAttribute("url")) : told.GetAttribute("url"), told.GetAttribute("name"));

        // Without an address the mark leads nowhere, whatever it would lie below.
        static string Below(string prefix, string url) => prefix.Length == 0 || url.Length == 0 ? url : Address.Resolve(prefix, url);
    }

    private static string TitleOf(QVSrcCell? entry, KMapSrc? map) => map != null && map.mapName.Length > 0 ? map.mapName : entry is { Name.Length: > 0 } ? entry.Name : "知识地图";
}
