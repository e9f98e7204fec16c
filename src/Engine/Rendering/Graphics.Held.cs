using System.Diagnostics;
using Engine.Base;

namespace Engine.Rendering;

// Where the processor draws, a picture in which much has changed takes longer than a frame may. It is made over several
// frames then, all of what was gathered in the first; the last picture stays meanwhile, and the interface goes on.
public static partial class Graphics
{
    /// <summary>A picture in the making that nobody sees yet.</summary>
    /// <param name="parts">Where it differs, once its shades are there; null when that is everywhere.</param>
    /// <param name="within">Where those parts differ at all.</param>
    private sealed class Held(List<Area>? parts, Mosaic? within)
    {
        public readonly List<Area>? Parts = parts;
        public readonly Mosaic? Within = within;
        public double Took;

        /// <summary>How much of a whole picture is there; less than none until its shades are.</summary>
        public int Rows = -1;
    }

    /// <summary>Milliseconds: a picture that takes less is drawn in one go, and shades that take less have no frame of their own.</summary>
    private const double MuchForFrame = 40, MuchForShades = 8;

    private static Held? held;
    private static Target? heldScene;

    /// <summary>Not in the frame after one that was given up, or nothing would ever be seen.</summary>
    private static bool mayHold;

    /// <summary>Milliseconds that pictures took of late in which much had changed. The first of a new scene take longest.</summary>
    private static double movingTook;

    /// <summary>Also where the clock is driven, whatever it takes: for tests.</summary>
    internal static bool HoldsAlways { get; set; }

    /// <summary>What was gathered in this frame is seen in a later one.</summary>
    internal static bool IsHeld => held is not null;

    /// <summary>Whether this frame goes on with the picture of the last one. If that cannot be, it is given up.</summary>
    private static bool GoesOn()
    {
        mayHold = Card.IsSoftware && (HoldsAlways || !Time.Driven) && held is null;
        if (held is null) return false;
        if (!curtain.IsDown && seenByEye is null && pace.Rests && Shots[0].IsIntact) return true;
        held = null;
        // Its shades are there already and do not tell any more where they differ; and also if nothing moves from now on, it has still to be drawn.
        Shots[0].Forget();
        drawn.Scene = 0;
        return false;
    }

    /// <summary>What has lost a picture for good would be given up each time.</summary>
    private static bool MayHold => mayHold && pace.Rests && shotCount == 1 && !curtain.IsFading && IsAsLargeAsAtRest && making is not { Fine: false } && Shots[0].IsIntact;

    /// <summary>Draws only the shades of a picture in which much has changed.</summary>
    /// <param name="begun">When this frame began with it.</param>
    /// <returns>Whether that was enough for this frame.</returns>
    private static bool Hold(List<Area> parts, Mosaic? within, long begun)
    {
        if (!MayHold || movingTook < MuchForFrame && !HoldsAlways) return false;
        Shots[0].DrawShades();
        var took = TimeSince(begun);
        if (took < MuchForShades && !HoldsAlways) return false;
        held = new(parts, within) { Took = took };
        return true;
    }

    private static List<Area>? DrawHeld() => held!.Parts is { } parts ? DrawHeld(parts) : DrawHeldStrips();

    private static List<Area> DrawHeld(List<Area> parts)
    {
        var (begun, before) = (Stopwatch.GetTimestamp(), held!.Took);
        DrawParts(parts, held.Within, fine: false);
        held = null;
        Tell(before + TimeSince(begun));
        return parts;
    }

    /// <summary>Goes on with a whole picture, until this frame's share is over.</summary>
    private static List<Area>? DrawHeldStrips()
    {
        var share = new FrameShare(MillisecondsOfNext);
        var before = heldScene;
        FitScene(ref heldScene, fine: false);
        if (held!.Rows < 0)
        {
            Shots[0].See();
            Shots[0].DrawShades();
            Card.Gl.Finish();
            held.Rows = 0;
            if (HoldsAlways || share.Left < MillisecondsOfNext - MuchForShades) return [];
        }
        else if (heldScene != before) held.Rows = 0;
        if (!DrawStrips(heldScene!, fine: false, new(0, 0, heldScene!.Width, heldScene.Height), ref held.Rows, share)) return [];
        held = null;
        (quickScene, heldScene) = (heldScene, quickScene);
        KeepWhole(isSeen: true);
        return null;
    }

    /// <summary>Notes how long it takes to draw what moves.</summary>
    private static void Tell(double took) => movingTook += (took - movingTook) / 4;

    /// <summary>Milliseconds until all is drawn that was begun then.</summary>
    private static double TimeSince(long begun)
    {
        Card.Gl.Finish();
        return Stopwatch.GetElapsedTime(begun).TotalMilliseconds;
    }
}
