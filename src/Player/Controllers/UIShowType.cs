namespace Player.Controllers;

/// <summary>Where canvases are shown.</summary>
public enum UIShowType { ScreenSpace, AheadOfView, At2ndHand, AtWorldPos, AroundBody }
