/*
 * Draws a small scene in a window of 320 by 200, changes something in it, and compares the picture
 * that is kept up to date with a reference. The constructor builds the shared scene of ground,
 * table, ball, glass, sign, sun and two overlapping interface batches and lets it settle. The
 * tests change it, run frames, take the picture with Now, and hand it to Difference, often beside
 * the result of Whole. Several set Graphics.HoldsAlways, so that a picture takes more than one
 * frame, and those of them that end with Whole switch it off first.
 */
using System.Numerics;
using Engine.Base;
using Engine.Content.Shapes;
using Engine.Hosting;
using Engine.Rendering;
using Engine.Scenes;
using Silk.NET.OpenGL;
using Texture = Engine.Rendering.Texture;

namespace Engine.Tests.Rendering;

/// <summary>Where the processor draws, only what differs is drawn anew. Nobody may see that: the picture is the one that a whole drawing makes.</summary>
public class PartsTests : EngineTest
{
    /// <summary>
    /// A field initialiser runs before the constructor of the base class, so the window is there as
    /// soon as anything reads Options.
    /// </summary>
    private readonly Window window = Window.Open("test", 320, 200);
    private readonly SceneObject sun, ball, glass, sign;
    private readonly Outline outline;
    private readonly QuadBatch label = new(), clock = new() { Order = 1 };
    private readonly Texture page = new(64, 32) { Smaller = false };

    protected override AppOptions Options => new() { DrivenClock = true, Window = window };

    /// <summary>
    /// Starts the engine again with the options of this class and then builds the scene. The
    /// ground's top is at height 0 and the table's at 0.8, and the order of the steps matters: the
    /// scene must be made after the new start.
    /// </summary>
    public PartsTests()
    {
        App.Stop();
        App.Start(Options);
        Graphics.Samples = 1;
        new SceneObject("Eye") { Tag = "MainCamera", Position = new(0, 2.2f, -4), LocalEuler = new(22, 0, 0) }.Add<Camera>(c => c.FieldOfView = 45);
        sun = new SceneObject("Sun") { LocalEuler = new(35, -60, 0) };
        sun.Add<Light>();
        Thing(Shape.Box(Vector3.One), new(0, -0.05f, 0), new(6, 0.1f, 6), Color.White);
        Thing(Shape.Box(Vector3.One), new(0, 0.4f, 0.5f), new(2.4f, 0.8f, 0.8f), new(0.7f, 0.6f, 0.4f));
        // The sun's map stays as it is while things move between these.
        for (var i = 0; i < 4; i++) Thing(Shape.Box(Vector3.One), new(i % 2 * 5 - 2.5f, 1, i / 2 * 5 - 2.5f), new(0.05f, 2, 0.05f), Color.White);
        // Six small boxes in a row on the table, at x from -1 to 1. Their centre is at 0.9 and
        // they are 0.2 high, so they stand exactly on the top at 0.8.
        for (var i = 0; i < 6; i++) Thing(Shape.Box(Vector3.One), new(i * 0.4f - 1, 0.9f, 0.5f), new(0.12f, 0.2f, 0.12f), new(0.2f + i * 0.1f, 0.4f, 0.6f));
        ball = Thing(Shape.Sphere(1), new(-0.6f, 1.3f, 0), new(0.25f), new(0.9f, 0.2f, 0.2f));
        // An alpha below one makes glass and sign blended. They overlap in the view, so the order
        // in which they are drawn shows in the picture.
        glass = Thing(Shape.Box(Vector3.One), new(0.5f, 1, 0), new(0.5f, 0.6f, 0.02f), new(0.3f, 0.8f, 0.9f, 0.4f));
        sign = Thing(Shape.Box(Vector3.One), new(0.6f, 1, -0.1f), new(0.3f, 0.3f, 0.02f), new(0.9f, 0.8f, 0.1f, 0.6f));
        outline = Thing(Shape.Box(Vector3.One), new(-1.4f, 0.2f, -0.6f), new(0.3f, 0.4f, 0.3f), Color.White).Add<Outline>();
        Quad(label, new(10, 10, 110, 40), new(0.1f, 0.3f, 0.3f, 0.7f));
        // The area is 64 by 32, as large as the page, so one pixel of the page falls on one of the
        // window. It overlaps the label from x 80 to 110 and y 20 to 40, which makes a change of
        // their order visible.
        Quad(clock, new(80, 20, 144, 52), Color.White, page);
        // Soft shades come only at rest, so the scene gets sixty frames before a test takes its
        // first picture.
        Frames(60);
    }

    public override void Dispose()
    {
        // The engine goes first, while the window that it draws to still exists.
        base.Dispose();
        window.Dispose();
    }

