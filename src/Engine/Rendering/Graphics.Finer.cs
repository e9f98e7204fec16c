using System.Diagnostics;
using System.Numerics;
using Engine.Base;

namespace Engine.Rendering;

// Where the processor draws, what changes is drawn quickly. A better picture comes in pieces beside that, and is shown when
// it is whole: while the view rests all that rests has smooth edges, whatever else moves.
public static partial class Graphics
{
    /// <summary>Milliseconds of a frame for it.</summary>
    private const double MillisecondsOfFine = 8, MillisecondsAtRest = 12;

    /// <summary>Frames that take longer by themselves have little time for it: after so many without one there is a piece, or a slow machine would show dots for as long as somebody breathes.</summary>
    private const double LongFrame = 16;
    private const int LongFramesForPiece = 3, LongFramesForPieceBesideHeld = 12, LongFramesWhileSmall = 3;

    /// <summary>So many times the usual: something rare has come into such a frame, and a piece can wait for another one.</summary>
    private const double Unusual = 1.1;

    private static long lastPiece;

    /// <summary>A better picture of a part of the scene in the making.</summary>
    /// <param name="fine">With smooth edges; else only larger than the one that is shown.</param>
    private sealed class Making(bool fine, Area area)
    {
        public readonly bool Fine = fine;
        public readonly Area Area = area;
        public readonly long Begun = Time.Frame;
        public int Done;

        /// <summary>Milliseconds that it has taken so far.</summary>
        public double Took;
    }

    private const int FewestPixels = 8_000, PixelsThatTell = 10_000;

    /// <summary>In a piece with smooth edges, or without: behind a bare wall may stand a machine, whose pixels take many times as long.</summary>
    private const int MostPixelsFine = 10_000, MostPixels = 100_000;

    /// <summary>Each corner of what a piece meets is worked out for it, however little of that lies in it: among many fine machines it is smaller.</summary>
    private const int MostTrianglesFine = 40_000, MostTriangles = 120_000, FewestPixelsAmongMany = 2_000;

    /// <summary>Milliseconds that a pixel of such a machine takes: late in a frame, a piece is no larger than it could be there.</summary>
    private const double FullTakes = 3e-4;

    /// <summary>While things move, they would soon come back to a place that they have just left.</summary>
    private const int FramesOfRest = 30;

    /// <summary>What a better picture takes has been made ready.</summary>
    private static readonly HashSet<int> ReadyForBetter = [];

    private static Making? making;
    private static Target? largeScene;

    /// <summary>Milliseconds that a pixel took in the last piece, quick ones first.</summary>
    private static readonly double[] pixelTook = [2e-4, 4e-4];

    /// <summary>How large the scene is drawn while the view rests.</summary>
    private static float ScaleAtRest(bool fine) => SamplesOf(fine) > 1 ? 1 : RenderScale;

    internal static bool IsAsLargeAsAtRest => quickScene is { } shown && (shown.Width, shown.Height) == SizeOf(ScaleAtRest(fine: true));

    /// <summary>All of the picture is new.</summary>
    private static void BeginAnew()
    {
        making = null;
        // Where everything moves, nothing could come in pieces.
        if (pace.Rests) pace.Sharpen();
        var (width, height) = SizeOf(ScaleAtRest(fine: true));
        patches.Reset(width, height);
    }

    /// <summary>A part of the picture that is shown has changed, or has still to be drawn.</summary>
    private static void NoteChange(Area part)
    {
        if (part.IsEmpty) return;
        var (width, height) = SizeOf(ScaleAtRest(fine: true));
        var size = new Vector2(width, height) / new Vector2(quickScene!.Width, quickScene.Height);
        patches.Change(size == Vector2.One ? part : Area.Around(new Vector2(part.X, part.Y) * size, new Vector2(part.X + part.Width, part.Y + part.Height) * size));
    }

