using System.Globalization;
using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.CourseModel.Records;

namespace Player.Accounts;

/// <summary>The classes of the signed-in user, with their members and courses, and how they did at the resources.</summary>
[OneInProgram]
public sealed partial class CourseClassManager : Component
{
    /// <summary>The manager that woke last.</summary>
    public static CourseClassManager? Instance => World.Latest<CourseClassManager>();

    [NotAuthored] public CourseClass[] courseClasses = [];

    /// <param name="refused">Runs before a refusal is told; then neither of the others is called.</param>
    public void GetCourseClasssList(Action? done, Action<string>? failed, Action? refused = null) => UserRequestManager.Instance.GetCourseClassesList(result =>
    {
        ParseCourseClassesList(result);
        done?.Invoke();
    }, failed, refused);

    public void ParseCourseClassesList(Json result)
    {
        if (!result.Has("courseClasses")) TipsWinManager.Tell("你没有课程班");
        else if (result["courseClasses"].Count > 0) courseClasses = [.. result["courseClasses"].Items.Select(Make)];
    }

    private static CourseClass Make(Json item)
    {
        var made = item.To<CourseClass>() ?? new();
        (made.startDate, made.endDate) = (DateOf(item["startDate"].Text), DateOf(item["endDate"].Text));
        made.iAmTeacher = Array.Exists(made.teachers, teacher => teacher.account == SystemSetting.userAcount);
        var element = new XmlDocument().CreateElement("src");
        element.SetAttribute("id", made.courseID);
        element.SetAttribute("name", made.courseName);
        element.SetAttribute("url", made.coursePath);
        made.course = made.coursePath.Length > 0 ? CourseSrcUtility.MakeSrcCell(element, "") as QVCourse : null;
        return made;

        static DateTime DateOf(string text) => DateTime.TryParse(text, CultureInfo.CurrentCulture, out var date) ? date : DateTime.MinValue;
    }

    /// <summary>Makes sure that members and course are there.</summary>
    /// <param name="ended">Runs when they cannot be had, before the reason is told.</param>
    public void GetCourseClassInfo(CourseClass target, Action? done, Action? ended = null)
    {
        if (target.loaded) done?.Invoke();
        else UserRequestManager.Instance.GetCourseClassInfo(target.id, result =>
        {
            ParseCourseClassInfo(target, result);
            if (target.course is { xDoc: null } course) LoadCourse(target, course, done, ended);
            else done?.Invoke();
        }, _ => ended?.Invoke(), ended);
    }

    public void ParseCourseClassInfo(CourseClass target, Json result)
    {
        if (!result.Has("courseClassDetail"))
        {
            TipsWinManager.Tell("没有查到该课程班的细节信息");
            return;
        }
        var detail = result["courseClassDetail"];
        if (detail["students"].Count == 0) return;
        target.students = [.. detail["students"].Items.Select(student => student.To<ClassStudent>() ?? new())];
        target.studentsCount = detail.Has("studentsCount") ? detail["studentsCount"].Int : target.students.Length;
    }

    private void LoadCourse(CourseClass target, QVCourse course, Action? done, Action? ended)
    {
        StartRoutine(ResManager.Instance.LoadOnceTxtFromStreamingAssetsPath(course.Url, text =>
        {
            try
            {
                // It may have been asked for twice.
                if (course.xDoc is null) course.LoadCourseXML(text);
            }
            catch (XmlException e)
            {
                Fail(e.Message);
                return;
            }
            target.loaded = true;
            done?.Invoke();
        }, Fail));

        void Fail(string reason)
        {
            Log.Warn($"{course.Url} cannot be read: {reason}", this);
            ended?.Invoke();
            TipsWinManager.Tell("加载课程班对应的课程文件失败，请检查网络，或告知管理员。");
        }
    }

    /// <summary>Makes sure that the class has statistics of a resource: from the platform, or for a learner from the record that he has just handed in.</summary>
    /// <param name="srcPath">As the course writes it.</param>
    /// <param name="ended">Runs when they cannot be had, before the reason is told.</param>
    /// <param name="isAsked">Somebody waits for them; nobody else is told of a failure.</param>
    public void GetCourseClassSrcInfo(CourseClass target, string srcPath, Action? done, string srcId, bool forceRefresh, Action? ended = null, bool isAsked = true)
    {
        var known = target.dicFromSrcPathToSrcStatisticsDatas;
        var last = target.iAmTeacher ? null : JustHandedIn(srcPath);
        if (!target.iAmTeacher && !target.ignoreLocalOpData && GeneralSrcOpDataManager.LastHandedIn(srcPath) is { } own && IsOf(own, srcId))
        {
            ParseCourseClassSrcInfoFromSrcOpData(target, srcPath, own);
            done?.Invoke();
        }
        else if (known.TryGetValue(srcPath, out var data) && (data.Known, data.Id) == (last, srcId) && !(target.iAmTeacher && forceRefresh)) done?.Invoke();
        else UserRequestManager.Instance.GetCourseClassSrcInfo(target.id, srcPath, result =>
        {
            if (!isAsked && !result.Has("srcDetail"))
            {
                ended?.Invoke();
                return;
            }
            known.Remove(srcPath);
            ParseCourseClassSrcInfo(target, srcPath, result);
            if (known.TryGetValue(srcPath, out var made)) (made.Known, made.Id) = (last, srcId);
            done?.Invoke();
        }, _ => ended?.Invoke(), srcId, ended, isAsked);
    }

    /// <summary>What the learner has handed in at a resource since the program started, whichever way led there: the platform knows for which courses it counts. None while it is still on its way.</summary>
    public static SrcOpData? JustHandedIn(string srcPath) =>
        GeneralSrcOpDataManager.Instance is var manager && manager == null || !manager.IsSubmittingSrcOpData ? GeneralSrcOpDataManager.dicFromSrcPathToSrcOpData.GetValueOrDefault(srcPath) : null;

    /// <summary>Two courses may have the same quiz.</summary>
    private static bool IsOf(SrcOpData record, string id) => id.Length == 0 || record.appid.Length == 0 || record.appid == id;
}
