using Engine.Scenes;

namespace Player.Bridge;

/// <summary>Says for the whole program whether serial ports are worked through the native library.</summary>
public sealed class FarweaveGlobalSetting : Component
{
    /// <summary>The last one that woke.</summary>
    public static FarweaveGlobalSetting? instance => World.Latest<FarweaveGlobalSetting>();

    public static bool builtNativeInWindowsPlayer;

    public bool builtNative;

    public static FarweaveGlobalSetting? Instance => instance;

    protected override void OnWake() => builtNativeInWindowsPlayer = builtNative && OperatingSystem.IsWindows();
}
