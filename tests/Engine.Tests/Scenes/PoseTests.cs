/*
 * Checks how a SceneObject keeps its local and world pose in step, through parents, Euler angles
 * and refused values. Tests write one side, such as a local angle or a parent's rotation, and read
 * the other back, mostly through Near. What is read has to be right at once, as no frame is run in
 * between.
 */
using System.Numerics;
using Engine.Scenes;

namespace Engine.Tests.Scenes;

public class PoseTests : EngineTest
{
    /// <summary>
    /// Measures the distance between both vectors, so angles are compared as plain numbers: 359.99
    /// and 0 would count as far apart.
    /// </summary>
    private static void Near(Vector3 expected, Vector3 actual, float within = 1e-4f) =>
        Assert.True(Vector3.Distance(expected, actual) < within, $"expected {expected}, got {actual}");

    [Fact]
    public void YawTurnsForwardToTheRightAndPitchTurnsItDown()
    {
        var a = new SceneObject { LocalEuler = new(0, 90, 0) };
        Near(Vector3.UnitX, a.Forward);
        a.LocalEuler = new(90, 0, 0);
        Near(-Vector3.UnitY, a.Forward);
    }

    /// <summary>
    /// At a pitch of 90, yaw and roll turn about the same axis, so many pairs give one rotation;
    /// the last case expects the pair whose roll is 0.
    /// </summary>
    [Theory]
    [InlineData(30, 200, 0)]
    [InlineData(350, 10, 45)]
    [InlineData(90, 40, 0)]
    public void AnglesWorkedOutFromARotationGiveTheSameRotation(float pitch, float yaw, float roll)
    {
        var angles = new Vector3(pitch, yaw, roll);
        Near(angles, Angles.ToEuler(Angles.FromEuler(angles)), 0.05f);
    }

    [Fact]
    public void TheAnglesLastWrittenAreReadBackUntilTheRotationChangesOtherwise()
    {
        var parent = new SceneObject { LocalEuler = new(0, 30, 0) };
        var a = new SceneObject("a", parent) { LocalEuler = new(120, 0, -10) };
        Near(new(120, 0, 350), a.LocalEuler);
        a.Euler = new(150, 20, 5);
        Near(new(150, 20, 5), a.Euler);
        // Turning the parent changes the world rotation, so the written 150, 20, 5 no longer holds
        // and the angles are worked out anew.
        parent.LocalEuler = new(0, 40, 0);
        Near(Angles.ToEuler(a.Rotation), a.Euler);
        a.RotateAboutWorldAxis(Vector3.UnitY, 10);
        Assert.True(a.LocalEuler.X <= 90 || a.LocalEuler.X >= 270);
    }

    [Fact]
    public void AMoveCountsAtOnceForEverythingBelow()
    {
        var parent = new SceneObject { LocalPosition = new(1, 0, 0), LocalScale = new(2) };
        var child = new SceneObject("child", parent) { LocalPosition = new(0, 1, 0) };
        Near(new(1, 2, 0), child.Position);
        var version = child.PoseVersion;
        // The child's offset of (0, 2, 0) turns to (-2, 0, 0), and the parent's 1 on X makes it
        // -1.
        parent.Rotation = Angles.FromEuler(new(0, 0, 90));
        Near(new(-1, 0, 0), child.Position);
        Assert.NotEqual(version, child.PoseVersion);
        child.Position = new(5, 5, 5);
        Near(new(5, 5, 5), child.Position);
        Near(new(2), child.WorldScale);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void ANewParentKeepsTheWorldPoseOrTheLocalValues(bool keepWorld)
    {
        var parent = new SceneObject { LocalPosition = new(1, 2, 3), LocalScale = new(2), LocalEuler = new(0, 90, 0) };
        var child = new SceneObject { LocalPosition = new(4, 5, 6), LocalEuler = new(10, 20, 0) };
        child.SetParent(parent, keepWorld);
        Near(new(4, 5, 6), keepWorld ? child.Position : child.LocalPosition);
        Near(new(1), keepWorld ? child.WorldScale : child.LocalScale);
        Near(new(10, 20, 0), keepWorld ? child.Euler : child.LocalEuler, 0.01f);
    }

    [Fact]
    public void APoseThatIsNoNumberIsRefused()
    {
        var a = new SceneObject { LocalPosition = new(1, 2, 3) };
        a.LocalPosition = new(float.NaN, 0, 0);
        a.Position = new(float.PositiveInfinity, 0, 0);
        // A default quaternion has no length and so is no rotation, which makes it the third
        // refusal.
        a.LocalRotation = default;
        Near(new(1, 2, 3), a.Position);
        Assert.Equal(3, Errors.Count());
    }
}
