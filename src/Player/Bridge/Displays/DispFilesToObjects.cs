/*
 * Loads files into scene objects one at a time, found either by name endings beside a main file or
 * by names in a folder. A subclass's Show checks its settings, turns the path into a full one,
 * keeps it in a field and hands its Steps to Begin. Begin ends the running routine, fires the
 * starting event and starts the new one, which waits for each Load before it turns to the next
 * pair. The ended event comes from the last line of Steps, so a routine that is stopped early does
 * not fire it.
 */
using Engine.Base;
using Engine.Files;
using Engine.Scenes;
using Farweave;

namespace Player.Bridge;

/// <summary>Fills objects with files, one after the other. A new page takes the place of one that still loads.</summary>
public abstract class DispFilesToObjects : DisplayBase
{
    /// <summary>From where the path counts.</summary>
    public DirType targetDirType;

    /// <summary>Shows it when the scene begins.</summary>
    public bool startAtBeginning;

    private Routine? showCoroutine;

    private protected string Sign => $"[{GetType().Name}] ";

    /// <summary>The objects of all pairs.</summary>
    private protected abstract IEnumerable<SceneObject?> Targets { get; }

    public abstract void Show();

    public override void Reset()
    {
        // Stopping comes first, since a routine still running would switch its next target on
        // again after this loop.
        Stop();
        foreach (var target in Targets)
            if (target != null) target.Active = false;
    }

    protected override void OnStart()
    {
        if (startAtBeginning) Show();
    }

    private protected void Begin(IEnumerator<IWait?> steps)
    {
        // The old routine must end before the new one starts, or both would load into the same
        // targets. The starting event goes before StartRoutine, so its listeners run ahead of the
        // first load.
        Stop();
        OnStartShow();
        showCoroutine = StartRoutine(steps);
    }

    /// <summary>Loads one file into its object, which disappears where that fails.</summary>
    private protected IWait Load(string file, SceneObject target)
    {
        Log.Info($"{Sign}load: {file}", this);
        // The check decides whether the object is seen: a refused file hides it and yields a wait
        // of zero seconds, so that Steps simply goes on to the next pair. An allowed file has its
        // object switched on before loading begins.
        target.Active = Reach.MayTouch(this, file);
        if (!target.Active) return Wait.Seconds(0);
        return Wait.For(GeneralUtility.LoadExtendSrcs(this, file, target, null, problem =>
        {
            // This callback can run after the object has gone, hence the new null check.
            if (target != null) target.Active = false;
            Log.Error(problem, source: this);
        }));
    }

    private void Stop()
    {
        StopRoutine(showCoroutine);
        showCoroutine = null;
    }
}

/// <summary>What a companion's name ends with behind that of the main file, and the object that shows it; without an ending the main file itself.</summary>
public sealed class SuffixToStaticGameObjectPair
{
    public string suffixString = "";
    public SceneObject? targetGameObject;
}

/// <summary>Shows a file and those that are named after it: a film, its picture and its text.</summary>
public sealed class DispFileGroupToStaticComponentsGroup : DispFilesToObjects
{
    public string mainFileUrlInDirector = "";
    public SuffixToStaticGameObjectPair?[] suffixToGameObjectPairs = [];

    private string mainFileFullPath = "";

    private protected override IEnumerable<SceneObject?> Targets => suffixToGameObjectPairs.Select(static pair => pair?.targetGameObject);

    public void ShowByPath(string? path)
    {
        mainFileUrlInDirector = path ?? "";
        Show();
    }

    /// <summary>
    /// Only a located path reaches Begin; in the other cases no event fires and a load already
    /// under way goes on.
    /// </summary>
    public override void Show()
    {
        if (mainFileUrlInDirector.Length == 0) Log.Error(Sign + "未指定 mainFileUrlInDirector。", source: this);
        else if (suffixToGameObjectPairs.Length == 0) Log.Warn(Sign + "suffixToGameObjectPairs 为空，无需加载。", this);
        else if (GeneralUtility.Locate(this, targetDirType, mainFileUrlInDirector) is { } path)
        {
            // Set before Begin, because the body of an iterator runs only once it is stepped and
            // reads the field then.
            mainFileFullPath = path.Replace('\\', '/');
            Log.Info($"{Sign}mainFileFullPath: {mainFileFullPath}", this);
            Begin(Steps());
        }
    }

