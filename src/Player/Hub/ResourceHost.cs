using System.Xml;
using Engine.Animation.Tweens;
using Engine.Base;
using Engine.Content;
using Engine.Files;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.Missions;

namespace Player.Hub;

/// <summary>
/// Shows a 3D resource that is in the scene: when its objects have woken, it sets the mission up in the order that all
/// viewers keep, and gives its windows a place.
/// </summary>
public sealed class ResourceHost : Component, IUpdateAfterSwitchingPracticeMode
{
    /// <summary>For scenes that have the resource in them from the start.</summary>
    public SceneObject? resource;

    private SceneObject? root;
    private ICommonMissionSrc? mission;
    private IGeneralSrcInfo? info;

    /// <summary>The entry that is shown; none for a resource opened by hand.</summary>
    public QVSrcCell? Entry { get; private set; }

    protected override void OnStart()
    {
        if (resource != null) SetUp(resource, null);
    }

    /// <param name="root">The resource's outermost object.</param>
    /// <param name="sideFile">Where texts and points may stand that hold over those of the scene; an entry has its own place for it.</param>
    /// <param name="under">What the windows hang from.</param>
    public static ResourceHost? Show(SceneObject root, QVSrcCell? entry = null, string sideFile = "", SceneObject? under = null)
    {
        if (root.GetBelow<ICommonMissionSrc>() is not { } mission) return null;
        var host = Store.Create("ResourceHost", under)?.GetBelow<ResourceHost>();
        if (host == null) return null;
        (host.root, host.mission, host.Entry) = (root, mission, entry);
        if (entry is not null) sideFile = SideFilePlace.Of(entry.Url);
        if (sideFile.Length == 0) host.SetUp(null);
        else host.StartRoutine(ResManager.Instance.LoadOnceTxtFromStreamingAssetsPath(sideFile, host.TakeSideFile, reason =>
        {
            Log.Info($"{entry?.Name}的复写配置文件不存在！{reason}", host);
            host.SetUp(null);
        }));
        return host;
    }

    /// <summary>A resource takes the place of the scene, with the room that it brings along or on a ground of ours.</summary>
    public static void GiveRoom(SceneObject resource)
    {
        if (resource.Get<OwnRoom>() is not null) return;
        var stage = resource.GetBelow<Surroundings>() is null ? Store.Load<SceneObject>("templates/hub/Stage") : null;
        resource.Add<OwnRoom>(room => room.stage = stage);
    }

    /// <summary>For a model that is shown before something else: where no light is at all, it gets one.</summary>
    public static void GiveLight(SceneObject model)
    {
        if (World.First<Light>() == null) Store.Create("StageLight")!.Parent = model;
    }

    public void UpdateAfterSwitchingPracticeMode(bool isPractice)
    {
        if (Entry is not null) Entry.IsPractice = isPractice;
    }

    /// <summary>Closes the resource with its windows.</summary>
    public void Close()
    {
        CloseMission();
        Owner.Parent!.Destroy();
    }

    /// <summary>Closes the mission with its resource; another one may come to the same place.</summary>
    public void CloseMission()
    {
        if (mission.IsAlive()) mission.Destroy();
        if (info.IsAlive()) info.Destroy();
        (mission, info) = (null, null);
    }

    /// <summary>Gives the mission of a resource its windows, or what a resource without steps tells of itself. Its texts are settled by now.</summary>
    public void SetUp(SceneObject resource, QVSrcCell? entry)
    {
        (root, Entry, mission) = (resource, entry, resource.GetBelow<ICommonMissionSrc>());
        if (Graphics.IsSceneArriving) StartRoutine(ComeWithScene());
        // There windows float before the screen, at a place in the world. Those of the hub's row do so already, and have to fade with it.
        if (OcuviaStepView.Active() && Owner.GetAbove<Canvas>() is { InWorld: false } canvas) canvas.InWorld = true;
        var place = Owner.Get<Rect>()!;
        if (mission.IsAlive())
        {
            mission.AddSrcOpDataContainer();
            var scored = mission.HaveSteps() && (entry is null || entry.ID.Length > 0 && (SystemSetting.standalone || entry.OriUrl!.StartsWith("[VLVR]", StringComparison.Ordinal)));
            mission.InitializeUI(place, scored);
            if (entry is not null) entry.IsScoreSource = scored;
        }
        else if ((info = resource.GetBelow<IGeneralSrcInfo>()).IsAlive())
        {
            info.AddSrcOpDataContainer();
            info.InitializeUI(place, entry is { IsScoreSource: true, ID.Length: > 0 });
        }
    }

    /// <summary>Its windows would stand before the old scene.</summary>
    private IEnumerator<IWait?> ComeWithScene()
    {
        var windows = Owner.GetOrAdd<Group>();
        windows.Alpha = 0;
        yield return Wait.Until(() => !Graphics.IsSceneArriving);
        Tween.Alpha(windows, 1, 0.3f);
    }

    private void TakeSideFile(string text)
    {
        XmlElement? block = null;
        try { block = Xml.Parse(text).DocumentElement?["commonMissionSrc"]; }
        catch (XmlException e) { Log.Error("The side file is no usable XML; the resource stays as it was built", e, this); }
        SetUp(block);
    }

    private void SetUp(XmlElement? block)
    {
        // The resource can be closed while its side file is read.
        if (!mission.IsAlive()) return;
        if (block is not null) mission.OverrideSrcInfo(block);
        SetUp(root!, Entry);
    }
}
