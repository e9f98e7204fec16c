using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;

namespace Player.Viewers;

/// <summary>
/// Shows a 3D resource that is in the scene: when its objects have woken, it sets the mission up in the order that all
/// viewers keep, and gives its windows a place.
/// </summary>
public sealed class ResourceHost : Component, IUpdateAfterSwitchingPracticeMode
{
    private ICommonMissionSrc? mission;

    /// <summary>The entry that is shown; none for a resource opened by hand.</summary>
    public QVSrcCell? Entry { get; private set; }

    /// <param name="root">The resource's outermost object.</param>
    public static ResourceHost? Show(SceneObject root, QVSrcCell? entry = null)
    {
        if (root.GetBelow<ICommonMissionSrc>() is not { } mission) return null;
        var host = Store.Create("ResourceHost")?.GetBelow<ResourceHost>();
        if (host == null) return null;
        (host.mission, host.Entry) = (mission, entry);
        mission.AddSrcOpDataContainer();
        mission.InitializeUI(host.Owner.Get<Rect>()!, mission.HaveSteps());
        return host;
    }

    public void UpdateAfterSwitchingPracticeMode(bool isPractice)
    {
        if (Entry is not null) Entry.IsPractice = isPractice;
    }

    /// <summary>Closes the resource with its windows.</summary>
    public void Close()
    {
        if (mission.IsAlive()) mission.Destroy();
        Owner.Root.Destroy();
    }
}
