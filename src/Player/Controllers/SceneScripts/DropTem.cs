using Engine.Interface;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Puts its canvas behind all others.</summary>
public sealed class DropTem : Component
{
    protected override void OnEnable()
    {
        if (Owner.Get<Canvas>() is { } canvas) canvas.Order = -1;
    }
}
