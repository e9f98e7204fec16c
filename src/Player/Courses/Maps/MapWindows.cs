using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.Hub;

namespace Player.Courses;

/// <summary>The windows of maps make room for what their marks open, also when the learner is asked first. What he puts away, and what runs outside the program, leaves them as they are.</summary>
internal static class MapWindows
{
    public static void MakeRoomFor(Action open)
    {
        var before = Front;
        open();
        if (Front != before) Close();
        else if (MsgWinManager.Instance is var box && box != null && box.isOpen && CourseSrcUtility.instance is var always && always != null) always.StartRoutine(Follow(before, box));
    }

    private static QVSrcCell? Front => ActiveSrcListManager.Instance is var hub && hub != null ? hub.CurActiveSrcCell : null;

    private static IEnumerator<IWait?> Follow(QVSrcCell? before, MsgWinManager box)
    {
        while (box != null && box.isOpen && Front == before) yield return null;
        if (Front != before) Close();
    }

    private static void Close()
    {
        foreach (var viewer in World.All<IMapViewer>()) viewer.CloseWindow();
    }
}
