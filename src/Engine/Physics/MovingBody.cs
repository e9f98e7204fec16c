using Engine.Scenes;

namespace Engine.Physics;

/// <summary>
/// Marks something that code moves about, such as a hand or a head: volumes notice its colliders, those on its object and
/// below, and it notices volumes.
/// </summary>
public class MovingBody : Component
{
    protected internal override void OnEnable() => Volumes.Bodies.Add(this);

    protected internal override void OnDisable() => Volumes.Bodies.Remove(this);
}
