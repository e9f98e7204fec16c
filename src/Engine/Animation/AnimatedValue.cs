using System.Numerics;
using System.Runtime.CompilerServices;
using Engine.Rendering;

namespace Engine.Animation;

/// <summary>One value that a kind of object has and that tweens and clips can move: up to four numbers.</summary>
public abstract class AnimatedValue
{
    /// <summary>
    /// What the value is a form of. World place, local place and a single axis are all forms of the place:
    /// whatever begins to move one of them ends what moved another.
    /// </summary>
    internal object Root { get; private protected init; }

    private protected AnimatedValue() => Root = this;

    internal abstract Vector4 Read(object target);

    internal abstract void Write(object target, Vector4 value);

    internal virtual Vector4 Between(Vector4 from, Vector4 to, float t) => Vector4.Lerp(from, to, t);

    /// <summary>Whether there is nothing to be seen between the two.</summary>
    internal virtual bool Same(Vector4 a, Vector4 b) =>
        Vector4.Abs(a - b) is var d && Math.Max(Math.Max(d.X, d.Y), Math.Max(d.Z, d.W)) <= 1e-6f * Math.Max(1, a.Length());
}

/// <summary>
/// How to read and write the value on its target. TValue is a number, a vector, a colour, a rotation, or bool.
/// Keep one for each value in a static field: it is what tweens know the value by.
/// </summary>
public sealed class AnimatedValue<TTarget, TValue> : AnimatedValue where TTarget : class where TValue : unmanaged
{
    private readonly Func<TTarget, TValue> read;
    private readonly Action<TTarget, TValue> write;

    public AnimatedValue(Func<TTarget, TValue> read, Action<TTarget, TValue> write, AnimatedValue? formOf = null)
    {
        if (!Packing.Knows(typeof(TValue))) throw new ArgumentException($"{typeof(TValue).Name} is no number, vector, colour, rotation or switch");
        this.read = read;
        this.write = write;
        if (formOf is not null) Root = formOf.Root;
    }

    internal override Vector4 Read(object target) => Packing<TValue>.Pack(read((TTarget)target));

    internal override void Write(object target, Vector4 value) => write(Unsafe.As<TTarget>(target), Packing<TValue>.Unpack(value));

    internal override Vector4 Between(Vector4 from, Vector4 to, float t) => typeof(TValue) == typeof(Quaternion)
        ? Quaternion.Slerp(from.AsQuaternion(), to.AsQuaternion(), t).AsVector4()
        : Vector4.Lerp(from, to, t);

    internal override bool Same(Vector4 a, Vector4 b) => typeof(TValue) == typeof(Quaternion)
        ? MathF.Abs(Vector4.Dot(a, b)) > 0.9999999f
        : base.Same(a, b);
}

internal static class Packing
{
    private static readonly Type[] Known =
        [typeof(float), typeof(Vector2), typeof(Vector3), typeof(Vector4), typeof(Quaternion), typeof(Color), typeof(bool), typeof(int), typeof(double)];

    public static bool Knows(Type type) => Array.IndexOf(Known, type) >= 0;
}

/// <summary>Any value that can be animated, as four numbers and back.</summary>
internal static class Packing<TValue> where TValue : unmanaged
{
    public static Vector4 Pack(TValue value)
    {
        if (typeof(TValue) == typeof(bool)) return new(Unsafe.As<TValue, bool>(ref value) ? 1 : 0, 0, 0, 0);
        if (typeof(TValue) == typeof(int)) return new(Unsafe.As<TValue, int>(ref value), 0, 0, 0);
        if (typeof(TValue) == typeof(double)) return new((float)Unsafe.As<TValue, double>(ref value), 0, 0, 0);
        Vector4 packed = default;
        Unsafe.As<Vector4, TValue>(ref packed) = value;
        return packed;
    }

    public static TValue Unpack(Vector4 packed)
    {
        if (typeof(TValue) == typeof(bool)) return Change(packed.X > 0.5f);
        if (typeof(TValue) == typeof(int)) return Change((int)MathF.Round(packed.X));
        if (typeof(TValue) == typeof(double)) return Change((double)packed.X);
        return Unsafe.As<Vector4, TValue>(ref packed);

        static TValue Change<T>(T value) => Unsafe.As<T, TValue>(ref value);
    }
}
