namespace Engine.Files;

// Files that others want at the same moment: virus scanners, synchronised folders, a second player of the same learner.
public static partial class Disk
{
    /// <summary>How many seconds a file that is in use is waited for where somebody waits for it.</summary>
    public const double Patience = 2;

    /// <summary>The same beside the frames: some scanners take seconds for every fresh file.</summary>
    public const double LongPatience = 30;

    /// <summary>Virus scanners open every new file for a moment, and on Windows nobody can replace, delete or change it then.</summary>
    /// <param name="path">What is told to be in use when it stays so.</param>
    public static void Patiently(string path, Action work, double seconds = Patience) => Patiently(path, () =>
    {
        work();
        return true;
    }, seconds);

    public static T Patiently<T>(string path, Func<T> work, double seconds = Patience)
    {
        for (var begun = Environment.TickCount64; ; Thread.Sleep(50))
        {
            try { return work(); }
            catch (Exception e) when (MayBeInUse(e))
            {
                if (Environment.TickCount64 - begun > seconds * 1000) throw new FileInUseException(path, e);
            }
        }
    }

    /// <summary>
    /// Changes a file that several players write: reads it anew and puts the outcome in its place, while all others who
    /// change it this way wait.
    /// </summary>
    /// <param name="change">Gets what the file holds now, or none where there is no file; none from it leaves the file as it is.</param>
    /// <param name="seconds">How long to try in all while another program has the file open.</param>
    public static void Change(string path, Func<byte[]?, byte[]?> change, bool ownerOnly = false, double seconds = Patience)
    {
        path = PlaceToWrite(path);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        var begun = Environment.TickCount64;
        // It stays: whoever waits for a lock that is deleted would hold another one than the next.
        using var turn = Patiently(path, () => new FileStream(path + ".lock", FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None), seconds);
        var now = File.Exists(path) ? Patiently(path, () => File.ReadAllBytes(path), Left()) : null;
        if (change(now) is { } wanted) Write(path, wanted, ownerOnly, Left());

        double Left() => Math.Max(0, seconds - (Environment.TickCount64 - begun) / 1000.0);
    }

    /// <summary>For an open file in the way Windows mostly says only that access is denied.</summary>
    private static bool MayBeInUse(Exception e) => IsInUse(e) || OperatingSystem.IsWindows() && (uint)e.HResult == 0x80070005;

    /// <summary>Violations of sharing and of locks.</summary>
    internal static bool IsInUse(Exception e) => (uint)e.HResult is 0x80070020 or 0x80070021
        || e is IOException && !OperatingSystem.IsWindows() && e.HResult == (OperatingSystem.IsMacOS() ? 35 : 11); // EWOULDBLOCK
}

/// <summary>Its message is for the learner, who can close the other program.</summary>
public sealed class FileInUseException(string path, Exception inner) : IOException($"“{Path.GetFileName(path)}”正在被其他程序使用，或者不能写入", inner);
