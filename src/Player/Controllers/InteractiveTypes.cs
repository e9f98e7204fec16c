namespace Player.Controllers;

/// <summary>Groups of interaction types that are treated alike.</summary>
public static class InteractiveTypes
{
    /// <summary>One flat screen that a mouse or a finger points at.</summary>
    public static bool IsFlatScreen(this InteractiveType type) =>
        type is InteractiveType.MouseCtrller3rdPSAtNormalPC or InteractiveType.TouchCtrller3rdPSAtPad;

    public static bool IsHeadset(this InteractiveType type) => type is InteractiveType.VR || type.IsTrackedHeadset();

    public static bool IsTrackedHeadset(this InteractiveType type) =>
        type is InteractiveType.TarpanXEdge or InteractiveType.PicoVR or InteractiveType.ViveVR or InteractiveType.TarpanMR;

    /// <summary>Stereo screens, whatever points at them.</summary>
    public static bool IsStereoScreen(this InteractiveType type) =>
        type is >= InteractiveType.SpaceMouseCtrllerAt1PassQuadBuffer and <= InteractiveType.SpaceTrackCtrllerAt3PassQuadBuffer
            or >= InteractiveType.SpaceTrackCtrllerAtScreen1SideBySide and <= InteractiveType.SpaceMouseCtrllerAtScreen2SideBySide;

    /// <summary>Stereo screens before which a tracked wand points.</summary>
    public static bool IsTracker(this InteractiveType type) =>
        type is >= InteractiveType.SpaceTrackCtrllerAt1PassQuadBuffer and <= InteractiveType.SpaceTrackCtrllerAt3PassQuadBuffer
            or >= InteractiveType.SpaceTrackCtrllerAtScreen1SideBySide and <= InteractiveType.SpaceTrackCtrllerAtScreen2SideBySide;

    /// <summary>Several screens side by side, each with a camera of its own.</summary>
    public static bool HasSeveralScreens(this InteractiveType type) =>
        type is InteractiveType.SpaceMouseCtrllerAt2PassQuadBuffer or InteractiveType.SpaceMouseCtrllerAtScreen3SideBySide
            or InteractiveType.SpaceMouseCtrllerAt3PassQuadBuffer or InteractiveType.SpaceTrackCtrllerAt2PassQuadBuffer
            or InteractiveType.SpaceTrackCtrllerAt3PassQuadBuffer or InteractiveType.SpaceTrackCtrllerAtScreen3SideBySide
            or InteractiveType.SpaceTrackCtrllerAtScreen2SideBySide or InteractiveType.SpaceMouseCtrllerAtScreen2SideBySide;
}
