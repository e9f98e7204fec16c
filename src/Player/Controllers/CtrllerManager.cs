using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Runs the controller rig that the scene is made for.</summary>
public sealed partial class CtrllerManager : Component
{
    /// <summary>The manager that woke last.</summary>
    public static CtrllerManager? instance;

    public InteractiveType interactiveType;

    protected override void OnWake() => instance = this;
}
