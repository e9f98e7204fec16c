using Engine.Base;

namespace Engine.Rendering;

// The first picture of a new scene takes long: shades, programs, every pixel. While the old one is still shown, each frame
// does a part of it.
public static partial class Graphics
{
    /// <summary>Milliseconds of a frame for it while the learner waits for the scene. Behind a page that he works on it has to do with fewer.</summary>
    private const double MillisecondsOfNext = 24;

    /// <summary>Some are left for it where a frame has taken long before its turn came.</summary>
    private const double FewestOfNext = 8;

    private static double LeftForNext => Math.Max(FewestOfNext, MillisecondsOfNext - Time.MillisecondsOfFrame);

    /// <summary>What of it has been made ready.</summary>
    private static readonly HashSet<int> Ready = [];

    private static Target? nextScene;

    /// <summary>How much of it is there, and of what.</summary>
    private static int nextDone, nextGathered;

    /// <summary>From where it is seen, once there is something of it.</summary>
    private static int? nextView;

    /// <summary>
    /// What was gathered when it was begun is shown, and what has moved meanwhile follows in the next frame: else its shades would
    /// be drawn anew in each frame, and the picture in one go.
    /// </summary>
    private static bool IsNextHeld => curtain is { IsDown: true, Rests: true } && nextView == LookOfNext;

    private static int LookOfNext => HashCode.Combine(Pace.ViewOf(Cameras), Screen.Width, Screen.Height, ScaleOf(fine: false), Samples);

    /// <summary>Does a part; tells whether that was all.</summary>
    private static bool GetReady()
    {
        var share = new FrameShare(SceneIsCovered ? MillisecondsOfFine : LeftForNext);
        if (Card.IsSoftware) nextView = LookOfNext;
        if (!Card.IsSoftware || !HasBegun())
        {
            var isEmpty = true;
            // In the very picture that will be shown: what belongs to one of another size would be made twice.
            ref var scene = ref Card.IsSoftware ? ref nextScene : ref fineScene;
            if (scene is null) FitScene(ref scene, fine: !Card.IsSoftware);
            for (var i = 0; i < shotCount; i++)
            {
                if (Shots[i].IsEmpty) continue;
                if (!Shots[i].GetReady(scene!, Ready, share)) return false;
                isEmpty = false;
            }
            if (Card.IsSoftware && !isEmpty && !GetFineReady(share)) return false;
            // Seen from elsewhere in each frame, it is drawn in one go when its time has come.
            if (isEmpty || !Card.IsSoftware || !curtain.Rests) return true;
            (nextDone, nextGathered) = (0, gathered);
            if (shotCount == 1) Shots[0].See();
        }
        return DrawPieces(nextScene!, fine: false, new(0, 0, nextScene!.Width, nextScene.Height), ref nextDone, share);
    }

    /// <summary>Does the same for the smooth edges that come when it rests, once for each size of the window.</summary>
    private static bool GetFineReady(FrameShare share)
    {
        var samples = SamplesOf(fine: true);
        var (width, height) = SizeOf(ScaleOf(fine: true));
        if (samples == 1 || (width, height) != (nextScene!.Width, nextScene.Height)) return true;
        // Memory for the samples of all colours is enough for one frame, and so is that for their depths.
        if (fineScene is not { } fine || (fine.Width, fine.Height, fine.Samples) != (width, height, samples))
        {
            if (Shot.IsForNext(HashCode.Combine(width, height, samples), ReadyForBetter, share)) return false;
            Fit(ref fineScene, width, height, samples, deep: false);
            if (!Time.Driven) return false;
        }
        if (!fineScene!.IsDeep)
        {
            fineScene.Deepen();
            if (!Time.Driven) return false;
        }
        for (var all = new Area(0, 0, width, height); fineScene.Emptied < all.Pixels;)
        {
            Clear(fineScene, all.Piece(ref fineScene.Emptied, MostPixels));
            if (Shot.IsOver(share)) return false;
        }
        if (!ReadyForBetter.Contains(samples))
        {
            if (Shot.IsForNext(-samples, ReadyForBetter, share)) return false;
            // The driver's own program that mixes them; what it writes here is drawn over.
            fineScene.CopyTo(nextScene.Framebuffer, width, height, new(0, 0, 1, 1));
            ReadyForBetter.Add(samples);
            if (Shot.IsOver(share)) return false;
        }
        if (ReadyForBetter.Add(0))
        {
            // Or the first turn of the view would wait for that.
            nextScene.GetReadyForWindow();
            if (Shot.IsOver(share)) return false;
        }
        if (ReadyForBetter.Add(HashCode.Combine(Screen.Width, Screen.Height)))
        {
            Backdrop.MakeSpare(frame!);
            if (Shot.IsOver(share)) return false;
        }
        for (var i = 0; i < shotCount; i++)
            if (!Shots[i].GetOutlineReady(fineScene, ReadyForBetter, share)) return false;
        return true;
    }

    /// <summary>Whether what there is of it is as it would be drawn now.</summary>
    private static bool HasBegun()
    {
        if (nextScene is not { } before) return false;
        FitScene(ref nextScene, fine: false);
        // A picture of another size is empty, and may have to wait for its first piece.
        if (nextScene != before) nextDone = 0;
        return nextDone > 0 && nextGathered == gathered;
    }

    /// <summary>Shows what was drawn ahead, if nothing has moved since.</summary>
    private static bool TakeNext(bool moved)
    {
        if (nextScene is null) return false;
        var hasBegun = HasBegun();
        var isDrawn = nextDone == nextScene.Width * nextScene.Height;
        var isWhole = hasBegun && isDrawn;
        // What moves is still to be drawn, but all that belongs to its picture has been made.
        if (isWhole || moved) (quickScene, nextScene) = (nextScene, quickScene);
        // When the window was sized, that is empty, and nobody should look at it while another one comes.
        if (moved && !isDrawn) somethingSeen = false;
        nextScene?.Dispose();
        (nextScene, nextDone, nextView) = (null, 0, null);
        (movingTook, partsTook) = (2 * MuchForFrame, 2 * MuchForShare);
        if (!Time.Driven) pace.Expect(pixelTook[0] * Screen.Width * Screen.Height);
        if (!isWhole) return false;
        somethingSeen = true;
        BeginAnew();
        KeepWhole(isSeen: true);
        return true;
    }
}
