using Engine.Scenes;

namespace Player.CourseModel;

/// <summary>A resource that has a place for whoever answers questions about it: a figure with a camera before it.</summary>
public interface IAvatarPlace
{
    SceneObject? AvatarPlace { get; }
}
