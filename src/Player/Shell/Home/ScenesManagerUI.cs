using Engine.Base;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;
using Player.Worlds;

namespace Player.Shell;

/// <summary>Lists the scenes of the settings that can stand around the learner.</summary>
public sealed class ScenesManagerUI : Component
{
    /// <summary>One for each scene, in their order; only that of the present one is seen.</summary>
    [NotAuthored] public SceneObject?[] bgs = [];

    [Part] public SceneObject itemsParent = null!;
    public SceneObject itemTemplate = null!;

    /// <summary>Stands where scenes would.</summary>
    [Part] public SceneObject nothing = null!;

    /// <summary>Shows which scene is the main one.</summary>
    public void UpdateBtnStatus(int curNum)
    {
        for (var i = 0; i < bgs.Length; i++)
            if (bgs[i] is var mark && mark != null) mark.Active = i == curNum;
    }

    public void OpenWindow()
    {
        DesktopFunctionManager.instance!.UpdateShowOrHideBehaviour(DesktopFunctionType.None);
        if (CussesManager.Instance is var scenes && scenes != null) UpdateBtnStatus(Installation.Current.Scenes.IndexOf(scenes.mainSceneUnit!));
        Owner.Get<Window>()!.Open();
    }

    public void CloseWindow() => DesktopFunctionManager.instance!.UpdateShowOrHideBehaviour(DesktopFunctionType.None);

    protected override void OnStart()
    {
        var units = Installation.Current.Scenes;
        nothing.Active = units.Count == 0;
        // What is opened meanwhile sends the home screen away, and pictures go on coming.
        if (units.Count > 0) Desktop.Work(this, LoadThumbnails([.. units]));
        else Log.Info("SystemSetting.instance == null && SystemSetting.instance.cussSceneUnits == null");
    }

    private IEnumerator<IWait?> LoadThumbnails(CussUnit[] units)
    {
        Log.Info("加载自定义场景单元的缩略图:" + units.Length);
        var items = Array.ConvertAll(units, MakeItem);
        bgs = Array.ConvertAll(items, item => item.Find("Chosen"));
        // The names are there at once; a slow server only delays the pictures.
        for (var i = 0; i < units.Length; i++)
        {
            if (units[i].thumbnail is null && units[i].thumbnailUrl is { } address)
            {
                using var load = ResManager.Instance.LoadPicture(address);
                yield return load;
                if (this == null) yield break;
                units[i].thumbnail = load.Take();
            }
            // Until then its place has a colour, which would darken it.
            if (units[i].thumbnail is { } picture) (items[i].Find("Image")!.Get<Image>()!.Texture, items[i].Find("Image")!.Get<Image>()!.Color) = (picture, Color.White);
            else Log.Info("场景缩略图加载失败：" + units[i].thumbnailUrl);
        }
    }

    private SceneObject MakeItem(CussUnit unit)
    {
        var item = itemTemplate.Copy(itemsParent)!;
        item.Find("TextBG/Text")!.Get<Label>()!.Text = unit.name;
        item.Get<Button>()!.onClick.Add(() =>
        {
            UpdateBtnStatus(item.SiblingIndex);
            CloseWindow();
            Desktop.Work(this, Change(unit, Desktop.instance!));
        });
        return item;
    }

    /// <summary>Reading a scene would hold up a home screen that is just fading: for a while both would be seen, each by half.</summary>
    private static IEnumerator<IWait?> Change(CussUnit unit, Desktop home)
    {
        home.HideDesktop();
        yield return Wait.Until(() => home == null || home.IsShown || !home.Owner.Active);
        if (CussesManager.Instance is var scenes && scenes != null)
            scenes.LoadSceneUnitToMain(unit, true, null, ProgressWin.Report, problem => TipsWinManager.Tell("加载失败。" + problem, TipsKind.Warning));
    }
}
