using Engine.Base;
using Engine.Content;
using Engine.Scenes;
using Farweave;

namespace Player.Bridge;

/// <summary>Hands on the text of a file, or one that came with the scene.</summary>
public sealed class FwvTxtFileToString : FarWeaveBase
{
    /// <summary>Where it is set, no file is read.</summary>
    public TextAsset? txtAsset;
    public DirType directoryType;
    public string pathInDir = "";
    internal string targetFileFullPath = "";
    public SceneEvent drivingEventByString = new();
    public bool startAtBeginning;

    public string PathInDir
    {
        get => pathInDir;
        set
        {
            pathInDir = value ?? "";
            Resolve();
        }
    }

    public override void Initialize()
    {
        base.Initialize();
        if (txtAsset is null) Resolve();
        if (startAtBeginning) StartTransData();
    }

    public void StartTransData()
    {
        OnStartTransData();
        haveResultData = true;
        if (txtAsset is not null) DriveEventWithString(drivingEventByString, txtAsset.Text, ref drivenByFirstDatum);
        else if (targetFileFullPath.Length > 0)
            StartRoutine(GeneralUtility.LoadText(this, targetFileFullPath, text => DriveEventWithString(drivingEventByString, text, ref drivenByFirstDatum), problem => Log.Error("加载出错。" + problem, source: this)));
    }

    private void Resolve() => targetFileFullPath = pathInDir.Length == 0 ? "" : GeneralUtility.Locate(this, directoryType, pathInDir) ?? "";
}
