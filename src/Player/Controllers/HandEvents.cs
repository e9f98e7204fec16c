namespace Player.Controllers;

// What components on a scene object, or above it, can be told by a hand without being actors.

public interface IEnterExit
{
    void OnHandEnter(Hand hand);
    void OnHandExit(Hand hand);
}

public interface IFuncBtnDn { void IActWnFuncBtnDn(Hand hand); }

/// <summary>Told every frame while the function button is held over the object.</summary>
public interface IFuncBtnHold { void IActWnFuncBtnHold(Hand hand); }

/// <summary>Told when the function button is released over the object that it was pressed on.</summary>
public interface IFuncBtnUp { void IActWnFuncBtnUp(Hand hand); }

public interface IFuncBtnDoubleClick { void IActWnFuncBtnDoubleClick(Hand hand); }

public interface IMenuBtnDn { void IActWnMenuBtnDn(Hand hand); }

public interface IMenuBtnHold { void IActWnMenuBtnHold(Hand hand); }

public interface IMenuBtnUp { void IActWnMenuBtnUp(Hand hand); }

/// <summary>For components that agree on dragging among themselves; no hand calls it.</summary>
public interface IStartDrag
{
    void OnDragStart(Hand hand);
    void OnDrag(Hand hand);
    void OnDragEnd(Hand hand);
}

/// <summary>For components that agree on grabbing among themselves; no hand calls it.</summary>
public interface IGrab
{
    void OnGrabStart(Hand hand);
    void OnGrab(Hand hand);
    void OnGrabEnd(Hand hand);
}
