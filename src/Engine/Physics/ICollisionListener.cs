namespace Engine.Physics;

/// <summary>
/// For components that want to know what solid thing touches their own colliders. One of the two has to be a moving body.
/// </summary>
public interface ICollisionListener
{
    void OnCollisionEnter(Collider other) { }

    /// <summary>Every frame after the one in which they met.</summary>
    void OnCollisionStay(Collider other) { }

    /// <summary>Also when the other one was hidden or destroyed.</summary>
    void OnCollisionExit(Collider other) { }
}
