using Engine.Base;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.Hub;

namespace Player.Courses;

/// <summary>The card of a course in the library.</summary>
public sealed class CourseItem : Component
{
    /// <summary>The card that was chosen last: of several courses that a slow server brings, only that one opens.</summary>
    private static CourseItem? chosen;

    private QVCourse? course;

    [Part] public Label courseName = null!, intro = null!, rightText = null!;
    [Part] public Image thumbnail = null!;
    [Part] public Button enterBtn = null!;

    public void Show(QVCourse course)
    {
        this.course = course;
        Owner.Name = course.ID;
        course.myRectTranInLib = Owner.Get<Rect>();
        (courseName.Text, intro.Text, rightText.Text) = (course.Name, course.Intro, course.RightDesc ?? "");
        if (Owner.ActiveInHierarchy) ShowPicture();
    }

    public void Enter()
    {
        if (course is null) return;
        Log.Info("Enter Course：" + course.Name);
        // Whoever comes back to the one before can choose it again.
        if (chosen != null) chosen.enterBtn.Waiting = false;
        (chosen, enterBtn.Waiting) = (this, true);
        CourseManager.Read(course, () =>
        {
            if (this == null) return;
            enterBtn.Waiting = false;
            // The learner may have gone elsewhere meanwhile.
            if (chosen != this || !enterBtn.IsActiveAndEnabled || !enterBtn.IsInteractable) return;
            // It may have been asked for twice.
            chosen = null;
            ActiveSrcListManager.Instance!.OpenSrcCell(course, Owner.Get<Rect>());
        }, _ =>
        {
            if (this != null) enterBtn.Waiting = false;
            TipsWinManager.Tell("加载课程文件失败");
        });
    }

    protected override void OnEnable() => ShowPicture();

    /// <summary>A course without a picture of its own has one beside its file.</summary>
    private static string PictureOf(QVCourse course) =>
        !string.IsNullOrEmpty(course.Thumbnail) ? course.Thumbnail : Address.Ending(course.Url) == ".course" ? course.Url[..^".course".Length] + ".png" : "";

    private void ShowPicture()
    {
        if (course is null) return;
        (thumbnail.Texture, thumbnail.Enabled) = (course.myThumbupSprite, course.myThumbupSprite is not null);
        if (course.myThumbupSprite is null && PictureOf(course) is { Length: > 0 } address) StartRoutine(LoadPicture(course, address));
    }

    private IEnumerator<IWait?> LoadPicture(QVCourse course, string address)
    {
        using var load = ResManager.Instance.LoadPicture(address);
        yield return load;
        // The entry keeps it for its other cards.
        if (load.Take() is { } picture) course.myThumbupSprite ??= picture;
        else yield break;
        ShowPicture();
    }
}
