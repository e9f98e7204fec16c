using Engine.Scenes;

namespace Player.Courses;

/// <summary>Tells that the main scene stands; the catalogue of the learner's school will hang from it.</summary>
public sealed class CourseManager : Component
{
    public static CourseManager? Instance { get; private set; }

    protected override void OnWake() => Instance = this;
}
