using System.Numerics;
using System.Runtime.CompilerServices;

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
/// How to read and write the value on its target. TValue is float, a vector, a colour, a rotation, or bool.
/// Keep one for each value in a static field: it is what tweens know the value by.
/// </summary>
public sealed class AnimatedValue<TTarget, TValue> : AnimatedValue where TTarget : class where TValue : unmanaged
{
    private readonly Func<TTarget, TValue> read;
    private readonly Action<TTarget, TValue> write;

    public AnimatedValue(Func<TTarget, TValue> read, Action<TTarget, TValue> write, AnimatedValue? formOf = null)
    {
        if (typeof(TValue) != typeof(bool) && Unsafe.SizeOf<TValue>() is not (4 or 8 or 12 or 16)) throw new ArgumentException($"{typeof(TValue).Name} is not made of one to four numbers");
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

/// <summary>Any value that can be animated, as four numbers and back.</summary>
internal static class Packing<TValue> where TValue : unmanaged
{
    public static Vector4 Pack(TValue value)
    {
        if (typeof(TValue) == typeof(bool)) return new(Unsafe.As<TValue, bool>(ref value) ? 1 : 0, 0, 0, 0);
        Vector4 packed = default;
        Unsafe.As<Vector4, TValue>(ref packed) = value;
        return packed;
    }

    public static TValue Unpack(Vector4 packed)
    {
        if (typeof(TValue) != typeof(bool)) return Unsafe.As<Vector4, TValue>(ref packed);
        var on = packed.X > 0.5f;
        return Unsafe.As<bool, TValue>(ref on);
    }
}
