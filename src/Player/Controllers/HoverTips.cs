using Engine.Scenes;

namespace Player.Controllers;

/// <summary>The panel that names what the pointer is over, and shows short messages of the rig.</summary>
public sealed class HoverTips : Component
{
    public static HoverTips? Instance;

    protected override void OnWake() => Instance = this;

    public void ShowTips(string showName, bool delayHide) { }

    public void HideTips() { }
}