    private IEnumerator<IWait?> Steps()
    {
        var parentDir = Address.Parent(mainFileFullPath);
        Log.Info($"{Sign}parentDir: {parentDir}", this);
        if (parentDir.Length == 0)
        {
            Log.Error($"{Sign}无法解析主文件所在目录: {mainFileFullPath}", source: this);
            yield break;
        }
        for (var i = 0; i < suffixToGameObjectPairs.Length; i++)
        {
            if (suffixToGameObjectPairs[i] is not { } pair) continue;
            // The suffix replaces the main file's ending, so it must bring its own: for
            // "D:/a/film.mp4", "_cover.png" gives "D:/a/film_cover.png", while an empty suffix
            // gives "film.mp4" itself.
            if (pair.targetGameObject == null) Log.Error($"{Sign}pairs[{i}] 未设置 targetGameObject（suffix={pair.suffixString}）。", source: this);
            else yield return Load(Address.Join(parentDir, pair.suffixString.Length == 0 ? Address.Name(mainFileFullPath) : Address.NameWithoutEnding(mainFileFullPath) + pair.suffixString), pair.targetGameObject);
        }
        // Tells that the list has been gone through, not that each file is shown: null pairs,
        // pairs without an object and refused files are passed over on the way.
        OnEndShow();
    }
}

/// <summary>A file of the folder and the object that shows it.</summary>
public sealed class FileNameToGameObjectPair
{
    public string fileName = "";
    public SceneObject? targetGameObject;
}

/// <summary>Shows files of a folder by their names.</summary>
public sealed class DispFolderContentToStaticComponentsGroup : DispFilesToObjects
{
    public string folderUrlInDirector = "";
    public FileNameToGameObjectPair?[] fileNameToGameObjectPairs = [];

    private string folderFullPath = "";

    private protected override IEnumerable<SceneObject?> Targets => fileNameToGameObjectPairs.Select(static pair => pair?.targetGameObject);

    public void ShowByPath(string? path)
    {
        folderUrlInDirector = path ?? "";
        Show();
    }

    public override void Show()
    {
        if (folderUrlInDirector.Length == 0) Log.Error(Sign + "未指定 folderUrlInDirector。", source: this);
        else if (fileNameToGameObjectPairs.Length == 0) Log.Warn(Sign + "fileNameToGameObjectPairs 为空，无需加载。", this);
        else if (GeneralUtility.Locate(this, targetDirType, folderUrlInDirector) is { } path)
        {
            folderFullPath = path.Replace('\\', '/');
            Log.Info($"{Sign}folderFullPath: {folderFullPath}", this);
            // Checked before the routine starts, so a missing folder gives one error and no
            // starting event.
            if (Directory.Exists(Disk.Find(folderFullPath))) Begin(Steps());
            else Log.Error($"{Sign}文件夹不存在: {folderFullPath}", source: this);
        }
    }

    private IEnumerator<IWait?> Steps()
    {
        for (var i = 0; i < fileNameToGameObjectPairs.Length; i++)
        {
            if (fileNameToGameObjectPairs[i] is not { } pair) continue;
            // The name is used whole, ending included: "a.png" in "D:/x" gives "D:/x/a.png".
            if (pair.fileName.Length == 0) Log.Error($"{Sign}pairs[{i}] 的 fileName 为空。", source: this);
            else if (pair.targetGameObject == null) Log.Error($"{Sign}pairs[{i}] 未设置 targetGameObject（fileName={pair.fileName}）。", source: this);
            else yield return Load(Address.Join(folderFullPath, pair.fileName), pair.targetGameObject);
        }
        OnEndShow();
    }
}
