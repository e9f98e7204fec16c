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
    /// <param name="share">Of the whole picture.</param>
    /// <param name="isLarger">It is the large picture that takes the place of a small one, and what has changed since that was begun.</param>
    private sealed class Held(List<Area>? parts, Mosaic? within, float share, bool isLarger = false)
    {
        public readonly bool IsLarger = isLarger;
        public readonly float Share = share;
        public readonly List<Area>? Parts = parts;
        public readonly Mosaic? Within = within;

        /// <summary>What is still to be drawn of the parts, once the shades are there.</summary>
        public Queue<Area>? Pieces;

        /// <summary>Milliseconds that the shades and the parts have taken so far.</summary>
        public double ShadesTook, PartsTook;

        /// <summary>How much of a whole picture is there; less than none until its shades are.</summary>
        public int Done = -1;
    }

    /// <summary>Milliseconds: a picture that takes less is drawn in one go, and shades that take less have no frame of their own.</summary>
    private const double MuchForFrame = 32, MuchForShades = 8;

    /// <summary>The same where only the rest of the picture lets expect what it takes: the interface often changes at the same time.</summary>
    private const double MuchAtFirst = 24;

    /// <summary>Milliseconds of a frame for a picture that takes several.</summary>
    private const double MuchForShare = 30;

    /// <summary>Milliseconds that one piece of it should take: some are twice as full as others.</summary>
    private const double MuchForPiece = 18;

    /// <summary>Milliseconds that it took of late to draw the parts of such a picture.</summary>
    private static double partsTook;

    private static Held? held;
    private static Target? heldScene;

    /// <summary>Not in the frame after one that was given up, or nothing would ever be seen.</summary>
    private static bool mayHold;

    /// <summary>Milliseconds that pictures took of late in which much had changed. The first of a new scene take longest.</summary>
    private static double movingTook;

    /// <summary>The same for all of the picture, as the last one lets expect: something can come close to the eye from one to the next.</summary>
    private static double wholeTook;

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
        // The old picture stays while another scene comes: not half of it.
        if (curtain.IsDown && held is { IsLarger: false, PartsTook: > 0, Pieces: { } pieces } && Shots[0].IsIntact)
            foreach (var piece in pieces) Shots[0].Draw(quickScene!, fine: false, piece, held.Within);
        held = null;
        // Its shades are there already and do not tell any more where they differ; and also if nothing moves from now on, it has still to be drawn.
        Shots[0].Forget();
        drawn.Scene = 0;
        return false;
    }

    /// <summary>What has lost a picture for good would be given up each time.</summary>
    private static bool MayHold => mayHold && pace.Rests && shotCount == 1 && !curtain.IsFading && Shots[0].IsIntact;

    /// <summary>Begins a picture in which much has changed: with its shades alone, unless those take little.</summary>
    /// <param name="share">How much of the picture that is, as work.</param>
    /// <param name="begun">When this frame began with it.</param>
    /// <returns>Where the picture is there already; null if it takes so little that it is drawn in one go.</returns>
    private static List<Area>? Hold(List<Area> parts, Mosaic? within, float share, long begun)
    {
        var expected = share * Math.Max(wholeTook, pixelTook[0] * quickScene!.Width * quickScene.Height);
        if (!MayHold || !IsAsLargeAsAtRest || movingTook < MuchForFrame && expected < MuchAtFirst && !HoldsAlways) return null;
        return Begin(new(parts, within, share), parts, begun);
    }

    private static List<Area> Begin(Held picture, List<Area> parts, long begun)
    {
        held = picture;
        var areThere = Shots[0].DrawShades(new(MuchForShare));
        held.ShadesTook = TimeSince(begun);
        if (areThere) held.Pieces = PiecesOf(parts);
        return areThere && held.ShadesTook < MuchForShades && !HoldsAlways ? DrawHeld(parts) : [];
    }

    private static List<Area>? DrawHeld() => held!.Parts is { } parts ? DrawHeld(parts) : DrawHeldStrips();

    private static List<Area> DrawHeld(List<Area> parts)
    {
        var begun = Stopwatch.GetTimestamp();
        if (held!.Pieces is null)
        {
            if (Shots[0].DrawShades(new(MuchForShare))) held.Pieces = PiecesOf(parts);
            held.ShadesTook += TimeSince(begun);
            return [];
        }
        var (took, done) = (0.0, 0L);
        while (held.Pieces.TryPeek(out var piece))
        {
            // Behind a bare wall may stand a machine, and a corner of it takes about as long as a pixel.
            var work = piece.Pixels + Shots[0].TrianglesIn(piece);
            if (done > 0 && (HoldsAlways || took + took * work / done > MuchForShare)) break;
            Shots[0].Draw((held.IsLarger ? largeScene : quickScene)!, fine: false, held.Pieces.Dequeue(), held.Within);
            (took, done) = (TimeSince(begun), done + work);
        }
        held.PartsTook += TimeSince(begun);
        // Nobody has seen anything of it yet.
        if (held.Pieces.Count > 0) return [];
        if (held.IsLarger)
        {
            held = null;
            return ShowLarger();
        }
        NoteChanges(parts, held.Within);
        Shots[0].Keep(whole: false);
        partsTook = held.PartsTook;
        Tell(held.ShadesTook + held.PartsTook, held.Share);
        held = null;
        return parts;
    }

    /// <summary>As many pieces as the last pictures let expect that it takes frames.</summary>
    private static Queue<Area> PiecesOf(List<Area> parts)
    {
        var (pieces, seam, bands) = (new Queue<Area>(), Shots[0].Seam, HoldsAlways ? 2 : Math.Clamp((int)Math.Ceiling(Math.Max(partsTook, held!.Share * wholeTook) / MuchForPiece), 1, 6));
        foreach (var part in parts)
        {
            // Long pieces meet more things.
            var isWide = part.Width > part.Height;
            var length = isWide ? part.Width : part.Height;
            for (int band = 0, from = 0; band < bands; band++)
            {
                var to = length * (band + 1) / bands;
                var first = Math.Max(0, from - seam);
                if (to > from) pieces.Enqueue(isWide ? part with { X = part.X + first, Width = to - first } : part with { Y = part.Y + first, Height = to - first });
                from = to;
            }
        }
        return pieces;
    }

    /// <summary>Goes on with a whole picture, until this frame's share is over.</summary>
    private static List<Area>? DrawHeldStrips()
    {
        var (share, begun) = (new FrameShare(LeftForNext), Stopwatch.GetTimestamp());
        var before = heldScene;
        FitScene(ref heldScene, fine: false);
        if (held!.Done < 0)
        {
            Shots[0].See();
            var areThere = Shots[0].DrawShades(share);
            Card.Gl.Finish();
            if (!areThere) return [];
            held.Done = 0;
            if (HoldsAlways || share.Left < MillisecondsOfNext - MuchForShades) return [];
        }
        else if (heldScene != before) held.Done = 0;
        var isWhole = DrawPieces(heldScene!, fine: false, new(0, 0, heldScene!.Width, heldScene.Height), ref held.Done, share);
        held.PartsTook += TimeSince(begun);
        if (!isWhole) return [];
        wholeTook = held.PartsTook;
        held = null;
        (quickScene, heldScene) = (heldScene, quickScene);
        KeepWhole(isSeen: true);
        return null;
    }

    /// <summary>Notes how long it takes to draw what moves.</summary>
    private static void Tell(double took, float share)
    {
        // Two that take long are enough, and many that do not.
        movingTook += (took - movingTook) / (took > movingTook ? 2 : 4);
        // A few pixels say nothing about all, nor does a small picture about a large one.
        if (share > Little && IsAsLargeAsAtRest) wholeTook += (took / share - wholeTook) / 2;
    }

    /// <summary>Milliseconds until all is drawn that was begun then.</summary>
    private static double TimeSince(long begun)
    {
        Card.Gl.Finish();
        return Stopwatch.GetElapsedTime(begun).TotalMilliseconds;
    }
}
