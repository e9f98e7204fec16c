using Engine.Base;
using Engine.Files;
using Player.Core;
using Player.CourseModel;

namespace Player.Courses;

/// <summary>How a course names a file that its author has chosen.</summary>
internal static class ChosenFile
{
    private static readonly string[] BundleEndings = [".qvw", ".sani", ".iani", ".struct", ".gtf"];

    /// <summary>Teachers add files of their own machine; others prepare what will lie in the school's library.</summary>
    public static bool WithWholePath => SystemSetting.curUserType == UserType.Teacher;

    /// <summary>Whether what is added now belongs to the school.</summary>
    public static bool IsOfSchool => SystemSetting.curUserType is UserType.God or UserType.Developer;

    /// <summary>The path from the program's data folder on, whether the file is installed or the learner's; none if it lies elsewhere.</summary>
    public static string? InData(string path) => Within(Folders.Resources, path) ?? Within(Folders.Overlay, path);

    /// <summary>The path from a folder on, with "/" between the names; none if it does not lie there.</summary>
    public static string? Within(string folder, string path)
    {
        var way = Path.GetRelativePath(folder, path).Replace('\\', '/');
        return way is "." || way.StartsWith("..", StringComparison.Ordinal) || Path.IsPathRooted(way) ? null : way;
    }

    /// <summary>The same for the copy of a file that lies elsewhere, or lay there: whoever hands a course on puts all that belongs to it beside it.</summary>
    public static string? CopyWithin(string folder, string path)
    {
        var names = path.Split(['/', '\\'], StringSplitOptions.RemoveEmptyEntries);
        // The longest way that is there: two subjects may have a picture of one name.
        for (var first = 1; first < names.Length; first++)
            if (Path.Combine(folder, string.Join('/', names[first..])) is var copy && Path.Exists(copy) && Within(folder, copy) is { } way)
                return Disk.Find(path) is { } original && File.Exists(original) && new FileInfo(original).Length != new FileInfo(copy).Length ? null : way;
        return null;
    }

    /// <param name="whole">Outside the data folder: the whole path, or the names of the folders for course, chapter and subject.</param>
    public static string GetGeneralSrcUrlByFile(string file, bool whole)
    {
        if (InData(file) is { } way)
        {
            Log.Info("程序内部的资源添加，直接减去根目录即可" + way);
            return way;
        }
        if (whole)
        {
            Log.Info("使用完整的绝对路径，一般给用户自行添加本地资源的时候使用");
            return file;
        }
        Log.Info("非自身资源库添加的，又不使用完整绝对路径的，则自动向上索引三级文件夹，课程、章、节");
        // Above a bundle lie its own folder and that of its system as well.
        return EndOf(file, BundleEndings.Contains(Path.GetExtension(file)) ? 6 : 4);
    }

    public static string GetBundleSrcUrlByDirector(string folder, bool whole)
    {
        if (InData(folder) is { } way)
        {
            Log.Info("程序内部的资源添加，直接减去根目录即可" + way);
            return way;
        }
        var windows = Path.Combine(folder, "Windows");
        if (!Directory.Exists(windows))
        {
            Log.Info("Bundle文件地址不合法，bundle文件夹下根本不存在Windows文件夹");
            return folder;
        }
        var bundle = Disk.Names(windows).Order(NaturalFileComparer.Instance).FirstOrDefault(name => Path.GetExtension(name) is ".interani" || BundleEndings.Contains(Path.GetExtension(name)));
        return bundle is null ? folder : whole ? $"{folder}/Windows/{bundle}" : EndOf(Path.Combine(windows, bundle), 6);
    }

    /// <summary>What other programs keep beside an open file is none.</summary>
    public static bool IsSrc(string path) => !IsPassing(path) && ResourceKind.OfAddress(path).IsKnown;

    /// <summary>Whether a folder holds what the tour beside it shows: it is called after that, and has to stay there.</summary>
    public static bool IsOfTour(string folder) => ResourceKind.Of(SrcType.Pano) is { FilesFolder: var ending, Endings: [var tour, ..] }
        && folder.EndsWith(ending, StringComparison.OrdinalIgnoreCase) && Disk.Find(folder[..^ending.Length] + tour) is not null;

    /// <summary>Names files that the player cannot open.</summary>
    public static string Unusable(IReadOnlyList<string> files) => $"{files.Count} 个文件不能使用：{Names(files)}";

    /// <summary>The first names, as many as fit into a line.</summary>
    public static string Names(IReadOnlyList<string> files)
    {
        const int letters = 16, most = 24;
        var (names, shown) = (Path.GetFileName(files[0]), 1);
        if (names.Length > most) return names[..letters] + "…" + Path.GetExtension(names) + (files.Count > 1 ? " …" : "");
        while (shown < files.Count && names.Length + Path.GetFileName(files[shown]).Length < letters) names += "、" + Path.GetFileName(files[shown++]);
        return shown < files.Count ? names + " …" : names;
    }

    public static bool IsPassing(string path) => Path.GetFileName(path) is var name && (name.StartsWith("~$", StringComparison.Ordinal) || name.StartsWith('.') || name is "Thumbs.db" or "desktop.ini");

    /// <summary>The last names of a path, fewer if it has no more.</summary>
    public static string EndOf(string path, int count)
    {
        var names = path.Split(['/', '\\'], StringSplitOptions.RemoveEmptyEntries);
        return string.Join(Path.DirectorySeparatorChar, names[^Math.Min(count, names.Length)..]);
    }
}
