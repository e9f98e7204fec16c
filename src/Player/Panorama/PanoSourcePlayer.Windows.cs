using System.Numerics;
using Engine.Base;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Hub;

namespace Player.Panorama;

// What marks and buttons open: introductions, maps and models.
public sealed partial class PanoSourcePlayer
{
    /// <summary>How far before the learner a model stands, and how large a box it fills; the same for one beside its mark.</summary>
    private const float ModelDistance = 15, ModelSize = 10, SmallModelSize = 3;

    /// <summary>The windows of whoever shows the tour; each may be missing.</summary>
    [NotAuthored] public PanoSourceMainViewer? panoSourceMainViewer;
    [NotAuthored] public MapGuideViewer? mapGuideViewer;
    [NotAuthored] public PanoNodeIntroViewer? introTextViewer;
    [NotAuthored] public PanoABModelViewer? abModelViewer;

    /// <summary>What marks do. Resources are opened by whoever shows the tour.</summary>
    [NotAuthored] public Action<string>? showIntroAction, openVLVRSrcAction, showCommonStepTriggerAction, showABModelInFrontAction;
    [NotAuthored] public Action<string, SceneObject>? showABModelAtPosAction;

    /// <summary>Holds models that marks show.</summary>
    public SceneObject panoExtABModelContainer = null!;

    private Routine? loadingModel;

    /// <summary>The model that is shown.</summary>
    public SceneObject? curABModelObj { get; private set; }

    public void SetViewer(PanoSourceMainViewer? catalogue, MapGuideViewer? map, PanoNodeIntroViewer? intro, PanoABModelViewer? model)
    {
        if (catalogue != null) panoSourceMainViewer = catalogue;
        if (map != null) mapGuideViewer = map;
        if (intro != null) introTextViewer = intro;
        if (model != null) abModelViewer = model;
    }

    /// <summary>Opens the tour's map, or else the first group's.</summary>
    public void ShowMapGuideViewer()
    {
        if (curPanoSrc is not { } tour)
        {
            TipsWinManager.Tell("当前没有全景资源");
            return;
        }
        if (mapGuideViewer == null) return;
        // One without a picture is none.
        var group = tour.curActiveGroupNum < 0 ? tour.panoMap is { mapImageUrl.Length: > 0 } ? null : tour.panoGroups.FirstOrDefault() : tour.panoGroups.ElementAtOrDefault(tour.curActiveGroupNum);
        if (group is not null) mapGuideViewer.InitializeMap(group);
        else mapGuideViewer.InitializeMap(tour);
    }

    public void ShowMainIntro()
    {
        if (introTextViewer != null && curPanoSrc is { } tour) introTextViewer.InitializeIntro(tour);
    }

    public void ShowIntro(string text)
    {
        if (introTextViewer != null) introTextViewer.InitializeIntro(text);
        else TipsWinManager.Tell("简介文本查看器不存在，该功能不能正常使用");
    }

    /// <summary>Shows a model before the learner, turned as he looks.</summary>
    public void ShowABModelInFront(string parameter)
    {
        if (avatarTran != null) ShowModel(parameter, avatarTran.Position + avatarTran.Forward * ModelDistance, avatarTran.Euler, ModelSize);
    }

    /// <summary>Shows a small model upright, halfway to the mark that was clicked.</summary>
    public void ShowABModelAtPos(string parameter, SceneObject mark)
    {
        if (avatarTran != null) ShowModel(parameter, (avatarTran.Position + OcuviaPanoFit.PlaceOf(mark)) / 2, new(0, avatarTran.LocalEuler.Y, 0), SmallModelSize);
    }

    /// <summary>Takes the model away, also one that is still on its way.</summary>
    public void ClearCurABModel()
    {
        StopRoutine(loadingModel);
        if (curABModelObj != null) curABModelObj.Destroy();
        curABModelObj = null;
    }

    public void LoadCustomAssetBundleSrcUI()
    {
        if (abModelViewer != null) abModelViewer.InitializeABModelUI();
        else TipsWinManager.Tell("全景AB模型浏览窗口panoABModelViewer为空");
    }

    private void WakeActions()
    {
        (showIntroAction, showCommonStepTriggerAction) = (ShowIntro, ShowCommonStepTrigger);
        (showABModelInFrontAction, showABModelAtPosAction) = (ShowABModelInFront, ShowABModelAtPos);
    }

    private void ShowModel(string parameter, Vector3 place, Vector3 euler, float size)
    {
        if (parameter.Length == 0)
        {
            Log.Error("AB包模型显示参数为空", this);
            return;
        }
        var address = parameter.Split('|')[0];
        ClearCurABModel();
        if (address.Length == 0) TipsWinManager.Tell("AB包路径为空");
        else loadingModel = StartRoutine(LoadModel(PanoUtility.GetFullPath(address), place, euler, size));
    }

    private IEnumerator<IWait?> LoadModel(string address, Vector3 place, Vector3 euler, float size)
    {
        Log.Info("CustomAssetBundleSrcUrl:" + address, this);
        using var load = ResManager.Instance.LoadObject(address, ProgressWin.Report);
        yield return load;
        if (load.Take() is not { } model)
        {
            TipsWinManager.Tell("加载全景自定义AB模型失败。" + load.Reason, TipsKind.Error);
            yield break;
        }
        (curABModelObj, model.Parent) = (model, panoExtABModelContainer);
        model.Active = true;
        ResourceHost.GiveLight(model);
        PanoUtility.BoundTransformToTargetSpace(model, place, euler, new(size));
        LoadCustomAssetBundleSrcUI();
    }

    /// <summary>The windows that belong to the node which the learner leaves.</summary>
    private void CloseWindows()
    {
        CloseReading();
        if (abModelViewer != null && abModelViewer.IsOpen) abModelViewer.CloseWindow();
        ClearCurABModel();
        PutAwayWhatMarksBrought();
    }

    private void CloseReading()
    {
        if (mapGuideViewer != null) mapGuideViewer.CloseWindow();
        if (introTextViewer != null) introTextViewer.CloseWindow();
    }
}
