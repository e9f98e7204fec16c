using System.Numerics;
using System.Runtime.CompilerServices;
using Engine.Base;

namespace Engine.Physics;

/// <summary>
/// Boxes arranged so that those along a ray, or near another box, are found without a look at the rest. It is built
/// once for a set of boxes; the triangles of a mesh and the colliders of the world both lie in one.
/// </summary>
internal sealed class BoxTree
{
    /// <summary>A box to be sorted in, with the number by which it is found again.</summary>
    public struct Item
    {
        public Vector3 Min;
        public int Index;
        public Vector3 Max;
    }

    /// <summary>An inner node has its two children side by side, at First; a leaf has its items from First on.</summary>
    private struct Node
    {
        public Vector3 Min;
        public int First;
        public Vector3 Max;
        public int Count;
    }

    private const int LeafSize = 4;
    private const int BinCount = 16;

    // Beyond this depth nodes are halved by number, so that no arrangement of boxes outgrows the walkers' stacks.
    private const int GreedyDepth = 32;
    private const int StackSize = 64;

    // From this size on a half is worth another thread.
    private const int ThreadSize = 1 << 14;

    private readonly Node[] nodes;
    private readonly int[] order;
    private int nodeCount;

    /// <summary>Builds the tree; the items are left in another order.</summary>
    public BoxTree(Item[] items)
    {
        nodes = new Node[Math.Max(2 * items.Length, 2)];
        order = new int[items.Length];
        nodeCount = 1;
        if (items.Length == 0) return;
        Split(items, 0, 0, items.Length, 0);
        for (var i = 0; i < items.Length; i++) order[i] = items[i].Index;
    }

    private void Split(Item[] items, int at, int first, int count, int depth)
    {
        var range = items.AsSpan(first, count);
        Vector3 min = range[0].Min, max = range[0].Max;
        Vector3 centerMin = min + max, centerMax = centerMin; // twice the centres, which saves the halving
        foreach (ref readonly var item in range)
        {
            min = Vector3.Min(min, item.Min);
            max = Vector3.Max(max, item.Max);
            var center = item.Min + item.Max;
            centerMin = Vector3.Min(centerMin, center);
            centerMax = Vector3.Max(centerMax, center);
        }
        ref var node = ref nodes[at];
        (node.Min, node.Max) = (min, max);
        if (count <= LeafSize)
        {
            (node.First, node.Count) = (first, count);
            return;
        }
        var spread = centerMax - centerMin;
        var axis = spread.X >= spread.Y && spread.X >= spread.Z ? 0 : spread.Y >= spread.Z ? 1 : 2;
        var half = depth < GreedyDepth && spread[axis] > 0 ? Sort(range, axis, centerMin[axis], BinCount / spread[axis]) : 0;
        if (half == 0 || half == count) half = count / 2;
        var children = Interlocked.Add(ref nodeCount, 2) - 2;
        (node.First, node.Count) = (children, 0);
        if (count >= ThreadSize)
        {
            Cores.Share(2, side => Split(items, children + side, first + side * half, side == 0 ? half : count - half, depth + 1));
            return;
        }
        Split(items, children, first, half, depth + 1);
        Split(items, children + 1, first + half, count - half, depth + 1);
    }

