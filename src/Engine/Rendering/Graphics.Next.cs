using Engine.Base;

namespace Engine.Rendering;

// The first picture of a new scene takes long: shades, programs, every pixel. While the old one is still shown, each frame
// does a part of it.
public static partial class Graphics
{
    /// <summary>Milliseconds of a frame for it while the learner waits for the scene. Behind a page that he works on it has to do with fewer.</summary>
    private const double MillisecondsOfNext = 30;

    /// <summary>What of it has been made ready.</summary>
    private static readonly HashSet<int> Ready = [];

    private static Target? nextScene;

    /// <summary>How many rows of it are there, and of what.</summary>
    private static int nextRows, nextGathered;

    /// <summary>Does a part; tells whether that was all.</summary>
    private static bool GetReady()
    {
        var share = new FrameShare(SceneIsCovered ? MillisecondsOfFine : MillisecondsOfNext);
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
            // What moves would be torn, and is drawn in one go when its time has come.
            if (isEmpty || !Card.IsSoftware || gathered != gatheredBefore) return true;
            (nextRows, nextGathered) = (0, gathered);
        }
        return DrawStrips(nextScene!, fine: false, new(0, 0, nextScene!.Width, nextScene.Height), ref nextRows, share);
    }

    /// <summary>Whether what there is of it is as it would be drawn now.</summary>
    private static bool HasBegun()
    {
        if (nextScene is not { } before) return false;
        FitScene(ref nextScene, fine: false);
        // A picture of another size is empty, and may have to wait for its first rows.
        if (nextScene != before) nextRows = 0;
        return nextRows > 0 && nextGathered == gathered;
    }

    /// <summary>Shows what was drawn ahead, if nothing has moved since.</summary>
    private static bool TakeNext(bool moved)
    {
        if (nextScene is null) return false;
        var isWhole = HasBegun() && nextRows == nextScene.Height;
        // What moves is still to be drawn, but all that belongs to its picture has been made.
        if (isWhole || moved) (quickScene, nextScene) = (nextScene, quickScene);
        nextScene?.Dispose();
        (nextScene, nextRows) = (null, 0);
        if (!isWhole) return false;
        somethingSeen = true;
        BeginAnew();
        KeepWhole();
        return true;
    }
}
