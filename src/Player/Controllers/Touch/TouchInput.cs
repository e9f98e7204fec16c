using Engine.Input;

namespace Player.Controllers;

/// <summary>One finger is the function button, two together are the menu button.</summary>
public sealed class TouchInput : GeneralInput
{
    private const int None = -2;

    /// <summary>The finger that presses.</summary>
    public int curFingerID { get; private set; } = None;

    public override void ParseInputStatus()
    {
        var (down, only, mine) = (0, default(Touch), default(Touch));
        for (var i = 0; i < Touches.Count; i++)
        {
            var touch = Touches.All[i];
            if ((int)touch.Id == curFingerID) mine = touch;
            if (touch.Phase is TouchPhase.Ended or TouchPhase.Cancelled) continue;
            (down, only) = (down + 1, touch);
        }

        (funcBtnDown, funcBtn, funcBtnUp, funcBtnCancelled) = (false, false, false, false);
        if (curFingerID != None && (down > 1 || mine is null or { Phase: TouchPhase.Ended or TouchPhase.Cancelled }))
        {
            // A second finger, or one that the system took away, makes no click of the first.
            (curFingerID, funcBtnUp, funcBtnCancelled) = (None, true, down > 1 || mine is not { Phase: TouchPhase.Ended });
        }
        else if (curFingerID != None) funcBtn = true;
        else if (down == 1 && only!.Phase == TouchPhase.Began) (curFingerID, funcBtnDown) = ((int)only.Id, true);

        (menuBtnDown, menuBtnUp) = (down == 2 && !menuBtn, down != 2 && menuBtn);
        menuBtn = down == 2;

        scrollValue = Axes.Get("Mouse ScrollWheel");
        FollowPointer(Mouse.Position);
    }
}
