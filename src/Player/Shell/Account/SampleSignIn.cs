using Engine.Files;
using Engine.Scenes;
using Player.Accounts;
using Player.CourseModel;

namespace Player.Shell;

/// <summary>Signs somebody in without a server, with answers from a file: for pages that show what only the signed-in see.</summary>
public sealed class SampleSignIn : Component
{
    /// <summary>The file with what a server would answer.</summary>
    public string answers = "";

    /// <summary>The page of the account that is shown.</summary>
    public int page;

    protected override void OnStart() => StartRoutine(Steps());

    private IEnumerator<IWait?> Steps()
    {
        // The windows have to have started.
        yield return null;
        var all = Json.Parse(File.ReadAllText(Path.Combine(Folders.Resources, answers)));
        UserRequestManager.Instance.SetAcountInfo(all["signIn"]);
        foreach (var category in CloudManager.Instance!.myCloudCategories) CloudManager.TakePage(category, all["drive"][category.name]);
        AccountManagerUI.Instance!.ShowUser();
        AccountManagerUI.Instance.UpdateSecondLevelWindows(page);
        if (!all.Has("classes")) yield break;

        var (classes, window) = (CourseClassManager.Instance!, CourseClassManagerUI.Instance!);
        classes.ParseCourseClassesList(all["classes"]);
        window.ListClasses();
        var shown = classes.courseClasses[0];
        classes.ParseCourseClassInfo(shown, all["details"]);
        yield return Wait.For(CourseFile.Read(shown.course!, shown.course!.LoadCourseXML, null));
        shown.loaded = true;
        window.courseClassItemParent.Owner.Children[0].Get<Engine.Interface.Button>()!.Submit();
        foreach (var chapter in shown.course.SubjectsList.OfType<QVChapter>()) window.UnfoldChapter(chapter);
        var source = shown.course.SrcsList.First(source => source.IsScoreSource);
        classes.ParseCourseClassSrcInfo(shown, source.OriUrl!, all["scores"]);
        window.LoadCourseClassSrcStatisticsWindow(shown, source.Name, source.OriUrl!);
    }
}
