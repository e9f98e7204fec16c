/*
 * Draws small scenes into a window of 200 by 100 and compares single pixels. Restart gives each
 * test a fresh engine and a camera with a view of 30 degrees, Box adds things, At draws a frame
 * and reads one pixel of it, and Near compares colours. Because At draws first, a change made just
 * before it is already in the picture. Tests about arriving scenes start the engine again without
 * a driven clock and call App.Frame or Graphics.Draw themselves.
 */
using System.Numerics;
using Engine.Base;
using Engine.Content.Shapes;
using Engine.Hosting;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Tests.Rendering;

/// <summary>Real pictures of small scenes: a camera at the origin looks along z, with a box of one metre five metres away.</summary>
public class DrawingTests : EngineTest
{
    private static readonly Color Red = new(1, 0, 0), Green = new(0, 1, 0), Blue = new(0, 0, 1);

    /// <summary>
    /// Made by an initializer, so it exists when the constructor calls Restart, which hands it to
    /// the engine.
    /// </summary>
    private readonly Window window = Window.Open("test", 200, 100);
    private Camera camera = null!;

    public DrawingTests() => Restart();

    private void Restart()
    {
        App.Stop();
        App.Start(new() { DrivenClock = true, Window = window });
        // With one sample a pixel, the edge of a thing is not mixed with what lies behind it.
        Graphics.Samples = 1;
        camera = new SceneObject("Eye") { Tag = "MainCamera" }.Add<Camera>();
        (camera.Background, camera.FieldOfView) = (Color.Black, 30);
    }

    public override void Dispose()
    {
        base.Dispose();
        window.Dispose();
    }

    /// <summary>
    /// The material is unlit, so a box shows just its colour whatever lights there are. At a
    /// distance d one metre takes 50 / tan 15° / d, about 187 / d, pixels.
    /// </summary>
    private static SceneObject Box(Vector3 at, Color color, Vector3? size = null)
    {
        var made = new SceneObject("Box") { Position = at, LocalScale = size ?? Vector3.One };
        made.Add<MeshRenderer>(r => (r.Mesh, r.Material) = (Shape.Box(Vector3.One), new(Shader.Unlit) { Color = color }));
        return made;
    }

    /// <summary>The colour of a pixel, counted from the lower left.</summary>
    private static Color At(int x, int y)
    {
        Frames();
        // Rows of the picture count from the top, so y is turned round; this fits a height of 100
        // only.
        return Graphics.Capture()![x, 99 - y];
    }

    /// <summary>
    /// Colours are compared as linear light, and the distance may be twice the given value, 0.04 by
    /// default.
    /// </summary>
    private static void Near(Color expected, Color found, float by = 0.02f) =>
        Assert.True((expected.ToLinear() - found.ToLinear()).Length() < by * 2, $"expected {expected}, found {found}");

    [Theory]
    [InlineData(0.4f, 5, 0)]
    [InlineData(0.4f, 10, 1)]
    [InlineData(0.8f, 10, 2)]
    [InlineData(-0.4f, 10, -1)]
    [InlineData(0.4f, 2.5f, -2)]
    public void TheEyesSeeAThingApartAsFarAsTheyAreAndWhereTheyMeet(float separation, float convergence, int steps)
    {
        (camera.Stereo, camera.StereoSeparation, camera.StereoConvergence) = (true, separation, convergence);
        Box(new(0, 0, 5), Red, new(0.3f, 0.3f, 0.01f));
        Frames();
        var picture = Graphics.Capture()!;
        // Each half shows the whole view, half as wide.
        var (left, right) = (Middle(0), Middle(100));
        // What 0.4 between the eyes shifts a thing at 5 when they meet at 10: 0.4 * 0.1 / 0.268 /
        // 2 * 50 = 3.7 pixels. The 2 is the shape of the whole view and the 50 half the width of
        // one eye's picture. Meeting at 2.5 gives -0.2 instead of 0.1, hence -2 steps.
        var step = 0.4f * (1 / 5f - 1 / 10f) / MathF.Tan(float.DegreesToRadians(15)) / 2 * 50;
        Assert.InRange(left - right, steps * step - 0.7f, steps * step + 0.7f);

        // The mean column of the red pixels in the middle row of one half. Without any red pixel
        // Average throws, so a missing thing fails the test as well.
        float Middle(int from) => (float)Enumerable.Range(0, 100).Where(x => picture[from + x, 50].R > 0.5f).Average();
    }

