using System.Collections.Concurrent;

namespace Engine.Base;

/// <summary>
/// What lasts as long as the engine runs: one object of each class that asks for it, made when it is first wanted and
/// gone when the engine stops. Nothing in it has to be reset by hand.
/// </summary>
public static class Owners
{
    private static readonly ConcurrentDictionary<Type, object> Known = new();

    public static T Of<T>() where T : class, new() => (T)Known.GetOrAdd(typeof(T), static _ => new T());

    /// <summary>From now on this one is asked.</summary>
    public static void Replace<T>(T owner) where T : class, new() => Known[typeof(T)] = owner;

    internal static void Reset() => Known.Clear();
}
