using System.Diagnostics;
using Engine.Base;
using Engine.Scenes;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>Draws everything, once a frame: each camera's picture, then the interface over it.</summary>
public static class Graphics
{
    private static readonly List<Shot> Shots = [];
    private static readonly List<Camera> Cameras = [];
    private const int FramesOfRest = 24;

    /// <summary>Whether all that was to be seen in the last frame was there: what is new comes part by part.</summary>
    public static bool IsWhole => Arrival.IsComplete;

    private static Target? frame, quickScene, fineScene;
    private static (int Scene, int Interface, bool Fine) drawn;
    private static int shotCount, rested;

    /// <summary>Something in the scene moves.</summary>
    internal static bool IsBusy => rested < FramesOfPause;

    /// <summary>The finished frame is the scene's picture alone, and was not copied.</summary>
    private static bool plain;

    /// <summary>
    /// How fine the scene is drawn; 0.5 draws a quarter of the pixels. The interface stays sharp. For machines without a
    /// graphics card.
    /// </summary>
    public static float RenderScale { get; set => field = Math.Clamp(value, 0.1f, 2); } = 1;

    /// <summary>
    /// How often an edge is sampled so that it looks smooth; 1 is not at all. 0 leaves it to the machine: without a
    /// graphics card, edges are smooth while nothing moves.
    /// </summary>
    public static int Samples { get; set; }

    /// <summary>The longest side that pictures all around the learner should have: where the processor draws, larger ones only cost time.</summary>
    public static int LargestPanorama => Card.IsSoftware ? 4096 : int.MaxValue;

    /// <summary>How far from the eye there are shadows, in metres.</summary>
    public static float ShadowDistance { get; set; } = 12;

    private static readonly List<EngineObject> Covers = [];

    /// <summary>The scene's picture stays as it is: something covers it, and nobody would see it move.</summary>
    public static bool SceneIsCovered
    {
        get
        {
            Covers.RemoveAll(static cover => cover == null);
            return Covers.Count > 0;
        }
    }

    /// <summary>Says whether a page covers the scene now; one that is destroyed no longer does.</summary>
    public static void CoverScene(EngineObject page, bool covers)
    {
        if (covers == Covers.Contains(page)) return;
        if (covers) Covers.Add(page);
        else Covers.Remove(page);
    }

    /// <summary>How many pictures lie on the graphics card.</summary>
    public static int TextureCount => Card.Count(CardObjectKind.Texture);

    public static int BufferCount => Card.Count(CardObjectKind.Buffer) + Card.Count(CardObjectKind.Renderbuffer);

    /// <summary>What is seen where nothing is.</summary>
    internal static readonly Color Ground = new(13 / 255f, 21 / 255f, 25 / 255f);

    private static Pace pace = new();
    private static Curtain curtain = new();
    private static Afterimages afterimages = new();

    /// <summary>Whether the picture shows any thing at all.</summary>
    private static bool somethingSeen;

    /// <summary>A scene has come of which not everything can be seen yet; the old picture stays until then.</summary>
    public static bool IsSceneArriving => curtain.IsDown;

    /// <summary>
    /// What stands around the learner is exchanged: the picture stays as it is until all that is new can be seen, and
    /// fades into the new one. The interface goes on over it.
    /// </summary>
    /// <param name="isComing">Whether more is still on its way; for those who set it up over several frames.</param>
    public static void ExchangeScene(Func<bool>? isComing = null)
    {
        if (Card.IsOpen) curtain.Lower(isComing);
    }

    /// <summary>Whether anything has been shown yet: an empty window is no picture that could fade.</summary>
    internal static bool HasPicture { get; private set; }

    /// <summary>Something on the screen is on its way from one look to the next.</summary>
    internal static bool IsFading => curtain.IsFading || !afterimages.IsEmpty;

    /// <summary>What is seen in a part of the screen changes now; its picture fades.</summary>
    internal static void Fade(in Bounds area, float seconds)
    {
        if (HasPicture) afterimages.Add(area, seconds);
    }

