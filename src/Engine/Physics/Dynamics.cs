using System.Diagnostics;
using System.Numerics;
using Engine.Base;
using Engine.Scenes;
using Jitter2.Collision;
using Jitter2.Collision.Shapes;
using Jitter2.Dynamics;
using Jitter2.LinearMath;

namespace Engine.Physics;

/// <summary>
/// Moves rigid bodies. The simulation knows them and, of everything else that is solid, what lies near one that moves. While
/// all rest and nothing near them changes it does nothing.
/// </summary>
internal static class Dynamics
{
    /// <summary>Simulated lengths in a metre: the library lets things sink in by a hundredth, which would be seen on a bolt.</summary>
    public const float Scale = 10;

    private const float Gravity = 9.81f;
    private const float LongestStep = 1 / 240f;

    /// <summary>What happens in a longer frame is lost, or a slow machine would never catch up; and where so much falls that simulating it takes longer, it falls slowly.</summary>
    private const float LongestFrame = 0.1f;

    /// <summary>In metres. The library throws at what is much larger, which would end the program.</summary>
    private const float Largest = 1_000_000;

    // What the learner carries and the rig itself are no obstacles.
    private static readonly int Obstacles = Layers.AllBut(Layers.IgnoreRaycast, Layers.GeneralCtrller);

    private static readonly List<DrivenBody> Bodies = [];
    private static readonly List<Collider> Near = [];
    private static readonly Dictionary<(Collider Collider, int Triangle), Obstacle> Known = [];
    private static readonly List<(Collider Collider, int Triangle)> Gone = [];
    private static readonly MostPairs Pairs = new();
    private static Jitter2.World? world;
    private static int seenVersion;

    private sealed class Obstacle(Jitter2.Dynamics.RigidBody body)
    {
        public readonly Jitter2.Dynamics.RigidBody Body = body;
        public readonly long MadeAt = Time.Frame;
        public long UsedAt;
    }

    public static DrivenBody Add(RigidBody component)
    {
        world ??= new() { Gravity = new(0, -Gravity * Scale, 0), NarrowPhaseFilter = new FrontsOnly(), BroadPhaseFilter = Pairs };
        var body = world.CreateRigidBody();
        body.Damping = (0, 0);
        body.EnableCcd = true;
        var driven = new DrivenBody(component, body);
        Bodies.Add(driven);
        return driven;
    }

    public static void Remove(DrivenBody driven)
    {
        Bodies.Remove(driven);
        if (Bodies.Count == 0) Reset();
        else world!.Remove(driven.Body);
    }

    public static void Reset()
    {
        Bodies.Clear();
        Known.Clear();
        world?.Dispose();
        world = null;
    }

    /// <summary>Once a frame, after everything that may place a body.</summary>
    public static void Step(float seconds)
    {
        if (world is null || seconds <= 0 || seenVersion == ColliderRegister.Version && Bodies.TrueForAll(static driven => !driven.Body.IsActive && !driven.IsPushed)) return;
        try { Move(MathF.Min(seconds, LongestFrame)); }
        catch (Exception e)
        {
            // The library throws at speeds beyond all measure, and a lesson may ask for any force. Its world cannot be relied on after that.
            Log.Error("Things are pushed too hard to be simulated, and none moves any more", e);
            foreach (var driven in Bodies.ToArray()) driven.Component.Enabled = false;
        }
        seenVersion = ColliderRegister.Version;
    }

    private static void Move(float seconds)
    {
        foreach (var driven in Bodies)
        {
            driven.TakeShape();
            driven.TakePlace();
        }
        FindObstacles(seconds);
        var count = (int)MathF.Ceiling(seconds / LongestStep - 0.01f);
        var begun = Stopwatch.GetTimestamp();
        for (var i = 0; i < count && (i == 0 || Time.Driven || Stopwatch.GetElapsedTime(begun).TotalSeconds < LongestFrame); i++)
        {
            foreach (var driven in Bodies) driven.Accelerate(seconds / count);
            Pairs.Left = MostPairs.AtOnce;
            world!.Step(seconds / count, multiThread: false);
        }
        foreach (var driven in Bodies)
        {
            driven.EndFrame();
            driven.PutOwner();
        }
    }