    /// <summary>
    /// Makes a new material for each thing, so that a test can recolour one without touching the
    /// others. The meshes have unit size, and the scale gives the measures.
    /// </summary>
    private static SceneObject Thing(Mesh mesh, Vector3 at, Vector3 size, Color color)
    {
        var made = new SceneObject("Thing") { Position = at, LocalScale = size };
        made.Add<MeshRenderer>(r => (r.Mesh, r.Material) = (mesh, new() { Color = color }));
        return made;
    }

    /// <summary>
    /// Replaces what the batch held with one rectangle, given as left, bottom, right and top,
    /// counted from the lower left corner. Without a picture the white texture leaves the tint
    /// alone to be seen. Show also brings back a batch that was hidden before.
    /// </summary>
    private static void Quad(QuadBatch batch, Vector4 area, Color tint, Texture? picture = null)
    {
        batch.Clear();
        batch.Add(new(picture ?? Texture.White, area) { Tint = tint });
        batch.Show();
    }

    private static Picture Now() => Graphics.Capture()!;

    /// <summary>The same picture, drawn whole.</summary>
    private static Picture Whole()
    {
        // Going to half the size and back leaves no picture of the full size to build upon, so the
        // next one is drawn completely. The sixty frames then let it become fine. The scale is 1
        // afterwards, whatever it was before.
        Graphics.RenderScale = 0.5f;
        Frames();
        Graphics.RenderScale = 1;
        Frames(60);
        return Now();
    }

    [Theory]
    [InlineData(0, 0, 1366, 768, 16_000)]
    [InlineData(0, 0, 1366, 768, 200_000)]
    [InlineData(683, 301, 683, 93, 8_000)]
    [InlineData(5, 70, 3, 300, 10)]
    public void PiecesFillAnAreaAndNoneIsMuchLargerThanWanted(int x, int y, int width, int height, int pixels)
    {
        var area = new Area(x, y, width, height);
        var drawn = new int[width * height];
        // Piece moves done forward itself, and the loop ends when the pieces handed out add up to
        // the area. A piece without pixels would keep it running for ever, which is why the check
        // below also asks for at least one.
        for (var done = 0; done < area.Pixels;)
        {
            var piece = area.Piece(ref done, pixels);
            // A piece may be half as large again as wanted: 16,000 allows 24,000, so an area of
            // 1366 by 768 needs at least 44 pieces. For tiny wishes the limit is 64, since 10
            // would otherwise allow only 15.
            Assert.InRange(piece.Pixels, 1, Math.Max(64, pixels * 3 / 2));
            for (var row = piece.Y; row < piece.Y + piece.Height; row++)
                for (var column = piece.X; column < piece.X + piece.Width; column++) drawn[(row - y) * width + column - x]++;
        }
        // Exactly one visit for each pixel rules out both gaps and overlaps.
        Assert.True(Array.TrueForAll(drawn, static times => times == 1));
    }

    /// <summary>
    /// Compares red, green and blue and leaves out alpha. A pixel counts only if a channel differs
    /// by more than 1, but the largest difference includes that 1 too: 100 against 101 gives (0,
    /// 1). So a check of pixels alone forgives rounding, while one for (0, 0) demands equal
    /// colours. Both pictures must have the same size.
    /// </summary>
    private static (int Pixels, int Most) Difference(Picture a, Picture b)
    {
        int pixels = 0, most = 0;
        for (var i = 0; i < a.Pixels.Length; i += 4)
        {
            var by = 0;
            for (var j = i; j < i + 3; j++) by = Math.Max(by, Math.Abs(a.Pixels[j] - b.Pixels[j]));
            if (by > 1) pixels++;
            most = Math.Max(most, by);
        }
        return (pixels, most);
    }

    /// <summary>A device without its sensor sends "nan". Half of the picture was black until that was back.</summary>
    [Fact]
    public void ALampThatIsToldNoNumberShinesOn()
    {
        var lamp = new SceneObject("Lamp") { Position = new(0, 2, 0) }.Add<Light>(light => (light.Kind, light.Range) = (LightKind.Point, 5));
        Frames(60);
        var before = Now();
        foreach (var told in (float[])[float.NaN, float.PositiveInfinity])
        {
            lamp.Intensity = told;
            Frames(60);
            // Equal to the last bit, so the lamp has to go on with the brightness it had before
            // the first of these values, for it gets no good one in between.
            Assert.Equal((0, 0), Difference(before, Now()));
        }
    }

