using System.Numerics;
using System.Runtime.InteropServices;
using Engine.Base;
using Engine.Scenes;

namespace Engine.Rendering;

public enum SimulationSpace
{
    /// <summary>Particles move with the object.</summary>
    Local,

    /// <summary>Particles stay behind when the object moves.</summary>
    World,
}

public enum ScalingMode
{
    /// <summary>Particles grow with the object and everything above it.</summary>
    Hierarchy,

    /// <summary>With the object's own scale alone.</summary>
    Local,

    /// <summary>Only the place that they come from grows.</summary>
    Shape,
}

/// <summary>A cloud of small pictures that come, fly and fade: steam, sparks, drops, dust. They leave along the object's forward axis.</summary>
public sealed class ParticleSystem : Renderer
{
    // More would fill the screen many times over, and the memory with it.
    private const int MostParticles = 100_000;

    private readonly List<Particle> particles = [];
    private readonly Random random = new(1);
    private float due, playedFor;
    private bool emitting;

    [Authored] public SimulationSpace Space { get; set; }
    [Authored] public ScalingMode Scaling { get; set; }

    /// <summary>How much of the earth's pull they feel; below 0 they rise.</summary>
    [Authored] public float GravityFactor { get; set; }

    /// <summary>Starts by itself.</summary>
    [Authored] public bool PlayOnWake { get; set; } = true;

    /// <summary>Seconds of one round; <see cref="Loop"/> begins the next one at once.</summary>
    [Authored] public float Duration { get; set; } = 5;
    [Authored] public bool Loop { get; set; } = true;

    /// <summary>New ones a second, and how many come at the start at once.</summary>
    [Authored] public float Rate { get; set => field = float.IsFinite(value) ? value : field; } = 10;
    [Authored] public int Burst { get; set; }
    [Authored] public int MaxCount { get; set; } = 1000;

    /// <summary>Seconds that each one lives.</summary>
    [Authored] public float Life { get; set; } = 2;
    [Authored] public float Speed { get; set; } = 0.5f;

    /// <summary>By how much life, speed and size differ from one to the next, as a share.</summary>
    [Authored] public float Variety { get; set; } = 0.3f;

    /// <summary>Half the opening of the cone that they leave in, in degrees, and the radius of its foot.</summary>
    [Authored] public float Angle { get; set; } = 15;
    [Authored] public float Radius { get; set; } = 0.02f;
    [Authored] public float StartSize { get; set; } = 0.05f;
    [Authored] public float EndSize { get; set; } = 0.1f;
    [Authored] public Color StartColor { get; set; } = Color.White;
    [Authored] public Color EndColor { get; set; } = Color.White.WithAlpha(0);

    public int Count => particles.Count;
    public bool IsPlaying => emitting || particles.Count > 0;

    /// <summary>Starts anew, with the systems below this object.</summary>
    public void Play()
    {
        foreach (var system in Owner.GetAllBelow<ParticleSystem>(inactiveToo: true))
        {
            system.particles.Clear();
            (system.emitting, system.playedFor, system.due) = (true, 0, system.Burst);
        }
    }

    /// <summary>Lets no new ones come, here and below; those that fly live on.</summary>
    public void Stop()
    {
        foreach (var system in Owner.GetAllBelow<ParticleSystem>(inactiveToo: true)) system.emitting = false;
    }

    public override Bounds Bounds
    {
        get
        {
            var box = new Bounds(Owner.Position, Owner.Position);
            var size = new Vector3(MathF.Max(StartSize, EndSize) * (1 + Variety) * Scale);
            foreach (ref readonly var particle in CollectionsMarshal.AsSpan(particles))
            {
                var place = InWorld(particle.Place);
                box = box.Union(new(place - size, place + size));
            }
            return box;
        }
    }

    protected internal override void OnEnable()
    {
        base.OnEnable();
        if (PlayOnWake) (emitting, playedFor, due) = (true, 0, Burst);
    }

    protected internal override void OnDisable()
    {
        base.OnDisable();
        particles.Clear();
        emitting = false;
    }

