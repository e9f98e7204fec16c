using System.Collections.Concurrent;
using Engine.Base;
using Engine.Files;
using Engine.Net;

namespace Player.Core;

/// <summary>Where a resource comes from decides what it may do.</summary>
public static class Provenance
{
    /// <summary>Whether it came with the installation, or lies on one of the servers that the settings name. What a learner keeps there in his drive is only his own.</summary>
    public static bool IsKnown(string address)
    {
        if (!WebAddress.IsWeb(address)) return Owners.Of<Places>().Installed.GetOrAdd(WebAddress.LocalPath(address), static path => IsInstalled(path));
        var servers = Installation.Current;
        return Owners.Of<Places>().Served.GetOrAdd((address, servers.StaticRoot, servers.CourseRoot, servers.RequestRoot, SignedInUser.Current.Shown.Account),
            static place => IsOnServers(place.Address) && DriveOf(place.Address) is var owner && (owner is null || owner.Length > 0 && owner == place.Account));
    }

    /// <summary>Whether what is sent there goes to a server that the settings name.</summary>
    public static bool IsServer(string address) => IsOnServers(address) || WebAddress.IsSameServer(Installation.Current.ModelRoot, AsWeb(address));

    /// <summary>Whose drive on the school's server an address leads into; none if it leads into no drive, empty if into all of them.</summary>
    public static string? DriveOf(string address)
    {
        if (WayOf(address) is not { } way) return null;
        var drives = way.FindIndex(static part => part.Equals(Drives, StringComparison.OrdinalIgnoreCase));
        return drives < 0 ? null : way.ElementAtOrDefault(drives + 1) ?? "";
    }

    /// <summary>The folders that an address passes on its server, and what it leads to there; none if it is no address.</summary>
    private static List<string>? WayOf(string address)
    {
        if (!Uri.TryCreate(address.Replace('\\', '/'), UriKind.Absolute, out var uri)) return null;
        // Servers read "%56LSpace", "a/../VLSpace" and "//VLSpace" as the same folder, and some take small letters for large ones.
        var path = uri.AbsolutePath;
        for (var before = ""; path != before;) (before, path) = (path, Uri.UnescapeDataString(path));
        var way = new List<string>();
        foreach (var part in path.Split('/', '\\'))
            if (part == "..") way.RemoveRange(Math.Max(0, way.Count - 1), Math.Min(1, way.Count));
            else if (part.Trim() is not ("" or ".")) way.Add(part.Trim());
        return way;
    }

    /// <summary>The folder for what lessons write, below each of those that they can name.</summary>
    public const string Output = "FarweaveOut";

    /// <summary>Where archives of questions are unpacked, with whatever else is in them.</summary>
    public const string Unpacked = "QuizTemp";

    /// <summary>They lie in the program's folder, but what is in them came from anywhere: the last one is for copies of what servers have.</summary>
    private static readonly string[] Foreign = [Output, Unpacked, "SrcCache"];

    /// <summary>
    /// A part of a path would be looked for where the program happens to work, a link leads elsewhere, and what lessons have
    /// written or brought is theirs.
    /// </summary>
    private static bool IsInstalled(string path)
    {
        // Another machine is not even asked whether something is there.
        if (!Path.IsPathFullyQualified(path) || !Path.GetPathRoot(path)!.Equals(Path.GetPathRoot(Folders.Application), StringComparison.OrdinalIgnoreCase)) return false;
        try
        {
            var (program, whole) = (Disk.Real(Folders.Application), Disk.Real(path));
            // Windows has further names for a folder: "FARWEA~1", and "FarweaveOut::$INDEX_ALLOCATION".
            return IsIn(program, whole) && !whole[program.Length..].Split(Path.DirectorySeparatorChar).Any(static part => Foreign.Contains(part, StringComparer.OrdinalIgnoreCase) || part.AsSpan().ContainsAny('~', ':'));
        }
        catch (Exception e) when (e is ArgumentException or IOException or NotSupportedException or UnauthorizedAccessException) { return false; }
    }

    /// <summary>Every message of a lesson asks where it is from, and the program may lie on a share.</summary>
    private sealed class Places
    {
        public readonly ConcurrentDictionary<string, bool> Installed = [], Authors = [];

        /// <summary>The answer changes with the settings and with whoever is signed in.</summary>
        public readonly ConcurrentDictionary<(string Address, string Files, string Courses, string Requests, string Account), bool> Served = [];
    }

    private const string Drives = "VLSpace";

    private static bool IsOnServers(string address)
    {
        var installation = Installation.Current;
        return ((string[])[installation.StaticRoot, installation.CourseRoot, installation.RequestRoot]).Any(root => WebAddress.IsSameServer(root, AsWeb(address)) && IsBelow(root, address));
    }

    /// <summary>A school may have no more than a folder of a machine that serves others as well.</summary>
    private static bool IsBelow(string root, string address) => WayOf(root) is { } own && WayOf(address) is { } way && way.Take(own.Count).SequenceEqual(own);

    /// <summary>A service that talks on stands at the same place as one that answers once.</summary>
    private static string AsWeb(string address) => address.StartsWith("ws", StringComparison.OrdinalIgnoreCase) ? "http" + address[2..] : address;

    /// <summary>Whether a resource may do all that it is wired for. What has no origin is the program's own.</summary>
    public static bool IsTrusted(string origin) => origin.Length == 0 || IsKnown(origin) || IsAuthors(origin);

    /// <summary>
    /// Whether an author has it before him as it lies in his folder: the one with which he started the program, or one beside it,
    /// or one with which he has started it before. A packed lesson there may have come from anybody.
    /// </summary>
    public static bool IsAuthors(string address) => address.Length > 0 && !WebAddress.IsWeb(address)
        && Path.TrimEndingDirectorySeparator(Path.GetFullPath(WebAddress.LocalPath(address))) is var whole
        && (Launch.Current.AuthorsFolder is { Length: > 0 } own && (whole == own || Path.GetDirectoryName(whole) == Path.GetDirectoryName(own) && !File.Exists(whole))
            || Owners.Of<Places>().Authors.GetOrAdd(whole, static folder => Authorship.IsHis(folder)));

    private static bool IsIn(string folder, string path) => path.StartsWith(folder + Path.DirectorySeparatorChar, OperatingSystem.IsWindows() ? StringComparison.OrdinalIgnoreCase : StringComparison.Ordinal);
}