    [Fact]
    public void NearThingsHideFarOnesAndClearOnesLetThemThrough()
    {
        Box(new(0, 0, 5), Red);
        var front = Box(new(0, 0, 3), Green.WithAlpha(0.5f), new(0.3f));
        Box(new(0, 0, 8), Blue, new(3));
        // The green box covers about 10 pixels to each side of the middle, the red one 21 and the
        // blue one 43. So column 110 is just beside the green, 125 beside the red, and 5 beside
        // all of them.
        Near(new(0.5f, 0.5f, 0), At(100, 50));
        Near(Red, At(110, 50));
        Near(Blue, At(125, 50));
        Near(Color.Black, At(5, 50));
        front.Get<MeshRenderer>()!.Material.Color = Green;
        Near(Green, At(100, 50));
        front.Layer = Layers.UI;
        // The box is in a layer that the camera leaves out, so it must vanish although it is
        // switched on.
        camera.Mask = Layers.AllBut(Layers.UI);
        Near(Red, At(100, 50));
        front.Layer = Layers.Default;
        front.Get<MeshRenderer>()!.Enabled = false;
        Near(Red, At(100, 50));
    }

    [Fact]
    public void AGroundThatHidesNothingLiesBehindAllThatIsSolidHoweverNearItIs()
    {
        var ground = Box(new(0, 0, 2), Blue, new(3, 3, 0.01f)).Get<MeshRenderer>()!.Material;
        ground.RenderQueue = 1000;
        // The low queue draws the ground before the rest, and without depth it cannot hide the red
        // box that stands three metres further away.
        ground.SetInt("_ZWrite", 0);
        Box(new(0, 0, 5), Red, new(0.5f));
        Box(new(0.6f, 0, 4), Green.WithAlpha(0.5f), new(0.3f));
        Near(Red, At(100, 50));
        Near(Blue, At(100, 80));
        // The half clear box mixes with the ground and not with black, so the ground has to be
        // there before it.
        Near(new(0, 0.5f, 0.5f), At(128, 50));
    }

    [Fact]
    public void OnlyTheOuterSideOfASurfaceIsSeenAlsoWhenMirrored()
    {
        var box = Box(new(0, 0, 5), Red);
        // Mirroring along one axis reverses the order of a triangle's corners, and along two axes
        // restores it. The side that is left out must follow that.
        foreach (var size in new Vector3[] { new(1), new(-1, 1, 1), new(-1, -1, 1) })
        {
            box.LocalScale = size;
            Near(Red, At(100, 50));
        }
        (box.Position, box.LocalScale) = (Vector3.Zero, new(4));
        // The eye is inside the box now and sees only inner sides, which are drawn only once the
        // material is two-sided.
        Near(Color.Black, At(100, 50));
        box.Get<MeshRenderer>()!.Material.TwoSided = true;
        Near(Red, At(100, 50));
    }

    [Fact]
    public void TheSunLightsWhatFacesItAndThrowsShadows()
    {
        // The wall gets a usual material in place of the unlit one, since only that shows light
        // and shadow.
        Box(new(0, 0, 6), Color.White, new(4, 4, 0.1f)).Get<MeshRenderer>()!.Material = new();
        var sun = new SceneObject("Sun") { LocalEuler = new(0, 45, 0) }.Add<Light>();
        var lit = At(130, 50).G;
        // The light goes one metre to the right for each metre of depth. From x = -1, z = 5 the
        // shadow falls on the wall around x = -0.05, which covers column 102.
        var blind = Box(new(-1, 0, 5), Color.White, new(0.3f));
        Assert.True(At(102, 50).G < lit - 0.15f, "the shadow falls to the right of the box");
        // Red and blue are overwritten with the expected value, so only green is compared.
        Near(new(lit, lit, lit), At(130, 50) with { R = lit, B = lit });
        blind.Destroy();
        Frames();
        Assert.True(At(102, 50).G > lit - 0.03f, "and goes with it");
        // The light now comes from behind the wall, so the side seen by the camera turns away from
        // it.
        sun.Owner.LocalEuler = new(0, 180, 0);
        Assert.True(At(130, 50).G < lit - 0.15f, "from behind it lights nothing");
    }

