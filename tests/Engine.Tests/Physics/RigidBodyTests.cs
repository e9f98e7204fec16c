/*
 * Drops, pushes and moves small bodies, then reads back positions, velocities and logged errors.
 * Thing puts a collider and then a RigidBody on a new object, and Ball does the same with a sphere
 * of radius 0.1. The tests let time pass with the inherited Frames and Seconds, at 60 frames to
 * the second, so the expected numbers follow from plain mechanics. Diary notes contacts in a
 * string, which shows their order and any repeat.
 */
using System.Numerics;
using Engine.Content.Shapes;
using Engine.Physics;
using Engine.Scenes;

namespace Engine.Tests.Physics;

public class RigidBodyTests : EngineTest
{
    private static RigidBody Ball(Vector3 at, Action<RigidBody>? setUp = null) => Thing<SphereCollider>(at, static made => made.Radius = 0.1f, setUp);

    private static RigidBody Thing<T>(Vector3 at, Action<T> shape, Action<RigidBody>? setUp = null) where T : Collider, new()
    {
        var thing = new SceneObject("thing") { Position = at };
        thing.Add(shape);
        return thing.Add<RigidBody>(made => setUp?.Invoke(made));
    }

    [Theory]
    [InlineData("box")]
    [InlineData("mesh")]
    public void ThingsFallAndComeToRestOnWhatIsSolid(string floor)
    {
        // The floor is 1 high around y = -0.5, so its top is y = 0. Things then rest at half their
        // height: the ball at 0.1, the box at 0.05, and the upper box on top of it at 0.1 + 0.05 =
        // 0.15.
        var ground = new SceneObject("floor") { Position = new(0, -0.5f, 0), LocalScale = new(4, 1, 4) };
        if (floor == "box") ground.Add<BoxCollider>();
        else ground.Add<MeshCollider>(static made => made.Mesh = Shape.Box(Vector3.One));
        var ball = Ball(new(1, 0.5f, 0));
        var box = Thing<BoxCollider>(new(0, 0.4f, 0), static made => made.Size = new(0.2f, 0.1f, 0.2f));
        var upper = Thing<BoxCollider>(new(0.02f, 0.8f, 0), static made => made.Size = new(0.2f, 0.1f, 0.2f));
        Seconds(0.1);
        // A tenth of a second of free fall gives about 9.81 * 0.1 = 0.98 downwards. The ball has
        // sunk only 0.05 by then and touches nothing.
        Assert.InRange(ball.Velocity.Y, -1.1f, -0.8f);
        Seconds(4);
        Assert.InRange(ball.Owner.Position.Y, 0.097f, 0.103f);
        Assert.InRange(box.Owner.Position.Y, 0.047f, 0.053f);
        Assert.InRange(upper.Owner.Position.Y, 0.145f, 0.155f);
        var rest = upper.Owner.PoseVersion;
        Seconds(1);
        // An equal version means that a resting body's pose is no longer written at all, which a
        // tolerance on its position would not show.
        Assert.Equal(rest, upper.Owner.PoseVersion);
        // What it lay on is gone.
        box.Owner.Destroy();
        Seconds(1);
        Assert.InRange(upper.Owner.Position.Y, 0.047f, 0.053f);
        ground.Destroy();
        Seconds(1);
        // Free fall for a second is about 4.9, so -2 is passed only if the body woke when its
        // ground went.
        Assert.True(upper.Owner.Position.Y < -2);
    }

    /// <summary>The scale of a slip, or of a lesson that means harm.</summary>
    [Theory]
    [InlineData(1e7f)]
    [InlineData(1e30f)]
    [InlineData(float.NaN)]
    public void WhatIsTooLargeForTheSimulationEndsNothing(float scale)
    {
        new SceneObject("floor") { Position = new(0, -1, 0), LocalScale = new(scale, 1, scale) }.Add<BoxCollider>();
        Ball(default).Owner.LocalScale = new(scale);
        // This ball of usual size must still fall beside the oversized things, which shows that
        // the simulation goes on for the others.
        var ball = Ball(new(3, 0, 0));
        Seconds(0.2);
        Assert.True(ball.Owner.Position.Y < 0);
    }

