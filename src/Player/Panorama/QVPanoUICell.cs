using System.Numerics;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.CourseModel;
using Player.CourseModel.Records;
using Player.Hub;
using Player.Missions;

namespace Player.Panorama;

/// <summary>Shows an open tour in the hub's row, with its windows.</summary>
public sealed class QVPanoUICell : BaseSourceUICell
{
    [Part("PanoSourceMainViewer")] public PanoSourceMainViewer panoNodeListViewer = null!;
    [Part] public MapGuideViewer mapGuideViewer = null!;
    [Part("PanoNodeIntroViewer")] public PanoNodeIntroViewer introTextViewer = null!;
    [Part] public PanoABModelViewer panoABModelViewer = null!;

    private const float Gap = 24;

    /// <summary>How far the plan and the introduction make room for the small bar that the mission's window leaves there.</summary>
    private static readonly Vector2 RoomForBar = new(0, -80);

    /// <summary>Where the two windows stand without a mission, and where they were put last.</summary>
    private (Vector2 Home, Vector2 Last)? mapPlace, introPlace;

    private CommonMissionSrc? mission;

    /// <summary>What leads out of the tour from which something else has led the learner to this one.</summary>
    private PanoSourcePlayer.Place? wayOutBefore;

    private static PanoSourcePlayer Player => PanoSourcePlayer.Instance!;

    /// <summary>Whether the player, of which there is one, shows this tour and no other.</summary>
    private bool IsShown => Player.panoSourceMainViewer == panoNodeListViewer;

    public override void LoadSrcUI(QVSrcCell entry, Action? exitAction)
    {
        base.LoadSrcUI(entry, exitAction);
        // From a model or a scene he comes back to that. Another tour only gives way to this one.
        var around = ActiveSrcListManager.Instance!.activeSrcCellList.FindLast(other => other != entry && OpenResources.RoleOf(other) != SceneRole.None);
        if (around is not null && OpenResources.RoleOf(around) != SceneRole.Panorama) wayOutBefore = Player.TakeWayOut();
        LoadSrc();
    }

    public override void LoadSrc()
    {
        base.LoadSrc();
        TakePlayer();
        var visit = mySrcCell!.Visit;
        visit.BeginLoad();
        Player.LoadPanoSource(mySrcCell.Url, reason => visit.Fail(reason));
    }

    /// <summary>A click on the icon: closes and opens the catalogue with its bar.</summary>
    public override void SwitchUIViewer() => panoNodeListViewer.SwitchWindow();

    public override void ShowSrc()
    {
        base.ShowSrc();
        Player.StepOut();
        if (IsShown) Player.ShowPanoSrc();
        else
        {
            // Another tour took the player meanwhile. It is dark there until this one is back.
            TakePlayer();
            Player.EnterPanoSpace();
            LoadSrc();
        }
    }

    public override void HideSrc()
    {
        if (!IsShown) return;
        if (Player.curPanoSrc is not null) Player.HidePanoSrc();
        else
        {
            // It is still being read, and would take the view from what comes to the front.
            Player.ClearSrc();
            Player.panoSourceMainViewer = null;
        }
    }

    public override void DestroyMyself()
    {
        var shown = IsShown;
        base.DestroyMyself();
        if (shown) Player.ClearSrc();
        Player.GiveWayOut(wayOutBefore);
        if (shown && Behind() is var tour && tour != null) tour.StandBehind();
    }

    /// <summary>The tour that stands around the model which comes to the front now; none if the front is anything else.</summary>
    private QVPanoUICell? Behind()
    {
        var left = ActiveSrcListManager.Instance!.activeSrcCellList.Where(entry => entry != mySrcCell).ToList();
        return left.Count > 1 && OpenResources.RoleOf(left[^1]) == SceneRole.Model ? left.FindLast(static entry => OpenResources.RoleOf(entry) != SceneRole.Model)?.MySrcUICell as QVPanoUICell : null;
    }

    private void StandBehind()
    {
        LoadSrc();
        Player.HidePanoSrc();
    }

    private void TakePlayer()
    {
        var player = Player;
        player.openVLVRSrcAction = GeneralSourceViewAPI.Instance.OpenSource;
        player.commonMissionSrcUIInitializingAction = InitializeUIForCommonMissionSrc;
        player.SetViewer(panoNodeListViewer, mapGuideViewer, introTextViewer, panoABModelViewer);
        if (!CtrllerManager.TryGetRig(out var rig) || rig.head == null) return;
        var stand = rig.head.Owner.Parent;
        // There the eyes hang in a space that is on the body.
        if ((rig.Device.TransportsOnFoot || rig.Device.Kind == DeviceKind.Station) && stand != null) stand = stand.Parent;
        // What is seen at the station has the angle of its display: with a wider one, windows there would be too small to read.
        player.SetAvatar(stand, rig.head.mainCams.Length > 0 || rig.head.myMainCam == null || rig.Device.Kind == DeviceKind.Station ? rig.head.mainCams : [rig.head.myMainCam]);
    }

    protected override void OnUpdate()
    {
        var steps = mission == null ? null : mission.myCommonStepViewer;
        // The report is wider than the other pages.
        var room = steps == null ? default : steps.isOpen ? new(-steps.panel.Width - Gap, 0) : RoomForBar;
        MakeRoom(mapGuideViewer.Window, room, ref mapPlace);
        MakeRoom(introTextViewer.Window, room, ref introPlace);
    }

    /// <summary>Where the learner has put a window it stays until it closes.</summary>
    private static void MakeRoom(Window window, Vector2 room, ref (Vector2 Home, Vector2 Last)? place)
    {
        var rect = window.Owner.Get<Rect>()!;
        var (home, last) = place ?? (rect.Offset, rect.Offset);
        if (!window.IsOpen || rect.Offset == last) rect.Offset = last = home + room;
        place = (home, last);
    }

    /// <summary>The tour is there. Its mission, if it has one, gets its windows.</summary>
    public void InitializeUIForCommonMissionSrc(SceneObject? root)
    {
        mission = root == null ? null : root.GetBelow<CommonMissionSrc>();
        if (mySrcCell!.IsNamedByFile && Player.curPanoSrc is { name.Length: > 0 } tour) mySrcCell.SetName(tour.name);
        if (!mySrcCell.Visit.Show(root)) return;
        if (root != null)
        {
            root.Active = true;
            panoNodeListViewer.Owner.GetAbove<ResourceHost>()!.SetUp(root, mySrcCell);
            if (mission != null && mission.myCommonStepViewer is var window && window != null) window.KeepViewFree();
        }
        // Last, or the mission's window would take the keys from the form.
        GeneralSrcOpDataManager.SignInToDataServer();
    }
}