    /// <summary>Goes on with a better picture, if this frame has time for it.</summary>
    /// <param name="parts">Where the picture has changed in this frame; null when that is everywhere.</param>
    /// <param name="begun">When this frame began to draw.</param>
    /// <returns>The same, with what is better now.</returns>
    private static List<Area>? Refine(List<Area>? parts, long begun)
    {
        if (parts is null) BeginAnew();
        if (!pace.Rests) making = null;
        if (parts is null || !somethingSeen || !pace.Rests || IsFading) return parts;
        var moves = rested < FramesOfPause;
        if (moves && (shotCount != 1 || ScaleAtRest(fine: true) != ScaleAtRest(fine: false))) return parts;
        making ??= BeginBetter(moves);
        if (making is null || moves && !HasTime(begun)) return parts;

        ref var scene = ref making.Fine ? ref fineScene : ref largeScene;
        var (before, scale) = (scene, ScaleAtRest(making.Fine));
        var (width, height) = SizeOf(scale);
        Fit(ref scene, width, height, SamplesOf(making.Fine));
        if (before != scene)
        {
            making.Done = 0;
            // Memory for all its samples is enough for one frame.
            if (!Time.Driven) return parts;
        }
        Resize(scale);
        var share = new FrameShare(moves ? MillisecondsOfFine : MillisecondsAtRest);
        // Programs for smooth edges are others, and what has just come to rest may have shades to come: both would hold up the first piece.
        if (making.Done == 0)
            for (var i = 0; i < shotCount; i++)
                if (!Shots[i].DrawShades(share) || share.IsOver || !Shots[i].GetProgramsReady(scene!, ReadyForBetter, share) || OutlineDrawer.IsUsed && !Shots[i].GetOutlineReady(scene!, ReadyForBetter, share)) return parts;
        lastPiece = Time.Frame;
        var piecesBegun = Stopwatch.GetTimestamp();
        var isThere = DrawPieces(scene!, making.Fine, making.Area, ref making.Done, share);
        making.Took += TimeSince(piecesBegun);
        if (!isThere) return parts;
        // The small picture has taken its part of this frame already: the next one begins with the large one.
        if (!IsAsLargeAsAtRest && !making.Fine) return parts;
        var made = making;
        making = null;
        if (!IsAsLargeAsAtRest)
        {
            Fit(ref quickScene, fineScene!.Width, fineScene.Height, SamplesOf(fine: false));
            foreach (var part in patches.Smooth(made.Area, made.Begun)) Smooth(part);
            pace.Sharpen();
            foreach (var part in Shots[0].PartsFor(patches.ChangedAfter(made.Begun))) Shots[0].Draw(quickScene!, fine: false, part);
            KeepWhole();
            return null;
        }
        foreach (var part in patches.Smooth(made.Area, made.Begun))
        {
            Smooth(part);
            parts.Add(part);
        }
        if (patches.AreSmooth) KeepWhole();
        return parts;
    }

    /// <summary>What was gathered for a small picture is good for a large one.</summary>
    private static void Resize(float scale)
    {
        var shot = 0;
        foreach (var camera in Cameras)
        {
            if (camera.Stereo) Shots[shot++].Resize(camera.MakeView(-1, scale), scale);
            Shots[shot++].Resize(camera.MakeView(camera.Stereo ? 1 : 0, scale), scale);
        }
    }

    /// <summary>Whether what moves has left some of this frame. Nobody should look at a small picture for long.</summary>
    private static bool HasTime(long begun)
    {
        if (Time.Driven) return true;
        // Or the first piece would seem to have taken all of that.
        Card.Gl.Finish();
        var waits = IsHeld || Time.MillisecondsOfFrame > Math.Max(MuchForFrame, movingTook * Unusual);
        var frames = IsAsLargeAsAtRest ? waits ? LongFramesForPieceBesideHeld : LongFramesForPiece : waits ? LongFramesWhileSmall : 1;
        return Time.Frame - lastPiece >= frames || Stopwatch.GetElapsedTime(begun).TotalMilliseconds < LongFrame;
    }

