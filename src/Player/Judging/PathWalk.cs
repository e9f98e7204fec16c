using System.Numerics;
using Engine.Animation.Tweens;
using Engine.Physics;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Judging;

/// <summary>What is led along a path: the trail it leaves, its place at the end, and how it goes there by itself.</summary>
internal static class PathWalk
{
    /// <summary>Lets an object leave a trail from now on; none without a material.</summary>
    public static void Trace(SceneObject thing, ref TrailRenderer? trail, Material? material, float width)
    {
        if (material is null) return;
        if (trail == null) trail = thing.Add<TrailRenderer>(made => (made.StartWidth, made.EndWidth, made.EndColor, made.Life) = (width, width / 2, new(0, 0, 0, 0), 2));
        (trail.Enabled, trail.SharedMaterial) = (true, material);
    }

    /// <summary>Lays an object into its place at the end; where there is none, it is gone.</summary>
    public static void Arrive(SceneObject thing, SceneObject? place, Action hide)
    {
        if (place == null)
        {
            hide();
            return;
        }
        thing.Parent = place;
        thing.SetLocalPose(Vector3.Zero, Quaternion.Identity);
    }

    public static IEnumerator<IWait?> Go(SceneObject thing, Collider?[] path, SceneObject? place, Action hide)
    {
        foreach (var piece in path)
        {
            if (piece == null) continue;
            Tween.Position(thing, piece.Owner.Position, 0.5f);
            yield return Wait.Seconds(0.5f);
        }
        if (place == null)
        {
            hide();
            yield break;
        }
        thing.Parent = place;
        Tween.LocalPosition(thing, Vector3.Zero, 1);
        Tween.LocalEuler(thing, Vector3.Zero, 1);
    }
}
