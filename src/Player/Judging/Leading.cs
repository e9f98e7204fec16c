using System.Numerics;
using Engine.Physics;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Judging;

/// <summary>A thing that is led along a path, which is a row of colliders. All of them must be passed; the end alone is not enough.</summary>
/// <param name="over">Hears, at every look, which piece is under the pointer, or -1.</param>
public sealed class Leading(Component thing, Action<int>? over = null)
{
    private Collider?[] path = [];
    private TrailRenderer? trail;
    private Ray before;
    private float depth;
    private bool overItself, hasMetPath;

    /// <summary>It was led to the end: whoever goes on past that has not left the path.</summary>
    private bool hasArrived;

    /// <summary>What was passed so far, in all attempts together.</summary>
    public bool[] Passed { get; private set; } = [];

    public void Lay(Collider?[] path) => (this.path, Passed) = (path, new bool[path.Length]);

    /// <param name="trailMaterial">Marks the way if there is one.</param>
    public void Begin(Hand hand, Material? trailMaterial, float trailWidth)
    {
        before = hand.CreateRay();
        depth = Dragging.DepthAlong(before, thing.Owner.Position);
        // The first frame still sees the thing itself.
        (overItself, hasMetPath, hasArrived) = (true, false, false);
        PathWalk.Trace(thing.Owner, ref trail, trailMaterial, trailWidth);
    }

    /// <summary>Whether the pointer is on the path, or may leave it.</summary>
    /// <param name="strict">Leaving it is a mistake.</param>
    /// <param name="behindOthers">The path is reached also behind other things.</param>
    /// <param name="end">Where the thing jumps once the whole path is done, if it does.</param>
    public bool Follow(Hand hand, bool strict, bool behindOthers = false, SceneObject? end = null, bool endsAnywhere = false)
    {
        var (ray, first) = (hand.CreateRay(), overItself);
        overItself = false;
        PassBetween(ray, behindOthers);
        var index = Under(hand, ray, behindOthers, out var point);
        Note(index);
        if (index < 0)
        {
            if (first || hasArrived) return true;
            // It may lie beside the path, and is led there first.
            if (strict && hasMetPath) return false;
            if (depth > 0) Dragging.MoveToward(thing.Owner, ray.At(depth));
            return true;
        }
        if (end != null && IsDone(hand, behindOthers, endsAnywhere)) thing.Owner.SetPose(end.Position, end.Rotation);
        else Dragging.MoveToward(thing.Owner, point);
        depth = Dragging.DepthAlong(ray, thing.Owner.Position);
        return true;
    }

    /// <summary>Whether the thing may be let go here.</summary>
    /// <param name="endsAnywhere">Any place will do once all pieces were passed, and not only the last one.</param>
    public bool IsDone(Hand? hand, bool behindOthers = false, bool endsAnywhere = false)
    {
        if (hand == null || path.Length == 0 || Array.IndexOf(Passed, false) >= 0) return false;
        if (hasArrived || endsAnywhere && hand.hittingObj) return true;
        var index = Under(hand, hand.CreateRay(), behindOthers, out _);
        return index >= 0 && (endsAnywhere || IsEnd(index));
    }

    /// <summary>The piece that the hand points at counts as passed.</summary>
    public bool Touches(Hand hand)
    {
        var index = Under(hand, default, behindOthers: false, out _);
        if (index >= 0) Pass(index);
        return index >= 0;
    }

    /// <summary>The whole path is to be gone again.</summary>
    public void Forget() => Array.Clear(Passed);

    /// <summary>The way back is none that the learner went.</summary>
    public void ClearTrail()
    {
        if (trail != null) trail.Clear();
    }

    /// <summary>What is wiped to and fro, or goes in a circle, passes a piece more than once.</summary>
    private void Pass(int index)
    {
        for (var i = index; i < path.Length; i++) Passed[i] |= path[i] == path[index];
    }

    private bool IsEnd(int index) => path[index] == path[^1];

    private int Under(Hand hand, Ray ray, bool behindOthers, out Vector3 point)
    {
        var index = hand.hittingObj ? PathSearch.IndexOf(path, hand.HitInfo.Collider) : -1;
        point = hand.HitInfo.Point;
        return index < 0 && behindOthers ? PathSearch.FindBehind(path, ray, out point) : index;
    }

    /// <summary>Notes what the pointer has passed since the frame before.</summary>
    private void PassBetween(Ray now, bool behindOthers)
    {
        var looks = PathSearch.LooksBetween(before, now);
        for (var i = 1; i < looks; i++)
            if (PathSearch.Find(path, PathSearch.Between(before, now, i / (float)looks), behindOthers) is >= 0 and var index) Note(index);
        before = now;
    }

    private void Note(int index)
    {
        if (index >= 0)
        {
            Pass(index);
            (hasMetPath, hasArrived) = (true, IsEnd(index) && Array.IndexOf(Passed, false) < 0);
        }
        if (index >= 0 || !hasArrived) over?.Invoke(index);
    }
}