    /// <returns>Whether the picture differs from the one before.</returns>
    internal static bool Draw()
    {
        if (!Card.IsOpen) return false;
        Card.Sweep();
        TextureRoom.Sweep();
        Cameras.Clear();
        foreach (var camera in Camera.Seeing)
        {
            // Before the screen: what is drawn there may show these pictures.
            if (camera.DrawsInto is not { } picture) Cameras.Add(camera);
            else if (!picture.IsDisposed) (camera.Drawing ??= new()).Draw(camera, picture);
        }
        for (var i = 1; i < Cameras.Count; i++)
            for (var j = i; j > 0 && Cameras[j].Order < Cameras[j - 1].Order; j--) (Cameras[j], Cameras[j - 1]) = (Cameras[j - 1], Cameras[j]);

        // The window opens before there is anything to see.
        if (Cameras.Count == 0 && !HasPicture && !QuadBatch.AnyOverlay) return false;
        var (width, height) = (Screen.Width, Screen.Height);
        // In a window of another size the old picture would be of no use.
        var isThere = HasPicture && frame is not null && (frame.Width, frame.Height) == (width, height);
        var isCovered = SceneIsCovered && isThere;
        var before = frame;
        Fit(ref frame, width, height, 1, deep: false);
        isComposed &= before == frame;
        if (afterimages.AreWanted && plain) quickScene!.CopyTo(frame!.Framebuffer, width, height);
        afterimages.Keep(isThere ? frame : null, static area => CopyScene(drawn.Fine, frame!, area));
        // What is new comes behind a cover, too.
        var looks = !isCovered || curtain.IsDown;
        if (looks) pace.Begin(Cameras);
        Arrival.IsUrgent = !somethingSeen;
        var sceneNow = looks ? Prepare(ScaleOf(fine: !Card.IsSoftware)) : drawn.Scene;
        var stays = curtain.IsDown ? curtain.Stays(isThere && somethingSeen, isCovered, Pace.ViewOf(Cameras)) : isCovered;
        if (stays) sceneNow = drawn.Scene;
        var moved = sceneNow != drawn.Scene;
        // Nor would a fade go on meanwhile.
        var goesOn = IsBusy && !Time.Driven;
        rested = moved || IsFading ? 0 : rested + 1;
        // A processor that draws has no time for smooth edges while things move; once they rest, it draws a fine picture.
        var fine = stays ? drawn.Fine : !Card.IsSoftware || drawn.Fine && !moved || rested >= (shotCount == 1 ? FramesOfPause : FramesOfRest);
        // Something else than the view moves: it may go on for long, and is looked at.
        if (moved && !pace.IsMoving) pace.EndWaiting();
        var parts = moved && !stays ? Differences(ref fine, goesOn) : null;
        if (fine && !drawn.Fine && !moved && !stays && Card.IsSoftware && shotCount == 1) fine = DrawFine(ref sceneNow);
        else fineRows = 0;
        var redrawn = moved || fine != drawn.Fine;
        // The scene has a picture of its own, so that it can stay while only the interface changes.
        if (curtain is { IsFading: true, IsKept: false }) curtain.Keep((drawn.Fine && !Card.IsSoftware ? fineScene : quickScene)!, frame!);
        if (redrawn && fineRows == 0) DrawScene(fine, parts);
        fineRows = fine ? 0 : fineRows;
        var interfaceNow = QuadBatch.HashOfOverlays();
        var isNew = redrawn || interfaceNow != drawn.Interface || IsFading;
        // What has smooth edges cannot be copied to every window.
        plain = isNew ? somethingSeen && !fine && !QuadBatch.AnyOverlay && !IsFading : plain;
        if (isNew && !plain)
        {
            // Where nothing changed, the last finished picture is still right.
            var changed = QuadBatch.TakeChanges();
            Area? only = null;
            if (isComposed && !curtain.IsFading && (!redrawn || parts is not null))
            {
                foreach (var part in parts ?? [])
                {
                    var from = (fine ? fineScene : quickScene)!;
                    var (x, y) = (width / (float)from.Width, height / (float)from.Height);
                    changed = changed.Union(Area.Around(new(part.X * x, part.Y * y), new((part.X + part.Width) * x, (part.Y + part.Height) * y)));
                }
                only = changed.Union(afterimages.Place).Cut(new(0, 0, width, height));
            }
            if (only is not { IsEmpty: true })
            {
                CopyScene(fine, frame!, only);
                frame!.Use();
                Card.Gl.Viewport(0, 0, (uint)width, (uint)height);
                var moves = redrawn || curtain.IsFading;
                if (curtain.IsFading) curtain.Draw(width, height);
                afterimages.See(frame, moves);
                if (only is { } rest)
                {
                    Card.Gl.Enable(EnableCap.ScissorTest);
                    Card.Gl.Scissor(rest.X, rest.Y, (uint)rest.Width, (uint)rest.Height);
                }
                QuadBatch.DrawOverlays(width, height);
                Card.Gl.Disable(EnableCap.ScissorTest);
                afterimages.Draw(width, height);
            }
        }
        if (isNew) isComposed = !plain && !curtain.IsFading;
        drawn = (sceneNow, interfaceNow, fine);
        HasPicture |= somethingSeen || QuadBatch.AnyOverlay;
        return isNew;
    }

