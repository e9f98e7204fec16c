namespace Player.Controllers;

/// <summary>The controller rigs: what a scene is operated and seen with.</summary>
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
