using System.Diagnostics;
using Engine.Base;

namespace Engine.Rendering;

/// <summary>
/// Lets what is new onto the card a few milliseconds a frame: a model of 100 MB appears part by part, and the learner's
/// picture does not stand still meanwhile.
/// </summary>
internal static class Arrival
{
    private static readonly TimeSpan Share = TimeSpan.FromMilliseconds(4);

    /// <summary>While the picture stands still anyway until all is there. On a busy machine a frame takes long, and much of it is for this, but pages before it go on.</summary>
    private static TimeSpan ShareOfNew => isLate ? TimeSpan.Zero : TimeSpan.FromMilliseconds(Math.Clamp(Math.Min(Time.UnscaledDelta * 500, Most - begunAfter), Fewest, Most));

    /// <summary>Milliseconds for that.</summary>
    private const double Fewest = 8, Most = 18, TooLate = 40;

    /// <summary>This frame has taken long already, as the one does in which a scene wakes, and the one before had a share.</summary>
    private static bool isLate;

    private static long frame = -1;

    /// <summary>Milliseconds that this frame had taken before.</summary>
    private static double begunAfter;
    private static TimeSpan spent;

    /// <summary>Whether nothing had to wait in this frame.</summary>
    public static bool IsComplete { get => field && waited != Time.Frame; private set; } = true;

    private static long waited = -1;

    /// <summary>Something that will be seen is not made yet, since this frame has no time left for it.</summary>
    public static void Wait() => waited = Time.Frame;

    /// <summary>There is no picture yet that could stand still meanwhile: everything comes at once.</summary>
    public static bool IsUrgent { get; set; }

    /// <summary>Brings a mesh there, if this frame has time left for it; null if it has to wait.</summary>
    public static CardMesh? Of(Mesh mesh)
    {
        if (mesh.OnCard is { IsCurrent: true } known) return known;
        if (!HasTime) return null;
        var begun = Stopwatch.GetTimestamp();
        var made = CardMesh.Of(mesh);
        spent += Stopwatch.GetElapsedTime(begun);
        return made;
    }

    /// <summary>Brings the pictures of a material there; false if one has to wait.</summary>
    public static bool Take(MaterialState state)
    {
        foreach (var texture in state.Textures)
        {
            if (texture is null || texture.IsThere) continue;
            for (var whole = false; !whole;)
            {
                if (!HasTime) return false;
                var begun = Stopwatch.GetTimestamp();
                whole = texture.Arrive();
                spent += Stopwatch.GetElapsedTime(begun);
            }
        }
        return true;
    }

    /// <summary>Where the clock is driven, pictures do not depend on how fast the machine is.</summary>
    private static bool HasTime
    {
        get
        {
            if (frame != Time.Frame)
            {
                (frame, begunAfter, spent, IsComplete) = (Time.Frame, Time.MillisecondsOfFrame, TimeSpan.Zero, true);
                isLate = begunAfter > TooLate && !isLate;
            }
            return IsComplete = spent < (Graphics.IsSceneArriving ? ShareOfNew : Share) || IsUrgent || Time.Driven;
        }
    }
}
