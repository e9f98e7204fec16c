/*
 * Compares what the graphics card shows in a window of 960 x 540 with the same interface drawn by
 * ScreenPicture, and looks at single pixels where fades, scene pictures or drawings are concerned.
 * The constructor starts the App on that window, and Open writes a scene into a temporary folder,
 * places it and lets two frames pass. After a change, frames have to run before Same or
 * Graphics.Capture is called, as both look at what was last shown. Some tests count textures or
 * read the region of a sheet instead.
 */
using Engine.Content;
using Engine.Hosting;
using Engine.Input;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Engine.Tests.Content;
using Window = Engine.Hosting.Window;

namespace Engine.Tests.Interface;

/// <summary>The interface as the graphics card shows it, compared with the same drawn by the processor.</summary>
public class DrawnTests : EngineTest
{
    private readonly ContentFolder folder = new();
    /// <summary>
    /// Field initialisers run before the base constructor, so folder and window exist before that
    /// of EngineTest begins.
    /// </summary>
    private readonly Window window = Window.Open("test", 960, 540);

    public DrawnTests()
    {
        // The App is stopped and started again because the window is handed over in its start
        // options.
        App.Stop();
        App.Start(new() { DrivenClock = true, Window = window });
    }

    public override void Dispose()
    {
        // The base is disposed first, while the window that the App was started on and the folder
        // that the scene came from still exist.
        base.Dispose();
        window.Dispose();
        folder.Dispose();
    }

    private void Open(string scene)
    {
        var source = folder.Source(("a.xml", scene));
        // The folder holds nothing but a.xml. The Store's former source is chained behind it as
        // Next, so that it stays within reach while the scene is read.
        SceneLoad.Place(SceneFile.Read(new FolderSource(source.Name) { Next = Store.Source }, "a.xml")!);
        Frames(2);
    }

    /// <param name="most">Values that may differ: round edges are not smoothed in the same way.</param>
    private static void Same(string name, int most = 50)
    {
        // Both pictures have to be of one size, as a single index runs through their values. The
        // capture is taken before anything else can change the screen.
        var (drawn, expected) = (Graphics.Capture()!, ScreenPicture.Take(Graphics.Ground));
        // With PICTURES set to an existing directory, both pictures are written before they are
        // compared, so a failing pair can be looked at.
        if (Environment.GetEnvironmentVariable("PICTURES") is { } place)
        {
            File.WriteAllBytes(Path.Combine(place, name + "-drawn.png"), drawn.EncodePng());
            File.WriteAllBytes(Path.Combine(place, name + "-expected.png"), expected.EncodePng());
        }
        // Values are counted, not pixels: one that is black in one picture and white in the other
        // counts three times. With the usual limit of 50, 16 such pixels pass (48 values) and 17
        // fail (51). A difference of up to 8 is not counted at all.
        var different = 0;
        for (var i = 0; i < drawn.Pixels.Length; i++)
            if (Math.Abs(drawn.Pixels[i] - expected.Pixels[i]) > 8) different++;
        Assert.True(different < most, $"{name}: {different} values differ");
    }

    /// <summary>Only where something lies on a page is it laid over the scene.</summary>
    [Fact]
    public void WhatIsLargerThanItsPlaceIsSeenAllTheSame()
    {
        // The note has a place of 120 x 28 for a text of several lines, and the icon one of 10 x
        // 10 for a size of 64, so both reach beyond their rectangles. A picture cut to the
        // rectangle would lose the rest.
        Open("""
            <Scene>
              <Element name="Screen">
                <Canvas />
                <Label name="Note" dock="top left" margin="100 100 0 0" width="120" height="28" text="这里写着一段比它的位置更长的说明，一行放不下，要好几行才行" />
                <Icon dock="top left" margin="800 100 0 0" width="10" height="10" size="64" glyph="layers" />
                <Label name="Far" dock="bottom right" text="很远" />
              </Element>
            </Scene>
            """);
        Frames(2);
        Same("larger");
        // The short text no longer covers what the long one did outside the rectangle, so a
        // remnant left there would show up as a difference.
        World.Find("Note")!.Get<Label>()!.Text = "短";
        Frames(2);
        Same("shorter");
    }