    private static Making? BeginBetter(bool moves)
    {
        if (IsAsLargeAsAtRest) return patches.Rough(moves ? FramesOfRest : FramesOfPause) is { IsEmpty: false } area ? new(true, area) : null;
        var (width, height) = SizeOf(ScaleAtRest(fine: true));
        // After a turn of the view it is large first: that takes a fraction of the time.
        return new(ScaleAtRest(fine: true) != ScaleAtRest(fine: false), new(0, 0, width, height));
    }

    /// <summary>Where the picture was small while the view moved: takes a large one that stands ready, if the view still rests, and draws what has changed since that was begun.</summary>
    /// <returns>Where the picture has changed; null if it is not ready.</returns>
    private static List<Area>? TakeLarger(bool moved, bool goesOn)
    {
        var begun = Stopwatch.GetTimestamp();
        var scale = ScaleAtRest(fine: false);
        if (making is not { Fine: false } made || made.Done < made.Area.Pixels || !pace.Rests || IsFading || (largeScene!.Width, largeScene.Height) != SizeOf(scale)) return null;
        if (moved || shotCount == 1 && Shots[0].IsLagging)
        {
            if (shotCount != 1 || Shots[0].Differences(goesOn) is not { } differences) return null;
            NoteChanges(differences, Outline.Drawn.Count > 0 ? null : Shots[0].Changed);
        }
        making = null;
        Resize(scale);
        wholeTook = made.Took;
        var parts = Shots[0].PartsFor(patches.ChangedAfter(made.Begun));
        Shots[0].See();
        if (parts.Count > 0 && MayHold) return Begin(new(parts, null, parts.Sum(static part => (float)part.Pixels) / made.Area.Pixels, isLarger: true), parts, begun);
        foreach (var part in parts) Shots[0].Draw(largeScene!, fine: false, part);
        return ShowLarger();
    }

    private static List<Area> ShowLarger()
    {
        quickScene!.Dispose();
        (quickScene, largeScene) = (largeScene, null);
        pace.Sharpen();
        KeepWhole(isSeen: true);
        return [new(0, 0, quickScene!.Width, quickScene.Height)];
    }

    /// <summary>Draws the next pieces of a part of a picture, until this frame's share is over.</summary>
    /// <param name="done">How far they have come.</param>
    /// <returns>Whether that was all.</returns>
    private static bool DrawPieces(Target scene, bool fine, Area area, ref int done, FrameShare share)
    {
        var seam = Shots[0].Seam;
        ref var took = ref pixelTook[fine ? 1 : 0];
        while (done < area.Pixels)
        {
            var begun = Stopwatch.GetTimestamp();
            // As large as the last ones let expect.
            var piece = NextPiece(area, ref done, Math.Max(FewestPixels, (int)Math.Min(share.Left / Math.Max(took, fine ? 0 : FullTakes), fine ? MostPixelsFine : MostPixels)), fine);
            piece = piece.Grown(seam).Cut(new(area.X, area.Y, piece.X + piece.Width - area.X, piece.Y + piece.Height - area.Y));
            Clear(scene, piece);
            for (var i = 0; i < shotCount; i++) Shots[i].Draw(scene, fine, piece);
            Card.Gl.Finish();
            // In small ones most of the time is not for their pixels.
            if (piece.Pixels > PixelsThatTell && Stopwatch.GetElapsedTime(begun).TotalMilliseconds / piece.Pixels is var takes) took = Math.Max(takes, (took + takes) / 2);
            if (share.Left < MillisecondsOfFine / 4) break;
        }
        return done == area.Pixels;
    }

    private static Area NextPiece(Area area, ref int done, int pixels, bool fine)
    {
        for (; ; pixels /= 2)
        {
            var behind = done;
            var piece = area.Piece(ref behind, pixels);
            var triangles = 0;
            for (var i = 0; i < shotCount; i++) triangles += Shots[i].TrianglesIn(piece);
            if (pixels >= 2 * FewestPixelsAmongMany && triangles > (fine ? MostTrianglesFine : MostTriangles)) continue;
            done = behind;
            return piece;
        }
    }
}
