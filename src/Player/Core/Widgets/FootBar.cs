using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>A row of tools in the middle of the screen's foot. What else stands there rises above it while it is open.</summary>
public sealed class FootBar : Component
{
    private static readonly List<FootBar> Bars = [];

    public static bool IsAnyOpen
    {
        get
        {
            World.Collect(Bars);
            return Bars.Exists(static bar => bar.Owner.Get<Window>() is { IsOpen: true });
        }
    }
}
