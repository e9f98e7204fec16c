using Engine.Scenes;

namespace Player.CourseModel;

/// <summary>What all lists know of resources: their kinds, names and icons, and how any of them is opened.</summary>
public sealed partial class CourseSrcUtility : Component
{
    public static CourseSrcUtility? instance;

    /// <summary>Entries of the library, made once for each id.</summary>
    [NotAuthored] public Dictionary<string, QVSrcCell?> dicFromIDToSrcCell = [];

    protected override void OnWake() => instance = this;
}
