using System.Numerics;
using Engine.Scenes;

namespace Engine.Physics;

/// <summary>
/// An upright capsule that walks: it stands on the ground, climbs steps and slopes, slides along walls and falls where
/// the ground ends. Other code may place or tween its object at any time; it then goes on from there. Its feet are at the
/// place of the object if the centre lies half the height above it.
/// </summary>
public sealed class WalkingBody : CapsuleCollider
{
    private const float Gravity = 9.81f;

    /// <summary>How quickly the view follows the feet up and down, as a share a second.</summary>
    private const float Softness = 10;

    /// <summary>How far down ground is looked for. Where there is none the body stays at its height.</summary>
    private const float Abyss = 1000;

    // What the learner carries and the rig itself are no obstacles.
    private static readonly int Obstacles = Layers.AllBut(Layers.IgnoreRaycast, Layers.GeneralCtrller);

    private static readonly List<WalkingBody> All = [];
    private static readonly List<Collider> Around = [];

    private Vector3 feet; // where it really stands; the object follows softly, or stairs would shake the view
    private Vector3 placed;
    private Vector3 rest;
    private float fallSpeed;
    private bool atRest;
    private int seenVersion;

    public WalkingBody() => (Center, Radius, Height) = (new(0, 0.9f, 0), 0.28f, 1.8f);

    /// <summary>Shorter moves are saved up until they come to this much.</summary>
    [Authored] public float MinMoveDistance { get; set; } = 0.001f;

    /// <summary>What is no higher than this is climbed.</summary>
    [Authored] public float StepHeight { get; set; } = 0.35f;

    /// <summary>In degrees; what is steeper is a wall.</summary>
    [Authored] public float MaxSlope { get; set; } = 50;

    public bool IsOnGround { get; private set; }

    private float WorldRadius => Radius * MathF.Abs(Owner.WorldScale.X);
    private float WorldHeight => Height * MathF.Abs(Owner.WorldScale.Y);

    /// <summary>From the object's place to the lowest point of the capsule.</summary>
    private Vector3 ToFeet => Owner.VectorToWorld(Center) - Vector3.UnitY * (WorldHeight / 2);

    protected internal override void OnEnable()
    {
        base.OnEnable();
        All.Add(this);
        Volumes.Bodies.Add(this);
        placed = new(float.NaN);
    }

    protected internal override void OnDisable()
    {
        base.OnDisable();
        All.Remove(this);
        Volumes.Bodies.Remove(this);
    }

    /// <summary>Walks a way over the ground, as far as walls let it; heights follow the ground by themselves.</summary>
    public void Walk(Vector3 way)
    {
        if (!IsActiveAndEnabled) return;
        rest += way with { Y = 0 };
        var length = rest.Length();
        if (!(length >= MinMoveDistance) || length == 0) return;
        NoticePlacement();
        // Short enough that no wall, however thin, is ever behind the middle of the body.
        var count = (int)MathF.Ceiling(MathF.Min(length / (WorldRadius / 2), 1000));
        var step = rest / count;
        rest = default;
        for (var i = 0; i < count; i++)
            if (!Step(step)) break;
        atRest = false;
        PutAt(feet with { Y = Owner.Position.Y + ToFeet.Y });
    }

    /// <summary>Forgets what was saved up of a move too short to make.</summary>
    public void Stop() => rest = default;

    /// <summary>Once a frame, after everything that may place a body: falling, and standing on what moves.</summary>
    internal static void StepAll(float seconds)
    {
        for (var i = All.Count - 1; i >= 0; i--)
            if (All[i].IsActiveAndEnabled) All[i].Stand(seconds);
    }

    internal static void Reset() => All.Clear();

    private void Stand(float seconds)
    {
        // Whoever is being moved by others does not fall meanwhile.
        if (NoticePlacement() || seconds <= 0) return;
        var height = Owner.Position.Y + ToFeet.Y;
        if (atRest && seenVersion == ColliderRegister.Version) return;
        if (!FindGround(feet, StepHeight, Abyss, out var ground, out _) && !FindGround(feet, WorldHeight, 0, out ground, out _))
        {
            (IsOnGround, fallSpeed, atRest, seenVersion) = (false, 0, true, ColliderRegister.Version);
            return;
        }
        if (feet.Y - ground <= (IsOnGround ? StepHeight : 0.01f))
        {
            (feet.Y, IsOnGround, fallSpeed) = (ground, true, 0);
            var left = (height - ground) * MathF.Exp(-Softness * seconds);
            atRest = MathF.Abs(left) < 0.0005f;
            if (MathF.Abs(height - ground) > 0.00001f) PutAt(feet with { Y = atRest ? ground : ground + left });
            seenVersion = ColliderRegister.Version;
            return;
        }
        IsOnGround = atRest = false;
        fallSpeed += Gravity * seconds;
        feet.Y = MathF.Max(feet.Y - fallSpeed * seconds, ground);
        PutAt(feet with { Y = MathF.Max(height - fallSpeed * seconds, feet.Y) });
    }

