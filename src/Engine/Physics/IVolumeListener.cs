namespace Engine.Physics;

/// <summary>
/// For components that want to know what enters a volume (a collider with <see cref="Collider.IsTrigger"/>): those on the
/// volume's object and on what enters, switched off ones too, so that they can switch themselves on.
/// </summary>
public interface IVolumeListener
{
    void OnVolumeEnter(Collider other) { }

    /// <summary>Every frame after the one in which it entered.</summary>
    void OnVolumeStay(Collider other) { }

    /// <summary>Also when the other one was hidden or destroyed; of a destroyed one only its last values are left.</summary>
    void OnVolumeExit(Collider other) { }
}
