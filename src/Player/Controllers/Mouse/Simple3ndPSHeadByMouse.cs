using System.Numerics;
using Engine.Base;
using Engine.Input;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>
/// Dragging with the left button turns the view, with the right one moves it aside, the wheel and two fingers that spread
/// come nearer. With Ctrl the arrow keys and plus and minus move. F11 and F12 do what the buttons do, for devices that send keys.
/// </summary>
[OneInProgram]
public sealed class Simple3ndPSHeadByMouse : OrbitHead
{
    public static Simple3ndPSHeadByMouse? Instance => World.Latest<Simple3ndPSHeadByMouse>();

    /// <summary>What a frame with Ctrl and an arrow, or with Ctrl and plus, counts for.</summary>
    public float panStepByKeys = 0.1f, walkStepByKeys = 0.02f;

    private Vector2 mouseStartV2;

    /// <summary>How far two fingers on the screen are apart; 0 without them.</summary>
    private float apart;

    protected override Grip ReadGrip() => new(
        Mouse.Pressed(0) || Mouse.Pressed(1) || Keyboard.Pressed(Key.F11) || Keyboard.Pressed(Key.F12),
        Mouse.Held(0) || Mouse.Held(1) || Keyboard.Held(Key.F11) || Keyboard.Held(Key.F12),
        Mouse.Released(0) || Mouse.Released(1));

    public override void UpdateHead()
    {
        base.UpdateHead();
        // Whatever held the view or changed the person meanwhile, the drag goes on from where the pointer is.
        mouseStartV2 = Mouse.Position;
    }

    protected override void BeginDrag() => mouseStartV2 = Mouse.Position;

    protected override void UpdateFirstPersonHead()
    {
        base.UpdateFirstPersonHead();
        // With Ctrl the keys mean something else, among it the way out of here.
        var way = Keyboard.Ctrl ? default : new Vector2(Axes.Get("Horizontal"), Axes.Get("Vertical"));
        if (way == default) return;
        FirstPersonWalkByVector2ByUI(way / MathF.Max(1, way.Length()) * Time.Delta);
    }

    protected override void UpdateThirdPersonHead()
    {
        MoveByKeys();
        var pinched = Pinch();
        if (!IsEffective) return;
        var moved = Mouse.Position - mouseStartV2;
        if (IsDragging && moved != default)
        {
            if (Mouse.Held(0) || Mouse.Released(0) || Keyboard.Held(Key.F11)) Turn(moved);
            if (Mouse.Held(1) || Mouse.Released(1) || Keyboard.Held(Key.F12)) TranslateXY(-moved.X * 0.5f, -moved.Y * 0.5f, DragFrame);
        }
        if (myCtrller != null && myCtrller.mainHand != null && !myCtrller.mainHand.overUI) TranslateL(Axes.Get("Mouse ScrollWheel") + pinched);
    }

    /// <summary>What the fingers have done since the frame before, as turns of the wheel: twice as far apart is half as far away.</summary>
    private float Pinch()
    {
        var before = apart;
        apart = Touches.Count == 2 ? Vector2.Distance(Touches.All[0].Position, Touches.All[1].Position) : 0;
        return before > 0 && apart > 0 ? (apart - before) / apart : 0;
    }

    private void MoveByKeys()
    {
        if (CtrllerManager.instance != null && CtrllerManager.instance.Device.HasWand)
        {
            RotAtX(Axes.Get("JK"), Time.Delta);
            RotAtY(Axes.Get("UI"), Time.Delta);
            TranslateXY(Axes.Get("Horizontal"), 0, Time.Delta);
            TranslateZ(Axes.Get("Vertical"));
            return;
        }
        if (!Keyboard.Ctrl) return;
        var x = Keyboard.Held(Key.Left) ? -1 : Keyboard.Held(Key.Right) ? 1 : 0;
        var y = Keyboard.Held(Key.Up) ? 1 : Keyboard.Held(Key.Down) ? -1 : 0;
        TranslateXY(x * panStepByKeys, y * panStepByKeys, Time.Delta);
        if (Keyboard.Held(Key.Plus) || Keyboard.Held(Key.Equals) || Keyboard.Held(Key.KeypadPlus)) TranslateZ(walkStepByKeys);
        else if (Keyboard.Held(Key.Minus) || Keyboard.Held(Key.KeypadMinus)) TranslateZ(-walkStepByKeys);
    }
}
