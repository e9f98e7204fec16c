/*
 * Checks the pixels that reach the learner's eyes. Each test places unlit boxes relative to
 * Ground, runs frames, and then reads from ScriptedHeadset the eye's picture and the place it was
 * drawn from. The base constructor has already started the engine and put the headset on, so a
 * test only sets the scene and the head. Frames have to run after every change, since a picture
 * read back is that of an earlier frame.
 */
using System.Numerics;
using Engine.Base;
using Engine.Content.Shapes;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Tests.Devices.OpenXr;

public class HeadsetPictureTests : HeadsetTest
{
    /// <summary>
    /// The base constructor reads this before any constructor body here runs, so it must not depend
    /// on a field set in one.
    /// </summary>
    protected override int PictureSize => 400;

    private static SceneObject Box(Vector3 at, float size, Color color)
    {
        var made = new SceneObject("Box") { Position = at, LocalScale = new(size) };
        made.Add<MeshRenderer>(r => (r.Mesh, r.Material) = (Shape.Box(Vector3.One), new(Shader.Unlit) { Color = color }));
        return made;
    }

    [Theory]
    [InlineData(0, 0, 0)]
    [InlineData(25, 0, 0)]
    [InlineData(-15, 20, 0)]
    [InlineData(20, -10, 35)]
    public void AMarkLiesWhereEachEyeLooksAtIt(float yaw, float pitch, float roll)
    {
        // He has walked on since he began, and his headset may sit anywhere in his room.
        ScriptedHeadset.Head = new(new(1.3f, 1.5f, 0.4f), Quaternion.CreateFromYawPitchRoll(2, 0, 0));
        // The first pose has to be set before this call. InRoom reckons from
        // ScriptedHeadset.Start, while the second pose supplies the step and the turn under test.
        ScriptedHeadset.Recentre();
        ScriptedHeadset.Head = new(new(1.5f, 1.62f, 0.3f), Quaternion.CreateFromYawPitchRoll(2 + float.DegreesToRadians(yaw), float.DegreesToRadians(pitch), float.DegreesToRadians(roll)));
        var mark = Ground.PointToWorld(new(0.1f, 1.4f, 2));
        Box(mark, 0.02f, new(1, 0, 0));
        Frames(2);
        for (var eye = 0; eye < 2; eye++)
        {
            var expected = ScriptedHeadset.PixelOf(eye, InRoom(mark));
            Assert.InRange(expected.X, 0, ScriptedHeadset.Size);
            Assert.True(Vector2.Distance(expected, Middle(ScriptedHeadset.See(eye), ScriptedHeadset.Size)) < 2, $"eye {eye}: expected {expected}, found {Middle(ScriptedHeadset.See(eye), ScriptedHeadset.Size)}");
            // The window shows the same as the left eye, cut to its own shape.
            var inWindow = (Middle(Window(), Screen.Width) - new Vector2(Screen.Width, Screen.Height) / 2) * ScriptedHeadset.Size / Screen.Width + new Vector2(ScriptedHeadset.Size / 2);
            // Offsets from the window's middle are scaled by picture width over window width. At
            // 400 to 320, one window pixel spans 1.25 picture pixels, hence the wider tolerance.
            if (eye == 0) Assert.True(Vector2.Distance(expected, inWindow) < 4, $"window: expected {expected}, found {inWindow}");
            Assert.True(Vector3.Distance(ScriptedHeadset.SeenFrom[eye].Position, ScriptedHeadset.Head.Position) is > 0.031f and < 0.033f);
        }

        static byte[] Window()
        {
            var upsideDown = Graphics.Capture()!.Pixels;
            // Rows come bottom first, four bytes to a pixel, so they are taken from the last to
            // the first.
            return [.. Enumerable.Range(0, Screen.Height).SelectMany(row => upsideDown.Skip((Screen.Height - 1 - row) * Screen.Width * 4).Take(Screen.Width * 4))];
        }

        static Vector2 Middle(byte[] picture, int width)
        {
            var (sum, count) = (Vector2.Zero, 0);
            // Averages the centres of the pixels whose red exceeds 128. At width 400, byte 4812 is
            // pixel 1203, column 3 of row 3, and counts as (3.5, 3.5). With no such pixel the
            // result is NaN, and the distance checks fail.
            for (var i = 0; i < picture.Length; i += 4)
                if (picture[i] > 128) (sum, count) = (sum + new Vector2(i / 4 % width + 0.5f, i / 4 / width + 0.5f), count + 1);
            return sum / count;
        }
    }

    [Fact]
    public void ColoursStayAndEdgesAreSmooth()
    {
        // A middle grey betrays a wrong sRGB step: one encoding too many would turn 128 into about
        // 188, one decoding too many into about 55.
        var grey = new Color(128 / 255f, 128 / 255f, 128 / 255f);
        var wall = Box(Ground.PointToWorld(new(0, 1.7f, 2)), 1, grey);
        // Turned and tilted, the edges cross the pixel grid at a slant, which gives smoothing
        // something to do.
        wall.Euler = new(0, 40, 10);
        Frames(2);
        var seen = ScriptedHeadset.See(0);
        var shades = Enumerable.Range(0, seen.Length / 4).GroupBy(i => seen[i * 4]).ToDictionary(group => group.Key, group => group.Count());
        Assert.True(shades[128] > 2000, "128 is shown as 128");
        // The bounds leave out the black background and the wall's own 128, so only blended edge
        // pixels are counted.
        Assert.True(shades.Where(shade => shade.Key is > 8 and < 120).Sum(shade => shade.Value) > 100, "an edge has shades between");
    }

    [Fact]
    public void TheOldSceneStaysBeforeTheEyesUntilTheNewOneIsThere()
    {
        var old = Box(Ground.PointToWorld(new(0, 1.7f, 2)), 0.2f, new(1, 0, 0));
        Frames(2);
        var (seen, from, pictures) = (ScriptedHeadset.See(0), ScriptedHeadset.SeenFrom[0], ScriptedHeadset.Pictures);
        old.Destroy();
        // The head moves as well, so a picture drawn anew would differ in its viewpoint and not
        // only in the missing box.
        ScriptedHeadset.Head *= new ScriptedHeadset.Place(new(0.1f, 0, 0), Quaternion.Identity);
        Graphics.ExchangeScene();
        Frames();
        Assert.Equal(seen, ScriptedHeadset.See(0));
        // One more picture is handed over, but with the old viewpoint, which must stay paired with
        // the old pixels.
        Assert.Equal((from, pictures + 1), (ScriptedHeadset.SeenFrom[0], ScriptedHeadset.Pictures));
        Frames();
        // Only every fourth byte is red; the others would bring in values that say nothing about
        // the box.
        Assert.DoesNotContain((byte)255, ScriptedHeadset.See(0).Where((_, i) => i % 4 == 0));
        Assert.Equal(0.1f, ScriptedHeadset.SeenFrom[0].Position.X - from.Position.X, 0.001f);
    }
}