    /// <summary>The finished frame holds the last picture, interface and all.</summary>
    private static bool isComposed;

    /// <summary>So many rows of the fine picture are there; it comes in pieces, between which the learner's hand is heard.</summary>
    private static int fineRows;

    /// <summary>Draws some more of the fine picture.</summary>
    /// <returns>Whether it is whole.</returns>
    private static bool DrawFine(ref int scene)
    {
        var scale = ScaleOf(fine: true);
        var whole = scale != ScaleOf(fine: false) ? Prepare(scale) : scene;
        var before = fineScene;
        Fit(ref fineScene, Math.Max(1, (int)(Screen.Width * scale)), Math.Max(1, (int)(Screen.Height * scale)), SamplesOf(true));
        if (before != fineScene) stale = null;
        if (fineRows == 0 && stale is null) Clear(fineScene!);
        var area = stale ?? new(0, 0, fineScene!.Width, fineScene.Height);
        var begun = Stopwatch.GetTimestamp();
        while (fineRows < area.Height)
        {
            // A line around something tells by the rows above it what is hidden: those at a seam are drawn again.
            var seam = fineRows == 0 || Outline.Drawn.Count == 0 ? 0 : (int)MathF.Ceiling(Outline.Drawn.Max(static outline => outline.Width) * 2 + 3);
            Shots[0].Draw(fineScene!, true, new(area.X, area.Y + fineRows - seam, area.Width, Math.Min(RowsAtOnce, area.Height - fineRows) + seam));
            fineRows += RowsAtOnce;
            Card.Gl.Finish();
            if (!Time.Driven && Stopwatch.GetElapsedTime(begun).TotalMilliseconds > 8) break;
        }
        if (fineRows < area.Height) return false;
        stale = default(Area);
        Resolve(area);
        Shots[0].PutRight();
        pace.EndWaiting();
        scene = whole;
        Shots[0].Differences(goesOn: false);
        Shots[0].Keep();
        return true;
    }

    /// <summary>Mixes the samples of the fine picture once, and not whenever something is drawn over it.</summary>
    private static void Resolve(Area? only)
    {
        if (!Card.IsSoftware || only is { IsEmpty: true }) return;
        var (width, height) = (fineScene!.Width, fineScene.Height);
        var before = quickScene;
        Fit(ref quickScene, width, height, SamplesOf(false));
        fineScene.CopyTo(quickScene!.Framebuffer, width, height, before == quickScene ? only : null);
    }

    /// <summary>A hand that moves something pauses now and then.</summary>
    private const int FramesOfPause = 6;

    private const int RowsAtOnce = 64;

    /// <summary>Where the fine picture is out of date; null when that is everywhere.</summary>
    private static Area? stale;

