using System.Globalization;
using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Accounts;
using Player.Core;

namespace Player.Shell;

/// <summary>
/// The classes of the signed-in user: which there are, what is scored in the course of the chosen one, and how the class,
/// or the learner himself, did there.
/// </summary>
[OneInProgram]
public sealed partial class CourseClassManagerUI : Component
{
    public static CourseClassManagerUI? Instance => World.Latest<CourseClassManagerUI>();

    /// <summary>What is scored in the chosen class.</summary>
    [Part] public SceneObject courseClassFunctionPanel = null!;
    [Part] public Label studentsCountText = null!;
    [Part] public Rows courseClassItemParent = null!;
    [Part("Tree/Viewport/Content")] public ListView courseClassChapterItemParent = null!;
    [Part] public SceneObject nothingScored = null!, noClasses = null!, noList = null!, noChosenClass = null!;
    [Part] public Button updateCourseClassInfoBtn = null!;
    [Part] public WaitingSign classWaiting = null!, scoresWaiting = null!;

    /// <summary>Of a chapter that is closed, and of one that is open.</summary>
    [Authored] public string unfoldIcon = "unfold", foldIcon = "fold";

    /// <summary>The list is on its way.</summary>
    public bool loadingCourseClassList { get; private set; }

    /// <summary>What is scored in the chosen class is on its way, and nothing of it is listed yet.</summary>
    private bool loadingClass;

    /// <summary>The learner is told so, as long as he waits for it on this page.</summary>
    private bool tellsLoading;

    public CourseClass? curCourseClass { get; private set; }

    private static CourseClassManager Classes => CourseClassManager.Instance!;

    public void OpenWindow() => HideFunctionWindows();

    /// <summary>Leads back to the forms of the account.</summary>
    public void CloseWindow()
    {
        HideFunctionWindows();
        if (AccountManagerUI.Instance is var account && account != null) account.UpdateSecondLevelWindows(0);
    }

    /// <summary>Fetches and lists the classes.</summary>
    public void InitializeCourseClassesListUI()
    {
        if (!tellsLoading && TipsWinManager.Instance is var tips && tips != null) tips.ShowDyEllipsisTipsNeedCancel("请稍候，课程班列表加载中……");
        tellsLoading = true;
        if (loadingCourseClassList) return;
        loadingCourseClassList = true;
        Classes.GetCourseClasssList(() =>
        {
            var isAwaited = EndLoading();
            if (this == null) return;
            if (isAwaited && Classes.courseClasses.Length == 0) TipsWinManager.Tell("你没有主持或参加任何课程班！");
            ListClasses();
        }, reason =>
        {
            if (EndWithout()) TipsWinManager.Tell("没有发现课程班！" + reason, TipsKind.Warning);
        }, () => EndWithout());

        bool EndWithout()
        {
            if (this != null) (noClasses.Active, noList.Active) = (false, Classes.courseClasses.Length == 0);
            return EndLoading();
        }

        bool EndLoading()
        {
            loadingCourseClassList = false;
            return StopTelling();
        }
    }

    private bool StopTelling()
    {
        if (!tellsLoading) return false;
        tellsLoading = false;
        if (TipsWinManager.Instance is var tips && tips != null) tips.CancelDyEllipsisTips();
        return true;
    }

    protected override void OnUpdate()
    {
        CountWhatWasHandedIn();
        HideOldFigures();
        FollowClass();
        if (tellsLoading && IsHidden) StopTelling();
    }

    private bool IsHidden => Owner.GetAllAbove<Group>().Exists(static group => group.Alpha == 0);

    protected override void OnDisable() => StopTelling();

    /// <summary>Marks the row of a class.</summary>
    public void UpdateFocusCourseClass(SceneObject? item)
    {
        foreach (var row in courseClassItemParent.Owner.Children) row.Children[0].Active = row == item;
    }

