using Engine.Files;
using Engine.Net;
using RARadiz;

namespace Player.CourseModel;

/// <summary>Where something lies that a file of this machine lists.</summary>
internal static class Listed
{
    private const string Imports = "/Custom/";

    /// <summary>
    /// The address as it is told, if there is something. Otherwise the one beside the list: folders are moved, with all that
    /// they hold, and a course that was taken in names its files by the place that it had then.
    /// </summary>
    /// <param name="list">The address of the file that names it.</param>
    public static string Find(string address, string list)
    {
        if (address.Length == 0 || WebAddress.IsWeb(address) || Address.IsContent(address) || WebAddress.IsWeb(list) || Address.IsContent(list)) return address;
        var isWhole = Address.IsAbsolute(address);
        var told = address.Replace('\\', '/');
        // Elsewhere there may be a share that does not answer.
        if (isWhole && !told.Contains(Imports) || IsThere(address) || PlaceOf(list) is not { } file) return address;
        if (!isWhole) return Beside(Path.GetDirectoryName(file)!, told) ?? address;
        var folder = CourseSrcUtility.ImportOf(file) ?? Path.GetDirectoryName(file)!;
        for (var at = told.IndexOf(Imports, StringComparison.Ordinal); at >= 0; at = told.IndexOf(Imports, at + 1, StringComparison.Ordinal))
            if (told[(at + Imports.Length)..].Split('/', 2) is [_, var way] && Beside(folder, way) is { } found) return found;
        return address;
    }

    /// <summary>Whether a list names a file of this machine that is not there any more. To be called beside the frames.</summary>
    public static bool IsMissing(string address, string list)
    {
        address = CourseSrcUtility.ReplaceSpecialCharacter(address);
        return address.Length > 0 && address[0] != '[' && !address.Contains("://") && !ResourceKind.OfAddress(address).IsProgram && !Shares.IsClosed(address) && !IsThere(Find(address, list));
    }

    private static bool IsThere(string address) => PlaceOf(address) is not null || Disk.Exists(Address.Resolve(Folders.Resources, address));

    /// <summary>Courses are the learner's or the program's.</summary>
    private static string? PlaceOf(string address) => Disk.Find(GeneralUtility.GetTotalUrl(address, inStreamingAssets: false)) ?? Disk.Find(GeneralUtility.GetTotalUrl(address, inStreamingAssets: true));

    private static string? Beside(string folder, string way) => Address.Join(folder.Replace('\\', '/'), way) is var place && Disk.Exists(place) ? place : null;
}
