using System.Numerics;
using Engine.Base;
using Engine.Scenes;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>Draws everything, once a frame: each camera's picture, then the interface over it.</summary>
public static partial class Graphics
{
    private static readonly List<Camera> Cameras = [];

    /// <summary>Whether all that was to be seen in the last frame was there: what is new comes part by part.</summary>
    public static bool IsWhole => Arrival.IsComplete;

    /// <summary>The finished picture, interface and all.</summary>
    private static Target? frame;
    private static (int Scene, int Interface) drawn;

    /// <summary>The finished picture is the scene's alone, and was not copied.</summary>
    private static bool plain;

    /// <summary>While the view turns, the scene and the interface go to the window one after the other; a picture of both would be a copy more.</summary>
    private static bool isApart;

    /// <summary>The frame holds the last finished picture, and nothing half faded.</summary>
    private static bool isComposed;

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
    private static OverlayPicture overlays = new();

    /// <summary>A scene has come of which not everything can be seen yet; the old picture stays until then.</summary>
    public static bool IsSceneArriving => curtain.IsDown;

    /// <summary>
    /// What stands around the learner is exchanged: the picture stays as it is until all that is new can be seen, and
    /// fades into the new one. The interface goes on over it.
    /// </summary>
    /// <param name="isComing">Whether more is still on its way; for those who set it up over several frames.</param>
    public static void ExchangeScene(Func<bool>? isComing = null)
    {
        if (!Card.IsOpen) return;
        ReadyForBetter.Clear();
        curtain.Lower(isComing);
    }

    /// <summary>Whether anything has been shown yet: an empty window is no picture that could fade.</summary>
    internal static bool HasPicture { get; private set; }

    /// <summary>Something on the screen is on its way from one look to the next.</summary>
    internal static bool IsFading => curtain.IsFading || !afterimages.IsEmpty;

    /// <summary>What takes the place of what fades is not there yet.</summary>
    internal static bool FadesWait { get; set; }

    /// <summary>What is seen in a part of the screen changes now; its picture fades.</summary>
    internal static void Fade(in Bounds area, float seconds)
    {
        if (HasPicture) afterimages.Add(area, seconds);
    }

    /// <summary>
    /// Shows the scene to somebody who wears a headset, and hands back what one of his eyes sees: the window shows that in place
    /// of what its cameras see. Nothing while nobody looks.
    /// </summary>
    internal static Func<List<Camera>, (Target Picture, Area Part)?>? Eyes { get; set; }

    private static (Target Picture, Area Part)? seenByEye;

    /// <summary>Each camera draws the scene once more and keeps pictures of its own: some hundred of a stranger's would end the program.</summary>
    private const int MostOfLessons = 30;

