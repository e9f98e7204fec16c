namespace Player.Bridge;

internal static class Numbers
{
    /// <summary>Whether two numbers differ by no more than rounding does.</summary>
    public static bool Same(float a, float b) => MathF.Abs(a - b) < MathF.Max(1e-6f * MathF.Max(MathF.Abs(a), MathF.Abs(b)), 8 * float.Epsilon);

    /// <summary>The whole part; what no int holds becomes the nearest one that does, and what is no number 0.</summary>
    public static int Whole(float value) => (int)value;
}
