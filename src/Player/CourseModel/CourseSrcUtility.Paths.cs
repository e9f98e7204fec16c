using Engine.Base;
using Engine.Files;
using Player.Core;
using RARadiz;

namespace Player.CourseModel;

public sealed partial class CourseSrcUtility
{
    public static PathType ParsePathType(string path)
    {
        if (path.StartsWith("http", StringComparison.Ordinal)) return PathType.HTTPPath;
        if (path.StartsWith("[VLVR]", StringComparison.Ordinal)) return PathType.VLVRPath;
        if (path.Length > 1 && path[1] == ':') return PathType.WindowsLocalPath;
        if (path.StartsWith("/storage/emulated/", StringComparison.Ordinal)) return PathType.AndroidLocalPath;
        if (!path.StartsWith('/'))
            return SystemSetting.curOSNum == OSNum.Windows && path.Length > 0 && Disk.Exists(Address.Join(Folders.Resources, path)) ? PathType.VLVRStreamingPath : PathType.RelativePath;
        return SystemSetting.curOSNum switch
        {
            OSNum.MacOS => PathType.MacOSLocalPath,
            OSNum.IOS => PathType.IOSLocalPath,
            OSNum.Linux => PathType.LinuxLocalPath,
            _ => PathType.AndroidLocalPath,
        };
    }

    /// <summary>Whether a path can be opened on this system.</summary>
    public static bool IsEffectiveSrcPath(string path) => ParsePathType(path) switch
    {
        PathType.WindowsLocalPath => SystemSetting.curOSNum == OSNum.Windows,
        PathType.AndroidLocalPath => SystemSetting.curOSNum == OSNum.Android,
        PathType.IOSLocalPath => SystemSetting.curOSNum == OSNum.IOS,
        PathType.MacOSLocalPath => SystemSetting.curOSNum == OSNum.MacOS,
        PathType.LinuxLocalPath => SystemSetting.curOSNum == OSNum.Linux,
        PathType.WebGLLocalPath => false,
        _ => true,
    };

    /// <summary>The folder that a course's relative addresses start from.</summary>
    public static string GetUrlPrefix(string url)
    {
        var folder = Address.Parent(url);
        if (Address.IsContent(url))
        {
            if (Platform.IsSystemFolder(Address.Name(folder))) folder = Address.Parent(folder);
            return IsTypeFolder(Address.Name(folder)) ? Address.Parent(folder) : folder;
        }
        return IsBundleSrc(url) && !GeneralUtility.IsBundleSrcTagUrl(url) ? Address.Parent(Address.Parent(folder)) : folder;
    }

    /// <summary>Whether a folder's name is a tag such as "[struct]".</summary>
    public static bool IsTypeFolder(string name) => ResourceKind.OfTag(name.ToLowerInvariant())?.Tag.Length == name.Length;
}
