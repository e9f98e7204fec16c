using Engine.Physics;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Judging;

/// <summary>Where a part or a tool can be put. It takes one.</summary>
public abstract class TargetPlace : Actor
{
    /// <summary>How the thing stands there; as the place itself if not set.</summary>
    public SceneObject? targetPosTran;

    /// <summary>The thing moves with the place from then on.</summary>
    public bool setParentAfterPlacing = true;

    [NotAuthored] public bool hasBeenTriggered;

    internal SceneObject Pose => targetPosTran != null ? targetPosTran : Owner;

    /// <summary>It often covers what it belongs to, and a step that is done for the learner would put its part wherever the place is.</summary>
    internal override Actor? AsPart => Owner.Parent is var below && below != null && below.GetAbove<Actor>() is { Enabled: true } whole ? whole.AsPart : null;
}

/// <summary>Finds the places of a part or a tool.</summary>
internal static class Places
{
    private static readonly List<RayHit> Hits = [];

    /// <summary>The place that a collider belongs to.</summary>
    public static T? Of<T>(IReadOnlyList<T?> places, Collider? collider) where T : Actor
    {
        if (collider == null) return null;
        for (var i = 0; i < places.Count; i++)
            if (places[i] is var place && place != null && Array.IndexOf(place.colliders, collider) >= 0) return place;
        return null;
    }

    /// <summary>What a hand that brings a part points at. Places of other parts, and what lies there, do not stand in its way: a washer goes below its nut.</summary>
    public static Collider? Met<T>(IReadOnlyList<T?> places, Hand hand) where T : TargetPlace
    {
        if (!hand.hittingObj) return null;
        var first = hand.HitInfo.Collider;
        if (Of(places, first) != null || hand.HitInfo.Object.GetAbove<TargetPlace>() == null) return first;
        Colliders.RaycastAll(hand.CreateRay(), Hits, HandRay.MaxDistance, HandRay.Hittable);
        var behind = Hits.FindIndex(hit => Of(places, hit.Collider) != null);
        return behind < 0 ? first : Hits[behind].Collider;
    }

    /// <summary>The place that a hand points at: everything that hangs below one belongs to it.</summary>
    public static T? Under<T>(IReadOnlyList<T?> places, Hand hand) where T : Actor
    {
        if (!hand.hittingObj || hand.HitInfo.Object.GetAbove<T>() is not { } over) return null;
        for (var i = 0; i < places.Count; i++)
            if (places[i] == over) return over;
        return null;
    }

    /// <summary>Whether a wrong place is meant where a right one is met, too: the inner one counts. A hole lies in its plate.</summary>
    public static bool IsMeant(Actor? wrong, Actor? right) => wrong != null && (right == null || wrong.Owner.IsAtOrBelow(right.Owner));

    /// <summary>The index of the first that is free, or -1.</summary>
    public static int FirstFree(IReadOnlyList<TargetPlace?> places)
    {
        for (var i = 0; i < places.Count; i++)
            if (places[i] is var place && place != null && !place.hasBeenTriggered) return i;
        return -1;
    }

    public static void Highlight(IEnumerable<TargetPlace?> places, float duration)
    {
        foreach (var place in places)
            if (place != null) place.ShowHighlight(duration, 3);
    }

    public static void HideHighlights(IEnumerable<TargetPlace?> places)
    {
        foreach (var place in places)
            if (place != null) place.HideHighlight();
    }
}
