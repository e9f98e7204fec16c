using System.Diagnostics;
using Engine.Base;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

// The scene's own picture. A processor that draws has no time for smooth edges while things move: it draws only what
// differs, and a fine picture once all rests.
public static partial class Graphics
{
    /// <summary>A hand that moves something pauses now and then.</summary>
    private const int FramesOfPause = 6;

    /// <summary>Shares of the picture: what changes in less is drawn finely at once, and in more all of it is drawn.</summary>
    private const float Little = 0.03f, Most = 0.7f;

    private static readonly List<Shot> Shots = [];
    private static Target? quickScene, fineScene;
    private static int shotCount, rested;

    /// <summary>What is to be seen.</summary>
    private static int gathered;

    /// <summary>Where the picture has smooth edges.</summary>
    private static readonly Patches patches = new();

    /// <summary>Whether the picture shows any thing at all.</summary>
    private static bool somethingSeen;

    /// <summary>Something in the scene moves.</summary>
    internal static bool IsBusy => rested < FramesOfPause;

    /// <summary>Nothing moves, and the picture is as good as it can be.</summary>
    internal static bool IsFinished => somethingSeen && !IsBusy && patches.AreSmooth;

    /// <summary>What is copied from. A processor mixes the samples of its fine picture once, and not whenever something is drawn over it.</summary>
    private static Target? SceneOnCard => Card.IsSoftware ? quickScene : fineScene;

    internal static int SamplesOf(bool fine) => Samples > 0 ? Samples : fine ? 4 : 1;

    /// <summary>Cards cannot smooth edges and stretch in one go.</summary>
    private static float ScaleOf(bool fine) => SamplesOf(fine) > 1 ? 1 : fine ? RenderScale : RenderScale * pace.Scale;

    /// <summary>Gathers what all cameras see; the number tells whether two pictures are alike, however finely they are drawn.</summary>
    private static int Prepare(float scale)
    {
        if (IsNextHeld) return gathered;
        var hash = new HashCode();
        hash.Add((Screen.Width, Screen.Height, RenderScale, Samples, seenByEye is null ? 0 : Time.Frame));
        shotCount = 0;
        foreach (var camera in Cameras)
        {
            var left = camera.Stereo ? Next() : null;
            if (left is not null) hash.Add(left.Prepare(camera, -1, scale));
            hash.Add(Next().Prepare(camera, left is not null ? 1 : 0, scale, left));
        }
        return gathered = hash.ToHashCode();

        static Shot Next()
        {
            if (shotCount == Shots.Count) Shots.Add(new());
            return Shots[shotCount++];
        }
    }

    /// <summary>Brings the scene's picture up to date.</summary>
    /// <returns>Where it has changed; null when that is everywhere.</returns>
    private static List<Area>? UpdateScene(bool moved)
    {
        Ready.Clear();
        var goesOn = IsBusy;
        rested = moved || IsFading ? 0 : rested + 1;
        if (seenByEye is { } seen) return CopyEye(seen.Picture, seen.Part);
        if (!Card.IsSoftware) return moved ? DrawWhole(fine: true) : [];
        if (TakeNext(moved)) return null;
        if (!IsHeld && TakeLarger(moved, goesOn) is { } larger) return larger;
        var begun = Stopwatch.GetTimestamp();
        var waited = IsHeld;
        var parts = waited ? DrawHeld() : moved || shotCount == 1 && Shots[0].IsLagging ? DrawDifferences(goesOn) ?? DrawWhole(fine: false) : [];
        // Of a picture that takes several frames, only the one in which its shades have come has time for more.
        return parts is null || (held is null ? !waited : held is { Pieces: not null, PartsTook: 0, IsLarger: false }) ? Refine(parts, begun) : parts;
    }

    /// <summary>What the learner sees in his headset is the scene's picture, too.</summary>
    private static List<Area>? CopyEye(Target seen, Area part)
    {
        ref var scene = ref Card.IsSoftware ? ref quickScene : ref fineScene;
        Fit(ref scene, Screen.Width, Screen.Height, 1);
        seen.CopyPart(part, scene!.Framebuffer, scene.Width, scene.Height);
        somethingSeen = true;
        if (Shots.Count > 0) Shots[0].Forget();
        return null;
    }

    /// <summary>Only where the processor is too slow for the turning view; else each picture has the shades of its own moment.</summary>
    private static bool TakeShadesInTurn(bool isDrawn) => shotCount == 1 && Shots[0].TakeShadesInTurn(isDrawn && !curtain.IsDown && Card.IsSoftware && !pace.Rests && pace.Scale < 1);

    private static List<Area>? DrawWhole(bool fine)
    {
        var isThere = somethingSeen;
        somethingSeen = false;
        for (var i = 0; i < shotCount; i++) somethingSeen |= !Shots[i].IsEmpty;
        if (!somethingSeen) return null;
        if (isThere && !fine && MayHold && (IsAsLargeAsAtRest || pace.Scale < 1))
        {
            // It takes several frames anyway: then it is as large as it will be.
            pace.Sharpen();
            Resize(ScaleOf(fine: false));
            held = new(null, null, 1);
            return DrawHeldStrips();
        }
        ref var scene = ref fine ? ref fineScene : ref quickScene;
        FitScene(ref scene, fine);
        Clear(scene!);
        for (var i = 0; i < shotCount; i++) Shots[i].Draw(scene!, fine);
        KeepWhole();
        return null;
    }

