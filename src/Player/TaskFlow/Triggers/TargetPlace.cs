using Engine.Physics;
using Engine.Scenes;
using Player.Controllers;

namespace Player.TaskFlow;

/// <summary>Where a part or a tool can be put. It takes one.</summary>
public abstract class TargetPlace : Actor
{
    /// <summary>How the thing stands there; as the place itself if not set.</summary>
    public SceneObject? targetPosTran;

    /// <summary>The thing moves with the place from then on.</summary>
    public bool setParentAfterPlacing = true;

    [NotAuthored] public bool hasBeenTriggered;

    internal SceneObject Pose => targetPosTran != null ? targetPosTran : Owner;

    /// <summary>The place that a collider belongs to.</summary>
    internal static T? Of<T>(List<T> places, Collider? collider) where T : TargetPlace =>
        collider == null ? null : places.Find(place => place != null && Array.IndexOf(place.colliders, collider) >= 0);

    /// <summary>The index of the first that is free, or -1.</summary>
    internal static int FirstFree<T>(List<T> places) where T : TargetPlace => places.FindIndex(static place => place != null && !place.hasBeenTriggered);

    internal static void Highlight(IEnumerable<TargetPlace> places, float duration)
    {
        foreach (var place in places)
            if (place != null) place.ShowHighlight(duration, 3);
    }

    internal static void HideHighlights(IEnumerable<TargetPlace> places)
    {
        foreach (var place in places)
            if (place != null) place.HideHighlight();
    }
}
