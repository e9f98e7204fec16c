using Engine.Scenes;
using Player.Controllers;
using Player.CourseModel;
using Player.Hub;

namespace Player.Panorama;

/// <summary>Shows an open tour in the hub's row, with its windows.</summary>
public sealed class QVPanoUICell : BaseSourceUICell
{
    [Part("PanoSourceMainViewer")] public PanoSourceMainViewer panoNodeListViewer = null!;
    [Part] public MapGuideViewer mapGuideViewer = null!;
    [Part("PanoNodeIntroViewer")] public PanoNodeIntroViewer introTextViewer = null!;
    [Part] public PanoABModelViewer panoABModelViewer = null!;

    /// <summary>The root of the tour's mission.</summary>
    private SceneObject? myGO;

    private static PanoSourcePlayer Player => PanoSourcePlayer.Instance!;

    /// <summary>Whether the player, of which there is one, shows this tour and no other.</summary>
    private bool IsShown => Player.panoSourceMainViewer == panoNodeListViewer;

    public override void LoadSrcUI(QVSrcCell entry, Action? exitAction)
    {
        base.LoadSrcUI(entry, exitAction);
        LoadSrc();
    }

    public override void LoadSrc()
    {
        base.LoadSrc();
        var (player, visit) = (Player, mySrcCell!.Visit);
        player.openVLVRSrcAction = GeneralSourceViewAPI.Instance.OpenSource;
        player.SetViewer(panoNodeListViewer, mapGuideViewer, introTextViewer, panoABModelViewer);
        if (CtrllerManager.TryGetRig(out var rig) && rig.head != null)
        {
            var stand = rig.head.Owner.Parent;
            if (PanoSourcePlayer.IsBody(rig.Device) && stand != null) stand = stand.Parent;
            player.SetAvatar(stand, rig.head.mainCams.Length > 0 || rig.head.myMainCam == null ? rig.head.mainCams : [rig.head.myMainCam]);
        }
        player.commonMissionSrcUIInitializingAction = InitializeUIForCommonMissionSrc;
        visit.BeginLoad();
        player.LoadPanoSource(mySrcCell.Url, reason => visit.Fail(reason));
    }

    /// <summary>A click on the icon: closes and opens the catalogue with its bar.</summary>
    public override void SwitchUIViewer() => panoNodeListViewer.SwitchWindow();

    public override void ShowSrc()
    {
        base.ShowSrc();
        if (IsShown) Player.ShowPanoSrc();
        else
        {
            // Another tour took the player meanwhile. It is dark there until this one is back.
            Player.EnterPanoSpace();
            LoadSrc();
        }
    }

    public override void HideSrc()
    {
        if (IsShown) Player.HidePanoSrc();
    }

    public override void DestroyMyself()
    {
        var shown = IsShown;
        base.DestroyMyself();
        if (shown) Player.ClearSrc();
    }

    /// <summary>The tour is there. Its mission, if it has one, gets its windows.</summary>
    public void InitializeUIForCommonMissionSrc(SceneObject? root)
    {
        myGO = root;
        if (!mySrcCell!.Visit.Show(root) || root == null) return;
        root.Active = true;
        panoNodeListViewer.Owner.GetAbove<ResourceHost>()!.SetUp(root, mySrcCell);
    }
}
