using Engine.Interface;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Knows the canvas on its object; nothing more comes of it.</summary>
public sealed class CanvasRendererSetter : Component
{
    public Canvas? canvas;

    protected override void OnWake() => canvas = Owner.Get<Canvas>();
}
