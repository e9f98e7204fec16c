/*
 * Checks how a Camera maps points between the world, the screen and clip space. Screen.Resize
 * fixes the number of pixels first, so that expected places can be worked out by hand. The last
 * test skips the screen and compares the two eyes' matrices directly.
 */
using System.Numerics;
using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Tests.Rendering;

public class CameraTests : EngineTest
{
    private static void Near(Vector3 expected, Vector3 found) => Assert.True(Vector3.Distance(expected, found) < 0.01f, $"expected {expected}, found {found}");

    [Fact]
    public void PointsOfTheScreenAndOfTheWorldLeadToEachOther()
    {
        Screen.Resize(800, 400);
        var camera = new SceneObject("Eye") { Position = new(1, 2, 3), LocalEuler = new(0, 90, 0) }.Add<Camera>(c => c.FieldOfView = 90);
        // A camera that is switched off still has to convert points.
        camera.Enabled = false;
        Near(new(400, 200, 10), camera.WorldToScreen(new(11, 2, 3)));
        // Seen along +x, -z lies on the right.
        Near(new(600, 400, 10), camera.WorldToScreen(new(11, 12, -7)));
        // At 90 degrees and a depth of 10 the view is 20 high, or 20 pixels a metre on 400 pixels.
        // Ten metres aside and up are 200 pixels from the middle (400, 200).
        Near(new(11, 12, -7), camera.ScreenToWorld(new(600, 400, 10)));
        Assert.True(camera.WorldToScreen(new(-5, 2, 3)).Z < 0);
        Near(Vector3.Normalize(new(1, 1, -1)), camera.ScreenToRay(new(600, 400)).Direction);

        camera.Viewport = new(0.5f, 0, 0.5f, 1);
        Near(new(600, 200, 10), camera.WorldToScreen(new(11, 2, 3)));
    }

    [Fact]
    public void AnOwnProjectionIsWrittenForAViewAgainstZ()
    {
        Screen.Resize(400, 400);
        var camera = new SceneObject("Eye").Add<Camera>(c => c.FieldOfView = 90);
        var expected = camera.WorldToScreen(new(1, 2, 4));
        const float n = 0.01f, f = 500;
        // The ones fit 90 degrees on a square screen. W is minus z here, as the view looks along
        // -z, yet place and depth must stay the same.
        camera.OwnProjection = new(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, (f + n) / (n - f), -1, 0, 0, 2 * f * n / (n - f), 0);
        Near(expected, camera.WorldToScreen(new(1, 2, 4)));
    }

    [Fact]
    public void BothEyesSeeAThingAtTheSamePlaceInTheDistanceOfConvergence()
    {
        var camera = new SceneObject("Eye").Add<Camera>(c => (c.StereoConvergence, c.StereoSeparation) = (2, 0.1f));
        foreach (var (depth, aside) in new[] { (2f, 0), (1f, 1), (8f, -1) })
        {
            var (left, right) = (Across(-1), Across(1));
            // Nearer than the convergence the left eye sees the point further right, beyond it
            // further left. Rounding to thousandths makes equal places count as 0.
            Assert.Equal(aside, MathF.Sign(MathF.Round((left - right) * 1000)));

            float Across(int eye)
            {
                var clip = Vector4.Transform(new Vector4(0, 0, depth, 1), camera.MakeView(eye).WorldToClip);
                return clip.X / clip.W;
            }
        }
    }
}
