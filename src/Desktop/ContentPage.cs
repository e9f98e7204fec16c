using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Worlds;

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
            if (copy == null) return;
            // Another one was asked for meanwhile, or none.
            if (mine != wish) copy.Destroy();
            else if (CtrllerManager.TryGetHead(out var head)) head.AlignGameObjectAheadOfView(model = copy, 1, null, true);
        }, ProgressWin.Report, Tell);
    }

    public void CloseModel()
    {
        wish++;
        if (model != null) model.Destroy();
    }

    public void OpenScene(string name)
    {
        var unit = SystemSetting.Instance.cussSceneUnits.Find(unit => unit.name == name);
        if (unit is not null) WithPicture(unit, () => CussesManager.Instance!.LoadSceneUnit(unit, true, null, ProgressWin.Report, Tell));
    }

    public void BackToMainScene()
    {
        var scenes = CussesManager.Instance!;
        var unit = scenes.mainSceneUnit ?? SystemSetting.Instance.cussSceneUnits.FirstOrDefault();
        if (unit is not null) WithPicture(unit, () => scenes.BackMainSceneUnit(true, null, ProgressWin.Report, Tell));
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

    private static void Tell(string problem) => TipsWinManager.Tell("加载失败。" + problem);
}