    /// <summary>A second camera may come at any moment, and from then on nobody takes shades in turn.</summary>
    [Fact]
    public void ShadesThatWereLeftBehindComeWithTheNextPicture()
    {
        var (eye, shot, other) = (World.First<Camera>()!, new Shot(), new Shot());
        using var target = new Target(320, 200);
        // Both shots draw once before the ball moves, so that the first has old shades which it
        // can leave behind.
        Draw(shot);
        Draw(other);
        ball.Position = new(0.1f, 1.4f, -0.2f);
        shot.Prepare(eye, 0, 1);
        shot.TakeShadesInTurn(isMoving: true);
        shot.Draw(target, fine: false);
        // The parts of a tuple are worked out from left to right. The target is therefore read
        // before the other shot draws over it.
        var (behind, right) = (Graphics.Read(target, 0, 0, 320, 200), Draw(other));
        // Without this the last check would prove nothing, as there might have been no old shades
        // to catch up with.
        Assert.NotEqual(0, Difference(behind, right).Pixels);
        Assert.Equal(0, Difference(Draw(shot), right).Pixels);

        Picture Draw(Shot shot)
        {
            shot.Prepare(eye, 0, 1);
            shot.Draw(target, fine: false);
            return Graphics.Read(target, 0, 0, 320, 200);
        }
    }

    [Fact]
    public void WhatIsMadeOfPartsEqualsTheWhole()
    {
        var material = sign.Get<MeshRenderer>()!.Material;
        var second = new SceneObject("Second").Add<Camera>(c => (c.Background, c.Viewport, c.Mask, c.Order) = (new(0, 0, 1), new(0.7f, 0.7f, 0.3f, 0.3f), 0, 1));
        // It is off at first and comes on only in the step beside another view, where it fills a
        // corner of 96 by 60 pixels with blue.
        second.Enabled = false;
        Frames(60);
        // The steps build on each other and cannot be reordered freely: the ball stays where the
        // last one left it, shown needs hidden before it, and alone again undoes the view before
        // it. Carried steps run thirty frames of their own, so their picture at once is taken at
        // the end of a movement.
        var changes = new (string Name, Action Do)[]
        {
            ("moved", () => ball.Position = new(0.1f, 1.4f, -0.2f)),
            ("moved far", () => ball.Position = new(1.8f, 0.3f, -0.8f)),
            ("moved behind glass", () => ball.Position = new(0.5f, 1.1f, 0.2f)),
            ("hidden", () => ball.Active = false),
            ("shown", () => ball.Active = true),
            ("glowing", () => material.Emission = new(1, 0.5f, 0)),
            ("clearer", () => glass.Get<MeshRenderer>()!.Material.Color = new(0.3f, 0.8f, 0.9f, 0.1f)),
            ("in another order", () => glass.Get<MeshRenderer>()!.SortingOrder = 5),
            ("outlined widely", () => outline.Width = 8),
            ("before an outline", () => ball.Position = new(-1.3f, 0.35f, -1)),
            ("without outline", () => outline.Enabled = false),
            ("a page with a new line", () => MainThread.Post(() => Write(20, 10, 30, 5))),
            ("the interface in another order", () => (label.Order, clock.Order) = (1, 0)),
            ("the interface elsewhere", () => Quad(label, new(200, 10, 300, 40), new(0.1f, 0.3f, 0.3f, 0.7f))),
            ("without a part of the interface", () => label.Hide()),
            ("beside another view", () => second.Enabled = true),
            ("alone again", () => second.Enabled = false),
            ("carried about", () => Carry(ball, new(-1, 1.4f, -0.4f))),
            ("carried behind glass", () => Carry(ball, new(0.4f, 1.1f, 0.2f))),
            ("another one carried", () => Carry(outline.Owner, new(-0.8f, 0.9f, -0.3f))),
            ("under another sun", () => sun.LocalEuler = new(50, 30, 0)),
        };
        // Each round takes four pictures: before the change, right after it, after sixty quiet
        // frames, and drawn whole. The last one also gives the next change a complete picture to
        // start from.
        foreach (var (name, change) in changes)
        {
            var before = Now();
            change();
            Frames();
            var atOnce = Now();
            Frames(60);
            var now = Now();
            // A change that cannot be seen would make the comparison with the whole pass for
            // nothing.
            Assert.True(Difference(before, now).Pixels > 0, $"{name}: nothing has changed");
            // Shades grow soft only at rest.
            Assert.True(Difference(atOnce, now).Most < 40, $"{name}: at once, pixels differ by up to {Difference(atOnce, now).Most}");
            var (pixels, most) = Difference(now, Whole());
            Assert.True(pixels == 0, $"{name}: {pixels} pixels differ by up to {most}");
        }
    }