    /// <summary>
    /// Brings the items of the first half to the front and tells how many they are. The halves are chosen so that a ray
    /// has the least to do: by the surface of the boxes around them times the number inside.
    /// </summary>
    private static int Sort(Span<Item> range, int axis, float origin, float binsPerLength)
    {
        Span<Vector3> mins = stackalloc Vector3[BinCount], maxs = stackalloc Vector3[BinCount];
        Span<int> counts = stackalloc int[BinCount];
        Span<float> costs = stackalloc float[BinCount];
        mins.Fill(new(float.PositiveInfinity));
        maxs.Fill(new(float.NegativeInfinity));
        counts.Clear();
        foreach (ref readonly var item in range)
        {
            var bin = Bin(item, axis, origin, binsPerLength);
            counts[bin]++;
            mins[bin] = Vector3.Min(mins[bin], item.Min);
            maxs[bin] = Vector3.Max(maxs[bin], item.Max);
        }

        Vector3 min = new(float.PositiveInfinity), max = new(float.NegativeInfinity);
        var held = 0;
        for (var bin = BinCount - 1; bin > 0; bin--)
        {
            min = Vector3.Min(min, mins[bin]);
            max = Vector3.Max(max, maxs[bin]);
            costs[bin] = (held += counts[bin]) * Surface(min, max);
        }
        (min, max, held) = (new(float.PositiveInfinity), new(float.NegativeInfinity), 0);
        var (best, bestCost) = (1, float.PositiveInfinity);
        for (var bin = 1; bin < BinCount; bin++)
        {
            min = Vector3.Min(min, mins[bin - 1]);
            max = Vector3.Max(max, maxs[bin - 1]);
            var cost = costs[bin] + (held += counts[bin - 1]) * Surface(min, max);
            if (cost < bestCost) (best, bestCost) = (bin, cost);
        }

        int front = 0, back = range.Length - 1;
        while (true)
        {
            while (front <= back && Bin(range[front], axis, origin, binsPerLength) < best) front++;
            while (front <= back && Bin(range[back], axis, origin, binsPerLength) >= best) back--;
            if (front >= back) return front;
            (range[front], range[back]) = (range[back], range[front]);
        }

        static float Surface(Vector3 min, Vector3 max)
        {
            var size = max - min;
            return size.X < 0 ? 0 : size.X * size.Y + size.Y * size.Z + size.Z * size.X;
        }
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static int Bin(in Item item, int axis, float origin, float binsPerLength)
    {
        var center = axis == 0 ? item.Min.X + item.Max.X : axis == 1 ? item.Min.Y + item.Max.Y : item.Min.Z + item.Max.Z;
        return Math.Clamp((int)((center - origin) * binsPerLength), 0, BinCount - 1);
    }

    /// <summary>Walks the groups of items that a ray comes near, the nearest first as far as the groups allow.</summary>
    /// <param name="halfSize">For a moving box in place of a ray: half its size.</param>
    public RayWalk Along(Vector3 origin, Vector3 direction, Vector3 halfSize = default) => new(this, origin, direction, halfSize);

    /// <summary>Walks the groups of items around a box, the nearest first as far as the groups allow.</summary>
    public BoxWalk Near(Vector3 min, Vector3 max) => new(this, min, max);

    [InlineArray(StackSize)]
    private struct Stack<T>
    {
        private T first;
    }

    public ref struct RayWalk
    {
        private readonly BoxTree tree;
        private readonly Vector3 origin, inverse, halfSize;
        private Stack<(int Node, float Distance)> waiting;
        private int count;

        internal RayWalk(BoxTree tree, Vector3 origin, Vector3 direction, Vector3 halfSize)
        {
            (this.tree, this.origin, this.halfSize, inverse) = (tree, origin, halfSize, Inverse(direction));
            if (tree.order.Length == 0) return;
            waiting[0] = (0, Distance(tree.nodes[0]));
            count = 1;
        }

        /// <summary>The next group that the ray enters before the limit.</summary>
        public bool Next(float limit, out ReadOnlySpan<int> items)
        {
            while (count > 0)
            {
                var (at, distance) = waiting[--count];
                while (distance <= limit)
                {
                    ref readonly var node = ref tree.nodes[at];
                    if (node.Count > 0)
                    {
                        items = tree.order.AsSpan(node.First, node.Count);
                        return true;
                    }
                    var (near, far) = (node.First, node.First + 1);
                    var (nearDistance, farDistance) = (Distance(tree.nodes[near]), Distance(tree.nodes[far]));
                    if (farDistance < nearDistance) (near, far, nearDistance, farDistance) = (far, near, farDistance, nearDistance);
                    if (farDistance <= limit) waiting[count++] = (far, farDistance);
                    (at, distance) = (near, nearDistance);
                }
            }
            items = default;
            return false;
        }

        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        private readonly float Distance(in Node node) => Enter(origin, inverse, node.Min - halfSize, node.Max + halfSize);
    }

    /// <summary>What <see cref="Enter"/> wants to know of a ray's direction.</summary>
    public static Vector3 Inverse(Vector3 direction)
    {
        return new(Of(direction.X), Of(direction.Y), Of(direction.Z));

        // A direction along a side would make 0 times infinity of a ray that starts on that side.
        static float Of(float value) => 1 / (MathF.Abs(value) > 1e-18f ? value : MathF.CopySign(1e-18f, value));
    }

    /// <summary>Where a ray enters a box, 0 if it starts inside, NaN if it misses.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static float Enter(Vector3 origin, Vector3 inverse, Vector3 min, Vector3 max)
    {
        var a = (min - origin) * inverse;
        var b = (max - origin) * inverse;
        var enter = Vector3.Min(a, b);
        var leave = Vector3.Max(a, b);
        var first = MathF.Max(MathF.Max(enter.X, enter.Y), MathF.Max(enter.Z, 0));
        // A little more than exact, or rounding would lose rays that graze a flat box.
        var last = MathF.Min(MathF.Min(leave.X, leave.Y), leave.Z) * 1.000001f;
        return first <= last ? first : float.NaN;
    }

    public ref struct BoxWalk
    {
        private readonly BoxTree tree;
        private readonly Vector3 min, max;
        private Stack<int> waiting;
        private int count;

        internal BoxWalk(BoxTree tree, Vector3 min, Vector3 max)
        {
            (this.tree, this.min, this.max) = (tree, min, max);
            count = tree.order.Length == 0 ? 0 : 1; // the root is node 0
        }

        /// <summary>The next group that is no farther from the box than the limit; 0 asks for those that meet it.</summary>
        public bool Next(float limit, out ReadOnlySpan<int> items)
        {
            while (count > 0)
            {
                ref readonly var node = ref tree.nodes[waiting[--count]];
                if (DistanceSquared(node) > limit * limit) continue;
                if (node.Count > 0)
                {
                    items = tree.order.AsSpan(node.First, node.Count);
                    return true;
                }
                // The nearer one first: what is found there may make the other one too far.
                var first = DistanceSquared(tree.nodes[node.First]) <= DistanceSquared(tree.nodes[node.First + 1]) ? 0 : 1;
                waiting[count++] = node.First + 1 - first;
                waiting[count++] = node.First + first;
            }
            items = default;
            return false;
        }

        private readonly float DistanceSquared(in Node node) =>
            Vector3.Max(Vector3.Max(node.Min - max, min - node.Max), Vector3.Zero).LengthSquared();
    }
}
