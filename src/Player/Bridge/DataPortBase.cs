using Engine.Scenes;

namespace Player.Bridge;

/// <summary>A way to a device or into the network.</summary>
public abstract class DataPortBase : Component
{
    public virtual bool IsOpen { get; set; }

    public abstract void ClosePort();
}
