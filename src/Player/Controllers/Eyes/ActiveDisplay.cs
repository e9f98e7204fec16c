using Engine.Base;
using Engine.Hosting;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>For rigs with several screens: shows the program on all displays, in one window that the cameras share.</summary>
public sealed class ActiveDisplay : Component
{
    protected override void OnWake()
    {
        Log.Info($" Display.displays：{Displays.Sizes.Count}", this);
        if (Displays.Sizes.Count > 1) Displays.FillAll();
    }
}