    [Fact]
    public void ALineFollowsWhatItJoinsAlsoOnAHiddenPage()
    {
        Open("""
            <Scene>
              <Element name="Screen">
                <Canvas />
                <Element name="Page" dock="fill">
                  <Element name="One" dock="top left" width="100" height="60"> <Box fill="white" /> </Element>
                  <Element name="Two" dock="top left" margin="600 400 0 0" width="100" height="60"> <Box fill="white" /> </Element>
                  <Element name="Line" dock="fill"> <Connector from="../One" to="../Two" color="white" /> </Element>
                </Element>
              </Element>
            </Scene>
            """);
        var (page, moved) = (World.Find("Page")!, World.Find("Two")!.Get<Rect>()!);
        // The first round moves the element while the page is seen, the second while it is hidden.
        // The offsets add up, so the second round ends 300 to the side and 200 up from the start,
        // and a line still at its former place cannot pass.
        foreach (var isSeen in new[] { true, false })
        {
            page.Active = isSeen;
            moved.Offset += new System.Numerics.Vector2(150, 100);
            Frames(2);
            // The page has to be active again before the comparison, or there would be no line to
            // compare. In the first round this changes nothing.
            page.Active = true;
            Frames(3);
            Same("line-" + isSeen);
        }
    }

    /// <summary>It took two gigabytes, anew with every change, and the program stood still.</summary>
    [Fact]
    public void AnElementInTheSceneMayBeOfAnySize()
    {
        Open("""
            <Scene>
              <Element name="Wall" scale="0.001"> <Canvas inWorld="true" /> <Element name="Face" width="60000" height="60000"> <Box fill="white" radius="4" /> </Element> </Element>
            </Scene>
            """);
        var picture = World.Find("Face")!.Get<Box>()!.Place.Sheet!.Region;
        // The face asks for 60000 x 60000, or 3.6 billion pixels, and gets a region of 8000 x
        // 4000. The size is held within limits and the proportions are not kept.
        Assert.Equal((8000, 4000), (picture.Width, picture.Height));
    }

    /// <summary>They were drawn dash by dash and mark by mark, and the program never came back.</summary>
    [Fact]
    public void AChartMayBeOfAnyWidthAndASliderHaveAnyNumberOfMarks()
    {
        Open("""
            <Scene>
              <Element name="Wall" scale="0.001"> <Canvas inWorld="true" /> <BarChart width="100000000" pass="60" values="50; 80" /> </Element>
              <Element name="Desk" scale="0.001"> <Canvas inWorld="true" /> <Slider width="400" marks="2000000000" /> </Element>
            </Scene>
            """);
        // Arriving here at all is part of the test, since the frames in Open have to come to an
        // end with a chart 100000000 wide and 2000000000 marks. After that, both still need a
        // region that is not empty.
        Assert.Empty(Errors);
        Assert.All([World.First<BarChart>()!.Place.Sheet, World.First<SliderTrack>()!.Place.Sheet], static sheet => Assert.False(sheet!.Region.IsEmpty));
    }

