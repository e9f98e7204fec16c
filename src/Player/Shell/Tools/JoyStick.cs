using System.Numerics;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Shell;

/// <summary>A stick on the screen that any pointer pushes; let go of, it stands in the middle again.</summary>
public sealed class JoyStick : Component, IPointerDownHandler, IPointerUpHandler, IDragHandler
{
    /// <summary>How far the stick goes, as a share of the pad.</summary>
    private const float Reach = 0.45f;

    [Part("Stick")] public Rect stick = null!;

    /// <summary>How far it is pushed, 1 at most: to the right, and forwards.</summary>
    public Vector2 Axes { get; private set; }

    public bool DragsAtOnce => true;

    public void OnPointerDown(PointerEvent pointer) => Push(pointer);

    public void OnDragBegin(PointerEvent pointer) { }

    public void OnDrag(PointerEvent pointer) => Push(pointer);

    public void OnDragEnd(PointerEvent pointer) => Recenter();

    public void OnPointerUp(PointerEvent pointer) => Recenter();

    protected override void OnDisable() => Recenter();

    private void Push(PointerEvent pointer)
    {
        var pad = Owner.Get<Rect>()!;
        var radius = MathF.Max(0.001f, Reach * MathF.Min(pad.Size.X, pad.Size.Y));
        var way = pointer.In(pad) - (pad.LocalMin + pad.LocalMax) / 2;
        if (way.Length() > radius) way *= radius / way.Length();
        stick.Offset = way;
        Axes = way / radius;
    }

    private void Recenter() => Axes = stick.Offset = default;
}
