using Engine.Scenes;
using Player.Controllers;
using Player.Core;

namespace Desktop;

/// <summary>Opens what the static server has, as courses do: one model before the view, and other scenes around it.</summary>
public sealed class ContentPage : Component
{
    /// <summary>Shown when the servers are known.</summary>
    public SceneObject? bar;

    private SceneObject? model;
    private int wish;

    protected override void OnUpdate() => bar!.Active = SystemSetting.systemSettingLoaded;

    public void OpenModel(string address)
    {
        CloseModel();
        var mine = wish;
        ResManager.Instance.LoadBundleObjFromStreamingAssetsPath(address, copy =>
        {
            // Another one was asked for meanwhile, or none.
            if (mine != wish) copy!.Destroy();
            else if (CtrllerManager.TryGetHead(out var head)) head.AlignGameObjectAheadOfView(model = copy!, 1, null, true);
        }, ShowProgress, Tell);
    }

    public void CloseModel()
    {
        wish++;
        if (model != null) model.Destroy();
    }

    public void OpenScene(string name)
    {
        var unit = SystemSetting.Instance.cussSceneUnits.Find(unit => unit.name == name);
        if (unit is not null) WithPicture(unit, () => CussesManager.Instance!.LoadSceneUnit(unit, true, null, ShowProgress, Tell));
    }

    public void BackToMainScene()
    {
        var scenes = CussesManager.Instance!;
        var unit = scenes.mainSceneUnit ?? SystemSetting.Instance.cussSceneUnits.FirstOrDefault();
        if (unit is not null) WithPicture(unit, () => scenes.BackMainSceneUnit(true, null, ShowProgress, Tell));
    }

    private void WithPicture(CussUnit unit, Action then)
    {
        CloseModel();
        if (unit.thumbnail is not null) then();
        else StartRoutine(ResManager.Instance.LoadImgFromStreamingAssetsPath(unit.thumbnailUrl!, picture =>
        {
            unit.thumbnail = picture;
            then();
        }));
    }

    private static void ShowProgress(float progress)
    {
        if (ProgressWin.Instance is var window && window != null) window.ShowProgress(progress);
    }

    private static void Tell(string problem)
    {
        if (TipsWinManager.Instance is var tips && tips != null) tips.ShowTips("加载失败。" + problem);
    }
}
