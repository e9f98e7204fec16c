namespace Player.Controllers;

/// <summary>
/// The hardware that a scene is set up for. Except where <see cref="CtrllerManager"/> says otherwise, a value is also
/// the name of the rig template.
/// </summary>
public enum InteractiveType
{
    MouseCtrller3rdPSAtNormalPC,
    SpaceMouseCtrllerAt1PassQuadBuffer,
    SpaceMouseCtrllerAtScreen1SideBySide,
    SpaceMouseCtrllerAt2PassQuadBuffer,
    SpaceMouseCtrllerAtScreen3SideBySide,
    SpaceMouseCtrllerAt3PassQuadBuffer,
    SpaceTrackCtrllerAt1PassQuadBuffer,
    SpaceTrackCtrllerAt2PassQuadBuffer,
    SpaceTrackCtrllerAt3PassQuadBuffer,
    Space,
    VR,
    TouchCtrller3rdPSAtPad,
    VoxelCtrller,
    TarpanXEdge,
    PicoVR,
    ViveVR,
    TarpanMR,
    SpaceTrackCtrllerAtScreen1SideBySide,
    SpaceTrackCtrllerAtScreen3SideBySide,
    SpaceTrackCtrllerAtScreen2SideBySide,
    SpaceMouseCtrllerAtScreen2SideBySide,
    None,
    OcuviaCtrller,
}