    /// <summary>What lies below a window that fades is kept as one picture while the view moves, and all that lies over a small one.</summary>
    [Theory]
    [InlineData(120)]
    [InlineData(300)]
    public void AWindowFadesOverAMovingViewAsOverOneThatRests(float right)
    {
        // The window consists of two batches, which get the same object and the same strength for
        // their fade. The clock is put above it with order 2, and the cover below the rest of the
        // interface with -1.
        var (eye, window, all, cover) = (World.First<Camera>()!.Owner, new[] { new QuadBatch { Order = 1 }, new QuadBatch { Order = 1 } }, new object(), new QuadBatch { Order = -1 });
        clock.Order = 2;
        Quad(clock, new(80, 20, 144, 52), new(0.9f, 0.9f, 0.2f, 0.5f));
        // The strengths go up, reach 1, fall to 0 and come back, so the window is also seen
        // opaque, gone and returning. Quad shows the parts again after they were hidden.
        foreach (var seen in new[] { 0.2f, 0.7f, 1, 0.4f, 0, 0.5f })
        {
            Turn();
            foreach (var part in window) part.Fade = (all, seen);
            Quad(window[0], new(40, 5, right, 60), new(0.9f, 0.5f, 0.1f, 0.8f));
            Quad(window[1], new(60, 15, 130, 45), new(0.1f, 0.1f, 0.6f, 0.5f));
            // It has gone once, and what lies below has changed.
            if (seen == 0) foreach (var part in window) part.Hide();
            if (seen == 1) Quad(label, new(20, 10, 90, 50), new(0.3f, 0.1f, 0.3f, 0.7f));
            Turn();
            // Taken right after a turn, while the view still counts as moving. The eye then stays
            // where it is, so the later picture has to show the same.
            var moving = Now();
            // Where most of the interface changes, all of it is drawn anew.
            Quad(cover, new(0, 0, 320, 200), Color.White);
            Frames();
            cover.Hide();
            Frames();
            var (pixels, most) = Difference(moving, Now());
            Assert.True(pixels == 0, $"{seen}: {pixels} pixels differ by up to {most}");
        }

        void Turn()
        {
            eye.LocalEuler += new Vector3(0, 1, 0);
            Frames();
        }
    }

    /// <summary>A machine that runs, or somebody who talks, leaves all else as good as if nothing moved.</summary>
    [Fact]
    public void WhatRestsIsFineWhileSomethingMoves()
    {
        Graphics.Samples = 0;
        ball.Position = new(-1.2f, 1.3f, 0);
        var fine = Whole();
        // Another sun has all of it drawn quickly.
        sun.LocalEuler = new(50, 30, 0);
        Frames();
        // The sun is back where it was for the fine picture, so what still differs comes from
        // quick drawing and not from the light.
        sun.LocalEuler = new(35, -60, 0);
        var turn = 0;
        Run(1);
        var quick = Now();
        Run(60);
        // Only the right half is compared, as the ball turns in the left one. The first number
        // shows that the quick picture really was coarser, the second that the resting half became
        // fine although the ball went on turning.
        var (before, after) = (Difference(Right(fine), Right(quick)).Pixels, Difference(Right(fine), Right(Now())));
        Assert.True(before > 100, $"only {before} pixels have smooth edges");
        Assert.True(after.Pixels == 0, $"{after.Pixels} pixels differ by up to {after.Most}");

        void Run(int frames)
        {
            // The count goes on from one call to the next, so the ball does not jump back between
            // the two runs.
            for (var i = 0; i < frames; i++)
            {
                ball.LocalEuler = new(0, turn++ * 10, 0);
                Frames();
            }
        }

        static Picture Right(Picture all)
        {
            var half = new Picture(all.Width / 2, all.Height);
            half.Copy(all, all.Width / 2, 0, half.Width, half.Height, 0, 0);
            return half;
        }
    }

    /// <summary>The ground is darker beside and below a thing, and only there, also while one goes on working.</summary>
    [Fact]
    public void NoShadeStaysWhereNothingStands()
    {
        outline.Enabled = false;
        for (var i = 0; i < 80; i++)
        {
            // The thing stands long enough to get its shade and then leaves, with thirty frames
            // left for the old place to clear. The ball keeps turning, so the scene does not come
            // to rest meanwhile.
            if (i == 50) outline.Owner.Position = new(1.8f, 0.2f, -0.8f);
            ball.LocalEuler = new(0, i, 0);
            Frames();
        }
        var now = Now();
        var (pixels, most) = Difference(now, Whole());
        Assert.True(most < 25, $"{pixels} pixels differ by up to {most}");
    }

