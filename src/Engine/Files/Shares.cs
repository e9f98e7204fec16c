namespace Engine.Files;

/// <summary>
/// Folders of other machines as Windows names them: "\\server\share". Whoever is asked for one is sent the proof of the learner's
/// password, even if only to say that nothing is there. So those that content names are not asked, but for the ones where the
/// program or something lies that the learner has opened himself.
/// </summary>
public static class Shares
{
    private const string Kept = "Shares";

    /// <summary>Elsewhere such a path leads to this machine; a test asks as Windows does.</summary>
    internal static bool OfWindows { get; set; } = OperatingSystem.IsWindows();

    /// <summary>Whether nothing may be asked of the place to which a path or "file:" address leads.</summary>
    public static bool IsClosed(string path) => OfWindows && Of(path) is { } share
        // The preferences may lie on a share themselves, and are not read for that.
        && !IsOpen(share, [Folders.Application, Folders.Persistent, Folders.Overlay, Folders.Desktop, Folders.Documents]) && !IsOpen(share, Opened);

    /// <summary>The learner has chosen something there: what lies beside it may be asked for, also another time.</summary>
    public static void Open(string path)
    {
        if (OfWindows && Of(path) is { } share && !IsOpen(share, Opened)) Preferences.SetText(Kept, string.Join('\n', [.. Opened, @"\\" + share]));
    }

    private static string[] Opened => Preferences.GetText(Kept).Split('\n', StringSplitOptions.RemoveEmptyEntries);

    internal static bool IsOpen(string share, IEnumerable<string> known) => share.Contains('\\') && known.Any(path => string.Equals(Of(path), share, StringComparison.OrdinalIgnoreCase));

    /// <summary>The server and share that a path leads to, however it is written; none if it stays on this machine.</summary>
    internal static string? Of(string path)
    {
        path = path.TrimStart().Replace('\\', '/');
        if (path.StartsWith("file:", StringComparison.OrdinalIgnoreCase))
        {
            path = path[5..];
            var strokes = path.Length - path.TrimStart('/').Length;
            // "file:///C:/lesson" and "file:///lesson" lie here; what has more strokes is a path with two of its own.
            if (strokes == 3) return null;
        }
        var isDevice = path.StartsWith("//?/", StringComparison.Ordinal) || path.StartsWith("//./", StringComparison.Ordinal) || path.StartsWith("/??/", StringComparison.Ordinal);
        if (!isDevice && !path.StartsWith("//", StringComparison.Ordinal)) return null;
        var rest = isDevice ? path[4..] : path.TrimStart('/');
        if (rest is [_, ':', ..] && char.IsAsciiLetter(rest[0])) return null;
        // Other names of devices lead anywhere, also to servers: none of them is ever a known share.
        if (isDevice && !rest.StartsWith("UNC/", StringComparison.OrdinalIgnoreCase)) return rest.Split('/')[0];
        return string.Join('\\', (isDevice ? rest[4..] : rest).Split('/', StringSplitOptions.RemoveEmptyEntries).Take(2));
    }
}
