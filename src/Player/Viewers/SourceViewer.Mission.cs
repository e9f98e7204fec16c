using System.Numerics;
using Engine.Interface;
using Player.Missions;

namespace Player.Viewers;

// The mission's window opens at the right, where some kinds have a list.
public abstract partial class SourceViewer
{
    /// <summary>The height that a closed mission takes.</summary>
    private const float ClosedMission = 88;

    /// <summary>The window of a mission, or of what is told of a resource without steps.</summary>
    private PagedWindow? mission;
    private Vector2? authoredPlace;
    private bool missionIsOpen, givesWay;

    /// <summary>What stands at the mission's place; none for kinds that have nothing there.</summary>
    protected virtual Window? AtMissionsPlace => null;

    protected override void OnUpdate()
    {
        if (AtMissionsPlace is var window && window == null) return;
        // It is away while the mission is open.
        var open = mission != null && mission.isOpen;
        if (open == missionIsOpen) return;
        missionIsOpen = open;
        if (!open && givesWay) window.Open();
        givesWay = open && window.IsOpen;
        if (givesWay) window.Close();
    }

    private void GiveMissionRoom()
    {
        mission = Host.Owner.GetBelow<PagedWindow>(inactiveToo: true);
        if (AtMissionsPlace is var window && window == null) return;
        var place = window.Owner.Get<Rect>()!;
        authoredPlace ??= place.Offset;
        // The closed mission lies above it.
        place.Offset = authoredPlace.Value - new Vector2(0, mission != null ? ClosedMission : 0);
    }
}