    /// <summary>A picture that takes long is made over several frames: nobody sees half of it, nor is anything missed that comes meanwhile.</summary>
    [Fact]
    public void APictureOfSeveralFramesIsSeenWhole()
    {
        var page = new SceneObject("Page");
        var eye = Camera.Main!.Owner;
        var material = sign.Get<MeshRenderer>()!.Material;
        // These changes are made while a picture is still unfinished. They stay in force for the
        // later ones, which is why the view is turned back and the sun is returned before it is
        // covered.
        var meanwhile = new (string Name, Action Do)[]
        {
            ("nothing", static () => { }),
            ("the view turns", () => eye.LocalEuler = new(25, 3, 0)),
            ("the view turns back", () => eye.LocalEuler = new(22, 0, 0)),
            ("a page covers it for a while", CoverForAWhile),
            ("another sun", () => sun.LocalEuler = new(50, 30, 0)),
            ("another sun, and a page covers that", () =>
            {
                Frames(60);
                sun.LocalEuler = new(35, -60, 0);
                Frames();
                Assert.True(Graphics.IsHeld);
                CoverForAWhile();
            }),
            ("a thing goes", () => glass.Active = false),
            ("a line", () => outline.Width = 6),
        };
        foreach (var (name, change) in meanwhile)
        {
            Graphics.HoldsAlways = true;
            var held = 0;
            // Runs at least twenty steps and then stops only when a picture is held, so that the
            // change below falls into the middle of one. Ten steps forward and ten back keep the
            // things near their place.
            for (var i = 0; i < 20 || !Graphics.IsHeld; i++)
            {
                var before = Now();
                Move(i % 20 < 10 ? 0.03f : -0.03f);
                Frames();
                if (!Graphics.IsHeld) continue;
                held++;
                // While a picture is held, the one on the screen must be exactly the last finished
                // one, within rounding.
                Assert.True(Difference(before, Now()).Pixels == 0, $"{name}: half of a picture is seen");
            }
            Assert.True(held > 5, $"{name}: only {held} pictures took several frames");
            change();
            Frames(60);
            var now = Now();
            // Whole needs pictures that are made at once, so holding ends before it is called.
            Graphics.HoldsAlways = false;
            var (pixels, most) = Difference(now, Whole());
            Assert.True(pixels == 0, $"{name}: {pixels} pixels differ by up to {most}");
        }

        // What is gone would be drawn white.
        Graphics.HoldsAlways = true;
        material.MainTexture = Dark();
        // Again waits for an unfinished picture. The steps are tiny, so that the sign stays under
        // the pixel that Red reads.
        for (var i = 0; i < 20 || !Graphics.IsHeld; i++)
        {
            Move(0.0001f);
            Frames();
        }
        var dark = Red();
        // The texture goes while a picture that uses it is still being made, and the next frame
        // has to do without it.
        material.MainTexture.Dispose();
        material.MainTexture = Dark();
        Frames();
        Assert.True(Red() < dark + 30, $"a picture that is gone is drawn: {dark}, then {Red()}");

        // Reads the red byte at the centre of the sign. Screen positions count from the bottom and
        // rows of a picture from the top, so in a height of 200 a y of 100 means row 99.
        int Red()
        {
            var (at, picture) = (Camera.Main!.WorldToScreen(sign.Position), Now());
            return picture.Pixels[((picture.Height - 1 - (int)at.Y) * picture.Width + (int)at.X) * 4];
        }

        static Texture Dark()
        {
            // Only the alpha bytes, at 3, 7, 11 and so on, are set, which makes the black opaque.
            var black = new Picture(8, 8);
            for (var i = 3; i < black.Pixels.Length; i += 4) black.Pixels[i] = 255;
            return new(black);
        }

        void CoverForAWhile()
        {
            Graphics.CoverScene(page, true);
            Frames(3);
            Graphics.CoverScene(page, false);
        }

        void Move(float by)
        {
            foreach (var thing in new[] { ball, sign, glass }) (thing.Position, thing.LocalEuler) = (thing.Position + new Vector3(by, 0, 0), thing.LocalEuler + new Vector3(0, 3, 0));
        }
    }

    /// <summary>Scene and interface go there one after the other then, and whoever asks for the picture of both has it put together.</summary>
    [Fact]
    public void AWindowOverATurningViewIsShownAsItIsCaptured()
    {
        Graphics.HoldsAlways = true;
        foreach (var place in new Vector4[] { new(10, 10, 110, 40), new(200, 120, 300, 180) })
        {
            // The label changes in the second of three turns. The last frame therefore has a
            // moving view below an interface that rests.
            for (var i = 0; i < 3; i++)
            {
                Camera.Main!.Owner.LocalEuler += new Vector3(0, 3, 0);
                if (i == 1) Quad(label, place, new(0.9f, 0.2f, 0.1f));
                Frames();
            }
            // The window is read before Now puts scene and interface together, and once more after
            // it, so a capture that disturbs what is shown would be noticed.
            var shown = Shown();
            Assert.Equal((0, 0), Difference(shown, Now()));
            Assert.Equal((0, 0), Difference(shown, Shown()));
            // For the first place the middle is x 60 and y 25 from the bottom, which is row 175
            // from the top. Four bytes make a pixel.
            var middle = ((shown.Height - (int)(place.Y + place.W) / 2) * shown.Width + (int)(place.X + place.Z) / 2) * 4;
            // The tint times 255, rounded: 0.9 gives 230, 0.2 gives 51 and 0.1 gives 26.
            Assert.Equal([230, 51, 26], shown.Pixels[middle..(middle + 3)]);
        }

        static unsafe Picture Shown()
        {
            Graphics.CopyToWindow();
            Card.Gl.BindFramebuffer(FramebufferTarget.Framebuffer, 0);
            var (rows, shown) = (new Picture(320, 200), new Picture(320, 200));
            fixed (byte* pixels = rows.Pixels) Card.Gl.ReadPixels(0, 0, 320, 200, PixelFormat.Rgba, PixelType.UnsignedByte, pixels);
            // OpenGL hands out the lowest row first, so the rows are turned over to match the
            // captured pictures.
            for (var row = 0; row < 200; row++) shown.Copy(rows, 0, row, 320, 1, 0, 199 - row);
            return shown;
        }
    }

