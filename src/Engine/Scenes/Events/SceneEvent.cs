using Engine.Base;

namespace Engine.Scenes;

/// <summary>
/// Something that happens in a scene, and whoever is told of it: first the listeners that an author wired by name,
/// in order, then those added in code. A listener that fails is logged and stops none of the others.
/// </summary>
public abstract class SceneEventBase
{
    internal AuthoredCall[] Calls = [];

    /// <summary>The listeners an author wired: their targets and member names can be read, and called one by one.</summary>
    public IReadOnlyList<AuthoredCall> Authored => Calls;

    /// <summary>Whether anybody listens.</summary>
    public bool IsSet => Calls.Length > 0 || HasCodeListeners;

    private protected abstract bool HasCodeListeners { get; }

    /// <summary>Removes the listeners added in code; what an author wired stays.</summary>
    public abstract void ClearAdded();

    /// <summary>Removes all listeners, the authored ones too.</summary>
    public void ClearAll()
    {
        Calls = [];
        ClearAdded();
    }

    /// <summary>Wires a call as an author would, behind those already wired.</summary>
    public void Wire(AuthoredCall call) => Calls = [.. Calls, call];

    /// <summary>An event of the same kind with the same authored listeners, their targets exchanged.</summary>
    internal SceneEventBase CopyWired(Func<object?, object?> exchange)
    {
        var copy = (SceneEventBase)Activator.CreateInstance(GetType())!;
        copy.Calls = Array.ConvertAll(Calls, call => call.For(exchange(call.Target), exchange(call.Argument)));
        return copy;
    }

    private protected static void Report(object? target, Exception e) => Log.Error("A listener failed", e, target);
}

/// <summary>An event without a value.</summary>
public sealed class SceneEvent : SceneEventBase
{
    private Action[] added = [];

    private protected override bool HasCodeListeners => added.Length > 0;

    public void Add(Action listener) => added = [.. added, listener];

    public void Remove(Action listener) => added = Listeners.Without(added, listener);

    public override void ClearAdded() => added = [];

    public void Invoke()
    {
        // Both lists are replaced, never changed, so listeners may come and go while they are called.
        foreach (var call in Calls) call.Invoke();
        foreach (var listener in added)
        {
            try { listener(); }
            catch (Exception e) { Report(listener.Target, e); }
        }
    }
}

/// <summary>An event that hands a value to its listeners.</summary>
public sealed class SceneEvent<T> : SceneEventBase
{
    private Action<T>[] added = [];

    private protected override bool HasCodeListeners => added.Length > 0;

    public void Add(Action<T> listener) => added = [.. added, listener];

    public void Remove(Action<T> listener) => added = Listeners.Without(added, listener);

    public override void ClearAdded() => added = [];

    public void Invoke(T value)
    {
        foreach (var call in Calls) call.Invoke(value);
        foreach (var listener in added)
        {
            try { listener(value); }
            catch (Exception e) { Report(listener.Target, e); }
        }
    }
}

internal static class Listeners
{
    public static T[] Without<T>(T[] listeners, T listener)
    {
        var at = Array.LastIndexOf(listeners, listener);
        return at < 0 ? listeners : [.. listeners[..at], .. listeners[(at + 1)..]];
    }
}
