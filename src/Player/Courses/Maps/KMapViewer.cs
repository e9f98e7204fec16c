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

    private Arrival? arrival;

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
        arrival?.CallOff();
        if (kMapGO != null) kMapGO.Destroy();
        (curKMap, kMapGO, kMapSrc) = (entry, null, null);
        titleText.Text = TitleOf(entry, null);
        arrival = new Arrival(entry, this)
        {
            IsPage = true,
            Take = root => Take(root, entry),
            Block = "kMapSrc",
            Override = block => OverrideKMark(kMapSrc!, block, entry.urlPrefix),
            Show = _ => titleText.Text = TitleOf(entry, kMapSrc),
            // An empty page says nothing.
            Failed = CloseWindow,
        }.Begin();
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

    private string Take(SceneObject root, QVKnowledgeMap entry)
    {
        if (root.Get<KMapSrc>() is not { } map) return "资源里没有知识地图";
        // Whoever searches for it, or opens it again, comes without its course.
        var listed = CourseOf(entry) is null && SrcIndex.Current.MapAt(entry.OwnAddress) is { } known ? known : entry;
        (map.courseXDoc, map.coursePrefix, map.srcFolderUrl) = (CourseOf(listed), listed.urlPrefix, CourseSrcUtility.GetUrlPrefix(entry.Url));
        Log.Info("知识地图文件夹地址：" + map.srcFolderUrl);
        LoadKMapSrcUI(root);
        return "";
    }

    /// <summary>A map may stand in the list of maps or among the other resources.</summary>
    private static XmlDocument? CourseOf(QVKnowledgeMap entry) => entry.ReferentXDoc ?? (entry.MyXMLNode?.OwnerDocument is { DocumentElement.Name: "course" } course ? course : null);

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
