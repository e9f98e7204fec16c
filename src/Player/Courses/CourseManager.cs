using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Scenes;
using Player.Accounts;
using Player.Core;
using Player.CourseModel;
using Player.Hub;

namespace Player.Courses;

/// <summary>Knows the catalogues of the learner's school, and reads courses.</summary>
[OneInProgram]
public sealed class CourseManager : Component
{
    /// <summary>What the resources of a course that was just read may take of a frame.</summary>
    private const double MillisecondsPerFrame = 2;

    private readonly OrderedDictionary<string, List<string>> dic4Tag2CourseNums = [];

    public static CourseManager? Instance => World.Latest<CourseManager>();

    /// <summary>The catalogue that is shown, or was asked for last.</summary>
    public string FocusCatalogueTag
    {
        get;
        set
        {
            field = value;
            Preferences.SetText("FocusCatalogueTag", value);
        }
    } = "";

    /// <summary>The numbers of the courses in each catalogue, in the school's order.</summary>
    public IReadOnlyDictionary<string, List<string>> Dic4Tag2CourseNums => dic4Tag2CourseNums;

    /// <summary>Reads the text of a course file.</summary>
    public static void LoadCourseFile(QVSrcCell course, Action<string> done, Action<string>? failed) =>
        ResManager.Instance.StartRoutine(CourseFile.Read(course, done, failed));

    /// <summary>Reads a course into its entry; one that is there already stays as it is.</summary>
    public static void Read(QVCourse course, Action done, Action<string> failed)
    {
        if (course.xDoc is not null) done();
        else LoadCourseFile(course, text =>
        {
            // It may have been asked for twice.
            if (course.xDoc is not null)
            {
                done();
                return;
            }
            try { course.LoadCourseXML(text); }
            catch (XmlException e)
            {
                Log.Error($"{course.Url} cannot be read", e);
                failed(e.Message);
                return;
            }
            GetSrcsExtInfoBySrcIdsList(course);
            done();
        }, failed);
    }

    protected override void OnWake()
    {
        // Who comes next finds nothing that only the one before had.
        Owners.Replace(new SrcIndex());
        if (Launch.Current is { AskedResource.Length: > 0 } or { ToOpen.Wanted: true })
        {
            Log.Info("外部绑定资源无需加载课程库");
            SystemSetting.courseListParsed = true;
        }
        else InitializeCourseCatalog();
    }

    protected override void OnUpdate() => SrcIndex.Current.TakeIn(MillisecondsPerFrame);

    private void InitializeCourseCatalog()
    {
        if (AccountManager.Instance is var account && account == null || account.org is not { } school) return;
        if (school.courseCatalogs.Length == 0) TipsWinManager.Tell("courseCatalogs为空");
        foreach (var catalogue in school.courseCatalogs)
            dic4Tag2CourseNums.TryAdd(catalogue.catalogName, [.. catalogue.courses.Select(course => course.courseNum).Distinct()]);
    }

    /// <summary>Asks the platform how the course's resources are known to education platforms outside.</summary>
    private static void GetSrcsExtInfoBySrcIdsList(QVCourse course)
    {
        if (UserRequestManager.Instance is var server && server == null) return;
        server.GetSrcsExtInfoBySrcIdsList([.. course.SrcIDs.Select(id => id.Trim())], result =>
        {
            var list = result["srcsExtInfoList"];
            // The keys of other servers belong in no log.
            Log.Info($"GetSrcsExtInfoBySrcIdsList: {list.Count}");
            if (list.Count == 0) Log.Info("srcsExtInfoList 没有数据");
            foreach (var item in list.Items)
            {
                var infos = item["extDataServerInfos"];
                if (infos.Count == 0 && Json.TryParse(infos.Text, out var written)) infos = written;
                if (infos.Count == 0) Log.Info("extDataServerInfosJN 没有数据");
                if (!course.DicFromSrcIDToQVSource.TryGetValue(item["id"].Text, out var source)) continue;
                foreach (var info in ExtDataServerInfo.ReadAll(infos))
                {
                    source.SetExtDataServerInfo(info);
                    if (ActiveSrcListManager.Instance is var hub && hub != null) hub.KeepForAll(source.ID, info);
                }
            }
        }, reason => Log.Info("GetSrcsExtInfoBySrcIdsList failed: " + reason));
    }
}
