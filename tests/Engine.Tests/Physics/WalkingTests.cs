/*
 * Walks a WalkingBody through small worlds of blocks and compares where it ends. Block builds a
 * solid box or the same shape as a mesh, Body sets down the walker, and Walk hands it a way in
 * equal parts with one frame after each. Near allows a small distance between the expected and the
 * actual point. The last test steers the body through a FirstPersonDriver instead, which splits a
 * look between body and eye.
 */
using System.Numerics;
using Engine.Content.Shapes;
using Engine.Physics;
using Engine.Scenes;

namespace Engine.Tests.Physics;

public class WalkingTests : EngineTest
{
    private static void Near(Vector3 expected, Vector3 actual, float within = 0.01f) =>
        Assert.True(Vector3.Distance(expected, actual) < within, $"expected {expected}, got {actual}");

    private static void Block(bool asMesh, Vector3 at, Vector3 size, float pitch = 0)
    {
        var block = new SceneObject { LocalPosition = at, LocalEuler = new(pitch, 0, 0) };
        if (asMesh) block.Add<MeshCollider>(c => c.Mesh = Shape.Box(size));
        else block.Add<BoxCollider>(c => c.Size = size);
    }

    private static WalkingBody Body(Vector3 at) => new SceneObject("learner") { LocalPosition = at }.Add<WalkingBody>();

    /// <summary>
    /// The total way is the same for any number of frames, so fewer frames mean a faster walk. The
    /// callback runs after the frame, when the body has moved.
    /// </summary>
    private static void Walk(WalkingBody body, Vector3 way, int frames, Action? each = null)
    {
        for (var i = 0; i < frames; i++)
        {
            body.Walk(way / frames);
            Frames();
            each?.Invoke();
        }
    }

    /// <summary>
    /// The numbers are the start, the way to the right and forward, and the expected end. Ends
    /// before a wall lie 0.28 from its face: 3 - 0.28 = 2.72. The quick walk takes 90 / 150 = 0.6 a
    /// frame, sixty times the thickness of that wall.
    /// </summary>
    [Theory]
    [InlineData("falls to the ground", 0, 3, -5, 0, 0, 0, 0, -5)]
    [InlineData("comes up where it was put too low", 0, -1.2f, -5, 0, 0, 0, 0, -5)]
    [InlineData("climbs stairs", 0, 0, 1, 0, 5, 0, 1.36f, 6)]
    [InlineData("goes down stairs", 0, 1.36f, 6, 0, -5, 0, 0, 1)]
    [InlineData("climbs a slope", 6, 0, -4, 0, 4, 6, 0.549f, 0)]
    [InlineData("stops before what is too steep", 12, 0, -4, 0, 4, 12, 0, -0.745f)]
    [InlineData("stops before a wall as thin as paper", 2.5f, 0, 1, 2, 0, 2.72f, 0, 1)]
    [InlineData("however quick it is", 2.5f, 0, 1, 90, 0, 2.72f, 0, 1)]
    [InlineData("slides along a wall", 2.5f, 0, 0, 2, 2, 2.72f, 0, 2)]
    [InlineData("rests in a corner", 2.5f, 0, 6, 3, 3, 2.72f, 0, 7.72f)]
    [InlineData("does not crawl under a table", -5, 0, 0, 0, 3, -5, 0, 1.72f)]
    [InlineData("walks through a volume", -10, 0, 0, 0, 3, -10, 0, 3)]
    public void WalksAsAPersonDoes(string what, float x, float y, float z, float right, float forward, float endX, float endY, float endZ)
    {
        foreach (var asMesh in (bool[])[false, true])
        {
            Block(asMesh, new(0, -0.5f, 0), new(40, 1, 40));
            // Step i reaches from the ground to 0.17 * i, so the eighth ends at 1.36, level with
            // the platform behind it.
            for (var i = 1; i <= 8; i++) Block(asMesh, new(0, 0.17f * i / 2, 2.72f + i * 0.28f), new(2, 0.17f * i, 0.28f));
            Block(asMesh, new(0, 0.68f, 6.5f), new(2, 1.36f, 2.84f));
            Block(asMesh, new(0, 2, 8.05f), new(10, 4, 0.1f));
            Block(asMesh, new(3.005f, 2, 4), new(0.01f, 4, 10));
            Block(asMesh, new(6, 0, 0), new(4, 1, 8), -20);
            Block(asMesh, new(12, 0, 0), new(4, 1, 8), -60);
            // The underside is at 0.75 and the front edge at z = 2, so the body stops at 2 - 0.28
            // = 1.72.
            Block(asMesh, new(-5, 0.8f, 3), new(2, 0.1f, 2));
            new SceneObject { LocalPosition = new(-10, 1, 2) }.Add<BoxCollider>(c => c.IsTrigger = true);

            var body = Body(new(x, y, z));
            // Time to fall from 3, or to come up from below, before the walk begins.
            Frames(90);
            Walk(body, new(right, 0, forward), 150);
            Frames(60);
            Near(new(endX, endY, endZ), body.Owner.Position, 0.03f);
            Assert.True(body.IsOnGround, what);
            // A copy is walked through, because destroying objects may change the list of roots.
            // The world must be empty before the same blocks are built as meshes.
            foreach (var root in World.Roots.ToArray()) root.Destroy();
            Frames();
        }
    }