    [Fact]
    public void WhatHangsHighThrowsItsShadowOnTheFloorToo()
    {
        (camera.Owner.Position, camera.Owner.LocalEuler) = (new(0, 6, 0), new(90, 0, 0));
        Box(default, Color.White, new(8, 0.02f, 8)).Get<MeshRenderer>()!.Material = new();
        new SceneObject("Sun") { LocalEuler = new(45, 90, 0) }.Add<Light>();
        var lit = At(147, 50).G;
        // The box hangs 1.5 above the floor and the sun stands at 45 degrees, so the shadow falls
        // 1.5 to the right, about 46 pixels from the middle. The box itself covers only the
        // middle.
        Box(new(0, 1.5f, 0), Color.White, new(0.4f));
        Assert.True(At(147, 50).G < lit - 0.1f);
    }

    [Fact]
    public void ASpotLightsItsConeThroughItsPicture()
    {
        Box(new(0, 0, 6), Color.White, new(4, 4, 0.1f)).Get<MeshRenderer>()!.Material = new() { Smoothness = 0 };
        var dark = At(100, 50).G;
        var spot = new SceneObject("Spot") { Position = new(0, 0, 3) }.Add<Light>(l => (l.Kind, l.SpotAngle, l.Intensity) = (LightKind.Spot, 30, 5));
        // A cone of 30 degrees is about 0.8 in radius on the wall, or 25 pixels. Column 100 is
        // inside and 140 outside.
        Assert.True(At(100, 50).G > dark + 0.1f);
        Near(new(dark, dark, dark), At(140, 50) with { R = dark, B = dark });
        // Upper left red, the rest black.
        spot.Mask = new(new Picture(2, 2, [255, 0, 0, 255, 0, 0, 0, 255, 0, 0, 0, 255, 0, 0, 0, 255])) { Smooth = false };
        // Three points, each in another quarter of the light. They show that the picture is
        // neither upside down nor mirrored.
        var (left, right, below) = (At(94, 56), At(106, 56), At(94, 44));
        Assert.True(left.R > dark + 0.1f && left.G < dark + 0.02f, $"{left}");
        Assert.True(right.R < dark + 0.02f && below.R < dark + 0.02f, $"{right} {below}");
        // What floats before the learner leaves the light where it is.
        var floating = new QuadBatch { InWorld = true, AlwaysInFront = true, Place = Matrix4x4.CreateTranslation(0, 2, 4) };
        // At y = 2 and 4 away it is above the view, so any change in the three colours would come
        // from the light.
        floating.Add(new(Texture.White, new(-0.2f, -0.2f, 0.2f, 0.2f)));
        floating.Show();
        foreach (var (x, y, color) in new[] { (94, 56, left), (106, 56, right), (94, 44, below) }) Near(color, At(x, y));
    }

    [Fact]
    public void AFigureBendsWithItsBones()
    {
        // A strip whose upper half hangs on the second bone.
        var mesh = new Mesh("Strip", [new(-1, 0, 0), new(1, 0, 0), new(-1, 1, 0), new(1, 1, 0)], [0, 2, 1, 1, 2, 3])
        {
            BoneIndices = [new(0), new(0), new(1, 0, 0, 0), new(1, 0, 0, 0)],
            BoneWeights = [Vector4.UnitX, Vector4.UnitX, Vector4.UnitX, Vector4.UnitX],
        };
        SceneObject foot = new("Foot") { Position = new(0, 0, 5) }, head = new("Head") { Position = new(0, 0, 5) };
        new SceneObject("Figure").Add<SkinnedMeshRenderer>(r =>
            (r.Mesh, r.Bones, r.InverseBinds, r.Material) = (mesh, [foot, head], [Matrix4x4.Identity, Matrix4x4.Identity], new(Shader.Unlit) { Color = Red }));
        // Both bones stand at z = 5, so the strip reaches from y = 0 to 1, above the middle row
        // only.
        Near(Red, At(100, 60));
        Near(Color.Black, At(100, 40));
        // Only the upper corners follow this bone, down to y = -1, so nothing is left above the
        // middle.
        head.Position = new(0, -2, 5);
        Near(Color.Black, At(100, 60));
        foot.Position = new(0, -1, 5);
        head.Position = new(0, -1, 5);
        // With both bones one metre lower, the whole strip lies just below the middle.
        Near(Red, At(100, 40));
    }