    /// <summary>A lesson may ask for any force, and a value that was divided by nothing is no number.</summary>
    [Fact]
    public void WhatIsPushedBeyondAllMeasureEndsNothing()
    {
        var (ball, near) = (Ball(default), Ball(new(1, 0, 0)));
        for (var i = 0; i < 10; i++)
        {
            ball.AddForce(new(1e30f));
            ball.AddTorque(new(1e30f));
            Frames();
        }
        Assert.Contains(Errors, static text => text.Contains("pushed too hard"));
        ball.Owner.Destroy();
        // Switched on explicitly, so that its fall can be measured whatever the pushes beside it
        // have done.
        near.Enabled = true;
        var height = near.Owner.Position.Y;
        Seconds(0.2);
        Assert.True(near.Owner.Position.Y < height);
        near.Drag = float.NaN;
        Frames(2);
        // A drag that is no number switches the body off within two frames.
        Assert.False(near.Enabled);
    }

    /// <summary>
    /// One second of pushes by 1 on 2 kg: Force gives 1 / 2 = 0.5, Acceleration 1, Impulse 60 / 2 =
    /// 30 and VelocityChange 60.
    /// </summary>
    [Theory]
    [InlineData(ForceMode.Force, 0.5f)]
    [InlineData(ForceMode.Acceleration, 1)]
    [InlineData(ForceMode.Impulse, 30)]
    [InlineData(ForceMode.VelocityChange, 60)]
    public void PushesCountAsTheirModeSays(ForceMode mode, float speed)
    {
        var ball = Ball(default, static made => (made.UseGravity, made.Mass, made.AngularDrag) = (false, 2, 0));
        // Turned by 90 degrees, its own z axis lies along the world's x. The torque turns it about
        // that same axis, so the push keeps its direction while the ball spins.
        ball.Owner.Euler = new(0, 90, 0);
        Frames();
        for (var i = 0; i < 60; i++)
        {
            ball.AddForce(Vector3.UnitZ, mode, own: true);
            ball.AddTorque(Vector3.UnitX, mode);
            Frames();
        }
        Assert.Equal(speed, ball.Velocity.X, speed * 0.01f);
        Assert.Equal(0, ball.Velocity.Z, 0.001f);
        // The inertia of the box around it: 2 kg / 12 * (0.2² + 0.2²).
        var turning = mode is ForceMode.Force or ForceMode.Impulse ? speed * 2 / (2 / 12f * 0.08f) : speed;
        // AngularVelocity is in degrees, hence the factor. For Force the sum is 0.5 * 2 / 0.01333
        // = 75 radians a second.
        Assert.Equal(turning, ball.AngularVelocity.X * MathF.PI / 180, turning * 0.01f);
    }

    [Fact]
    public void WhoeverPlacesItStopsItAndAThrowInTheSameFrameCounts()
    {
        var ball = Ball(new(0, 5, 0));
        Seconds(0.5);
        ball.Owner.Position = new(0, 5, 0);
        Frames();
        // Half a second of falling had given about -4.9. Placing it clears that, and one frame
        // adds only 9.81 / 60 = 0.16.
        Assert.InRange(ball.Velocity.Y, -0.2f, -0.1f);
        ball.Owner.Position = new(0, 5, 0);
        // The velocity has to be set after the position, since placing the body stops it.
        ball.Velocity = new(2, 0, 0);
        Frames();
        Assert.Equal(2, ball.Velocity.X, 0.01f);
        ball.Owner.Active = false;
        ball.Owner.Active = true;
        Assert.Equal(default, ball.Velocity);
    }

    private sealed class Diary : Component, ICollisionListener, IVolumeListener
    {
        public string Lines = "";

        public void OnCollisionEnter(Collider other) => Lines += $"touched by {other.Owner.Name};";
        public void OnCollisionExit(Collider other) => Lines += $"left by {other.Owner.Name};";
        public void OnVolumeEnter(Collider other) => Lines += $"{other.Owner.Name} came;";
        public void OnVolumeExit(Collider other) => Lines += $"{other.Owner.Name} went;";
    }

    [Fact]
    public void VolumesAndWhateverItLiesOnNoticeItOnce()
    {
        var table = new SceneObject("table") { Position = new(0, -0.5f, 0) };
        table.Add<BoxCollider>();
        var volume = new SceneObject("volume") { Position = new(0, 1, 0) };
        volume.Add<BoxCollider>(static made => (made.Size, made.IsTrigger) = (new(0.5f), true));
        var (onTable, inVolume) = (table.Add<Diary>(), volume.Add<Diary>());
        Ball(new(0, 1, 0));
        Seconds(3);
        // Comparing the whole strings also rules out repeats: the ball lies on the table for many
        // frames and is still noted once.
        Assert.Equal(("touched by thing;", "thing came;thing went;"), (onTable.Lines, inVolume.Lines));
    }
}
