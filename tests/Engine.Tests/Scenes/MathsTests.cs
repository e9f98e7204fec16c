/*
 * Checks the vector and angle helpers of Maths, and where a Ray meets a plane, against values
 * worked out by hand. Angles are in degrees, and test rotations come from Angles.FromEuler, so a
 * change there shows here too. The tests share no state.
 */
using System.Numerics;
using Engine.Scenes;

namespace Engine.Tests.Scenes;

public class MathsTests
{
    [Fact]
    public void WhatIsTooShortPointsNowhere()
    {
        // A length of 1e-5 still counts as too short and 2e-5 does not, so the limit lies between
        // the two.
        Assert.Equal(Vector3.Zero, Maths.Normalize(new(0, 1e-5f, 0)));
        Assert.Equal(Vector3.UnitY, Maths.Normalize(new(0, 2e-5f, 0)));
    }

    [Fact]
    public void AnAngleAboutAnAxisHasTheSignOfTheTurnThatLeadsThere()
    {
        var turned = Vector3.Transform(Vector3.UnitZ, Angles.FromEuler(new(0, 100, 0)));
        Assert.Equal(100, Maths.SignedAngle(Vector3.UnitZ, turned, Vector3.UnitY), 0.001);
        Assert.Equal(-100, Maths.SignedAngle(turned, Vector3.UnitZ, Vector3.UnitY), 0.001);
        Assert.Equal(0, Maths.SignedAngle(Vector3.Zero, turned, Vector3.UnitY));
    }

    /// <summary>
    /// The second rotation is negated because a quaternion and its negative are the same turn: 10
    /// and 350 must still be 20 apart. A difference of 0.1 counts as 0.
    /// </summary>
    [Theory]
    [InlineData(10, 350, 20)]
    [InlineData(0, 180, 180)]
    [InlineData(30, 30.1f, 0)]
    public void TheAngleBetweenRotationsIsTheShorterOneAndNothingForAlmostTheSame(float yaw, float otherYaw, float expected) =>
        Assert.Equal(expected, Maths.Angle(Angles.FromEuler(new(0, yaw, 0)), -Angles.FromEuler(new(0, otherYaw, 0))), 0.01);

    [Fact]
    public void ASmoothedAngleTakesTheShorterSideArrivesAndNeverSwingsBack()
    {
        // From 350 to 20 the shorter way leads up, so the angle runs on to 380 and is not wrapped.
        var (angle, velocity) = (350f, 0f);
        for (var frame = 0; frame < 120; frame++)
        {
            var next = Maths.SmoothAngle(angle, 20, ref velocity, 0.3f, 1 / 60f);
            Assert.InRange(next, angle, 380.001f);
            angle = next;
        }
        Assert.Equal(380, angle, 0.01);
        // One step of 0.2 seconds and twenty of 0.01 have to agree, or the motion would depend on
        // the frame rate.
        var (coarse, coarseVelocity, fine, fineVelocity) = (0f, 5f, 0f, 5f);
        coarse = Maths.SmoothAngle(coarse, 90, ref coarseVelocity, 0.5f, 0.2f);
        for (var i = 0; i < 20; i++) fine = Maths.SmoothAngle(fine, 90, ref fineVelocity, 0.5f, 0.01f);
        Assert.Equal(coarse, fine, 0.01);
        Assert.Equal(coarseVelocity, fineVelocity, 0.1);
    }

    [Fact]
    public void ARayMeetsAPlaneFromEitherSideButNotBehindItsStart()
    {
        var floor = new Plane(Vector3.UnitY, -1); // at the height of 1
        Assert.True(new Ray(new(0, 3, 0), -Vector3.UnitY).Meets(floor, out var distance));
        Assert.Equal(2, distance, 1e-5);
        Assert.True(new Ray(default, Vector3.UnitY).Meets(floor, out _));
        Assert.False(new Ray(default, -Vector3.UnitY).Meets(floor, out _));
        Assert.False(new Ray(default, Vector3.UnitX).Meets(floor, out _));
    }
}
