using Engine.Scenes;

namespace Player.Controllers;

/// <summary>On a preset camera: the view fades through black on its way there.</summary>
public sealed class CameraFadingTransfer : Component;

/// <summary>On a preset camera: the view cannot be moved from there.</summary>
public sealed class CameraLocker : Component;
