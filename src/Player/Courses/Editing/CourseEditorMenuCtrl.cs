using Engine.Interface;
using Engine.Scenes;

namespace Player.Courses;

/// <summary>Chooses between the editor of course files, that of course lines, and the desktop.</summary>
[OneInProgram]
public sealed class CourseEditorMenuCtrl : Component
{
    public static CourseEditorMenuCtrl? Instance => World.Latest<CourseEditorMenuCtrl>();

    [Part("Menu/Course")] public Toggle courseToggle = null!;
    [Part("Menu/Line")] public Toggle clToggle = null!;
    [Part("Menu/Desktop")] public Toggle dtToggle = null!;
    [Part("CourseTools")] public SceneObject courseToolBar = null!;
    [Part("LineTools")] public SceneObject courseLineToolBar = null!;
    [Part("QVCourseEditor")] public SceneObject courseWin = null!;
    [Part("QVCourseLineEditor")] public SceneObject courseLineWin = null!;

    /// <summary>The home screen comes in the place of the editors.</summary>
    public SceneEvent showDesktop = new();

    /// <summary>The home screen has taken their place.</summary>
    private bool isAside;

    public void OpenWindow()
    {
        isAside = false;
        courseToggle.IsOn = true;
        Owner.Get<Window>()!.Open();
    }

    /// <summary>What is open in the editors stays open.</summary>
    public void CloseWindow()
    {
        if (Owner.Get<Window>() is not { IsOpen: true } window) return;
        var editors = Array.ConvertAll([courseWin, courseLineWin], window => window.Get<CourseFileEditor>()!);
        foreach (var editor in editors) editor.Remind();
        // Nothing else closes it: empty, it would cover the room for good.
        isAside = Array.Exists(editors, editor => editor.fullPath.Length > 0);
        window.Close();
    }

    /// <summary>Are there again for whoever goes back to the scene from the home screen.</summary>
    public void ComeBack()
    {
        if (!isAside) return;
        isAside = false;
        (courseWin.Active ? courseToggle : clToggle).IsOn = true;
        Owner.Get<Window>()!.Open();
    }

    /// <summary>The learner works with the other editor now.</summary>
    public void StayAway() => isAside = false;

    public void SetCourseMode() => Show(course: true);

    public void SetCourseLineMode() => Show(course: false);

    public void SetDesktopMode()
    {
        CloseWindow();
        showDesktop.Invoke();
    }

    protected override void OnStart()
    {
        foreach (var (toggle, choose) in new (Toggle, Action)[] { (courseToggle, SetCourseMode), (clToggle, SetCourseLineMode), (dtToggle, SetDesktopMode) })
            toggle.onValueChanged.Add(on =>
            {
                if (on) choose();
            });
        SetCourseMode();
    }

    private void Show(bool course) => (courseToolBar.Active, courseWin.Active, courseLineToolBar.Active, courseLineWin.Active) = (course, course, !course, !course);
}