    [Fact]
    public void OnlyWhatCanBeSeenTakesPictures()
    {
        Open("""
            <Scene>
              <Element name="Screen">
                <Canvas />
                <Label name="Here" dock="top left" text="在这里" />
                <Label name="Far" dock="top left" margin="20000 20000 0 0" text="很远" />
                <Window name="Front" dock="center" width="500"> <Label text="窗口" height="400" /> </Window>
              </Element>
              <Element name="Pages">
                <Canvas order="-1" />
                <Element dock="fill"> <Group /> <Label dock="top left" text="一" /> <Label dock="bottom right" text="页" /> </Element>
                <Element dock="fill"> <Group /> <Label dock="top left" text="二" /> <Label dock="bottom right" text="页" /> </Element>
                <Element dock="fill"> <Group /> <Label dock="top left" text="三" /> <Label dock="bottom right" text="页" /> </Element>
                <Element dock="fill"> <Group /> <Label dock="top left" text="四" /> <Label dock="bottom right" text="页" /> </Element>
              </Element>
            </Scene>
            """);
        // The far label lies 20000 units off the screen; it must neither show nor disturb what
        // does.
        Same("far");
        var front = World.Find("Front")!.Get<Engine.Interface.Window>()!;
        // Three frames follow each change, so the textures are counted after it has taken effect.
        void Switch(bool on)
        {
            if (on) front.Open(true);
            else front.Close(true);
            Frames(3);
        }
        // With the first change comes a picture of all that lies over the scene.
        Switch(false);
        Switch(true);
        // Counted after one round of closing and opening, so that what the first change adds is
        // already in the number. A second round that left a texture behind would make the counts
        // differ.
        var open = Graphics.TextureCount;
        Switch(false);
        Switch(true);
        Assert.Equal(open, Graphics.TextureCount);
        Same("again");
        // Whoever goes to and fro between pages has them at once; more than a few screens of hidden ones are not kept.
        foreach (var page in World.Find("Pages")!.Children) page.Get<Group>()!.Alpha = 0;
        Frames(2);
        // All four pages reach from corner to corner and are now invisible, yet the count falls by
        // just one: the other textures are kept for their return.
        Assert.Equal(open - 1, Graphics.TextureCount);

        // The whole page moves until the far one is seen.
        var (here, far) = (World.Find("Here")!.Get<Rect>()!, World.Find("Far")!.Get<Rect>()!);
        // Offset counts y upwards, so -300 lies below the upper edge. The label that was out of
        // sight now needs its picture.
        far.Offset = new(300, -300);
        Frames(2);
        Same("near");

        // Infinity, NaN and the finite but huge 1e10 are all refused. Dividing a float by zero
        // throws nothing, so these values do reach the setters. The log is emptied before each
        // one, so that Assert.Single counts the error of this value alone.
        foreach (var wrong in new Action[] { () => here.Width = 1f / 0, () => here.Offset = new(0f / 0, 0), () => here.Height = 1e10f, () => here.MinWidth = float.NaN, () => here.PlaceFromUpperLeft(0, 0, float.NaN, 1) })
        {
            LogLines.Clear();
            wrong();
            Frames();
            Assert.Single(Errors);
        }
        // After five refused values the card and the processor still have to agree, so none of
        // them may have spoilt the layout.
        Same("sound");
    }

    [Fact]
    public void TheCardShowsWhatTheProcessorDraws()
    {
        Open("""
            <Scene>
              <Element name="Screen">
                <Canvas />
                <Window name="Behind" dock="top left" margin="40"> <Label text="后方的窗口" /> </Window>
                <Window name="Front" dock="top left" margin="200">
                  <Label name="Text" style="message" text="你真的确定退出软件吗？" />
                  <Element name="View" height="60"> <Clip /> <Column name="List" dock="top"> <Label text="一" /> <Label text="二" /> <Label text="三" /> <Label text="四" /> <Label text="五" /> </Column> </Element>
                  <Button name="Yes" label="确定" look="Primary" />
                </Window>
              </Element>
            </Scene>
            """);
        Assert.Empty(Errors);
        Same("first");
        // Tab brings the ring onto the button. It is checked by its property and taken away again
        // before the pictures are compared.
        ScriptedInput.Strike(Key.Tab);
        Frames(2);
        Assert.True(World.Find("Yes")!.Get<Box>()!.FocusRing);
        Focus.Set(null);
        Frames(2);
        Same("without the ring");
        // The list moves 40 units up behind a clip 60 high, so other rows come into view although
        // no text has changed.
        World.Find("List")!.Get<Rect>()!.Offset += new System.Numerics.Vector2(0, 40);
        Frames();
        Same("scrolled");
        // Texts, transparency, the order of the windows and a hidden button all change before the
        // next frame, so an update that handles one of them must not swallow another.
        World.Find("List")!.Find("Label")!.Get<Label>()!.Text = "changed";
        World.Find("List")!.Child(3).Get<Label>()!.Text = "changed too";
        World.Find("Front")!.Get<Group>()!.Alpha = 0.5f;
        World.Find("Behind")!.SetAsLastSibling();
        World.Find("Yes")!.Active = false;
        Frames(2);
        Same("changed");
    }

