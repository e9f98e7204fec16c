using System.Numerics;
using Engine.Content.Shapes;
using Engine.Physics;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Tests.Physics;

public class RayTests : EngineTest
{
    private static void Near(Vector3 expected, Vector3 actual, float within = 1e-4f) =>
        Assert.True(Vector3.Distance(expected, actual) < within, $"expected {expected}, got {actual}");

    /// <summary>A collider of each kind that fits the same unit cube, sphere or capsule as the mesh that a renderer would show.</summary>
    private static Collider Add(SceneObject to, string kind) => kind switch
    {
        "box" => to.Add<BoxCollider>(),
        "sphere" => to.Add<SphereCollider>(),
        "capsule" => to.Add<CapsuleCollider>(c => (c.Radius, c.Height) = (0.25f, 1)),
        "mesh" => to.Add<MeshCollider>(c => c.Mesh = Shape.Sphere(1)),
        _ => to.Add<MeshCollider>(c => (c.Mesh, c.Convex) = (Shape.Sphere(1), true)),
    };

    [Theory]
    [InlineData("box")]
    [InlineData("sphere")]
    [InlineData("capsule")]
    [InlineData("mesh")]
    [InlineData("convex")]
    public void EveryShapeIsHitFromOutsideOnlyWhereverItsObjectPutsIt(string kind)
    {
        var above = new SceneObject { LocalPosition = new(10, 0, 0), LocalEuler = new(0, 90, 0), LocalScale = new(2) };
        var thing = new SceneObject("thing", above) { LocalPosition = new(0, 0, 1), LocalScale = new(1, 3, 1) };
        var collider = Add(thing, kind);
        var center = new Vector3(12, 0, 0);
        // 1 high by 3 by 2, half of it above the centre
        Assert.True(Colliders.Raycast(new(new(12, 10, 0), -Vector3.UnitY), out var hit));
        Near(new(12, 3, 0), hit.Point, 0.03f);
        Near(Vector3.UnitY, hit.Normal, 0.3f);
        Assert.Equal(7, hit.Distance, 0.03);
        Assert.Equal(collider, hit.Collider);
        Assert.Equal(thing, hit.Object);
        Assert.False(Colliders.Raycast(new(center, Vector3.UnitY), out _));
        Assert.False(Colliders.Raycast(new(new(12, 10, 0), Vector3.UnitY), out _));
        Assert.False(Colliders.Raycast(new(new(12, 10, 0), -Vector3.UnitY), out _, length: 6.9f));
        Assert.False(Colliders.Raycast(new(new(13.1f, 10, 0), -Vector3.UnitY), out _));
        Near(new(12, 3, 0), new(12, collider.Bounds.Max.Y, 0), 0.03f);

        above.LocalScale = new(-2, 2, 2); // a mirrored object has its outside outside
        Assert.True(Colliders.Raycast(new(new(12, 10, 0), -Vector3.UnitY), out hit));
        Near(Vector3.UnitY, hit.Normal, 0.3f);
        Assert.False(Colliders.Raycast(new(center, Vector3.UnitY), out _));
    }

    [Fact]
    public void ARayTellsTheSlantOfASqueezedSurface()
    {
        var ball = new SceneObject { LocalScale = new(4, 1, 1) };
        ball.Add<SphereCollider>();
        Assert.True(Colliders.Raycast(new(new(1, 5, 0), -Vector3.UnitY), out var hit));
        Near(new(1, MathF.Sqrt(3) / 4, 0), hit.Point);
        Near(Vector3.Normalize(new(1 / 4f, MathF.Sqrt(3) / 4 * 4, 0)), hit.Normal);
    }