    /// <summary>Where the scene's picture has to be drawn anew, if that is less than all of it.</summary>
    /// <param name="fine">Whether a fine picture is wanted; a small change is brought into the one that is there.</param>
    private static List<Area>? Differences(ref bool fine, bool goesOn)
    {
        if (!Card.IsSoftware || shotCount != 1) return null;
        var parts = Shots[0].Differences(goesOn);
        if (parts is null || !somethingSeen || IsFading) return null;
        var target = drawn.Fine ? fineScene : quickScene;
        var scale = ScaleOf(drawn.Fine);
        if (target is null || (target.Width, target.Height) != (Math.Max(1, (int)(Screen.Width * scale)), Math.Max(1, (int)(Screen.Height * scale)))) return null;
        var share = 0f;
        foreach (var part in parts) share += part.Pixels / (float)(target.Width * (long)target.Height);
        if (share > 0.7f) return null;
        if (drawn.Fine && (share > 0.03f || !Shots[0].Later.IsEmpty))
        {
            // What moves is drawn quickly; all around it keeps its smooth edges.
            if (ScaleOf(false) != scale) return null;
            fine = false;
            stale = default(Area);
        }
        else fine = drawn.Fine;
        if (!fine && stale is { } old)
        {
            foreach (var part in parts) old = old.Union(part);
            stale = old.Union(Shots[0].Later);
        }
        return parts;
    }

    internal static void CopyToWindow()
    {
        // A window that is being sized can be larger by now than the picture.
        Card.Gl.BindFramebuffer(FramebufferTarget.Framebuffer, 0);
        Card.Gl.ClearColor(Ground.R, Ground.G, Ground.B, 1);
        Card.Gl.Clear(ClearBufferMask.ColorBufferBit);
        (plain ? quickScene : frame)!.CopyTo(0, Screen.Width, Screen.Height);
        pace.End();
    }

    internal static int SamplesOf(bool fine) => Samples > 0 ? Samples : fine ? 4 : 1;

    /// <summary>Cards cannot smooth edges and stretch in one go.</summary>
    private static float ScaleOf(bool fine) => SamplesOf(fine) > 1 ? 1 : fine ? RenderScale : RenderScale * pace.Scale;

    /// <summary>Gathers what all cameras see; the number tells whether two pictures are alike.</summary>
    private static int Prepare(float scale)
    {
        var hash = new HashCode();
        hash.Add((Screen.Width, Screen.Height, scale, Samples));
        shotCount = 0;
        foreach (var camera in Cameras)
        {
            var left = camera.Stereo ? Next() : null;
            if (left is not null) hash.Add(left.Prepare(camera, -1, scale));
            hash.Add(Next().Prepare(camera, left is not null ? 1 : 0, scale, left));
        }
        return hash.ToHashCode();

        static Shot Next()
        {
            if (shotCount == Shots.Count) Shots.Add(new());
            return Shots[shotCount++];
        }
    }

    private static void DrawScene(bool fine, List<Area>? parts)
    {
        if (parts is not null)
        {
            foreach (var part in parts)
            {
                Shots[0].Draw((fine ? fineScene : quickScene)!, fine, part);
                if (fine) Resolve(part);
            }
            Shots[0].Keep();
            return;
        }
        somethingSeen = false;
        for (var i = 0; i < shotCount; i++) somethingSeen |= !Shots[i].IsEmpty;
        if (!somethingSeen) return;
        var scale = ScaleOf(fine);
        if (fine && scale != ScaleOf(fine: !Card.IsSoftware)) Prepare(scale);
        stale = fine ? default(Area) : null;
        ref var scene = ref fine ? ref fineScene : ref quickScene;
        Fit(ref scene, Math.Max(1, (int)(Screen.Width * scale)), Math.Max(1, (int)(Screen.Height * scale)), SamplesOf(fine));
        Clear(scene!);
        for (var i = 0; i < shotCount; i++) Shots[i].Draw(scene!, fine);
        if (shotCount == 1)
        {
            Shots[0].Keep();
            Shots[0].PutRight();
        }
        if (fine) Resolve(null);
    }

    /// <summary>Brings the scene's picture into another one. Where nothing is seen, as behind the sign-in, there is none, and its colours are enough.</summary>
    private static void CopyScene(bool fine, Target to, Area? only = null)
    {
        if (somethingSeen)
        {
            (fine && !Card.IsSoftware ? fineScene : quickScene)!.CopyTo(to.Framebuffer, to.Width, to.Height, only);
            return;
        }
        if (only is { } part)
        {
            Card.Gl.Enable(EnableCap.ScissorTest);
            Card.Gl.Scissor(part.X, part.Y, (uint)part.Width, (uint)part.Height);
        }
        Clear(to);
        Card.Gl.Disable(EnableCap.ScissorTest);
        for (var i = 0; i < shotCount; i++) Shots[i].DrawBackground(1 / ScaleOf(fine: !Card.IsSoftware), only);
    }