    protected internal override void OnUpdate()
    {
        var passed = Time.Delta;
        var pull = new Vector3(0, -9.81f * GravityFactor * passed, 0);
        if (Space == SimulationSpace.Local) pull = Owner.DirectionToLocal(pull);
        for (var i = particles.Count - 1; i >= 0; i--)
        {
            ref var particle = ref CollectionsMarshal.AsSpan(particles)[i];
            particle.Age += passed / particle.Life;
            if (particle.Age >= 1)
            {
                particles[i] = particles[^1];
                particles.RemoveAt(particles.Count - 1);
                continue;
            }
            particle.Velocity += pull;
            particle.Place += particle.Velocity * passed;
        }
        if (!emitting) return;
        playedFor += passed;
        due += Rate * passed;
        if (playedFor >= Duration)
        {
            if (Loop) (playedFor, due) = (playedFor - Duration, due + Burst);
            else emitting = false;
        }
        // What finds no room is not made up for later: an author may ask for any number.
        var coming = MathF.Floor(due);
        due -= coming;
        for (var room = Math.Min(MaxCount, MostParticles) - particles.Count; room > 0 && coming > 0; room--, coming--) particles.Add(Create());
    }

    internal override Material Usual(int index) => SoftDot.Material;

    internal override void Collect(DrawList list, in CameraView view)
    {
        if (particles.Count == 0) return;
        var first = list.Stream.IndexCount;
        var scale = Scale;
        foreach (ref readonly var particle in CollectionsMarshal.AsSpan(particles))
        {
            var half = float.Lerp(StartSize, EndSize, particle.Age) * particle.Size * scale / 2;
            var color = Ribbon.Fade(StartColor, EndColor, particle.Age);
            list.Stream.AddQuad(InWorld(particle.Place), view.Right * half, view.Up * half, -view.Forward, color);
        }
        list.AddStreamed(this, first, MaterialAt(0).State, Bounds);
    }

    private Particle Create()
    {
        var around = random.NextSingle() * MathF.Tau;
        var out1 = MathF.Sqrt(random.NextSingle());
        var aside = new Vector3(MathF.Cos(around), MathF.Sin(around), 0);
        var (sin, cos) = MathF.SinCos(float.DegreesToRadians(Angle) * out1);
        var place = aside * (Radius * out1);
        var velocity = (aside * sin + Vector3.UnitZ * cos) * (Speed * Vary());
        if (Space == SimulationSpace.World)
        {
            place = Owner.PointToWorld(place);
            velocity = Owner.DirectionToWorld(velocity) * Scale;
        }
        else if (Scaling == ScalingMode.Shape) place *= Owner.LocalScale;
        return new() { Place = place, Velocity = velocity, Life = MathF.Max(Life * Vary(), 0.01f), Size = Vary() };
    }

    private float Vary() => 1 + (random.NextSingle() * 2 - 1) * Variety;

    private float Scale => Scaling switch
    {
        ScalingMode.Hierarchy => MathF.Abs(Owner.WorldScale.X),
        ScalingMode.Local => MathF.Abs(Owner.LocalScale.X),
        _ => 1,
    };

    private Vector3 InWorld(Vector3 place) => Space == SimulationSpace.World ? place
        : Scaling == ScalingMode.Hierarchy ? Owner.PointToWorld(place)
        : Owner.Position + Owner.DirectionToWorld(place) * (Scaling == ScalingMode.Local ? Scale : 1);

    private struct Particle
    {
        public Vector3 Place, Velocity;
        public float Age, Life, Size;
    }

    /// <summary>A round spot with a soft edge.</summary>
    private static class SoftDot
    {
        public static readonly Material Material = new(Shader.Unlit, "Particle") { Transparent = true, TwoSided = true, MainTexture = new(Draw()) { Name = "Soft dot", Lasting = true } };

        private static Picture Draw()
        {
            var picture = new Picture(64, 64);
            for (var y = 0; y < 64; y++)
                for (var x = 0; x < 64; x++)
                {
                    var away = Math.Clamp(1 - new Vector2(x - 31.5f, y - 31.5f).Length() / 31, 0, 1);
                    picture[x, y] = Color.White.WithAlpha(away * away * (3 - 2 * away));
                }
            return picture;
        }
    }
}