    [Fact]
    public void WhatHappensToACollidersObjectCountsForTheNextRay()
    {
        var parent = new SceneObject();
        var thing = new SceneObject("thing", parent);
        var collider = thing.Add<BoxCollider>();
        bool Hit(float x = 0, int layers = Layers.All, bool triggers = true) =>
            Colliders.Raycast(new(new(x, 5, 0), -Vector3.UnitY), out _, layers: layers, triggers: triggers);

        Assert.True(Hit());
        parent.LocalPosition = new(3, 0, 0);
        Assert.False(Hit());
        Assert.True(Hit(3));
        thing.LocalPosition = default;
        parent.LocalPosition = default;
        collider.Size = new(9, 1, 1);
        Assert.True(Hit(4));
        thing.Layer = Layers.IgnoreRaycast;
        Assert.False(Hit(layers: Layers.AllBut(Layers.IgnoreRaycast)));
        Assert.True(Hit(layers: Layers.Mask(Layers.IgnoreRaycast)));
        collider.IsTrigger = true;
        Assert.True(Hit());
        Assert.False(Hit(triggers: false));
        collider.Enabled = false;
        Assert.False(Hit());
        collider.Enabled = true;
        Assert.True(Hit());
        parent.Active = false;
        Assert.False(Hit());
        parent.Active = true;
        Assert.True(Hit());
        collider.Destroy();
        Assert.False(Hit());
        thing.Add<SphereCollider>();
        Assert.True(Hit());
        thing.Destroy();
        Assert.False(Hit());
    }

    [Fact]
    public void AmongThousandsOfMovingCollidersEachIsFound()
    {
        var random = new Random(1);
        var things = Enumerable.Range(0, 2000).Select(_ => new SceneObject { LocalScale = new(0.1f) }).ToArray();
        foreach (var thing in things) thing.Add<BoxCollider>();
        for (var round = 0; round < 20; round++)
        {
            for (var i = 0; i < things.Length; i++)
                if (round == 0 || random.Next(10) < round % 5) things[i].LocalPosition = new(i % 50, random.Next(9), i / 50);
            if (round % 4 == 3) things[random.Next(things.Length)].Active = false;
            for (var i = 0; i < things.Length; i += 7)
            {
                var found = Colliders.Raycast(new(new(i % 50, 20, i / 50), -Vector3.UnitY), out var hit);
                Assert.Equal(things[i].Active, found);
                if (found) Assert.Equal(things[i], hit.Object);
            }
            Frames();
        }
    }

    [Fact]
    public void AllHitsComeNearestFirstOneForEachCollider()
    {
        foreach (var height in (float[])[2, 0, 4])
            new SceneObject($"{height}") { LocalPosition = new(0, height, 0) }.Add<MeshCollider>(c => c.Mesh = Shape.Sphere(1));
        List<RayHit> hits = [];
        Colliders.RaycastAll(new(new(0.01f, 9, 0), -Vector3.UnitY), hits);
        Assert.Equal(["4", "2", "0"], hits.Select(hit => hit.Object.Name));
        Colliders.RaycastAll(new(new(0.01f, 9, 0), -Vector3.UnitY), hits, length: 7);
        Assert.Equal(2, hits.Count);
    }

    [Theory]
    [InlineData("box", 0)]
    [InlineData("sphere", 0)]
    [InlineData("mesh", 0)]
    [InlineData("convex", 0)]
    [InlineData("box", 45)]
    public void AMovingBoxStopsWhereItsCornersAndSidesTouch(string kind, float yaw)
    {
        var thing = new SceneObject { LocalPosition = new(0, 0, 10), LocalScale = new(2) };
        Add(thing, kind);
        var reach = yaw == 0 ? 0.1f : MathF.Sqrt(0.5f); // a side or an edge first
        var turn = Angles.FromEuler(new(0, yaw, 0));
        Assert.True(Colliders.BoxCast(default, yaw == 0 ? new(0.5f, 0.5f, 0.1f) : new(0.5f), turn, Vector3.UnitZ, out var hit));
        Assert.Equal(9 - reach, hit.Distance, 0.02);
        Near(-Vector3.UnitZ, hit.Normal, 0.1f);
        Assert.Equal(9, hit.Point.Z, 0.02);
        Assert.False(Colliders.BoxCast(new(0, 1.7f, 0), new(0.5f), turn, Vector3.UnitZ, out _));
        Assert.True(Colliders.BoxCast(new(0, 1.4f, 0), new(0.5f), turn, Vector3.UnitZ, out _));
        // what it touches from the start does not hold it
        Assert.False(Colliders.BoxCast(new(0, 0, 9), new(0.5f), turn, Vector3.UnitZ, out _));
        Assert.False(Colliders.BoxCast(default, new(0.5f), turn, Vector3.UnitZ, out _, length: 5));
    }

