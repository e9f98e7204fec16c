using System.Diagnostics;
using Engine.Base;

namespace Engine.Rendering;

/// <summary>
/// Lets a scene be drawn less finely while the view moves and the processor, which does the work of a missing graphics
/// card, cannot keep up. Nobody sees the difference on the way.
/// </summary>
internal sealed class Pace
{
    private const float Coarse = 0.7f, VeryCoarse = 0.5f;

    /// <summary>Milliseconds of a frame above which it is drawn coarsely or very coarsely, and below which finely again.</summary>
    private const double TooLong = 15, FarTooLong = 30, Short = 8;

    /// <summary>A hand that turns the view pauses; only after so many frames does the view count as still.</summary>
    private const int FramesOfPause = 6;

    private int view, still = FramesOfPause;
    private long begun;
    private double taken;
    private float wanted = 1;

    /// <summary>The scene's pixels a pixel of the screen. When the view has come to rest it stays until a larger picture is there.</summary>
    public float Scale { get; private set; } = 1;

    public bool Rests => still >= FramesOfPause;

    /// <summary>From now on the scene is drawn finely, as long as the view rests.</summary>
    public void Sharpen() => Scale = 1;

    /// <summary>Tells what a whole picture of a new scene takes: else the first turn in it would begin with several that take so long.</summary>
    public void Expect(double milliseconds) => (taken, wanted) = (milliseconds, Next(1, milliseconds));

    /// <summary>The scale after a frame that took so many milliseconds at another one.</summary>
    public static float Next(float scale, double taken) =>
        taken > FarTooLong ? VeryCoarse
        : taken > TooLong ? MathF.Min(scale, Coarse)
        : scale < Coarse ? Coarse
        : taken < Short ? 1
        : scale;

    /// <summary>Changes when a view moves.</summary>
    public static int ViewOf(List<Camera> cameras)
    {
        var hash = new HashCode();
        foreach (var camera in cameras) hash.Add((camera.Owner.Position, camera.Owner.Rotation, camera.HalfHeight));
        return hash.ToHashCode();
    }

    public void Begin(List<Camera> cameras)
    {
        // Where the clock is driven, pictures do not depend on how fast the machine is.
        if (!Card.IsSoftware || Time.Driven && !Graphics.HoldsAlways) return;
        var now = ViewOf(cameras);
        still = now != view ? 0 : still + 1;
        (view, begun) = (now, Stopwatch.GetTimestamp());
        if (!Rests) Scale = Graphics.HoldsAlways ? VeryCoarse : wanted;
    }

    /// <summary>The frame has been handed over.</summary>
    public void End()
    {
        if (still > 0 || begun == 0) return;
        // The driver draws on other threads; nothing else is left to do meanwhile.
        Card.Gl.Finish();
        // One slow frame means nothing.
        taken += (Stopwatch.GetElapsedTime(begun).TotalMilliseconds - taken) / 4;
        wanted = Next(wanted, taken);
        begun = 0;
    }
}
