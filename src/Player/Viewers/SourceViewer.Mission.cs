using System.Numerics;
using Engine.Interface;
using Engine.Scenes;
using Player.Missions;

namespace Player.Viewers;

// The mission's window opens at the right, where some kinds have a list: that moves to the left edge, and the resource is seen between them.
public abstract partial class SourceViewer
{
    /// <summary>The height that a closed mission takes.</summary>
    private const float ClosedMission = 88;

    /// <summary>What a resource needs between both.</summary>
    private const float Room = 420;

    /// <summary>The window of a mission, or of what is told of a resource without steps.</summary>
    private PagedWindow? mission;
    private Vector2? authoredPlace;
    private float missionsWidth = -1, wholeWidth;
    private bool givesWay;

    /// <summary>What stands at the mission's place; none for kinds that have nothing there.</summary>
    protected virtual Window? AtMissionsPlace => null;

    protected override void OnUpdate()
    {
        if (AtMissionsPlace is var window && window == null) return;
        if (authoredPlace is not { } authored) return;
        var width = mission != null && mission.isOpen ? mission.panel.Width : 0;
        var place = window.Owner.Get<Rect>()!;
        var whole = place.Above == null ? 0 : place.Above.Size.X;
        // At the other edge it follows the size of the program's window.
        if (width == missionsWidth && (width == 0 || whole == wholeWidth)) return;
        (missionsWidth, wholeWidth) = (width, whole);
        // It is as far from that edge as it was from the other.
        place.Offset = authored - (width > 0 ? new(whole - place.Width + 2 * authored.X, 0) : new Vector2(0, mission != null ? ClosedMission : 0));
        // Beside a report there is no room for it on a small screen.
        var hasRoom = width == 0 || whole > width + place.Width + Room;
        if (hasRoom && givesWay) window.Open();
        givesWay = !hasRoom && (givesWay || window.IsOpen);
        if (givesWay) window.Close();
    }

    [Part] public SceneObject? language;

    /// <summary>A mission has a switch for its language itself.</summary>
    private void OfferLanguage()
    {
        var steps = Root!.GetBelow<CommonMissionSrc>(inactiveToo: true);
        if (steps != null) steps.RegisterLangView(this);
        var info = Host.Owner.GetBelow<GeneralSrcInfoViewer>(inactiveToo: true);
        if (language != null) LessonLanguage.Offer(Root, info != null ? info.language : language, RefreshLanguage);
        if (language != null && info != null) language.Active = false;
    }

    public void RefreshLanguage()
    {
        // A mission of steps translates its own windows.
        LessonLanguage.Relabel(Host.Owner.GetBelow<CommonStepsViewer>(inactiveToo: true) is null ? Host.Owner : Owner);
    }

    private void GiveMissionRoom()
    {
        mission = Host.Owner.GetBelow<PagedWindow>(inactiveToo: true);
        if (AtMissionsPlace is var window && window == null) return;
        authoredPlace ??= window.Owner.Get<Rect>()!.Offset;
        missionsWidth = -1;
    }
}