    /// <returns>Whether the picture differs from the one before.</returns>
    internal static bool Draw()
    {
        if (!Card.IsOpen || CanWait()) return false;
        Card.Sweep();
        TextureRoom.Sweep();
        Cameras.Clear();
        var ofLessons = 0;
        foreach (var camera in Camera.Seeing)
        {
            if (camera.Owner.Origin.Length > 0 && ++ofLessons > MostOfLessons) continue;
            // Before the screen: what is drawn there may show these pictures.
            if (camera.DrawsInto is not { } picture) Cameras.Add(camera);
            else if (!picture.IsDisposed) (camera.Drawing ??= new()).Draw(camera, picture);
        }
        for (var i = 1; i < Cameras.Count; i++)
            for (var j = i; j > 0 && Cameras[j].Order < Cameras[j - 1].Order; j--) (Cameras[j], Cameras[j - 1]) = (Cameras[j - 1], Cameras[j]);

        seenByEye = Eyes?.Invoke(Cameras);
        if (seenByEye is not null) Cameras.Clear();

        // The window opens before there is anything to see.
        if (seenByEye is null && Cameras.Count == 0 && !HasPicture && !QuadBatch.AnyOverlay) return false;
        var (width, height) = (Screen.Width, Screen.Height);
        // In a window of another size the old picture would be of no use.
        var isThere = HasPicture && frame is not null && (frame.Width, frame.Height) == (width, height);
        var isCovered = SceneIsCovered && isThere;
        var before = frame;
        Fit(ref frame, width, height, 1, deep: false);
        isComposed &= before == frame;
        if (afterimages.AreWanted) PutTogether();
        var fadeBegins = afterimages.AreWanted;
        afterimages.Keep(isThere ? frame : null, static area => CopyScene(frame!, area));
        // What is new comes behind a cover, too.
        var looks = !isCovered || curtain.IsDown;
        if (looks) pace.Begin(Cameras);
        // From now on the scene's picture may be half a new one.
        if (isApart && pace.Rests) PutTogether();
        // What comes is drawn as it will be shown: begun small, it would be begun once more.
        if (curtain.IsDown && (pace.Rests || curtain.Settles)) pace.Sharpen();
        // Behind a page that goes on meanwhile even the first scene comes part by part.
        Arrival.IsUrgent = !somethingSeen && !(isThere && curtain.IsDown);
        var goesOn = GoesOn();
        isLate = isThere && CanBeLate;
        var sceneNow = looks && !goesOn && !isLate ? Prepare(ScaleOf(fine: !Card.IsSoftware)) : drawn.Scene;
        // A page that covers both stays in a window of another size, too, and goes when what comes can be seen. Below it the old
        // picture is stretched, which cards cannot do with smooth edges.
        var hides = isCovered || HasPicture && SceneIsCovered && SceneOnCard is not { Samples: > 1 };
        var stays = isLate || (curtain.IsDown ? curtain.Stays(isThere || hides, hides || !somethingSeen, Pace.ViewOf(Cameras), GetReady) : isCovered);
        if (stays) sceneNow = drawn.Scene;
        if (curtain is { IsFading: true, IsKept: false }) curtain.Keep(SceneOnCard!, frame!);
        pauses = fadeBegins && !pauses && CanPause;
        pauses |= TakeShadesInTurn(isDrawn: !stays && !pauses);
        if (pauses) sceneNow = drawn.Scene;
        // The scene has a picture of its own, so that it can stay while only the interface changes.
        var parts = stays || pauses ? [] : UpdateScene(moved: goesOn || sceneNow != drawn.Scene);
        var interfaceNow = QuadBatch.HashOfOverlays();
        // A frame of another size is empty.
        var isNew = frame != before || parts is not { Count: 0 } || interfaceNow != drawn.Interface || IsFading;
        if (isNew)
        {
            // What has smooth edges cannot be copied to every window.
            plain = somethingSeen && SceneOnCard is { Samples: 1 } && !QuadBatch.AnyOverlay && !IsFading;
            isApart = false;
            if (!plain) Compose(parts);
            isComposed = !plain && !isApart && !curtain.IsFading;
        }
        drawn = (sceneNow, interfaceNow);
        HasPicture |= somethingSeen || QuadBatch.AnyOverlay;
        // While nothing happens, what the next fade takes is made: that has to begin at once.
        if (!isNew && Card.IsSoftware && !Time.Driven) Backdrop.MakeSpare(frame!, PicturesOfFade);
        return isNew;
    }

    private const int PicturesOfFade = 3;

    private static bool waits, pauses, isLate;

    /// <summary>
    /// A window that opens has its texts, its own picture and that of what fades made in one frame. Where the processor draws, what
    /// moves in the scene waits for the next one if it, or that frame, takes long.
    /// </summary>
    private static bool CanPause => Card.IsSoftware && !Time.Driven && somethingSeen && nextScene is null && seenByEye is null && !curtain.IsFading && (movingTook > MuchForFrame || Time.MillisecondsOfFrame > LongBeforeFade);

    /// <summary>Milliseconds.</summary>
    private const double LongBeforeFade = 8;

    /// <summary>
    /// The frame in which a scene wakes has taken long before it is drawn, and would show the old picture once more. Where the
    /// processor draws, that is left out; never twice in a row.
    /// </summary>
    private static bool CanWait() => waits = !waits && Card.IsSoftware && !Time.Driven && HasPicture && curtain.IsDown && seenByEye is null && Time.MillisecondsOfFrame > LongBefore;

    /// <summary>Milliseconds.</summary>
    private const double LongBefore = 25;

    /// <summary>A frame in which parts of a scene have come has less time for what the scene's picture takes: the next one goes on with that.</summary>
    private static bool CanBeLate => !isLate && Card.IsSoftware && !Time.Driven && curtain.IsDown && seenByEye is null && Time.MillisecondsOfFrame > MuchBefore;

    /// <summary>Milliseconds.</summary>
    private const double MuchBefore = 10;

