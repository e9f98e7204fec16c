using Engine.Scenes;

namespace Player.Courses;

/// <summary>Tells that the main scene stands; the catalogue of the learner's school will hang from it.</summary>
[OneInProgram]
public sealed class CourseManager : Component
{
    public static CourseManager? Instance => World.Latest<CourseManager>();
}
