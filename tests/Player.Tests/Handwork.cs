using System.Numerics;
using Engine.Physics;
using Engine.Scenes;
using Player.Controllers;
using Player.Missions;
using Player.TaskFlow;

namespace Player.Tests;

/// <summary>
/// Where a hand takes hold of a thing of a lesson, and by which places it brings it to where the step wants it. Each hand points
/// there in its own way; the bench has one, too.
/// </summary>
internal static class Handwork
{
    /// <summary>Places at which a thing may be met, from the middle outwards: there the first try usually hits.</summary>
    public static IEnumerable<Vector3> PlacesOf(Actor thing)
    {
        var bounds = RARadiz.GeneralUtility.GetBounds(thing.Owner);
        // Some can be hit and not be seen.
        if (bounds.IsEmpty) bounds = thing.Owner.GetBelow<Collider>() is var shape && shape != null ? shape.Bounds : new(thing.Owner.Position, thing.Owner.Position);
        for (var i = 0; i < 225; i++)
            yield return bounds.Min + bounds.Size * new Vector3((i / 15 * 7 + 7) % 15 / 15f + 0.033f, (i % 15 * 7 + 7) % 15 / 15f + 0.033f, 0.5f);
    }

    /// <summary>Places near the rim of a thing that is turned: nobody turns it by its middle. None for other things.</summary>
    /// <param name="touched">Where the hand has met it.</param>
    public static IEnumerable<Vector3> RimOf(Actor thing, Vector3 touched)
    {
        if (thing is CommonHoldableTriggerForAngle knob)
        {
            var quad = knob.constraintQuadTransform!;
            var middle = touched - quad.DirectionToWorld(quad.DirectionToLocal(touched - thing.Owner.Position) with { Z = 0 });
            for (var i = 0; i < 40; i++) yield return middle + quad.DirectionToWorld(new(MathF.Sin(i), MathF.Cos(i), 0)) * (0.04f - i * 0.001f);
        }
        else if (thing is DraggableTriggerForAngle)
        {
            var bounds = CtrllerUtility.GetBounds(thing.Owner);
            for (var far = 0.5f; far > 0.3f; far -= 0.01f) yield return bounds.Center + bounds.Size * new Vector3(far, 0, -0.5f);
        }
    }

    /// <summary>The places by which a thing that is held does its step, one a frame. What is fitted into another thing is brought there by the hand itself.</summary>
    public static IEnumerable<Vector3> WayOf(Actor thing, Vector3 touched)
    {
        switch (thing)
        {
            case CommonHoldableTriggerForDuration held:
                for (var i = 0; i < 600 && !held.triggerDatum!.IsRight(); i++) yield return touched;
                break;
            case CommonHoldableTriggerForAngle knob:
                var limits = knob.limitAngleMinMaxAroundNormal;
                // Let go half-way, it is turned on from there.
                var (back, forth) = (limits.X - knob.totalOffsetAngle, limits.Y - knob.totalOffsetAngle);
                var way = MathF.Abs(back) > MathF.Abs(forth) ? back : forth;
                foreach (var place in Around(knob, knob.constraintQuadTransform!, touched, way + MathF.Sign(way) * 3)) yield return place;
                break;
            case CommonHoldableTriggerForPosition drawn:
                var far = drawn.constraintQuadTransform!.VectorToWorld(new(drawn.limitXMinMaxOnConstraintPlane.Y, drawn.limitYMinMaxOnConstraintPlane.Y, 0));
                for (var i = 1; i <= 20; i++) yield return touched + far * i / 20;
                break;
            case DraggableTriggerToTarget part:
                for (var i = 0; i < 30; i++) yield return part.targetPlaces[0].Owner.Position;
                break;
            case DraggableTriggerByPressing held:
                for (var i = 0; i < (held.targetPressingDuration + 0.1f) * 60; i++) yield return touched;
                break;
            case DraggableTriggerForAngle wheel:
                foreach (var place in Around(wheel, wheel.constraintQuadTransform!, touched, (wheel.limitAngleMinMaxAroundNormal.X + wheel.limitAngleMinMaxAroundNormal.Y) * 1.03f)) yield return place;
                break;
            case DraggableTriggerForPosition slider:
                yield return touched + slider.constraintQuadTransform!.VectorToWorld(new(slider.limitXMinMaxOnConstraintPlane.Y * 0.2f, 0, 0));
                break;
        }
    }

    private static IEnumerable<Vector3> Around(Actor thing, SceneObject quad, Vector3 touched, float degrees)
    {
        var (middle, axis) = (thing.Owner.Position, -quad.Forward);
        for (var i = 1; i <= 40; i++) yield return middle + Vector3.Transform(touched - middle, Quaternion.CreateFromAxisAngle(axis, float.DegreesToRadians(degrees * i / 40)));
    }
}