    /// <summary>So are the small pictures of views: the window does not have that frame yet.</summary>
    [Fact]
    public void APictureTakenAtTheEndOfAFrameIsWholeWhileTheViewTurns()
    {
        // As large on its way as the window: others are stretched over it.
        (Graphics.HoldsAlways, Graphics.RenderScale) = (true, 2);
        Picture? early = null;
        Turn();
        var right = Now();
        Frames(30);
        // The second turn repeats the steps of the first and ends at the same 31 degrees with the
        // same label. The only difference is that its picture is taken inside the last frame and
        // not after it.
        Turn(() => early = Now());
        Assert.Equal((0, 0), Difference(right, early!));

        void Turn(Action? atEnd = null)
        {
            for (var i = 0; i < 4; i++)
            {
                Camera.Main!.Owner.LocalEuler = new(22 + 3 * i, 0, 0);
                Quad(label, new(10, 10, i < 3 ? 110 : 60, 40), new(0.9f, 0.2f, 0.1f));
                // Started before the last frame runs, so that the routine waits for the end of
                // just that frame, in which both view and label have changed.
                if (i == 3 && atEnd is not null) RoutineRunner.Start(Camera.Main, AtEnd(atEnd));
                Frames();
            }
        }

        static IEnumerator<IWait?> AtEnd(Action act)
        {
            yield return Wait.EndOfFrame;
            act();
        }
    }

    /// <summary>Some frames on its way are for the sun's map alone: the last picture stays in them, and there is none of the new size.</summary>
    [Fact]
    public void AWindowThatIsSizedWhileTheViewTurnsIsNeverEmpty()
    {
        Graphics.HoldsAlways = true;
        Quad(label, new(10, 10, 60, 40), Color.White);
        for (var i = 0; i < 12; i++)
        {
            Camera.Main!.Owner.LocalEuler += new Vector3(0, 2, 0);
            ball.Position += new Vector3(0.1f, 0, 0);
            // The width alternates between 320 and 300, so from the second round on no picture of
            // the right size is left over.
            Screen.Resize(320 - i % 2 * 20, 200);
            Graphics.Draw();
            var now = Now();
            // The point is 30 from the left and 20 from the bottom, inside the white label at both
            // widths.
            Assert.Equal(Color.White, now[30, now.Height - 20]);
        }
        Frames();
    }

    /// <summary>Where no thing is there are still the colours of the camera, and not in a quarter of the window alone.</summary>
    [Fact]
    public void AViewThatCameToRestWhereNothingIsFillsTheWindow()
    {
        Graphics.HoldsAlways = true;
        for (var i = 1; i < 4; i++)
        {
            // Negative angles look up. The eye is at 2.2 and the posts end at 2, so at -60 degrees
            // no thing is in view, and the new sun below cannot change what is seen.
            Camera.Main!.Owner.LocalEuler = new(-20 * i, 0, 0);
            Frames();
        }
        Frames(10);
        var before = Now();
        sun.LocalEuler = new(50, 30, 0);
        Frames(2);
        Assert.Equal((0, 0), Difference(before, Now()));
    }

    /// <summary>On its way the picture is small. The large one comes in pieces, and what has moved meanwhile is drawn into it.</summary>
    [Fact]
    public void AViewThatComesToRestBesideWhatMovesIsWhole()
    {
        Graphics.HoldsAlways = true;
        // The view turns for four steps and then rests, while the ball moves on until the large
        // picture is there.
        for (var i = 0; i < 5 || !Graphics.IsAsLargeAsAtRest; i++)
        {
            if (i < 4) Camera.Main!.Owner.LocalEuler += new Vector3(0, 3, 0);
            (ball.Position, ball.LocalEuler) = (ball.Position + new Vector3(0.03f, 0, 0), new(0, i, 0));
            Frames();
        }
        // It shows them where they were when it was made.
        do Frames();
        while (Graphics.IsHeld);
        var now = Now();
        Graphics.HoldsAlways = false;
        var (pixels, most) = Difference(now, Whole());
        // Soft shades come with the fine picture.
        Assert.True(most < 40, $"{pixels} pixels differ by up to {most}");
    }

