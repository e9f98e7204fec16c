using Engine.Animation.Tweens;
using Engine.Base;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.CourseModel;
using Player.CourseModel.Records;
using Player.Hub;

namespace Player.Shell;

// What a teacher reaches for in front of a class: person and stick, the map, the pen, and what concerns the resource in front.
public sealed partial class SysMenuManager
{
    private const string CodePrefix = "vlvropensrc|";

    [Part("Tools")] public SceneObject toolsWin = null!;
    [Part("Folded")] public SceneObject foldedWin = null!;
    [Part("Tools/CharacterCtrlBtn")] public Button characterCtrlBtn = null!;
    [Part("Tools/MapBtn")] public Button mapBtn = null!;
    [Part("CharacterCtrlWin")] public Group characterCtrlCanvasGrp = null!;
    [Part("MapWin")] public Group mapCanvasGrp = null!;
    [Part("SourceCtrlWin/Body/FocusCurSrc")] public Button focusCurSrcBtn = null!;
    [Part("SourceCtrlWin/Body/QRCode")] public Button getQRCodeBtn = null!;
    [Part("SourceCtrlWin/Body/ClearMyCache")] public Button clearMyCacheBtn = null!;
    [Part("SourceCtrlWin/Body/Scale/Slider")] public Slider scaleCurSrcSlider = null!;
    [Part("CharacterCtrlWin/Body/Bottom/SwitchPersonTypeBtn")] public Button switchPersonTypeBtn = null!;
    [Part("CharacterCtrlWin/Body/Bottom/CurPersonTypeText")] public Label curPersonTypeText = null!;
    [Part("CharacterCtrlWin/Body/CharacterMove")] public Group characterMoveWinCanvasGrp = null!;
    [Part("CharacterCtrlWin/Body/CharacterMove/JoyStick")] public JoyStick uJoyStick = null!;

    public float joyStickSpeed = 1;

    private QVSrcCell? shownFront;

    /// <summary>A model comes some time after its entry is in front.</summary>
    private QVSource? shownModel;
    private Ctrller? followedRig;
    private bool walks;

    private static QVSrcCell? Front => ActiveSrcListManager.Instance is var hub && hub != null ? hub.CurActiveSrcCell : null;

    /// <summary>The model in front, if it stands before the learner and can be made larger.</summary>
    private static QVSource? ModelInFront => Front is QVSource { CanShowAheadOfView: true } model && model.MyMainBody != null ? model : null;

    /// <summary>A picture stands all around the learner, also behind a film or a text: map and legs would take him out of it.</summary>
    private static bool IsInPanorama => Around == SceneRole.Panorama;

    private static SceneRole Around => ActiveSrcListManager.Instance is var hub && hub != null && hub.Around is { } around ? OpenResources.RoleOf(around) : SceneRole.None;

    public void SetCharacterCtrlWinVisible(bool visible)
    {
        Show(characterCtrlCanvasGrp, characterCtrlBtn, visible);
        if (!visible) StopWalking();
    }

    public void SetNavMapWinVisible(bool visible) => Show(mapCanvasGrp, mapBtn, visible);

    /// <summary>Not every scene has a map, nor has the room of a resource that stands before it.</summary>
    public void UnactNavMapUI(bool willShow)
    {
        Unlock(mapBtn, willShow, World.First<OwnRoom>() == null ? "这里没有地图" : "关闭打开的资源后可用");
        if (!willShow) SetPanelVisible(mapCanvasGrp, mapBtn, false);
    }

    public void ShowFunctionPanel() => (toolsWin.Active, foldedWin.Active) = (true, false);

    /// <summary>Folds the row of tools into one button.</summary>
    public void HideAllFunctionPanelToOneButton()
    {
        (toolsWin.Active, foldedWin.Active) = (false, true);
        HideFunctionPanel();
    }

    /// <summary>Takes the pen, or puts it away.</summary>
    public void Paint()
    {
        if (MainPainter.Instance is var painter && painter != null)
        {
            if (painter.IsOpen) painter.QuitPaint();
            else painter.StartPainter();
        }
        HideAllFunctionPanelToOneButton();
    }

    public void ClearMyCache()
    {
        if (Front is { } front)
        {
            if (SystemSetting.ClearCache(front.Url)) TipsWinManager.Tell("本资源缓存已清除");
            else TipsWinManager.Tell("资源正在使用，缓存没有清除", TipsKind.Warning);
        }
        HideFunctionPanel();
    }

