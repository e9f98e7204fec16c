using System.Numerics;
using System.Runtime.CompilerServices;
using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Physics;

/// <summary>
/// Finds the triangles of a mesh that a ray hits or a box comes near. Built once for each mesh and shared by all its
/// colliders, whatever their pose.
/// </summary>
internal sealed class MeshTree
{
    private static readonly ConditionalWeakTable<Mesh, Lazy<MeshTree>> Known = [];

    private readonly Vector3[] positions;
    private readonly int[] indices;
    private readonly BoxTree tree;

    private MeshTree(Mesh mesh)
    {
        (positions, indices) = (mesh.Positions, mesh.Indices);
        var items = new BoxTree.Item[indices.Length / 3];
        for (var i = 0; i < items.Length; i++)
        {
            var (a, b, c) = Corners(i);
            items[i] = new() { Min = Vector3.Min(Vector3.Min(a, b), c), Max = Vector3.Max(Vector3.Max(a, b), c), Index = i };
        }
        tree = new BoxTree(items);
    }

    /// <summary>The mesh's tree, built now if nobody needed it before.</summary>
    public static MeshTree Of(Mesh mesh) => Entry(mesh).Value;

    /// <summary>Builds the tree of a mesh, or of its hull, on another thread. Who needs it sooner waits for the rest.</summary>
    public static void Prepare(Mesh mesh, bool hull)
    {
        // Small ones are built sooner than another thread wakes.
        if (mesh.Indices.Length <= 3000) return;
        Interlocked.Increment(ref coming);
        Cores.InTurn(() =>
        {
            try { return Of(hull ? Hull.Of(mesh) : mesh); }
            finally { Interlocked.Decrement(ref coming); }
        });
    }

    private static int coming;

    /// <summary>Whether some are still being built on other threads.</summary>
    public static bool AreComing => Volatile.Read(ref coming) > 0;

    private static Lazy<MeshTree> Entry(Mesh mesh) => Known.GetValue(mesh, static mesh => new(() => new MeshTree(mesh)));

    public (Vector3 A, Vector3 B, Vector3 C) Corners(int triangle) =>
        (positions[indices[3 * triangle]], positions[indices[3 * triangle + 1]], positions[indices[3 * triangle + 2]]);

    /// <summary>A triangle as it stands in the world, its front being what it was in a mirrored object too.</summary>
    public Triangle At(int triangle, in Matrix4x4 toWorld, bool mirrored)
    {
        var (a, b, c) = Corners(triangle);
        if (mirrored) (b, c) = (c, b);
        return new(Vector3.Transform(a, toWorld), Vector3.Transform(b, toWorld), Vector3.Transform(c, toWorld));
    }

    public BoxTree.BoxWalk Near(Bounds box) => tree.Near(box.Min, box.Max);

    public BoxTree.RayWalk Along(Vector3 origin, Vector3 direction, Vector3 halfSize) => tree.Along(origin, direction, halfSize);

    /// <summary>The first triangle whose front the ray hits before the limit. The normal points out, its length is any.</summary>
    /// <param name="limit">In lengths of the direction; becomes that of the hit.</param>
    public bool Raycast(Vector3 origin, Vector3 direction, ref float limit, out Vector3 normal)
    {
        var hit = -1;
        var walk = tree.Along(origin, direction);
        while (walk.Next(limit, out var triangles))
            foreach (var triangle in triangles)
            {
                var (a, b, c) = Corners(triangle);
                if (HitsFront(origin, direction, a, b, c, ref limit)) hit = triangle;
            }
        if (hit < 0)
        {
            normal = default;
            return false;
        }
        var (p, q, r) = Corners(hit);
        normal = Vector3.Cross(q - p, r - p);
        return true;
    }

    /// <summary>Whether a place lies inside the mesh, if that is closed: the next surface is then seen from behind.</summary>
    public bool Contains(Vector3 place)
    {
        // Any direction will do; an odd one keeps clear of corners.
        var direction = new Vector3(0.23f, 0.91f, 0.34f);
        var (front, back) = (float.PositiveInfinity, float.PositiveInfinity);
        var walk = tree.Along(place, direction);
        while (walk.Next(MathF.Min(front, back), out var triangles))
            foreach (var triangle in triangles)
            {
                var (a, b, c) = Corners(triangle);
                HitsFront(place, direction, a, b, c, ref front);
                HitsFront(place, direction, a, c, b, ref back);
            }
        return back < front;
    }

    private static bool HitsFront(Vector3 origin, Vector3 direction, Vector3 a, Vector3 b, Vector3 c, ref float limit)
    {
        a -= origin;
        b -= origin;
        c -= origin;
        // On which side of each edge the ray passes. Both triangles at an edge work out the very same number with
        // opposite signs, so no ray slips through between them.
        var u = Side(direction, c, b);
        var v = Side(direction, a, c);
        var w = Side(direction, b, a);
        if (u < 0 || v < 0 || w < 0) return false;
        var sum = u + v + w;
        if (sum <= 0) return false;
        var distance = Vector3.Dot(a * u + b * v + c * w, direction) / (sum * direction.LengthSquared());
        if (distance < 0 || distance >= limit) return false;
        limit = distance;
        return true;
    }

    // Written out: a product that rounds in one step would not be exactly opposite when the corners are swapped.
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static float Side(Vector3 direction, Vector3 from, Vector3 to) =>
        direction.X * (from.Y * to.Z - from.Z * to.Y)
        + direction.Y * (from.Z * to.X - from.X * to.Z)
        + direction.Z * (from.X * to.Y - from.Y * to.X);
}