    /// <summary>Chooses a class and shows what is scored in its course.</summary>
    public void InitializeCourseClassWindows(CourseClass target)
    {
        if (target == curCourseClass) return;
        Choose(target);
        // What was listed belongs to another class.
        studentsCountText.Text = "";
        nothingScored.Active = false;
        courseClassChapterItemParent.Show(0, (_, _) => { });
        loadingClass = true;
        Load(target, isUpdate: false);
    }

    private void Choose(CourseClass? target)
    {
        curCourseClass = target;
        courseClassFunctionPanel.Active = target is not null;
        noChosenClass.Active = target is null && Classes.courseClasses.Length > 0;
        if (target is null) CloseCourseCatelogManageWindow();
    }

    /// <summary>Fetches all of the chosen class anew, or the list while none is chosen; what was open stays open.</summary>
    public void UpdateCourseClassInfoWindow()
    {
        if (curCourseClass is not { } target)
        {
            InitializeCourseClassesListUI();
            return;
        }
        target.dicFromSrcPathToSrcStatisticsDatas.Clear();
        target.reports.Clear();
        (target.loaded, target.ignoreLocalOpData) = (false, true);
        CloseCourseCatelogManageWindow();
        Load(target, isUpdate: true);
    }

    protected override void OnStart()
    {
        if (Launch.Current is { AskedResource.Length: > 0 } or { ToOpen.Wanted: true }) return;
        Choose(null);
        classWaiting.While(() => loadingClass);
        scoresWaiting.While(() => ShownSource is not null && !statisticsScrollViewRT.Active);
        updateCourseClassInfoBtn.onClick.Add(UpdateCourseClassInfoWindow);
        backBtn.onClick.Add(CloseCourseCatelogManageWindow);
        if (AccountManagerUI.Instance is var account && account != null) account.courseClassInitializingAction = InitializeCourseClassesListUI;
    }

    internal void ListClasses()
    {
        // A list that comes late, or again, leaves open what is open.
        if (curCourseClass is { } chosen && Array.FindIndex(Classes.courseClasses, one => one.id == chosen.id) is >= 0 and var place) Classes.courseClasses[place] = chosen;
        else Choose(null);
        noList.Active = false;
        noClasses.Active = Classes.courseClasses.Length == 0;
        courseClassItemParent.Show(Classes.courseClasses, (Button row, CourseClass target) =>
        {
            Write("Name", target.name);
            Write("IntroPanel/Course", "【课程】" + target.courseName);
            Write("IntroPanel/Teacher", "【教师】" + string.Join('、', target.teachers.Select(teacher => teacher.userName)));
            Write("IntroPanel/TermDate", $"【{(target.endDate > Time.LocalNow.Date ? "进行" : "结课")}】{DayOf(target.startDate)} ~ {DayOf(target.endDate)}");
            Write("RightTextBG/RightText", target.rightDesc);
            row.onClick.ClearAdded();
            row.onClick.Add(() =>
            {
                UpdateFocusCourseClass(row.Owner);
                CloseCourseCatelogManageWindow();
                InitializeCourseClassWindows(target);
            });

            void Write(string path, string text)
            {
                if (row.Owner.Find(path) is { } found && found.Get<Label>() is { } label) label.Text = text;
            }
        });
        UpdateFocusCourseClass(curCourseClass is { } kept ? courseClassItemParent.RowOf(kept) : null);

        static string DayOf(DateTime date) => date.ToString("d", CultureInfo.CurrentCulture);
    }

    private void Load(CourseClass target, bool isUpdate) => Classes.GetCourseClassInfo(target, () =>
    {
        if (this == null || target != curCourseClass) return;
        loadingClass = false;
        if (target.course is { } course) LoadCourseCatelogManageWindow(course, isUpdate);
        else TipsWinManager.Tell("课程班的课程为空。");
    }, () =>
    {
        if (this == null || target != curCourseClass || isUpdate) return;
        loadingClass = false;
        // Another click tries again.
        Choose(null);
        UpdateFocusCourseClass(null);
    });

    private static void HideFunctionWindows()
    {
        if (DesktopFunctionManager.instance is var bar && bar != null) bar.UpdateShowOrHideBehaviour(DesktopFunctionType.None);
    }
}
