using Engine.Base;

namespace Player.Judging;

/// <summary>How long a thing is held down.</summary>
public sealed class Holding
{
    private double begun;

    public float Seconds { get; private set; }

    public void Begin() => (begun, Seconds) = (Time.Now, 0);

    /// <summary>Longer than a click, also where less is counted.</summary>
    public bool IsMeant => Time.Now - begun > 0.3;

    /// <summary>How much of the time has passed, for the learner.</summary>
    public string Progress(string name, float most) => $"{name} {(most > 0 ? (int)(MathF.Min(Seconds / most, 1) * 100) : 100)} %";

    /// <param name="most">Nothing is counted beyond.</param>
    public void Follow(float most = float.PositiveInfinity) => Seconds = (float)Math.Clamp(Time.Now - begun, 0, MathF.Max(0, most));
}
