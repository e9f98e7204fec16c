using Engine.Base;
using Engine.Content;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Player.Accounts;
using Player.Core;
using Player.CourseModel;

namespace Player.Courses;

/// <summary>The library: the catalogues of the learner's school, and the courses of the chosen one as cards.</summary>
[OneInProgram]
public sealed class QVCoursesLibManager : Component
{
    /// <summary>The catalogue that everybody may see, whatever it lists.</summary>
    private const string FreeTag = "限免";

    /// <summary>Each catalogue has a list of its own, which stays when another one is shown.</summary>
    private readonly Dictionary<string, SceneObject> dicTagtoCourseContainer = [];

    [Part] public Rows catalogueList = null!;
    [Part] public SceneObject courseLists = null!;

    /// <summary>Guests have no catalogues.</summary>
    [Part] public SceneObject catalogues = null!;
    [Part] public Rect courses = null!;
    [Part] public Label catalogueName = null!, courseCount = null!;

    /// <summary>Stands in the cards' place when there are none.</summary>
    [Part] public SceneObject nothing = null!;
    [Part("Nothing/Text")] public Label nothingText = null!;
    [Part("Nothing/Hint")] public Label nothingHint = null!;
    [Part("Nothing/FreeBtn")] public SceneObject freeBtn = null!;
    [Part] public WaitingSign waiting = null!;

    /// <summary>The catalogues whose courses are on their way.</summary>
    private readonly HashSet<string> awaited = [];

    protected override void OnStart()
    {
        waiting.While(() => awaited.Contains(CourseManager.Instance!.FocusCatalogueTag));
        var tags = Catalogues.Keys.ToList();
        catalogues.Active = tags.Count > 0;
        if (tags.Count == 0) (courses.Margin, courses.Dock) = ("0", "fill");
        // The last catalogue stands on top.
        catalogueList.Show(tags.AsEnumerable().Reverse(), (CatalogueItem item, string tag) => item.Show(tag, Catalogues[tag].Count));
        if (tags.Count > 0) LoadCoursesListAndUIWithTag(tags[0]);
        else if (Installation.Current is { HasNoPlatform: true } school)
        {
            // They stand in the network copy of the settings, for which everybody comes in anew.
            if (school is { NetworkSettings: null, NetworkSettingsAddress.Length: > 0 } && school.LocalSettings?.First("Root/Desktop/src") is null) Say("课程列表打不开", "请检查网络，再点“我的”里的“去登录”重新进入");
            else Say("课程在“桌面”里", "这里没有连接平台服务器，老师准备的课程都在上面的“桌面”");
        }
        else if (SignedInUser.Current.Token.Length == 0) ShowFreeCourses();
        else Say("还没有课程目录", "用学校的账号登录后，这里会列出学校的课程", offerFree: true);
    }

    public void ShowFreeCourses() => LoadCoursesListAndUIWithTag(FreeTag);

    /// <summary>Shows a catalogue. What was listed before stays as it is, unless courses were missing.</summary>
    public void LoadCoursesListAndUIWithTag(string tag)
    {
        foreach (var (_, list) in dicTagtoCourseContainer) list.Active = false;
        nothing.Active = false;
        var numbers = Catalogues.GetValueOrDefault(tag) ?? [];
        if (tag != FreeTag && !Catalogues.ContainsKey(tag)) return;
        CourseManager.Instance!.FocusCatalogueTag = tag;
        foreach (var other in Catalogues.Keys) catalogueList.RowOf(other)!.Get<CatalogueItem>()!.SetChosen(other == tag);
        catalogueName.Text = tag;
        if (dicTagtoCourseContainer.TryGetValue(tag, out var known) && (tag == FreeTag || known.GetBelow<Rows>(inactiveToo: true)!.Count == numbers.Count)) ShowList(tag);
        else if (UserRequestManager.Instance is var server && server != null)
        {
            courseCount.Text = "";
            if ((tag == FreeTag || numbers.Count > 0) && !awaited.Add(tag)) return;
            if (tag == FreeTag) server.GetFreeCoursesList(0, result => Take(tag, result), reason => Fail(tag, reason));
            else server.GetCoursesListWithIDs(numbers, 0, result => Take(tag, result), reason => Fail(tag, reason));
        }
        else Fail(tag, "there is no platform");
    }

    private static IReadOnlyDictionary<string, List<string>> Catalogues => CourseManager.Instance!.Dic4Tag2CourseNums;

    private void Take(string tag, Json result)
    {
        if (this == null) return;
        awaited.Remove(tag);
        Log.Info("课程列表JSON：" + result);
        var courses = result.Items.Select(item => CourseSrcUtility.instance!.MakeSrcCell(item["path"].Text, item["courseNum"].Text, item["name"].Text, item["intro"].Text)).OfType<QVCourse>().Distinct();
        if (!dicTagtoCourseContainer.TryGetValue(tag, out var list)) dicTagtoCourseContainer[tag] = list = Store.Create("CoursesList", courseLists)!;
        list.Active = false;
        list.GetBelow<Rows>(inactiveToo: true)!.Show(courses, (CourseItem card, QVCourse course) => card.Show(course));
        // The learner may look at another catalogue by now.
        if (CourseManager.Instance!.FocusCatalogueTag == tag) ShowList(tag);
    }

    private void Fail(string tag, string reason)
    {
        Log.Warn($"The courses of {tag} cannot be listed: {reason}");
        awaited.Remove(tag);
        if (this == null || CourseManager.Instance!.FocusCatalogueTag != tag) return;
        // Guests have no catalogue that they could press again.
        var isGuest = Catalogues.Count == 0;
        Say("课程列表打不开", reason.Contains(Reason.NetworkSignIn) ? Reason.NetworkSignIn : reason.Contains("登录") ? "登录已失效，请退出后重新登录" : isGuest ? "请检查网络后重试" : "请检查网络，再点一次目录重试", offerFree: isGuest);
    }

    private void ShowList(string tag)
    {
        var list = dicTagtoCourseContainer[tag];
        var count = list.GetBelow<Rows>(inactiveToo: true)!.Count;
        list.Active = true;
        courseCount.Text = $"{count} 门课程";
        if (catalogueList.RowOf(tag) is var row && row != null) row.Get<CatalogueItem>()!.Show(tag, count);
        if (count == 0) Say("这个目录里还没有课程", "");
    }

    private void Say(string text, string hint, bool offerFree = false)
    {
        (nothingText.Text, nothingHint.Text) = (text, hint);
        (nothing.Active, freeBtn.Active) = (true, offerFree);
    }
}
