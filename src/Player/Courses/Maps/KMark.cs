using System.Globalization;
using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.Hub;

namespace Player.Courses;

/// <summary>
/// A mark that opens a resource: by its address, by its place in the course that lists the map ("incourse|0.1.2"), or by the
/// name of its file there.
/// </summary>
public sealed class KMark : Component
{
    private const string InCourse = "incourse|";

    public string markName = "";
    public string targetSrcUrl = "";
    public Button? myButton;

    protected override void OnWake()
    {
        if (myButton == null) myButton = Owner.GetOrAdd<Button>();
        myButton.onClick.Add(Load);
    }

    protected override void OnStart() => ShowWhetherItLeads();

    /// <param name="name">Empty to keep the present one.</param>
    public void SetOverInfo(string url, string name)
    {
        if (name.Length > 0 && name != markName)
        {
            markName = name;
            if (Owner.GetBelow<Label>(inactiveToo: true) is { } label) label.Text = name;
        }
        targetSrcUrl = url;
        ShowWhetherItLeads();
    }

    public void Load()
    {
        if (targetSrcUrl.Length == 0) return;
        // Another map takes the same window.
        if (IsMap(targetSrcUrl)) Open();
        else MapWindows.MakeRoomFor(Open);

        void Open() => Outgoing.For(Owner.Origin, () =>
        {
            if (OpenTarget() is { Length: > 0 } problem) TipsWinManager.Tell(problem);
        });
    }

    private static bool IsMap(string address) => ResourceKind.OfAddress(address).IsMap;

    private void ShowWhetherItLeads()
    {
        myButton!.Interactable = targetSrcUrl.Length > 0;
        Owner.GetOrAdd<Group>().Alpha = myButton.Interactable ? 1 : 0.4f;
        Owner.GetOrAdd<Tooltip>().Text = myButton.Interactable ? "" : "这里还没有资源";
    }

    /// <returns>Why there is nothing to open; empty if there is.</returns>
    private string OpenTarget()
    {
        if (CourseSrcUtility.instance == null)
        {
            Log.Info("打开资源：" + targetSrcUrl);
            return "";
        }
        var map = Owner.GetAbove<KMapSrc>();
        if (targetSrcUrl.Contains(':') || targetSrcUrl.Contains("[VLVR]"))
        {
            var listed = map == null ? null : map.courseXDoc?.All("//src").Where(src => src.GetAttribute("url") == targetSrcUrl).MaxBy(IsScored);
            if (map != null && OpensAsListed(listed, map)) return "";
            var address = CourseSrcUtility.LinkFrom(map == null ? "" : map.srcFolderUrl, targetSrcUrl);
            // A map that was opened again from what was open lately does not know its course. An open one may have a number of its own for it.
            if (listed is null && SrcIndex.Current.IdOf(address).Length > 0 && ActiveSrcListManager.Instance is var hub && hub != null) hub.LoadSrcByUrlName(address, markName, "", null, null);
            else CourseSrcUtility.GeneralLoad(address, name: markName);
        }
        else if (targetSrcUrl.StartsWith(InCourse, StringComparison.Ordinal))
            return map != null && map.courseXDoc is { } listing ? OpenByPlace(listing, map, targetSrcUrl[InCourse.Length..]) : "编号所指的资源不存在";
        else if (map == null) CourseSrcUtility.GeneralLoad(targetSrcUrl, name: markName);
        else if (map.courseXDoc is not { } course) CourseSrcUtility.GeneralLoad(Address.Join(map.srcFolderUrl, targetSrcUrl), name: markName);
        else if (Find(course, Address.Name(targetSrcUrl)) is { } found)
        {
            if (!OpensAsListed(found, map)) CourseSrcUtility.GeneralLoad(Placed(CourseSrcUtility.MakeSrcCell(found, ""), map).Url, name: found.GetAttribute("name"));
        }
        else return "该资源没有授权，请尝试下别的资源，或联系厂商。";
        return "";
    }

    /// <summary>Opens what the course scores as the course does: by its address alone nobody would take its result. Of a lesson it is known only when that has come, and only one with an id can count.</summary>
    private static bool OpensAsListed(XmlElement? listed, KMapSrc map)
    {
        if (listed is null || CourseSrcUtility.MakeSrcCell(listed, "") is not { } entry) return false;
        if (!entry.IsScoreSource && (entry.ID.Length == 0 || OpenResources.RoleOf(entry) == SceneRole.None)) return false;
        GeneralSourceViewAPI.Instance.OpenQVSrcCell(Placed(entry, map), null, null);
        return true;
    }

    /// <summary>A file of that name, or else one whose name ends like that.</summary>
    private static XmlElement? Find(XmlDocument course, string file)
    {
        var named = course.All("//src").Where(src => src.GetAttribute("url").EndsWith(file, StringComparison.Ordinal)).ToList();
        return named.Where(src => Address.Name(src.GetAttribute("url")) == file).MaxBy(IsScored) ?? named.FirstOrDefault();
    }

    private static bool IsScored(XmlElement listed) => QVSrcCell.IsMarkedScored(listed.GetAttribute("id"));

    private static string OpenByPlace(XmlDocument course, KMapSrc map, string place)
    {
        var numbers = place.Split('.').Select(piece => int.TryParse(piece, CultureInfo.InvariantCulture, out var number) ? number : 0).ToArray();
        if (numbers.Length is < 1 or > 3) return "";
        // A course may have subjects without a chapter.
        if (At([.. course.All(numbers.Length == 1 ? "course/content/subject" : "course/content/chapter")], numbers[0]) is not XmlElement found) return "编号所指的章不存在";
        if (numbers.Length > 1)
        {
            if (At([.. found.ChildNodes.Cast<XmlNode>()], numbers[1]) is not XmlElement subject) return "编号所指的节不存在";
            found = subject;
        }
        QVSrcCell entry;
        if (numbers.Length < 3) entry = new QVSubject(found);
        else if (At([.. found.ChildNodes.Cast<XmlNode>()], numbers[2]) is XmlElement resource) entry = CourseSrcUtility.MakeSrcCell(resource, "");
        else return "编号所指的资源不存在";
        GeneralSourceViewAPI.Instance.OpenQVSrcCell(Placed(entry, map), null, null);
        return "";
    }

    private static XmlNode? At(XmlNode[] nodes, int place) => place >= 0 && place < nodes.Length ? nodes[place] : null;

    /// <summary>The map came with its course, and may have been moved with it.</summary>
    private static QVSrcCell Placed(QVSrcCell entry, KMapSrc map)
    {
        if (map.coursePrefix.Length > 0) entry.SetUrlPrefix(map.coursePrefix);
        if (map.srcFolderUrl.Length == 0) return entry;
        foreach (var source in entry is QVSubject subject ? subject.SourcesList : []) source.LookBeside(map.srcFolderUrl);
        entry.LookBeside(map.srcFolderUrl);
        return entry;
    }
}