    /// <summary>The pointer passes the gap between the legs of a table, and everything is as when its picture was begun.</summary>
    [Fact]
    public void ALineThatWasAwayWhileItWasDrawnIsWhole()
    {
        var line = Thing(Shape.Box(Vector3.One), new(0, 0.8f, -1), new(2, 1.6f, 0.1f), new(0.3f, 0.3f, 0.3f)).Add<Outline>();
        line.Enabled = false;
        Frames(60);
        Graphics.HoldsAlways = true;
        line.Enabled = true;
        Frames(2);
        // The line is off for as long as the picture begun with it is being made, and comes back
        // only when that is done. Two frames must then be enough to show it whole.
        while (Graphics.IsHeld)
        {
            line.Enabled = false;
            Frames();
        }
        line.Enabled = true;
        Frames(2);
        var now = Now();
        Graphics.HoldsAlways = false;
        var most = Difference(now, Whole()).Most;
        Assert.True(most < 40, $"pixels differ by up to {most}");
    }

    /// <summary>Its line is where the thing was, and not where it has got to since: whoever drags it would see the line beside it, in pieces.</summary>
    [Fact]
    public void ALineStaysAroundWhatMovesWhileItIsDrawn()
    {
        var thing = Thing(Shape.Box(Vector3.One), new(-0.5f, 0.8f, -1), new(1, 1.6f, 0.1f), new(0.3f, 0.3f, 0.3f));
        thing.Add<Outline>();
        Frames(60);
        Graphics.HoldsAlways = true;
        // The thing sways by 0.1 until at least ten steps are done and a picture is left
        // unfinished.
        for (var i = 0; i < 10 || !Graphics.IsHeld; i++)
        {
            thing.Position += new Vector3(i % 2 == 0 ? 0.1f : -0.1f, 0, 0);
            Frames();
        }
        var place = thing.Position;
        while (Graphics.IsHeld)
        {
            // The thing is beside its place while the picture is completed and returns afterwards.
            // A line drawn at the newer position would be left over or broken in the comparison.
            thing.Position = place + new Vector3(0.1f, 0, 0);
            Frames();
        }
        thing.Position = place;
        Frames(2);
        var now = Now();
        Graphics.HoldsAlways = false;
        var most = Difference(now, Whole()).Most;
        Assert.True(most < 40, $"pixels differ by up to {most}");
    }

    /// <summary>A line tells by what is beside it where it is hidden: in the next piece that is still what stood there before.</summary>
    [Theory]
    [InlineData(0.4f)]
    [InlineData(3)]
    public void ALineIsWholeWhereThePiecesOfItsPictureMeet(float width)
    {
        var thing = Thing(Shape.Box(Vector3.One), new(0.2f, 1, -0.8f), new(width, 1.2f, 0.1f), new(0.3f, 0.3f, 0.3f));
        thing.Add<Outline>(line => (line.Width, line.FrontColor, line.HiddenColor) = (6, Color.White, Color.Black));
        // This board stands nearer to the eye than the thing and is larger on every side, so it
        // hides it completely once it comes down. At height 5 it is out of view. It casts no
        // shadow, so its coming changes nothing but what it covers.
        var before = Thing(Shape.Box(Vector3.One), new(0.2f, 5, -1), new(width + 0.4f, 1.6f, 0.1f), new(0.8f, 0.3f, 0.3f));
        before.Get<MeshRenderer>()!.CastsShadows = false;
        Frames(60);
        Come();
        var atOnce = Now();
        before.Position = new(0.2f, 5, -1);
        Graphics.HoldsAlways = true;
        Frames(60);
        // The same arrival as before, but now spread over several frames. The result must equal
        // the one made at once, exactly.
        Come();
        Assert.True(Graphics.IsHeld);
        while (Graphics.IsHeld) Frames();
        Assert.Equal((0, 0), Difference(atOnce, Now()));

        void Come()
        {
            before.Position = new(0.2f, 1, -1);
            Frames();
        }
    }

    /// <summary>Each step has a frame of its own, which is put together after it: the interface was drawn over itself.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(4)]
    public void GettingLinesReadyLimitsNothingElse(int samples)
    {
        using var target = new Target(320, 200, samples);
        for (var step = 1; step <= OutlineDrawer.Steps; step++)
        {
            OutlineDrawer.GetReady(Camera.Main!.MakeView(0, 1), target, ball.Get<MeshRenderer>()!, step);
            // The scissor test is state of the OpenGL context and outlasts the call. Left on after
            // any step, it would clip whatever is drawn next.
            Assert.False(Card.Gl.IsEnabled(EnableCap.ScissorTest));
        }
    }

