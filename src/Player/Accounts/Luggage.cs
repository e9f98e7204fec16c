using System.Xml;
using Player.Core;
using Player.CourseModel;
using RARadiz;

namespace Player.Accounts;

/// <summary>The files that go to the cloud drive with one of them: a page takes the whole folder around it, a bundle its builds.</summary>
internal sealed class Luggage
{
    private const int Megabyte = 1 << 20, LargestFile = 150;

    private readonly string path;
    private string objection = "";
    private long bytes;
    private string[] left = [];

    /// <summary>Looks at every file: for large folders that takes a while.</summary>
    public Luggage(string path)
    {
        this.path = path;
        if (!File.Exists(path)) objection = "这台电脑上没有该文件，";
        else if (CourseSrcUtility.IsBundleSrc(path))
        {
            var root = GeneralUtility.GetBundleSrcRootFolderPath(path);
            if (HTTPUtility.BuildsOf(root, Path.GetFileName(path)).Count == 0) objection = "没有找到该资源任何平台的文件，";
            else TakeBuilds(root);
        }
        else if (Belongings.IsPage(path)) TakeFolder(Path.GetDirectoryName(path)!);
        else
        {
            Take([path]);
            if (Belongings.MayHave(path)) left = NamesOf(path);
        }
    }

    private Luggage() => path = "";

    public static Luggage OfFolder(string folder)
    {
        var made = new Luggage();
        made.TakeFolder(folder);
        return made;
    }

    public int Count { get; private set; }

    /// <summary>Counted whole, file by file.</summary>
    public long Megabytes { get; private set; }

    public bool HasLargeFile { get; private set; }

    /// <summary>What cannot be read and stays here.</summary>
    public List<string> ClosedFolders { get; } = [];

    /// <summary>Why it may not go to the drive; empty if it may.</summary>
    /// <param name="room">Megabytes.</param>
    public string ObjectionFor(long room) =>
        objection.Length > 0 ? objection
        : HasLargeFile ? "服务器仅允许单个文件150M以内单个文件上传。"
        : Megabytes > room ? "您的云平台可用空间不足。" : "";

    /// <summary>What a learner may not expect of it; empty if there is nothing of the kind.</summary>
    public string Surprise => string.Join('\n', Surprises());

    private IEnumerable<string> Surprises()
    {
        if (ResourceKind.OfAddress(path).Class is null) yield return $"播放器打不开“{Path.GetFileName(path)}”，它只能存放在云盘里。";
        if (left.Length > 0) yield return $"只上传“{Path.GetFileName(path)}”本身。它用到的“{string.Join("”“", left.Take(3))}”{(left.Length > 3 ? $"等 {left.Length} 项" : "")}留在这台电脑上，在别处打开时会缺少。";
        if (!Belongings.IsPage(path)) yield break;
        if (Count > 1) yield return $"网页会带上它所在的整个文件夹：共 {Count} 个文件，{(bytes < Megabyte ? "不到 1" : $"{bytes / Megabyte}")} MB。";
        if (ClosedFolders.Count > 0) yield return $"其中的文件夹“{string.Join("”“", ClosedFolders.Take(3).Select(Path.GetFileName))}”{(ClosedFolders.Count > 3 ? $"等 {ClosedFolders.Count} 个" : "")}无法读取，不会上传。";
    }

    private static string[] NamesOf(string path)
    {
        try { return [.. new Belongings(path).Names]; }
        // It may go to the drive all the same.
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or XmlException) { return []; }
    }

    private void TakeBuilds(string root)
    {
        try { Take(Directory.GetDirectories(root).Append(root).SelectMany(Directory.GetFiles)); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { objection = $"文件夹“{Path.GetFileName(root)}”无法读取，"; }
    }

    private void TakeFolder(string folder) => Take(HTTPUtility.FilesBelow(folder, "", ClosedFolders.Add).Select(part => part.File));

    private void Take(IEnumerable<string> files)
    {
        foreach (var file in files)
        {
            try
            {
                using var stream = File.OpenRead(file);
                Count++;
                bytes += stream.Length;
                Megabytes += stream.Length / Megabyte;
                HasLargeFile |= stream.Length / Megabyte > LargestFile;
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                if (objection.Length == 0) objection = $"“{Path.GetFileName(file)}”无法读取，可能正被其他程序使用，";
            }
        }
    }
}