    /// <summary>Saves a code that opens the resource on another machine: the one that is in front now, whatever comes while a place is chosen.</summary>
    public void GenerateQRCode()
    {
        if (Front is not { } front) return;
        var address = front.OwnAddress;
        FileDialog.Ask(new(FileChoice.Save, "保存二维码", "保存") { StartFolder = Folders.Desktop, FileName = ReportFile.NameOf(front.Name), Filters = [new("二维码", ".png")], AllFiles = false }, path =>
        {
            if (path is not null) QRCodeDraw.DrawQRCode(CodePrefix + address, path, text => TipsWinManager.Tell(text));
        });
        HideFunctionPanel();
    }

    public void SwitchPerson()
    {
        if (CtrllerManager.instance is var manager && manager != null) manager.Switch1stOr3rdPerson();
    }

    /// <summary>Another resource is in front: the tools speak of that one.</summary>
    private void UpdateWhenLoadNewSource()
    {
        shownFront = Front;
        var model = shownModel = ModelInFront;
        Unlock(focusCurSrcBtn, model is not null, "打开一个模型后可用");
        Unlock(scaleCurSrcSlider, model is not null, "打开一个模型后可用");
        scaleCurSrcSlider.SetValueWithoutNotify(model is { OriLocalScaleAheadOfView.X: > 0 } ? model.MyMainBody!.LocalScale.X / model.OriLocalScaleAheadOfView.X : 1);
        Unlock(clearMyCacheBtn, shownFront is not null, "打开一个资源后可用");
        var saves = CtrllerManager.instance is var manager && manager != null && manager.Device.SavesCodes;
        Unlock(getQRCodeBtn, shownFront is not null && saves, saves ? "打开一个资源后可用" : "在这种设备上不能保存二维码");
        UnlockPerson();
    }

    /// <summary>Whoever stands before a model or in a panorama, or follows the steps of a lesson, keeps his place. If the keys have taken him in, the button leads out.</summary>
    private void UnlockPerson() => Unlock(switchPersonTypeBtn, CtrllerManager.TryGetRig(out var rig) && rig.IsFirstPerson
        || !IsInPanorama && Front is not (QVStruct or QVInterAni or QVSimpleAni or QVCustomObj or QVTaskFlow or QVGeneralTaskFlow), "学习打开的资源时不能切换");

    /// <param name="why">What the learner reads on a tool that he cannot use.</param>
    private static void Unlock(Widget tool, bool works, string why)
    {
        tool.Interactable = works;
        tool.Owner.GetOrAdd<Tooltip>().Text = works ? "" : why;
    }

    private void UpdateCharacterCtrl()
    {
        if (!CtrllerManager.TryGetRig(out var rig)) return;
        if (followedRig != rig)
        {
            followedRig = rig;
            rig.actionSwitchingPersonType += ShowPerson;
            ShowPerson(rig.IsFirstPerson);
            curPersonTypeText.Text = "";
        }
        if (!characterCtrlBtn.On || !CtrllerManager.TryGetHead(out var head)) return;
        if (uJoyStick.Axes is { } push && push != default)
        {
            walks = OcuviaHead.BlockFirstPersonLook = true;
            head.FirstPersonWalkByVector2ByUI(push * Time.Delta * joyStickSpeed);
        }
        else StopWalking();
    }

    /// <summary>Once: the keys walk as well.</summary>
    private void StopWalking()
    {
        if (!walks) return;
        walks = OcuviaHead.BlockFirstPersonLook = false;
        if (CtrllerManager.TryGetHead(out var head)) head.FirstPersonStopWalkingByUI();
    }

    private void ShowPerson(bool isFirst)
    {
        if (this == null) return;
        switchPersonTypeBtn.Label!.Text = isFirst ? "转上帝视角" : "转第一人称";
        UnlockPerson();
        characterMoveWinCanvasGrp.Interactable = characterMoveWinCanvasGrp.BlocksPointers = isFirst;
        characterMoveWinCanvasGrp.Alpha = isFirst ? 1 : 0.5f;
        curPersonTypeText.Text = isFirst ? "已切换到第一人称视角" : "已切换到上帝视角";
        if (!isFirst && OcuviaHead.Instance is var display && display != null && ModelInFront is { } model) display.BringExhibitIntoView(model.MyMainBody);
        StopRoutine(told);
        told = StartRoutine(FadeMessage());
    }

    private Routine? told;

    private IEnumerator<IWait?> FadeMessage()
    {
        yield return Tween.Alpha(curPersonTypeText, 1, 0.5f);
        yield return Wait.Seconds(3);
        yield return Tween.Alpha(curPersonTypeText, 0, 0.5f);
    }
}