    /// <summary>A line around something large runs through many pieces.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(4)]
    public void PiecesTogetherEqualTheWhole(int samples)
    {
        foreach (var (thing, color) in new[] { (glass, Color.Black), (sign, Color.White) }) thing.Add<Outline>(line => (line.Width, line.FrontColor) = (6, color));
        var shot = new Shot();
        shot.Prepare(Camera.Main!, 0, 1);
        // 64,000 is the size of the whole picture, while 3,000 cuts it into many pieces that must
        // fit together.
        var (pixels, most) = Difference(Draw(64_000), Draw(3_000));
        // Samples of an edge at a seam may know a little less of each other.
        Assert.True(samples == 1 ? pixels == 0 : most < 40, $"{pixels} pixels differ by up to {most}");

        Picture Draw(int size)
        {
            using var target = new Target(320, 200, samples);
            var all = new Area(0, 0, 320, 200);
            for (var done = 0; done < all.Pixels;)
            {
                var piece = all.Piece(ref done, size);
                // The piece grows by the seam on all sides and is then cut at its own far edges,
                // so it overlaps only towards lower x and y. With a seam of 4, a piece from 100 to
                // 150 becomes one from 96 to 150.
                piece = piece.Grown(shot.Seam).Cut(new(0, 0, piece.X + piece.Width, piece.Y + piece.Height));
                // The overlap is drawn a second time, so it is emptied first. Otherwise the
                // transparent things would be blended over themselves there.
                Graphics.Clear(target, piece);
                shot.Draw(target, fine: false, piece);
            }
            using var plain = new Target(320, 200, deep: false);
            // A target with several samples for each pixel cannot be read directly, so it is first
            // copied into a plain one.
            target.CopyTo(plain.Framebuffer, 320, 200);
            return Graphics.Read(plain, 0, 0, 320, 200);
        }
    }

    /// <summary>Most surfaces are noted first and lit when all of them are there. What glows, if only a little, is lit at once.</summary>
    [Fact]
    public void WhatIsLitLaterLooksAsIfLitAtOnce()
    {
        new SceneObject("Lamp") { Position = new(0.3f, 1.8f, -0.6f) }.Add<Light>(l => (l.Kind, l.Range, l.Color) = (LightKind.Point, 3, new(1, 0.8f, 0.6f)));
        var pattern = new Picture(64, 64);
        for (var i = 0; i < pattern.Pixels.Length; i++) pattern.Pixels[i] = (byte)(i % 4 == 3 ? 255 : i * 37 % 251);
        // The looks add up, as nothing resets the materials between them: the one with a picture
        // is still metal, and rough.
        var looks = new (string Name, Action<Material> Set)[]
        {
            ("plain", static _ => { }),
            ("metal", static m => (m.Metallic, m.Smoothness) = (1, 0.9f)),
            ("rough", static m => m.Smoothness = 0.05f),
            ("with a picture", m => m.MainTexture = new(pattern)),
            ("bumped", m => m.SetTexture("_BumpMap", new Texture(pattern))),
            // As tours do. Things shaded themselves in stripes there.
            ("far above", static m => m.SetTexture("_BumpMap", null)),
        };
        var materials = Renderer.Shown.OfType<MeshRenderer>().Select(renderer => renderer.Material).ToArray();
        foreach (var (name, set) in looks)
        {
            Array.ForEach(materials, set);
            // The camera rises with everything else, so the view stays the same. Only the numbers
            // grow: at 600 neighbouring floats lie about 0.00006 apart, which is where things
            // began to shade themselves.
            if (name == "far above") foreach (var root in World.Roots.ToArray()) root.Position += new Vector3(0, 600, 0);
            var later = Seen(Color.Black);
            // The faint glow has the same surfaces lit at once, while black leaves them to be lit
            // later.
            var (pixels, most) = Difference(later, Seen(new(0.002f, 0.002f, 0.002f)));
            // Up there both are a little coarse.
            Assert.True(pixels < (name == "far above" ? 3000 : 200), $"{name}: {pixels} pixels differ by up to {most}");
        }

        Picture Seen(Color emission)
        {
            foreach (var material in materials) material.Emission = emission;
            Frames(60);
            return Now();
        }
    }

    /// <summary>
    /// Moves in thirty equal steps from where the thing is now, with frames after each. The last
    /// step is 30 / 30, so it ends at the goal.
    /// </summary>
    private static void Carry(SceneObject thing, Vector3 to)
    {
        var from = thing.Position;
        for (var i = 1; i <= 30; i++)
        {
            thing.Position = Vector3.Lerp(from, to, i / 30f);
            Frames();
        }
    }

    /// <summary>
    /// Fills a part of the page with bytes of 200, alpha included, so it is a light grey that lets
    /// a little through. The part must lie inside 64 by 32, and a row has width times 4 bytes: 120
    /// for a width of 30. The pointer holds only within the fixed statement.
    /// </summary>
    private unsafe void Write(int x, int y, int width, int height)
    {
        var pixels = new byte[width * height * 4];
        pixels.AsSpan().Fill(200);
        fixed (byte* first = pixels) page.Update(x, y, width, height, (nint)first, width * 4);
    }
}