    /// <summary>Each draws the scene once more.</summary>
    [Fact]
    public void OnlySomeCamerasOfALessonDraw()
    {
        Box(new(0, 0, 5), Red, new(20, 20, 1));
        // Far away and turned from the box, the cameras of the lesson see nothing but their own
        // black background.
        var lesson = new SceneObject("Lesson") { Position = new(0, 0, -50), LocalEuler = new(0, 180, 0) };
        lesson.TakeOrigin("lesson");
        for (var i = 0; i < 40; i++)
        {
            // Each camera has a column of 200 / 40 = 5 pixels and comes after the main one. Black
            // in the first column means that its camera drew; red in the last means that the
            // fortieth did not.
            var column = new Vector4(i / 40f, 0, 1 / 40f, 1);
            new SceneObject("Camera", lesson).Add<Camera>(made => (made.Order, made.Viewport, made.Background) = (1, column, Color.Black));
        }
        Near(Color.Black, At(2, 50));
        Near(Red, At(197, 50));
    }

    [Fact]
    public void AnOutlineShowsInFrontAndThroughThings()
    {
        Box(new(0, 0, 5), Red);
        var outline = Box(new(0, 0, 5), Red).Add<Outline>(o => (o.FrontColor, o.HiddenColor) = (Green, Blue));
        // The box ends at 100 ± 21 pixels. What lessons tell as plain green and yellow has the colours of the interface.
        Near(new(0x62 / 255f, 0xD5 / 255f, 0xD1 / 255f), At(122, 50));
        // This plain yellow is exchanged for that of the interface too, while the blue of the
        // hidden part is shown as given.
        outline.FrontColor = new(1, 235 / 255f, 4 / 255f);
        Near(new(1, 0xD8 / 255f, 0x4A / 255f), At(122, 50));
        Near(Color.Black, At(127, 50));
        Near(Red, At(115, 50));
        // The white box covers about 47 pixels to each side and stands in front, so the outline
        // has to shine through in its hidden colour.
        Box(new(0, 0, 3), Color.White, new(1.2f));
        Near(Blue, At(122, 50));
        outline.Enabled = false;
        Near(Color.White, At(122, 50));
        outline.Enabled = true;
        // A value that was divided by nothing held the program.
        outline.Width = float.NaN;
        // The colour does not matter; the frame only has to come to an end.
        At(122, 50);
        outline.Width = 3;

        // A dark sphere around the eye fades the whole view, the outline too.
        var fade = new SceneObject("Fade", camera.Owner) { LocalScale = new(0.04f) }.Add<MeshRenderer>(r =>
            (r.Mesh, r.Material, r.AlwaysInFront, r.CastsShadows) = (Shape.Sphere(1), new(Shader.Unlit) { Color = Color.Clear, TwoSided = true }, true, false));
        // The sphere is fully clear at first and must change nothing.
        Near(Blue, At(122, 50));
        fade.Material.Color = Color.Black;
        // The corners count as well, as the sphere surrounds the eye and has to cover every
        // direction.
        foreach (var (x, y) in new[] { (122, 50), (0, 0), (199, 99), (100, 50) }) Near(Color.Black, At(x, y));
    }

