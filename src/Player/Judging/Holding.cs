using System.Numerics;
using Engine.Base;
using Engine.Scenes;

namespace Player.Judging;

/// <summary>How long a thing is held down.</summary>
public sealed class Holding
{
    private double begun;
    private Ray from;

    public float Seconds { get; private set; }

    /// <param name="by">What holds it points along this.</param>
    public void Begin(Ray by = default) => (begun, from, Seconds) = (Time.Now, by, 0);

    /// <summary>Longer than a click, also where less is counted.</summary>
    public bool IsMeant => Time.Now - begun > 0.3;

    /// <summary>Quick fingers slip by some pixels, which moves what is clicked a little.</summary>
    public bool HasMoved(Ray now) => Vector3.Distance(from.Direction, now.Direction) > 0.01f || Vector3.Distance(from.Origin, now.Origin) > 0.01f;

    /// <summary>It was moved, or held for longer than a click.</summary>
    public bool IsDrag(Ray now) => IsMeant || HasMoved(now);

    /// <summary>How much of the time has passed, for the learner.</summary>
    public string Progress(string name, float most) => $"{name} {(most > 0 ? (int)(MathF.Min(Seconds / most, 1) * 100) : 100)} %";

    /// <param name="most">Nothing is counted beyond.</param>
    public void Follow(float most = float.PositiveInfinity) => Seconds = (float)Math.Clamp(Time.Now - begun, 0, MathF.Max(0, most));
}
