using System.ComponentModel;
using System.Diagnostics;
using Engine.Base;
using Engine.Files;
using Engine.Net;

namespace Engine.Hosting;

/// <summary>Opens web pages, files and folders with whatever the system has for them.</summary>
public static class Launcher
{
    /// <summary>The schemes of addresses that the system may be handed, beside files. Content comes from strangers, and a scheme can start any program.</summary>
    public static ISet<string> Schemes { get; } = new HashSet<string>(StringComparer.OrdinalIgnoreCase);

    /// <summary>Hands an address to the system; a test takes it instead.</summary>
    public static Action<string> Opener { get; set; } = HandToSystem;

    /// <summary>Opens an address, or a file or folder by its full path. What comes of it shows outside of the program.</summary>
    /// <param name="done">Told whether the system had something to open it with, on the main thread.</param>
    /// <param name="atOnce">Done before this returns: the program is about to end.</param>
    /// <returns>Whether there is such a thing and it may be opened; if not, the log tells.</returns>
    public static bool Open(string address, Action<bool>? done = null, bool atOnce = false)
    {
        if (Target(address) is not { } target)
        {
            Log.Warn($"This cannot be opened with the system: {address}");
            done?.Invoke(false);
            return false;
        }
        var opener = Opener;
        // Starting a program can take the system a while.
        if (opener != HandToSystem || atOnce) Try(opener, target, done);
        else Task.Run(() => Try(opener, target, opened => MainThread.Post(() => done?.Invoke(opened))));
        return true;
    }

    /// <summary>Where a program lies that is known by its name alone, such as "mspaint.exe"; none if the system does not find it.</summary>
    public static string? FindProgram(string name) => name != Path.GetFileName(name) ? null
        : (Environment.GetEnvironmentVariable("PATH") ?? "").Split(Path.PathSeparator, StringSplitOptions.RemoveEmptyEntries)
            .Select(folder => Path.Combine(folder, name)).FirstOrDefault(File.Exists);

    internal static void Reset()
    {
        Opener = HandToSystem;
        Schemes.Clear();
        Schemes.UnionWith(["http", "https", "mailto"]);
    }

    static Launcher() => Reset();

    private static string? Target(string address)
    {
        var colon = address.IndexOf(':');
        if (colon > 1 && Address.IsAbsolute(address) && !address.StartsWith("file:", StringComparison.OrdinalIgnoreCase))
        {
            if (!Schemes.Contains(address[..colon])) return null;
            // Blanks and Chinese letters are no part of a web address as the system knows it. In others a quotation mark would end
            // the word that their program gets, and what follows would be options of a stranger's choice.
            return !WebAddress.IsWeb(address) ? address.Replace("\"", "%22") : Uri.TryCreate(address, UriKind.Absolute, out var uri) ? uri.AbsoluteUri : null;
        }
        var path = WebAddress.LocalPath(address);
        if (!Path.IsPathFullyQualified(path) || Disk.Find(path) is not { } found) return null;
        // Windows finds nothing at "//server/share".
        found = Path.GetFullPath(found);
        // Windows would rather start "Pump.exe" than open the folder "Pump" beside it.
        return Directory.Exists(found) ? Path.TrimEndingDirectorySeparator(found) + Path.DirectorySeparatorChar : found;
    }

    private static void Try(Action<string> opener, string target, Action<bool>? done)
    {
        var opened = true;
        try { opener(target); }
        // Who does not give it the rights that it asks for knows why nothing opens.
        catch (Win32Exception e) when (e.NativeErrorCode == Refused) { }
        catch (Exception e)
        {
            Log.Error($"The system cannot open {target}", e);
            opened = false;
        }
        done?.Invoke(opened);
    }

    /// <summary>What Windows says when the learner has said no.</summary>
    private const int Refused = 1223;

    private static void HandToSystem(string target)
    {
        // Many programs look for their files where they are started.
        var start = OperatingSystem.IsWindows() ? new ProcessStartInfo(target) { UseShellExecute = true, WorkingDirectory = File.Exists(target) ? Path.GetDirectoryName(target) : "" } :
            new ProcessStartInfo(OperatingSystem.IsMacOS() ? "open" : "xdg-open", [target]);
        using var opener = Process.Start(start);
        // Elsewhere a program stands between, and only how it ends tells whether anything opens such a file. It may also stay for as long as the file is open.
        if (!OperatingSystem.IsWindows() && opener is not null && opener.WaitForExit(5000) && opener.ExitCode != 0)
            throw new InvalidOperationException($"{start.FileName} ended with {opener.ExitCode}");
    }
}
