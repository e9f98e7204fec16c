/*
 * Tests what can be drawn in a scene: shared and own materials, world bounds, particle systems and
 * trails. Objects are built in code, time is moved on with Frames and Seconds of the base class,
 * and then counts, colours or bounds are read. Particle counts are mostly checked as ranges,
 * because births fall on frames and the exact number depends on where a frame ends.
 */
using System.Numerics;
using Engine.Content.Shapes;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Tests.Rendering;

public class RendererTests : EngineTest
{
    private static readonly Color Red = new(1, 0, 0), Green = new(0, 1, 0), Blue = new(0, 0, 1);

    [Fact]
    public void ACopyOfItsOwnIsMadeOfASharedMaterialWhenItIsWritten()
    {
        var shared = new Material { Color = Red };
        MeshRenderer first = Make("First"), second = Make("Second");
        Assert.Same(shared, first.SharedMaterial);
        // Reading Material gives this renderer its own copy before the colour is written, so the
        // second renderer and the shared material stay red. The copy is made once: later reads
        // return the same object.
        first.Material.Color = Green;
        Assert.Equal((Green, Red, Red), (first.SharedMaterial.Color, second.SharedMaterial.Color, shared.Color));
        Assert.Same(first.Material, first.Material);

        // A copied object and its source no longer touch each other's colours, whichever is written.
        var copy = first.Owner.Copy().Get<MeshRenderer>()!;
        Assert.Equal(Green, copy.SharedMaterial.Color);
        first.Material.Color = Blue;
        Assert.Equal(Green, copy.SharedMaterial.Color);
        copy.Material.Color = Red;
        Assert.Equal(Blue, first.SharedMaterial.Color);

        // The setup function assigns the mesh and the shared material together, so both renderers
        // begin with the very same Material object.
        MeshRenderer Make(string name) => new SceneObject(name).Add<MeshRenderer>(r => (r.Mesh, r.SharedMaterial) = (Shape.Box(Vector3.One), shared));
    }

    [Fact]
    public void APartHasTheMaterialOfItsPlaceOrTheOneThatCoversAll()
    {
        Material wood = new() { Color = Red }, steel = new() { Color = Green };
        // Two parts of three indices each, starting at 0 and 3, draw the same triangle; the
        // material at the same place in the list belongs to the part.
        var mesh = new Mesh("Two", [new(0), new(1), new(2)], [0, 1, 2, 0, 1, 2]) { Parts = [new(0, 3), new(3, 3)], Materials = [wood, steel] };
        var renderer = new SceneObject().Add<MeshRenderer>(r => r.Mesh = mesh);
        Assert.Equal((2, wood, steel), (renderer.MaterialCount, renderer.GetSharedMaterial(0), renderer.GetSharedMaterial(1)));
        renderer.GetMaterial(1).Color = Blue;
        Assert.Equal((Red, Blue, Green), (renderer.GetSharedMaterial(0).Color, renderer.GetSharedMaterial(1).Color, steel.Color));
        // Setting the one shared material covers every part, so part 1 loses the blue copy it got
        // above.
        renderer.SharedMaterial = wood;
        Assert.Same(wood, renderer.GetSharedMaterial(1));
    }

    [Fact]
    public void BoundsFollowTheObjectAlsoWhileItIsHidden()
    {
        var box = new SceneObject { Active = false };
        var renderer = box.Add<MeshRenderer>(r => r.Mesh = Shape.Box(new(2, 4, 6)));
        box.Position = new(10, 0, 0);
        box.LocalEuler = new(0, 90, 0);
        // A quarter turn about Y swaps the box's width 2 and depth 6. The half sizes become 3, 2,
        // 1 around x = 10, which gives 7 to 13, although the object was never active.
        Assert.True(Vector3.Distance(new(7, -2, -1), renderer.Bounds.Min) < 1e-4f);
        Assert.True(Vector3.Distance(new(13, 2, 1), renderer.Bounds.Max) < 1e-4f);
    }

