using System.Numerics;
using Engine.Animation.Tweens;
using Engine.Base;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;

namespace Player.Judging;

/// <summary>A part that is put in its place. A place takes one, and is the part's home from then on.</summary>
public sealed class Fitting(Actor part, Drag drag)
{
    private readonly List<Placing> placings = [];
    private float depth;
    private double toldAt = float.NegativeInfinity;

    /// <param name="pose">How the part is turned while it is dragged, if that matters.</param>
    public void Begin(Hand hand, SceneObject? pose)
    {
        if (pose != null) part.Owner.Rotation = pose.Rotation;
        depth = Dragging.DepthAlong(hand.CreateRay(), part.Owner.Position);
    }

    /// <summary>Whether the hand keeps within the limits.</summary>
    /// <param name="onto">The place that the part jumps onto, if it is over one.</param>
    /// <param name="quad">The plane on which it is dragged; without one it keeps its distance to the eye.</param>
    /// <param name="limitsX">Metres; "0 0" is no limit.</param>
    public bool Follow(Hand hand, SceneObject? onto, SceneObject? quad, Vector2 limitsX, Vector2 limitsY)
    {
        if (onto != null)
        {
            part.Owner.Position = onto.Position;
            return true;
        }
        var ray = hand.CreateRay();
        if (quad == null)
        {
            if (depth > 0) Dragging.MoveToward(part.Owner, ray.At(depth));
            return true;
        }
        if (!Dragging.MeetsPlane(ray, quad, quad.Position, out var point)) return true;
        var free = quad.PointToLocal(point);
        var at = new Vector3(Within(free.X, limitsX, quad.LocalScale.X), Within(free.Y, limitsY, quad.LocalScale.Y), 0);
        Dragging.MoveToward(part.Owner, quad.PointToWorld(at));
        return at.X == free.X && at.Y == free.Y;
    }

    /// <summary>Once in a while: the tip stays up as long as the hand is out there.</summary>
    public void TellToAim()
    {
        if (Time.Now - toldAt < 1) return;
        toldAt = Time.Now;
        TipsWinManager.Tell("请不要随意乱拖，尽量朝目标拖动并放置。");
    }

    /// <summary>The place that the part is dropped on, if that is free.</summary>
    public static T? FreePlace<T>(IReadOnlyList<T?> places, Hand? hand) where T : TargetPlace
    {
        if (hand == null || Places.Of(places, Places.Met(places, hand)) is not { } place) return null;
        if (!place.hasBeenTriggered) return place;
        TipsWinManager.Tell("此位置已经被占用");
        return null;
    }

    /// <param name="step">Whoever can be undone, and the placing with it.</param>
    public void PutOn(TargetPlace place, Component? step = null)
    {
        Occupy(place, step);
        part.Owner.SetPose(place.Pose.Position, place.Pose.Rotation);
        drag.Settle();
    }

    /// <summary>Fits the part for the learner.</summary>
    public void FlyTo(TargetPlace place, Action arrived, Component? step = null)
    {
        Occupy(place, step);
        Tween.Rotation(part.Owner, place.Pose.Rotation, 0.5f);
        Tween.Position(part.Owner, place.Pose.Position, 0.5f).Then(() =>
        {
            Log.Info("拖拽物体已备放置", part);
            drag.Settle();
            part.SetColliderActive(true);
            arrived();
        });
    }

    /// <summary>The part lies where it lay before the step, and all places that it took meanwhile are free.</summary>
    public void TakeBack(Component step)
    {
        var first = placings.FindIndex(each => each.Step == step);
        if (first < 0) return;
        var (_, _, parent, position, euler, scale) = placings[first];
        foreach (var placing in placings)
            if (placing.Step == step && placing.Place != null) placing.Place.hasBeenTriggered = false;
        placings.RemoveAll(each => each.Step == step);
        Tween.StopAll(part.Owner);
        part.Owner.Parent = parent;
        (part.Owner.LocalPosition, part.Owner.LocalEuler, part.Owner.LocalScale) = (position, euler, scale);
        part.SetCurPoseToOriPose();
    }

    private void Occupy(TargetPlace place, Component? step)
    {
        if (step != null) placings.Add(new(step, place, part.oriParent, part.oriPos, part.oriEulur, part.oriScale));
        part.Owner.Parent = place.setParentAfterPlacing ? place.Pose : part.oriParent;
        part.Owner.LocalScale = part.oriScale;
        place.hasBeenTriggered = true;
    }

    private static float Within(float at, Vector2 limits, float scale) => limits == default ? at : Dragging.WithinScaled(at, limits, scale);

    /// <summary>What a step did with the part, and where it lay before.</summary>
    private sealed record Placing(Component Step, TargetPlace? Place, SceneObject? Parent, Vector3 Position, Vector3 Euler, Vector3 Scale);
}
