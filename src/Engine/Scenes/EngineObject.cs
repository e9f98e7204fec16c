using System.Diagnostics.CodeAnalysis;
using System.Runtime.CompilerServices;

namespace Engine.Scenes;

/// <summary>
/// What can be destroyed: scene objects and components. A destroyed one compares equal to null and is found nowhere,
/// though whoever still holds it can read its last values.
/// </summary>
public abstract class EngineObject
{
    internal bool Destroyed;

    public static bool operator ==(EngineObject? a, EngineObject? b)
    {
        var aIsNone = a is not { Destroyed: false };
        var bIsNone = b is not { Destroyed: false };
        return aIsNone || bIsNone ? aIsNone && bIsNone : ReferenceEquals(a, b);
    }

    public static bool operator !=(EngineObject? a, EngineObject? b) => !(a == b);

    public sealed override bool Equals(object? other) => ReferenceEquals(this, other);

    public sealed override int GetHashCode() => RuntimeHelpers.GetHashCode(this);
}

public static class Liveness
{
    /// <summary>
    /// Whether this is something and not destroyed. For interfaces, `object` and open generics, where `!= null`
    /// cannot see that an object was destroyed.
    /// </summary>
    public static bool IsAlive([NotNullWhen(true)] this object? value) =>
        value is EngineObject engineObject ? !engineObject.Destroyed : value is not null;
}
