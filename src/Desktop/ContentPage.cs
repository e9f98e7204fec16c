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
    private Routine? opening;

    protected override void OnUpdate() => bar!.Active = SystemSetting.systemSettingLoaded;

    public void OpenModel(string address)
    {
        CloseModel();
        opening = StartRoutine(Open(address));
    }

    public void CloseModel()
    {
        StopRoutine(opening);
        if (model != null) model.Destroy();
    }

    private IEnumerator<IWait?> Open(string address)
    {
        using var load = ResManager.Instance.LoadObject(address, ProgressWin.Report);
        yield return load;
        model = load.Take();
        if (model == null) Tell(load.Reason);
        else if (CtrllerManager.TryGetHead(out var head)) head.AlignGameObjectAheadOfView(model, 1, null, true);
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
