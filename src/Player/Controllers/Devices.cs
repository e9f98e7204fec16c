using Engine.Base;
using Player.Core;
using static Player.Controllers.InteractiveType;

namespace Player.Controllers;

/// <summary>What a learner sits, stands or walks before.</summary>
public enum DeviceKind
{
    Other,

    /// <summary>One flat screen that a mouse or a finger points at.</summary>
    FlatScreen,

    /// <summary>Screens that show depth, whatever points at them.</summary>
    StereoScreen,
    Headset,

    /// <summary>A stereo station whose rig stands in the scene already.</summary>
    Station,

    /// <summary>A stereoscopic display that places its own windows and is worked with a light pen.</summary>
    PenDisplay,
}

/// <summary>What is different on one kind of hardware. Others ask for these, never for the type.</summary>
public sealed record Device(InteractiveType Type, DeviceKind Kind) : IControls
{
    /// <summary>The template of the rig; none where there is no rig, or where it stands in the scene.</summary>
    public string? Template { get; init; }

    /// <summary>Where windows stand; none where the scene's own setting for headsets says it.</summary>
    public UIShowType? Windows { get; init; } = UIShowType.ScreenSpace;

    /// <summary>Windows before the view are smaller than on a screen, wherever the scene's setting puts them.</summary>
    public bool SmallWindows { get; init; }

    public ScreenType Screen { get; init; } = ScreenType.Panel;

    /// <summary>How many screens stand side by side, and whether each has a camera of its own.</summary>
    public int Screens { get; init; } = 1;
    public bool HasCameras { get; init; }

    /// <summary>How many displays the cameras share, from left to right.</summary>
    public int Displays { get; init; } = 1;

    public bool QuadStereo { get; init; }

    /// <summary>A tracked wand points, and keys of its own move the view.</summary>
    public bool HasWand { get; init; }

    /// <summary>A mouse on a desk points, and the files of the computer are at hand.</summary>
    public bool HasDesktopMouse { get; init; }

    /// <summary>The part of the distance that a resource before the view is large; by what can be seen there on screens.</summary>
    public float SizeAhead { get; init; } = 1;

    /// <summary>Whether the rig can bring the learner elsewhere, and whether he then stands in the scene in any case.</summary>
    public bool Transports { get; init; } = true;
    public bool TransportsOnFoot { get; init; }

    /// <summary>Whether names hang beside the mouse pointer; otherwise they stand at the hand.</summary>
    public bool NamesFollowMouse => IsFlat;

    public bool SetsFrameRate { get; init; }

    public PlatformNum? Number { get; init; }

    public bool IsFlat => Kind == DeviceKind.FlatScreen;
    public bool IsStereo => Kind == DeviceKind.StereoScreen;
    public bool IsHeadset => Kind == DeviceKind.Headset;
    public bool HasPen => Kind == DeviceKind.PenDisplay;

    /// <summary>Whether a keyboard in the picture comes for each text.</summary>
    public bool HasKeyboard => IsStereo || IsHeadset;

    /// <summary>Whether the learner can save a code of what is open: only where he has a file dialog before him.</summary>
    public bool SavesCodes => Type == MouseCtrller3rdPSAtNormalPC;

    /// <summary>Whether a report can be saved as a picture of its window. Elsewhere it is a text.</summary>
    public bool PicturesReports => IsFlat;
}

/// <summary>One row for each rig.</summary>
public static class Devices
{
    private static readonly Device Unknown = new(None, DeviceKind.Other);

    private static readonly Dictionary<InteractiveType, Device> Rows = new Device[]
    {
        Flat(MouseCtrller3rdPSAtNormalPC, Platform.IsWebBuild ? PlatformNum.Web : PlatformNum.PCMK) with { HasDesktopMouse = true },
        Flat(TouchCtrller3rdPSAtPad, PlatformNum.Android),

        QuadBuffer(SpaceMouseCtrllerAt1PassQuadBuffer, 1),
        QuadBuffer(SpaceMouseCtrllerAt2PassQuadBuffer, 2, displays: 2),
        // Two, though it has three: scenes are laid out for that.
        QuadBuffer(SpaceMouseCtrllerAt3PassQuadBuffer, 2, displays: 3),
        QuadBuffer(SpaceTrackCtrllerAt1PassQuadBuffer, 1, wand: true),
        QuadBuffer(SpaceTrackCtrllerAt2PassQuadBuffer, 1, displays: 2, wand: true),
        QuadBuffer(SpaceTrackCtrllerAt3PassQuadBuffer, 1, displays: 3, wand: true),
        SideBySide(SpaceMouseCtrllerAtScreen1SideBySide, 1),
        SideBySide(SpaceMouseCtrllerAtScreen2SideBySide, 2, displays: 2),
        SideBySide(SpaceMouseCtrllerAtScreen3SideBySide, 3, displays: 3),
        SideBySide(SpaceTrackCtrllerAtScreen1SideBySide, 1, wand: true),
        SideBySide(SpaceTrackCtrllerAtScreen2SideBySide, 2, displays: 2, wand: true),
        SideBySide(SpaceTrackCtrllerAtScreen3SideBySide, 3, displays: 3, wand: true),

        Headset(VR) with { Transports = false, Number = PlatformNum.VR },
        Headset(PicoVR) with { TransportsOnFoot = true, SetsFrameRate = true },
        Headset(ViveVR) with { TransportsOnFoot = true },
        Headset(TarpanMR) with { TransportsOnFoot = true, SetsFrameRate = true },
        Headset(TarpanXEdge) with { SmallWindows = true, SetsFrameRate = true, Number = PlatformNum.TarpanEdge },

        new(Space, DeviceKind.Other) { Template = "SpaceCtrller", Windows = UIShowType.AheadOfView, Number = PlatformNum.CAVE },
        InWorld(VoxelCtrller, DeviceKind.Station) with { SizeAhead = 0.5f },
        InWorld(OcuviaCtrller, DeviceKind.PenDisplay) with { Template = "OcuviaCtrller" },
    }.ToDictionary(static row => row.Type);

    /// <summary>The row of a type; for none, and for numbers that are no type, one without a rig.</summary>
    public static Device Of(InteractiveType type) => Rows.GetValueOrDefault(type, Unknown);

    private static Device Flat(InteractiveType type, PlatformNum number) =>
        new(type, DeviceKind.FlatScreen) { Template = $"{type}", SetsFrameRate = true, Number = number };

    private static Device SideBySide(InteractiveType type, int screens, int displays = 1, bool wand = false) => new(type, DeviceKind.StereoScreen)
    {
        Template = $"{type}",
        Windows = UIShowType.AheadOfView,
        Screen = ScreenType.SideBySideStereoScreen,
        Screens = screens,
        HasCameras = displays > 1,
        Displays = displays,
        HasWand = wand,
        Number = PlatformNum.CAVE,
    };

    private static Device QuadBuffer(InteractiveType type, int screens, int displays = 1, bool wand = false) =>
        SideBySide(type, screens, displays, wand) with { Screen = ScreenType.QuadBufferStereoScreen, QuadStereo = true };

    private static Device Headset(InteractiveType type) =>
        new(type, DeviceKind.Headset) { Template = $"{type}Ctrller", Windows = null, Screen = ScreenType.VRHeadSet };

    private static Device InWorld(InteractiveType type, DeviceKind kind) =>
        new(type, kind) { Windows = UIShowType.AtWorldPos, Screen = ScreenType.VRPNScreen, Transports = false };
}
