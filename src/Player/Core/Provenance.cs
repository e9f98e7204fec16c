using Engine.Files;
using Engine.Net;

namespace Player.Core;

/// <summary>Where a resource comes from decides what it may do.</summary>
public static class Provenance
{
    /// <summary>Whether it came with the installation, or lies on one of the servers that the settings name.</summary>
    public static bool IsKnown(string address)
    {
        var installation = Installation.Current;
        if (WebAddress.IsWeb(address)) return ((string[])[installation.StaticRoot, installation.CourseRoot, installation.RequestRoot]).Any(root => WebAddress.IsSameServer(root, address));
        return IsIn(Folders.Application, Path.GetFullPath(address));
    }

    /// <summary>Whether an author has it before him as it lies in his folder: the one with which he started the program, or one beside it.</summary>
    public static bool IsAuthors(string address) => Launch.Current.AuthorsFolder is { Length: > 0 } own && address.Length > 0 && !WebAddress.IsWeb(address)
        && Path.GetDirectoryName(Path.TrimEndingDirectorySeparator(Path.GetFullPath(address))) == Path.GetDirectoryName(own);

    private static bool IsIn(string folder, string path) => path.StartsWith(folder + Path.DirectorySeparatorChar, OperatingSystem.IsWindows() ? StringComparison.OrdinalIgnoreCase : StringComparison.Ordinal);
}