    /// <summary>Empties it, ready for a camera.</summary>
    internal static void Clear(Target target)
    {
        var gl = Card.Gl;
        target.Use();
        gl.Viewport(0, 0, (uint)target.Width, (uint)target.Height);
        gl.DepthMask(true);
        gl.DepthFunc(DepthFunction.Lequal);
        gl.ClearColor(Ground.R, Ground.G, Ground.B, 1);
        gl.Clear(ClearBufferMask.ColorBufferBit | ClearBufferMask.DepthBufferBit);
    }

    /// <summary>A rectangle of the finished frame, in real pixels with the origin lower left. Without a window there is none.</summary>
    public static Picture? Capture(int x, int y, int width, int height)
    {
        if (frame is null || !Card.IsOpen) return null;
        if (plain) quickScene!.CopyTo(frame.Framebuffer, frame.Width, frame.Height);
        (int left, int bottom) = (Math.Clamp(x, 0, frame.Width), Math.Clamp(y, 0, frame.Height));
        width = Math.Min(x + width, frame.Width) - left;
        height = Math.Min(y + height, frame.Height) - bottom;
        return width <= 0 || height <= 0 ? null : Read(frame, left, bottom, width, height);
    }

    /// <summary>What the cameras saw last, without the interface over it, in its own proportions at most so wide. Without a window there is none.</summary>
    public static Picture? CaptureScene(int width)
    {
        if (frame is null || !Card.IsOpen) return null;
        // Smoothed edges can only be read from a plain copy.
        // A processor would take long over pixels that nobody wants.
        var share = Card.IsSoftware && somethingSeen ? MathF.Min(1, width * 2f / frame.Width) : 1;
        using var copy = new Target((int)(frame.Width * share), (int)(frame.Height * share), deep: false);
        CopyScene(drawn.Fine, copy);
        var whole = Read(copy, 0, 0, copy.Width, copy.Height);
        return whole.Width <= width ? whole : whole.Resized(width, Math.Max(1, width * whole.Height / whole.Width));
    }

    private static unsafe Picture Read(Target from, int left, int bottom, int width, int height)
    {
        var upsideDown = new Picture(width, height);
        // Where the processor draws, it may still be at work on it, and what was there before would be read.
        Card.Gl.Finish();
        Card.Gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, from.Framebuffer);
        fixed (byte* pixels = upsideDown.Pixels)
            Card.Gl.ReadPixels(left, bottom, (uint)width, (uint)height, PixelFormat.Rgba, PixelType.UnsignedByte, pixels);
        var picture = new Picture(width, height);
        for (var row = 0; row < height; row++) picture.Copy(upsideDown, 0, row, width, 1, 0, height - 1 - row);
        for (var i = 3; i < picture.Pixels.Length; i += 4) picture.Pixels[i] = 255;
        return picture;
    }

    /// <summary>The whole finished frame.</summary>
    public static Picture? Capture() => Capture(0, 0, Screen.Width, Screen.Height);

    internal static void Reset()
    {
        Card.Close();
        ShaderProgram.Reset();
        QuadBatch.Reset();
        OutlineDrawer.Reset();
        Surroundings.Reset();
        Renderer.Shown.Clear();
        Camera.Seeing.Clear();
        Light.Shining.Clear();
        Outline.Drawn.Clear();
        (frame, quickScene, fineScene, drawn, plain, pace, curtain, afterimages, somethingSeen) = (null, null, null, default, false, new(), new(), new(), false);
        HasPicture = isComposed = false;
        (stale, fineRows, rested) = (null, 0, 0);
        Shots.Clear();
        (RenderScale, Samples, ShadowDistance) = (1, 0, 12);
        Covers.Clear();
    }

    internal static void Fit(ref Target? target, int width, int height, int samples, bool deep = true)
    {
        if (target is not null && (target.Width, target.Height, target.Samples) == (width, height, samples)) return;
        target?.Dispose();
        target = new(width, height, samples, deep);
    }
}