    /// <summary>Puts the finished picture together: the scene, what fades over it, the interface. Where nothing changed, the last one is still right.</summary>
    /// <param name="parts">Where the scene has changed; null when that is everywhere.</param>
    private static void Compose(List<Area>? parts)
    {
        var (width, height) = (frame!.Width, frame.Height);
        var changed = overlays.TakeChanges(new(0, 0, width, height));
        Area? only = null;
        if (isComposed && !curtain.IsFading && parts is not null)
        {
            foreach (var part in parts)
            {
                var size = new Vector2(width / (float)SceneOnCard!.Width, height / (float)SceneOnCard.Height);
                changed = changed.Union(Area.Around(new Vector2(part.X, part.Y) * size, new Vector2(part.X + part.Width, part.Y + part.Height) * size));
            }
            only = changed.Union(afterimages.Place).Cut(new(0, 0, width, height));
            if (only.Value.IsEmpty) return;
        }
        isApart = parts is null && !pace.Rests && somethingSeen && SceneOnCard is { Samples: 1 } && !IsFading && overlays.IsOnePicture(width, height);
        if (isApart) return;
        CopyScene(frame, only);
        frame.Use();
        Card.Gl.Viewport(0, 0, (uint)width, (uint)height);
        var moves = parts is not { Count: 0 } || curtain.IsFading;
        if (curtain.IsFading) curtain.Draw(width, height);
        afterimages.See(frame, moves, SceneIsCovered);
        overlays.Draw(frame, only);
        afterimages.Draw(width, height);
    }

    /// <summary>Makes the frame hold the last finished picture where it was not needed so far.</summary>
    private static void PutTogether()
    {
        if (plain || isApart) SceneOnCard!.CopyTo(frame!.Framebuffer, frame.Width, frame.Height);
        if (!isApart) return;
        frame!.Use();
        overlays.LayOver(toWindow: false);
        (isApart, isComposed) = (false, true);
    }

    internal static void CopyToWindow()
    {
        // A window that is being sized can be larger by now than the picture.
        Card.Gl.BindFramebuffer(FramebufferTarget.Framebuffer, 0);
        Card.Gl.ClearColor(Ground.R, Ground.G, Ground.B, 1);
        Card.Gl.Clear(ClearBufferMask.ColorBufferBit);
        (plain || isApart ? SceneOnCard : frame)!.CopyTo(0, Screen.Width, Screen.Height);
        if (isApart) overlays.LayOver(toWindow: true);
        pace.End();
    }

    /// <summary>A rectangle of the finished frame, in real pixels with the origin lower left. Without a window there is none.</summary>
    public static Picture? Capture(int x, int y, int width, int height)
    {
        if (frame is null || !Card.IsOpen) return null;
        PutTogether();
        (int left, int bottom) = (Math.Clamp(x, 0, frame.Width), Math.Clamp(y, 0, frame.Height));
        width = Math.Min(x + width, frame.Width) - left;
        height = Math.Min(y + height, frame.Height) - bottom;
        return width <= 0 || height <= 0 ? null : Read(frame, left, bottom, width, height);
    }

    /// <summary>What the cameras saw last, without the interface over it, in its own proportions at most so wide. Without a window there is none.</summary>
    public static Picture? CaptureScene(int width)
    {
        if (frame is null || !Card.IsOpen) return null;
        // Smoothed edges can only be read from a plain copy. A processor would take long over pixels that nobody wants.
        var share = Card.IsSoftware && somethingSeen ? MathF.Min(1, width * 2f / frame.Width) : 1;
        using var copy = new Target((int)(frame.Width * share), (int)(frame.Height * share), deep: false);
        CopyScene(copy);
        var whole = Read(copy, 0, 0, copy.Width, copy.Height);
        return whole.Width <= width ? whole : whole.Resized(width, Math.Max(1, width * whole.Height / whole.Width));
    }

    internal static unsafe Picture Read(Target from, int left, int bottom, int width, int height)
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
        (frame, drawn, plain, pace, curtain, afterimages, overlays) = (null, default, false, new(), new(), new(), new());
        HasPicture = isComposed = isApart = false;
        ResetScene();
        (RenderScale, Samples, ShadowDistance) = (1, 0, 12);
        (Eyes, seenByEye, waits, pauses, isLate) = (null, null, false, false, false);
        Covers.Clear();
    }
}
