using Engine.Base;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Names the server of the motion capture when it starts. This system brings none along, so the address is empty.</summary>
public sealed class QVVRPNHeadTracker : Component
{
    protected override void OnStart() => Log.Info(" Config.Instance.ServerIP：", this);
}
