using System.Numerics;
using Engine.Base;
using Engine.Devices;
using Engine.Input;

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
    public double preClickTime = -1;

    public bool doubleClick;

    /// <summary>The function button went up because the press was given up, which is no click.</summary>
    public bool funcBtnCancelled;

    private long readIn = -1, clickedIn;

    /// <summary>Reads the device. A ray that works canvases asks for it earlier in the frame than the rig.</summary>
    internal void Read()
    {
        if (readIn == Time.Frame) return;
        readIn = Time.Frame;
        ParseInputStatus();
    }

    /// <summary>Reads the device, once a frame.</summary>
    public abstract void ParseInputStatus();

    /// <summary>For devices: takes over the buttons and the way of the mouse.</summary>
    protected void TakeMouse()
    {
        (funcBtnDown, funcBtn, funcBtnUp) = (Mouse.Pressed(0), Mouse.Held(0), Mouse.Released(0));
        (menuBtnDown, menuBtn, menuBtnUp) = (Mouse.Pressed(1), Mouse.Held(1), Mouse.Released(1));
        funcBtnCancelled = Mouse.GaveUp;
        TakeWheel();
        FollowPointer(Mouse.Position);
    }

    protected void TakeWheel()
    {
        (middleBtnDown, middleBtn, middleBtnUp) = (Mouse.Pressed(2), Mouse.Held(2), Mouse.Released(2));
        scrollValue = Axes.Get("Mouse ScrollWheel");
    }

    /// <summary>For devices: takes over the buttons of a tracked one, each by its number there.</summary>
    protected void TakeButtons(Tracked device, int func, int menu, int middle = -1)
    {
        (funcBtnDown, funcBtn, funcBtnUp) = (device.Pressed(func), device.Held(func), device.Released(func));
        (menuBtnDown, menuBtn, menuBtnUp) = (device.Pressed(menu), device.Held(menu), device.Released(menu));
        if (middle >= 0) (middleBtnDown, middleBtn, middleBtnUp) = (device.Pressed(middle), device.Held(middle), device.Released(middle));
    }

    /// <summary>For devices: works out the movement and the double click when the buttons have been read.</summary>
    protected void FollowPointer(Vector2 position)
    {
        if (funcBtnDown) prePositon = position;
        else if (funcBtn) (deltaXY, prePositon) = (position - prePositon, position);

        var released = funcBtnUp && !funcBtnCancelled && !doubleClick;
        // Where frames take long, a click cannot be shorter than two of them.
        doubleClick = released && preClickTime >= 0 && (Time.Now - preClickTime < doubleClickInterval || Time.Frame - clickedIn <= 2);
        if (released) (preClickTime, clickedIn) = (Time.Now, Time.Frame);
    }
}
