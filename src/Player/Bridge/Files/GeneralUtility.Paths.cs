using System.Globalization;
using Engine.Base;
using Engine.Files;
using Player.Bridge;

namespace Farweave;

/// <summary>Where the files of the bridge lie, and how they are written and read.</summary>
public static partial class GeneralUtility
{
    /// <summary>The path below the folder that the type means, with "/" between its parts; an absolute one as it is.</summary>
    public static string GetTargetFilePath(DirType dirType, string? pathInDir) =>
        dirType == DirType.Absolute ? pathInDir ?? "" : Path.Combine(Root(dirType), pathInDir ?? "").Replace('\\', '/');

    public static string GetTargetDirPath(DirType dirType, string? middlePath) => GetTargetDirPath(dirType, middlePath, null);

    public static string GetTargetDirPath(DirType dirType, string? middlePath, string? nameWithoutExt) => Path.Combine(Root(dirType), middlePath ?? "", nameWithoutExt ?? "");

    /// <summary>A file's path in a folder. A name with the time or a number is one that no file there has.</summary>
    public static string GetTargetFilePath(string? targetDirPath, string? nameWithoutExt, SuffixType suffixType, string? extNameWithDot)
    {
        var (folder, name, ending) = (targetDirPath ?? "", nameWithoutExt ?? "", extNameWithDot ?? "");
        if (ending.Length > 0 && ending[0] != '.') ending = "." + ending;
        string At(string suffix) => Path.Combine(folder, name + suffix + ending).Replace('\\', '/');
        if (suffixType == SuffixType.None) return At("");
        if (suffixType == SuffixType.Number) return At("_" + NextNumber(folder, name, ending));
        for (var time = DateTime.Now; ; time = time.AddMilliseconds(1))
            if (At(time.ToString("_yyyyMMddHHmmssfff", CultureInfo.InvariantCulture)) is var path && !Disk.Exists(path)) return path;
    }

    /// <summary>
    /// Where a path leads that an author, a value or a text names. It may come from a device or from a model's answer, so one
    /// that leads out of its folder leads nowhere.
    /// </summary>
    /// <returns>None, which is logged, if the path leads out of its folder.</returns>
    internal static string? Locate(Engine.Scenes.Component asking, DirType dirType, string? path)
    {
        path ??= "";
        if (dirType == DirType.Absolute) return Reach.Place(asking, path) is var told && Reach.MayTouch(asking, told) ? told : null;
        if (Address.Inside(path) is { } inside) return Reach.Place(asking, Path.Combine(RootFor(asking, dirType), inside).Replace('\\', '/')) is var place && Reach.MayTouch(asking, place) ? place : null;
        Log.Warn($"{asking.Owner.Name} 的 {asking.GetType().Name} 路径超出了根目录，已忽略: {path}", asking);
        return null;
    }

    /// <summary>The folder that the type means to a component: the resource it belongs to may have one of its own.</summary>
    internal static string RootFor(Engine.Scenes.Component asking, DirType dirType) =>
        dirType == DirType.MainSourcePath && asking.Owner.GetAbove<FarweaveSrc>()?.GetMainDirPath() is { Length: > 0 } own ? own : Root(dirType);

    public static void EnsureParentDirectoryExists(string filePath)
    {
        if (Path.GetDirectoryName(filePath) is { Length: > 0 } folder) MakeFolder(folder);
    }

    private static void MakeFolder(string folder) => Directory.CreateDirectory(Disk.PlaceToWrite(folder));

    /// <summary>Makes a folder for what a scene puts out, unless it is there. Whoever needs it first makes it: an output, or what shows its files.</summary>
    internal static void MakeOutFolder(string folder)
    {
        if (Directory.Exists(Disk.PlaceToWrite(folder))) return;
        MakeFolder(folder);
        var sign = SignIn(folder);
        File.WriteAllText(sign, "");
        if (OperatingSystem.IsWindows()) File.SetAttributes(sign, FileAttributes.Hidden);
    }

    internal static bool IsOutFolder(string folder) => File.Exists(SignIn(folder));

    /// <summary>In a folder that a scene has made for what it puts out, this file says so.</summary>
    private static string SignIn(string folder) => Path.Combine(Disk.PlaceToWrite(folder), ".output");

    /// <summary>An address that requests take: a path becomes that of a local file.</summary>
    public static string ToRequestUri(string? pathOrUrl)
    {
        if (string.IsNullOrEmpty(pathOrUrl) || pathOrUrl.Contains("://")) return pathOrUrl ?? "";
        try { return "file://" + (Address.IsAbsolute(pathOrUrl) ? pathOrUrl : Path.GetFullPath(pathOrUrl)).Replace('\\', '/'); }
        catch (Exception e) when (e is ArgumentException or NotSupportedException or PathTooLongException) { return pathOrUrl; }
    }

    private static string Root(DirType dirType) => dirType switch
    {
        DirType.AppPersistantPath => Folders.Persistent,
        DirType.AppRootPath => Folders.Application,
        DirType.Desktop => Path.Combine(Folders.Desktop, Folders.ProductName),
        DirType.Document => Path.Combine(Folders.Documents, Folders.ProductName),
        DirType.Absolute => "",
        _ => Folders.Resources,
    };

    /// <summary>The number behind the highest one that a file of this name has; a file without any counts as the first.</summary>
    private static long NextNumber(string folder, string name, string ending)
    {
        var next = 1L;
        foreach (var file in Disk.Names(folder))
        {
            if (file.Equals(name + ending, StringComparison.OrdinalIgnoreCase)) next = Math.Max(next, 2);
            if (file.Length <= name.Length + 1 + ending.Length || !file.StartsWith(name + "_", StringComparison.OrdinalIgnoreCase) || !file.EndsWith(ending, StringComparison.OrdinalIgnoreCase)) continue;
            if (int.TryParse(file.AsSpan(name.Length + 1, file.Length - name.Length - 1 - ending.Length), NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var number)) next = Math.Max(next, number + 1L);
        }
        return next;
    }
}