    [Fact]
    public void WhatIsSeenThroughAGrowingElementAppears()
    {
        Open("""
            <Scene>
              <Element name="Screen">
                <Canvas />
                <Element name="Panel" dock="top left" margin="40" width="30" height="200"> <Clip /> <Element dock="left" width="400"> <Clip /> <Panel dock="fill" fill="accent" /> </Element> </Element>
              </Element>
            </Scene>
            """);
        Same("narrow");
        // The inner element was 400 wide all along, with 30 of it let through. Only the outer
        // width changes here, so whatever was left undrawn because it was cut off has to be drawn
        // now without a change of its own.
        World.Find("Panel")!.Get<Rect>()!.Width = 400;
        Frames(2);
        Same("wide");
    }

    [Fact]
    public void LargePicturesAreRoundedCutAndLitAsSmallOnesAre()
    {
        // The five images differ in what is done to them: cut by a clip beyond its upper left
        // corner, rounded above, rounded below and partly filled, brightened, and tinted half
        // transparent.
        Open("""
            <Scene>
              <Element name="Screen">
                <Canvas />
                <Element dock="top left" margin="40" width="600" height="400"> <Clip /> <Image name="High" dock="top left" margin="-30 -60 0 0" width="300" height="200" radius="40" fit="Cover" /> </Element>
                <Image dock="top left" margin="700 40 0 0" width="300" height="190" radius="40" corners="Upper" fit="Whole" />
                <Image dock="top left" margin="40 500 0 0" width="300" height="200" radius="40" corners="Lower" fillAmount="0.6" />
                <Image dock="top left" margin="700 500 0 0" width="300" height="200" brightness="3" />
                <Image dock="top left" margin="1100 500 0 0" width="300" height="200" color="accent 50%" />
              </Element>
            </Scene>
            """);
        var picture = new Picture(800, 400);
        // Alpha is 255, and the colours rise from left to right by one in ten pixels, with 40
        // between channels. At x = 400 green is 40 + 40 + 20 = 100; the highest value is 79 + 80 +
        // 20 = 179, so no byte overflows. A shifted or wrongly scaled picture therefore shows in
        // its values.
        for (var i = 0; i < picture.Pixels.Length; i++) picture.Pixels[i] = i % 4 == 3 ? (byte)255 : (byte)(i / 4 % 800 / 10 + i % 4 * 40 + 20);
        var texture = new Texture(picture) { Smaller = false };
        foreach (var image in World.All<Image>()) image.Texture = texture;
        Frames(2);
        // Large pictures with long round edges differ in more values, hence 400 in place of 50.
        Same("pictures", 400);
        // Pictures that share a material change together.
        var shared = new Material { Color = new(1, 0, 0) };
        foreach (var image in World.All<Image>()) image.Material = shared;
        Frames();
        // Only the material is changed and no image is touched, so the images have to notice it
        // through the material they share. The frame before made sure that they had been drawn in
        // red.
        shared.Color = new(0, 1, 0, 0.5f);
        Frames();
        Same("pictures-material", 400);
        Assert.Empty(Errors);
    }

    [Fact]
    public void APictureOfTheSceneShowsNoWindows()
    {
        Open("""
            <Scene>
              <Object name="Eye" tag="MainCamera"> <Camera background="1 0 0" /> </Object>
              <Element name="Screen"> <Canvas /> <Panel name="Ground" dock="fill" fill="ink0" /> </Element>
            </Scene>
            """);
        // A width of 96 gives a height of 54, as the window is 960 x 540, and [48, 27] is the
        // middle. The panel covers the whole screen, so red there means that the interface was
        // left out.
        var picture = Graphics.CaptureScene(96)!;
        Assert.Equal((96, 54, new Color(1, 0, 0)), (picture.Width, picture.Height, picture[48, 27]));
        // The counterpart: an ordinary capture at the middle of the window does show the panel, so
        // the red above is not due to a panel that was never drawn.
        Assert.NotEqual(new Color(1, 0, 0), Graphics.Capture()![480, 270]);
    }