    private static void FitScene(ref Target? scene, bool fine)
    {
        var (width, height) = SizeOf(ScaleOf(fine));
        Fit(ref scene, width, height, SamplesOf(fine));
    }

    private static (int Width, int Height) SizeOf(float scale) => (Math.Max(1, (int)(Screen.Width * scale)), Math.Max(1, (int)(Screen.Height * scale)));

    /// <param name="isSeen">What it shows was looked at when it was begun.</param>
    private static void KeepWhole(bool isSeen = false)
    {
        if (!Card.IsSoftware) return;
        if (shotCount != 1)
        {
            Shots[0].Forget();
            return;
        }
        if (!isSeen) Shots[0].See();
        Shots[0].Keep(whole: true);
    }

    /// <summary>Draws only what differs from the last picture; null if that would be no less than all of it.</summary>
    private static List<Area>? DrawDifferences(bool goesOn)
    {
        if (shotCount != 1 || !somethingSeen || curtain.IsFading || quickScene is not { } scene || (scene.Width, scene.Height) != SizeOf(ScaleOf(fine: false))) return null;
        var begun = Stopwatch.GetTimestamp();
        // What takes so long comes over several frames, and then it is all of the picture, as large as it will be.
        if (pace.Scale < 1 && movingTook > MuchForFrame && MayHold) return null;
        if (Shots[0].Differences(goesOn) is not { } parts) return null;
        var (share, all) = (0f, (float)scene.Width * scene.Height);
        foreach (var part in parts) share += part.Pixels / all;
        // A little is drawn finely at once; of more, only what is around it keeps its smooth edges.
        var fine = share <= Little && patches.AreSmooth && !Shots[0].IsLagging;
        // A line looks at what is around it.
        var within = fine || Outline.Drawn.Count > 0 ? null : Shots[0].Changed;
        var differs = within?.Pixels / all ?? share;
        if (differs > Most) return null;
        // A line around something large takes as long as what it is around.
        var work = differs + Shots[0].PixelsOfOutlines(parts) / all;
        if ((goesOn || Outline.Drawn.Count > 0 && differs > Little) && !fine && Hold(parts, within, work, begun) is { } there)
        {
            NoteChanges(parts, within);
            return there;
        }
        DrawParts(parts, within, fine);
        // Others say nothing about a picture in which much moves, unless they take long themselves.
        if (goesOn && TimeSince(begun) is var took && (differs > Little || took > MuchForFrame)) Tell(took, work);
        return parts;
    }

    private static void DrawParts(List<Area> parts, Mosaic? within, bool fine)
    {
        foreach (var part in parts)
        {
            Shots[0].Draw((fine ? fineScene : quickScene)!, fine, part, within);
            if (fine) Smooth(part);
        }
        NoteChanges(fine ? [] : parts, within);
        Shots[0].Keep(whole: false);
    }

    private static void NoteChanges(List<Area> parts, Mosaic? within)
    {
        foreach (var part in within?.Areas() ?? parts) NoteChange(part);
        foreach (var part in Shots[0].Lagging) NoteChange(part);
        foreach (var part in Shots[0].Unsettled) NoteChange(part);
    }

    /// <summary>Mixes the samples of a part of the fine picture.</summary>
    private static void Smooth(Area part)
    {
        Fit(ref quickScene, fineScene!.Width, fineScene.Height, SamplesOf(fine: false));
        if (!part.IsEmpty) fineScene.CopyTo(quickScene!.Framebuffer, fineScene.Width, fineScene.Height, part);
    }

    /// <summary>Brings the scene's picture into another one. Where nothing is seen, as behind the sign-in, there is none, and its colours are enough.</summary>
    private static void CopyScene(Target to, Area? only = null)
    {
        if (somethingSeen)
        {
            SceneOnCard!.CopyTo(to.Framebuffer, to.Width, to.Height, only);
            return;
        }
        Clear(to, only);
        for (var i = 0; i < shotCount; i++) Shots[i].DrawBackground(onScreen: true, only);
    }

    /// <summary>Empties it, or a part of it, ready for a camera.</summary>
    internal static void Clear(Target target, Area? only = null)
    {
        var gl = Card.Gl;
        target.Use();
        gl.Viewport(0, 0, (uint)target.Width, (uint)target.Height);
        gl.DepthMask(true);
        gl.DepthFunc(DepthFunction.Lequal);
        gl.ClearColor(Ground.R, Ground.G, Ground.B, 1);
        Card.Limit(only);
        gl.Clear(ClearBufferMask.ColorBufferBit | ClearBufferMask.DepthBufferBit);
        Card.Limit(null);
    }

    private static void ResetScene()
    {
        Shots.Clear();
        Ready.Clear();
        ReadyForBetter.Clear();
        (quickScene, fineScene, nextScene, largeScene, making, somethingSeen) = (null, null, null, null, null, false);
        (shotCount, rested, nextDone, nextView, lastPiece) = (0, 0, 0, null, 0);
        (held, heldScene, movingTook, wholeTook, partsTook, HoldsAlways) = (null, null, 0, 0, 0, false);
    }

    internal static void Fit(ref Target? target, int width, int height, int samples, bool deep = true)
    {
        if (target is not null && (target.Width, target.Height, target.Samples, target.IsDeep) == (width, height, samples, deep)) return;
        target?.Dispose();
        target = new(width, height, samples, deep);
    }
}