    /// <summary>Whether a collider is small enough to be simulated; the scale of a slip can be anything.</summary>
    public static bool CanHold(Collider collider) => collider.Bounds is var box && Vector3.Distance(box.Min, box.Max) < Largest;

    private static void FindObstacles(float seconds)
    {
        foreach (var driven in Bodies)
        {
            var reach = driven.Reach(seconds);
            Near.Clear();
            ColliderRegister.CollectNear(reach, Near);
            foreach (var collider in Near)
            {
                if (!Colliders.Counts(collider, Obstacles, triggers: false) || !CanHold(collider) || collider.Owner.GetAbove<RigidBody>() is { Body: not null }) continue;
                if (collider is MeshCollider { Convex: false } mesh) UseTriangles(driven, mesh, reach);
                else Use(driven, collider, -1, static (collider, _) => collider.Solid is var solid ? new PartShape<Solid>(solid, solid.Center, Quaternion.Identity, Scale) : null!);
            }
        }
        foreach (var (key, obstacle) in Known)
            if (obstacle.UsedAt < Time.Frame) Gone.Add(key);
        foreach (var key in Gone)
        {
            world!.Remove(Known[key].Body);
            Known.Remove(key);
        }
        Gone.Clear();
    }

    private static void UseTriangles(DrivenBody driven, MeshCollider mesh, Bounds reach)
    {
        var near = mesh.Triangles.Near(reach.Transformed(mesh.Owner.WorldToLocal));
        while (near.Next(0, out var group))
            foreach (var index in group)
                Use(driven, mesh, index, static (collider, index) =>
                {
                    var toWorld = collider.Owner.LocalToWorld;
                    var triangle = ((MeshCollider)collider).Triangles.At(index, toWorld, mirrored: toWorld.GetDeterminant() < 0);
                    return new PartShape<Triangle>(triangle, triangle.A, Quaternion.Identity, Scale);
                });
    }

    private static void Use(DrivenBody driven, Collider collider, int triangle, Func<Collider, int, RigidBodyShape> make)
    {
        if (Known.TryGetValue((collider, triangle), out var known) && known.MadeAt <= collider.TouchedAt)
        {
            world!.Remove(known.Body);
            known = null;
        }
        if (known is null)
        {
            var body = world!.CreateRigidBody();
            body.MotionType = MotionType.Static;
            body.AddShape(make(collider, triangle), MassInertiaUpdateMode.Preserve);
            Known[(collider, triangle)] = known = new(body);
            driven.Body.SetActivationState(true);
        }
        known.UsedAt = Time.Frame;
    }

    /// <summary>A triangle of an exact mesh is solid from its front only.</summary>
    private sealed class FrontsOnly : INarrowPhaseFilter
    {
        public bool Filter(RigidBodyShape shapeA, RigidBodyShape shapeB, ref JVector pointA, ref JVector pointB, ref JVector normal, ref float penetration) =>
            shapeA is PartShape<Triangle> a ? Vector3.Dot(a.Shape.Normal, normal) > 0 : shapeB is not PartShape<Triangle> b || Vector3.Dot(b.Shape.Normal, normal) < 0;
    }

    /// <summary>Thousands of bodies in one place would hold the program for minutes: those beyond this many sink into one another, until the others have pushed them apart.</summary>
    private sealed class MostPairs : IBroadPhaseFilter
    {
        public const int AtOnce = 20_000;

        public int Left;

        public bool Filter(IDynamicTreeProxy proxyA, IDynamicTreeProxy proxyB) =>
            proxyA is not RigidBodyShape { RigidBody.MotionType: MotionType.Dynamic } || proxyB is not RigidBodyShape { RigidBody.MotionType: MotionType.Dynamic } || Left-- > 0;
    }
}
