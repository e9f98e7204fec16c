using Engine.Scenes;

namespace Player.CourseModel;

/// <summary>What all lists know of resources: their kinds, names and icons, and how any of them is opened.</summary>
[OneInProgram]
public sealed partial class CourseSrcUtility : Component
{
    public static CourseSrcUtility? instance => World.Latest<CourseSrcUtility>();

    /// <summary>Entries of the library, made once for each id.</summary>
    [NotAuthored] public Dictionary<string, QVSrcCell?> dicFromIDToSrcCell = [];
}
