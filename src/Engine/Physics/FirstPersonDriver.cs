using System.Numerics;
using Engine.Scenes;

namespace Engine.Physics;

/// <summary>Lets a learner look around and walk with a <see cref="WalkingBody"/>: the body turns, the eye only nods.</summary>
public sealed class FirstPersonDriver : Component
{
    /// <summary>Degrees for each pixel that the pointer moves.</summary>
    public float TurnSpeed = 0.2f;

    /// <summary>Metres a second.</summary>
    public float WalkSpeed = 2.2f;

    /// <summary>To be called before turning: the body takes over the direction in which the eye looks.</summary>
    public void StartTurning(SceneObject eye)
    {
        var look = Angles.ToEuler(eye.Rotation);
        Owner.Euler = new(0, look.Y, 0);
        eye.LocalEuler = new(look.X, 0, 0);
    }

    /// <summary>Looks to the right and up by so many pixels.</summary>
    public void Turn(SceneObject eye, Vector2 delta)
    {
        Owner.RotateAboutWorldAxis(Vector3.UnitY, delta.X * TurnSpeed);
        var pitch = Maths.AngleDifference(0, eye.LocalEuler.X) - delta.Y * TurnSpeed;
        eye.LocalEuler = new(Math.Clamp(pitch, -85, 85), 0, 0);
    }

    /// <summary>Walks to the right and forward for one frame; the vector is the stick's deflection times the frame's length.</summary>
    public void Walk(Vector2 step)
    {
        if (Owner.Get<WalkingBody>() is not { } body) return;
        var forward = Maths.Normalize(Owner.Forward with { Y = 0 });
        body.Walk((Vector3.Cross(Vector3.UnitY, forward) * step.X + forward * step.Y) * WalkSpeed);
    }

    /// <summary>Ends the walk at once.</summary>
    public void StopWalking()
    {
        if (Owner.Get<WalkingBody>() is { } body) body.Stop();
    }
}
