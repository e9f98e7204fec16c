using System.Numerics;
using Engine.Base;

namespace Player.Controllers;

/// <summary>What the buttons of one hand do in this frame, whatever device it is.</summary>
public abstract class GeneralInput
{
    /// <summary>Releases that follow each other faster than this, in seconds, are a double click.</summary>
    public float doubleClickInterval = 0.3f;

    // The function button is the primary one, the menu button the secondary one.
    public bool funcBtnDown, funcBtn, funcBtnUp;
    public bool menuBtnDown, menuBtn, menuBtnUp;
    public bool middleBtnDown, middleBtn, middleBtnUp;
    public float scrollValue;

    /// <summary>How far the pointer moved since the frame before, while the function button is held.</summary>
    public Vector2 deltaXY;

    /// <summary>Where the pointer was in the frame before, while the function button is held.</summary>
    public Vector2 prePositon;

    /// <summary>When the function button was last released, in seconds since the start.</summary>
    public float preClickTime = -1;

    public bool doubleClick;

    /// <summary>Reads the device, once a frame.</summary>
    public abstract void ParseInputStatus();

    /// <summary>For devices: works out the movement and the double click when the buttons have been read.</summary>
    protected void FollowPointer(Vector2 position)
    {
        if (funcBtnDown) prePositon = position;
        else if (funcBtn) (deltaXY, prePositon) = (position - prePositon, position);

        var released = funcBtnUp && !doubleClick;
        doubleClick = released && Time.Now - preClickTime < doubleClickInterval;
        if (released) preClickTime = Time.Now;
    }
}
