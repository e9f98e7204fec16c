namespace Player.Controllers;

/// <summary>What the rig's picture is seen on.</summary>
public enum ScreenType { Panel, VRHeadSet, SideBySideStereoScreen, QuadBufferStereoScreen, VRPNScreen }
