using System.Numerics;
using System.Runtime.InteropServices;
using Engine.Base;
using Engine.Scenes;

namespace Engine.Physics;

/// <summary>
/// All colliders that are switched on, arranged so that a ray looks at few of them. Those that stand still lie in a tree;
/// those that moved lately in a loose row, until enough of them have come to rest. Nothing happens while nothing moves
/// and nobody asks.
/// </summary>
internal static class ColliderRegister
{
    private const int LooseAtLeast = 32;

    private static readonly List<Collider> Loose = [];
    private static readonly List<Collider> Moved = [];
    private static Collider?[] inTree = [];
    private static BoxTree tree = new([]);
    private static int treeCount;
    private static long sortedAt;

    /// <summary>Goes up whenever a collider comes, goes, moves or changes.</summary>
    public static int Version { get; private set; }

    public static void Add(Collider collider)
    {
        collider.Place = Loose.Count;
        collider.InTree = false;
        Loose.Add(collider);
        Touch(collider);
    }

    public static void Remove(Collider collider)
    {
        if (collider.Place < 0) return;
        TakeOut(collider);
        collider.Place = -1;
        Version++;
        // Where nobody asks for a long time, what is gone must not be kept with its whole scene.
        if (Moved.Count > 2 * (Loose.Count + treeCount)) ForgetGone();
    }

    /// <summary>Notes that a collider is not what or where it was.</summary>
    public static void Touch(Collider collider)
    {
        Version++;
        collider.TouchedAt = Time.Frame;
        if (collider.Touched) return;
        collider.Touched = true;
        Moved.Add(collider);
    }

    public static void Reset()
    {
        Loose.Clear();
        Moved.Clear();
        (inTree, tree, treeCount) = ([], new([]), 0);
    }

    private static void ForgetGone() => Moved.RemoveAll(collider =>
    {
        if (collider.Place >= 0) return false;
        collider.Touched = false;
        return true;
    });

    private static void TakeOut(Collider collider)
    {
        if (collider.InTree)
        {
            inTree[collider.Place] = null;
            treeCount--;
            return;
        }
        var last = Loose[^1];
        Loose[last.Place = collider.Place] = last;
        Loose.RemoveAt(Loose.Count - 1);
    }

    /// <summary>Looks where those are that moved since the last question.</summary>
    private static void Refresh()
    {
        foreach (var collider in Moved)
        {
            collider.Touched = false;
            if (collider.Place < 0) continue;
            collider.Box = collider.HasShape ? collider.Bounds : default;
            if (!collider.InTree) continue;
            TakeOut(collider);
            (collider.InTree, collider.Place) = (false, Loose.Count);
            Loose.Add(collider);
        }
        Moved.Clear();
        if (sortedAt == Time.Frame || Loose.Count <= LooseAtLeast + treeCount / 8) return;
        sortedAt = Time.Frame;
        var resting = 0;
        foreach (var collider in Loose)
            if (Rests(collider)) resting++;
        if (resting > LooseAtLeast + treeCount / 8) Sort(resting);
    }

    private static bool Rests(Collider collider) => collider.TouchedAt < Time.Frame - 1;

    /// <summary>Builds the tree anew, with all that stands still.</summary>
    private static void Sort(int resting)
    {
        var still = new Collider?[treeCount + resting];
        var count = 0;
        foreach (var collider in inTree)
            if (!ReferenceEquals(collider, null)) still[count++] = collider;
        foreach (var collider in Loose)
            if (Rests(collider)) still[count++] = collider;
        Loose.RemoveAll(Rests);
        for (var i = 0; i < Loose.Count; i++) Loose[i].Place = i;

        var items = new BoxTree.Item[count];
        for (var i = 0; i < count; i++)
        {
            var collider = still[i]!;
            (collider.InTree, collider.Place) = (true, i);
            items[i] = new() { Min = collider.Box.Min, Max = collider.Box.Max, Index = i };
        }
        (inTree, tree, treeCount) = (still, new(items), count);
    }

    /// <summary>Walks the colliders that a ray, or a box moving along it, comes near.</summary>
    public static RayWalk Along(Vector3 origin, Vector3 direction, Vector3 halfSize = default)
    {
        Refresh();
        return new(origin, direction, halfSize);
    }

    /// <summary>Adds every collider whose box meets a box.</summary>
    public static void CollectNear(Bounds box, List<Collider> into)
    {
        Refresh();
        foreach (var collider in Loose)
            if (collider.Box.Meets(box)) into.Add(collider);
        var near = tree.Near(box.Min, box.Max);
        while (near.Next(0, out var group))
            foreach (var index in group)
            {
                var collider = inTree[index];
                if (collider != null && collider.Box.Meets(box)) into.Add(collider);
            }
    }

    public ref struct RayWalk
    {
        private readonly Vector3 origin, inverse, halfSize;
        private BoxTree.RayWalk groups;
        private ReadOnlySpan<int> group;
        private ReadOnlySpan<Collider> loose;

        internal RayWalk(Vector3 origin, Vector3 direction, Vector3 halfSize)
        {
            (this.origin, inverse, this.halfSize) = (origin, BoxTree.Inverse(direction), halfSize);
            groups = tree.Along(origin, direction, halfSize);
            loose = CollectionsMarshal.AsSpan(Loose);
        }

        /// <summary>The next collider whose box is reached before the limit.</summary>
        public bool Next(float limit, out Collider collider)
        {
            while (!loose.IsEmpty)
            {
                collider = loose[0];
                loose = loose[1..];
                if (BoxTree.Enter(origin, inverse, collider.Box.Min - halfSize, collider.Box.Max + halfSize) <= limit) return true;
            }
            while (true)
            {
                while (!group.IsEmpty)
                {
                    var candidate = inTree[group[0]];
                    group = group[1..];
                    // A group's box is far larger than what lies in it.
                    if (candidate == null || !(BoxTree.Enter(origin, inverse, candidate.Box.Min - halfSize, candidate.Box.Max + halfSize) <= limit)) continue;
                    collider = candidate;
                    return true;
                }
                if (groups.Next(limit, out group)) continue;
                collider = null!;
                return false;
            }
        }
    }
}