    [Fact]
    public void NoRaySlipsThroughTheEdgesOfAClosedMesh()
    {
        var mesh = Shape.Sphere(1);
        new SceneObject { LocalEuler = new(10, 20, 30) }.Add<MeshCollider>(c => c.Mesh = mesh);
        var random = new Random(2);
        for (var i = 0; i < mesh.Indices.Length; i += 3)
        {
            // onto the middle of an edge, in the mesh's own numbers so that it is met exactly
            var (a, b) = (mesh.Positions[mesh.Indices[i]], mesh.Positions[mesh.Indices[i + 1]]);
            var limit = float.PositiveInfinity;
            var from = new Vector3(random.NextSingle(), random.NextSingle(), random.NextSingle()) * 4 + new Vector3(2);
            if (Vector3.Dot(from - a, a) < 0.3f) from = -from;
            Assert.True(MeshTree.Of(mesh).Raycast(from, (a + b) / 2 * 0.999f - from, ref limit, out _));
        }
    }

    [Fact]
    public void TheHullFillsHollowsAndKeepsCorners()
    {
        // two small cubes side by side, as one mesh with a gap
        var cube = Shape.Box(Vector3.One);
        var corners = cube.Positions.Select(p => p * 0.2f - Vector3.UnitX).Concat(cube.Positions.Select(p => p * 0.2f + Vector3.UnitX)).ToArray();
        var pair = new Mesh("pair", corners, [.. cube.Indices, .. cube.Indices.Select(i => i + cube.Positions.Length)]);
        var thing = new SceneObject();
        var collider = thing.Add<MeshCollider>(c => c.Mesh = pair);
        Assert.False(Colliders.Raycast(new(new(0, 5, 0), -Vector3.UnitY), out _));
        collider.Convex = true;
        Assert.True(Colliders.Raycast(new(new(0, 5, 0), -Vector3.UnitY), out var hit));
        Assert.Equal(0.1f, hit.Point.Y, 1e-4);
        Assert.InRange(Hull.Of(pair).Positions.Length, 8, 12);
    }

    [Theory]
    [InlineData(1, 1, 1)]
    [InlineData(1, 0, 1)]
    [InlineData(0, 0, 1)]
    [InlineData(0, 0, 0)]
    public void EveryMeshHasAClosedHullAlsoAFlatOneALineAndAPoint(float width, float height, float depth)
    {
        var random = new Random(4);
        for (var round = 0; round < 50; round++)
        {
            var corners = new Vector3[random.Next(1, 80)];
            for (var i = 0; i < corners.Length; i++)
                corners[i] = new Vector3(width * random.NextSingle(), height * random.Next(3), depth * random.Next(10)) + new Vector3(5);
            var hull = Hull.Of(new("points", corners, [0, 0, 0]));
            var edges = Enumerable.Range(0, hull.Indices.Length)
                .Select(i => (hull.Indices[i], hull.Indices[i % 3 == 2 ? i - 2 : i + 1])).ToHashSet();
            Assert.True(edges.Count >= 12);
            Assert.All(edges, edge => Assert.Contains((edge.Item2, edge.Item1), edges));
            Assert.All(corners, corner => Assert.True(hull.Bounds.Min.X - 0.02f < corner.X && hull.Bounds.Max.Z + 0.02f > corner.Z));
        }
    }

    [Fact]
    public void WhatIsGoneIsNotKeptThoughNobodyAsks()
    {
        var gone = Gone();
        Frames(2);
        Collect();
        Assert.False(gone.TryGetTarget(out _));

        [System.Runtime.CompilerServices.MethodImpl(System.Runtime.CompilerServices.MethodImplOptions.NoInlining)]
        static WeakReference<SceneObject> Gone()
        {
            var box = new SceneObject("Box");
            box.Add<BoxCollider>();
            Frames();
            box.Destroy();
            return new(box);
        }
    }
}