    [Fact]
    public void QuadsLieOverTheSceneAndHangInIt()
    {
        Box(new(0, 0, 5), Red);
        var half = new Texture(new Picture(1, 1, [0, 128, 0, 128])) { Premultiplied = true };
        var over = new QuadBatch { Alpha = 0.5f };
        over.Add(new(half, new(90, 40, 110, 60)));
        over.Show();
        // Half clear in the picture and half in the batch leaves a quarter of green over three
        // quarters of red.
        Near(new(0.75f, 0.25f, 0), At(100, 50));
        Near(Red, At(112, 50));
        over.Hide();

        var hung = new QuadBatch { InWorld = true, Place = Matrix4x4.CreateTranslation(0, 0, 4) };
        hung.Add(new(Texture.White, new(-0.2f, -0.2f, 0.2f, 0.2f)) { Tint = Blue });
        hung.Show();
        Near(Blue, At(100, 50));
        // From 4 to 6 the quad moves behind the box, whose front is at 4.5, so the depth of the
        // scene has to hide it.
        hung.Place = Matrix4x4.CreateTranslation(0, 0, 6);
        Near(Red, At(100, 50));

        // What floats before the learner is not hidden, also not by what stands just where the picture begins.
        (hung.AlwaysInFront, camera.Near) = (true, 2);
        Near(Blue, At(100, 50));
        // The front of this box is at 2.02, just beyond the near plane at 2; below it moves to
        // 2.00001. The quad must win even against the smallest depth.
        var near = Box(new(0, 0, 2.52f), Red);
        Near(Blue, At(100, 50));
        near.Position = new(0, 0, 2.50001f);
        Near(Blue, At(100, 50));
    }

    [Fact]
    public void WhatLiesOnACanvasIsOrderedByItsPlaceThereFromWhateverSide()
    {
        // The ground comes nearer to the eye than the sign on its middle.
        var whole = new Bounds(new(-2, -1, 3), new(2, 1, 7));
        foreach (var (place, color, width) in new[] { (1, Red, 0.3f), (0, Blue, 2f) })
        {
            // Both pieces carry the bounds of the whole canvas and a place in it. The turn brings
            // one side of the wide blue piece nearer to the eye than the red one.
            var piece = new QuadBatch { InWorld = true, Place = Matrix4x4.CreateRotationY(1) * Matrix4x4.CreateTranslation(0, 0, 5), Row = (whole, place) };
            piece.Add(new(Texture.White, new(-width, -0.5f, width, 0.5f)) { Tint = color });
            piece.Show();
        }
        // Red has the higher place and wins, although it was shown first.
        Near(Red, At(100, 50));
    }

    [Fact]
    public void APictureIsSeenThoughTheMiddleOfItsCanvasIsNot()
    {
        // The batch stands 50 to the left, far outside the view, and the turn of its quad brings
        // it back to the middle. Judging by the batch's place alone would leave it out.
        var piece = new QuadBatch { InWorld = true, Place = Matrix4x4.CreateTranslation(-50, 0, 5) };
        piece.Add(new(Texture.White, new(-1, -1, 1, 1)) { Tint = Red, Turn = Matrix3x2.CreateTranslation(50, 0) });
        piece.Show();
        Near(Red, At(100, 50));
    }

    [Fact]
    public void ACameraDrawsIntoAPictureThatTheSceneShows()
    {
        // Red below and blue above, far from what the screen's camera sees; the picture hangs before that one.
        var there = new Vector3(100, 0, 0);
        Box(there + new Vector3(0, -5, 9), Red, new(30, 10, 1));
        var above = Box(there + new Vector3(0, 5, 9), Blue, new(30, 10, 1));
        var second = new SceneObject("Second") { Position = there }.Add<Camera>(c => (c.DrawsInto, c.Background) = (new Texture(64, 64), Green));
        // The box is white, so the picture on it keeps its colours.
        Box(new(0, 0, 5), Color.White).Get<MeshRenderer>()!.Material.MainTexture = second.DrawsInto;
        // A window that floats before the learner may hang there.
        var floating = new QuadBatch { InWorld = true, AlwaysInFront = true, Place = Matrix4x4.CreateTranslation(there + new Vector3(0, 0, 3)) };
        // Large enough to fill the second camera's view, so it would cover red and blue if it were
        // drawn into the picture.
        floating.Add(new(Texture.White, new(-9, -9, 9, 9)));
        floating.Show();
        // Blue above and red below also show that the picture hangs upright.
        Near(Blue, At(100, 60));
        Near(Red, At(100, 40));
        above.Destroy();
        Frames();
        Near(Green, At(100, 60));
        var buffers = Graphics.BufferCount;
        second.Owner.Destroy();
        Frames(2);
        // The buffers of a camera that is gone are given back within two frames.
        Assert.True(Graphics.BufferCount < buffers);
    }

