/*
 * Follows a new scene from Graphics.ExchangeScene until Graphics.IsSceneArriving turns false. Each
 * test restarts the engine without a driven clock, shows an old scene for three frames, calls
 * ExchangeScene and only then builds the new one. It goes on calling App.Frame while changing
 * something, and finally looks at a capture or at the number of frames. Thing makes boxes with a
 * mesh and material of their own, so one can be changed alone.
 */
using System.Numerics;
using Engine.Content.Shapes;
using Engine.Hosting;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Tests.Rendering;

/// <summary>The clock runs as it does for learners: only then is a new scene drawn part by part, before it is shown.</summary>
public class ArrivalTests : EngineTest
{
    private readonly Window window = Window.Open("test", 200, 200);

    /// <summary>
    /// The base is taken down while the window still exists.
    /// </summary>
    public override void Dispose()
    {
        base.Dispose();
        window.Dispose();
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void WhatIsDrawnAheadIsWhatIsThere(bool moves)
    {
        App.Stop();
        App.Start(new() { Window = window, LearnerFolder = LearnerFolder });
        new SceneObject("Eye") { LocalPosition = new(0, 2, -6), LocalEuler = new(15, 0, 0) }.Add<Camera>();
        var old = Thing(default, new(3));
        for (var i = 0; i < 3; i++) App.Frame();

        Graphics.ExchangeScene();
        old.Owner.Destroy();
        var sun = new SceneObject("Sun") { LocalEuler = new(50, 30, 0) }.Add<Light>();
        Thing(new(0, -0.1f, 0), new(8, 0.2f, 8));
        // Nine boxes in three rows of three; only the last one changes its colour during the
        // arrival.
        var last = Enumerable.Range(0, 9).Select(i => Thing(new(i % 3 * 1.5f - 1.5f, 0.5f, i / 3 * 1.5f), new(0.5f, 1, 0.5f))).Last();
        for (var i = 0; Graphics.IsSceneArriving; i++)
        {
            if (moves) last.Material.Color = new(i % 3 / 2f, 1, 0);
            App.Frame();
        }
        // What has moved since it was begun follows.
        if (moves) App.Frame();
        // Taken before the sun is turned, so it holds what was drawn ahead.
        var shown = Graphics.CaptureScene(200)!;

        // Another sun has all of it drawn anew.
        foreach (var turn in new[] { 40, 30 })
        {
            // The sun goes to 40 degrees and back to 30, where it began. The scene is then the
            // same as before, and every pixel has to agree.
            sun.Owner.LocalEuler = new(50, turn, 0);
            App.Frame();
        }
        Assert.Equal(Graphics.CaptureScene(200)!.Pixels, shown.Pixels);
        // Two empty pictures would be equal too, so the picture must also hold more than 20
        // different values.
        Assert.True(shown.Pixels.Distinct().Count() > 20);
    }

    /// <summary>While the view comes to rest the picture gets more pixels, and those of the smaller one are worth nothing.</summary>
    [Fact]
    public void WhatWasDrawnAheadInAnotherSizeIsDrawnAgain()
    {
        App.Stop();
        using var large = Window.Open("test", 1000, 800);
        App.Start(new() { Window = large, LearnerFolder = LearnerFolder });
        new SceneObject("Eye") { LocalPosition = new(0, 2, -6), LocalEuler = new(15, 0, 0) }.Add<Camera>();
        Thing(default, new(3));
        for (var i = 0; i < 3; i++) App.Frame();

        Graphics.ExchangeScene();
        new SceneObject("Sun") { LocalEuler = new(50, 30, 0) }.Add<Light>();
        Thing(new(0, -0.1f, 0), new(20, 0.2f, 20));
        for (var i = 0; i < 600; i++) Thing(new(i % 30 * 0.2f - 3, 0.3f, i / 30 * 0.2f), new(0.1f, 0.5f, 0.1f));
        for (var i = 0; Graphics.IsSceneArriving; i++)
        {
            // In the first 100 frames every fifth is drawn at half size. Afterwards the size stays
            // at 1.
            Graphics.RenderScale = i < 100 && i % 5 == 0 ? 0.5f : 1;
            App.Frame();
        }
        var shown = Graphics.CaptureScene(1000)!;
        // Looks along a row near the lower edge, where the lit ground lies, at every fiftieth
        // pixel. A part left over from another size would be too dark there.
        for (var x = 0; x < shown.Width; x += 50) Assert.True(shown[x, shown.Height - 10].G > 0.3f, $"{shown[x, shown.Height - 10]}");
    }

    /// <summary>However long its shades take: else the learner would miss how an animation begins.</summary>
    [Fact]
    public void WhatMovesFromTheBeginningIsSoonSeen()
    {
        App.Stop();
        App.Start(new() { Window = window, LearnerFolder = LearnerFolder });
        new SceneObject("Eye") { LocalPosition = new(0, 2, -6), LocalEuler = new(15, 0, 0) }.Add<Camera>();
        Thing(default, new(3));
        for (var i = 0; i < 3; i++) App.Frame();

        Graphics.ExchangeScene();
        new SceneObject("Sun") { LocalEuler = new(50, 30, 0) }.Add<Light>();
        var (all, ball) = (new SceneObject("All"), Shape.Sphere(1));
        // The balls share a parent and a mesh, so turning the parent moves all 300 at once.
        for (var i = 0; i < 300; i++) new SceneObject("Ball", all) { LocalPosition = new(i % 20 * 0.1f, i / 400 * 0.1f, i / 20 % 20 * 0.1f) }.Add<MeshRenderer>(made => made.Mesh = ball);
        var frames = 0;
        for (; Graphics.IsSceneArriving; frames++)
        {
            // One degree more in each frame, so the scene is never at rest while it arrives.
            all.LocalEuler = new(0, frames, 0);
            App.Frame();
        }
        // At least one frame shows that there was an arrival to wait for.
        Assert.InRange(frames, 1, 100);
    }

    private static MeshRenderer Thing(Vector3 at, Vector3 size) =>
        new SceneObject("Thing") { LocalPosition = at }.Add<MeshRenderer>(made => (made.Mesh, made.Material) = (Shape.Box(size), new() { Color = new(0.8f, 0.4f, 0.2f) }));
}