    [Fact]
    public void StairsDoNotShakeTheView()
    {
        Block(false, new(0, -0.5f, 0), new(40, 1, 40));
        for (var i = 1; i <= 12; i++) Block(false, new(0, 0.17f * i / 2, i * 0.28f), new(2, 0.17f * i, 0.28f));
        var body = Body(new(0, 0, -1));
        Frames(2);
        var (height, speed, jerk) = (0f, 0f, 0f);
        Walk(body, new(0, 0, 4), 120, () =>
        {
            // The change of height in one frame times 60 is the speed upwards, and jerk keeps its
            // largest change between two frames. A step taken at once would give 0.17 * 60 = 10.2,
            // far above the 0.7 allowed.
            var now = (body.Owner.Position.Y - height) * 60;
            Assert.True(now > -0.001f);
            jerk = MathF.Max(jerk, MathF.Abs(now - speed));
            (height, speed) = (body.Owner.Position.Y, now);
        });
        // The walk ends at z = 3, on the eleventh step, whose top is at 1.87.
        Assert.InRange(height, 1.6f, 2);
        Assert.InRange(jerk, 0, 0.7f);
    }

    [Fact]
    public void OthersMayPlaceItAndItGoesOnFromThere()
    {
        Block(false, new(0, -0.5f, 0), new(40, 1, 40));
        var body = Body(default);
        Frames(5);
        for (var i = 1; i <= 30; i++)
        {
            body.Owner.Position = new(i * 0.1f, i * 0.05f, 0); // as a tween does
            Frames();
            // The narrow tolerance shows that no fall is mixed in while the body is placed each
            // frame.
            Near(new(i * 0.1f, i * 0.05f, 0), body.Owner.Position, 1e-5f);
        }
        Frames(60);
        Near(new(3, 0, 0), body.Owner.Position);
        new SceneObject { LocalPosition = new(3, 0, 0) }.Add<BoxCollider>(c => c.Size = new(1, 0.4f, 1)); // a lift
        Frames(60);
        // The block reaches up to 0.2 around the feet, so the body is lifted onto it.
        Near(new(3, 0.2f, 0), body.Owner.Position);
        foreach (var root in World.Roots.ToArray())
            if (root != body.Owner) root.Destroy();
        Frames(60);
        Near(new(3, 0.2f, 0), body.Owner.Position); // no ground anywhere: nothing to fall to
    }

    [Fact]
    public void TheDriverTurnsTheBodyNodsTheEyeAndWalksWhereTheBodyLooks()
    {
        Block(false, new(0, -0.5f, 0), new(40, 1, 40));
        var body = Body(default);
        var driver = body.Owner.Add<FirstPersonDriver>(d => (d.TurnSpeed, d.WalkSpeed) = (1, 2));
        var eye = new SceneObject("eye", body.Owner) { LocalPosition = new(0, 1.6f, 0), LocalEuler = new(10, 50, 0) };
        driver.StartTurning(eye);
        Near(new(10, 50, 0), eye.Euler);
        driver.Turn(eye, new(40, 30));
        // The look goes from 50 + 40 to 90 degrees around and from 10 - 30 to -20, read as 340,
        // up. The body takes the turn and the eye only the nod.
        Near(new(340, 90, 0), eye.Euler);
        Near(new(0, 90, 0), body.Owner.Euler);
        driver.Turn(eye, new(0, 500));
        // However far the look goes up, it stops at -85 degrees, read as 275.
        Near(new(275, 0, 0), eye.LocalEuler);
        for (var i = 0; i < 60; i++) driver.Walk(new(0.5f / 60, 1f / 60));
        // The body looks along +x, so forward 1 * 2 is x = 2 and right 0.5 * 2 is z = -1. No frame
        // passes before the check.
        Near(new(2, 0, -1), body.Owner.Position);
    }
}
