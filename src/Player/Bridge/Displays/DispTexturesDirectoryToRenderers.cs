using Engine.Files;
using Engine.Rendering;
using Engine.Scenes;
using Farweave;

namespace Player.Bridge;

/// <summary>Which pictures of a folder are shown, by the time at which they were made.</summary>
public enum FileFilterSortType
{
    RandomAfterLatest1, RandomAfterLatest2, RandomAfterLatest3,
    RandomAfterEarliest1, RandomAfterEarliest2, RandomAfterEarliest3,
    Random, FromLatestToEarly, FromEarliestToLate,
}

/// <summary>Shows pictures of a folder, such as those that an output writes.</summary>
public sealed class DispTexturesDirectoryToRenderers : DispTexturesToRenderers
{
    private static readonly string[] ImageExtensions = [".png", ".jpg", ".jpeg"];

    public DirType outDirType;

    /// <summary>The folder below that of the type: that of the output which writes the pictures.</summary>
    public string middlePath = "FarweaveOut";
    public FileFilterSortType fileFilterType;

    /// <summary>The places in order; without any, all on its object and below.</summary>
    public Renderer?[] target = [];

    /// <summary>Shows them when the scene begins.</summary>
    public bool showAtStart;

    private string targetDirFullPath = "";
    private bool isReady;
    private List<FileEntry> targetTexPath = [];
    private readonly Dictionary<FileEntry, Texture> pathToTexture = [];

    /// <summary>A file as it was written then: written again it is another one.</summary>
    private readonly record struct FileEntry(string Path, DateTime CreationTime, DateTime Written);

    protected override void OnStart()
    {
        GetReady();
        if (showAtStart && !lockIn) Show();
    }

    public void Show()
    {
        GetReady();
        if (IsBusy(Show)) return;
        if (targetDirFullPath.Length == 0) Resolve();
        if (targetDirFullPath.Length == 0 || !Directory.Exists(Disk.Find(targetDirFullPath)))
        {
            WarnOfObject(" 的目标目录无效: " + targetDirFullPath);
            return;
        }
        OnStartShow();
        targetTexPath = Choose(Files());
        Begin(Load());
    }

    /// <summary>A value may come before the scene has begun.</summary>
    private void GetReady()
    {
        if (isReady) return;
        isReady = true;
        HasSlots(target, "target Renderer");
        Resolve();
    }

    private protected override void Released(Texture texture)
    {
        foreach (var (file, shown) in pathToTexture)
            if (ReferenceEquals(shown, texture)) pathToTexture.Remove(file);
    }

    private void Resolve()
    {
        targetDirFullPath = GeneralUtility.Locate(this, outDirType, middlePath) ?? "";
        if (targetDirFullPath.Length == 0) return;
        try { GeneralUtility.MakeOutFolder(targetDirFullPath); }
        catch (Exception e) { WarnOfObject($" 的目标目录无效: {targetDirFullPath} — {e.Message}"); }
    }

    private List<FileEntry> Files()
    {
        GeneralUtility.FinishWriting();
        try
        {
            return [.. Disk.Names(targetDirFullPath).Where(static name => ImageExtensions.Any(ending => name.EndsWith(ending, StringComparison.OrdinalIgnoreCase))).Select(name =>
            {
                var path = Address.Join(targetDirFullPath, name);
                var file = new FileInfo(Disk.Find(path) ?? path);
                return new FileEntry(path, file.Exists ? file.CreationTimeUtc : DateTime.MinValue, file.Exists ? file.LastWriteTimeUtc : DateTime.MinValue);
            })];
        }
        catch (Exception e)
        {
            WarnOfObject($"读取目录失败: {targetDirFullPath} — {e.Message}");
            return [];
        }
    }

    private List<FileEntry> Choose(List<FileEntry> files)
    {
        var type = fileFilterType;
        var isSorted = type is FileFilterSortType.FromLatestToEarly or FileFilterSortType.FromEarliestToLate;
        var pinned = isSorted ? files.Count : type <= FileFilterSortType.RandomAfterEarliest3 ? (int)type % 3 + 1 : 0;
        var latestFirst = type is <= FileFilterSortType.RandomAfterLatest3 or FileFilterSortType.FromLatestToEarly;
        var sorted = (latestFirst ? files.OrderByDescending(static file => file.CreationTime) : files.OrderBy(static file => file.CreationTime)).ToArray();
        var first = Math.Min(pinned, sorted.Length);
        Random.Shared.Shuffle(sorted.AsSpan(first));
        return [.. sorted.Take(Slots.Length)];
    }

    private protected override IEnumerator<IWait?> Load()
    {
        if (nullTextures.Length > 0)
            for (var i = targetTexPath.Count; i < Slots.Length; i++)
                if (nullTextures[Random.Shared.Next(nullTextures.Length)] is { } placeholder) Put(i, placeholder);
        for (var i = 0; i < targetTexPath.Count; i++)
        {
            var (slot, file) = (i, targetTexPath[i]);
            if (pathToTexture.TryGetValue(file, out var known)) Put(slot, known);
            else yield return Wait.For(GeneralUtility.LoadImage(this, file.Path, texture =>
            {
                pathToTexture[file] = texture;
                Own(texture);
                Put(slot, texture);
            }, problem => WarnOfObject($" 加载图片失败: {file.Path} — {problem}")));
            yield return null;
        }
    }
}