    /// <summary>Whether somebody else has put the object elsewhere; the body then goes on from there.</summary>
    private bool NoticePlacement()
    {
        if (Owner.Position == placed) return false;
        placed = Owner.Position;
        feet = placed + ToFeet;
        (IsOnGround, fallSpeed, atRest) = (false, 0, false);
        return true;
    }

    private void PutAt(Vector3 shownFeet)
    {
        Owner.Position = shownFeet - ToFeet;
        placed = Owner.Position;
    }

    private bool Step(Vector3 step)
    {
        var next = feet + step;
        if (!PushOut(ref next)) return false;
        if (FindGround(next, StepHeight, StepHeight, out var ground, out var slope) && ground > feet.Y && slope != default)
        {
            // Too steep to climb: along its foot, as along a wall.
            next = feet + step - slope * MathF.Min(Vector3.Dot(step, slope), 0);
            if (!PushOut(ref next)) return false;
            if (FindGround(next, StepHeight, StepHeight, out ground, out slope) && ground > feet.Y + 0.001f && slope != default) return false;
        }
        if (IsOnGround && ground > float.NegativeInfinity) next.Y = ground;
        feet = next;
        return true;
    }

    /// <summary>
    /// Moves a place for the feet sideways until nothing higher than a step reaches into the body. False where that
    /// cannot be, unless the body is in such a place already.
    /// </summary>
    private bool PushOut(ref Vector3 at)
    {
        var left = 0f;
        for (var round = 0; round < 8; round++)
        {
            left = Deepest(at, out var away);
            var aside = away with { Y = 0 };
            if (left < 0.0001f) return true;
            if (aside.LengthSquared() < 0.1f) break; // a ceiling, or a table top
            at += aside * (left / aside.LengthSquared());
        }
        return left < 0.01f || left <= Deepest(feet, out _) + 0.0001f;
    }

    /// <summary>How far the worst obstacle reaches into the body above the height of a step.</summary>
    private float Deepest(Vector3 at, out Vector3 away)
    {
        var (radius, height) = (WorldRadius, WorldHeight);
        var low = MathF.Min(StepHeight + radius, height - radius);
        var half = MathF.Max(height - radius - low, 0) / 2;
        var core = new Solid(Matrix4x4.CreateTranslation(at + Vector3.UnitY * (low + half)), default, new(0, half, 0), 0);
        Around.Clear();
        var box = core.Bounds;
        ColliderRegister.CollectNear(new(box.Min - new Vector3(radius), box.Max + new Vector3(radius)), Around);
        var nearest = radius;
        away = default;
        foreach (var collider in Around)
            if (Stops(collider) && Meeting.Near(core, collider, ref nearest, out var off)) away = off;
        return radius - nearest;
    }

    /// <summary>The height at which the body would stand, between so much above and so much below its feet.</summary>
    /// <param name="slope">Where it is too steep to stand: the direction, level and of length 1, in which it falls.</param>
    private bool FindGround(Vector3 at, float above, float below, out float ground, out Vector3 slope)
    {
        // A little narrower than the body, or it would stand on the walls that it leans against.
        var radius = WorldRadius * 0.95f;
        var foot = new Solid(Matrix4x4.CreateTranslation(at + Vector3.UnitY * (above + radius)), default, default, radius);
        var (down, limit, found, point, normal) = (-Vector3.UnitY, above + below, false, Vector3.Zero, Vector3.Zero);
        var walk = ColliderRegister.Along(foot.Center, down, new(radius));
        while (walk.Next(limit, out var collider))
            if (Stops(collider) && Meeting.Sweep(foot, down, collider, ref limit, out var on, out var up)) (found, point, normal) = (true, on, up);
        ground = found ? at.Y + above - limit : float.NegativeInfinity;
        slope = default;
        if (!found || IsFlat(normal)) return found;
        // The foot meets the edge of a step at a slant; what counts is the surface just behind the edge.
        var behind = point + Maths.Normalize((point - at) with { Y = 0 }) * 0.02f + Vector3.UnitY * 0.05f;
        if (!Colliders.Raycast(new(behind, down), out var hit, 0.1f, Obstacles, triggers: false) || !IsFlat(hit.Normal))
            slope = Maths.Normalize(normal with { Y = 0 });
        return true;
    }

    private bool IsFlat(Vector3 normal) => normal.Y >= MathF.Cos(float.DegreesToRadians(MaxSlope));

    private bool Stops(Collider collider) => Colliders.Counts(collider, Obstacles, triggers: false) && !collider.Owner.IsAtOrBelow(Owner);
}
