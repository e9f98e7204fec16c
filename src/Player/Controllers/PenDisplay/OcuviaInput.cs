using System.Numerics;
using Engine.Input;

namespace Player.Controllers;

/// <summary>The buttons of the light pen, or the mouse's while there is none.</summary>
public sealed class OcuviaInput(OcuviaHand hand) : GeneralInput
{
    /// <summary>A metre of the pen's way counts like so many pixels of a mouse.</summary>
    private const float PixelsPerMetre = 1000;

    private bool hadPen;

    public override void ParseInputStatus()
    {
        var pen = hand.Stylus;
        pen.Refresh();
        // What one of the two held when the other takes its place has been let go by nobody: the other points elsewhere.
        var changed = hadPen != pen.HasPose;
        hadPen = pen.HasPose;
        if (pen.HasPose)
        {
            Turn(pen.GetButton(OcuviaPenButton.Mid), pen.GetButton(OcuviaPenButton.Left), pen.GetButton(OcuviaPenButton.Right));
            (scrollValue, funcBtnCancelled) = (0, changed);
            FollowPointer(new Vector2(pen.TrackingPosition.X, pen.TrackingPosition.Y) * PixelsPerMetre);
            return;
        }
        var byKey = Keyboard.Ctrl && (Keyboard.Held(Key.Digit1) || Keyboard.Held(Key.Keypad1));
        Turn(Mouse.Held(0) || byKey, Mouse.Held(1), false);
        (scrollValue, funcBtnCancelled) = (Axes.Get("Mouse ScrollWheel"), Mouse.GaveUp || changed);
        FollowPointer(Mouse.Position);
    }

    private void Turn(bool func, bool menu, bool middle)
    {
        (funcBtnDown, funcBtnUp, funcBtn) = (func && !funcBtn, !func && funcBtn, func);
        (menuBtnDown, menuBtnUp, menuBtn) = (menu && !menuBtn, !menu && menuBtn, menu);
        (middleBtnDown, middleBtnUp, middleBtn) = (middle && !middleBtn, !middle && middleBtn, middle);
    }
}
