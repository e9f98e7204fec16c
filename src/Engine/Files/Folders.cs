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
        Overlay = Path.Combine(own, "Overlay");
        Desktop = Home(Environment.SpecialFolder.DesktopDirectory, "Desktop");
        Documents = Home(Environment.SpecialFolder.MyDocuments, "Documents");
    }
}
