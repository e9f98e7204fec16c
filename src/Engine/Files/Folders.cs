using Engine.Base;

namespace Engine.Files;

/// <summary>Where the program's files and the learner's lie, as absolute paths. Folders appear when something is written there.</summary>
public static class Folders
{
    static Folders() => Open("Player", Path.Combine(AppContext.BaseDirectory, "resources"), null);

    /// <summary>How the folders are called that belong to this program among those of others.</summary>
    public static string ProductName { get; set; } = "";

    /// <summary>The application's own data, as installed. Through <see cref="Disk"/> the learner's changes show in their place.</summary>
    public static string Resources { get; set; } = "";

    /// <summary>The learner's changes of <see cref="Resources"/>, under the same names.</summary>
    public static string Overlay { get; set; } = "";

    /// <summary>What the program keeps from one run to the next.</summary>
    public static string Persistent { get; set; } = "";

    /// <summary>Where downloads lie and what is unpacked: <see cref="Persistent"/>, or else a folder that goes with the program.</summary>
    public static string Working { get; private set; } = "";

    /// <summary>The learner's changes of earlier runs when they can only be read; else the same as <see cref="Overlay"/>.</summary>
    internal static string KeptOverlay { get; private set; } = "";

    public static string Desktop { get; set; } = "";

    public static string Documents { get; set; } = "";

    /// <summary>The folder of the program itself, which holds <see cref="Resources"/>.</summary>
    public static string Application => Path.GetDirectoryName(Resources)!;

    /// <param name="learner">What would lie all over the learner's home goes below this folder instead.</param>
    internal static void Open(string productName, string resources, string? learner)
    {
        ProductName = productName;
        Resources = Path.TrimEndingDirectorySeparator(Path.GetFullPath(resources));
        // A folder that the system has not made yet is an empty text unless one says that it need not exist.
        string Home(Environment.SpecialFolder folder, string name)
        {
            var path = learner is null ? Environment.GetFolderPath(folder, Environment.SpecialFolderOption.DoNotVerify) : "";
            return path.Length > 0 ? path : Path.Combine(Path.GetFullPath(learner ?? Path.GetTempPath()), name);
        }
        var own = Path.Combine(Home(Environment.SpecialFolder.LocalApplicationData, "Data"), productName);
        Persistent = Path.Combine(own, "Persistent");
        Overlay = KeptOverlay = Path.Combine(own, "Overlay");
        Working = Persistent;
        Desktop = Home(Environment.SpecialFolder.DesktopDirectory, "Desktop");
        Documents = Home(Environment.SpecialFolder.MyDocuments, "Documents");
    }

    /// <summary>
    /// Finds out whether anything can be kept on this machine. Where it cannot, <see cref="Working"/> and <see cref="Overlay"/>
    /// lie from now on in a folder of their own, until the program ends.
    /// </summary>
    public static bool CanKeep()
    {
        if (Working != Persistent) return false;
        try
        {
            Directory.CreateDirectory(Persistent);
            new FileStream(Path.Combine(Persistent, $".{Guid.NewGuid():N}.part"), FileMode.CreateNew, FileAccess.Write, FileShare.None, 1, FileOptions.DeleteOnClose).Dispose();
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // Elsewhere there is hardly more room.
            if (Disk.IsFull(e)) return true;
            Log.Warn($"Nothing can be written to {Persistent}: {e.Message}");
        }
        try { passing ??= Pass(); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // Whatever needs room tells its learner that there is none.
            Log.Warn($"Nor can anything be written to {Path.GetTempPath()}: {e.Message}");
            return false;
        }
        Working = Path.Combine(passing.Path, "Persistent");
        Overlay = Path.Combine(passing.Path, "Overlay");
        return false;
    }

    private static HeldPlace? passing;

    private static HeldPlace Pass()
    {
        const string prefix = "player-passing-";
        // Those of players that were killed.
        foreach (var left in Directory.GetDirectories(Path.GetTempPath(), prefix + "*"))
        {
            try { HeldPlace.Take(left)?.Remove(); }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException) { /* another account's */ }
        }
        var made = HeldPlace.Take(Directory.CreateTempSubdirectory(prefix).FullName) ?? throw new IOException("The folder of this run has gone to another program");
        AppDomain.CurrentDomain.ProcessExit += (_, _) => made.Remove();
        return made;
    }
}
