using System.Text.RegularExpressions;
using Engine.Base;
using Engine.Files;
using Engine.Scenes;
using Farweave;

namespace Player.Bridge;

/// <summary>What a companion's name ends with behind that of the entry, and the part of the item that shows it.</summary>
public sealed class SuffixToGameObjectPair
{
    public string suffixString = "";

    /// <summary>The path of the part inside the item; without one the item itself.</summary>
    public string targetObjectPathInTargetItemTransform = "";
}

/// <summary>Makes an item for every entry of a folder. A click on one hands its path on.</summary>
public abstract class FwvFolderToClickableContent : FarWeaveBase
{
    public DirType targetDirType;
    public string parentFolderUrlInDirector = "";
    public SuffixToGameObjectPair?[] suffixToGameObjectPairs = [];

    /// <summary>What the items stand in, and what is copied for each.</summary>
    public SceneObject? dynamicItemContainer, dynamicItemCloneSource;

    /// <summary>Makes them when the scene begins.</summary>
    public bool startAtBeginning;

    private string parentFolderFullPath = "";
    private Routine? createItemsCoroutine;

    private protected string Sign => $"[{GetType().Name}] ";

    protected override void OnStart()
    {
        base.OnStart();
        if (startAtBeginning) StartTransData();
    }

    public void StartTransDataByParentFolderPath(string? path)
    {
        parentFolderUrlInDirector = path ?? "";
        StartTransData();
    }

    public void StartTransData()
    {
        if (parentFolderUrlInDirector.Length == 0) Log.Error(Sign + "未指定 parentFolderUrlInDirector。", source: this);
        else if (dynamicItemContainer == null || dynamicItemCloneSource == null) Log.Error(Sign + "未指定 dynamicItemContainer 或 dynamicItemCloneSource。", source: this);
        else if (GeneralUtility.Locate(this, targetDirType, parentFolderUrlInDirector) is { } path)
        {
            parentFolderFullPath = path.Replace('\\', '/');
            Log.Info($"{Sign}parentFolderFullPath: {parentFolderFullPath}", this);
            if (Directory.Exists(Disk.Find(parentFolderFullPath))) Build(dynamicItemContainer, dynamicItemCloneSource);
            else Log.Error($"{Sign}父文件夹不存在: {parentFolderFullPath}", source: this);
        }
    }

    /// <summary>The names of the entries, or none if they cannot be read.</summary>
    private protected abstract string[] Names(string folder);

    private protected abstract string CannotRead { get; }

    private protected abstract string Nothing { get; }

    /// <summary>The file beside or of an entry that a pair shows; none where the pair does not count.</summary>
    private protected abstract string? FileOf(string entry, string suffix);

    private protected void Trans(SceneObject? item, SceneEvent driven, string operation)
    {
        if (item == null) return;
        var folder = parentFolderUrlInDirector.TrimEnd('/', '\\');
        var path = parentFolderUrlInDirector.Length == 0 ? item.Name : $"{folder}/{item.Name}";
        Log.Info($"{Sign}{operation}: {path}", this);
        DriveEventWithString(driven, path, ref transferring);
    }

    private void Build(SceneObject container, SceneObject template)
    {
        string[] names;
        GeneralUtility.FinishWriting();
        try { names = Names(parentFolderFullPath); }
        catch (Exception e)
        {
            Log.Error($"{Sign}{CannotRead}: {e.Message}", source: this);
            return;
        }
        StopRoutine(createItemsCoroutine);
        foreach (var child in container.Children.ToArray())
            if (child != template) child.Destroy();
        if (names.Length == 0) Log.Warn($"{Sign}{Nothing}: {parentFolderFullPath}", this);
        else createItemsCoroutine = StartRoutine(Make(names, container, template));
    }

    private IEnumerator<IWait?> Make(string[] names, SceneObject container, SceneObject template)
    {
        foreach (var name in names)
        {
            var item = template.Copy(container);
            item.Name = name;
            item.Active = true;
            if (suffixToGameObjectPairs.Length == 0) yield return null;
            foreach (var pair in suffixToGameObjectPairs)
            {
                if (pair is null || FileOf(name, pair.suffixString) is not { } file || item == null) continue;
                var target = pair.targetObjectPathInTargetItemTransform.Length == 0 ? item : item.Find(pair.targetObjectPathInTargetItemTransform);
                if (target == null)
                {
                    Log.Error($"{Sign}条目内未找到显示物体: {pair.targetObjectPathInTargetItemTransform}", source: this);
                    continue;
                }
                var path = Address.Join(parentFolderFullPath, file);
                if (!Reach.MayTouch(this, path)) continue;
                target.Active = true;
                yield return Wait.For(GeneralUtility.LoadExtendSrcs(this, path, target, null, problem => Log.Error(problem, source: this)));
            }
        }
    }
}

/// <summary>An item for every file, but for the companions of others.</summary>
public sealed class FwvSubFilesToClickableContent : FwvFolderToClickableContent
{
    /// <summary>A regular expression that some part of the name must meet.</summary>
    public string targetFileNameFormat = "";
    public SceneEvent drivingEventByFilePathOfDynamicItem = new();

    private protected override string CannotRead => "读取文件列表失败";
    private protected override string Nothing => "未找到可用于生成条目的文件";

    public void TransFilePath(SceneObject? item) => Trans(item, drivingEventByFilePathOfDynamicItem, "TransFilePath");

    private protected override string[] Names(string folder)
    {
        Regex? format = null;
        try { if (targetFileNameFormat.Length > 0) format = new(targetFileNameFormat, RegexOptions.None, TimeSpan.FromSeconds(1)); }
        catch (ArgumentException e) { Log.Error($"{Sign}targetFileNameFormat 不是合法正则: {targetFileNameFormat} / {e.Message}", source: this); }
        return [.. Disk.Names(folder).Where(name => format?.IsMatch(name) != false && !IsOfSystem(name) && !IsCompanion(name))];
    }

    private protected override string? FileOf(string entry, string suffix) => suffix.Length == 0 ? entry : Address.NameWithoutEnding(entry) + suffix;

    private static bool IsOfSystem(string name) => name.EndsWith(".meta", StringComparison.OrdinalIgnoreCase)
        || name.Equals("Thumbs.db", StringComparison.OrdinalIgnoreCase) || name.Equals(".DS_Store", StringComparison.OrdinalIgnoreCase);

    private bool IsCompanion(string name) =>
        Array.Exists(suffixToGameObjectPairs, pair => pair is { suffixString.Length: > 0 } && name.EndsWith(pair.suffixString, StringComparison.OrdinalIgnoreCase));
}

/// <summary>An item for every folder, with files that lie beside the folder and are named after it.</summary>
public sealed class FwvSubFoldersToClickableContent : FwvFolderToClickableContent
{
    public SceneEvent drivingEventByFolderPathOfDynamicItem = new();

    private protected override string CannotRead => "读取子文件夹失败";
    private protected override string Nothing => "未找到子文件夹";

    public void TransFolderPath(SceneObject? item) => Trans(item, drivingEventByFolderPathOfDynamicItem, "TransFolderPath");

    private protected override string[] Names(string folder) => Disk.Names(folder, folders: true);

    private protected override string? FileOf(string entry, string suffix) => suffix.Length == 0 ? null : entry + suffix;
}