    /// <summary>Large pictures come in pieces. A deck was dark for a moment whenever its page was turned.</summary>
    [Fact]
    public void ThePictureThatTakesThePlaceOfAnotherIsThereAtOnce()
    {
        // Starts the App again on the same window but without DrivenClock, which the constructor
        // had set.
        App.Stop();
        App.Start(new() { Window = window });
        Open("""<Scene> <Element name="Screen"> <Canvas /> <Image name="Page" dock="fill" /> </Element> </Scene>""");
        var page = World.Find("Page")!.Get<Image>()!;
        // One pixel is stretched to 2000 x 1200, so the picture is large yet has one colour, and a
        // single pixel tells which picture is shown.
        Texture Large(Color color) => new(new Picture(1, 1) { [0, 0] = color }.Resized(2000, 1200)) { Smaller = false };
        page.Texture = Large(new(1, 0, 0));
        // The first picture has twenty frames to arrive. The second gets a single one, after which
        // blue must be there, not red and not the ground.
        Frames(20);
        Assert.Equal(new Color(1, 0, 0), Graphics.Capture()![480, 270]);
        page.Texture = Large(new(0, 0, 1));
        Frames();
        Assert.Equal(new Color(0, 0, 1), Graphics.Capture()![480, 270]);
    }

    /// <summary>The card needs no pixels of them. In a report they were missing, with all that stood out against them.</summary>
    [Fact]
    public void ADrawingHoldsLargeGroundsAndPictures()
    {
        Open("""
            <Scene>
              <Element name="Screen">
                <Canvas />
                <Element name="Report" dock="top left" margin="40" width="800" height="800"> <Panel dock="fill" fill="#00FF00" /> <Image name="Photo" dock="top left" width="700" height="400" /> </Element>
              </Element>
            </Scene>
            """);
        World.Find("Photo")!.Get<Image>()!.Texture = new(new Picture(1, 1) { [0, 0] = new(0, 0, 1) });
        Frames(2);
        using var drawing = new Drawing(World.Find("Report")!);
        // At half size the report measures 400 x 400 and the photo 350 x 200. So [100, 100] lies
        // in the blue photo and [100, 300] below it on the green panel; white at either place
        // would mean that it is missing.
        var picture = drawing.Take(0.5f, 0, 400, Color.White);
        Assert.Equal((new Color(0, 0, 1), new Color(0, 1, 0)), (picture[100, 100], picture[100, 300]));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void OnePageFadesIntoTheNextAndNothingIsSeenBetweenThem(bool isDestroyed)
    {
        // The camera's ground is green and neither page has any green, so green in a captured
        // pixel is the scene showing between the two pages.
        Open("""
            <Scene>
              <Object name="Eye" tag="MainCamera"> <Camera background="0 1 0" /> </Object>
              <Element name="Screen">
                <Canvas />
                <Object name="Old"> <Rect dock="fill" /> <Interface.Window /> <Group /> <Box fill="#FF0000" /> <Panel dock="left" width="960" fill="#FF0000" /> </Object>
                <Object name="New"> <Rect dock="fill" /> <Interface.Window isOpen="false" /> <Group /> <Box fill="#0000FF" /> </Object>
              </Element>
            </Scene>
            """);
        var (old, next) = (World.Find("Old")!, World.Find("New")!);
        // The old page goes either by being destroyed or by being closed, and the new one opens
        // before another frame runs. Both ways have to look alike.
        if (isDestroyed) old.Destroy();
        else old.Get<Engine.Interface.Window>()!.Close();
        next.Get<Engine.Interface.Window>()!.Open();
        var seen = new List<float>();
        for (var i = 0; i < 40; i++)
        {
            Frames();
            // One has parts there, the other none.
            foreach (var x in (int[])[240, 720])
            {
                var color = Graphics.Capture()![x, 270];
                Assert.True(color.G < 0.02f, $"{color} in frame {i}");
                if (x == 240) seen.Add(color.B);
            }
        }
        // Blue must end at exactly 1, and at least one frame must lie well between the ends: a
        // page that jumped instead of fading would pass the test for green but not this one.
        Assert.Equal((1, true), (seen[^1], seen.Exists(blue => blue is > 0.3f and < 0.7f)));
        // A sorted copy equals the list only if blue never falls, so the new page may not flicker
        // on its way in.
        Assert.Equal(seen.Order(), seen);
    }

    [Theory, InlineData(false), InlineData(true)]
    public void ASceneThatIsExchangedBehindAPageDoesNotShineThroughWhatFadesThere(bool fadesAlready)
    {
        Open("""
            <Scene>
              <Object name="Eye" tag="MainCamera"> <Camera background="0 0 1" /> </Object>
              <Element name="Screen"> <Canvas /> <Panel name="Page" dock="fill" fill="#FF0000" /> </Element>
            </Scene>
            """);
        var (eye, page) = (World.Find("Eye")!.Get<Camera>()!, World.Find("Page")!);
        // It has moved before, and looks just like the page when that begins to fade.
        if (fadesAlready) Fades.Begin(page, 0.4f);
        // The scene turns red like the page and is shown for a frame before the fade, so the two
        // cannot be told apart by their colour.
        eye.Background = new(1, 0, 0);
        Frames();
        // The order matters: the scene is covered and the fade begun while the old one is still
        // there, then it is exchanged and turned green. Green seen later can only come from the
        // new scene.
        Graphics.CoverScene(page, true);
        Fades.Begin(page, 0.4f);
        Graphics.ExchangeScene();
        eye.Background = new(0, 1, 0);
        for (var i = 0; i < 30; i++)
        {
            Frames();
            Assert.True(Graphics.Capture()![480, 270].G < 0.02f, $"frame {i}");
        }
    }

    /// <summary>
    /// In the first case a short fade starts three frames into a longer one; in the second both
    /// start together and the part's lasts longer than the page's.
    /// </summary>
    [Theory, InlineData(0.4f, 3, 0.1f), InlineData(0.2f, 0, 0.4f)]
    public void WhatChangesWithinAFadingPageIsNoRectangleInIt(float page, int later, float part)
    {
        Open("""
            <Scene>
              <Object name="Eye" tag="MainCamera"> <Camera background="0 0 1" /> </Object>
              <Element name="Screen"> <Canvas /> <Panel name="Page" dock="fill" fill="#FF0000" /> <Panel name="Part" dock="left" width="480" fill="#0000FF" active="false" /> </Element>
            </Scene>
            """);
        Change("Page", false, page);
        if (later > 0) Frames(later);
        Change("Part", true, part);
        var seen = new List<float>();
        for (var i = 0; i < 40; i++)
        {
            Frames();
            var picture = Graphics.Capture()!;
            // The part is as blue as the ground behind the page. Red inside it, at x = 120,
            // therefore has to match red outside it, at x = 720, in each frame, or a rectangle
            // would be seen within the fade.
            Assert.Equal(picture[720, 270].R, picture[120, 270].R, 0.02f);
            seen.Add(picture[120, 270].R);
        }
        // Some red in the first frame shows that the page fades and does not just vanish; exactly
        // 0 in the last shows that the fade ends.
        Assert.True(seen[0] > 0.3f && seen[^1] == 0);

        static void Change(string name, bool active, float seconds)
        {
            var part = World.Find("Screen")!.Find(name)!;
            // The fade begins before Active changes, while the element still looks as it did.
            Fades.Begin(part, seconds);
            part.Active = active;
        }
    }
}