    [Fact]
    public void CamerasShareTheScreenByPartAndOrder()
    {
        Box(new(0, 0, 5), Red);
        camera.Viewport = new(0, 0, 0.5f, 1);
        // With an empty mask it sees no things and fills its part with its background only.
        var second = new SceneObject("Second").Add<Camera>(c => (c.Background, c.Viewport, c.Mask) = (Blue, new(0.5f, 0, 0.5f, 1), 0));
        Near(Red, At(50, 50));
        Near(Blue, At(150, 50));
        (second.Viewport, second.Order) = (new(0, 0, 1, 1), -1);
        // The lower order draws it first, so the main camera covers it in the left half.
        Near(Red, At(50, 50));
        second.Order = 1;
        Near(Blue, At(50, 50));
        second.Clear = ClearKind.Nothing;
        // Without clearing, what the camera before has drawn stays.
        Near(Red, At(50, 50));
        Assert.Same(camera, Camera.Main);
    }

    [Fact]
    public void PicturesOfFilesGoWhileNobodySeesThemAndComeBack()
    {
        // The limit is shared by the whole program, so it is put back in the end even when a check
        // fails.
        var usual = TextureRoom.Bytes;
        TextureRoom.Bytes = 40_000;
        try
        {
            var box = Box(new(0, 0, 5), Color.White, new(3)).Get<MeshRenderer>()!;
            // What a picture at rest takes is there by then.
            Frames(60);
            var before = Graphics.TextureCount;
            // Each is as large as 16 KB and half red, half green.
            var page = new Picture(64, 64);
            for (var y = 0; y < 64; y++)
                for (var x = 0; x < 64; x++) page[x, y] = x < 32 ? Red : Green;
            // The list is built once, so the later steps meet the same textures again. The limit
            // of 40,000 bytes has room for two of them at 16,384 each.
            var deck = Enumerable.Range(0, 20).Select(_ => Texture.FromFile(page.EncodePng())!).ToList();
            foreach (var texture in deck)
            {
                box.Material.MainTexture = texture;
                Frames(40);
            }
            // One that was gone when its turn came has to be read first.
            Until(() => Graphics.TextureCount <= before + 3);

            // The first picture was shown long ago and has to be read again. Each try draws a
            // frame, until the left is red and the right green.
            box.Material.MainTexture = deck[0];
            Until(() => At(90, 50) is var left && At(110, 50) is var right && Math.Abs(left.R - right.R) > 0.9f);
            // The pixels can be read although this picture is not on show.
            Assert.Equal(Red, deck[5].Read()[0, 0]);
            // The second argument limits the size: 64 by 64 becomes 10 by 10, for both formats.
            foreach (var file in (byte[][])[page.EncodePng(), page.EncodeJpeg()])
                Assert.Equal((10, 10), (Texture.FromFile(file, 10)!.Width, Picture.Decode(file, 10)!.Height));
        }
        finally { TextureRoom.Bytes = usual; }
    }

    [Fact]
    public void WhatIsExchangedComesWholeInOneFade()
    {
        App.Stop();
        App.Start(new() { Window = window });
        new SceneObject("Eye") { Tag = "MainCamera" }.Add<Camera>(camera => (camera.Background, camera.FieldOfView) = (Color.Black, 30));
        Box(new(0, 0, 5), Blue);
        for (var i = 0; i < 3; i++) App.Frame();

        Graphics.ExchangeScene();
        Box(new(-1.5f, 0, 5), Red);
        // Their pictures take longer to the card than one frame has time for.
        for (var i = 0; i < 8; i++)
        {
            // Seven boxes stand near the middle and the eighth on the right, around column 160,
            // with its large picture last in line.
            var late = Box(new(i < 7 ? 0.4f : 1.5f, 0, 5), Red).Get<MeshRenderer>()!;
            var white = new Picture(1024, 1024);
            // White pixels leave the red of the material unchanged.
            white.Pixels.AsSpan().Fill(255);
            late.Material.MainTexture = new(white);
        }
        var seen = new List<float>();
        // Runs until the red is full, or for a minute at most; the check for an empty list makes
        // sure that one frame is drawn.
        for (var begun = Environment.TickCount64; Environment.TickCount64 - begun < 60_000 && (seen.Count == 0 || seen[^1] < 1);)
        {
            App.Frame();
            var picture = Graphics.Capture()!;
            // The left box waits for no picture and the right one for the last, so equal values in
            // each frame mean that they come together.
            Assert.Equal(picture[40, 50].R, picture[160, 50].R);
            seen.Add(picture[40, 50].R);
        }
        // The old blue scene has no red, so 0 shows that the first frame still held it.
        Assert.Equal((0, 1), (seen[0], seen[^1]));
    }

