using Engine.Base;
using Engine.Scenes;
using Player.Core;

namespace Player.CourseModel;

/// <summary>The file of a course, a subject or a course line.</summary>
public static class CourseFile
{
    /// <summary>Reads its text. Imported ones lie among the learner's data; on the web there is only the program's.</summary>
    public static IEnumerator<IWait?> Read(QVSrcCell entry, Action<string> read, Action<string>? failed) => Platform.IsWebBuild
        ? ResManager.Instance.LoadOnceTxtFromStreamingAssetsPath(entry.Url, read, failed)
        : ResManager.Instance.LoadOnceTxtFrompPersistentDataPathPath(entry.Url, read, failed);
}
