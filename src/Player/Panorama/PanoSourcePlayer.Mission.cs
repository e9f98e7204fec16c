using System.Numerics;
using System.Xml;
using Engine.Base;
using Engine.Scenes;
using Player.Core;
using Player.Hub;
using Player.Missions;

namespace Player.Panorama;

// The exercise of a tour, a bundle of its own that stands in the panorama. All its steps are locked until marks open them.
public sealed partial class PanoSourcePlayer : IGetSrcInfoForExtDataServerFromConfigXML
{
    private const string Ending = ".cms";

    /// <summary>So many degrees from its mark a thing still stands there.</summary>
    private const float BesideMark = 15;

    /// <summary>Gets what the side file says, if it is not the mission itself.</summary>
    public SceneObject? panoTriggerSrcObj;

    /// <summary>Gives the tour's mission its windows; called without one, too, when the tour is there.</summary>
    [NotAuthored] public Action<SceneObject?>? commonMissionSrcUIInitializingAction;

    public ICommonMissionSrc? icommonMissionSrc { get; private set; }

    /// <summary>The mission's own side file; what the tour's entry says of outside platforms does not count for it.</summary>
    private SideFile? sideFile;

    public XmlDocument? commonMissionSrcXDoc => sideFile?.Root?.OwnerDocument;

    public bool HaveExtDataServerInfo(string serverId) => sideFile?.HaveExtDataServerInfo(serverId) == true;

    public void GetSrcInfoForExtDataServerFromConfigXML()
    {
        if (curPanoSrc is { } tour && tour.commonMissionSrcObj != null) sideFile?.TellAdapters(tour.commonMissionSrcObj);
    }

    /// <summary>Opens the step that an object in the mission stands for.</summary>
    /// <param name="parameter">The object's path below the mission's root; what follows a "|" does not count.</param>
    public void ShowCommonStepTrigger(string parameter)
    {
        if (parameter.Length == 0) Log.Error("触发器参数为空", this);
        else if (StepAt(parameter) is { } step) icommonMissionSrc!.UnlockStep(step);
    }

    private SceneObject? StepAt(string parameter) =>
        parameter.Split('|')[0] is { Length: > 0 } path && curPanoSrc is { } tour && tour.commonMissionSrcObj != null && icommonMissionSrc.IsAlive() ? tour.commonMissionSrcObj.Find(path) : null;

    /// <summary>
    /// What stands at its mark would hang before another picture at the next place. All else stays: a mark may send the learner
    /// to where it is.
    /// </summary>
    private void PutAwayWhatMarksBrought()
    {
        foreach (var mark in ExtActorsManager.Instance!.prefabsParent.GetAllBelow<PanoExtEventActor>(inactiveToo: true))
            foreach (var action in mark.targetEvents ?? [])
                if (action.eventType == PanoExtEventType.ShowCommonMissionSrcStep && StepAt(action.eventPara) is { } step
                    && step.Get<CommonStep>() is { stepTrigger: var thing } && thing != null && IsAt(thing.Owner, mark.Owner)) icommonMissionSrc!.LockStep(step);
    }

    /// <summary>As the learner sees them from the middle.</summary>
    private bool IsAt(SceneObject thing, SceneObject mark) =>
        Vector3.Dot(Vector3.Normalize(thing.Position - Pivot.Position), Vector3.Normalize(mark.Position - Pivot.Position)) > MathF.Cos(float.DegreesToRadians(BesideMark));

    private IEnumerator<IWait?> LoadMission(PanoSrc tour)
    {
        var root = tour.commonMissionSrcObj;
        var address = PanoUtility.GetFullPath(tour.commonMissionSrcUrl);
        if (root == null && address.Length > 0)
        {
            Log.Info("commonMissionSrcUrl:" + address, this);
            using var load = ResManager.Instance.LoadObject(address, ProgressWin.Report);
            yield return load;
            root = tour.commonMissionSrcObj = load.Take();
            if (root == null) TipsWinManager.Tell("加载全景触发器模型失败。" + load.Reason, TipsKind.Error);
        }
        if (root != null)
        {
            root.SetParent(Pivot, keepWorldPose: false);
            root.SetLocalPose(default, System.Numerics.Quaternion.Identity);
            (root.LocalScale, root.Active) = (System.Numerics.Vector3.One, true);
            icommonMissionSrc = root.GetBelow<ICommonMissionSrc>();
            // Its objects have to wake before they can be locked.
            yield return null;
            if (icommonMissionSrc.IsAlive()) icommonMissionSrc.LockAllSteps();
            if (address.Length > 0) yield return Wait.For(OverrideMission(root, address));
            // Two learners must not be judged by different points.
            if (sideFile is { Problem: { Length: > 0 } problem })
            {
                TipsWinManager.Tell("加载全景触发器模型失败。" + problem, TipsKind.Error);
                ForgetMission();
                root = null;
            }
        }
        commonMissionSrcUIInitializingAction?.Invoke(root);
        if (icommonMissionSrc.IsAlive()) icommonMissionSrc.LockAllSteps();
    }

    private IEnumerator<IWait?> OverrideMission(SceneObject root, string address)
    {
        Log.Info("复写Pano通用触发资源的配置信息！", this);
        // The mission is no kind of resource that could be opened alone, so its ending is known only here.
        var beside = address.EndsWith(Ending, StringComparison.OrdinalIgnoreCase) ? address[..^Ending.Length] + ".xml" : address;
        var read = new SideFile(new(beside), this) { Resource = address };
        yield return Wait.For(read.Load());
        sideFile = read;
        if (read.Root is not { Name: "commonTriggerSrc" } block) yield break;
        read.CheckVersion();
        try { Override(panoTriggerSrcObj != null ? panoTriggerSrcObj : root, block); }
        catch (Exception e) { Log.Error("The side file of the mission cannot be used; the mission stays as it was built", e, this); }
        GetSrcInfoForExtDataServerFromConfigXML();
    }

    private static void Override(SceneObject target, XmlElement block)
    {
        if (target.GetBelow<ICommonMissionSrc>() is { } mission)
        {
            if (block["commonMissionSrc"] is { } steps) mission.OverrideSrcInfo(steps);
        }
        else if (target.GetBelow<IGeneralSrcInfo>() is { } info && block["generalSrcInfo"] is { } about) info.OverrideSrcInfo(about);
    }

    private void ForgetMission()
    {
        if (icommonMissionSrc.IsAlive()) icommonMissionSrc.Destroy();
        if (curPanoSrc is { } tour && tour.commonMissionSrcObj != null) tour.commonMissionSrcObj.Destroy();
        (icommonMissionSrc, sideFile) = (null, null);
    }
}
