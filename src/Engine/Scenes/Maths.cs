using System.Numerics;

namespace Engine.Scenes;

/// <summary>What vectors, angles and rotations are asked for again and again. Angles are in degrees.</summary>
public static class Maths
{
    /// <summary>The vector at length 1, or zero when it is too short (up to 0.00001) to point anywhere.</summary>
    public static Vector3 Normalize(Vector3 vector)
    {
        var length = vector.Length();
        return length > 1e-5f ? vector / length : Vector3.Zero;
    }

    /// <summary>The angle between two directions, 0 to 180; 0 where one of them has no length.</summary>
    public static float Angle(Vector3 from, Vector3 to)
    {
        // Not through the arc cosine, which is blind to small angles.
        return float.RadiansToDegrees(MathF.Atan2(Vector3.Cross(from, to).Length(), Vector3.Dot(from, to)));
    }

    /// <summary>The angle between two directions, -180 to 180: positive when a turn about the axis leads from one to the other.</summary>
    public static float SignedAngle(Vector3 from, Vector3 to, Vector3 axis)
    {
        var angle = Angle(from, to);
        return Vector3.Dot(Vector3.Cross(from, to), axis) < 0 ? -angle : angle;
    }

    /// <summary>How far one rotation is turned from another, 0 to 180; 0 when they are all but the same.</summary>
    public static float Angle(Quaternion a, Quaternion b)
    {
        var dot = MathF.Min(MathF.Abs(Quaternion.Dot(a, b)), 1);
        return dot > 0.999999f ? 0 : float.RadiansToDegrees(MathF.Acos(dot) * 2);
    }

    /// <summary>The way from one angle to another around the shorter side, -180 to 180.</summary>
    public static float AngleDifference(float from, float to) => MathF.IEEERemainder(to - from, 360);

    /// <summary>
    /// Moves an angle towards another around the shorter side, gently at both ends and never beyond it: a critically
    /// damped spring. The caller keeps the velocity between the steps; the result does not depend on their length.
    /// </summary>
    /// <param name="smoothTime">About how many seconds it takes to get there.</param>
    public static float SmoothAngle(float current, float target, ref float velocity, float smoothTime, float seconds)
    {
        if (seconds <= 0) return current;
        var rate = 2 / MathF.Max(smoothTime, 1e-4f);
        var left = AngleDifference(target, current);
        var push = velocity + rate * left;
        var decay = MathF.Exp(-rate * seconds);
        var next = (left + push * seconds) * decay;
        velocity = (velocity - rate * push * seconds) * decay;
        // Whoever arrives with too much speed stops there instead of swinging back.
        if (left != 0 && next * left < 0) (next, velocity) = (0, 0);
        return current - left + next;
    }
}
