namespace Engine.Base;

/// <summary>The systems that content is made for. Their names are those of the folders that content keeps for each.</summary>
public enum SystemKind { Windows, Android, WebGL, Linux, MacOS, IOS, Harmony }

/// <summary>What the program runs on: as it tells content and servers, and as it truly is.</summary>
public static class Platform
{
    /// <summary>
    /// The system that all rules go by. A desktop calls itself Windows whatever it runs, so that the content made for
    /// Windows, which is the most, opens everywhere.
    /// </summary>
    public static SystemKind Reported { get; set; }

    /// <summary>What the computer truly runs: only Windows starts its programs and is offered its packages.</summary>
    public static bool IsWindows { get; set; }

    /// <summary>Whether the program runs inside a web page.</summary>
    public static bool IsWebBuild { get; set; }

    /// <summary>Whether files come by Android's content addresses.</summary>
    public static bool IsAndroid { get; set; }

    /// <summary>What the program was started with.</summary>
    public static IReadOnlyList<string> Arguments { get; set; } = [];

    /// <summary>Whether a folder is called like a system, whatever the case of its letters.</summary>
    public static bool IsSystemFolder(string name) => SystemFolders.Contains(name, StringComparer.OrdinalIgnoreCase);

    /// <summary>The names of the folders that hold content for one system each.</summary>
    public static IReadOnlyList<string> SystemFolders { get; } = Enum.GetNames<SystemKind>();

    internal static void Reset()
    {
        (Reported, IsWebBuild, IsAndroid) = (SystemKind.Windows, false, false);
        IsWindows = OperatingSystem.IsWindows();
        Arguments = Environment.GetCommandLineArgs()[1..];
    }

    static Platform() => Reset();
}