    /// <summary>The page of a scene that arrives goes when that can be seen. The room from before stood under it.</summary>
    [Fact]
    public void ASceneIsThereWhenItsPageGoesThoughTheWindowWasSized()
    {
        App.Stop();
        App.Start(new() { Window = window });
        new SceneObject("Eye") { Tag = "MainCamera" }.Add<Camera>(camera => (camera.Background, camera.FieldOfView) = (Color.Black, 30));
        var (before, page) = (Box(new(0, 0, 5), Blue), new SceneObject("Page"));
        for (var i = 0; i < 20; i++) App.Frame();
        // The page covers the scene before the exchange begins and is taken away only after the
        // arrival has ended.
        Graphics.CoverScene(page, true);
        App.Frame();
        before.Destroy();
        Box(new(0, 0, 5), Red);
        Graphics.ExchangeScene();
        App.Frame();
        Screen.Resize(180, 100);
        Graphics.Draw();
        // The new size must not end the arrival early, or the wait below would test nothing.
        Assert.True(Graphics.IsSceneArriving);
        for (var begun = Environment.TickCount64; Graphics.IsSceneArriving && Environment.TickCount64 - begun < 60_000;) Graphics.Draw();
        Graphics.CoverScene(page, false);
        Graphics.Draw();
        // Column 90 is the middle of the new width of 180. Blue here would be the old room.
        Near(Red, Graphics.Capture()![90, 50]);
    }

    /// <summary>Nothing is there yet of the picture in its new size.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(3)]
    [InlineData(4)]
    public void AWindowThatIsSizedWhileASceneArrivesIsNotEmpty(int frames)
    {
        App.Stop();
        App.Start(new() { Window = window });
        new SceneObject("Eye") { Tag = "MainCamera" }.Add<Camera>(camera => (camera.Background, camera.FieldOfView) = (Color.Black, 30));
        var before = Box(new(0, 0, 5), Red);
        for (var i = 0; i < 20; i++) App.Frame();
        Graphics.HoldsAlways = true;
        before.Destroy();
        Box(new(0, 0, 5), Red);
        Graphics.ExchangeScene();
        // The number of frames decides how far the arrival has come when the size changes.
        for (var i = 0; i < frames; i++) App.Frame();
        Screen.Resize(180, 100);
        for (var i = 0; i < 5; i++)
        {
            // The old and the new box are both red, so the check holds whichever is on show and
            // fails on an empty picture. Each of the five draws is looked at.
            Graphics.Draw();
            Near(Red, Graphics.Capture()![90, 50]);
        }
    }

    [Fact]
    public void NothingStaysOnTheCardWhenTheEngineStops()
    {
        for (var i = 0; i < 50; i++)
        {
            Box(new(0, 0, 5), Red).Get<MeshRenderer>()!.Material.MainTexture = new(new Picture(4, 4));
            new SceneObject("Sun").Add<Light>();
            Frames();
            // Both counts must be above zero first, or the zeros after stopping would prove
            // nothing.
            Assert.True(Graphics.TextureCount > 0 && Graphics.BufferCount > 0);
            App.Stop();
            Assert.Equal((0, 0), (Graphics.TextureCount, Graphics.BufferCount));
            // The next round needs an engine and a camera again.
            Restart();
        }
        Assert.Empty(Errors);
    }
}
