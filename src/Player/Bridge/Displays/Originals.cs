using Engine.Scenes;

namespace Player.Bridge;

/// <summary>What the targets of a display were like before it changed them, each for itself: a display may be given another one.</summary>
internal sealed class Originals<TTarget, TValue>(Func<TTarget, TValue> read, Action<TTarget, TValue> write) where TTarget : EngineObject
{
    private readonly Dictionary<TTarget, TValue> known = [];

    /// <summary>Notes what a target is like, unless that is known.</summary>
    public TValue Keep(TTarget target)
    {
        if (known.TryGetValue(target, out var value)) return value;
        if (known.Count > 64)
            foreach (var gone in known.Keys.Where(static target => !target.IsAlive()).ToArray()) known.Remove(gone);
        return known[target] = read(target);
    }

    public void Restore()
    {
        foreach (var (target, value) in known)
            if (target.IsAlive()) write(target, value);
    }
}