    [Fact]
    public void ParticlesComeWithTheRoundAndSystemsBelowFollow()
    {
        var parent = new SceneObject();
        var child = new SceneObject("Child", parent);
        ParticleSystem Make(SceneObject on) => on.Add<ParticleSystem>(p => (p.PlayOnWake, p.Loop, p.Duration, p.Rate, p.Life, p.Variety) = (false, false, 1, 60, 0.5f, 0));
        ParticleSystem above = Make(parent), below = Make(child);
        Seconds(0.5);
        Assert.False(above.IsPlaying || below.IsPlaying);
        above.Play();
        Seconds(0.4);
        // 60 a second for 0.4 seconds makes about 24, and none has reached its life of 0.5 yet.
        // Only the parent was played, so the child followed it.
        Assert.InRange(below.Count, 20, 26);
        above.Stop();
        var left = below.Count;
        // Stop ends the births but leaves the living: after 0.2 seconds more the oldest have died
        // and the younger ones remain.
        Seconds(0.2);
        Assert.InRange(below.Count, 1, left - 1);
        Seconds(0.5);
        Assert.False(above.IsPlaying || below.IsPlaying);
        above.Play();
        // The round of 1 second is over at 1.2, but particles born near its end live until about
        // 1.5, so the system still counts as playing. At 1.7 nothing is left.
        Seconds(1.2);
        Assert.True(above.IsPlaying);
        Seconds(0.5);
        Assert.False(above.IsPlaying, "a round without end was not asked for");
    }

    [Theory]
    [InlineData(1e12f, 0, 1000)]
    [InlineData(0, 20_000_000, 1000)]
    [InlineData(1e12f, 20_000_000, 2_000_000_000)]
    public void NoNumberOfParticlesHoldsUpTheProgram(float rate, int burst, int most)
    {
        var system = new SceneObject().Add<ParticleSystem>(p => (p.Rate, p.Burst, p.MaxCount, p.Life, p.Variety) = (rate, burst, most, 0.1f, 0));
        Frames(2);
        // The count stops at MaxCount or at 100,000, whichever is lower, even when MaxCount is set
        // to two billion.
        Assert.Equal(Math.Min(most, 100_000), system.Count);
        Seconds(0.2);
        // With a rate the dead are replaced up to the limit; a burst alone has died out after its
        // 0.1 seconds.
        Assert.Equal(rate > 0 ? Math.Min(most, 100_000) : 0, system.Count);
    }

    /// <summary>A device without its sensor sends "nan". After a single one the steam never came again.</summary>
    [Fact]
    public void ParticlesThatAreToldNoNumberComeOn()
    {
        var system = new SceneObject().Add<ParticleSystem>(p => (p.Rate, p.Life, p.Variety) = (60, 0.5f, 0));
        system.Rate = float.NaN;
        Frames(2);
        system.Rate = 60;
        Seconds(1);
        // At 60 a second and a life of 0.5 about 30 are alive at once, so the NaN has left nothing
        // behind in the system's own reckoning.
        Assert.InRange(system.Count, 25, 35);
    }

    [Fact]
    public void ATrailHoldsTheWayOfItsLifetime()
    {
        var mover = new SceneObject();
        var trail = mover.Add<TrailRenderer>(t => (t.Life, t.StartWidth, t.EndWidth) = (1, 0, 0));
        for (var i = 0; i < 180; i++)
        {
            mover.Position += new Vector3(1 / 60f, 0, 0);
            Frames();
        }
        // After 180 steps of 1/60 the object is at x = 3. The trail keeps the last second, so its
        // tail is at 2; standing still for longer than its life draws the tail up to 3.
        Assert.Equal(3, trail.Bounds.Max.X, 0.01f);
        Assert.Equal(2, trail.Bounds.Min.X, 0.05f);
        Seconds(1.1);
        Assert.Equal(3, trail.Bounds.Min.X, 0.01f);
    }
}
